// What the files of the layout share: measures, kinds of controls and their natural sizes. Not for others.
#pragma once
#include "platform/ui/layout/layout.h"

namespace layout {
constexpr int Margin = 12, RowGap = 5, LabelGap = 8, ColumnGap = 24, BoxGap = 10;
constexpr int FieldHeight = 24, LabelHeight = 18, ButtonHeight = 28, PickerWidth = 26, BarHeight = 24, ToolHeight = 30;
constexpr int FieldStep = 48;       // widths of fields come in steps, so that their right edges meet too
constexpr int NarrowField = 168;    // narrower than this no field becomes by itself
constexpr int GrowingHeight = 120;  // the least for a grid

enum class Kind : uint8_t {
    Label,
    Field,
    Check,
    Memo,
    Button,
    Picker,
    Box,
    Pages,
    Growing,
    Status,
    Progress,
    Tools,
    ToolButton,
    Flow,
    Radio,
    Plain
};
Kind KindOf(const TControl& control);
TAlign AlignOf(const TControl& control);       // status and tool bars have their edge by nature
bool InFlow(const TControl& control);          // visible, and nobody gave it a place
TSize Natural(TControl& control, TSize most);  // its size when nobody gave one

TSize RowsWanted(TWinControl& box, const TBounds& area);  // with the width and height of the area as limits
void PlaceRows(TWinControl& box, const TBounds& area);
}
