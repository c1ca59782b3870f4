/*
 * Lays the looks that scripts choose for columns over the cells of two kinds of string grid. For
 * each grid a component keeps the looks by column index and takes the place of the grid's
 * OnCellLook handler; it changes the look of a cell and then calls the handler it replaced.
 * LookOfColumn gives access to a stored look, and the font objects for scripts go through it at
 * each read and write.
 */
#include "module/ui/scripting/wrappers/column_looks.h"
#include "module/ui/scripting/graph_objects.h"
#include "module/ui/scripting/handles.h"
#include "module/ui/scripting/wrappers/wrappers.h"

namespace {
void ApplyColumnLook(const TColumnLook& column, TCellLook& look)
{
    const TFont& font = column.Font;
    // Styles are only added: a cell that is already bold stays bold under a column font that
    // isn't.
    look.bold |= font.Style.contains(fsBold);
    look.italic |= font.Style.contains(fsItalic);
    look.underline |= font.Style.contains(fsUnderline);
    look.strikeout |= font.Style.contains(fsStrikeOut);
    // Relative to the default font's height, so that equal signs cancel out: -22 against a default
    // of -11 gives 200.
    look.fontPercent = int16_t(font.Height * 100 / TFont().Height);
    look.color = font.Color;
    look.background = column.Color;
    look.alignment = column.Alignment.value_or(look.alignment);
    // A column can switch the odd rows' colour off, but not on where the grid has it off.
    look.odd &= column.DrawOddColor;
}

class TClassicLooks : public TComponent {
public:
    explicit TClassicLooks(TStrGrid& of)
        : TComponent(&of), grid(of), own(std::exchange(of.OnCellLook, Method(this, &TClassicLooks::Look)))
    {}
    std::map<int, TColumnLook> Columns;
private:
    void Look(int col, int row, TCellLook& look)
    {
        // Looks are numbered without the fixed columns: with one fixed column, grid column 3 has
        // the look stored under 2.
        const auto found = Columns.find(col - grid.FixedCols());
        if (found != Columns.end() && look.role == TCellRole::Cell)
            ApplyColumnLook(found->second, look);
        own(col, row, look);
    }
    TStrGrid& grid;
    const decltype(TStrGrid::OnCellLook) own;
};

class TLargeLooks : public TComponent {
public:
    explicit TLargeLooks(TStrGrid2& of)
        : TComponent(&of), grid(of), own(std::exchange(of.OnCellLook, Method(this, &TLargeLooks::Look)))
    {}
    std::map<int, TColumnLook> Columns;
private:
    void Look(int record, const TGridCol* col, TCellLook& look)
    {
        // This grid passes the column object instead of a number, so each stored index is compared
        // through the definition that stands there now. An index past the last definition is
        // skipped.
        for (const auto& [index, column] : Columns)
            if (index < std::ssize(grid.StrColumns) && grid.StrColumns[size_t(index)].Col == col)
                ApplyColumnLook(column, look);
        own(record, col, look);
    }
    TStrGrid2& grid;
    const decltype(TStrGrid2::OnCellLook) own;
};

template <class Grid> class TColumnFont : public TKorFont {
public:
    TColumnFont(Grid& of, int place) : grid(&of), index(place) {}
    TFont Font() const override { return Look().Font; }
    void SetFont(const TFont& font) override { Look().Font = font; }
private:
    TColumnLook& Look() const
    {
        if (!grid)
            RaiseGone();
        return LookOfColumn(*grid.get(), index);
    }
    const TRef<Grid> grid;
    const int index;
};
}

TColumnLook& LookOfColumn(TStrGrid& grid, int index)
{
    grid.Invalidate();
    // The first use of an index stores a default look. References into a std::map stay valid when
    // other columns are added, so the caller can write through the result.
    return ScriptsPartOf<TClassicLooks>(grid).Columns[index];
}

TColumnLook& LookOfColumn(TStrGrid2& grid, int index)
{
    grid.Invalidate();
    return ScriptsPartOf<TLargeLooks>(grid).Columns[index];
}

TScriptValue WrapColumnFont(TStrGrid& grid, int index) { return new TColumnFont(grid, index); }
TScriptValue WrapColumnFont(TStrGrid2& grid, int index) { return new TColumnFont(grid, index); }
