// What every component, control and windowed control has, and the choice of the table.
#include "module/ui/scripting/graph_objects.h"
#include "module/ui/scripting/handles.h"
#include "module/ui/scripting/query_objects.h"
#include "module/ui/scripting/string_objects.h"
#include "module/ui/scripting/wrappers/wrappers.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/drawing/canvas.h"

// The way from a wrapper to its component. A script may keep the wrapper longer than the component
// lives, so each use has to ask again and must not store the reference.
TComponent& KorTComponent::Component() const
{
    if (!wrapped)
        RaiseGone();
    return *wrapped.get();
}

// Returns the index unchanged so that the check can stand inside a subscript. With a count of 3 it
// accepts 0 to 2, and with an empty list nothing.
int ListIndex(int index, int count)
{
    if (index < 0 || index >= count)
        throw std::out_of_range("List index out of bounds (" + std::to_string(index) + ')');
    return index;
}

// A text control counts as a password field as long as it has a masking character. Both the
// reading of texts and the setting of PasswordChar depend on this answer.
bool HoldsPassword(const TComponent& component)
{
    const auto* edit = dynamic_cast<const TTextControl*>(&component);
    return edit && !edit->PasswordChar().isNull();
}

namespace {
// A fixed list, wrapped when it is made: components created later don't appear in it, and the
// entry of one destroyed since stays and raises an error when its component is used.
class KorComponentList : public TScriptObject {
public:
    explicit KorComponentList(const std::vector<TComponent*>& components)
    {
        for (TComponent* component : components)
            items.push_back(GetKorvanCOMLayer(component));
    }
    const TScriptMembers& Members() const override
    {
        using T = KorComponentList;
        static const TScriptMembers members("IKorComponentList",
            {SCRIPT_GET(T, "Count", o.items.size()),
                {"Items", [](T& o, int i) { return o.items[size_t(ListIndex(i, int(o.items.size())))]; }}},
            "Items");
        return members;
    }
    std::vector<TScriptValue> Enumerate() override { return items; }
private:
    std::vector<TScriptValue> items;
};

// Keeps no font of its own: each read fetches the control's present font, and each change goes
// back as a whole font through SetFont.
class TControlFont : public TKorFont {
public:
    explicit TControlFont(TControl& of) : control(&of) {}
    TFont Font() const override { return Control().Font(); }
    void SetFont(const TFont& font) override { Control().SetFont(font); }
private:
    TControl& Control() const
    {
        if (!control)
            RaiseGone();
        return *control.get();
    }
    const TRef<TControl> control;
};

// Turns an object of another class into a type mismatch for the script. The result refers to the
// object behind the value, so the value must be kept while it is used.
template <class T> T& ObjectAs(const TScriptValue& value)
{
    T* object = dynamic_cast<T*>(&value.ToObject());
    return object ? *object : throw script::MakeError(script::TypeMismatch);
}

// Compares exact types without regard to inheritance: a variant with a TControl* does not hold a
// TComponent*.
template <class T> bool Holds(const QVariant& value) { return value.metaType() == QMetaType::fromType<T>(); }

// Reads a property by name, in an order that matters: names answered by other wrappers first, then
// objects that have a script form, then plain values. A component reference that is empty becomes
// Null.
TScriptValue PropertyValue(TComponent& component, const QByteArray& name)
{
    // A table from TreeMembers marks the component as a tree, whose "Items" are then answered by
    // the member of its wrapper rather than by the property.
    if (TreeMembers(component) && qstricmp(name, "Items") == 0)
        return GetKorvanCOMLayer(&component).ToObject().Call("Items");
    if (auto* box = dynamic_cast<TPaintBox*>(&component); box && qstricmp(name, "Canvas") == 0)
        return WrapCanvas(*box);
    const QVariant value = component.Prop(name);
    const TPropKind kind = component.FindProp(name)->kind;
    if (Holds<TComponent*>(value))
        return value.value<TComponent*>() ? GetKorvanCOMLayer(value.value<TComponent*>()) : TScriptValue::Null();
    if (Holds<TStrings*>(value))
        return new TKorStrings(component, *value.value<TStrings*>());
    if (Holds<TFont>(value))
        return new TControlFont(dynamic_cast<TControl&>(component));
    // Must follow the tests above, since this turns every object and event that has no script form
    // into Null.
    if (kind == pkObject || kind == pkEvent)
        return TScriptValue::Null();
    // Every text property of a password field reads as empty, not just the one with the password.
    return kind == pkText && HoldsPassword(component) ? "" : TScriptValue::From(value);
}

// Menus and the program's own marks find things by their Tag: a script may use only one that is free.
void SetTag(TComponent& component, int tag)
{
    // A Tag that doesn't fit an int is shown to scripts as 0 and can't be replaced, so a script
    // never destroys a value that it couldn't see.
    if (dynamic_cast<TMenuItem*>(&component) || !std::in_range<int>(component.Tag))
        script::Raise(script::PermissionDenied, "Tag");
    component.Tag = tag;
}

// Writes a property by name. The type of its present value and its declared kind decide how the
// script's value is converted; the special names come first, so the general path can't get round
// their refusals.
void SetPropertyValue(TComponent& component, const QByteArray& name, const TScriptValue& given)
{
    const QVariant old = component.Prop(name);
    const TPropKind kind = component.FindProp(name)->kind;
    if (qstricmp(name, "Tag") == 0)
        return SetTag(component, given.ToInt());
    // If the masking character could be cleared here, HoldsPassword() would turn false and the
    // next read would give the text.
    if (qstricmp(name, "PasswordChar") == 0 && HoldsPassword(component))
        script::Raise(script::PermissionDenied, name);
    if (Holds<TComponent*>(old)) {
        // Null and an object value that holds Nothing both clear the reference.
        const bool none = given.IsNull() || (given.IsObject() && !given.RawObject());
        const auto* query = none ? nullptr : dynamic_cast<TScriptQuery*>(&given.ToObject());
        // A query's wrapper is not a KorTComponent, so it is tried first; any other object must be
        // one or the assignment is a type mismatch.
        TComponent* other = none ? nullptr : query ? &query->Query() : &ObjectAs<KorTComponent>(given).Component();
        return component.SetProp(name, QVariant::fromValue(other));
    }
    // List() raises an error here if the given list was lent by a component that is gone, before
    // the property is touched.
    if (Holds<TStrings*>(old))
        return component.SetProp(name, QVariant::fromValue(&ObjectAs<TKorStrings>(given).List()));
    if (Holds<TFont>(old))
        return component.SetProp(name, QVariant::fromValue(ObjectAs<TKorFont>(given).Font()));
    if (kind == pkObject || kind == pkEvent)
        script::Raise(script::IllegalAssignment, name);
    // Converting may run a script, which may free the component.
    const TRef<TComponent> alive(&component);
    // Kinds not named in this chain, enumerations among them, are converted to int.
    const QVariant value = kind == pkText ? QVariant(given.ToText())
        : kind == pkBoolean               ? QVariant(given.ToBool())
        : kind == pkFloat                 ? QVariant(given.ToDouble())
        : kind == pkDate                  ? QVariant(given.ToDateTime())
                                          : QVariant(given.ToInt());
    if (!alive)
        RaiseGone();
    // An int from a script may be no value of the enumeration, so it is checked after the
    // conversion and before the property is set.
    if (kind == pkEnumeration)
        CheckEnumeration(component, name, value.toInt());
    component.SetProp(name, value);
}

void InvokeNotifyEvent(TComponent& component, const QByteArray& name)
{
    // Only events of the plain notify type can be started by name; one with other parameters is a
    // type mismatch, as there would be nothing to pass for them.
    if (!Holds<TNotifyEvent>(component.Prop(name)))
        script::Raise(script::TypeMismatch, name);
    component.Event([&] { component.InvokeEvent(name); });
}

// Looks only at what the owner holds directly, not at what those components own in turn.
// Descendants of the class are found too, and no match gives an empty list.
TScriptValue ComponentsOfClass(const TComponent& owner, const QByteArray& className)
{
    std::vector<TComponent*> found;
    for (int i = 0; i < owner.ComponentCount(); i++)
        if (owner.Components(i)->InheritsFrom(className))
            found.push_back(owner.Components(i));
    return WrapComponents(found);
}

TScriptValue OwnedComponent(const TComponent& owner, int index)
{
    TComponent* owned = owner.Components(ListIndex(index, owner.ComponentCount()));
    if (dynamic_cast<TXQuery*>(owned))  // its wrapper has none of a component's members
        throw std::runtime_error("Interface not supported");
    return GetKorvanCOMLayer(owned);
}

// Only controls and menu items are asked for a parent; any other component answers False, even
// when it has an owner.
bool HasParent(TComponent& component)
{
    const auto* control = dynamic_cast<TControl*>(&component);
    const auto* item = dynamic_cast<TMenuItem*>(&component);
    return (control && control->Parent()) || (item && item->Parent());
}
}

// The table is built once, at the first call, and its functions are given the wrapper at each use,
// so they must not hold on to a particular control. The last argument ties it to the component
// table, which is built along the way. Perform passes its message number through PlainMessage()
// before the control receives it.
const TScriptMembers& ControlMembers()
{
    using T = KorTComponent;
    using C = TControl;
    static const TScriptMembers members("IKorTControl",
        {{"Left", [](T& o) { return o.As<C>().Left(); }, [](T& o, int16_t x) { o.As<C>().SetLeft(x); }},
            {"Top", [](T& o) { return o.As<C>().Top(); }, [](T& o, int16_t y) { o.As<C>().SetTop(y); }},
            {"Width", [](T& o) { return o.As<C>().Width(); }, [](T& o, int16_t w) { o.As<C>().SetWidth(w); }},
            {"Height", [](T& o) { return o.As<C>().Height(); }, [](T& o, int16_t h) { o.As<C>().SetHeight(h); }},
            WRAPPED_PAIR(C, ShowHint), WRAPPED_PAIR(C, Visible), WRAPPED_PAIR(C, Hint), WRAPPED_CALL(C, BringToFront),
            WRAPPED_CALL(C, SendToBack), WRAPPED_CALL(C, Show), WRAPPED_CALL(C, Hide), WRAPPED_CALL(C, Invalidate),
            WRAPPED_CALL(C, Refresh), WRAPPED_CALL(C, Repaint), WRAPPED_CALL(C, Update), WRAPPED_CALL(C, ClientHeight),
            WRAPPED_CALL(C, ClientWidth), SCRIPT_GET(T, "ClientRect", new TKorRect(o.As<C>().ClientRect())),
            SCRIPT_GET(T, "IsRightToLeft", false),
            // no script runs while the mouse drags
            SCRIPT_GET(T, "Dragging", false), {"EndDrag", [](bool) {}},
            {"Perform",
                [](T& o, int message, int w, int l) { return o.As<C>().Perform(PlainMessage(message), w, l); }}},
        nullptr, &ComponentMembers());
    return members;
}

// The table at the root of the chain, with no further table behind it. A component without an
// owner answers Nothing for "Owner", since GetKorvanCOMLayer accepts null. The setter of "Tag"
// shares SetTag() with "PropertyValue", so both ways keep the same rule.
const TScriptMembers& ComponentMembers()
{
    using T = KorTComponent;
    using C = TComponent;
    static const TScriptMembers members("IKorTComponent",
        {SCRIPT_GET(T, "ObjClassName", o.Component().ClassName()), WRAPPED_CALL(C, Name),
            SCRIPT_GET(T, "GetObject", HandleForScript(o.Component())), WRAPPED_CALL(C, ComponentCount),
            WRAPPED_CALL(C, ComponentIndex), SCRIPT_GET(T, "HasParent", HasParent(o.Component())),
            SCRIPT_GET(T, "Owner", GetKorvanCOMLayer(o.Component().Owner())),
            {"Components", [](T& o, int i) { return OwnedComponent(o.Component(), i); }},
            {"ComponentList", [](T& o, QString name) { return ComponentsOfClass(o.Component(), name.toUtf8()); }},
            {"Tag", [](T& o) { return std::in_range<int>(o.Component().Tag) ? o.Component().Tag : 0; },
                [](T& o, int tag) { SetTag(o.Component(), tag); }},
            {"InvokeEvent", [](T& o, QString name) { InvokeNotifyEvent(o.Component(), name.toUtf8()); }},
            {"PropertyValue", [](T& o, QString name) { return PropertyValue(o.Component(), name.toUtf8()); },
                [](T& o, QString name, TScriptValue value) {
                    SetPropertyValue(o.Component(), name.toUtf8(), value);
                }}});
    return members;
}

// Adds the members that need a window and ends in the table for controls, which in turn leads to
// that for components.
const TScriptMembers& WinControlMembers()
{
    using T = KorTComponent;
    using C = TWinControl;
    static const TScriptMembers members("IKorTWinControl",
        {WRAPPED_FIELD(C, TabStop), WRAPPED_PAIR(C, TabOrder), WRAPPED_CALL(C, CanFocus), WRAPPED_CALL(C, Focused),
            WRAPPED_CALL(C, SetFocus), WRAPPED_CALL(C, DisableAlign), WRAPPED_CALL(C, EnableAlign),
            WRAPPED_CALL(C, Realign), WRAPPED_CALL(C, Handle), WRAPPED_CALL(C, Showing), WRAPPED_CALL(C, ControlCount),
            {"UpdateControlState", [] {}},  // a control's state is never behind
            {"Controls",
                [](T& o, int i) {
                    // The check has to come before the cast: -1 as a size_t would be a huge index.
                    return GetKorvanCOMLayer(o.As<C>().Controls()[size_t(ListIndex(i, o.As<C>().ControlCount()))]);
                }},
            {"ScrollBy", [](T& o, int16_t dx, int16_t dy) { o.As<C>().ScrollBy(dx, dy); }},
            {"ScaleBy",
                [](T& o, int16_t multiplier, int16_t divisor) {
                    // The two numbers form a fraction, so a divisor of 0 must not get through; 3
                    // and 2 stand for one and a half times the size.
                    if (multiplier < 1 || divisor < 1)
                        script::Raise(script::InvalidCall, "ScaleBy");
                    o.As<C>().ScaleBy(multiplier, divisor);
                }}},
        nullptr, &ControlMembers());
    return members;
}

TScriptValue WrapComponents(const std::vector<TComponent*>& components) { return new KorComponentList(components); }

// Chooses the wrapper from the component's actual class, from the most particular case to the most
// general. Each call makes a new wrapper, so two of them may stand for one component, and anything
// to be remembered must be kept elsewhere than in the wrapper.
TScriptValue GetKorvanCOMLayer(TComponent* component)
{
    if (!component)
        return TScriptValue::Nothing();
    // A query is a component too and would otherwise end up below with the plain component table,
    // without the members of a query.
    if (auto* query = dynamic_cast<TXQuery*>(component))
        return new TKorComQuery(*query);
    // Each function returns null for a component that isn't its concern. The first table found
    // wins, so a new function's place in this list matters if it accepts components that another
    // one also accepts.
    for (const auto special : {ReportBookMembers, GridMembers, TreeMembers, StandardControlMembers})
        if (const TScriptMembers* table = special(*component))
            return new KorTComponent(*component, *table);
    // The windowed case is tested first because a TWinControl is also a TControl and would lose
    // its own members if the order were reversed.
    return new KorTComponent(*component,
        dynamic_cast<TWinControl*>(component)    ? WinControlMembers()
            : dynamic_cast<TControl*>(component) ? ControlMembers()
                                                 : ComponentMembers());
}
