/*
 * Converts a report description, with its scheduled tasks and authorities, to JSON text and back.
 * Enumerations travel as names, through tables in which a name's position is the enumeration's
 * value. Serialize and Deserialize mirror each other, as do the ToJson and FromJson pairs under
 * them, so a new member has to be added on both sides with the same key.
 */
#include "module/ui/reports/web/web_report.h"
#include <QJsonArray>

namespace {
template <class E> struct TEnumNames {
    QStringList names;
    // A value beyond the table gives an empty name.
    QString operator()(E value) const { return names.value(int(value)); }
    E operator()(const QJsonValue& json) const  // in any letter case; an unknown name is the first value
    {
        for (int i = 0; i < names.size(); i++)
            if (names[i].compare(json.toString(), Qt::CaseInsensitive) == 0)
                return E(i);
        // A missing or non-text value ends here too, since it reads as an empty string and matches
        // no name.
        return {};
    }
};
// The order must follow the enumeration: "pivottable" is found at index 2 and cast to the value 2.
// Inserting a name in the middle would shift the meaning of those after it.
const TEnumNames<TNavigatorReportType> kReportTypes{{"Table", "QueryTable", "PivotTable", "PivotChart", "Chart"}};
const TEnumNames<TAuthorityType> kAuthorityTypes{{"Group", "User"}};
const TEnumNames<TUpdateFrequency> kFrequencies{{"Daily", "Weekly", "Monthly", "Repetitive"}};
const TEnumNames<TRecurringIntervalType> kIntervalTypes{{"Minutely", "Hourly"}};

// Anything but an array gives an empty list, and an element that is no number becomes 0.
QList<int> NumbersOf(const QJsonValue& array)
{
    QList<int> numbers;
    for (const QJsonValue each : array.toArray())
        numbers += each.toInt();
    return numbers;
}
}

TJson TAuthority::ToJson() const { return TJsonObject{{"id", Id}, {"type", kAuthorityTypes(AuthType)}}; }
TAuthority TAuthority::FromJson(const QJsonValue& json) { return {json["id"].toInt(), kAuthorityTypes(json["type"])}; }

TJson TWebNavigatorScheduledTask::ToJson() const
{
    // All fields are written whatever the frequency, including those the chosen frequency does not
    // use.
    return TJsonObject{{"dayOfMonth", DayOfMonth}, {"recurringInterval", RecurringInterval},
        {"recurringIntervalType", kIntervalTypes(RecurringIntervalType)},
        {"updateFrequency", kFrequencies(UpdateFrequency)}, {"startTime", IsoDateText(StartTime)},
        {"selectedDays", TJsonArray::Of(SelectedDays)}, {"selectedMonths", TJsonArray::Of(SelectedMonths)}};
}

TWebNavigatorScheduledTask TWebNavigatorScheduledTask::FromJson(const QJsonValue& json)
{
    // The values are matched to the members by position, so this order must follow their
    // declaration. A missing number reads as 0.
    return {json["dayOfMonth"].toInt(), json["recurringInterval"].toInt(),
        kIntervalTypes(json["recurringIntervalType"]), kFrequencies(json["updateFrequency"]),
        DateOfIsoText(json["startTime"].toString()), NumbersOf(json["selectedDays"]),
        NumbersOf(json["selectedMonths"])};
}

QString TWebNavigatorReportObject::Serialize() const
{
    // The two lists are turned into arrays element by element through each type's own ToJson.
    return TJsonObject{{"additionalInfo", AdditionalInfo}, {"template", Template}, {"folderId", FolderId},
        {"name", Name}, {"type", kReportTypes(WebNavigatorReportObjectType)},
        {"scheduledTasks", TJsonArray::Of(ScheduledTasks, &TWebNavigatorScheduledTask::ToJson)},
        {"authorities", TJsonArray::Of(Authorities, &TAuthority::ToJson)}}
        .Text();
}

TWebNavigatorReportObject TWebNavigatorReportObject::Deserialize(const QString& text)
{
    const QJsonValue json = ParseJson(text);
    // Filled by position as well. The two lists are not named here; they start empty and are
    // appended to below, so a missing array simply leaves its list empty.
    TWebNavigatorReportObject report{json["additionalInfo"].toString(), json["template"].toString(),
        json["folderId"].toInt(), json["name"].toString(), kReportTypes(json["type"])};
    for (const QJsonValue task : json["scheduledTasks"].toArray())
        report.ScheduledTasks.push_back(TWebNavigatorScheduledTask::FromJson(task));
    for (const QJsonValue authority : json["authorities"].toArray())
        report.Authorities.push_back(TAuthority::FromJson(authority));
    return report;
}
