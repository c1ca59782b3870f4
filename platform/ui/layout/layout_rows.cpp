/*
 * Splits the free controls of one container into lines of fields, lines of boxes and single
 * growing controls, and finds how they fit a given area. The constructor gathers the children into
 * cells and the cells into lines. Wanted then takes height from the lines until they fit or can
 * give no more, and Place begins with Wanted before it sets bounds. They share the cells and
 * lines, whose sizes change along the way, so an object serves one run: RowsWanted and PlaceRows
 * each build their own.
 */
#include "platform/ui/layout/layout_parts.h"

namespace layout {
namespace {
// One container, its free controls in lines from top to bottom. Each line has a natural height and a least one, with as
// many columns as the width allows; what is between them is shared out when the height is short.
class Rows {
public:
    Rows(TWinControl& box, const TBounds& area);
    TSize Wanted();  // with the width and height of the area as limits
    void Place();

private:
    struct Cell {  // what stands in one row: a field with its label and buttons, a box, a grid
        TControl *label, *main;
        Kind kind;
        // A range of indexes into the extras of Rows. It stays in one piece because Attach adds to
        // the last cell and to no other.
        int firstExtra, extras;  // what stands right of it
        TSize size;              // with its extras, without the label
        int labelWidth;
    };
    enum LineKind : uint8_t { Fields, Boxes, Growing };
    struct Line {
        LineKind kind;
        int first, count;
        TSize size;
        int columns = 1;
    };
    struct Column {
        // The labelWidth includes the gap after the label and is 0 when no cell has one, so that
        // such fields begin at the edge.
        int first, count, labelWidth, width, height;
        int least = NarrowField;  // no text in it is cut by then
    };

    void Collect();
    void Add(TControl* label, TControl* main, Kind kind);
    void Attach(TControl* extra, TSize size);
    void MakeLines();
    // The span points into cells and must not be held while Add runs. Lines are made after
    // Collect, when the number of cells is final, and each has at least one cell.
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
    std::vector<TControl*> extras, buttons, stops;
    std::vector<Line> lines;
};

bool Grows(TWinControl& box)  // something in it makes use of more height
{
    return std::ranges::any_of(box.Controls(), [](TControl* child) {
        if (!child->Visible())
            return false;
        const Kind kind = KindOf(*child);
        return kind == Kind::Growing || kind == Kind::Pages || child->Align() == alClient
            || (kind == Kind::Box && Grows(*child->AsWindow()));
    });
}

Rows::Rows(TWinControl& b, const TBounds& a) : box(b), area(a)
{
    Collect();
    MakeLines();
}

void Rows::Add(TControl* label, TControl* main, Kind kind)
{
    TSize size = Natural(*main, {area.w, area.h});
    // PlaceFields moves them down by the same amount, so the row has to be higher: a check of 17
    // counts as 17 + 3 = 20.
    if (kind == Kind::Check || kind == Kind::Label)  // their text stands as low as that of a field beside them
        size.h += std::max(0, (FieldHeight - size.h) / 2);
    const int text = label ? Natural(*label, {area.w, area.h}).w : 0;
    cells.push_back({label, main, kind, int(extras.size()), 0, size, text});
}

// Needs a cell to attach to, which the callers test. A picker touches its field, so 96 and 26 give
// 122; another control of that width would give 127.
void Rows::Attach(TControl* extra, TSize size)
{
    Cell& cell = cells.back();
    extras.push_back(extra);
    cell.extras++;
    cell.size.w += size.w + (KindOf(*extra) == Kind::Picker ? 0 : RowGap);
    cell.size.h = std::max(cell.size.h, size.h);
}

void Rows::Collect()
{
    std::vector<TLabel*> labels;  // of fields that are still to come
    // A label that is found leaves the list, so what remains at the end are labels whose field did
    // not turn up after them. Of two labels for one field the later is taken.
    const auto labelOf = [&](TControl* field) -> TLabel* {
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
        const bool afterField = !cells.empty() && buttons.empty() && cells.back().kind == Kind::Field;
        if (child->Chars < 0) {
            stops.push_back(child);
        } else if (kind == Kind::Label) {
            auto* label = static_cast<TLabel*>(child);
            if (label->FocusControl)
                labels.push_back(label);
            else if (afterField && label->Chars)
                Attach(label, Natural(*label, {}));  // shows what belongs to the code in the field
            else
                Add(nullptr, label, kind);
        } else if (kind == Kind::Button) {
            // Whether it belongs at the bottom is not known until the children end. A later
            // control that is neither label nor button turns the waiting ones into cells.
            buttons.push_back(child);
        } else {
            for (TControl* button : buttons)  // more follows: they stay among the fields
                Add(nullptr, button, Kind::Button);
            buttons.clear();
            if (kind == Kind::Picker && !cells.empty() && cells.back().kind == Kind::Field) {
                Attach(child, Natural(*child, {}));
                continue;
            }
            TLabel* label = labelOf(child);
            // A field without a label of its own joins the previous cell when that cell's label
            // bears the name that LabelNameOf gives for this field.
            if (!label && kind == Kind::Field && !cells.empty() && cells.back().label
                && cells.back().label->Name().compare(LabelNameOf(child->Name()), Qt::CaseInsensitive) == 0)
                Attach(child, Natural(*child, {}));  // fields that share a label stand side by side
            else
                Add(label, child, kind);
        }
    }
    for (TLabel* label : labels)  // of a field that is hidden or stands elsewhere
        if (!label->FocusControl->Visible())
            label->Place({});
        else if (label->FocusControl->Parent() != &box)
            Add(nullptr, label, Kind::Label);
}

void Rows::MakeLines()
{
    const auto spans = [this](int cell) { return cells[size_t(cell)].main->Anchors().contains(akRight); };
    for (int i = 0; i < int(cells.size()); i++) {
        Cell& cell = cells[size_t(i)];
        const bool alone = !cell.label && cell.kind == Kind::Memo;
        const LineKind kind = cell.kind == Kind::Growing || cell.kind == Kind::Pages || alone ? Growing
            : cell.kind == Kind::Box || cell.kind == Kind::Radio || cell.kind == Kind::Flow || cell.kind == Kind::Tools
            ? Boxes
            : Fields;
        // The width includes the extras: a field of 96 with a picker of 26 goes from 122 to 144,
        // three steps of 48.
        if (kind == Fields && (cell.kind == Kind::Field || cell.kind == Kind::Memo) && !(cell.main->Given() & gvWidth))
            cell.size.w = (cell.size.w + FieldStep - 1) / FieldStep * FieldStep;
        Line* last = lines.empty() ? nullptr : &lines.back();
        // A box anchored to the right has its line to itself, so the line breaks before and after
        // it. In a width of 320, boxes of 100 and 120 take 230 with their gap; another of 100
        // would make it 340 and starts a new line. The width begins at -BoxGap so that the first
        // box adds no gap.
        if (!last || last->kind != kind || kind == Growing
            || (kind == Boxes && (spans(i) || spans(i - 1) || last->size.w + BoxGap + cell.size.w > area.w)))
            last = &lines.emplace_back(Line{kind, i, 0, {-BoxGap, 0}});
        last->count++;
        if (kind != Fields)
            last->size = {last->size.w + BoxGap + cell.size.w, std::max(last->size.h, cell.size.h)};
    }
    for (Line& line : lines)
        if (line.kind == Fields)
            line.size = FieldsSize(line, 1);
}

static bool OneOfTexts(Kind kind) { return kind == Kind::Check || kind == Kind::Label || kind == Kind::Button; }

// So many columns at the most, all about equally high. Rows run down the first column, then down the next.
std::vector<Rows::Column> Rows::Columns(const Line& line, int count)
{
    int total = 0, highest = 0;
    for (const Cell& cell : CellsOf(line)) {
        total += cell.size.h + RowGap;
        highest = std::max(highest, cell.size.h);
    }
    // The limit starts at an even split and rises until the cells fit into so many columns, which
    // ends at the latest when one column holds them all. Six fields of 24 in two columns make 6 *
    // 29 = 174; half of that less a gap is 82, just three fields and two gaps. No limit is below
    // the highest cell, as a cell is not split.
    for (int limit = std::max(highest, (total + count - 1) / count - RowGap);; limit += RowGap) {
        std::vector<Column> columns;
        for (int i = line.first; i < line.first + line.count && int(columns.size()) <= count; i++) {
            const Cell& cell = cells[size_t(i)];
            if (columns.empty() || columns.back().height + RowGap + cell.size.h > limit)
                columns.push_back({i, 0, 0, 0, -RowGap});
            Column& column = columns.back();
            column.count++;
            column.height += RowGap + cell.size.h;
            column.labelWidth = std::max(column.labelWidth, cell.labelWidth ? cell.labelWidth + LabelGap : 0);
            column.width = std::max(column.width, cell.size.w);
            // With several columns such texts keep their full width, so that a number of columns
            // that would cut them turns out too wide and is given up by the callers.
            if (count > 1 && OneOfTexts(cell.kind))
                column.least = std::max(column.least, cell.size.w);
        }
        if (int(columns.size()) > count)
            continue;
        int excess = -area.w - ColumnGap, yielding = 0;  // wide fields give way before a column is lost
        for (const Column& column : columns) {
            excess += ColumnGap + column.labelWidth + column.width;
            yielding += std::max(0, column.width - column.least);
        }
        // Each column gives in proportion to what it has above its least. With widths of 240 and
        // 192, a least of 168 and an excess of 48, half of 72 and half of 24 go, which leaves 204
        // and 180. When this is not enough, the columns stop at their least and the callers see a
        // size that is too wide.
        if (excess > 0 && yielding > 0)
            for (Column& column : columns)
                column.width -= std::min(1.0, double(excess) / yielding) * std::max(0, column.width - column.least);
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
        // Tries the same steps as Measure, but leaves the line as it is.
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
    for (const Cell& cell : CellsOf(line)) {  // each may widen by its share
        // The share follows the height: with 90 to spare, boxes 100 and 300 high get 22 and 67.
        // The product is taken in 64 bits, as it may exceed an int.
        const int width = cell.size.w + int(int64_t(area.w - line.size.w) * cell.size.h / std::max(heights, 1));
        const bool flexible = cell.kind == Kind::Box || cell.kind == Kind::Pages;
        least = std::max(least,
            flexible                         ? Natural(*cell.main, {width, 0}).h
                : cell.kind == Kind::Growing ? std::min(cell.size.h, GrowingHeight)
                                             : cell.size.h);
    }
    return least;
}

void Rows::Measure(Line& line, int height)  // gives it this height; it may need more
{
    if (line.kind == Fields) {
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
    // The new sizes are kept apart until a pass is accepted, since the second pass has to start
    // from the widths before the first. The second is accepted whatever it gives.
    for (const bool shared : {false, true}) {  // all that is free for each, and when that is too much, a share
        TSize size{-BoxGap, 0};
        std::vector<TSize> sizes;
        for (const Cell& cell : CellsOf(line)) {
            const int spare = area.w - before.w;
            const int width = cell.size.w + (shared ? int(int64_t(spare) * cell.size.h / std::max(heights, 1)) : spare);
            const bool flexible = cell.kind == Kind::Box || cell.kind == Kind::Pages;
            sizes.push_back(flexible ? Natural(*cell.main, {width, height})
                                     : TSize{cell.size.w, std::min(cell.size.h, std::max(height, GrowingHeight))});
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
    // The buttons count as one more line: three lines with buttons have three gaps, buttons alone
    // have none.
    return height + BoxGap * std::max(0, int(lines.size()) - 1 + !buttons.empty());
}

// This does more than measure: the reduced sizes and the numbers of columns stay in the lines and
// cells, and Place goes on with them.
TSize Rows::Wanted()
{
    if (const int excess = Height() - area.h; excess > 0) {
        std::vector<int> least;
        int yielding = 0;
        for (const Line& line : lines) {
            least.push_back(Least(line));
            yielding += line.size.h - least.back();
        }
        // Each line gives in proportion to what it can lose, rounded up so that the sum does not
        // fall short. With 30 too many and lines that can lose 40 and 20, they are asked for 20
        // and 10. Fields may lose another amount, as their height changes by whole columns.
        for (size_t i = 0; i < lines.size(); i++)
            if (const int own = lines[i].size.h - least[i]; own > 0)
                Measure(lines[i],
                    std::max(least[i], lines[i].size.h - int((int64_t(excess) * own + yielding - 1) / yielding)));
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
    const auto ticks = std::ranges::count(CellsOf(line), Kind::Check, &Cell::kind);
    for (const Column& column : Columns(line, line.columns)) {
        int top = y;
        // Place may have made the line lower than the column; the gaps then shrink, but not below
        // 1. Four fields of 24 with their gaps take 111. In a line of 105, the 6 too many come off
        // three gaps, which become 3 each.
        const int gap = column.count < 2
            ? 0
            : std::clamp(RowGap - (column.height - line.size.h + column.count - 2) / (column.count - 1), 1, RowGap);
        const int fieldX = x + column.labelWidth;
        for (int i = column.first; i < column.first + column.count; i++) {
            const Cell& cell = cells[size_t(i)];
            if (cell.label)
                cell.label->Place({x, top + (FieldHeight - LabelHeight) / 2, cell.labelWidth, LabelHeight});
            TSize size = Natural(*cell.main, {});
            const auto stretches = [](const TControl& part) {
                const Kind kind = KindOf(part);
                return (kind == Kind::Field || kind == Kind::Memo) && !(part.Given() & gvWidth);
            };
            // This is negative when the column was narrowed, and the fields that stretch then
            // shrink instead.
            int spare = std::min(cell.size.w, column.width) - size.w, further = 0;
            for (int e = cell.firstExtra; e < cell.firstExtra + cell.extras; e++) {
                TControl& extra = *extras[size_t(e)];
                spare -= Natural(extra, {}).w + (KindOf(extra) == Kind::Picker ? 0 : RowGap);
                further += stretches(extra);
            }
            const int share = stretches(*cell.main) ? spare / (further + 1) : 0;  // "from" is as wide as "to"
            // The main field takes the remainder of the division: of 101 for two fields it gets 51
            // and the other 50.
            if (share)
                size.w += spare - share * further;
            // several boxes begin at the edge, however long the labels beside them are
            const bool listed = cell.kind == Kind::Check && ticks > 1;
            int right = cell.kind == Kind::Label || listed ? x : fieldX;
            if (cell.kind == Kind::Label)
                size.w = std::max(size.w, fieldX + column.width - x);  // its text may still come
            cell.main->Place({right,
                top
                    + (cell.kind == Kind::Check || cell.kind == Kind::Label ? std::max(0, (FieldHeight - size.h) / 2)
                                                                            : 0),
                size.w, size.h});
            right += size.w;
            for (int e = cell.firstExtra; e < cell.firstExtra + cell.extras; e++) {
                TControl* extra = extras[size_t(e)];
                const TSize extraSize = Natural(*extra, {});
                right += KindOf(*extra) == Kind::Picker ? 0 : RowGap;
                const int width = extraSize.w + (stretches(*extra) ? share : 0);
                extra->Place({right, top + (FieldHeight - extraSize.h) / 2, width, extraSize.h});
                right += width;
            }
            top += cell.size.h + gap;
        }
        x = fieldX + column.width + ColumnGap;
    }
}

void Rows::PlaceBoxes(const Line& line, int y)  // they fill the width together
{
    int x = area.x, spare = std::max(0, area.w - line.size.w), left = line.count;
    for (const Cell& cell : CellsOf(line)) {
        // Dividing by the number of boxes still to come uses up the remainder: 100 over three
        // becomes 33, 33 and 34.
        const int more = spare / left--;
        cell.main->Place({x, y, std::min(cell.size.w + more, area.w), line.size.h});
        spare -= more;
        x += cell.size.w + more + BoxGap;
    }
}

void Rows::PlaceButtons(int y)
{
    int x = area.x;
    // Buttons stand at the right, except in a box that has no cells and is neither a form nor
    // aligned to the bottom. Two of 80 in an area from 0 to 300 begin at 305 - 85 - 85 = 135 and
    // end at 300. When they are too wide together, they begin at the left edge.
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
    // Wanted has to run before anything is placed, as it fits the lines to the area. The spare
    // height is negative when even that was not enough.
    int spare = area.h - Wanted().h;
    int growing = 0;
    const auto grows = [&](const Line& line) {
        return line.kind == Growing || (line.kind == Boxes && std::ranges::any_of(CellsOf(line), [](const Cell& c) {
            return c.kind == Kind::Box && Grows(*c.main->AsWindow());
        }));
    };
    for (const Line& line : lines)
        growing += grows(line);
    int y = area.y;
    for (Line& line : lines) {
        if (grows(line)) {  // too little height is their loss, not that of the buttons below
            // Growing lines share the spare height equally and keep at least 24. With 100 too few,
            // a lone grid of 120 goes down to 24, and the 4 still missing are left to the lines
            // after it.
            const int more = std::max(spare / growing--, FieldHeight - line.size.h);
            line.size.h += more;
            spare -= more;
        }
        if (line.kind == Fields) {
            const int rows = (line.count + line.columns - 1) / line.columns;
            // rows move closer together, else they scroll
            const int less = spare < 0 && !growing && -spare <= (RowGap - 1) * (rows - 1) ? -spare : 0;
            line.size.h -= less;
            spare += less;
            PlaceFields(line, y);
        } else if (line.kind == Growing)
            cells[size_t(line.first)].main->Place({area.x, y, area.w, line.size.h});
        else
            PlaceBoxes(line, y);
        y += line.size.h + BoxGap;
    }
    // The buttons stand at the bottom of the area, or after the last line when the lines reach
    // farther down.
    if (!buttons.empty())
        PlaceButtons(std::max(y, area.y + area.h - ButtonHeight));
    for (TControl* stop : stops)
        stop->Place({area.x, area.y, 0, 0});
}
}

TSize RowsWanted(TWinControl& box, const TBounds& area) { return Rows(box, area).Wanted(); }
void PlaceRows(TWinControl& box, const TBounds& area) { Rows(box, area).Place(); }
}
