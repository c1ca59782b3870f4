/*
 * Draws pages laid out in millimetres on the screen and on paper, through one painter that
 * multiplies the measures by the pixels of a millimetre. On the screen the control holds scale and
 * scroll position: a moved scroll bar reports to it, and Take brings its state back to the bars.
 * Printing sets the paper for each page and derives the scale from the printer's resolution.
 */
#include "platform/desktop/pages.h"
#include "platform/desktop/view.h"
#include "platform/ui/controls/page_view.h"
#include "platform/ui/printer.h"
#include <QApplication>
#include <QGlyphRun>
#include <QPainterPath>
#include <QPrinter>
#include <QPrinterInfo>
#include <QRawFont>
#include <QScrollBar>

namespace {
// Paints in the device's own pixels, so that letters are made for the size at which they are seen.
class PagePainter {
public:
    PagePainter(QPainter& on, double pixelsInMillimetre) : painter(on), scale(pixelsInMillimetre)
    {
        painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    }
    void Paint(const TPage& page)
    {
        for (const TPlaced& item : page.Items)
            std::visit([this](const auto& placed) { Paint(placed); }, item);
    }
private:
    QRectF Scaled(const TPageRect& r) const { return {r.X * scale, r.Y * scale, r.Width * scale, r.Height * scale}; }

    const QRawFont& FontOf(const TPageFont& font)
    {
        // The index adds an invalid font for a new pair of file and size, which is then loaded at
        // its size in pixels. The scale is not part of the key because it is fixed for the life of
        // the painter.
        QRawFont& raw = fonts[{font.File(), font.Size}];
        if (!raw.isValid())
            raw.loadFromFile(font.File(), font.Em() * scale, QFont::PreferNoHinting);
        return raw;
    }

    void Paint(const TPlacedText& text)
    {
        QList<quint32> indexes;
        QList<QPointF> places;
        for (const auto& glyph : text.Font.Glyphs(text.Text)) {
            indexes += glyph.Index;
            places += QPointF(glyph.X * scale, 0);
        }
        QGlyphRun run;
        run.setRawFont(FontOf(text.Font));
        run.setGlyphIndexes(indexes);
        run.setPositions(places);
        painter.setPen(QColor(text.Font.Color));
        painter.drawGlyphRun(QPointF(text.X, text.Baseline) * scale, run);
    }
    void Paint(const TPlacedLine& line)
    {
        painter.setPen(QPen(QColor(line.Stroke.Color), line.Stroke.Width * scale));
        painter.drawLine(QPointF(line.X1, line.Y1) * scale, QPointF(line.X2, line.Y2) * scale);
    }
    void Paint(const TPlacedFill& fill)
    {
        QPainterPath shape;
        // Areas that overlap stay filled; the default odd-even rule would leave a hole where two
        // of them cross.
        shape.setFillRule(Qt::WindingFill);
        for (const TPageRect& area : fill.Areas)
            shape.addRect(Scaled(area));
        painter.fillPath(shape, QColor(fill.Color));
    }
    void Paint(const TPlacedPicture& picture)
    {
        painter.drawImage(Scaled(picture.Area), QImage::fromData(picture.File));
    }

    QPainter& painter;
    const double scale;
    std::map<std::pair<QString, double>, QRawFont> fonts;
};

class PageView : public View {
public:
    PageView(TPageView& control, QWidget* parent) : View(control, parent)
    {
        for (QScrollBar* bar : {&across, &down}) {
            bar->setFocusPolicy(Qt::NoFocus);
            bar->setSingleStep(48);
            connect(bar, &QScrollBar::valueChanged, this,
                [this] { Run([&] { As<TPageView>().ScrollTo(across.value(), down.value()); }); });
        }
    }
protected:
    void Take(TChanges changes) override
    {
        View::Take(changes);
        const TPageView& control = As<TPageView>();
        const int thick = down.sizeHint().width();
        across.setGeometry(0, height() - thick, width() - thick, thick);
        down.setGeometry(width() - thick, 0, thick, height());
        Follow(across, control.Extent().w, width(), control.ScrollX());
        Follow(down, control.Extent().h, height(), control.ScrollY());
    }

    void Paint(QPainter& painter) override
    {
        const TPageView& control = As<TPageView>();
        painter.fillRect(rect(), QColor(0xD5D9DF));
        if (control.Pages().empty())
            return;
        PagePainter pages(painter, control.Scale());
        for (int i = control.PageAt(control.ScrollY()); i <= control.PageAt(control.ScrollY() + height()); i++) {
            const TBounds at = control.PageBounds(i);
            painter.save();
            painter.translate(at.x - control.ScrollX(), at.y - control.ScrollY());
            // The border lies one pixel outside the page at the left and top and two at the right
            // and bottom. It comes before the clip, which would cut it off.
            painter.fillRect(-1, -1, at.w + 3, at.h + 3, look::FieldLine);
            painter.fillRect(0, 0, at.w, at.h, Qt::white);
            painter.setClipRect(0, 0, at.w, at.h);
            pages.Paint(control.Pages()[size_t(i)]);
            painter.restore();
        }
    }

    bool Wheel(int angle, bool sideways) override
    {
        TPageView& control = As<TPageView>();
        // An angle of 120 changes the zoom by 10, or moves the position by 120 pixels against its
        // sign.
        if (QApplication::keyboardModifiers() & Qt::ControlModifier)
            control.SetZoom(control.Zoom() + angle / 12);
        else
            control.ScrollTo(control.ScrollX() - (sideways ? angle : 0), control.ScrollY() - (sideways ? 0 : angle));
        return true;
    }
private:
    static void Follow(QScrollBar& bar, int extent, int window, int position)
    {
        // Setting range and value would otherwise emit valueChanged and call ScrollTo while the
        // bars are half updated. An extent of 1000 in a window of 600 gives the range 0 to 400.
        const QSignalBlocker quiet(bar);
        bar.setRange(0, std::max(0, extent - window));
        bar.setPageStep(window);
        bar.setValue(position);
        bar.setVisible(extent > window);
    }
    // Members are destroyed before the widget base, so the bars leave their parent before it
    // deletes its children.
    QScrollBar across{Qt::Horizontal, this}, down{Qt::Vertical, this};
};

struct QtPrinters : IPrinters {
    QStringList Names() override { return QPrinterInfo::availablePrinterNames(); }

    // Needs at least one page, since the first sets the paper before painting begins. An empty
    // name keeps the default printer.
    bool Print(std::span<const TPage> pages, const QString& name, int copies, const QString& title) override
    {
        QPrinter printer(QPrinter::HighResolution);
        if (!name.isEmpty())
            printer.setPrinterName(name);
        printer.setDocName(title);
        printer.setCopyCount(copies);
        printer.setFullPage(true);  // the pages bring their margins
        SetPaper(printer, pages.front());
        QPainter painter;
        if (!painter.begin(&printer))
            return false;
        // An inch has 25.4 millimetres, so 600 dots per inch make about 23.6 pixels a millimetre.
        // One painter serves the whole job and keeps its fonts from page to page.
        PagePainter sheets(painter, printer.resolution() / 25.4);
        for (const TPage& page : pages) {
            if (&page != &pages.front()) {
                // The new paper takes effect with the next newPage, so it must be set first.
                SetPaper(printer, page);
                printer.newPage();
            }
            sheets.Paint(page);
        }
        // Ending the painter completes the job, so the printer's state is asked after that.
        return painter.end() && printer.printerState() != QPrinter::Error;
    }

    static void SetPaper(QPrinter& printer, const TPage& page)
    {
        // The size is given upright and turned by the orientation: a page of 297 by 210 becomes
        // 210 by 297 in landscape.
        const QSizeF upright(std::min(page.Width, page.Height), std::max(page.Width, page.Height));
        printer.setPageSize(QPageSize(upright, QPageSize::Millimeter));
        printer.setPageOrientation(page.Width > page.Height ? QPageLayout::Landscape : QPageLayout::Portrait);
    }
};
}

View* MakePageView(TControl& control, QWidget* parent)
{
    auto* pages = dynamic_cast<TPageView*>(&control);
    return pages ? new PageView(*pages, parent) : nullptr;
}

IPrinters& SystemPrinters()
{
    static QtPrinters printers;
    return printers;
}
