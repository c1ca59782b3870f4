// Where a page of HTML is shown. The engine comes with the first page, so that no start and no other form pays for it.
#include "platform/desktop/menus.h"
#include "platform/desktop/view.h"
#include "platform/desktop/web/web_page.h"
#include "platform/system/error_log.h"
#include "platform/system/paths.h"
#include "platform/ui/dialogs.h"
#include <QBuffer>
#include <QCoreApplication>
#include <QImageReader>
#include <QLibrary>
#include <QPrinter>
#include <QScrollBar>
#include <QTextBrowser>

namespace {
// Plain documents, where the engine is not installed or cannot run.
struct PlainPage : WebPage {
    // A sealed page has nothing but what stands in it: another source may be a device that never ends, and a drawing
    // names files of its own. What is refused needs an answer of its own: without one the document opens the file
    // itself.
    struct TBrowser : QTextBrowser {
        using QTextBrowser::QTextBrowser;
        // An open page gets its "data:" pictures shrunk to fit and leaves the rest to
        // QTextBrowser; a sealed one is answered here in full and does not reach the base class.
        QVariant loadResource(int type, const QUrl& name) override
        {
            if (!sealed)
                return type == QTextDocument::ImageResource && name.scheme() == "data"
                    ? Fitting(QImage::fromData(Given(name)))
                    : QTextBrowser::loadResource(type, name);
            QByteArray given = name.scheme() == "data" ? Given(name) : "";
            // A style sheet written as "data:" passes through as its bytes; from another source it
            // is the empty array, which still counts as an answer.
            if (type != QTextDocument::ImageResource)
                return given;
            QBuffer content(&given);
            QImageReader reader(&content);
            // The reader finds the format in the bytes, not in the type that the address claims,
            // so an SVG drawing named image/png is refused too.
            static const QByteArrayList pictures{"png", "jpeg", "gif", "bmp", "webp"};
            if (const QImage picture = pictures.contains(reader.format()) ? reader.read() : QImage(); !picture.isNull())
                return picture;
            QImage nothing(1, 1, QImage::Format_ARGB32);
            nothing.fill(Qt::transparent);
            return nothing;
        }
        QImage Fitting(const QImage& picture) const  // styles can't say how wide one may be
        {
            // With a document margin of 24 this is 96; a view 800 wide with a scroll bar of 16
            // leaves 688, so a picture of 1000 shrinks to 688, its height in proportion. Without
            // room, as in a view not yet laid out, the picture keeps its size, since scaling to a
            // width of zero or less gives a null image.
            const int margins = 4 * int(document()->documentMargin());  // a page has as much of its own
            const int room = width() - margins - verticalScrollBar()->sizeHint().width();
            return picture.width() > room && room > 0 ? picture.scaledToWidth(room, Qt::SmoothTransformation) : picture;
        }
        static QByteArray Given(const QUrl& data)  // "data:image/png;base64,..."
        {
            const QByteArray text = data.toEncoded();
            // One past the comma: 22 for "data:image/png;base64,", which parts the head from the
            // content. Without a comma it is 0, the head is empty and the whole address is taken
            // as content. Percent signs are undone first, because base64 may itself stand there
            // escaped.
            const qsizetype comma = text.indexOf(',') + 1;
            const QByteArray content = QByteArray::fromPercentEncoding(text.sliced(comma));
            return text.first(comma).contains(";base64") ? QByteArray::fromBase64(content) : content;
        }
        bool sealed = false;
    };

    PlainPage(QWidget* parent, const WebEvents& events) : view(new TBrowser(parent)), loaded(events.Loaded)
    {
        view->setContextMenuPolicy(Qt::NoContextMenu);  // that of the form around it opens
        view->setFrameShape(QFrame::NoFrame);
        // QTextBrowser would otherwise open the link's target itself. The answer of Navigate is
        // not needed: the page stays either way.
        view->setOpenLinks(false);
        view->document()->setDocumentMargin(24);
        QObject::connect(
            view, &QTextBrowser::anchorClicked, view, [events](const QUrl& url) { events.Navigate(url.toString()); });
    }
    ~PlainPage() override { delete view; }
    QWidget* Widget() override { return view; }
    void Show(const QString& html, const QString& url) override
    {
        // Must come before setHtml, which may already ask loadResource for pictures and styles.
        view->sealed = IsSealedPage(html);
        view->setHtml(url.isEmpty() ? html : url.toHtmlEscaped());
        // Nothing is fetched here: an address is shown as text and reported as failed, with status
        // 0. The report comes before Show returns, while the engine's comes later.
        loaded(url.isEmpty(), url.isEmpty() ? 200 : 0, url);
    }
    void OfferCopying(const QString& caption) override
    {
        QObject::connect(view->addAction(caption), &QAction::triggered, view, &QTextBrowser::copy);
        view->setContextMenuPolicy(Qt::ActionsContextMenu);
    }
    // Written anew by the document from what it understood, so it differs from the HTML given to
    // Show.
    QString Html() override { return view->toHtml(); }
    QString Text() override { return view->toPlainText(); }
    // The common end of both ways to print: the caller has already set the printer's target.
    // Printing is over when this returns, so its state can be asked at once.
    bool Print(QPrinter& printer, const TPaper& paper)
    {
        printer.setPageOrientation(paper.Landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
        const double margin = paper.Margin;
        printer.setPageMargins({margin, margin, margin, margin}, QPageLayout::Millimeter);
        view->document()->print(&printer);
        return printer.printerState() != QPrinter::Error;
    }
    bool SaveAsPdf(const QString& file, const TPaper& paper) override
    {
        QPrinter printer(QPrinter::HighResolution);
        printer.setOutputFormat(QPrinter::PdfFormat);
        printer.setOutputFileName(file);
        return Print(printer, paper);
    }
    bool Print(const TPrintDialog& wish, const TPaper& paper) override
    {
        QPrinter printer(QPrinter::HighResolution);
        printer.setPrinterName(wish.Printer);
        printer.setCopyCount(wish.Copies);
        printer.setFromTo(wish.FromPage, wish.ToPage);
        return Print(printer, paper);
    }
    // No script runs here, and the result function is not called.
    void ExecScript(const QString&, const std::function<void(const QString&)>&) override {}
    void ClearBrowsingData(bool, bool) override {}
    TBrowser* const view;
    const std::function<void(bool, int, const QString&)> loaded;
};

class WebView : public View {
public:
    WebView(TKorWebBrowser& control, QWidget* parent) : View(control, parent) {}
    ~WebView() override
    {
        // The control holds a bare pointer to the page, which ends with this view; the control
        // itself may already be gone.
        if (Alive())
            As<TKorWebBrowser>().Engine = nullptr;
    }
protected:
    void Take(TChanges changes) override
    {
        View::Take(changes);
        TKorWebBrowser& control = As<TKorWebBrowser>();
        // The first load brings the engine; until then the view is an empty box.
        if (control.Loads() && !page)
            Start();
        if (!page)
            return;
        // One pixel on each side stays free for the frame that Paint draws: in 200 by 100 the page
        // gets 198 by 98.
        page->Widget()->setGeometry(rect().adjusted(1, 1, -1, -1));
        if (shown != control.Loads()) {
            // Noted before Show, because a plain page reports Loaded from within it; should that
            // lead back here, the same load is not shown twice. Several loads between two calls
            // end in one Show, with the latest content.
            shown = control.Loads();
            page->Show(control.Given(), control.Url());
        }
    }
    void Paint(QPainter& painter) override { look::Box(painter, rect(), look::Line, look::Surface, 0); }
    void resizeEvent(QResizeEvent*) override
    {
        if (page)
            page->Widget()->setGeometry(rect().adjusted(1, 1, -1, -1));
    }
private:
    void Start()
    {
        TKorWebBrowser& control = As<TKorWebBrowser>();
        const WebEvents events{.Navigate =
                                   [this](const QString& url) {
                                       // The answer leaves the block through this variable; unless
                                       // UserNavigate agrees, it stays false and the engine
                                       // refuses the link.
                                       bool go = false;
                                       Run([&] { go = As<TKorWebBrowser>().UserNavigate(url); });
                                       return go;
                                   },
            .Loaded = [this](bool ok, int status,
                          const QString& url) { Run([&] { As<TKorWebBrowser>().Loaded(ok, status, url); }); },
            .Message = [this](const QString& text) { Run([&] { As<TKorWebBrowser>().Message(text); }); }};
        static QLibrary library(GetProgramDir() + "libwebview.so");
        // programs that only take pictures are not
        const bool prepared = QCoreApplication::testAttribute(Qt::AA_ShareOpenGLContexts);
        // A library already loaded matches the running program, even if the files have been
        // replaced since. One loaded only now might not.
        const bool fits = library.isLoaded() || !IsReplaced();
        // The library is loaded by resolve, so not before both conditions hold. The cast is
        // unchecked: WebPageMaker must keep the exact signature of MakeWebPage.
        const auto make = prepared && fits ? reinterpret_cast<WebPageMaker>(library.resolve("MakeWebPage")) : nullptr;
        QString reason = make ? QString()
            : !prepared       ? "Program, sayfa gösterecek biçimde başlatılmadı."
            : !fits           ? "Program bu arada güncellendi. Kapatıp yeniden başlatın."
                              : library.errorString();
        if (make)
            page.reset(make(this, events, GetSpecialFolder(SpecialFolder::LocalData) + "Korvan_WebView2Data", reason));
        // Both failures meet here: no function was found, or it returned null and filled in the
        // reason. From here on there is a page in either case.
        if (!page) {
            LogError("browser engine", reason);
            page = std::make_unique<PlainPage>(this, events);
            Run([&] { control.Failed(reason); });
        }
        if (!Alive())
            return;
        control.Engine = page.get();
        setFocusProxy(page->Widget());
        // A child made after its parent became visible stays hidden until it is shown.
        page->Widget()->show();
        if (control.OffersCopying)
            page->OfferCopying(Word(9213, "&Kopyala"));
        if (control.ClearCacheAndBrowsingData)
            page->ClearBrowsingData(true, false);
    }
    // Destroyed before the base class deletes its child widgets, so the page deletes its own
    // widget first and it is not deleted twice.
    std::unique_ptr<WebPage> page;
    // The value of Loads at the last Show; 0 while nothing has been shown.
    int shown = 0;
};
}

View* MakeWebView(TControl& control, QWidget* parent)
{
    auto* web = dynamic_cast<TKorWebBrowser*>(&control);
    // Null for a control of another kind.
    return web ? new WebView(*web, parent) : nullptr;
}
