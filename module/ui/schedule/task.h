// A task for the scheduler, and its JSON: the form in which it is stored and exchanged. A date that is not set is null.
#pragma once
#include "platform/system/json.h"
#include <QJsonObject>
#include <optional>

enum TScheduleTaskType : uint8_t {
    sttScript,
    sttPreDefined,
    sttRunApp,
    sttRunReport,
    sttRestCall,
    sttExternalDll,
    sttScriptCSharp,
    sttNotification,
    sttSQL
};
enum TCodeLanguage : uint8_t {
    VbsScript,
    RestMethod,
    ExternalAssembly,
    CSharpScript,
    JsScript,
    PredefinedScript,
    AppExecute,
    ReportExecute,
    NotificationExecute,
    SQLExecute,
    PythonScript
};
enum TScheduleTaskParamValueType : uint8_t {
    valVariant,
    valstring,
    valinteger,
    valBoolean,
    valdatetime,
    valDate,
    valTime
};
enum TNotificationRecurrenceType : uint8_t {
    rtnone,
    rtsecond,
    rtminute,
    rtHour,
    rtDay,
    rtWeek,
    rtMonth,
    rtyear,
    rtOnLogOn,
    rtOnLogOff,
    rtDaysOfTheWeek,
    rtDaysOfTheMonth
};
enum TScheduleTaskNotificationType : uint8_t { stnNotification = 1, stnMail = 2, stnSms = 4 };  // how recipients hear
enum TScheduleTaskStatus : int8_t { stsNone = -1, stsWaiting, stsRunning, stsSucceeded, stsFailed, stsCancelled };

struct TLookUpColumn {
    QString Fieldname{}, Caption{}, Alias{};
    QString FieldnameAlias() const { return Alias.isEmpty() ? Fieldname : Alias; }
};

struct TLookUpParam {  // a table to pick a value from; never stored
    QString TableName{};
    std::vector<TLookUpColumn> ColumnList{};  // the first is the key
    QString Restriction{};

    void AddLookUpColumn(const QString& field, const QString& caption, const QString& alias = {});
    // The extra restriction stays in Restriction. Nothing picked: the value stays.
    void InvokeAsRehber(const QString& extraRestriction, QString& value);
};

struct TScheduleTaskParam {
    QString KEY{};    // "MrpParam.BaslangicTarihi"
    QString VALUE{};  // a date as people read it
    QString VCLControlName{};
    TScheduleTaskParamValueType ValueType = valVariant;
    QString Description{};
    bool ENABLED = true;  // false: shown, but not to be changed
    QString VCLControlPropName = "Text";
    std::vector<std::pair<QString, QString>> DefaultValues{};  // choices: value and caption
    std::optional<TLookUpParam> LookupParam{};
    QString FilterParam{}, FilterFieldName{};  // the key of another parameter, whose value this field of the picker has

    bool IsDate() const { return ValueType == valdatetime || ValueType == valDate; }
    TJsonObject ToJson() const;
    // Nothing for one that is marked as a default. A date that is none raises EKorvanWarning; a missing one is empty.
    static std::optional<TScheduleTaskParam> Deserialize(const QJsonValue& json);
};

struct TKorSessionInfo {  // under which a task runs. Its JSON has room for two passwords, which stays empty.
    int BRANCHCODE = 0;
    QString COMPANYNAME{};
    int DBTYPE = 0;
    QString DBUSERNAME{}, USERNAME{};
    int SSOUSERID = 0;

    TJsonObject ToJson() const;
    static TKorSessionInfo Deserialize(const QJsonValue& json);
};

struct TScheduleTaskSettings {  // what runs
    QString CODE{};             // a script, statement or command; Base64 in JSON
    TCodeLanguage LANGUAGE = VbsScript;
    QString FILENAME{}, ARGUMENT{}, ASSEMBLYNAME{};
    int DYNAMICDATE = 0;
    TKorSessionInfo KORVANSESSION{};
    std::vector<TScheduleTaskParam> PARAMS{};
    int PREDEFINEDTASKTYPE = 0;
    int TIMEOUT = 0;
    bool SYSTEMTASK = false;
    int SQLRECCOUNT = 0;
    QString DAYS{};  // "1,3,5": of the week from Monday, or of the month

    QString Value(const QString& key) const;  // of a parameter; empty without it
    static void SetDefaultParams(int taskType, std::vector<TScheduleTaskParam>& params);  // appends
    TJsonObject ToJson() const;
    static TScheduleTaskSettings Deserialize(const QJsonValue& json);
};

struct TSchedulerTaskHistory {  // one run
    int ID = 0, TASKID = 0;
    QString DESCRIPTION{};
    QDateTime ACTIONDATE{};
    int8_t ACTIONTYPE = 0;  // a TScheduleTaskStatus
    bool ISSUCCESS = false;
    int EXECUTIONTIME = 0;  // milliseconds

    TJsonObject ToJson() const;
    static TSchedulerTaskHistory Deserialize(const QJsonValue& json);
};

struct TSchedulerTask {
    int AFTERTASKID = 0, BEFORETASKID = 0;
    int BRANCHCODE = 0;
    QString COMPANYNAME{};
    bool COMPLETED = false;
    QDateTime ENDTIME{};  // no run after it; no end unless it lies after STARTTIME
    int ID = -1;          // until it is stored
    QString MESSAGE{};
    QDateTime NEXTTIME{};
    int RECURRENCE = 1;  // every so many units
    TNotificationRecurrenceType RECURRENCETYPE = rtnone;
    TScheduleTaskSettings SETTINGS{};
    int SSOUSERID = 0;  // its owner
    QDateTime STARTTIME{};
    QString TITLE{};
    std::vector<TSchedulerTaskHistory> HISTORY{};
    QList<QDateTime> TIMESCHEDULE{};
    TScheduleTaskStatus STATUS = stsWaiting;
    bool ACTIVE = true;
    QDateTime LASTEXECUTIONDATE{};
    int LASTEXECUTENDURATION = 0;
    QString LASTERROR{};
    QList<int> RECIPENTS{};  // by their single sign-on numbers
    QString DESCRIPTION{};
    TScheduleTaskType TASKTYPE = sttScript;
    int NOTIFICATIONTYPE = stnNotification;  // a sum
    QString USERNAME{};
    QJsonObject TASKRESULTDATA{};
    QDateTime RECORDDATE = QDateTime::currentDateTime();
    QStringList OUTERRECIPIENTS{};  // e-mail addresses

    // As screens begin theirs: once, now, for the session's user, who also hears of it.
    static TSchedulerTask OfUser(TScheduleTaskType type, TCodeLanguage language, const QString& description);
    static TSchedulerTask Predefined(int code, const QString& description);

    bool HasEnded(const QDateTime& time) const { return ENDTIME > STARTTIME && time > ENDTIME; }
    QString RECURRENCETYPEDESC() const;
    QString STATUSDESC() const;
    void AddRecipient(int ssoUserId, const QString& email);  // with an address, somebody outside
    TSchedulerTask Clone() const;                            // a new task that has never run

    TJsonObject ToJson() const;  // without what only the scheduler knows: next time, state, last run
    QString Serialize() const { return ToJson().Text(); }
    static TSchedulerTask Deserialize(const QString& json);  // EKorvanWarning unless it is an object
};

QString TaskStatusText(TScheduleTaskStatus status);
QString TaskDateText(const QDateTime& time);  // as the VALUE of a parameter: midnight is not written
