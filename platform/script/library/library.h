// The functions, constants and classes that the language brings along.
#pragma once
#include "platform/script/object.h"

namespace script {
const TScriptMember* Builtin(const QString& key);  // its object is the Machine; null: there is none of that name
const TScriptValue* BuiltinConstant(const QString& key);
TScriptValue NewRegExp();
TScriptValue NewDictionary();

// Each subject adds its table to that of the one before.
TScriptMembers NumberFunctions();
TScriptMembers TextFunctions(const TScriptMembers& before);
TScriptMembers DateFunctions(const TScriptMembers& before);

inline TScriptValue Integer(int value) { return TScriptValue::Whole(vbInteger, value); }
inline int AtLeast(int least, int argument)
{
    if (argument < least)
        Raise(InvalidCall);
    return argument;
}
inline int Within(int least, int most, int argument) { return AtLeast(least, argument > most ? least - 1 : argument); }

// Most functions answer Null for Null.
template <class F> TScriptValue UnlessNull(const TScriptValue& argument, const F& function)
{
    const TScriptValue plain = argument.Plain();
    return plain.IsNull() ? plain : Result(function(plain));
}
Qt::CaseSensitivity Sensitivity(std::optional<int> compare);
}
