// A list whose rows the user marks: by the tick in the column "Secim", which its row class must have, or by a double
// click anywhere in the row.
#pragma once
#include "module/ui/grids/cx_grid.h"

class TMarkingGrid : public TKorvanCxGrid {
public:
    explicit TMarkingGrid(TComponent* owner, const char* name = "");
    std::function<bool(int rec)> MayMark;  // none: every row
    std::function<void()> MarksChanged;

    bool IsMarked(int rec) const { return View().Value(rec, Ticks()).toBool(); }
    void ToggleMark(int rec);
    void MarkAll(bool on);                                 // of the rows that pass the filter
    void ToggleAll();                                      // unmarks all when none is left to mark
    template <class Row> std::vector<Row*> Marked() const  // in the order of the list
    {
        std::vector<Row*> rows;
        for (int rec = 0; rec < RowCount(); rec++)
            if (GetItem<Row>(rec)->Secim)
                rows.push_back(GetItem<Row>(rec));
        return rows;
    }

private:
    TGridCol& Ticks() const { return *GetColumnByPropName("Secim"); }
    bool Markable(int rec) const { return !MayMark || MayMark(rec); }
    void Editing(TComponent*, int rec, TGridCol*, bool& allowed) { allowed = IsMarked(rec) || Markable(rec); }
    void Edited(TComponent*, int, TGridCol*);
    void CellDblClick(TComponent*, int rec, TGridCol* col);
};

// A column that the company has no use for is neither shown nor offered.
void OfferColumns(TKorvanCxGrid& grid, std::initializer_list<const char*> members, bool on);
