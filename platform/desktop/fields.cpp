/*
 * Shows the text controls and turns the mouse, input methods and dropped text into calls on them.
 * Text, caret and selection stay in the control and are read from there when needed; the views
 * keep only scrolling, layout and what is being composed. EditView builds a Line for one paint or
 * click and asks Shift how far it is moved, and painting and hit tests have to use both alike, or
 * the caret lands beside the click. MemoView keeps its lines between calls, so Lay has to run
 * before they are used. MakeField chooses the view for a control.
 */
#include "platform/desktop/fields.h"
#include "platform/desktop/lists.h"
#include "platform/desktop/window.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"
#include <QApplication>
#include <QDragEnterEvent>
#include <QInputMethodEvent>
#include <QMimeData>
#include <QStyleHints>
#include <QTextLayout>
#include <QTextBoundaryFinder>

// The text of the field in one line, with the letters that are being composed in their place. Numbers stand in figures
// of one width.
struct EditView::Line {
    explicit Line(const EditView& view)
        : text(view.As<TTextControl>().DisplayText()), font(FontOf(view.As())),
          number(view.As<TTextControl>().Alignment() == taRightJustify)
    {
        // Right-aligned text counts as a number. Its places hold the left edge of each letter and
        // one more entry for the end of the text; the Qt layout stays empty then, so the methods
        // below have to ask for number first.
        if (number) {
            places = look::Figures(font, text);
            return;
        }
        layout.setText(text);
        layout.setFont(font);
        // Letters being composed are not yet in the text of the control; the layout only shows
        // them at the caret.
        if (!view.composing.isEmpty())
            layout.setPreeditArea(view.As<TTextControl>().Caret(), view.composing);
        layout.beginLayout();
        line = layout.createLine();
        // Wide enough that the text does not wrap, since only this one line is made.
        line.setLineWidth(1e6);
        layout.endLayout();
    }
    double Width() const { return number ? places.back() : line.naturalTextWidth(); }
    double X(int place) const
    {
        // Callers ask for the caret plus the letters being composed, and figures do not contain
        // those, so the place can lie past the end.
        return number ? places[size_t(qBound(0, place, int(text.size())))] : line.cursorToX(place);
    }
    int At(double x) const
    {
        if (!number)
            return line.xToCursor(x);
        int place = 0;
        // Goes on while the middle of a letter lies left of x. With places 0, 8 and 16 and x at 5,
        // the middle 4 is passed and 12 is not, so the caret goes to 1.
        while (place < text.size() && (places[size_t(place)] + places[size_t(place) + 1]) / 2 < x)
            place++;
        return place;
    }
    QString text;
    QFont font;
    bool number;
    std::vector<double> places;
    QTextLayout layout;
    QTextLine line;
};

EditView::EditView(TTextControl& edit, QWidget* parent) : View(edit, parent)
{
    setCursor(Qt::IBeamCursor);
    setAttribute(Qt::WA_InputMethodEnabled);
    setAcceptDrops(true);
}

void EditView::Take(TChanges changes)
{
    View::Take(changes);
    // Without a cursor of its own the view would show that of its parent.
    if (changes.contains(TChange::Look) && !testAttribute(Qt::WA_SetCursor))
        setCursor(Qt::IBeamCursor);
    // Starts the blinking anew so that the caret is visible while it moves, and tells the input
    // method where it is now.
    if (hasFocus() && (changes.contains(TChange::Caret) || changes.contains(TChange::Text))) {
        Blink();
        updateMicroFocus();
    }
}

// Returns where the text starts within the area: zero or more when it fits, negative when it is
// scrolled. It also updates scrolled, so painting and clicks move the text by the same rule.
int EditView::Shift(const Line& line) const
{
    const auto& edit = As<TTextControl>();
    // One pixel more than the text, for the caret behind the last letter.
    const int room = TextArea().width(), width = qCeil(line.Width()) + 1;
    if (width <= room) {
        scrolled = 0;
        return edit.Alignment() == taRightJustify ? room - width
            : edit.Alignment() == taCenter
            ? (room - width) / 2
            : 0;
    }
    const int caret = qRound(line.X(edit.Caret() + int(composing.size())));
    // Moves no further than needed to show the caret. With room 100, width 250, caret 180 and
    // scrolled 0, the bounds are 80 and 150 and scrolled becomes 80. A caret going back to 120
    // allows 20 to 120, so the text stands still.
    scrolled = qBound(qMax(caret - room, 0), scrolled, qMin(caret, width - room));
    return -scrolled;
}

void EditView::Paint(QPainter& painter)
{
    const auto& edit = As<TTextControl>();
    const QStyle::State state = State();
    const bool locked = !Lit() || edit.ReadOnly(), focused = state & QStyle::State_HasFocus;
    const QRect area = TextArea();
    const QFontMetrics metrics = painter.fontMetrics();
    const QColor colour = ColorOf(edit.Font().Color, look::Text);
    look::Field(painter, rect(), state, ColorOf(edit.Color(), locked ? look::Locked : look::Surface));
    painter.setPen(colour);
    // Scrolled as far as it goes, the caret stands one pixel right of the area, where a tighter
    // clip would hide it.
    painter.setClipRect(area.adjusted(-1, 0, 1, 0));
    // Without the focus there is neither caret nor selection, so plain text can be cut with an
    // ellipsis and needs no Line.
    if (!focused && edit.Alignment() != taRightJustify) {
        painter.drawText(area, Qt::AlignVCenter | (edit.Alignment() == taCenter ? Qt::AlignHCenter : Qt::AlignLeft),
            metrics.elidedText(edit.DisplayText(), Qt::ElideRight, area.width()));
        return;
    }
    Line line(*this);
    if (!focused && line.Width() > area.width()) {  // a number that does not fit must not look like a smaller one
        painter.drawText(
            area, Qt::AlignVCenter | Qt::AlignRight, metrics.elidedText(line.text, Qt::ElideLeft, area.width()));
        return;
    }
    const QPointF at(area.left() + Shift(line), area.top() + (area.height() - metrics.height()) / 2);
    // While letters are being composed the line holds more than the text of the control, and the
    // places of the selection do not count them.
    if (focused && edit.SelLength() && composing.isEmpty()) {
        const double from = line.X(edit.SelStart()), to = line.X(edit.SelStart() + edit.SelLength());
        painter.fillRect(QRectF(at.x() + from, at.y(), to - from, metrics.height()), look::Chosen);
    }
    // Figures are placed by their baseline and a layout by its top, hence the ascent in the first
    // call only.
    if (line.number)
        look::DrawFigures(painter, at + QPointF(0, metrics.ascent()), line.text, line.places);
    else
        line.layout.draw(&painter, at);
    // A thin line under the letters that are still being composed.
    if (!composing.isEmpty())
        painter.fillRect(QRectF(at.x() + line.X(edit.Caret()), at.y() + metrics.ascent() + 2,
                             metrics.horizontalAdvance(composing), 1),
            colour);
    if (focused && caretOn)
        painter.fillRect(
            QRectF(at.x() + line.X(edit.Caret() + int(composing.size())), at.y(), 1, metrics.height()), colour);
}

void EditView::Place(QPoint at, bool extend)
{
    auto& edit = As<TTextControl>();
    const Line line(*this);
    const auto* mask = dynamic_cast<const TCustomMaskEdit*>(&edit);
    // A mask counts as blank when it holds neither letter nor figure, only its separators and
    // empty places.
    const bool blank = mask && mask->IsMasked()  // it is typed from its beginning, wherever one clicks
        && std::ranges::none_of(mask->Text(), [](QChar sign) { return sign.isLetterOrNumber(); });
    const int place = blank ? 0 : line.At(at.x() - TextArea().left() - Shift(line));
    // The end of the selection away from the caret, which stays put when extending. With 3 to 7
    // marked and the caret at 7 it is 3, so a click at 10 with Shift marks 3 to 10. Without a
    // selection it is the caret itself.
    const int other = edit.Caret() == edit.SelStart() ? edit.SelStart() + edit.SelLength() : edit.SelStart();
    edit.Select(extend ? other : place, place);
}

// Who clicks into a field types over what it holds, also when the cursor was there already. The next click places it.
void EditView::Press(QPoint at, unsigned shift)
{
    firstClick.reset();
    // The control says whether this click is the first. It is then only remembered, so that Drag
    // can still start from it.
    if (As<TTextControl>().TakeFirstClick())
        firstClick = at;
    else
        Place(at, shift & ssShift);
}

void EditView::Drag(QPoint at)
{
    constexpr int unsteady = 4;
    // A hand that shakes must not undo the marking of the whole text. From a press at 10, 5 a move
    // to 12, 7 adds up to 4 and is ignored; 13, 7 makes 5 and starts the selection.
    if (firstClick && (at - *firstClick).manhattanLength() <= unsteady)
        return;
    // The selection begins where the button went down, not where the mouse has got to since.
    if (firstClick)
        Place(*firstClick, false);
    firstClick.reset();
    Place(at, true);
}

void EditView::DoublePress(QPoint at, unsigned shift)
{
    auto& edit = As<TTextControl>();
    Place(at, false);
    const QString text = edit.DisplayText();
    QTextBoundaryFinder words(QTextBoundaryFinder::Word, text);
    words.setPosition(edit.Caret());
    // From the start of a word the step back would reach the word before it. In "abc def" with the
    // caret at 4, from stays 4 and to becomes 7.
    const int from = words.isAtBoundary() && words.boundaryReasons() & QTextBoundaryFinder::StartOfItem
        ? edit.Caret()
        : int(words.toPreviousBoundary());
    words.setPosition(edit.Caret());
    const int to = int(words.toNextBoundary());
    // The finder gives -1 when there is no further boundary, which means the beginning or the end
    // of the text.
    edit.Select(qMax(from, 0), to < 0 ? int(text.size()) : to);
    View::DoublePress(at, shift);
}

// --- the caret

void EditView::Blink()
{
    caretOn = true;
    const int time = QGuiApplication::styleHints()->cursorFlashTime();
    // The flash time covers a whole cycle, so 1000 gives half a second on and half a second off.
    // Zero or less asks for a caret that does not blink.
    time > 0 ? blink.start(time / 2, this) : blink.stop();
    update();
}

void EditView::focusInEvent(QFocusEvent* event)
{
    // Only a field left with its whole text marked is marked again; a caret or a partial selection
    // stays as the user left it.
    if (event->reason() == Qt::ActiveWindowFocusReason && Alive())  // back from another window
        if (auto& edit = As<TTextControl>(); edit.AutoSelect && edit.SelLength() == edit.DisplayText().size())
            edit.SelectAll();
    Blink();
}

void EditView::focusOutEvent(QFocusEvent*)
{
    blink.stop();
    caretOn = false;
    update();
}

void EditView::timerEvent(QTimerEvent* event)
{
    if (event->timerId() != blink.timerId())
        return View::timerEvent(event);
    caretOn = !caretOn;
    update();
}

// --- other ways in than the keys

void EditView::inputMethodEvent(QInputMethodEvent* event)
{
    if (!Alive())
        return;
    // Replaces what was composed before; an empty string ends composing.
    composing = event->preeditString();
    // Finished letters go through the form one by one, as typed ones do. Handling a letter may
    // remove the control, so it is looked for before the next.
    if (const QString typed = event->commitString(); !typed.isEmpty())
        Run([&] {
            for (QChar letter : typed)
                if (Alive())
                    As().Form()->Char(letter.unicode());
        });
    Blink();
}

QVariant EditView::inputMethodQuery(Qt::InputMethodQuery query) const
{
    if (!Alive())
        return {};
    const auto& edit = As<TTextControl>();
    switch (query) {
    case Qt::ImCursorRectangle: {
        const Line line(*this);
        const QRect area = TextArea();
        // Has to agree with the place where Paint draws the caret, or the list of the input method
        // opens beside it.
        return QRect(area.left() + Shift(line) + qRound(line.X(edit.Caret())), area.top(), 1, area.height());
    }
    // With a password sign set no surrounding text is given here, and the hints below call the
    // content hidden and sensitive.
    case Qt::ImSurroundingText: return edit.PasswordChar().isNull() ? edit.DisplayText() : QString();
    case Qt::ImCursorPosition: return edit.Caret();
    case Qt::ImAnchorPosition:
        return edit.Caret() == edit.SelStart() ? edit.SelStart() + edit.SelLength() : edit.SelStart();
    case Qt::ImCurrentSelection: return edit.SelText();
    case Qt::ImHints: return int(edit.PasswordChar().isNull() ? Qt::ImhNone : Qt::ImhHiddenText | Qt::ImhSensitiveData);
    default: return View::inputMethodQuery(query);
    }
}

void EditView::dragEnterEvent(QDragEnterEvent* event)
{
    const QMimeData& dragged = *event->mimeData();  // files are the window's
    // Without acceptance here no drop follows, so the checks for a locked field need not be made
    // again there.
    if (Lit() && !As<TTextControl>().ReadOnly() && dragged.hasText() && FilesIn(dragged).isEmpty())
        event->acceptProposedAction();
}

void EditView::dropEvent(QDropEvent* event)
{
    const QPoint at = event->position().toPoint();
    Run([&] {
        // The form is told of the press first, as with a click. It can refuse, and the control can
        // be gone afterwards; only then is the caret put where the text was dropped.
        if (!As().Form()->Press(As()) || !Alive())
            return;
        Place(at, false);
        As<TTextControl>().InsertText(event->mimeData()->text(), TInsert::Dropped);
    });
}

// --- many lines

namespace {

// Each paragraph has a layout of its own, and each line on the screen an entry in lines. A place
// in the whole text is the start of its paragraph plus the place within the paragraph.
class MemoView : public View {
public:
    MemoView(TMemo& memo, QWidget* parent) : View(memo, parent)
    {
        setCursor(Qt::IBeamCursor);
        setAttribute(Qt::WA_InputMethodEnabled);
        // Only the view knows where lines wrap, so the memo asks here for the place that lies
        // count lines away at the same horizontal position. Steps past the first or last line stop
        // there.
        memo.LineStep = [this](int place, int count) {
            Lay();
            const int from = int(&LineOf(place) - lines.data()), to = qBound(0, from + count, int(lines.size()) - 1);
            return Nearest(to, lines[size_t(from)].line.cursorToX(place - lines[size_t(from)].start));
        };
    }
    ~MemoView() override
    {
        // The function holds a pointer to this view, so a memo that lives on must not keep it.
        if (Alive())
            As<TMemo>().LineStep = nullptr;
    }
protected:
    struct Place {
        // Neighbours with the same layout are parts of one wrapped paragraph.
        const QTextLayout* layout;
        QTextLine line;
        // Where the paragraph begins in the whole text, not the line; positions inside the line
        // count from here.
        int start;
        // Measured from the top of the text, before scrolling.
        int top;
    };  // a line on the screen

    // Lines are laid out when their text or the width changed, and only then.
    void Lay()
    {
        const auto& memo = As<TMemo>();
        const QString text = memo.DisplayText();
        const int width = this->width() - 2 * Padding - Bar;
        // Text and width do not tell of a new font or new wrapping, so Take empties the lines to
        // force a new layout.
        if (text == laidText && width == laidWidth && !lines.empty())
            return;
        laidText = text;
        laidWidth = width;
        lines.clear();
        layouts.clear();
        int start = 0, top = 0;
        // Even an empty text gives one paragraph with one line, so lines is not empty after Lay;
        // the lookups below depend on that.
        for (const QString& paragraph : text.split('\n')) {
            auto& layout = layouts.emplace_back(std::make_unique<QTextLayout>(paragraph, FontOf(memo)));
            layout->beginLayout();
            for (QTextLine line = layout->createLine(); line.isValid(); line = layout->createLine()) {
                line.setLineWidth(memo.WordWrap() ? width : 1e6);
                // Every line sits at the top of its layout, as painting adds the height from top.
                line.setPosition({0, 0});
                lines.push_back({layout.get(), line, start, top});
                top += LineHeight();
            }
            layout->endLayout();
            // One more for the line break that split took away: in "ab\ncd" the second paragraph
            // starts at 3.
            start += int(paragraph.size()) + 1;
        }
    }
    int LineHeight() const { return fontMetrics().height() + 1; }
    int Room() const { return height() - 6; }
    const Place& LineOf(int place) const
    {
        // Finds the first line that starts behind the place and takes the one before. With lines
        // starting at 0, 10 and 14, place 12 belongs to the second. A place where a line wraps
        // belongs to the lower line, and one past the end to the last.
        auto after = std::find_if(
            lines.begin(), lines.end(), [&](const Place& l) { return l.start + l.line.textStart() > place; });
        return *std::prev(after);
    }
    int PlaceAt(QPoint at)
    {
        Lay();
        const int i = qBound(0, (at.y() - 3 + scrolled) / LineHeight(), int(lines.size()) - 1);
        return Nearest(i, at.x() - Padding);
    }
    int Nearest(int i, double x) const  // the end of a wrapped line is the start of the next one
    {
        const Place& at = lines[size_t(i)];
        // Counts as one in the sum below. A wrapped line that reaches from 0 to 10 ends at 9 for a
        // click, because the caret at 10 would show on the line below.
        const bool wraps = size_t(i) + 1 < lines.size() && lines[size_t(i) + 1].layout == at.layout;
        return at.start + qMin(at.line.xToCursor(x), at.line.textStart() + at.line.textLength() - wraps);
    }
    void Take(TChanges changes) override
    {
        View::Take(changes);
        if (!testAttribute(Qt::WA_SetCursor))
            setCursor(Qt::IBeamCursor);
        if (changes.contains(TChange::Look))
            lines.clear();
        if (changes.contains(TChange::Caret) && (As<TMemo>().Focused() || As<TMemo>().ReadOnly())) {  // a log grows
            Lay();
            const int top = LineOf(As<TMemo>().Caret()).top;
            scrolled = qBound(qMax(0, top + LineHeight() - Room()), scrolled, top);
        }
    }
    void Paint(QPainter& painter) override
    {
        Lay();
        const auto& memo = As<TMemo>();
        const bool focused = Active();
        const bool plainText = memo.ReadOnly() && memo.Color() == clBtnFace;  // stands on the window, without a frame
        if (!plainText)
            look::Field(painter, rect(), State(),
                ColorOf(memo.Color(), !Lit() || memo.ReadOnly() ? look::Locked : look::Surface));
        painter.setClipRect(rect().adjusted(2, 2, -2, -2));
        painter.setPen(ColorOf(memo.Font().Color, look::Text));
        const int from = memo.SelStart(), to = from + memo.SelLength();
        for (const Place& at : lines) {
            const int y = 3 + at.top - scrolled;
            if (y + LineHeight() < 0 || y > height())
                continue;
            const int first = at.start + at.line.textStart(), last = first + at.line.textLength();
            // A line also counts when the selection begins right at its end, so that a marked line
            // break can be seen on it.
            if (focused && from < to && from <= last && to > first) {
                const double left = from <= first ? 0 : at.line.cursorToX(from - at.start);
                // The 4 pixels past the text show that the selection goes on to the next line.
                const double right = to > last ? at.line.naturalTextWidth() + 4 : at.line.cursorToX(to - at.start);
                painter.fillRect(QRectF(Padding + left, y, right - left, LineHeight()), look::Chosen);
            }
            at.line.draw(&painter, QPointF(Padding, y));
            // Compares the entry itself, so at a wrap the caret is drawn on one line only.
            if (focused && !memo.SelLength() && &at == &LineOf(memo.Caret()))
                painter.fillRect(
                    QRectF(Padding + at.line.cursorToX(memo.Caret() - at.start), y, 1, LineHeight()), look::Text);
        }
        const int whole = int(lines.size()) * LineHeight();
        if (whole > Room()) {
            // The bar is to the room as the room is to the whole text, but at least 20 long. With
            // room 100 and a text of 400 it is 25; scrolled by 150 of 300 it stands at 3 + 37.
            const int size = qMax(20, Room() * Room() / whole);
            look::Box(painter, {width() - 9, 3 + (Room() - size) * scrolled / (whole - Room()), 6, size}, {},
                look::FieldLine, 3);
        }
    }
    void Press(QPoint at, unsigned shift) override
    {
        auto& memo = As<TMemo>();
        const int place = PlaceAt(at),
                  other = memo.Caret() == memo.SelStart() ? memo.SelStart() + memo.SelLength() : memo.SelStart();
        memo.Select(shift & ssShift ? other : place, place);
    }
    // Dragging is a press with Shift: the end away from the caret stays and the caret follows the
    // mouse.
    void Drag(QPoint at) override { Press(at, ssShift); }
    bool Wheel(int angle, bool sideways) override
    {
        Lay();
        // The furthest the text can be scrolled; zero or less means that all of it is visible and
        // the wheel is not used here.
        const int last = int(lines.size()) * LineHeight() - Room();
        if (sideways || last <= 0)
            return false;
        scrolled = qBound(0, scrolled - angle * LineHeight() * 3 / 120, last);
        update();
        return true;
    }
    void inputMethodEvent(QInputMethodEvent* event) override
    {
        // Takes only finished letters; what is still being composed is not shown in a memo.
        Run([&] {
            for (QChar letter : event->commitString())
                if (Alive())
                    As().Form()->Char(letter.unicode());
        });
    }
private:
    static constexpr int Padding = 6, Bar = 8;
    // Held by pointer so that the layouts stay in place while the vector grows, since the entries
    // in lines refer to them.
    std::vector<std::unique_ptr<QTextLayout>> layouts;
    std::vector<Place> lines;
    QString laidText;
    int laidWidth = 0, scrolled = 0;
};

}

// Goes from the particular to the general: a mask field is a TTextControl as well and would
// otherwise get a plain EditView without its calendar. Returns null for a control that is none of
// these.
View* MakeField(TControl& control, QWidget* parent)
{
    if (auto* memo = dynamic_cast<TMemo*>(&control))
        return new MemoView(*memo, parent);
    if (auto* combo = dynamic_cast<TComboBox*>(&control))
        return MakeCombo(*combo, parent);
    if (auto* mask = dynamic_cast<TCustomMaskEdit*>(&control))
        return MakeMask(*mask, parent);
    if (auto* edit = dynamic_cast<TTextControl*>(&control))
        return new EditView(*edit, parent);
    if (auto* date = dynamic_cast<TDateTimePicker*>(&control))
        return MakeDate(*date, parent);
    return nullptr;
}
