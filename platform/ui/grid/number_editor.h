// The field in which numbers of a cell are typed. The module puts its own here.
#pragma once
#include "platform/ui/control.h"
struct TGridCol;

extern TWinControl* (*NewNumberEditor)(TWinControl& grid, const TGridCol& col);  // null: a plain edit
