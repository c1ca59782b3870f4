/*
 * Keeps the marks of a list as values of its tick column, for one row or for all filtered rows at
 * once, and calls MarksChanged after each such step.
 */
#include "module/ui/grids/marking_grid.h"

TMarkingGrid::TMarkingGrid(TComponent* owner, const char* name) : TKorvanCxGrid(owner, name)
{
    OnEditing = Method(this, &TMarkingGrid::Editing);
    OnEdited = Method(this, &TMarkingGrid::Edited);
    OnCellDblClick = Method(this, &TMarkingGrid::CellDblClick);
}

void TMarkingGrid::Edited(TComponent*, int, TGridCol*)
{
    if (MarksChanged)
        MarksChanged();
}

void TMarkingGrid::CellDblClick(TComponent*, int rec, TGridCol* col)
{
    // A double click in the tick column is left to the cell's own editing.
    if (rec >= 0 && col != &Ticks())
        ToggleMark(rec);
}

void TMarkingGrid::ToggleMark(int rec)
{
    // A marked row can be unmarked even when MayMark would refuse it now.
    View().SetValue(rec, Ticks(), !IsMarked(rec) && Markable(rec));
    Edited(this, rec, nullptr);
}

void TMarkingGrid::MarkAll(bool on)
{
    const std::vector<int> records = View().Records();
    View().BeginUpdate();
    for (const int rec : records)
        View().SetValue(rec, Ticks(), on && Markable(rec));
    View().EndUpdate();
    Edited(this, -1, nullptr);
}

void TMarkingGrid::ToggleAll()
{
    // Of two markable rows with one marked, this marks both; the next call finds none left and
    // unmarks both.
    MarkAll(std::ranges::any_of(View().Records(), [&](int rec) { return !IsMarked(rec) && Markable(rec); }));
}

void OfferColumns(TKorvanCxGrid& grid, std::initializer_list<const char*> members, bool on)
{
    for (const char* member : members) {
        TGridCol& column = *grid.GetColumnByPropName(member);
        column.Visible = column.Listed = on;
    }
}
