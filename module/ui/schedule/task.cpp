#include "module/ui/schedule/task.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/services/service_call.h"

void TLookUpParam::AddLookUpColumn(const QString& field, const QString& caption, const QString& alias)
{
    ColumnList.push_back({field, caption, alias});
}

void TLookUpParam::InvokeAsRehber(const QString& extraRestriction, QString& value)
{
    if (!extraRestriction.isEmpty())
        Restriction = Restriction.isEmpty() ? extraRestriction : extraRestriction + " AND " + Restriction;
    constexpr size_t most = 5;
    std::vector<std::pair<QByteArray, QByteArray>> texts;  // the picker only points at them
    for (size_t i = 0; i < std::min(most, ColumnList.size()); i++)
        texts.emplace_back(ColumnList[i].FieldnameAlias().trimmed().toUtf8(), ColumnList[i].Caption.toUtf8());
    TPickerRequest request{.table = TableName, .restriction = {Restriction, {}}};
    for (const auto& [field, caption] : texts)
        request.columns.push_back({field.constData(), caption.constData()});
    if (const auto picked = ShowTablePicker(request); picked && !picked->Key().isEmpty())
        value = picked->Key();
}

QString TScheduleTaskSettings::Value(const QString& key) const
{
    const auto found = std::ranges::find(PARAMS, key, &TScheduleTaskParam::KEY);
    return found == PARAMS.end() ? QString() : found->VALUE;
}

TSchedulerTask TSchedulerTask::OfUser(TScheduleTaskType type, TCodeLanguage language, const QString& description)
{
    TSchedulerTask task{
        .SETTINGS = {.LANGUAGE = language}, .SSOUSERID = GetSSOUserId(), .DESCRIPTION = description, .TASKTYPE = type};
    task.STARTTIME = task.ENDTIME = task.RECORDDATE;
    task.RECIPENTS += task.SSOUSERID;
    return task;
}

TSchedulerTask TSchedulerTask::Predefined(int code, const QString& description)
{
    TSchedulerTask task = OfUser(sttPreDefined, PredefinedScript, description);
    task.SETTINGS.PREDEFINEDTASKTYPE = code;
    return task;
}

QString TSchedulerTask::RECURRENCETYPEDESC() const
{
    switch (RECURRENCETYPE) {
    case rtnone: return Msg(-2084, "None chosen");
    case rtHour: return Msg(-6176, "Hourly");
    case rtDay: return Msg(-6177, "Daily");
    case rtWeek: return Msg(-6178, "Weekly");
    case rtMonth: return Msg(-6179, "Monthly");
    case rtOnLogOn: return Msg(-6291, "At login");
    case rtOnLogOff: return Msg(-6292, "At logout");
    case rtDaysOfTheWeek: return Msg(-4369, "Days of the week");
    case rtDaysOfTheMonth: return Msg(-4376, "Days of the month");
    default: return {};
    }
}

QString TaskStatusText(TScheduleTaskStatus status)
{
    switch (status) {
    case stsWaiting: return Msg(-4275, "Waiting");
    case stsRunning: return Msg(-1261, "Running");
    case stsSucceeded: return Msg(-5289, "Succeeded");
    case stsFailed: return Msg(-4616, "Failed");
    case stsCancelled: return Msg(-6160, "Cancelled");
    default: return {};
    }
}

QString TSchedulerTask::STATUSDESC() const { return TaskStatusText(STATUS); }

QString TaskDateText(const QDateTime& time)
{
    return time.time() == QTime(0, 0) || !time.isValid() ? DateText(time) : DateText(time) + time.toString(" HH:mm:ss");
}

void TSchedulerTask::AddRecipient(int ssoUserId, const QString& email)
{
    if (email.isEmpty())
        RECIPENTS += ssoUserId;
    else
        OUTERRECIPIENTS += email;
}

TSchedulerTask TSchedulerTask::Clone() const
{
    constexpr int keepsNoParams = 13;
    TSchedulerTask copy = Deserialize(Serialize());
    copy.ID = -1;
    copy.COMPLETED = false;
    copy.ACTIVE = true;
    copy.HISTORY.clear();
    if (copy.SETTINGS.PREDEFINEDTASKTYPE == keepsNoParams)
        copy.SETTINGS.PARAMS.clear();
    return copy;
}
