// For .cpp files: PUBLISH(TEdit, TWinControl, PROP(TEdit, "MaxLength", c.MaxLength(), c.SetMaxLength(v.toInt())),
// FIELD(TEdit, Tag))
#pragma once
#include "platform/base/component.h"
#include "platform/base/string_list.h"
#include "platform/base/value_types.h"
#include <QDateTime>
#include <QVariant>

// Matches the bare type only, not a const or a reference to it, so callers strip those first.
template <class T> constexpr bool IsSet = false;
template <class E> constexpr bool IsSet<TSetOf<E>> = true;
template <class T> constexpr bool IsEvent = false;
template <class... A> constexpr bool IsEvent<TEvent<A...>> = true;

// The order of the tests matters: bool is also an integral type and would become pkInteger if it
// were asked later. What fits nowhere, such as a component pointer, is pkObject.
template <class T> constexpr TPropKind PropKindOf()
{
    if constexpr (std::is_same_v<T, bool>)
        return pkBoolean;
    else if constexpr (std::is_enum_v<T>)
        return pkEnumeration;
    else if constexpr (std::is_integral_v<T>)
        return pkInteger;
    else if constexpr (std::is_floating_point_v<T>)
        return pkFloat;
    else if constexpr (std::is_base_of_v<QString, T> || std::is_same_v<T, QChar>)
        return pkText;
    else if constexpr (std::is_same_v<T, QDateTime> || std::is_same_v<T, QDate> || std::is_same_v<T, QTime>)
        return pkDate;
    else if constexpr (IsSet<T>)
        return pkSet;
    else if constexpr (IsEvent<T>)
        return pkEvent;
    else
        return pkObject;
}
// Narrows the many C++ types to a few in the variant, so that a reader needs to know only the
// kind: a set becomes its bits, a pointer to a derived component a TComponent*.
template <class T> QVariant PropRead(const T& value)
{
    if constexpr (std::is_enum_v<T>)
        return int(value);
    else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>)
        return qlonglong(value);
    else if constexpr (std::is_base_of_v<QString, T>)
        return QVariant(QString(value));
    else if constexpr (IsSet<T>)
        return qulonglong(value.Bits());
    else if constexpr (std::is_convertible_v<T, TComponent*>)
        return QVariant::fromValue(static_cast<TComponent*>(value));
    else
        return QVariant::fromValue(value);
}
// The way back from PropRead. A variant that cannot be converted gives a default value here, 0 for
// an int, without an error.
template <class T> T PropValue(const QVariant& value)
{
    if constexpr (std::is_enum_v<T>)
        return T(value.toInt());
    else if constexpr (IsSet<T>)
        return T::FromBits(value.toULongLong());
    else
        return value.value<T>();
}

// The lambda inside decltype is never run; it only finds the type of the expression on a const
// object. The casts are unchecked, so a row may be used only with objects of its Class.
#define PROP_ROW(Class, name, expression, ...) \
    { \
        name, PropKindOf<std::remove_cvref_t<decltype([](const Class& c) -> decltype(auto) { \
            return expression; \
        }(std::declval<const Class&>()))>>(), \
            [](const TComponent& c_) { \
                auto& c = static_cast<const Class&>(c_); \
                return PropRead(expression); \
            }, \
            __VA_ARGS__ \
    }
// The null setter marks the property as read-only.
#define READ_PROP(Class, name, expression) PROP_ROW(Class, name, expression, nullptr)
#define PROP(Class, name, expression, statement) \
    PROP_ROW(Class, name, expression, [](TComponent& c_, const QVariant& v) { \
        auto& c = static_cast<Class&>(c_); \
        statement; \
    })
// A public member, and a pair X() / SetX(value).
#define FIELD(Class, Member) \
    PROP(Class, #Member, c.Member, c.Member = PropValue<std::remove_cvref_t<decltype(c.Member)>>(v))
// The value is converted to the type that the getter returns, so SetX must accept that type.
#define PAIR(Class, Name) \
    PROP(Class, #Name, c.Name(), c.Set##Name(PropValue<std::remove_cvref_t<decltype(c.Name())>>(v)))

// The tables are built at the first call and shared by all objects of the class. The link to the
// base table is what makes inherited properties findable. At least one row is needed, as an array
// cannot be empty.
#define PUBLISH(Class, Base, ...) \
    const TPropTable& Class::PropTable() const \
    { \
        static const TPropInfo properties[] = {__VA_ARGS__}; \
        static const TPropTable table{&Base::PropTable(), properties, int(std::size(properties))}; \
        return table; \
    }
