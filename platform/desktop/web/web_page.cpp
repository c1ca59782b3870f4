// A sealed page, that is a stranger's, with scripts: Show -> TFinisher -> webpdf --finish -> BuiltPage -> back to Give,
// without scripts. Both processes load this library.
#include "platform/desktop/web/web_page.h"
#include "platform/system/resources.h"
#include "platform/system/sealed_program.h"
#include "platform/ui/dialogs.h"
#include <QBuffer>
#include <QCoreApplication>
#include <QEventLoop>
#include <QFile>
#include <QKeyEvent>
#include <QLoggingCategory>
#include <QPageLayout>
#include <QPrinter>
#include <QProcess>
#include <QRegularExpression>
#include <QTimer>
#include <QUuid>
#include <QWebEngineCookieStore>
#include <QWebEngineLoadingInfo>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>
#include <QWebEngineUrlSchemeHandler>
#include <QWebEngineView>
#include <sys/resource.h>
#include <unistd.h>

namespace {
constexpr char Scheme[] = "korvan-page", Mark[] = "korvan-message:";

// Pages given as a text have an address of their own kind: of any size, and without a way to the files of this machine.
struct GivenPages : QWebEngineUrlSchemeHandler {
    QHash<QString, QByteArray> pages;
    void requestStarted(QWebEngineUrlRequestJob* job) override
    {
        const auto page = pages.constFind(job->requestUrl().path());
        if (page == pages.constEnd())
            return job->fail(QWebEngineUrlRequestJob::UrlNotFound);
        auto* content = new QBuffer(job);
        content->setData(*page);
        job->reply("text/html; charset=utf-8", content);
    }
};
GivenPages* given = nullptr;

struct Resources : QWebEngineUrlSchemeHandler {  // "res:dashboard.js"
    void requestStarted(QWebEngineUrlRequestJob* job) override
    {
        const QString name = job->requestUrl().path();
        auto* file = new QFile(ResourceFile(name), job);
        if (file->fileName().isEmpty() || !file->open(QIODevice::ReadOnly))
            return job->fail(QWebEngineUrlRequestJob::UrlNotFound);
        job->reply(name.endsWith(".css") ? "text/css" : "text/javascript", file);
    }
};

QWebEngineScript InFrames(uint world, const char* source)
{
    QWebEngineScript script;
    script.setInjectionPoint(QWebEngineScript::DocumentCreation);
    script.setWorldId(world);
    script.setRunsOnSubFrames(true);
    script.setSourceCode(source);
    return script;
}

// The one way to the network that neither a stranger's page's policy nor the interceptor sees. Such a page has no
// origin.
QWebEngineScript NoPeerConnections()
{
    return InFrames(QWebEngineScript::MainWorld,
        "if (origin === 'null') { delete window.RTCPeerConnection; delete window.webkitRTCPeerConnection; }");
}

// Hands over the page that stands in a frame of FrameOf, drawings as pictures. Only webpdf --finish has such frames.
QWebEngineScript HandOver()
{
    return InFrames(QWebEngineScript::ApplicationWorld, R"(
        const name = window.name;
        if (name.startsWith('sealed-')) addEventListener('load', () => setTimeout(() => {
            for (const drawing of document.querySelectorAll('canvas')) {
                const picture = document.createElement('img');
                for (const each of drawing.attributes)
                    picture.setAttribute(each.name, each.value);
                picture.src = drawing.toDataURL();
                drawing.replaceWith(picture);
            }
            for (const script of document.querySelectorAll('script'))
                script.remove();
            const type = document.doctype ? new XMLSerializer().serializeToString(document.doctype) : '';
            console.info(name + type + document.documentElement.outerHTML);
        }));)");
}

QWebEngineProfile& TheProfile(const QString& folderOfFirstCall)
{
    static QWebEngineProfile* profile = nullptr;  // the engine outlives all pages, and ends with the program
    if (profile)
        return *profile;
    // the engine asks only about schemes that it knows: the second is that of links to records
    for (const char* name : {Scheme, "korvanapp", "res"}) {
        QWebEngineUrlScheme scheme(name);
        scheme.setSyntax(QWebEngineUrlScheme::Syntax::Path);
        QWebEngineUrlScheme::registerScheme(scheme);
    }
    profile = folderOfFirstCall.isEmpty() ? new QWebEngineProfile : new QWebEngineProfile("korvan");
    if (!folderOfFirstCall.isEmpty()) {
        profile->setPersistentStoragePath(folderOfFirstCall);
        profile->setCachePath(folderOfFirstCall + "/cache");
    }
    given = new GivenPages;
    for (const char* name : {Scheme, "korvanapp"})
        profile->installUrlSchemeHandler(name, given);
    profile->installUrlSchemeHandler("res", new Resources);
    profile->settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls, false);
    profile->settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, false);
    profile->settings()->setAttribute(QWebEngineSettings::PluginsEnabled, false);

    QWebEngineScript bridge;
    bridge.setInjectionPoint(QWebEngineScript::DocumentCreation);
    bridge.setWorldId(QWebEngineScript::MainWorld);
    bridge.setSourceCode(QString("window.chrome = window.chrome || {};"
                                 "window.chrome.webview = {postMessage: m => console.info('%1' + (typeof m === "
                                 "'string' ? m : JSON.stringify(m)))};")
                             .arg(Mark));
    // those of a page alone would reach its frames too late
    profile->scripts()->insert({bridge, NoPeerConnections(), HandOver()});
    return *profile;
}

QString AsWritten(const QUrl& url)  // a link of a given page is a command: "Export_1"
{
    return url.scheme() == Scheme ? url.toString().section('/', 1) : url.toString();
}

struct NothingFromOutside : QWebEngineUrlRequestInterceptor {
    using QWebEngineUrlRequestInterceptor::QWebEngineUrlRequestInterceptor;
    void interceptRequest(QWebEngineUrlRequestInfo& request) override
    {
        const QString scheme = request.requestUrl().scheme();
        request.block(scheme != Scheme && scheme != "data");
    }
};

// A page that grows without end ends alone. What its process only sets aside does not count.
void LimitMemory(qint64 process)
{
    const rlimit most{1'500'000'000, 1'500'000'000};
    if (process > 0)
        prlimit(pid_t(process), RLIMIT_DATA, &most, nullptr);
}

struct Page : QWebEnginePage {
    Page(QWebEngineProfile& profile, const WebEvents& e, QObject* parent) : QWebEnginePage(&profile, parent), events(e)
    {
        connect(this, &QWebEnginePage::loadProgress, this, [this] { LimitMemory(renderProcessPid()); });
    }
    const WebEvents events;
    bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool mainFrame) override
    {
        if (sealed)
            return mainFrame ? type == NavigationTypeTyped && url.scheme() == Scheme : url == QUrl("about:srcdoc");
        if (type == NavigationTypeTyped)
            return true;
        if (!mainFrame)
            return url.scheme() != "file";
        refused = !events.Navigate(AsWritten(url)) || url.scheme() == "file";
        return !refused;
    }
    void Seal(bool on)
    {
        if (on == std::exchange(sealed, on))
            return;
        setUrlRequestInterceptor(on ? guard : nullptr);
        settings()->setAttribute(QWebEngineSettings::JavascriptEnabled, !on);
    }
    bool refused = false, sealed = false;
    std::function<void(const QString&)> Said;  // by a sealed page; BuiltPage listens
    NothingFromOutside* const guard = new NothingFromOutside(this);
    QWebEnginePage* createWindow(WebWindowType) override
    {
        return sealed ? nullptr : this;
    }  // there is one page a control
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString& text, int, const QString&) override
    {
        if (sealed)
            Said ? Said(text) : void();
        else if (text.startsWith(Mark))
            events.Message(text.mid(qsizetype(std::size(Mark)) - 1));
    }
};

// Waits for an answer of the engine, which always comes later. False: it did not come.
struct Answer : QEventLoop {
    bool Wait()
    {
        if (came)
            return true;
        QTimer::singleShot(60'000, this, [this] { exit(1); });
        return exec(QEventLoop::ExcludeUserInputEvents) == 0;
    }
    void Came()
    {
        came = true;
        exit(0);
    }
    bool came = false;
};

// The engine hands over the keys that a page has no use for, but keeps Esc. It belongs to the form.
struct EscapeToForm : QObject {
    explicit EscapeToForm(QWebEngineView* v) : QObject(v), view(v) {}
    bool eventFilter(QObject*, QEvent* event) override
    {
        return event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape
            && view->parentWidget() && QCoreApplication::sendEvent(view->parentWidget(), event);
    }
    QWebEngineView* const view;
};

// A stranger's scripts never run in this program: one that is shut away builds his pages. When it fails, or takes too
// long, a page is shown as it was written, its scripts not run.
class TFinisher {
public:
    explicit TFinisher(const QStringList& command)
    {
        patience.setSingleShot(true);
        QObject::connect(&patience, &QTimer::timeout, &program, &QProcess::kill);
        QObject::connect(&program, &QProcess::readyReadStandardOutput, &program, [this] { Read(); });
        QObject::connect(&program, &QProcess::finished, &program, [this] { End(asWritten); });
        program.start(command[0], command.sliced(1));
    }
    ~TFinisher()
    {
        program.disconnect();
        program.kill();
        program.waitForFinished();
    }
    bool Idle() const { return !done && program.state() != QProcess::NotRunning; }
    void Finish(const QString& html, std::function<void(const QString&)> then)
    {
        asWritten = html;
        done = std::move(then);
        answer.clear();
        patience.start(30'000);
        const QByteArray text = html.toUtf8();
        program.write(QByteArray::number(text.size()) + '\n' + text);
    }
private:
    void Read()
    {
        answer += program.readAllStandardOutput();
        if (answer.size() >= MostInBuiltPage)
            return program.kill();
        if (const auto built = BuiltPageIn(answer))
            End(built->isEmpty() ? asWritten : *built);
    }
    void End(const QString& html)
    {
        patience.stop();
        if (const auto then = std::exchange(done, {}))
            then(html);
    }
    QProcess program;
    QTimer patience;
    QString asWritten;
    QByteArray answer;
    std::function<void(const QString&)> done;
};

struct EngineView : WebPage {
    EngineView(QWidget* parent, const WebEvents& events, const QString& folder)
        : view(new QWebEngineView(parent)), page(new Page(TheProfile(folder), events, view))
    {
        view->setPage(page);
        view->setContextMenuPolicy(Qt::NoContextMenu);
        QObject::connect(
            page, &QWebEnginePage::loadingChanged, view, [this, events](const QWebEngineLoadingInfo& info) {
                const bool begins = info.status() == QWebEngineLoadingInfo::LoadStartedStatus;
                if (page->sealed && info.url().scheme() == Scheme && info.url().path() != givenPath)
                    return;  // of the page before this one
                loading = begins;
                if (loading || info.status() == QWebEngineLoadingInfo::LoadStoppedStatus
                    || std::exchange(page->refused, false))
                    return;  // after a refused link the page is still there
                if (QWidget* keys = view->focusProxy())
                    keys->installEventFilter(escape);
                const bool success = info.status() == QWebEngineLoadingInfo::LoadSucceededStatus;
                events.Loaded(success, success ? 200 : info.errorCode(),
                    info.url().scheme() == Scheme ? QString() : info.url().toString());
            });
    }
    ~EngineView() override
    {
        given->pages.remove(givenPath);
        delete view;
    }
    QWidget* Widget() override { return view; }

    void OfferCopying(const QString& caption) override
    {
        QAction* const copy = page->action(QWebEnginePage::Copy);
        copy->setText(caption);
        view->addAction(copy);
        view->setContextMenuPolicy(Qt::ActionsContextMenu);
    }

    void Show(const QString& html, const QString& url) override
    {
        loading = true;
        page->refused = false;
        page->Seal(IsSealedPage(html));
        if (finisher && !finisher->Idle())
            finisher.reset();
        if (!url.isEmpty())
            return page->load(QUrl(url));
        const QStringList command =
            page->sealed && HasScripts(html) ? SealedProgram("webpdf", {"--finish"}) : QStringList();
        if (command.isEmpty())
            return Give(page->sealed ? StillPage(html) : html);
        if (!finisher)
            finisher = std::make_unique<TFinisher>(command);
        finisher->Finish(html, [this](const QString& built) { Give(StillPage(built)); });
    }
    void Give(const QString& html)
    {
        given->pages.remove(givenPath);
        static int count = 0;
        givenPath = QString("page/%1").arg(++count);
        given->pages[givenPath] = html.toUtf8();
        page->load(QUrl(QString(Scheme) + ':' + givenPath));
    }
    void Settle()  // waits until the page has loaded; what scripts change later is not waited for
    {
        for (bool came = true; loading && came;) {
            Answer shown;
            QObject::connect(page, &QWebEnginePage::loadingChanged, &shown, [&] { shown.Came(); });
            came = shown.Wait();
        }
    }
    template <class Ask> QString Read(const Ask& ask)
    {
        Settle();
        auto text = std::make_shared<QString>();
        auto answer = std::make_shared<Answer>();  // the engine may answer after we gave up
        ask([text, answer](const QString& read) {
            *text = read;
            answer->Came();
        });
        answer->Wait();
        return *text;
    }
    QString Html() override
    {
        return Read([this](auto&& done) { page->toHtml(done); });
    }
    QString Text() override
    {
        return Read([this](auto&& done) { page->toPlainText(done); });
    }

    bool SaveAsPdf(const QString& file, const TPaper& paper) override
    {
        Settle();
        Answer written;
        bool success = false;
        QObject::connect(page, &QWebEnginePage::pdfPrintingFinished, &written, [&](const QString&, bool ok) {
            success = ok;
            written.Came();
        });
        const double margin = paper.Margin;
        page->printToPdf(file,
            QPageLayout(QPageSize(QPageSize::A4), paper.Landscape ? QPageLayout::Landscape : QPageLayout::Portrait,
                {margin, margin, margin, margin}, QPageLayout::Millimeter));
        return written.Wait() && success;
    }
    bool Print(const TPrintDialog& wish, const TPaper& paper) override
    {
        Settle();
        auto* printer = new QPrinter(QPrinter::HighResolution);  // the engine may still print after we gave up
        QObject::connect(
            view, &QWebEngineView::printFinished, view, [printer] { delete printer; }, Qt::SingleShotConnection);
        printer->setPrinterName(wish.Printer);
        printer->setCopyCount(wish.Copies);
        printer->setFromTo(wish.FromPage, wish.ToPage);
        printer->setPageOrientation(paper.Landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
        const double margin = paper.Margin;
        printer->setPageMargins({margin, margin, margin, margin}, QPageLayout::Millimeter);
        Answer printed;
        bool success = false;
        QObject::connect(view, &QWebEngineView::printFinished, &printed, [&](bool ok) {
            success = ok;
            printed.Came();
        });
        view->print(printer);
        return printed.Wait() && success;
    }
    void ExecScript(const QString& script, const std::function<void(const QString&)>& result) override
    {
        page->runJavaScript(script, [result](const QVariant& value) {
            if (result)
                result(value.toString());
        });
    }
    void ClearBrowsingData(bool cookies, bool cache) override
    {
        if (cookies)
            page->profile()->cookieStore()->deleteAllCookies();
        if (cache)
            page->profile()->clearHttpCache();
    }

    QWebEngineView* const view;
    EscapeToForm* const escape = new EscapeToForm(view);
    Page* const page;
    QString givenPath;  // of the page that Give gave last
    std::unique_ptr<TFinisher> finisher;
    bool loading = false;
};
}

// ---- Only inside webpdf --finish

// The scripts of a sealed page run in a frame that may do nothing else, and that has no access to frames of its own
// making; only scripts marked by us run, so that no address can hold one for such a frame. What they have built is then
// shown, printed and searched as a page without scripts.
static QString FrameOf(QString html, const QString& name)
{
    static const QRegularExpression script("<script(?=[\\s/>])", QRegularExpression::CaseInsensitiveOption);
    const QString mark = QUuid::createUuid().toString(QUuid::Id128);
    return "<!DOCTYPE html><meta http-equiv=\"Content-Security-Policy\" content=\"script-src 'nonce-" + mark
        + "' 'unsafe-eval' data:; script-src-attr 'unsafe-inline'\">"
          "<style>body{margin:0}iframe{display:block;border:0;width:100vw;height:100vh}</style>"
          "<iframe sandbox=\"allow-scripts\" name=\""
        + name + "\" srcdoc=\"" + html.replace(script, "<script nonce=" + mark + ' ').toHtmlEscaped() + "\"></iframe>";
}

QString BuiltPage(const QString& html)
{
    QWebEngineView view;
    Page page(TheProfile({}), {}, &view);
    view.setPage(&page);
    page.Seal(true);  // keeps the network shut; only here, inside webpdf, may scripts run
    page.settings()->setAttribute(QWebEngineSettings::JavascriptEnabled, true);
    const QString frame = "sealed-" + QUuid::createUuid().toString();  // no other page can speak in its place
    QString built;
    Answer done;
    page.Said = [&](const QString& text) {
        if (!text.startsWith(frame))
            return;
        built = text.mid(frame.size());
        done.Came();
    };
    given->pages["page"] = FrameOf(html, frame).toUtf8();
    page.load(QUrl(QString(Scheme) + ":page"));
    done.Wait();
    return built;
}

// ---- Where pages are shown or printed

WebPage* MakeWebPage(QWidget* parent, const WebEvents& events, const QString& folder, QString& reason)
{
    if (geteuid() == 0 && qgetenv("QTWEBENGINE_DISABLE_SANDBOX") != "1") {  // the engine would end the whole program
        reason = "Sayfalar root kullanıcısına gösterilemez; programı kendi kullanıcınızla başlatın.";
        return nullptr;
    }
    QLoggingCategory::setFilterRules("qt.webenginecontext*=false");
    return new EngineView(parent, events, folder);
}
