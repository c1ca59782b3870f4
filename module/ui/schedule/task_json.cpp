#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/schedule/task.h"
#include "platform/base/errors.h"
#include "platform/system/code_page.h"
#include <QJsonArray>

static const QString kTaskTimeFormat = "yyyy-MM-dd HH:mm:ss";

static void AddTime(TJsonObject& json, const char* key, const QDateTime& time)
{
    if (!IsZeroDate(time))
        json.Add(key, time.toString(kTaskTimeFormat));
}

// Other programs write an early date for none.
static QDateTime TimeOf(const QJsonValue& text)
{
    const QDateTime time = ParseDate(text.toString()).value_or(EmptyDate());
    return time.date().year() > 2001 ? time : EmptyDate();
}

static int WholeOf(const QJsonValue& value) { return int(JsonAsInteger(value)); }

// ---- Parameters

TJsonObject TScheduleTaskParam::ToJson() const
{
    TJsonObject json{{"KEY", KEY}, {"VCLCONTROLNAME", VCLControlName}, {"VALUETYPE", int(ValueType)},
        {"DESCRIPTION", Description}, {"VCLCONTROLPROPNAME", VCLControlPropName}, {"ENABLED", ENABLED}};
    if (IsDate())
        AddTime(json, "VALUE", ParseDate(VALUE).value_or(EmptyDate()));
    else
        json.Add("VALUE", VALUE);
    if (!DefaultValues.empty())
        json.Add("DEFFAULTVALUELIST", TJsonArray::Of(DefaultValues, [](const auto& choice) {
            return TJsonObject{{"VALUE", choice.first}, {"DESCRIPTION", choice.second}};
        }));
    return json;
}

std::optional<TScheduleTaskParam> TScheduleTaskParam::Deserialize(const QJsonValue& json)
{
    if (json["IsDefaultParam"].toBool())
        return {};
    TScheduleTaskParam param{.KEY = json["KEY"].toString(),
        .VALUE = JsonAsText(json["VALUE"]),
        .VCLControlName = json["VCLCONTROLNAME"].toString(),
        .ValueType = TScheduleTaskParamValueType(WholeOf(json["VALUETYPE"])),
        .Description = json["DESCRIPTION"].toString(),
        .ENABLED = json["ENABLED"].toBool(true),
        .VCLControlPropName = json["VCLCONTROLPROPNAME"].toString()};
    if (param.IsDate() && !param.VALUE.isEmpty()) {
        const QDateTime time = QDateTime::fromString(param.VALUE, Qt::ISODate);
        if (!time.isValid())
            RaiseWarning(Msg(33100, "The value of parameter %1 is no date").arg(param.KEY, param.VALUE));
        param.VALUE = TaskDateText(time);
    }
    for (const QJsonValue choice : json["DEFFAULTVALUELIST"].toArray())
        param.DefaultValues.emplace_back(JsonAsText(choice["VALUE"]), JsonAsText(choice["DESCRIPTION"]));
    return param;
}

// ---- What runs, and as whom

TJsonObject TKorSessionInfo::ToJson() const
{
    return {{"BRANCHCODE", BRANCHCODE}, {"COMPANYNAME", COMPANYNAME}, {"DBTYPE", DBTYPE}, {"DBUSERNAME", DBUSERNAME},
        {"DBUSERPASSWORD", ""}, {"USERPASSWORD", ""}, {"USERNAME", USERNAME}, {"SSOUSERID", SSOUSERID}};
}

TKorSessionInfo TKorSessionInfo::Deserialize(const QJsonValue& json)
{
    return {.BRANCHCODE = WholeOf(json["BRANCHCODE"]),
        .COMPANYNAME = json["COMPANYNAME"].toString(),
        .DBTYPE = WholeOf(json["DBTYPE"]),
        .DBUSERNAME = json["DBUSERNAME"].toString(),
        .USERNAME = json["USERNAME"].toString(),
        .SSOUSERID = WholeOf(json["SSOUSERID"])};
}

TJsonObject TScheduleTaskSettings::ToJson() const
{
    return {{"CODE", QString::fromLatin1(ToAnsi(CODE).toBase64())}, {"LANGUAGE", int(LANGUAGE)},
        {"ASSEMBLYNAME", ASSEMBLYNAME}, {"FILENAME", FILENAME}, {"ARGUMENT", ARGUMENT}, {"DYNAMICDATE", DYNAMICDATE},
        {"PREDEFINEDTASKTYPE", PREDEFINEDTASKTYPE}, {"TIMEOUT", TIMEOUT}, {"SQLRECCOUNT", SQLRECCOUNT},
        {"KORVANSESSION", KORVANSESSION.ToJson()}, {"SYSTEMTASK", SYSTEMTASK}, {"DAYS", DAYS},
        {"PARAMS", TJsonArray::Of(PARAMS, &TScheduleTaskParam::ToJson)}};
}

TScheduleTaskSettings TScheduleTaskSettings::Deserialize(const QJsonValue& json)
{
    TScheduleTaskSettings settings{.CODE = FromAnsi(QByteArray::fromBase64(json["CODE"].toString().toLatin1())),
        .LANGUAGE = TCodeLanguage(WholeOf(json["LANGUAGE"])),
        .FILENAME = json["FILENAME"].toString(),
        .ARGUMENT = json["ARGUMENT"].toString(),
        .ASSEMBLYNAME = json["ASSEMBLYNAME"].toString(),
        .DYNAMICDATE = WholeOf(json["DYNAMICDATE"]),
        .KORVANSESSION = TKorSessionInfo::Deserialize(json["KORVANSESSION"]),
        .PREDEFINEDTASKTYPE = WholeOf(json["PREDEFINEDTASKTYPE"]),
        .TIMEOUT = WholeOf(json["TIMEOUT"]),
        .SYSTEMTASK = json["SYSTEMTASK"].toBool(),
        .SQLRECCOUNT = WholeOf(json["SQLRECCOUNT"]),
        .DAYS = json["DAYS"].toString()};
    for (const QJsonValue written : json["PARAMS"].toArray())
        if (auto param = TScheduleTaskParam::Deserialize(written))
            settings.PARAMS.push_back(std::move(*param));
    return settings;
}

// ---- The task and its runs

TJsonObject TSchedulerTaskHistory::ToJson() const
{
    TJsonObject json{{"ID", ID}, {"KORSCHEDULERTASK_ID", TASKID}, {"DESCRIPTION", DESCRIPTION},
        {"ACTIONTYPE", int(ACTIONTYPE)}, {"SUCCESS", ISSUCCESS}, {"EXECUTIONTIME", EXECUTIONTIME}};
    AddTime(json, "ACTIONDATE", ACTIONDATE);
    return json;
}

TSchedulerTaskHistory TSchedulerTaskHistory::Deserialize(const QJsonValue& json)
{
    return {.ID = WholeOf(json["ID"]),
        .TASKID = WholeOf(json["KORSCHEDULERTASK_ID"]),
        .DESCRIPTION = json["DESCRIPTION"].toString(),
        .ACTIONDATE = TimeOf(json["ACTIONDATE"]),
        .ACTIONTYPE = int8_t(WholeOf(json["ACTIONTYPE"])),
        .ISSUCCESS = json["SUCCESS"].toBool(),
        .EXECUTIONTIME = WholeOf(json["EXECUTIONTIME"])};
}

TJsonObject TSchedulerTask::ToJson() const
{
    TJsonObject json{{"ID", ID}, {"TITLE", TITLE}, {"MESSAGE", MESSAGE}, {"SSOUSERID", SSOUSERID}};
    AddTime(json, "STARTTIME", STARTTIME);
    AddTime(json, "ENDTIME", ENDTIME);
    json.Add("RECURRENCE", RECURRENCE).Add("RECURRENCETYPE", int(RECURRENCETYPE));
    json.Add("COMPLETED", COMPLETED).Add("ACTIVE", ACTIVE);
    json.Add("COMPANYNAME", COMPANYNAME).Add("BRANCHCODE", BRANCHCODE);
    json.Add("BEFORETASKID", BEFORETASKID).Add("AFTERTASKID", AFTERTASKID);
    json.Add("TASKSETTINGS", SETTINGS.ToJson()).Add("DESCRIPTION", DESCRIPTION);
    json.Add("TASKTYPE", int(TASKTYPE)).Add("NOTIFICATIONTYPE", NOTIFICATIONTYPE);
    if (!HISTORY.empty())
        json.Add("SCHEDULERTASKTRAS", TJsonArray::Of(HISTORY, &TSchedulerTaskHistory::ToJson));
    TJsonArray recipients;
    for (const int user : RECIPENTS)
        recipients.Add(TJsonObject{{"SCHEDULETASKID", ID}, {"SSOUSERID", user}, {"EMAILADD", ""}});
    for (const QString& address : OUTERRECIPIENTS)
        recipients.Add(TJsonObject{{"SCHEDULETASKID", ID}, {"SSOUSERID", -1}, {"EMAILADD", address}});
    json.Add("RECIPENTS", recipients);
    AddTime(json, "RECORDDATE", RECORDDATE);
    return json;
}

TSchedulerTask TSchedulerTask::Deserialize(const QString& text)
{
    const QJsonValue json = ParseJson(text);
    if (!json.isObject())
        RaiseWarning(Msg(33101, "The text of the task cannot be read."));
    const int ways = WholeOf(json["NOTIFICATIONTYPE"]);
    TSchedulerTask task{.AFTERTASKID = WholeOf(json["AFTERTASKID"]),
        .BEFORETASKID = WholeOf(json["BEFORETASKID"]),
        .BRANCHCODE = WholeOf(json["BRANCHCODE"]),
        .COMPANYNAME = json["COMPANYNAME"].toString(),
        .COMPLETED = json["COMPLETED"].toBool(),
        .ENDTIME = TimeOf(json["ENDTIME"]),
        .ID = WholeOf(json["ID"]),
        .MESSAGE = json["MESSAGE"].toString(),
        .NEXTTIME = TimeOf(json["NEXTTIME"]),
        .RECURRENCE = WholeOf(json["RECURRENCE"]),
        .RECURRENCETYPE = TNotificationRecurrenceType(WholeOf(json["RECURRENCETYPE"])),
        .SETTINGS = TScheduleTaskSettings::Deserialize(json["TASKSETTINGS"]),
        .SSOUSERID = WholeOf(json["SSOUSERID"]),
        .STARTTIME = TimeOf(json["STARTTIME"]),
        .TITLE = json["TITLE"].toString(),
        .STATUS = TScheduleTaskStatus(WholeOf(json["STATUS"])),
        .ACTIVE = json["ACTIVE"].toBool(true),
        .LASTEXECUTIONDATE = TimeOf(json["LASTEXECUTIONDATE"]),
        .LASTEXECUTENDURATION = WholeOf(json["LASTEXECUTENDURATION"]),
        .LASTERROR = json["LASTERROR"].toString(),
        .DESCRIPTION = json["DESCRIPTION"].toString(),
        .TASKTYPE = TScheduleTaskType(WholeOf(json["TASKTYPE"])),
        .NOTIFICATIONTYPE = ways >= 1 && ways <= stnNotification + stnMail + stnSms ? ways : stnNotification,
        .TASKRESULTDATA = json["TASKRESULTDATA"].toObject(),
        .RECORDDATE = TimeOf(json["RECORDDATE"])};
    for (const QJsonValue run : json["SCHEDULERTASKTRAS"].toArray())
        task.HISTORY.emplace_back(TSchedulerTaskHistory::Deserialize(run)).TASKID = task.ID;
    for (const QJsonValue time : json["TIMESCHEDULE"].toArray())
        task.TIMESCHEDULE += TimeOf(time);
    for (const QJsonValue recipient : json["RECIPENTS"].toArray())
        task.AddRecipient(WholeOf(recipient["SSOUSERID"]), recipient["EMAILADD"].toString());
    return task;
}
