// The field in which numbers and dates of a cell are typed. The module puts its own here.
#pragma once
#include "platform/ui/control.h"
struct TGridCol;

extern TWinControl* (*NewCellEditor)(
    TWinControl& grid, const TGridCol& col);  // none, or null for a column: a plain edit
