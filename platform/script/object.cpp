/*
 * Calls an object's members by name and reads or writes the items of arrays and objects. Invoke
 * finds the key in the table from Members() and calls Get or Put, whose Function checks the
 * argument count first. ItemOf and PutItem go either to an array place or back to Invoke with the
 * empty key, so calls can nest.
 */
#include "platform/script/object.h"
#include <QVarLengthArray>

using namespace script;

// The base's entries go in first, so that a member of the same name here replaces them. The
// default member is a second copy under the empty key; where none is named, the base's copy stays.
TScriptMembers::TScriptMembers(const char* typeName, std::initializer_list<TScriptMember> members,
    const char* defaultMember, const TScriptMembers* base)
    : TypeName(typeName), byKey(base ? base->byKey : QHash<QString, TScriptMember>())
{
    for (const TScriptMember& member : members)
        byKey.insert(Key(QString(member.Name)), member);
    if (defaultMember)
        byKey.insert({}, byKey.value(Key(QString(defaultMember))));
}

const TScriptMember* TScriptMembers::Find(const QString& key) const
{
    const auto found = byKey.constFind(key);
    return found == byKey.constEnd() ? nullptr : &*found;
}

QString TScriptObject::TypeName() const { return Members().TypeName; }

bool TScriptObject::Has(const QString& key) const { return Members().Find(key); }

// Arguments that a member does not take belong to what it answers: Query.Fields(0).
TScriptValue TScriptObject::Invoke(const QString& key, TScriptAccess access, TScriptArgs args)
{
    const TScriptMember* member = Members().Find(key);
    if (!member)
        Raise(NoSuchMember, key);
    const bool plain = member->Get && member->Get.most == 0;
    if (access == saGet)
        return plain && args.Count() ? ItemOf(member->Get.call(*this, {}), args) : member->Get(*this, args, key);
    // The Put of an indexed getter takes all the arguments, that of a plain one just the value.
    // Otherwise the value goes on to what the getter answers: if Fields is plain, Fields(0) = 5
    // hands 0 and 5 to the default member of its object.
    if (!plain || (member->Put && args.Count() == 1))
        return member->Put(*this, args, key);
    TScriptValue inner = member->Get.call(*this, {});
    if (!inner.IsObject() || (access == saSet && args.Count() == 1))
        Raise(WrongArguments, key);
    PutItem(inner, access, args);
    return {};
}

std::vector<TScriptValue> TScriptObject::Enumerate() { Raise(NotACollection); }

TScriptValue TScriptObject::Call(const QString& name, std::vector<TScriptValue> args, TScriptAccess access)
{
    const TScriptValue held(this);
    return Invoke(Key(name), access, TScriptArgList(args));
}

namespace script {
TScriptValue Function::operator()(TScriptObject& self, TScriptArgs args, const QString& name) const
{
    // An empty Function, such as the Put of an indexed getter that has no setter, fails here like
    // a wrong count.
    if (!call || args.Count() < least || args.Count() > most)
        Raise(WrongArguments, name);
    return call(self, args);
}

// The indexes become numbers first: that may run a script, which may change the array.
size_t PlaceIn(const TScriptValue& array, TScriptArgs indexes)
{
    QVarLengthArray<int, 4> numbers;
    for (int i = 0; i < indexes.Count(); i++)
        numbers.push_back(indexes[i].ToInt());
    return array.ToArray().PlaceOf({numbers.data(), size_t(numbers.size())});
}

TScriptValue ItemOf(const TScriptValue& value, TScriptArgs args)
{
    if (!args.Count())
        return value;
    if (value.IsObject()) {
        CheckStack();
        // value may be a variable that the called member changes; the copy keeps the object alive
        // until the call returns.
        const TScriptValue held = value;
        return held.ToObject().Invoke({}, saGet, args);
    }
    const size_t place = PlaceIn(value, args);
    return value.ToArray().Items[place];
}

void PutItem(TScriptValue& value, TScriptAccess access, TScriptArgs args)
{
    if (value.IsObject()) {
        CheckStack();
        const TScriptValue held = value;
        held.ToObject().Invoke({}, access, args);
        return;
    }
    // Plain may run a script, so the value is taken before the place is worked out: a change to
    // the array in between would make the place stale. For a(2, 3) = 7 the arguments are 2, 3 and
    // 7.
    TScriptValue item = Assignable(args.Last(), access);
    const size_t place = PlaceIn(value, args.WithoutLast());
    value.ArrayToChange().Items[place] = std::move(item);
}

TScriptValue Assignable(const TScriptValue& value, TScriptAccess access)
{
    if (access == saSet && !value.IsObject())
        Raise(ObjectRequired);
    return access == saSet ? value : value.Plain();
}
}
