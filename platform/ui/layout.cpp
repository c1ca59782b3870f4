/*
 * Works out sizes and positions for controls that have no bounds of their own. Measuring runs from
 * the inside out: Natural and WantedSize call one another down the tree, and a container adds up
 * what its children would take within a limit. Placing runs from the outside in: LayOut cuts
 * strips for aligned controls off the client area, hands the remainder to Rows, then descends into
 * the child containers. Rows serves both directions, so a container is split into lines by the
 * same code either way. ArrangeGroupControls is a separate path that sets bounds from a list of
 * items.
 */
#include "platform/ui/layout.h"
#include "platform/ui/button.h"
#include "platform/ui/container.h"
#include "platform/ui/date.h"
#include "platform/ui/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/list.h"
#include "platform/ui/picture.h"
#include "platform/ui/tool_bar.h"
#include <typeindex>

namespace {
constexpr int Margin = 12, RowGap = 5, LabelGap = 8, ColumnGap = 24, BoxGap = 10;
constexpr int FieldHeight = 24, LabelHeight = 18, ButtonHeight = 28, PickerWidth = 26, BarHeight = 24, ToolHeight = 30;
constexpr int FieldStep = 48;                           // widths of fields come in steps, so that their right edges meet too
constexpr int NarrowField = 168;                        // narrower than this no field becomes by itself
constexpr int GrowingHeight = 120;                      // the least for a grid

// The kind decides how Natural measures a control and which sort of line it joins in Rows. Growing
// is a window control without children, Box a container whose size follows from its children,
// Plain what has no window and matches nothing else.
enum class Kind : uint8_t { Label, Field, Check, Memo, Button, Picker, Box, Pages, Growing, Status, Progress, Tools, ToolButton, Flow, Radio, Plain };

// The first match wins, so special types are asked before general ones: a memo that is also a
// TCustomEdit has to come out as Memo, a radio group that is also a TGroupBox as Radio, a flow
// panel that is also a TCustomPanel as Flow.
Kind Classify(const TControl& control)
{
    // The null pointer only carries the type into the template; it is not read.
    const auto is = [&]<class T>(T*) { return dynamic_cast<const T*>(&control) != nullptr; };
    if (is((TLabel*)nullptr)) return Kind::Label;
    if (is((TMemo*)nullptr)) return Kind::Memo;
    if (is((TListBox*)nullptr)) return Kind::Memo;
    if (is((TCustomEdit*)nullptr) || is((TComboBox*)nullptr) || is((TDateTimePicker*)nullptr)) return Kind::Field;
    if (is((TCheckBox*)nullptr) || is((TRadioButton*)nullptr)) return Kind::Check;
    if (is((TButton*)nullptr)) return Kind::Button;
    if (is((TSpeedButton*)nullptr)) return Kind::Picker;
    if (is((TPageControl*)nullptr)) return Kind::Pages;
    if (is((TRadioGroup*)nullptr)) return Kind::Radio;
    if (is((TFlowPanel*)nullptr)) return Kind::Flow;
    if (is((TStatusBar*)nullptr)) return Kind::Status;
    if (is((TProgressBar*)nullptr)) return Kind::Progress;
    if (is((TToolBar*)nullptr)) return Kind::Tools;
    if (is((TToolButton*)nullptr)) return Kind::ToolButton;
    if (is((TCustomPanel*)nullptr) || is((TGroupBox*)nullptr) || is((TFrame*)nullptr) || is((TScrollBox*)nullptr) || is((TTabSheet*)nullptr)) return Kind::Box;
    const auto* window = dynamic_cast<const TWinControl*>(&control);
    return !window ? Kind::Plain : window->Controls().empty() ? Kind::Growing : Kind::Box;
}

Kind KindOf(const TControl& control)                    // asked for every control in every pass
{
    // Keyed by the dynamic type, so the chain of casts runs once for a type in each thread, and
    // the map needs no lock.
    thread_local std::unordered_map<std::type_index, Kind> known;
    // One lookup both finds and inserts. A new entry holds the zero value, Label, until Classify
    // replaces it.
    auto [at, unknown] = known.try_emplace(typeid(control));
    if (unknown)
        at->second = Classify(control);
    return at->second;
}
struct TLetter { uint16_t code, regular, bold; };       // widths in 1/64 pixel
constexpr TLetter Letters[] = {
#include "platform/ui/text_widths.inc"
};
constexpr int Unknown = 600;                            // a letter outside the table

// Row 0 is regular and row 1 bold, so that the bool can be the index. A code below 0x180 without
// an entry in Letters keeps the width 0; Unknown is used for higher codes alone.
constexpr auto Widths = [] {                            // by code: all that a Turkish form shows stands below 0x180
    std::array<std::array<uint16_t, 0x180>, 2> widths{};
    for (const TLetter& letter : Letters)
        if (letter.code < 0x180) {
            widths[0][letter.code] = letter.regular;
            widths[1][letter.code] = letter.bold;
        }
    return widths;
}();

int WidthOf(QChar c, bool bold)
{
    const char16_t code = c.unicode();
    if (code < 0x180)
        return Widths[bold][code];
    const auto* letter = std::ranges::find(Letters, code, &TLetter::code);
    return letter == std::end(Letters) ? Unknown : bold ? letter->bold : letter->regular;
}

TAlign AlignOf(const TControl& c)                       // status and tool bars have their edge by nature
{
    // A given place counts as a decision too: a status bar with bounds of its own keeps alNone
    // here and is not sent to the bottom edge.
    if (c.Align() != alNone || c.Given() & gvPlace)
        return c.Align();
    const Kind kind = KindOf(c);
    return kind == Kind::Status ? alBottom : kind == Kind::Tools ? alTop : alNone;
}

// Divides the work: what passes here is placed by Rows or by the wrapping branch of LayOut,
// aligned controls go through Aligned, and those with given bounds stay where they are apart from
// FollowAnchors.
bool InFlow(const TControl& c) { return c.Visible() && !(c.Given() & gvPlace) && AlignOf(c) == alNone; }

int Characters(const TControl& field)                   // that a field should show at once
{
    // An explicit count goes before the mask, and the mask before MaxLength. An unmasked edit with
    // MaxLength 50 gets 30 characters, one with 8 gets 8, and one without a limit gets 22, or 14
    // when it is aligned to the right.
    if (field.Chars > 0)
        return field.Chars;
    if (const auto* edit = dynamic_cast<const TTextControl*>(&field)) {
        if (const auto* masked = dynamic_cast<const TCustomMaskEdit*>(edit); masked && masked->IsMasked())
            return int(masked->EditText().size());
        if (edit->MaxLength)
            return std::min(edit->MaxLength, 30);
        return edit->Alignment() == taRightJustify ? 14 : 22;
    }
    return 12;
}

// Declared early because measuring is recursive: Rows asks Natural about its cells, and Natural
// asks WantedSize, which builds another Rows for a nested box.
TSize Natural(TControl& c, TSize most);

// One container, its free controls in lines from top to bottom. Each line has a natural height and a least one, with as many columns
// as the width allows; what is between them is shared out when the height is short.
class Rows {
public:
    Rows(TWinControl& box, const TBounds& area);
    // Changes the lines while it measures: columns are added and boxes measured again when the
    // height is short. Place depends on this and calls it before it puts anything down.
    TSize Wanted();                                     // with the width and height of the area as limits
    void Place();

private:
    struct Cell {                                       // what stands in one row: a field with its label and buttons, a box, a grid
        TControl *label, *main;
        Kind kind;
        // A range in the extras of Rows. It has no holes because Attach extends the last cell and
        // no other.
        int firstExtra, extras;                         // what stands right of it
        TSize size;                                     // with its extras, without the label
        int labelWidth;
    };
    enum LineKind : uint8_t { Fields, Boxes, Growing };
    // A run of consecutive cells, given by index. The size includes the gaps between its cells,
    // but not the gap to the next line.
    struct Line { LineKind kind; int first, count; TSize size; int columns = 1; };
    // The labelWidth already includes LabelGap and is 0 when no row in the column has a label, so
    // such a column starts at its left edge. The height includes the gaps between rows.
    struct Column { int first, count, labelWidth, width, height; };

    void Collect();
    void Add(TControl* label, TControl* main, Kind kind);
    void Attach(TControl* extra, TSize size);
    void MakeLines();
    // The span points into cells and would dangle if cells grew, so lines are made after the last
    // cell is added. A line has at least one cell, which keeps the index valid.
    std::span<Cell> CellsOf(const Line& line) { return {&cells[size_t(line.first)], size_t(line.count)}; }
    std::vector<Column> Columns(const Line& line, int count);
    TSize FieldsSize(const Line& line, int columns);
    int Least(const Line& line);
    void Measure(Line& line, int height);
    int Height() const;
    void PlaceFields(const Line& line, int y);
    void PlaceBoxes(const Line& line, int y);
    void PlaceButtons(int y);

    TWinControl& box;
    TBounds area;
    std::vector<Cell> cells;
    // The buttons left here after Collect are those that end the box and get the bottom row. The
    // stops are controls with negative Chars, which are placed with no size.
    std::vector<TControl*> extras, buttons, stops;
    std::vector<Line> lines;
};

// Looks through nested boxes, so a grid deep inside a group box lets the outer line take a part of
// the spare height too.
bool Grows(TWinControl& box)                            // something in it makes use of more height
{
    return std::ranges::any_of(box.Controls(), [](TControl* child) {
        if (!child->Visible())
            return false;
        const Kind kind = KindOf(*child);
        return kind == Kind::Growing || kind == Kind::Pages || child->Align() == alClient || (kind == Kind::Box && Grows(*child->AsWindow()));
    });
}

Rows::Rows(TWinControl& b, const TBounds& a) : box(b), area(a)
{
    // Lines refer to cells by index, so the cells have to be complete first.
    Collect();
    MakeLines();
}

void Rows::Add(TControl* label, TControl* main, Kind kind)
{
    // The whole area is the limit at first, as if the control stood alone. Measure asks boxes and
    // pages again when the height has to be shared.
    TSize size = Natural(*main, {area.w, area.h});
    const int text = label ? Natural(*label, {area.w, area.h}).w : 0;
    cells.push_back({label, main, kind, int(extras.size()), 0, size, text});
}

void Rows::Attach(TControl* extra, TSize size)
{
    // Needs a cell to attach to; the callers check that cells is not empty.
    Cell& cell = cells.back();
    extras.push_back(extra);
    cell.extras++;
    // A picker touches its field, other extras keep a gap: a field of 96 with a picker of 26 makes
    // 122, with another extra of the same width 127.
    cell.size.w += size.w + (KindOf(*extra) == Kind::Picker ? 0 : RowGap);
    cell.size.h = std::max(cell.size.h, size.h);
}

void Rows::Collect()
{
    std::vector<TLabel*> labels;                        // of fields that are still to come
    const auto labelOf = [&](TControl* field) -> TLabel* {
        // The label nearest before the field wins when several point to it. It leaves the list, so
        // that the loop at the end of Collect sees only labels without a field here.
        for (size_t i = labels.size(); i-- > 0;)
            if (labels[i]->FocusControl == field) {
                TLabel* label = labels[i];
                labels.erase(labels.begin() + ptrdiff_t(i));
                return label;
            }
        return nullptr;
    };
    for (TControl* child : box.Controls()) {
        if (!InFlow(*child))
            continue;
        const Kind kind = KindOf(*child);
        // A button in between ends the bond with the field, even while it still waits in buttons
        // and has no cell yet.
        const bool afterField = !cells.empty() && buttons.empty() && cells.back().kind == Kind::Field;
        if (child->Chars < 0) {
            stops.push_back(child);
        } else if (kind == Kind::Label) {
            auto* label = static_cast<TLabel*>(child);
            // A label with a FocusControl gets no cell of its own yet; it waits until its field
            // comes up and is then added together with it.
            if (label->FocusControl)
                labels.push_back(label);
            else if (afterField && label->Chars)
                Attach(label, Natural(*label, {}));     // shows what belongs to the code in the field
            else
                Add(nullptr, label, kind);
        } else if (kind == Kind::Button) {
            // Whether a button belongs to the bottom row is known only when nothing comes after
            // it, so it is held back. A later field or box turns the waiting buttons into ordinary
            // cells.
            buttons.push_back(child);
        } else {
            for (TControl* button : buttons)            // more follows: they stay among the fields
                Add(nullptr, button, Kind::Button);
            buttons.clear();
            // The buttons were flushed just before, so a picker that follows a button finds a
            // Button cell here and becomes a cell itself.
            if (kind == Kind::Picker && !cells.empty() && cells.back().kind == Kind::Field) {
                Attach(child, Natural(*child, {}));
                continue;
            }
            TLabel* label = labelOf(child);
            // The name of the previous cell's label is compared with the label name that this
            // field would have. On a match the field becomes an extra, and one label serves both.
            if (!label && kind == Kind::Field && !cells.empty() && cells.back().label && cells.back().label->Name() == LabelNameOf(child->Name()))
                Attach(child, Natural(*child, {}));     // fields that share a label stand side by side
            else
                Add(label, child, kind);
        }
    }
    for (TLabel* label : labels)                        // of a field that is hidden or stands elsewhere
        if (!label->FocusControl->Visible())
            label->Place({});
        else if (label->FocusControl->Parent() != &box)
            Add(nullptr, label, Kind::Label);
}

void Rows::MakeLines()
{
    for (int i = 0; i < int(cells.size()); i++) {
        Cell& cell = cells[size_t(i)];
        // A memo without a label gets the full width and grows with the height; one with a label
        // stays a row among the fields.
        const bool alone = !cell.label && cell.kind == Kind::Memo;
        const LineKind kind = cell.kind == Kind::Growing || cell.kind == Kind::Pages || alone ? Growing
            : cell.kind == Kind::Box || cell.kind == Kind::Radio || cell.kind == Kind::Flow || cell.kind == Kind::Tools ? Boxes : Fields;
        // Rounds up to the next step: 170 becomes 192, while 192 stays. The width includes the
        // extras, so a field with a picker ends at the same edge as one without. A given width is
        // left alone.
        if (kind == Fields && (cell.kind == Kind::Field || cell.kind == Kind::Memo) && !(cell.main->Given() & gvWidth))
            cell.size.w = (cell.size.w + FieldStep - 1) / FieldStep * FieldStep;
        Line* last = lines.empty() ? nullptr : &lines.back();
        // A growing cell has a line to itself, boxes wrap when the next one no longer fits the
        // width, and a change of kind starts a new line. The size starts at -BoxGap so that the
        // first cell adds no gap.
        if (!last || last->kind != kind || kind == Growing || (kind == Boxes && last->size.w + BoxGap + cell.size.w > area.w))
            last = &lines.emplace_back(Line{kind, i, 0, {-BoxGap, 0}});
        last->count++;
        if (kind != Fields)
            last->size = {last->size.w + BoxGap + cell.size.w, std::max(last->size.h, cell.size.h)};
    }
    // The size of a fields line depends on its rows together, so it waits until the lines are
    // complete. It starts as one column, the highest and narrowest form.
    for (Line& line : lines)
        if (line.kind == Fields)
            line.size = FieldsSize(line, 1);
}

// So many columns at the most, all about equally high. Rows run down the first column, then down the next.
std::vector<Rows::Column> Rows::Columns(const Line& line, int count)
{
    int total = 0, highest = 0;
    for (const Cell& cell : CellsOf(line)) {
        total += cell.size.h + RowGap;
        highest = std::max(highest, cell.size.h);
    }
    // Starts from an even share of the height and raises the limit until the rows fit into the
    // allowed columns. Five rows of 24 in two columns start at 68, where two rows fit and a third
    // column would be needed; at 83 the split is three and two. It ends at the latest when the
    // limit holds the whole line in one column.
    for (int limit = std::max(highest, (total + count - 1) / count - RowGap);; limit += RowGap) {
        std::vector<Column> columns;
        for (int i = line.first; i < line.first + line.count && int(columns.size()) <= count; i++) {
            const Cell& cell = cells[size_t(i)];
            // A column starts at -RowGap, so its first row brings the height to exactly that of
            // the cell.
            if (columns.empty() || columns.back().height + RowGap + cell.size.h > limit)
                columns.push_back({i, 0, 0, 0, -RowGap});
            Column& column = columns.back();
            column.count++;
            column.height += RowGap + cell.size.h;
            column.labelWidth = std::max(column.labelWidth, cell.labelWidth ? cell.labelWidth + LabelGap : 0);
            column.width = std::max(column.width, cell.size.w);
        }
        if (int(columns.size()) > count)
            continue;
        // Two columns with labels of 80 and fields of 240 take 664 with the gap. In an area of 600
        // the excess is 64 and the fields can yield 72 each, so both shrink by 32 to 208. The part
        // is capped at 1, so no field goes below NarrowField here, and the result may still be too
        // wide; callers compare it with the area.
        int excess = -area.w - ColumnGap, yielding = 0;         // wide fields give way before a column is lost
        for (const Column& column : columns) {
            excess += ColumnGap + column.labelWidth + column.width;
            yielding += std::max(0, column.width - NarrowField);
        }
        if (excess > 0 && yielding > 0)
            for (Column& column : columns)
                column.width -= std::min(1.0, double(excess) / yielding) * std::max(0, column.width - NarrowField);
        return columns;
    }
}

TSize Rows::FieldsSize(const Line& line, int count)
{
    TSize size{-ColumnGap, 0};
    for (const Column& column : Columns(line, count))
        size = {size.w + ColumnGap + column.labelWidth + column.width, std::max(size.h, column.height)};
    return size;
}

int Rows::Least(const Line& line)
{
    if (line.kind == Fields) {
        int least = line.size.h;
        // Tries more columns until they no longer fit the width; the last number that fits gives
        // the least height.
        for (int count = 2; count <= line.count; count++) {
            const TSize size = FieldsSize(line, count);
            if (size.w > area.w)
                break;
            least = size.h;
        }
        return least;
    }
    int least = 0, heights = 0;
    for (const Cell& cell : CellsOf(line))
        heights += cell.size.h;
    // Spare width is shared by height: with 80 free, boxes of 100 and 300 get 20 and 60, since the
    // higher one gains more from being wide. The limit of 0 for the height makes a flexible box
    // report the lowest form it can take.
    for (const Cell& cell : CellsOf(line)) {            // each may widen by its share
        const int width = cell.size.w + int(int64_t(area.w - line.size.w) * cell.size.h / std::max(heights, 1));
        const bool flexible = cell.kind == Kind::Box || cell.kind == Kind::Pages;
        least = std::max(least, flexible ? Natural(*cell.main, {width, 0}).h : cell.kind == Kind::Growing ? std::min(cell.size.h, GrowingHeight) : cell.size.h);
    }
    return least;
}

void Rows::Measure(Line& line, int height)              // gives it this height; it may need more
{
    if (line.kind == Fields) {
        // Adds one column at a time and stops at the first that is low enough, so the line has no
        // more columns than the height calls for.
        while (line.size.h > height && line.columns < line.count) {
            const TSize size = FieldsSize(line, line.columns + 1);
            if (size.w > area.w)
                break;
            line.columns++;
            line.size = size;
        }
        return;
    }
    const TSize before = line.size;
    int heights = 0;
    for (const Cell& cell : CellsOf(line))
        heights += cell.size.h;
    // The cells are written back only after a try is accepted, so the second try starts from the
    // same sizes as the first. The second is accepted whatever its width, which is why the loop
    // returns at the latest there.
    for (const bool shared : {false, true}) {           // all that is free for each, and when that is too much, a share
        TSize size{-BoxGap, 0};
        std::vector<TSize> sizes;
        for (const Cell& cell : CellsOf(line)) {
            const int spare = area.w - before.w;
            const int width = cell.size.w + (shared ? int(int64_t(spare) * cell.size.h / std::max(heights, 1)) : spare);
            const bool flexible = cell.kind == Kind::Box || cell.kind == Kind::Pages;
            // What cannot rearrange itself keeps its width and gives up height down to
            // GrowingHeight: a grid of 200 becomes 150 when 150 is offered, but 120 when 90 is.
            sizes.push_back(flexible ? Natural(*cell.main, {width, height}) : TSize{cell.size.w, std::min(cell.size.h, std::max(height, GrowingHeight))});
            size = {size.w + BoxGap + sizes.back().w, std::max(size.h, sizes.back().h)};
        }
        if (size.w <= area.w || shared) {
            line.size = size;
            for (size_t i = 0; i < sizes.size(); i++)
                CellsOf(line)[i].size = sizes[i];
            return;
        }
    }
}

int Rows::Height() const
{
    int height = buttons.empty() ? 0 : ButtonHeight;
    for (const Line& line : lines)
        height += line.size.h;
    // The button row counts as one more line for the gaps: three lines and buttons have three
    // gaps, buttons alone have none.
    return height + BoxGap * std::max(0, int(lines.size()) - 1 + !buttons.empty());
}

TSize Rows::Wanted()
{
    // The missing height is taken from the lines in proportion to what they can yield, rounded up
    // so that the parts cover it. With 50 missing and lines that can yield 40 and 60, they lose 20
    // and 30. Lines that cannot yield are not measured again.
    if (const int excess = Height() - area.h; excess > 0) {
        std::vector<int> least;
        int yielding = 0;
        for (const Line& line : lines) {
            least.push_back(Least(line));
            yielding += line.size.h - least.back();
        }
        for (size_t i = 0; i < lines.size(); i++)
            if (const int own = lines[i].size.h - least[i]; own > 0)
                Measure(lines[i], std::max(least[i], lines[i].size.h - int((int64_t(excess) * own + yielding - 1) / yielding)));
    }
    int width = -RowGap;
    for (TControl* button : buttons)
        width += Natural(*button, {}).w + RowGap;
    for (const Line& line : lines)
        width = std::max(width, line.size.w);
    return {std::max(width, 0), Height()};
}

void Rows::PlaceFields(const Line& line, int y)
{
    int x = area.x;
    for (const Column& column : Columns(line, line.columns)) {
        int top = y;
        // Recovers the gap from the height that Place left to the line. Five rows of 24 take 140;
        // if the line has 132, the missing 8 over four gaps round up to 2, and the gap becomes 3.
        // A column shorter than the line keeps RowGap.
        const int gap = column.count < 2 ? 0 : std::clamp(RowGap - (column.height - line.size.h + column.count - 2) / (column.count - 1), 1, RowGap);
        const int fieldX = x + column.labelWidth;
        for (int i = column.first; i < column.first + column.count; i++) {
            const Cell& cell = cells[size_t(i)];
            if (cell.label)
                cell.label->Place({x, top + (FieldHeight - LabelHeight) / 2, cell.labelWidth, LabelHeight});
            TSize size = Natural(*cell.main, {});
            int rest = 0;
            for (int e = cell.firstExtra; e < cell.firstExtra + cell.extras; e++)
                rest += Natural(*extras[size_t(e)], {}).w + (KindOf(*extras[size_t(e)]) == Kind::Picker ? 0 : RowGap);
            // The cell's width includes the extras, so they are taken off again. A field shrinks
            // with its column but is not stretched beyond its own step width. A given width is
            // kept.
            if ((cell.kind == Kind::Field || cell.kind == Kind::Memo) && !(cell.main->Given() & gvWidth))
                size.w = std::min(cell.size.w, column.width) - rest;
            // A label that is a cell itself starts at the label edge of the column and spans both
            // parts.
            int right = cell.kind == Kind::Label ? x : fieldX;
            if (cell.kind == Kind::Label)
                size.w = std::max(size.w, fieldX + column.width - x);      // its text may still come
            // Checks and labels are lower than a field and are centred in its height, so that
            // texts in neighbouring columns stay level.
            cell.main->Place({right, top + (cell.kind == Kind::Check || cell.kind == Kind::Label ? (FieldHeight - size.h) / 2 : 0), size.w, size.h});
            right += size.w;
            for (int e = cell.firstExtra; e < cell.firstExtra + cell.extras; e++) {
                TControl* extra = extras[size_t(e)];
                const TSize extraSize = Natural(*extra, {});
                right += KindOf(*extra) == Kind::Picker ? 0 : RowGap;
                extra->Place({right, top + (FieldHeight - extraSize.h) / 2, extraSize.w, extraSize.h});
                right += extraSize.w;
            }
            top += cell.size.h + gap;
        }
        x = fieldX + column.width + ColumnGap;
    }
}

void Rows::PlaceBoxes(const Line& line, int y)          // they fill the width together
{
    int x = area.x, spare = std::max(0, area.w - line.size.w), left = line.count;
    for (const Cell& cell : CellsOf(line)) {
        // Dividing by the boxes still to come leaves no pixel over: 100 among three gives 33, 33
        // and 34.
        const int more = spare / left--;
        cell.main->Place({x, y, std::min(cell.size.w + more, area.w), line.size.h});
        spare -= more;
        x += cell.size.w + more + BoxGap;
    }
}

void Rows::PlaceButtons(int y)
{
    int x = area.x;
    // Starts one gap beyond the right edge and goes back by each button with its gap, so the last
    // one ends at the edge. If they are wider than the area, they start at its left edge. In a box
    // that holds only buttons, neither a form nor aligned to the bottom, they stay on the left.
    if (!cells.empty() || box.AsForm() || box.Align() == alBottom) {
        x += area.w + RowGap;
        for (TControl* button : buttons)
            x -= Natural(*button, {}).w + RowGap;
        x = std::max(x, area.x);
    }
    for (TControl* button : buttons) {
        const TSize size = Natural(*button, {});
        button->Place({x, y, size.w, size.h});
        x += size.w + RowGap;
    }
}

void Rows::Place()
{
    // Wanted settles columns and line heights first. A negative remainder means that even the
    // least heights do not fit.
    int spare = area.h - Wanted().h;
    int growing = 0;
    const auto grows = [&](const Line& line) {
        return line.kind == Growing || (line.kind == Boxes && std::ranges::any_of(CellsOf(line), [](const Cell& c) { return c.kind == Kind::Box && Grows(*c.main->AsWindow()); }));
    };
    for (const Line& line : lines)
        growing += grows(line);
    int y = area.y;
    for (Line& line : lines) {
        if (grows(line)) {                              // too little height is their loss, not that of the buttons below
            // Dividing by the growing lines still left spreads the remainder evenly. A shortage is
            // taken here as well, but the line keeps at least FieldHeight: with 30 missing, a lone
            // line of 120 goes down to 90.
            const int more = std::max(spare / growing--, FieldHeight - line.size.h);
            line.size.h += more;
            spare -= more;
        }
        if (line.kind == Fields) {
            const int rows = (line.count + line.columns - 1) / line.columns;
            // Applies once no growing line is left to take the shortage, and only if it fits in
            // the gaps with one pixel kept in each: five rows can give up 16. PlaceFields derives
            // the narrower gap from the reduced height.
            const int less = spare < 0 && !growing && -spare <= (RowGap - 1) * (rows - 1) ? -spare : 0;     // rows move closer together, else they scroll
            line.size.h -= less;
            spare += less;
            PlaceFields(line, y);
        } else if (line.kind == Growing)
            cells[size_t(line.first)].main->Place({area.x, y, area.w, line.size.h});
        else
            PlaceBoxes(line, y);
        y += line.size.h + BoxGap;
    }
    // Buttons stand at the bottom of the area, or below the last line when that reaches further
    // down.
    if (!buttons.empty())
        PlaceButtons(std::max(y, area.y + area.h - ButtonHeight));
    for (TControl* stop : stops)
        stop->Place({area.x, area.y, 0, 0});
}

// ---- sizes

TBounds Padded(const TWinControl& box)                  // where free controls stand, for a box with its present size
{
    TBounds area = box.ClientRect();
    // A panel that takes part in the flow adds no margins, so its contents line up with the
    // controls around it. Other panels get half the margin above and below, and other containers
    // the full one on four sides.
    const bool plain = dynamic_cast<const TCustomPanel*>(&box) && box.Align() == alNone && !(box.Given() & gvPlace);    // only holds others together
    const int side = plain ? 0 : Margin;
    const int ends = plain ? 0 : dynamic_cast<const TCustomPanel*>(&box) ? Margin / 2 : Margin;
    return {area.x + side, area.y + ends, std::max(0, area.w - 2 * side), std::max(0, area.h - 2 * ends)};
}

TSize Frame(const TWinControl& box)                     // what its border, title and margins take
{
    const TBounds client = box.ClientRect(), inner = Padded(box);
    // The right side is taken to be like the left, and the bottom border as thick as the left one.
    // With a client area at 2, 16 and a margin of 12, the inside starts at 14, 28, and the frame
    // takes 28 by 42.
    return {inner.x + inner.x, inner.y + (inner.y - client.y) + client.x};
}

TSize FlowSize(TWinControl& box, TSize most)            // of controls that stand side by side and wrap
{
    int x = 0, y = 0, height = 0, width = 0;
    for (TControl* child : box.Controls())
        if (InFlow(*child)) {
            const TSize size = Natural(*child, most);
            // The test for x keeps a control that is wider than the limit in a row of its own,
            // without an empty row before it.
            if (x && x + size.w > most.w) {
                y += height + RowGap;
                x = height = 0;
            }
            x += size.w + RowGap;
            width = std::max(width, x - RowGap);
            height = std::max(height, size.h);
        }
    return {width, y + height};
}

TSize TextSize(const TLabel& label)
{
    if (label.Chars > 0)
        return {FieldWidth(label.Chars), LabelHeight};
    const int width = TextWidth(label.Caption(), label.Font());
    if (!label.WordWrap() || width <= 360)
        return {width, LabelHeight * (1 + int(label.Caption().count('\n')))};
    // Counts 330 of the 360 pixels as used in a line, since words seldom fill it to the end. A
    // text of 700 gets three lines.
    return {360, LabelHeight * (width / 330 + 1)};
}

TSize Natural(TControl& c, TSize most)                  // its size when nobody gave one
{
    TSize size;
    const int text = TextWidth(c.Caption(), c.Font());
    // The limit matters only for flows, tool bars, pages and boxes; other kinds have one size
    // whatever the space.
    switch (KindOf(c)) {
    case Kind::Label: size = TextSize(static_cast<TLabel&>(c)); break;
    case Kind::Field: size = {FieldWidth(Characters(c)) + (dynamic_cast<TCustomEdit*>(&c) ? 0 : 22), FieldHeight}; break;
    case Kind::Check: size = {text + 24, FieldHeight - 4}; break;
    case Kind::Memo: size = {FieldWidth(c.Chars > 0 ? c.Chars : 33), 3 * LabelHeight + 10}; break;
    case Kind::Button: size = {std::max(88, text + 28), ButtonHeight}; break;
    case Kind::Picker: size = {c.Caption().isEmpty() ? PickerWidth : text + 16, FieldHeight}; break;
    case Kind::ToolButton: size = {c.Caption().isEmpty() ? ToolHeight : text + 34, ToolHeight}; break;
    case Kind::Status: size = {200, BarHeight}; break;
    case Kind::Progress: size = {FieldWidth(33), BarHeight}; break;
    case Kind::Growing: size = {420, 200}; break;
    case Kind::Plain: size = dynamic_cast<TBevel*>(&c) ? TSize{120, 2} : TSize{32, 32}; break;
    case Kind::Radio: {
        const auto& group = static_cast<TRadioGroup&>(c);
        int widest = 0;
        for (const QString& item : group.Items.Lines())
            widest = std::max(widest, TextWidth(item));
        // Rounds up, so that a row that is not full counts: seven items in three columns make
        // three rows, and a height of 102.
        const int rows = (group.Items.Count() + group.Columns() - 1) / std::max(group.Columns(), 1);
        size = {std::max((widest + 36) * group.Columns() + 16, text + 24), rows * 24 + 30};
        break;
    }
    case Kind::Flow:
    case Kind::Tools: size = FlowSize(*c.AsWindow(), most); break;
    case Kind::Pages:
    case Kind::Box: size = WantedSize(*c.AsWindow(), most); break;
    }
    // Width and height are overridden separately, so a control with just a given width still gets
    // its natural height.
    if (c.Given() & gvWidth)
        size.w = c.Width();
    if (c.Given() & gvHeight)
        size.h = c.Height();
    return size;
}

// Aligned controls in the order in which they take their edge. One that was hidden comes back where its Left or Top says.
std::vector<TControl*> Aligned(const TWinControl& box)
{
    std::vector<TControl*> list;
    for (TControl* child : box.Controls())
        if (child->Visible() && AlignOf(*child) != alNone)
            list.push_back(child);
    // The key puts the outermost control first, since the first one placed takes the edge. Of two
    // bottom controls that end at 300 and 276 the keys are -300 and -276, and the lower one goes
    // first.
    const auto place = [](const TControl* c) {
        switch (AlignOf(*c)) {
        case alTop: return c->Top();
        case alBottom: return -(c->Top() + c->Height());
        case alLeft: return c->Left();
        case alRight: return -(c->Left() + c->Width());
        default: return 0;
        }
    };
    // The order of the TAlign values decides which edge is served before which. The stable sort
    // leaves controls with equal positions in the order of the container.
    std::ranges::stable_sort(list, [&](TControl* a, TControl* b) { return AlignOf(*a) != AlignOf(*b) ? AlignOf(*a) < AlignOf(*b) : place(a) < place(b); });
    return list;
}

// Controls with given bounds follow the edges that they are anchored to.
void FollowAnchors(TWinControl& box, int dw, int dh)
{
    for (TControl* child : box.Controls()) {
        const auto anchors = child->Anchors();
        if (child->Align() != alNone || !(child->Given() & gvPlace) || anchors == TSetOf<TAnchorKind>{akLeft, akTop})
            continue;
        TBounds to = child->Bounds();
        // With a change of 40, a control tied to both edges grows by 40, one tied to the far edge
        // moves by 40, one tied to neither moves by 20, and one tied to the near edge stays.
        const auto follow = [](int& start, int& length, int delta, bool near, bool far) {
            if (near && far)
                length = std::max(0, length + delta);
            else if (far)
                start += delta;
            else if (!near)
                start += delta / 2;
        };
        follow(to.x, to.w, dw, anchors.contains(akLeft), anchors.contains(akRight));
        follow(to.y, to.h, dh, anchors.contains(akTop), anchors.contains(akBottom));
        child->Place(to);
    }
}
}

// ---- the whole

TSize WantedSize(TWinControl& box, TSize most)
{
    const TBounds client = box.ClientRect();
    TSize need;
    if (KindOf(box) == Kind::Pages) {
        // The largest page sets the size, hidden ones included, so changing the page needs no new
        // size. The top offset of the client area is taken from the limit and added back at the
        // end.
        for (TControl* page : box.Controls()) {
            const TSize size = WantedSize(*page->AsWindow(), {most.w, most.h - client.y});
            need = {std::max(need.w, size.w), std::max(need.h, size.h)};
        }
        return {need.w, need.h + client.y};
    }
    int usedWidth = 0, usedHeight = 0;                  // by aligned controls
    // Adds a size to what the edges already took and keeps the maximum, so a wide tool bar and the
    // rows below it do not add up in width.
    const auto fit = [&](TSize size) { need = {std::max(need.w, usedWidth + size.w), std::max(need.h, usedHeight + size.h)}; };
    for (TControl* child : Aligned(box)) {
        const TSize size = Natural(*child, {most.w - usedWidth, most.h - usedHeight});
        fit(size);
        // A top or bottom control uses up height and a left or right one width. One with alClient
        // takes nothing from those after it.
        if (const TAlign edge = AlignOf(*child); edge == alTop || edge == alBottom)
            usedHeight += size.h;
        else if (edge != alClient)
            usedWidth += size.w;
    }
    const TSize frame = Frame(box);
    // Only the size is asked for, so the area may start at 0, 0.
    const TSize rows = Rows(box, {0, 0, most.w - usedWidth - frame.w, most.h - usedHeight - frame.h}).Wanted();
    // Without free controls the margins are left out, but the sum of the aligned strips still has
    // to count.
    if (rows.w || rows.h)
        fit({rows.w + frame.w, rows.h + frame.h});
    else
        fit({});
    for (TControl* child : box.Controls())
        if (child->Visible() && child->Align() == alNone && (child->Given() & gvPlace))
            need = {std::max(need.w, child->Left() + child->Width() + client.x), std::max(need.h, child->Top() + child->Height() + client.x)};
    return need;
}

void LayOut(TWinControl& box)
{
    // Returns before the children are visited, so a disabled container holds back the layout of
    // its whole subtree.
    if (box.AlignDisabled())
        return;
    TBounds free = box.ClientRect();
    const TSize before = box.LaidOutFor({free.w, free.h});
    // A negative width leaves nothing to compare with, so the anchors have no change to follow. It
    // comes before the rest because the other branches skip controls with given bounds.
    if (before.w >= 0 && (before.w != free.w || before.h != free.h))
        FollowAnchors(box, free.w - before.w, free.h - before.h);

    if (KindOf(box) == Kind::Pages) {
        for (TControl* page : box.Controls())
            page->Place(free);
    } else if (KindOf(box) == Kind::Flow || KindOf(box) == Kind::Tools) {
        int x = free.x, y = free.y, height = 0;
        for (TControl* child : box.Controls())
            if (InFlow(*child)) {
                const TSize size = Natural(*child, {free.w, free.h});
                if (x > free.x && x + size.w > free.x + free.w) {
                    y += height + RowGap;
                    x = free.x;
                    height = 0;
                }
                child->Place({x, y, size.w, size.h});
                x += size.w + (KindOf(box) == Kind::Tools ? 0 : RowGap);
                height = std::max(height, size.h);
            }
    } else {
        // Each control cuts its strip from what is left. In 400 by 300, a tool bar of 30 at the
        // top and then a panel of 100 on the left leave 300 by 270 at 100, 30.
        for (TControl* child : Aligned(box)) {
            const TSize size = Natural(*child, {free.w, free.h});
            switch (AlignOf(*child)) {
            case alTop: child->Place({free.x, free.y, free.w, size.h}); free.y += size.h; free.h -= size.h; break;
            case alBottom: free.h -= size.h; child->Place({free.x, free.y + free.h, free.w, size.h}); break;
            case alLeft: child->Place({free.x, free.y, size.w, free.h}); free.x += size.w; free.w -= size.w; break;
            case alRight: free.w -= size.w; child->Place({free.x + free.w, free.y, size.w, free.h}); break;
            default: child->Place(free);
            }
        }
        // Padded knows just the whole client area, so its margins are carried over to the
        // remainder. With a margin of 12 and 30 used at the top of 400 by 300, the rows get 376 by
        // 246 at 12, 42.
        const TBounds client = box.ClientRect(), inner = Padded(box);
        Rows(box, {free.x + inner.x - client.x, free.y + inner.y - client.y, std::max(0, free.w - client.w + inner.w), std::max(0, free.h - client.h + inner.h)}).Place();
    }
    // Comes last because a child container can divide its area only after it has its own size.
    for (TControl* child : box.Controls())
        if (TWinControl* inner = child->AsWindow(); inner && !inner->Controls().empty())
            LayOut(*inner);
}

int TextWidth(const QString& text, bool bold)
{
    int width = 0, widest = 0;
    for (qsizetype i = 0; i < text.size(); i++) {
        // The increment skips the mark and lets the next letter be counted, so "R&&D" measures as
        // three letters. A single mark at the very end is dropped.
        if (text[i] == '&' && ++i == text.size())       // marks the next letter; "&&" is a letter
            break;
        if (text[i] == '\n')
            width = 0;
        else
            widest = std::max(widest, width += WidthOf(text[i], bold));
    }
    // The sum is kept in 1/64 pixel and rounded up once, so the errors of single letters do not
    // add up.
    return (widest + 63) / 64;
}

int TextWidth(const QString& text, const TFont& font)
{
    const int width = TextWidth(text, font.Style.contains(fsBold));
    // The table is for a font height of 13; others are scaled and rounded up, so 100 becomes 124
    // at a height of 16.
    return font.Height == 13 ? width : (width * font.Height + 12) / 13;
}

int FieldWidth(int characters) { return characters * WidthOf('0', false) / 64 + 16; }

// Walks the items in their order and fills rows from left to right, or columns from top to bottom
// when vertical. One dimension of the container is the limit for breaking, and the other is set at
// the end from what was used.
void ArrangeGroupControls(TWinControl* container, bool vertical, const std::vector<TLayoutItem>& items)
{
    if (!container)
        return;
    // A missing part and one with negative Chars have no size and take no space. The huge limits
    // keep nested flows from wrapping.
    const auto size = [](TControl* c) {
        const TSize natural = c ? Natural(*c, {INT_MAX, INT_MAX}) : TSize();
        return c && c->Chars < 0 ? TSize{0, 0} : natural;
    };
    const int titled = container->Caption().isEmpty() ? 0 : 26;
    // With a caption the first row starts at 26 in either case; the name makes a difference only
    // without one, 21 instead of 13.
    int left = 7, top = std::max(titled, container->Name() == "_FaturaSabitGrp" ? 21 : 13), rowHeight = 0, columnWidth = 0;
    // Holds back layout while parts are shown, freed and moved one by one. It has to be paired
    // with the EnableAlign at the end, so no return may be added in between.
    container->DisableAlign();
    for (size_t i = 0; i < items.size(); i++) {
        const TLayoutItem& item = items[i];
        if (!item.main || KindOf(*item.main) == Kind::Label)
            continue;
        for (TControl* part : {item.label, item.trailing})
            if (part)
                part->SetVisible(item.main->Visible());
        if (!item.main->Visible()) {
            // The list still holds the pointers after this, so the caller must not use such an
            // item again.
            if (item.freeWhenHidden)
                for (TControl* part : {item.trailing, item.label, item.main})
                    if (part)
                        part->Free();
            continue;
        }
        const TSize main = size(item.main), label = size(item.label), trailing = size(item.trailing);
        int width = main.w, height = main.h;
        if (item.label && item.labelAbove) {
            // A label with this ending makes the item count as zero wide, so apart from a trailing
            // part the next one in the row starts just 4 pixels further on.
            width = item.label->Name().endsWith("_X") ? 0 : std::max(main.w, label.w);
            height = main.h + 1 + label.h;
        } else if (item.label) {
            width = main.w + 5 + label.w;
            height = std::max(main.h, label.h);
        }
        width += trailing.w;
        height = std::max(height, trailing.h);

        // Checks before placing whether the item would cross the limit. Going down, the group
        // named here also forces a new column, but only from the first one.
        if (!vertical && left + width + 7 > container->Width()) {
            left = 7;
            top += rowHeight + 3;
            rowHeight = 0;
        } else if (vertical && (top + height + 13 > container->Height() || (item.main->Name() == "TeslimatGrp" && left == 7))) {
            top = 13;
            left += columnWidth + 4;
            columnWidth = 0;
        }
        rowHeight = std::max(rowHeight, height);
        columnWidth = std::max(columnWidth, width);

        const int x = item.label && !item.labelAbove ? left + label.w + 5 : left;
        const int y = item.label && item.labelAbove ? top + label.h + 1 : top;
        item.main->SetBounds(x, y, main.w, main.h);
        // A label beside its control is centred on the control's height; one above it starts at
        // the top of the item.
        if (item.label)
            item.label->SetBounds(left, item.labelAbove ? top : top + (main.h - label.h) / 2, label.w, label.h);
        if (item.trailing)
            item.trailing->SetBounds(x + main.w, y, trailing.w, trailing.h);
        // The index of the item becomes the tab order, so the keyboard follows the list; skipped
        // items leave gaps in the numbers.
        if (TWinControl* window = item.main->AsWindow())
            window->SetTabOrder(int(i));
        vertical ? top += height + 3 : left += width + 4;
    }
    // The row or column still being filled is not yet in left or top, so its size is added here.
    if (vertical)
        container->SetWidth(left + 16 + columnWidth);
    else
        container->SetHeight(top + 3 + rowHeight);
    container->EnableAlign();
}
