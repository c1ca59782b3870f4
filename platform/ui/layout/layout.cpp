/*
 * Measures and places what stands in a container, in the same order for both: first the aligned
 * controls, each taking its edge from the space that is left, then the free ones in rows within
 * the margins. WantedSize adds up what they need; LayOut gives them bounds and then goes into the
 * children that hold controls themselves. Controls with a given place stay out of the rows, but
 * count for the wanted size and follow their anchors when the container changes its size. The rows
 * themselves are worked out by RowsWanted and PlaceRows.
 */
#include "platform/ui/layout/layout.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/form.h"
#include "platform/ui/layout/layout_parts.h"
using namespace layout;

namespace {
// The margins depend on Align and on a given place, so a change of either can move the contents. A
// framed group with a client width of 300 leaves 276; a client area smaller than its margins
// leaves 0, not less.
TBounds Padded(const TWinControl& box)  // where free controls stand, for a box with its present size
{
    TBounds area = box.ClientRect();
    const auto* group = dynamic_cast<const TGroupBox*>(&box);
    // only holds others together
    const bool plain =
        (group ? !group->Framed() : dynamic_cast<const TCustomPanel*>(&box) || dynamic_cast<const TFrame*>(&box))
        && box.Align() == alNone && !(box.Given() & gvPlace);
    const int side = plain ? 0 : Margin;
    const int ends = plain ? 0 : dynamic_cast<const TCustomPanel*>(&box) ? Margin / 2 : Margin;
    return {area.x + side, area.y + ends, std::max(0, area.w - 2 * side), std::max(0, area.h - 2 * ends)};
}

// The right and bottom borders are taken to be as wide as the left one. With a client area that
// begins at 1, 20 and margins of 12, this gives 13 + 13 = 26 for the width and 32 + 12 + 1 = 45
// for the height.
TSize Frame(const TWinControl& box)  // what its border, title and margins take
{
    const TBounds client = box.ClientRect(), inner = Padded(box);
    return {inner.x + inner.x, inner.y + (inner.y - client.y) + client.x};
}

// Aligned controls in the order in which they take their edge. One that was hidden comes back where its Left or Top
// says.
std::vector<TControl*> Aligned(const TWinControl& box)
{
    std::vector<TControl*> list;
    for (TControl* child : box.Controls())
        if (child->Visible() && AlignOf(*child) != alNone)
            list.push_back(child);
    // For bottom and right the value is negative, so that the control farthest out takes the edge
    // first: a bottom at 400 gives -400 and comes before one at 370. Equal values keep the child
    // order, as the sort is stable.
    const auto place = [](const TControl* c) {
        if (KindOf(*c) == Kind::Status)  // nothing lies below it
            return INT_MIN;
        switch (AlignOf(*c)) {
        case alTop: return c->Top();
        case alBottom: return -(c->Top() + c->Height());
        case alLeft: return c->Left();
        case alRight: return -(c->Left() + c->Width());
        default: return 0;
        }
    };
    std::ranges::stable_sort(list, [&](TControl* a, TControl* b) {
        return AlignOf(*a) != AlignOf(*b) ? AlignOf(*a) < AlignOf(*b) : place(a) < place(b);
    });
    return list;
}

// Controls with given bounds follow the edges that they are anchored to.
void FollowAnchors(TWinControl& box, int dw, int dh)
{
    for (TControl* child : box.Controls()) {
        const auto anchors = child->Anchors();
        if (child->Align() != alNone || !(child->Given() & gvPlace) || anchors == TSetOf<TAnchorKind>{akLeft, akTop})
            continue;
        TBounds to = child->Bounds();
        // When the box gains 40, a control anchored at both sides widens by 40, one at the far
        // side moves by 40, and one at neither moves by 20.
        const auto follow = [](int& start, int& length, int delta, bool near, bool far) {
            if (near && far)
                length = std::max(0, length + delta);
            else if (far)
                start += delta;
            else if (!near)
                start += delta / 2;
        };
        follow(to.x, to.w, dw, anchors.contains(akLeft), anchors.contains(akRight));
        follow(to.y, to.h, dh, anchors.contains(akTop), anchors.contains(akBottom));
        child->Place(to);
    }
}
}

TSize WantedSize(TWinControl& box, TSize most)
{
    const TBounds client = box.ClientRect();
    TSize need;
    // The largest page decides, hidden ones included, so the size does not depend on which page is
    // shown.
    if (KindOf(box) == Kind::Pages) {
        for (TControl* page : box.Controls()) {
            const TSize size = WantedSize(*page->AsWindow(), {most.w - client.x, most.h - client.y});
            need = {std::max(need.w, size.w), std::max(need.h, size.h)};
        }
        return {need.w + client.x, need.h + client.y};
    }
    int usedWidth = 0, usedHeight = 0;  // by aligned controls
    // Space counts as used after its control has been fitted: a top bar of 200 by 30, then a left
    // one of 80 by 100, need 200 by 130.
    const auto fit = [&](TSize size) {
        need = {std::max(need.w, usedWidth + size.w), std::max(need.h, usedHeight + size.h)};
    };
    for (TControl* child : Aligned(box)) {
        const TSize size = Natural(*child, {most.w - usedWidth, most.h - usedHeight});
        fit(size);
        if (const TAlign edge = AlignOf(*child); edge == alTop || edge == alBottom)
            usedHeight += size.h;
        else if (edge != alClient)
            usedWidth += size.w;
    }
    const TSize frame = Frame(box);
    const TSize rows = RowsWanted(box, {0, 0, most.w - usedWidth - frame.w, most.h - usedHeight - frame.h});
    // Without rows the margins are not counted, so a box filled by an aligned control gets no
    // empty space around it.
    if (rows.w || rows.h)
        fit({rows.w + frame.w, rows.h + frame.h});
    else
        fit({});
    const int edge = dynamic_cast<TGroupBox*>(&box) ? Margin : client.x;
    for (TControl* child : box.Controls())
        if (child->Visible() && child->Align() == alNone && (child->Given() & gvPlace))
            need = {std::max(need.w, child->Left() + child->Width() + edge),
                std::max(need.h, child->Top() + child->Height() + edge)};
    return need;
}

void LayOut(TWinControl& box)
{
    if (box.AlignDisabled())
        return;
    TBounds free = box.ClientRect();
    // A negative width stands for no earlier layout, and then there is no difference for the
    // anchors to follow.
    const TSize before = box.LaidOutFor({free.w, free.h});
    if (before.w >= 0 && (before.w != free.w || before.h != free.h))
        FollowAnchors(box, free.w - before.w, free.h - before.h);
    for (TControl* child : box.Controls())  // a place without a size
        if (child->Given() & gvPlace && (child->Given() & (gvWidth | gvHeight)) != (gvWidth | gvHeight)
            && AlignOf(*child) == alNone) {
            const TSize size = Natural(*child, {free.w, free.h});
            child->Place({child->Left(), child->Top(), size.w, size.h});
        }

    if (KindOf(box) == Kind::Pages) {
        for (TControl* page : box.Controls())
            page->Place(free);
    } else if (KindOf(box) == Kind::Flow || KindOf(box) == Kind::Tools) {
        int x = free.x, y = free.y, height = 0;
        for (TControl* child : box.Controls())
            if (InFlow(*child)) {
                const TSize size = Natural(*child, {free.w, free.h});
                // The first control of a line stays there even when it is too wide, else an empty
                // line would come before it.
                if (x > free.x && x + size.w > free.x + free.w) {
                    y += height + RowGap;
                    x = free.x;
                    height = 0;
                }
                child->Place({x, y, size.w, size.h});
                x += size.w + (KindOf(box) == Kind::Tools ? 0 : RowGap);
                height = std::max(height, size.h);
            }
    } else {
        for (TControl* child : Aligned(box)) {
            const TRareMembers& rare = std::as_const(*child).Rare();
            const auto [left, top, right, bottom] = rare.AlignWithMargins ? rare.Margins : TMargins{0, 0, 0, 0};
            const auto place = [&](const TBounds& to) {
                child->Place({to.x + left, to.y + top, to.w - left - right, to.h - top - bottom});
            };
            TSize size = Natural(*child, {free.w, free.h});
            size = {size.w + left + right, size.h + top + bottom};
            switch (AlignOf(*child)) {
            case alTop:
                place({free.x, free.y, free.w, size.h});
                free.y += size.h;
                free.h -= size.h;
                break;
            case alBottom:
                free.h -= size.h;
                place({free.x, free.y + free.h, free.w, size.h});
                break;
            case alLeft:
                place({free.x, free.y, size.w, free.h});
                free.x += size.w;
                free.w -= size.w;
                break;
            case alRight:
                free.w -= size.w;
                place({free.x + free.w, free.y, size.w, free.h});
                break;
            // The free space is not reduced here, so several alClient controls get the same
            // bounds.
            default: place(free);
            }
        }
        const TBounds client = box.ClientRect(), inner = Padded(box);
        // The margins come off what the aligned controls left. With a client width of 300, 276 of
        // it within the margins, and a left bar of 80, the rows get 220 - 300 + 276 = 196.
        PlaceRows(box,
            {free.x + inner.x - client.x, free.y + inner.y - client.y, std::max(0, free.w - client.w + inner.w),
                std::max(0, free.h - client.h + inner.h)});
    }
    // This comes last, because the contents of a child are laid out for the size that it was given
    // above.
    for (TControl* child : box.Controls())
        if (TWinControl* inner = child->AsWindow(); inner && !inner->Controls().empty())
            LayOut(*inner);
    if (auto* scrolling = dynamic_cast<TScrollBox*>(&box))
        scrolling->ScrollTo(scrolling->ScrollLeft(), scrolling->ScrollTop());  // what fits now stands at the top
}
