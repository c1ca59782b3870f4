// What the web report service keeps of a report beside its data.
#pragma once
#include "platform/system/json.h"

enum class TNavigatorReportType : uint8_t { Table, QueryTable, PivotTable, PivotChart, Chart };
enum class TAuthorityType : uint8_t { Group, User };
enum class TUpdateFrequency : uint8_t { Daily, Weekly, Monthly, Repetitive };
enum class TRecurringIntervalType : uint8_t { Minutely, Hourly };

struct TAuthority {  // may see the report
    int Id = 0;      // of a group, or a user's for single sign-on
    TAuthorityType AuthType = TAuthorityType::Group;
    TJson ToJson() const;
    static TAuthority FromJson(const QJsonValue& json);
    bool operator==(const TAuthority&) const = default;
};

struct TWebNavigatorScheduledTask {  // when the service asks for new data
    int DayOfMonth = 0, RecurringInterval = 0;
    TRecurringIntervalType RecurringIntervalType = TRecurringIntervalType::Minutely;
    TUpdateFrequency UpdateFrequency = TUpdateFrequency::Daily;
    QDateTime StartTime{};
    QList<int> SelectedDays{}, SelectedMonths{};  // 1 is Monday, and January
    TJson ToJson() const;
    static TWebNavigatorScheduledTask FromJson(const QJsonValue& json);
    bool operator==(const TWebNavigatorScheduledTask&) const = default;
};

struct TWebNavigatorReportObject {
    QString AdditionalInfo{}, Template{};  // both JSON
    int FolderId = -1;
    QString Name{};
    TNavigatorReportType WebNavigatorReportObjectType = TNavigatorReportType::Table;
    std::vector<TWebNavigatorScheduledTask> ScheduledTasks{};
    std::vector<TAuthority> Authorities{};
    QString Serialize() const;
    static TWebNavigatorReportObject Deserialize(const QString& text);
    bool operator==(const TWebNavigatorReportObject&) const = default;
};
