#include "platform/ui/grid/custom_grid.h"
#include "platform/ui/layout/layout.h"

QString TCustomGrid::HintAt(int x, int y) const
{
    QString hint = Hint();
    Draw([&](const TBounds& at, const TCellLook& look) {
        if (x >= at.x && x < at.x + at.w && y >= at.y && y < at.y + at.h)
            hint = TextWidth(look.text, look.bold) > at.w - 13 ? look.text : Hint();
    });
    return hint;
}
