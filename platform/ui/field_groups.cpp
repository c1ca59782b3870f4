#include "platform/ui/layout_parts.h"
using namespace layout;

void ArrangeGroupControls(TWinControl* container, bool vertical, const std::vector<TLayoutItem>& items)
{
    if (!container)
        return;
    const auto size = [](TControl* c) {
        const TSize natural = c ? Natural(*c, {INT_MAX, INT_MAX}) : TSize();
        return c && c->Chars < 0 ? TSize{0, 0} : natural;
    };
    const int titled = container->Caption().isEmpty() ? 0 : 26;
    int left = 7, top = std::max(titled, container->Name() == "_FaturaSabitGrp" ? 21 : 13), rowHeight = 0, columnWidth = 0;
    container->DisableAlign();
    for (size_t i = 0; i < items.size(); i++) {
        const TLayoutItem& item = items[i];
        if (!item.main || KindOf(*item.main) == Kind::Label)
            continue;
        for (TControl* part : {item.label, item.trailing})
            if (part)
                part->SetVisible(item.main->Visible());
        if (!item.main->Visible()) {
            if (item.freeWhenHidden)
                for (TControl* part : {item.trailing, item.label, item.main})
                    if (part)
                        part->Free();
            continue;
        }
        const TSize main = size(item.main), label = size(item.label), trailing = size(item.trailing);
        int width = main.w, height = main.h;
        if (item.label && item.labelAbove) {
            width = item.label->Name().endsWith("_X") ? 0 : std::max(main.w, label.w);
            height = main.h + 1 + label.h;
        } else if (item.label) {
            width = main.w + 5 + label.w;
            height = std::max(main.h, label.h);
        }
        width += trailing.w;
        height = std::max(height, trailing.h);

        if (!vertical && left + width + 7 > container->Width()) {
            left = 7;
            top += rowHeight + 3;
            rowHeight = 0;
        } else if (vertical && (top + height + 13 > container->Height() || (item.main->Name() == "TeslimatGrp" && left == 7))) {
            top = 13;
            left += columnWidth + 4;
            columnWidth = 0;
        }
        rowHeight = std::max(rowHeight, height);
        columnWidth = std::max(columnWidth, width);

        const int x = item.label && !item.labelAbove ? left + label.w + 5 : left;
        const int y = item.label && item.labelAbove ? top + label.h + 1 : top;
        item.main->SetBounds(x, y, main.w, main.h);
        if (item.label)
            item.label->Place({left, item.labelAbove ? top : top + (main.h - label.h) / 2, label.w, label.h}, gvPlace);      // its width follows its text
        if (item.trailing)
            item.trailing->SetBounds(x + main.w, y, trailing.w, trailing.h);
        if (TWinControl* window = item.main->AsWindow())
            window->SetTabOrder(int(i));
        vertical ? top += height + 3 : left += width + 4;
    }
    if (vertical)
        container->SetWidth(left + 16 + columnWidth);
    else
        container->SetHeight(top + 3 + rowHeight);
    container->EnableAlign();
}
