// TWinControl: the controls inside, their tab order, the focus, and the handle that messages go to.
#include "platform/base/property_table.h"
#include "platform/ui/control.h"
#include "platform/ui/form.h"
#include "platform/ui/layout/layout.h"

PUBLISH(TWinControl, TControl, PAIR(TWinControl, TabOrder), FIELD(TWinControl, TabStop), FIELD(TWinControl, OnEnter),
    FIELD(TWinControl, OnExit), FIELD(TWinControl, OnKeyDown), FIELD(TWinControl, OnKeyUp),
    FIELD(TWinControl, OnKeyPress))

void TWinControl::BeforeDestruction()
{
    // Freeing a child changes the children list, so the loop walks a copy, last child first. The
    // references turn null for a control that went away together with an earlier one.
    const std::vector<TRef<TControl>> inside(children.rbegin(), children.rend());
    for (const TRef<TControl>& child : inside)
        if (child)
            child->Free();
}

TWinControl::~TWinControl()
{
    // Whatever is still inside is not freed here, only cut loose, so that it keeps no pointer to a
    // dead parent.
    for (TControl* child : children)
        child->parent = nullptr;
    if (handle)
        DeallocateHWnd(handle);
    if (TForm* form = Form(); form && form != this)
        form->Forget(this);
    if (TWinControl* old = Parent()) {  // usually the last one: then no other has to move up
        // Closes the gap in the siblings' tab orders, which TabList uses as indexes. Of three
        // windows, removing order 2 leaves a count of 2 and nothing to move; removing order 0
        // turns 1 and 2 into 0 and 1.
        if (tabOrder != --old->windows)
            for (TControl* other : old->children)
                if (TWinControl* sibling = other->AsWindow();
                    sibling && sibling != this && sibling->tabOrder > tabOrder)
                    sibling->tabOrder--;
    }
}

bool TWinControl::Contains(const TControl* control) const
{
    // A control contains itself; null is contained nowhere.
    while (control && control != this)
        control = control->Parent();
    return control;
}

bool TWinControl::CanFocus() const
{
    // Each control up to the top must be enabled, visible and shown by its parent. The top one has
    // no parent and is not tested in the loop.
    for (const TControl* c = this; c->Parent(); c = c->Parent())  // a form need not be open yet
        if (!c->Enabled() || !c->Visible() || !c->Parent()->Shows(c))
            return false;
    return Form() && Form()->Enabled();
}

bool TWinControl::Focused() const { return Form() && Form()->ActiveControl() == this; }
bool TWinControl::SetFocus() { return Form() && Form()->FocusControl(this); }

void TWinControl::SetTabOrder(int place)
{
    TWinControl* in = Parent();
    if (!in) {
        tabOrder = short(place);
        return;
    }
    // The orders stay a gapless run from 0 to windows - 1. With A0 B1 C2 D3, moving A to 2 shifts
    // B to 0 and C to 1, and D keeps 3.
    const short to = short(std::clamp(place, 0, in->windows - 1));
    for (TControl* child : in->children)
        if (TWinControl* other = child->AsWindow(); other && other != this) {
            if (other->tabOrder > tabOrder && other->tabOrder <= to)
                other->tabOrder--;
            else if (other->tabOrder < tabOrder && other->tabOrder >= to)
                other->tabOrder++;
        }
    tabOrder = to;
}

std::vector<TWinControl*> TWinControl::TabList() const
{
    // Relies on the orders being distinct and below the window count: each one is an index into
    // this list.
    std::vector<TWinControl*> list(size_t(windows), nullptr);
    for (TControl* child : children)
        if (TWinControl* window = child->AsWindow())
            list[size_t(window->tabOrder)] = window;
    return list;
}

void TWinControl::Restack(TControl& child, bool front)
{
    std::erase(children, &child);
    // The end of the list is the front of the stack.
    children.insert(front ? children.end() : children.begin(), &child);
    Changed(TChange::Children);
}

void TWinControl::EnableAlign()
{
    // Locks nest: only the release of the last one asks for a layout, and a release without a lock
    // does nothing.
    if (alignLocks && --alignLocks == 0)
        AskLayout();
}

void TWinControl::Realign() { LayOut(*this); }

void TWinControl::ScrollBy(int dx, int dy)
{
    // Holds the layout back until all children have moved.
    DisableAlign();
    for (TControl* child : children)
        child->SetBounds(child->Left() + dx, child->Top() + dy, child->Width(), child->Height());
    EnableAlign();
}

void TWinControl::ScaleBy(int multiplier, int divisor)
{
    if (divisor <= 0 || multiplier <= 0)
        return;
    // Rounds to the nearest: 15 scaled by 5/4 is 18.75 and gives 19. The double keeps the product
    // from overflowing an int.
    auto scaled = [&](int value) { return int(std::lround(double(value) * multiplier / divisor)); };
    DisableAlign();
    if (!ParentFont()) {
        TFont larger = Font();
        larger.Height = scaled(larger.Height);
        SetFont(larger);
    }
    for (TControl* child : children) {
        if (TWinControl* window = child->AsWindow())
            window->ScaleBy(multiplier, divisor);
        else
            child->SetBounds(child->Left(), child->Top(), scaled(child->Width()), scaled(child->Height()));
        // A child window has scaled its own size by now but kept its place, so the place is scaled
        // here, once. The outermost control stays where it is.
        child->SetBounds(scaled(child->Left()), scaled(child->Top()), child->Width(), child->Height());
    }
    SetBounds(Left(), Top(), scaled(Width()), scaled(Height()));
    EnableAlign();
}

THandle TWinControl::Handle()
{
    // Made at the first call. The form's handle is made before it, to serve as leader; the form
    // itself has none.
    if (!handle) {
        TForm* form = Form();
        const THandle leader = form && form != this ? form->Handle() : 0;
        handle = AllocateHWnd([this](TMessage& message) { Event([&] { WndProc(message); }); },
            form ? form->session : CurrentSession(), leader);
    }
    return handle;
}

void TWinControl::WndProc(TMessage& message)
{
    // LParam carries the address of a QString, not of a character buffer, so sender and receiver
    // must share one process.
    if (message.Msg == WM_SETTEXT)
        SetTextFromOutside(*reinterpret_cast<const QString*>(message.LParam));
    else if (message.Msg == WM_GETTEXT)
        *reinterpret_cast<QString*>(message.LParam) = Text();
}

void TWinControl::Declare(const TDef& def)
{
    TControl::Declare(def);
    TabStop = TabStop || IsField();
    DocumentDay = def.documentDay;
}
