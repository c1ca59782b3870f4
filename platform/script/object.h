// How the program shows an object to scripts: a table of its members by name.
//
//     const TScriptMembers& TBasket::Members() const
//     {
//         static const TScriptMembers members("Basket", {
//             {"Count", [](TBasket& b) { return b.count; }},
//             {"Name", [](TBasket& b) { return b.name; }, [](TBasket& b, QString name) { b.name = name; }},
//             {"Add", [](TBasket& b, QString stock, std::optional<double> quantity) { ... }},
//         }, "Count");
//         return members;
//     }
//
// The parameters of a function say what it takes: bool, a whole or floating number, an enumeration, QString, QDateTime,
// QVariant or TScriptValue, converted as the language does; TScriptValue& to write to the caller's variable; a
// reference to a kind of TScriptObject; std::optional for what may be left out; TScriptArgs for all the rest. It
// answers any of those values, a QStringList, or a new object. A setter takes the indexes of its getter, then the
// value.
#pragma once
#include "platform/script/value.h"
#include <QHash>
#include <optional>

enum TScriptAccess { saGet, saLet, saSet };  // saGet also calls; the others bring the value as their last argument

class TScriptMembers;

class TScriptObject : public TScriptShared {  // always made with new, and given to a TScriptValue at once
public:
    virtual const TScriptMembers& Members() const = 0;
    virtual QString TypeName() const;
    // The key is a name in small letters; the empty one means the default member. An object whose members are known
    // only at run time overrides these two.
    virtual bool Has(const QString& key) const;
    virtual TScriptValue Invoke(const QString& key, TScriptAccess access, TScriptArgs args);
    virtual std::vector<TScriptValue> Enumerate();         // for For Each; raises where it is no collection
    virtual const void* Identity() const { return this; }  // for Is: two wrappers of one thing are the same

    TScriptValue Call(const QString& name, std::vector<TScriptValue> args = {}, TScriptAccess access = saGet);
};

namespace script {
// value(args): an item of an array, or the default member of an object. Without arguments, the value itself.
TScriptValue ItemOf(const TScriptValue& value, TScriptArgs args);
void PutItem(TScriptValue& value, TScriptAccess access, TScriptArgs args);
size_t PlaceIn(const TScriptValue& array, TScriptArgs indexes);
TScriptValue Assignable(const TScriptValue& value, TScriptAccess access);  // what a variable takes of it

template <class T> constexpr bool IsOptional = false;
template <class T> constexpr bool IsOptional<std::optional<T>> = true;

template <class Parameter> decltype(auto) Argument(TScriptArgs args, int i)
{
    using T = std::remove_cvref_t<Parameter>;
    if constexpr (std::is_same_v<T, TScriptArgs>)
        return args.From(i);
    else if constexpr (IsOptional<T>)
        return args.Has(i) ? T(Argument<typename T::value_type>(args, i)) : T();
    else {
        if (!args.Has(i))
            Raise(ArgumentNotOptional);
        if constexpr (std::is_same_v<Parameter, TScriptValue&>)
            return args[i];
        else if constexpr (std::is_same_v<T, TScriptValue>)
            return TScriptValue(args[i]);
        else if constexpr (std::is_base_of_v<TScriptObject, T>) {
            T* object = dynamic_cast<T*>(&args[i].ToObject());
            if (!object)
                Raise(TypeMismatch);
            return *object;
        } else if constexpr (std::is_same_v<T, bool>)
            return args[i].ToBool();
        else if constexpr (std::is_floating_point_v<T>)
            return T(args[i].ToDouble());
        else if constexpr (std::is_enum_v<T>)
            return T(args[i].ToInt());
        else if constexpr (std::is_integral_v<T>) {
            const int number = args[i].ToInt();
            if (!std::in_range<T>(number))
                Raise(Overflow);
            return T(number);
        } else if constexpr (std::is_same_v<T, QDateTime>)
            return args[i].ToDateTime();
        else if constexpr (std::is_same_v<T, QVariant>)
            return args[i].ToVariant();
        else
            return T(args[i].ToText());
    }
}

template <class T> TScriptValue Result(T&& value)
{
    using Plain = std::remove_cvref_t<T>;
    if constexpr (std::is_same_v<Plain, QVariant>)
        return TScriptValue::From(value);
    else if constexpr (std::is_same_v<Plain, QStringList>)
        return std::vector<TScriptValue>(value.begin(), value.end());
    else if constexpr (std::is_base_of_v<QString, Plain>)
        return QString(value);
    else if constexpr (std::is_same_v<Plain, QChar>)
        return value.isNull() ? QString() : QString(value);
    else if constexpr (std::is_enum_v<Plain>)
        return int(value);
    else if constexpr (std::is_integral_v<Plain> && !std::is_same_v<Plain, bool>)
        return std::in_range<int>(value) ? TScriptValue(int(value)) : TScriptValue(double(value));
    else if constexpr (std::is_floating_point_v<Plain>)
        return double(value);
    else
        return TScriptValue(std::forward<T>(value));
}

// A lambda without captures, callable by a script. Its first parameter is its object, if it is one.
struct Function {
    Function() = default;
    template <class Lambda> Function(Lambda) { Bind<Lambda>(&Lambda::operator()); }
    explicit operator bool() const { return call; }
    TScriptValue operator()(TScriptObject& self, TScriptArgs args, const QString& name) const;

    TScriptValue (*call)(TScriptObject& self, TScriptArgs args) = nullptr;
    int least = 0, most = 0;
private:
    template <class... A> struct List {};
    template <class Lambda, class R> void Bind(R (Lambda::*)() const) { Take<Lambda, R>(List<>(), List<>()); }
    template <class Lambda, class R, class First, class... A> void Bind(R (Lambda::*)(First, A...) const)
    {
        if constexpr (std::is_base_of_v<TScriptObject, std::remove_cvref_t<First>>)
            Take<Lambda, R>(List<First>(), List<A...>());
        else
            Take<Lambda, R>(List<>(), List<First, A...>());
    }
    template <class Lambda, class R, class... Self, class... A> void Take(List<Self...>, List<A...>)
    {
        constexpr bool open = (std::is_same_v<A, TScriptArgs> || ...);
        least = (0 + ... + (!IsOptional<std::remove_cvref_t<A>> && !std::is_same_v<A, TScriptArgs>));
        most = open ? INT32_MAX : int(sizeof...(A));
        call = []([[maybe_unused]] TScriptObject& self, [[maybe_unused]] TScriptArgs args) {
            return [&]<int... I>(std::integer_sequence<int, I...>) {
                if constexpr (std::is_void_v<R>) {
                    Lambda()(static_cast<Self>(self)..., Argument<A>(args, I)...);
                    return TScriptValue();
                } else
                    return Result(Lambda()(static_cast<Self>(self)..., Argument<A>(args, I)...));
            }(std::make_integer_sequence<int, sizeof...(A)>());
        };
    }
};
}

struct TScriptMember {
    const char* Name;
    script::Function Get, Put{};  // Get is a method or a getter
};

class TScriptMembers {
public:
    // The members of the base serve too, unless one here has their name.
    TScriptMembers(const char* typeName, std::initializer_list<TScriptMember> members,
        const char* defaultMember = nullptr, const TScriptMembers* base = nullptr);
    const TScriptMember* Find(const QString& key) const;
    const char* const TypeName;
private:
    QHash<QString, TScriptMember> byKey;
};

// Rows of such a table. The object is called o: SCRIPT_FIELD(TBasket, "Name", o.name).
#define SCRIPT_GET(Class, name, expression) \
    { \
        name, []([[maybe_unused]] Class& o) { return expression; } \
    }
#define SCRIPT_FIELD(Class, name, place) \
    { \
        name, [](Class& o) { return place; }, \
            [](Class& o, std::remove_cvref_t<decltype(place)> value) { place = value; } \
    }
