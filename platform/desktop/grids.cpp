// Every grid: it says which cells are in view and how they look, this draws them and hands the mouse back. No row is
// copied.
#include "platform/desktop/view.h"
#include "platform/ui/grid/custom_grid.h"
#include <QScrollBar>

namespace {

// Mirrors the grid's scroll ranges in two scroll bars and paints the cells that grid.Draw hands
// over. A bar's valueChanged tells the grid its new first row or column, and Take copies the
// grid's own numbers back into the bars, so the grid stays the owner of the position.
class GridView : public View {
public:
    GridView(TCustomGrid& grid, QWidget* parent)
        : View(grid, parent), down(Qt::Vertical, this), across(Qt::Horizontal, this)
    {
        // Qt does not clear the background under this attribute, so Paint has to cover the whole
        // rectangle itself; its first fillRect does that.
        setAttribute(Qt::WA_OpaquePaintEvent);
        // Hover sets the cursor while no button is down, and Qt sends such moves only with
        // tracking on.
        setMouseTracking(true);
        QObject::connect(&down, &QScrollBar::valueChanged, this,
            [this](int first) { Run([&] { As<TCustomGrid>().ScrollVertically(first); }); });
        QObject::connect(&across, &QScrollBar::valueChanged, this,
            [this](int first) { Run([&] { As<TCustomGrid>().ScrollHorizontally(first); }); });
    }
protected:
    // Both bars are brought up to date before either is placed, because the length of one depends
    // on whether the other is hidden. At a height of 200 the vertical bar is 198 long, or 186 when
    // the horizontal one takes its 12 pixels.
    void Take(TChanges changes) override
    {
        View::Take(changes);
        Follow(down, As<TCustomGrid>().Vertical());
        Follow(across, As<TCustomGrid>().Horizontal());
        down.setGeometry(width() - 13, 1, 12, height() - 2 - (across.isHidden() ? 0 : 12));
        across.setGeometry(1, height() - 13, width() - 2 - (down.isHidden() ? 0 : 12), 12);
    }
    static void Follow(QScrollBar& bar, const TScrollRange& range)
    {
        // Without the blocker, setRange and setValue could emit valueChanged and scroll the grid
        // from inside its own update.
        const QSignalBlocker quiet(&bar);
        // The range comes before the value, since Qt clamps a value to the range in force. A count
        // of 100 with a page of 20 gives 0 to 80; a count below the page gives 0 to 0 and hides
        // the bar.
        bar.setRange(0, qMax(0, range.count - range.page));
        bar.setPageStep(range.page);
        bar.setValue(range.first);
        bar.setVisible(range.count > range.page);
        bar.raise();
    }
    void Paint(QPainter& painter) override
    {
        const auto& grid = As<TCustomGrid>();
        const bool focused = Active(), lit = Lit();
        const QFont plain = painter.font();
        QFont bold = plain, medium = plain;
        bold.setWeight(QFont::DemiBold);
        medium.setWeight(QFont::Medium);
        painter.fillRect(rect(), ColorOf(grid.Color(), look::Surface));
        grid.Draw([&](const TBounds& at, const TCellLook& cell) {
            const QRect place(at.x, at.y, at.w, at.h);
            const bool title = cell.role == TCellRole::Title;
            QColor fill = title || cell.role == TCellRole::Total ? look::Title
                : cell.role == TCellRole::Group                  ? look::Window
                : cell.odd                                       ? look::Stripe
                                                                 : look::Surface;
            // Selection beats the cell's own background except on titles, and turns from pale
            // accent to dim when the grid is not focused.
            fill = cell.selected && !title ? (focused ? look::AccentPale : look::Dim) : ColorOf(cell.background, fill);
            painter.fillRect(place, fill);
            // The grid lines lie on the last pixel column and row inside the cell.
            painter.fillRect(place.right(), place.top(), 1, place.height(), look::Line);
            painter.fillRect(place.left(), place.bottom(), place.width(), 1, look::Line);
            const auto [left, right, top, bottom] = cell.borders;
            // Borders grow inwards from the cell's edges, over the grid lines. A right border of 2
            // on a cell at x 10 that is 50 wide covers pixels 58 and 59; a thickness of 0 gives an
            // empty rectangle, which is skipped.
            for (const QRect line : {QRect(at.x, at.y, left, at.h), QRect(at.x + at.w - right, at.y, right, at.h),
                     QRect(at.x, at.y, at.w, top), QRect(at.x, at.y + at.h - bottom, at.w, bottom)})
                if (!line.isEmpty())
                    painter.fillRect(line, look::Text);
            if (cell.current && (focused || !cell.selected)) {
                painter.setPen(QPen(focused ? look::Accent : look::FieldHover, focused ? 2 : 1));
                painter.setBrush(Qt::NoBrush);
                // A pen 2 wide straddles its rectangle, hence the inset of 1 all round; a pen 1
                // wide draws one pixel past the width and height, hence the -1 there.
                painter.drawRect(focused ? place.adjusted(1, 1, -1, -1) : place.adjusted(0, 0, -1, -1));
            }
            QRect inner = place.adjusted(6, 0, -7, 0);
            if (cell.tick != tkNone) {
                look::Check(painter,
                    {place.left() + (place.width() - 15) / 2, place.top() + (place.height() - 15) / 2, 15, 15},
                    lit && !cell.grey ? QStyle::State_Enabled : QStyle::State_None,
                    cell.tick == tkOn ? look::On : look::Off);
                // A cell with a tick ends here: its icon, sort arrow and text are not drawn.
                return;
            }
            if (cell.values != tkNone) {
                const QPoint middle(inner.right() - 4, inner.center().y());
                // The lines are 9, 5 and 3 pixels wide and start 4, 2 and 1 left of the middle,
                // which centres them one under another.
                for (int i = 0; i < 3; i++)  // a funnel of three lines
                    painter.fillRect(middle.x() - 4 + 2 * i - i / 2, middle.y() - 3 + 3 * i, 9 - 4 * i + 2 * (i / 2), 1,
                        cell.values == tkOn ? look::Accent : look::FieldLine);
                // Funnel, arrow and icon each take their room out of inner, so whatever is drawn
                // after them keeps clear.
                inner.setRight(inner.right() - 14);
            }
            if (cell.sorted) {
                look::Arrow(painter, {inner.right() - 9, inner.top(), 10, inner.height()},
                    cell.sorted > 0 ? Qt::UpArrow : Qt::DownArrow, look::Accent);
                inner.setRight(inner.right() - 12);
            }
            if (cell.icon) {
                look::Icon(QString::fromLatin1(cell.icon))
                    .paint(&painter, inner.left(), inner.top() + (inner.height() - 16) / 2, 16, 16);
                inner.setLeft(inner.left() + 20);
            }
            if (cell.text.isEmpty() && cell.role == TCellRole::Filter)
                look::Lens(painter, QPointF(inner.left() + 5, place.center().y()), look::FieldLine);
            if (cell.text.isEmpty())
                return;
            painter.setPen(ColorOf(cell.color,
                cell.grey || !lit    ? look::Faint
                    : title          ? look::Quiet
                    : cell.underline ? look::Accent
                                     : look::Text));
            // Grey is asked first, so a grey total or group stays in the plain weight.
            QFont font = cell.grey                                                            ? plain
                : cell.bold || cell.role == TCellRole::Group || cell.role == TCellRole::Total ? bold
                : title                                                                       ? medium
                                                                                              : plain;
            if (cell.underline)
                font.setUnderline(true);
            if (cell.italic)
                font.setItalic(true);
            if (cell.strikeout)
                font.setStrikeOut(true);
            // The percentage applies to the size really in use, as QFont::pixelSize() gives -1 for
            // a font set in points. 13 pixels at 80 percent become 10; the floor of 2 keeps the
            // size above zero, which Qt requires.
            if (cell.fontPercent != 100)
                font.setPixelSize(qMax(2, QFontInfo(plain).pixelSize() * cell.fontPercent / 100));
            painter.setFont(font);
            const QFontMetrics own = painter.fontMetrics();
            const int ascent = own.ascent(), high = own.height();
            QString text = cell.text;
            int wide = own.horizontalAdvance(text);
            // Text wraps from the top if it has a line break, or if it is too wide and the cell is
            // at least two lines high. Otherwise a long text is shortened to one line below.
            if (text.contains('\n') || (wide > inner.width() && inner.height() >= 2 * high)) {
                painter.drawText(inner.adjusted(0, 3, 0, -2),
                    int(Qt::TextWordWrap)
                        | (cell.alignment == taRightJustify  ? Qt::AlignRight
                                : cell.alignment == taCenter ? Qt::AlignHCenter
                                                             : Qt::AlignLeft),
                    text);
                return;
            }
            if (wide > inner.width()) {  // a number that does not fit must not look like a smaller one
                text = own.elidedText(
                    text, cell.alignment == taRightJustify ? Qt::ElideLeft : Qt::ElideRight, inner.width());
                wide = own.horizontalAdvance(text);
            }
            if (cell.alignment == taRightJustify && !title && text.back().isDigit()) {
                const auto places = look::Figures(font, text);
                // The last entry of places serves as the width of the whole text. Figures wider
                // than the cell fall through to the ordinary drawing below.
                if (places.back() <= inner.width())
                    return look::DrawFigures(painter,
                        {inner.right() + 1 - places.back(), place.top() + (place.height() - high) / 2. + ascent}, text,
                        places);
            }
            const int x = cell.alignment == taRightJustify ? inner.right() + 1 - wide
                : cell.alignment == taCenter
                ? inner.left() + (inner.width() - wide) / 2
                : inner.left();
            // drawText wants the baseline, not the top: in a cell 24 high, a font of height 16 and
            // ascent 13 is drawn at 4 + 13 = 17 below the cell's top.
            painter.drawText(x, place.top() + (place.height() - high) / 2 + ascent, text);
        });
        painter.setClipping(false);
        // With both bars shown, neither reaches the corner between them, so it is filled here.
        if (!across.isHidden() && !down.isHidden())
            painter.fillRect(width() - 13, height() - 13, 12, 12, look::Stripe);
        look::Box(painter, rect(), focused ? look::Accent : look::Line, {}, 0);
    }
    bool Wheel(int angle, bool sideways) override
    {
        QScrollBar& bar = sideways ? across : down;
        if (bar.isHidden())
            return false;
        // 120 units of angle make 3 rows, so 40 make one, and the rest is kept for the next turn.
        // Three turns of 15 give 0, 0 and then 1 row, with 5 left over.
        turned += angle;
        bar.setValue(bar.value() - turned * 3 / 120);
        turned %= 40;
        return true;
    }
    void Press(QPoint at, unsigned shift) override { As<TCustomGrid>().Press(at.x(), at.y(), shift); }
    void Drag(QPoint at) override { As<TCustomGrid>().Drag(at.x(), at.y()); }
    void Lift(QPoint at) override { As<TCustomGrid>().Lift(at.x(), at.y()); }
    void DoublePress(QPoint at, unsigned) override { As<TCustomGrid>().DoublePress(at.x(), at.y()); }
    void Hover(QPoint at) override
    {
        switch (As<TCustomGrid>().CursorAt(at.x(), at.y())) {
        case crSizeWE: setCursor(Qt::SplitHCursor); break;
        case crHandPoint: setCursor(Qt::PointingHandCursor); break;
        default: unsetCursor();
        }
    }
private:
    QScrollBar down, across;
    int turned = 0;  // what the wheel has not paid out yet
};

}

View* MakeGrid(TControl& control, QWidget* parent)
{
    auto* grid = dynamic_cast<TCustomGrid*>(&control);
    // A control that is no grid gives null, which the caller has to expect.
    return grid ? new GridView(*grid, parent) : nullptr;
}
