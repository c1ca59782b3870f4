// Components as scripts see them. One class wraps them all; the table of members goes by the component's class.
#pragma once
#include "platform/base/component.h"
#include "platform/script/object.h"

TScriptValue GetKorvanCOMLayer(TComponent* component);  // Nothing for null
TScriptValue WrapComponents(const std::vector<TComponent*>& components);
bool HoldsPassword(const TComponent& component);  // its text reads as empty

class KorTComponent : public TScriptObject {
public:
    KorTComponent(TComponent& component, const TScriptMembers& table) : wrapped(&component), members(table) {}
    const TScriptMembers& Members() const override { return members; }
    const void* Identity() const override { return wrapped ? static_cast<const void*>(wrapped.get()) : this; }
    TComponent& Component() const;  // a freed one is an error of the script
    template <class T> T& As() const
    {
        T* fitting = dynamic_cast<T*>(&Component());
        return fitting ? *fitting : throw std::runtime_error("Invalid class typecast");
    }
private:
    const TRef<TComponent> wrapped;
    const TScriptMembers& members;
};

// The tables. Each has the members of those that its class derives from.
const TScriptMembers& ComponentMembers();
const TScriptMembers& ControlMembers();
const TScriptMembers& WinControlMembers();
const TScriptMembers* StandardControlMembers(TComponent& component);  // null: it is none of those
const TScriptMembers* TreeMembers(TComponent& component);
const TScriptMembers* GridMembers(TComponent& component);
const TScriptMembers* ReportBookMembers(TComponent& component);

int ListIndex(int index, int count);  // raises outside the list
void CheckEnumeration(const TComponent& component, const QByteArray& property, int value);
void RecalculateWrittenBooks();  // those that a script of this thread has written into; for when it returns

// What only scripts set is kept in a part of the component, made when it is first needed.
template <class Part, class Owner> Part& ScriptsPartOf(Owner& owner)
{
    for (int i = 0; i < owner.ComponentCount(); i++)
        if (auto* part = dynamic_cast<Part*>(owner.Components(i)))
            return *part;
    return *new Part(owner);
}

// Rows of a table: a pair X() and SetX(value), a public member, a call without arguments, a fixed answer.
#define WRAPPED_PAIR(Class, Name) \
    { \
        #Name, [](KorTComponent& o) { return o.As<Class>().Name(); }, \
            [](KorTComponent& o, std::remove_cvref_t<decltype(std::declval<Class&>().Name())> value) { \
                o.As<Class>().Set##Name(value); \
            } \
    }
#define WRAPPED_FIELD(Class, Name) SCRIPT_FIELD(KorTComponent, #Name, o.As<Class>().Name)
#define WRAPPED_CALL(Class, Name) SCRIPT_GET(KorTComponent, #Name, o.As<Class>().Name())
#define WRAPPED_FIXED(name, value) \
    { \
        name, [] { return value; }, [](TScriptValue) {} \
    }
