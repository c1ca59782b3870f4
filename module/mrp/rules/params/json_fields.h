// Options of planning as JSON, for screens that remember them and for runs that start elsewhere. Beside its struct
// stands
//
//     template <class F> void JsonFields(TOptions& options, F&& field) { field("startDate", options.StartDate); ... }
//
// and beside an enumeration "JsonNames", with the names of its values from 0 on.
#pragma once
#include "platform/system/json.h"
#include <QDate>
#include <QJsonArray>
#include <QJsonObject>
#include <QStringList>

namespace json_fields {

inline const QDate NoDay(1899, 12, 30);  // what an empty date is for other programs

template <class T> TJson Written(const T& value);

template <class T> TJsonObject WrittenFields(T options)
{
    TJsonObject object;
    JsonFields(options, [&](const char* name, const auto& value) { object.Add(name, Written(value)); });
    return object;
}

template <class T> TJson Written(const T& value)
{
    if constexpr (std::is_same_v<T, QDate>)
        return IsoDateText((value.isValid() ? value : NoDay).startOfDay());
    else if constexpr (std::is_same_v<T, QDateTime>)
        return IsoDateText(value.isValid() ? value : NoDay.startOfDay());
    else if constexpr (std::is_same_v<T, QStringList>)
        return TJsonArray::Of(value);
    else if constexpr (std::is_enum_v<T>)
        return JsonNames(value)[size_t(value)];
    else if constexpr (std::is_constructible_v<TJson, T>)
        return value;
    else
        return WrittenFields(value);
}

template <class T> void Read(T& value, const QJsonValue& json);

template <class T> void ReadFields(T& options, const QJsonObject& json)  // what is missing there stays as it is
{
    JsonFields(options, [&](const char* name, auto& value) {
        if (const auto found = json.constFind(QLatin1String(name)); found != json.constEnd())
            Read(value, *found);
    });
}

template <class T> void Read(T& value, const QJsonValue& json)
{
    if constexpr (std::is_same_v<T, QDate> || std::is_same_v<T, QDateTime>) {
        const QDateTime time = DateOfIsoText(json.toString());
        const bool isSet = time.isValid() && time.date() > NoDay;
        if constexpr (std::is_same_v<T, QDate>)
            value = isSet ? time.date() : QDate();
        else
            value = isSet ? time : QDateTime();
    } else if constexpr (std::is_same_v<T, QStringList>) {
        value.clear();
        for (const QJsonValue& each : json.toArray())
            value += each.toString();
    } else if constexpr (std::is_same_v<T, QString>)
        value = json.toString();
    else if constexpr (std::is_same_v<T, bool>)
        value = json.toBool();
    else if constexpr (std::is_arithmetic_v<T>)
        value = T(json.toDouble());
    else if constexpr (std::is_enum_v<T>) {
        const auto names = JsonNames(value);
        for (size_t each = 0; each < names.size(); each++)
            if (json.toString() == names[each])
                value = T(each);
    } else
        ReadFields(value, json.toObject());
}

}  // namespace json_fields
