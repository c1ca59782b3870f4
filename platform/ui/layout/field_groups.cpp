/*
 * Arranges controls that are named in lists by the caller. One function settles the visibility and
 * tab order of fields with their labels and picker buttons, then places them across or leaves
 * their places to the general layout. The other goes through a table twice, because a column can
 * be placed only after its widest member in all rows is known. Both hold back alignment while they
 * work, so that no layout runs on half-placed controls.
 */
#include "platform/ui/layout/layout_parts.h"
using namespace layout;

// Hidden items go with their labels and buttons; the tab order is that of the list. Rows that run down are set by the
// layout of every box, each field beside its label. Rows that run across wrap here, each field below its label.
void ArrangeGroupControls(TWinControl* container, bool vertical, const std::vector<TLayoutItem>& items)
{
    if (!container)
        return;
    // A control with negative Chars counts as 0 by 0. It still gets bounds, but the next field
    // then starts at the same place, as left does not advance for a main width of 0.
    const auto size = [](TControl* c) { return c && c->Chars >= 0 ? Natural(*c, {INT_MAX, INT_MAX}) : TSize(); };
    const TBounds client = container->ClientRect();
    int left = Margin, top = client.y + Margin / 2, rowHeight = 0;
    container->DisableAlign();
    for (size_t i = 0; i < items.size(); i++) {
        const TLayoutItem& item = items[i];
        if (!item.main || KindOf(*item.main) == Kind::Label)
            continue;
        // This runs for a shown field too, so that a label or button hidden earlier comes back
        // with it.
        for (TControl* part : {item.label, item.trailing})
            if (part)
                part->SetVisible(item.main->Visible());
        if (!item.main->Visible()) {
            // The pointers of this item dangle afterwards, so a caller that keeps its list must
            // not use the item again.
            if (item.freeWhenHidden)
                for (TControl* part : {item.trailing, item.label, item.main})
                    if (part)
                        part->Free();
            continue;
        }
        if (TWinControl* window = item.main->AsWindow())
            window->SetTabOrder(int(i));
        if (vertical)
            continue;

        const TSize main = size(item.main), trailing = size(item.trailing);
        // such a label takes no width
        const TSize label = item.label && !item.label->Name().endsWith("_X") ? size(item.label) : TSize();
        const int width = std::max(main.w + trailing.w, label.w), height = label.h + std::max(main.h, trailing.h);
        // The first field of a row is not wrapped, however wide, or it would leave an empty row
        // behind. In a container 400 wide, a field of 100 at left 300 wraps, because 300 + 100 +
        // 12 is more than 400.
        if (left > Margin && left + width + Margin > container->Width()) {
            left = Margin;
            top += rowHeight + RowGap;
            rowHeight = 0;
        }
        rowHeight = std::max(rowHeight, height);
        if (item.label)
            item.label->Place({left, top, label.w, label.h}, gvPlace);  // its width follows its text
        item.main->SetBounds(left, top + label.h, main.w, main.h);
        if (item.trailing)
            item.trailing->SetBounds(left + main.w, top + label.h, trailing.w, trailing.h);
        if (main.w)
            left += width + BoxGap;
    }
    if (!vertical)
        container->SetHeight(top + rowHeight + Margin - 2);
    container->EnableAlign();
}

void ArrangeTable(TWinControl& container, const std::vector<std::vector<TControl*>>& rows)
{
    const auto shown = [](const TControl* part) { return part && part->Visible(); };
    const auto isLabel = [](const TControl* part) { return part && KindOf(*part) == Kind::Label; };
    const auto size = [&](TControl& part) {
        return isLabel(&part) ? TSize{TextWidth(part.Caption(), part.Font()), LabelHeight}
                              : Natural(part, {INT_MAX, INT_MAX});
    };
    const auto isHeading = [&](const std::vector<TControl*>& row) {  // a title over each column
        return std::ranges::count_if(row, isLabel) > 1
            && std::ranges::all_of(row, [&](const TControl* part) { return !part || isLabel(part); });
    };
    std::vector<int> widths;
    for (const auto& row : rows) {
        widths.resize(std::max(widths.size(), row.size()));
        for (size_t column = 0; column < row.size(); column++) {
            const bool last = column + 1 == row.size();
            // This has to come before the width is measured, so that a label hidden here does not
            // widen its column.
            if (isLabel(row[column]) && !last && !isHeading(row)) {  // it goes with its fields, up to the next label
                const auto first = row.begin() + ptrdiff_t(column) + 1;
                row[column]->SetVisible(std::any_of(first, std::find_if(first, row.end(), isLabel), shown));
            }
            if (shown(row[column]) && !(last && isLabel(row[column])))  // a text at the end has room
                widths[column] = std::max(widths[column], size(*row[column]).w);
        }
    }
    const TBounds client = container.ClientRect();
    int top = client.y + Margin, order = 0;
    container.DisableAlign();
    for (const auto& row : rows) {
        int left = client.x + Margin;
        bool any = false;
        const bool heading = isHeading(row);
        for (size_t column = 0; column < row.size(); column++) {
            TControl* part = row[column];
            if (TWinControl* window = part ? part->AsWindow() : nullptr)
                window->SetTabOrder(order++);
            if (!widths[column])
                continue;
            // Gaps have to agree between a heading and the fields below it, or the titles would
            // not stand over their columns. With widths of 60, 72 and 72 and a client area from 0,
            // a label with two fields begins at 12, 80 and 157, and so do their titles: 12 + 60 +
            // 8, then 80 + 72 + 5.
            if (column)
                left += part && KindOf(*part) == Kind::Picker               ? 0
                    : column == 1 || (!heading && isLabel(row[column - 1])) ? LabelGap
                    : !heading && isLabel(part) && column + 1 < row.size()
                    ? ColumnGap
                    : RowGap;
            if (shown(part)) {
                const TSize natural = size(*part);
                // A label of 18 stands 3 below the top of the row of 24, level with the fields. A
                // field is widened to its column, while a text at the end may be wider than that.
                part->SetBounds(
                    left, top + (FieldHeight - natural.h) / 2, std::max(widths[column], natural.w), natural.h);
                any = true;
            }
            left += widths[column];
        }
        top += any ? FieldHeight + RowGap : 0;
    }
    container.EnableAlign();
}
