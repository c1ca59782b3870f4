#include "platform/ui/grid/grid_control.h"
#include "platform/base/errors.h"
#include "platform/base/property_table.h"
#include "platform/ui/form.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/controls/list.h"

PUBLISH(TGridControl, TCustomGrid, PAIR(TGridControl, FilterRow), PAIR(TGridControl, GroupBox),
    FIELD(TGridControl, MultiSelect), READ_PROP(TGridControl, "RowCount", c.View().Rows().Count()),
    READ_PROP(TGridControl, "FocusedRecord", c.FocusedRecord()))

TGridControl::TGridControl(TComponent* owner, const char* name, TGridRows* rows)
    : TCustomGrid(owner, name), view(rows ? rows : &memory)
{
    view.OnChange = [this] { ViewChanged(); };
}

void TGridControl::ViewChanged()
{
    moved = true;
    Changed(TChange::Cells);
    RowsShown();
}

// --- the current row and the chosen ones

int TGridControl::FocusedRow() const
{
    if (moved) {
        moved = false;
        if (focusedRec >= 0 && view.RowOf(focusedRec) >= 0)
            focusedRow = view.RowOf(focusedRec);
        focusedRow = std::min(focusedRow, view.RowCount() - 1);
    }
    return focusedRow;
}

bool TGridControl::FocusRow(int row)
{
    if (row < 0 || row >= view.RowCount())
        return false;
    if (row != FocusedRow() || view.Record(row) != focusedRec) {  // the record that stood here may be gone
        if (Editing())
            EndEdit(true);
        if (const auto places = Places(); !FocusedCol() && !places.empty())
            focusedCol = places.front().col;  // some cell of the row is seen to be the current one
        focusedRow = row;
        focusedRec = view.Record(row);
        ShowFocus();
        RowChosen();
        OnFocusedChanged(this);
    }
    return true;
}

void TGridControl::FocusCol(TGridCol* col)
{
    focusedCol = col;
    ShowFocus();
}

bool TGridControl::FocusGridRow(int rec)
{
    if (rec < 0 || rec >= view.Rows().Count())
        return false;
    if (view.RowOf(rec) < 0 && std::find(view.Records().begin(), view.Records().end(), rec) == view.Records().end())
        view.ClearFilter();
    if (view.RowOf(rec) < 0)
        view.OpenAll(true);
    return FocusRow(view.RowOf(rec));
}

void TGridControl::ShowFocus()
{
    const int row = FocusedRow();
    if (row >= 0 && row < topRow)
        ScrollVertically(row);
    else if (row >= topRow + Page())
        ScrollVertically(row - Page() + 1);
    for (const TPlace& place : Places())
        if (place.col == focusedCol && !place.col->Fixed) {
            int fixed = 0;
            for (const TPlace& other : Places())
                fixed += other.col->Fixed ? other.w : 0;
            if (place.x < fixed)
                ScrollHorizontally(left + place.x - fixed);
            else if (place.x + place.w > RoomWidth())
                ScrollHorizontally(left + std::min(place.x - fixed, place.x + place.w - RoomWidth()));
        }
    Changed(TChange::Caret);
}

void TGridControl::Select(int rec, bool on)
{
    if (selected.contains(rec) == on)
        return;
    if (!MultiSelect)
        selected.clear();
    if (on)
        selected.insert(rec);
    else
        selected.remove(rec);
    Changed(TChange::Cells);
    OnSelectionChanged(this);
}

void TGridControl::SelectAll()
{
    if (!MultiSelect)
        return;
    view.ReadAll();
    selected = QSet<int>(view.Records().begin(), view.Records().end());
    Changed(TChange::Cells);
    OnSelectionChanged(this);
}

void TGridControl::ClearSelection()
{
    if (selected.isEmpty())
        return;
    selected.clear();
    Changed(TChange::Cells);
    OnSelectionChanged(this);
}

std::vector<int> TGridControl::SelectedRecords() const
{
    std::vector<int> records;
    for (int rec : view.Records())
        if (selected.contains(rec))
            records.push_back(rec);
    return records;
}

int TGridControl::SelectedIndex() const
{
    const auto records = SelectedRecords();
    return records.empty() ? -1 : records[0];
}

// A plain move chooses the row alone; Ctrl turns one, Shift takes all rows from where it began.
void TGridControl::MoveFocus(int row, unsigned shift)
{
    row = std::max(std::min(row, view.RowCount() - 1), 0);
    if (!FocusRow(row))
        return;
    const int rec = view.Record(row);
    QSet<int> now;
    if (MultiSelect && shift & ssShift && anchor >= 0) {
        for (int r = std::min(anchor, row); r <= std::max(anchor, row); r++)
            if (view.Record(r) >= 0)
                now.insert(view.Record(r));
    } else {
        anchor = row;
        if (MultiSelect && shift & ssCtrl) {
            now = selected;
            if (!now.remove(rec) && rec >= 0)
                now.insert(rec);
        } else if (rec >= 0)
            now.insert(rec);
    }
    if (now == selected)
        return;
    selected = now;
    Changed(TChange::Cells);
    OnSelectionChanged(this);
}

// --- places

std::vector<TGridControl::TPlace> TGridControl::Places() const
{
    std::vector<TPlace> places;
    int x = 0;
    for (bool fixed : {true, false}) {
        if (!fixed)
            x -= left;
        for (int i = 0; i < view.ColCount(); i++)
            if (TGridCol& col = view.Cols(i); col.Visible && col.GroupPlace < 0 && col.Fixed == fixed) {
                places.push_back({&col, x, col.Width});
                x += col.Width;
            }
    }
    return places;
}

TScrollRange TGridControl::Vertical() const { return {topRow, Page(), view.RowCount()}; }

TScrollRange TGridControl::Horizontal() const
{
    int fixed = 0, all = 0;
    for (const TPlace& place : Places()) {
        fixed += place.col->Fixed ? place.w : 0;
        all += place.w;
    }
    return {left, std::max(RoomWidth() - fixed, 1), all - fixed};
}

void TGridControl::ScrollVertically(int first)
{
    first = std::max(std::min(first, view.RowCount() - Page()), 0);
    if (first == topRow)
        return;
    if (Editing())
        EndEdit(true);
    topRow = first;
    Changed(TChange::Caret);
    RowsShown();
    OnTopRowChanged(this);
}

void TGridControl::ScrollHorizontally(int first)
{
    const TScrollRange range = Horizontal();
    first = std::max(std::min(first, range.count - range.page), 0);
    if (first == left)
        return;
    if (editor)
        EndEdit(true);
    left = first;
    Changed(TChange::Caret);
}

void TGridControl::Resized()
{
    TCustomGrid::Resized();
    ScrollVertically(topRow);
    ScrollHorizontally(left);
    RowsShown();
}

void TGridControl::SetFilterRow(bool on)
{
    filterRow = on;
    Changed(TChange::Cells);
}

void TGridControl::SetGroupBox(bool on)
{
    groupBox = on;
    Changed(TChange::Cells);
}

void TGridControl::SetRowHeight(int pixels)
{
    rowHeight = std::max(pixels, 10);
    Changed(TChange::Cells);
}

bool TGridControl::SetLayout(const QString& text)
{
    if (!view.SetLayout(text))
        return false;
    for (int i = 0; i < view.ColCount(); i++)
        if (!view.Cols(i).Filter.isEmpty())
            filterRow = true;
    return true;
}

TGridControl::THit TGridControl::HitTest(int x, int y) const
{
    THit hit;
    if (x < 0 || y < 0 || x >= Width() || y >= Height())
        return hit;
    const int titles = groupBox ? 32 : 0;
    if (y < titles) {
        hit.part = gpGroupBox;
        int at = 8;
        for (TGridCol* col : view.GroupCols()) {
            const int w = TextWidth(col->Caption) + 28;
            if (x >= at && x < at + w)
                hit.col = col;
            at += w + 6;
        }
        return hit;
    }
    const auto places = Places();
    for (auto place = places.rbegin(); place != places.rend(); ++place) {  // fixed columns lie above the others
        if (y < titles + 24 && std::abs(place->x + place->w - x) <= 4)
            return {gpEdge, -1, place->col};
        if (x >= place->x && x < place->x + place->w)
            hit.col = place->col;
    }
    if (y < titles + 24) {
        hit.part = gpTitle;
        if (hit.col && HasValues(*hit.col))
            if (const TBounds title = TitleOf(*hit.col); x >= title.x + title.w - 20)
                hit.part = gpValues;
    } else if (y < RowsTop())
        hit.part = gpFilter;
    else if (y >= RowsEnd())
        hit.part = gpTotal;
    else if (const int row = topRow + (y - RowsTop()) / rowHeight; row < view.RowCount()) {
        hit.part = gpRow;
        hit.row = row;
    }
    return hit;
}

TCursor TGridControl::CursorAt(int x, int y) const
{
    const THit hit = HitTest(x, y);
    return hit.part == gpEdge ? crSizeWE
        : hit.part == gpRow && hit.col && hit.col->Kind == gcLink && view.Record(hit.row) >= 0
        ? crHandPoint
        : crDefault;
}

// --- drawing

void TGridControl::Draw(const TDrawCell& cell) const
{
    const auto places = Places();
    int y = 0;
    if (groupBox) {
        TCellLook box;
        box.role = TCellRole::Group;
        const auto by = view.GroupCols();
        if (by.empty()) {
            box.text = CommonText(9218);
            box.grey = true;
        }
        cell({0, 0, Width(), 32}, box);
        int x = 8;
        for (const TGridCol* col : by) {
            TCellLook title{.text = col->Caption, .role = TCellRole::Title};
            title.sorted = col->Descending ? -1 : 1;
            const int w = TextWidth(col->Caption) + 28;
            cell({x, 4, w, 24}, title);
            x += w + 6;
        }
        y = 32;
    }
    // Fixed columns are drawn last, so that they cover what was scrolled below them.
    auto line = [&](int top, int height, auto look) {
        for (bool fixed : {false, true})
            for (const TPlace& place : places)
                if (place.col->Fixed == fixed && place.x < Width() && place.x + place.w > 0)
                    cell({place.x, top, place.w, height}, look(*place.col));
    };
    line(y, 24, [&](const TGridCol& col) {
        TCellLook look{.text = col.Caption, .role = TCellRole::Title};
        look.alignment = col.Numeric() ? taRightJustify : taLeftJustify;
        look.sorted = col.SortPlace < 0 ? 0 : col.Descending ? -1 : 1;
        look.bold = !col.OneOf.isEmpty() || !col.Filter.isEmpty();
        look.values = !HasValues(col) ? tkNone : col.OneOf.isEmpty() ? tkOff : tkOn;
        return look;
    });
    y += 24;
    if (filterRow) {
        line(y, 24, [&](const TGridCol& col) {
            TCellLook look{.text = col.Filter, .role = TCellRole::Filter};
            if (col.Kind == gcCheck && !col.Filter.isEmpty())
                look.tick = col.Filter == "1" ? tkOn : tkOff;
            return look;
        });
        y += 24;
    }
    const int current = FocusedRow();
    for (int row = topRow; row < view.RowCount() && y < RowsEnd(); row++, y += rowHeight) {
        if (const TGridGroup* group = view.Group(row)) {
            TCellLook look{.text = QString("%1: %2 (%3)").arg(group->col->Caption, group->text).arg(group->count),
                .role = TCellRole::Group};
            look.icon = group->open ? "go-down" : "go-next";
            look.current = row == current;
            const int indent = group->level * 18;
            cell({indent, y, Width() - indent, rowHeight}, look);
            for (const TPlace& place : places)
                if (place.col->Total != gtNone && place.x > 200 && place.x < Width())
                    cell({place.x, y, place.w, rowHeight},
                        {.text = view.Total(*place.col, group), .role = TCellRole::Group, .alignment = taRightJustify});
            continue;
        }
        const int rec = view.Record(row);
        line(y, rowHeight, [&](const TGridCol& col) {
            TCellLook look;
            look.alignment = col.Numeric() ? taRightJustify : taLeftJustify;
            look.odd = row % 2;
            look.selected = selected.contains(rec) || (row == current && !MultiSelect);
            look.current = row == current && &col == focusedCol;
            if (col.Kind == gcCheck) {
                const QVariant value = view.Value(rec, col);
                look.tick = value.toBool() ? tkOn : tkOff;
            } else if (col.Kind == gcButton)
                look.text = col.Caption;
            else
                look.text = view.Text(rec, col);
            look.underline = col.Kind == gcLink;
            LookOf(rec, col, look);
            return look;
        });
        for (const TPlace& place : places)  // the button at the end of a cell
            if (place.col->Kind == gcButtonEdit && place.x < Width() && place.x + place.w > ButtonWidth)
                cell({place.x + place.w - ButtonWidth, y, ButtonWidth, rowHeight},
                    {.text = "…", .alignment = taCenter, .odd = bool(row % 2)});
    }
    if (view.HasTotals())
        line(RowsEnd(), 24, [&](const TGridCol& col) {
            return TCellLook{.text = view.Total(col), .role = TCellRole::Total, .alignment = taRightJustify};
        });
}

void TGridControl::BestFit(TGridCol* only)
{
    const int from = std::max(topRow - 100, 0), end = std::min(topRow + 400, view.RowCount());
    for (int i = 0; i < view.ColCount(); i++) {
        TGridCol& col = view.Cols(i);
        if ((only && only != &col) || !col.Visible)
            continue;
        int width = TextWidth(col.Caption, true) + (col.SortPlace < 0 ? 14 : 28);
        col.Width = std::max(width, 56);
        if (HasValues(col))  // the title bears a mark for them
            width += 14;
        if (col.Kind != gcCheck)
            for (int row = from; row < end; row++)
                if (const int rec = view.Record(row); rec >= 0) {
                    TCellLook look{.text = view.Text(rec, col)};  // words may stand for a stored code
                    LookOf(rec, col, look);
                    width = std::max(width, TextWidth(look.text) + 14);
                }
        if (col.Total != gtNone)
            width = std::max(width, TextWidth(view.Total(col), true) + 14);
        col.Width = Width() > 0 ? std::min(width, std::max(Width() * 85 / 100, 100)) : width;
    }
    Changed(TChange::Cells);
}

void TGridControl::ShareWidth()
{
    const auto places = Places();
    int all = 0, done = 0, given = 0;
    for (const TPlace& place : places)
        all += place.w;
    if (!all || RoomWidth() <= 0)
        return;
    for (const TPlace& place : places) {  // whole pixels, without a gap at the end
        done += place.w;
        const int edge = int(int64_t(done) * RoomWidth() / all);
        place.col->Width = edge - given;
        given = edge;
    }
    Changed(TChange::Cells);
}
