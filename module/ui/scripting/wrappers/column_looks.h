// How scripts want the columns of a string grid to look. The program's own OnCellLook has the last word.
#pragma once
#include "module/ui/grids/str_grid.h"
#include "module/ui/grids/str_grid2.h"
#include "platform/script/object.h"

struct TColumnLook {
    TFont Font;
    TColor Color = clDefault;
    std::optional<TAlignment> Alignment;
    bool DrawOddColor = true;
    bool DrawGradient = false, ColMaxWidth = false;  // stored only
};

// By the place of the column's definition. The grid is painted anew.
TColumnLook& LookOfColumn(TStrGrid& grid, int index);
TColumnLook& LookOfColumn(TStrGrid2& grid, int index);
TScriptValue WrapColumnFont(TStrGrid& grid, int index);
TScriptValue WrapColumnFont(TStrGrid2& grid, int index);
