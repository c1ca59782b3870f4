/*
 * The window in which a scheduled task is edited. It works on its own copy of the task: the
 * constructor spreads it over the controls, TakeEntries collects most of it again, and
 * btnKaydetClick checks and saves it. Recipients and parameters are the exception, as they are
 * written into the copy while the window is open. The parameter grid shows captions, while the
 * task keeps the values behind them.
 */
#include "suite/scheduler/task_form.h"
#include "module/core/session/server_time.h"
#include "module/core/format/dates.h"
#include "module/core/sql/literals.h"
#include "module/ui/controls/user_picker.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/modal.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "platform/ui/questions.h"
#include "suite/scheduler/task_store.h"
#include "suite/scheduler/task_work.h"
#include <QRegularExpression>

GRID_FIELDS(TTaskParamRow, GRID_FIELD(Caption, .msg = 33130, .width = 340),
    GRID_FIELD(Value, .msg = 33131, .width = 280, .editable = true, .as = gcButtonEdit))

// Tasks are looked for once a minute, so seconds are not offered.
static const QList<TNotificationRecurrenceType> kRecurrences{
    rtnone, rtminute, rtHour, rtDay, rtWeek, rtMonth, rtyear, rtDaysOfTheWeek, rtDaysOfTheMonth, rtOnLogOn, rtOnLogOff};

// Seconds share the text of minutes, since the list of the window has no entry of their own for
// them.
QString RecurrenceText(TNotificationRecurrenceType type)
{
    switch (type) {
    case rtnone: return Msg(33132, "Once");
    case rtsecond:
    case rtminute: return Msg(33133, "By the minute");
    case rtyear: return Msg(33134, "Yearly");
    default: return TSchedulerTask{.RECURRENCETYPE = type}.RECURRENCETYPEDESC();
    }
}

static std::vector<std::pair<QString, QString>> ChoicesOf(const TScheduleTaskParam& param)
{
    if (param.ValueType == valBoolean)
        return {{"true", Msg(33135, "Yes")}, {"false", Msg(33136, "No")}};
    return param.DefaultValues;
}

// A value without a matching choice is shown as it is stored, so typed values and those from a
// picker appear unchanged.
static QString ShownValue(const TScheduleTaskParam& param)
{
    for (const auto& [value, caption] : ChoicesOf(param))
        if (value.compare(param.VALUE, Qt::CaseInsensitive) == 0)
            return caption;
    return param.VALUE;
}

// Pickers are not stored with a task: they come from the table of its job again.
static void RestorePickers(TScheduleTaskSettings& settings)
{
    std::vector<TScheduleTaskParam> known;
    TScheduleTaskSettings::SetDefaultParams(settings.PREDEFINEDTASKTYPE, known);
    for (TScheduleTaskParam& param : settings.PARAMS) {
        // A parameter that the job no longer knows, or that already has its picker, is left as it
        // is.
        const auto same = std::ranges::find(known, param.KEY, &TScheduleTaskParam::KEY);
        if (same == known.end() || param.LookupParam)
            continue;
        param.LookupParam = same->LookupParam;
        param.FilterParam = same->FilterParam;
        param.FilterFieldName = same->FilterFieldName;
    }
}

bool EditTask(const TSchedulerTask& task)
{
    // Checked before the window opens, so nobody fills in a task that he may not save.
    CheckMayWrite(task);
    return ShowModalForm<TGorevFrm>(task) == mrOk;
}

TGorevFrm::TGorevFrm(const TSchedulerTask& edited)
    : TKorForm(nullptr, "GorevFrm", {.tag = 33137, .catalogue = 1}), task(edited)
{
    MakeCancelButton(*btnIptal);
    new TTypedFields(*this);
    // A task without a title borrows its description, which then becomes the title when it is
    // saved.
    Baslik->SetText(task.TITLE.isEmpty() ? task.DESCRIPTION : task.TITLE);
    Mesaj->SetText(task.MESSAGE);
    Etkin->SetChecked(task.ACTIVE);
    Cikti->SetStyle(csDropDownList);
    for (const char* kind : {"Excel", "PDF"})  // by TRaporCiktiTipi
        Cikti->Items.Add(kind);
    // The index is the stored number, so the order of the entries above must not change. For tasks
    // other than reports it is -1, which disables the list and makes TakeEntries leave the
    // parameter alone.
    Cikti->SetItemIndex(task.TASKTYPE == sttRunReport ? task.SETTINGS.Value("CiktiTipi").toInt() : -1);
    Cikti->SetEnabled(Cikti->ItemIndex() >= 0);
    // Only names are shown here. The recipients themselves are kept as numbers in the task and
    // change through the button beside it.
    Kullanicilar->SetReadOnly(true);
    Adresler->SetText(task.OUTERRECIPIENTS.join("; "));
    Bildirimle->SetChecked(task.NOTIFICATIONTYPE & stnNotification);
    EPostayla->SetChecked(task.NOTIFICATIONTYPE & stnMail);
    SmsIle->SetChecked(task.NOTIFICATIONTYPE & stnSms);
    ShowTimes();
    ShowRecipients();
    ShowParams();
}

void TGorevFrm::ShowTimes()
{
    const QDateTime start = task.STARTTIME.isValid() ? task.STARTTIME : QDateTime::currentDateTime();
    // An end that is missing or not behind the start is shown unchecked, with a year from the
    // start as the suggestion.
    const bool ends = task.ENDTIME > start;
    Tarih->SetDateTime(start);
    Saat->SetKind(dtkTime);
    Saat->SetDateTime(start);
    Bitis->SetShowCheckbox(true);
    Bitis->SetDateTime(ends ? task.ENDTIME : start.addYears(1));
    Bitis->SetChecked(ends);
    Tekrar->SetStyle(csDropDownList);
    for (const TNotificationRecurrenceType type : kRecurrences)
        Tekrar->Items.Add(RecurrenceText(type));
    // Seconds are not in the list and would give -1, that is, no selection.
    Tekrar->SetItemIndex(int(kRecurrences.indexOf(task.RECURRENCETYPE == rtsecond ? rtminute : task.RECURRENCETYPE)));
    Aralik->TypeOfField = taInteger;
    Aralik->SetText(QString::number(task.RECURRENCE));
    Gunler->SetText(task.SETTINGS.DAYS);
    // Called by hand to set which fields are enabled; it reads the selection, so that has to be
    // made first.
    TekrarChange(nullptr);
}

void TGorevFrm::ShowRecipients()
{
    const TKullanPEngine users({.everyBranch = true});
    QStringList names;
    // A recipient who is no longer found is missing from the text but stays in the task.
    for (const int recipient : std::as_const(task.RECIPENTS))
        if (const TKullanP* user = users.FindUserBySSOUserId(recipient))
            names += user->KULLANICI_ISIM;
    Kullanicilar->SetText(names.join(", "));
}

void TGorevFrm::ShowParams()
{
    if (task.TASKTYPE == sttPreDefined) {
        RestorePickers(task.SETTINGS);
        for (TScheduleTaskParam& param : task.SETTINGS.PARAMS)
            params.push_back(std::make_unique<TTaskParamRow>(&param, param.Description, ShownValue(param)));
    }
    grdParametreler->BindToList(params);
    grdParametreler->SetVisible(!params.empty());
    grdParametreler->OnEditing = Method(this, &TGorevFrm::ParamEditing);
    grdParametreler->OnEdited = Method(this, &TGorevFrm::ParamEdited);
    grdParametreler->OnCellButton = Method(this, &TGorevFrm::ParamButton);
}

// With nothing selected the index is -1, which counts as once.
TNotificationRecurrenceType TGorevFrm::Recurrence() const { return kRecurrences.value(Tekrar->ItemIndex(), rtnone); }

void TGorevFrm::TekrarChange(TComponent*)
{
    const TNotificationRecurrenceType type = Recurrence();
    // Relies on the order of the enumeration, in which the units from second to year stand
    // together.
    Aralik->SetEnabled(type >= rtsecond && type <= rtyear);
    Gunler->SetEnabled(type == rtDaysOfTheWeek || type == rtDaysOfTheMonth);
    Bitis->SetEnabled(type != rtnone);
    const TPredefinedJob* job = TPredefinedJob::Find(task.SETTINGS.PREDEFINEDTASKTYPE);
    pnlTarihler->SetVisible(type != rtnone && task.TASKTYPE == sttPreDefined && job && job->Dates == job->DatesMove);
}

void TGorevFrm::ParamEditing(TComponent*, int record, TGridCol*, bool& allowed)
{
    allowed = params.at(size_t(record))->param->ENABLED;
}

// Where there are choices, only the caption of one is taken.
void TGorevFrm::ParamEdited(TComponent*, int record, TGridCol*)
{
    TTaskParamRow& row = *params.at(size_t(record));
    const auto choices = ChoicesOf(*row.param);
    // Without choices any text is accepted. With them, text that is no caption changes nothing,
    // and the caption of the old value is put back below: "maybe" typed over "Yes" becomes "Yes"
    // again.
    if (choices.empty())
        row.param->VALUE = row.Value.trimmed();
    for (const auto& [value, caption] : choices)
        if (caption == row.Value)
            row.param->VALUE = value;
    row.Value = ShownValue(*row.param);
}

void TGorevFrm::ParamButton(TComponent*, int record, TGridCol*)
{
    // Ends the open edit first, so that text still in the cell cannot overwrite what is picked.
    grdParametreler->EndEdit(true);
    TTaskParamRow& row = *params.at(size_t(record));
    TScheduleTaskParam& param = *row.param;
    // The button can be pressed in a row whose editing ParamEditing refuses, so the same condition
    // is tested here.
    if (!param.ENABLED)
        return;
    TPickerRequest choices{.columns = {{"DEGER", "#33131"}, {"ACIKLAMA", "#33027"}}, .caption = row.Caption};
    for (const auto& [value, caption] : ChoicesOf(param))
        choices.rows.push_back({value, caption});
    if (std::optional<TLookUpParam> picker = param.LookupParam) {
        // The value of another parameter narrows the list, as a branch might narrow its customers.
        // While that one is empty, the whole list is offered. The field name goes in as SQL, the
        // value as a literal.
        const QString narrowing = task.SETTINGS.Value(param.FilterParam);
        picker->InvokeAsRehber(
            narrowing.isEmpty() ? QString() : Sql("%1 = %2", SqlPiece{param.FilterFieldName}, narrowing), param.VALUE);
    } else if (choices.rows.empty()) {
        ShowMessageDialog(Msg(33138, "This value is typed: it has no list."), mkNotice);
    } else if (const auto picked = ShowTablePicker(choices)) {
        param.VALUE = picked->Key();
    }
    row.Value = ShownValue(param);
    grdParametreler->ApplyChanges();
}

void TGorevFrm::btnAlicilarClick(TComponent*)
{
    const auto chosen = ShowLookupUsers({task.RECIPENTS.begin(), task.RECIPENTS.end()});
    // Nothing means cancelled and keeps the recipients; an empty selection removes them all.
    if (!chosen)
        return;
    task.RECIPENTS.clear();
    for (const TKullanP& user : *chosen)
        task.RECIPENTS += user.SSOUSERID;
    ShowRecipients();
}

void TGorevFrm::TakeEntries()
{
    // Any mix of these separates entries, so "1, 3;5" is stored as "1,3,5", the form that
    // DaysOfTask splits.
    static const QRegularExpression between("[;,\\s]+");
    task.TITLE = Baslik->Text().trimmed();
    task.MESSAGE = Mesaj->Text().trimmed();
    task.ACTIVE = Etkin->Checked();
    // Seconds are cut off: 08:30:45 becomes 08:30:00.
    task.STARTTIME = QDateTime(Tarih->Date(), QTime(Saat->Time().hour(), Saat->Time().minute()));
    // The end of the day, so that runs on the last day still count. A task that starts and ends on
    // 10 May therefore passes the check in btnKaydetClick.
    task.ENDTIME = Bitis->Enabled() && Bitis->Checked() ? Bitis->Date().endOfDay() : QDateTime();
    task.RECURRENCETYPE = Recurrence();
    // A disabled field may still show an old entry; it is replaced by a neutral value instead of
    // being stored.
    task.RECURRENCE = Aralik->Enabled() ? Aralik->AsInteger() : 1;
    task.SETTINGS.DAYS = Gunler->Enabled() ? Gunler->Text().split(between, Qt::SkipEmptyParts).join(',') : QString();
    task.OUTERRECIPIENTS = Adresler->Text().split(between, Qt::SkipEmptyParts);
    task.NOTIFICATIONTYPE = (Bildirimle->Checked() ? stnNotification : 0) | (EPostayla->Checked() ? stnMail : 0)
        | (SmsIle->Checked() ? stnSms : 0);
    for (TScheduleTaskParam& param : task.SETTINGS.PARAMS)
        if (param.KEY == "CiktiTipi" && Cikti->Enabled())
            param.VALUE = QString::number(Cikti->ItemIndex());
}

// A warning leaves by exception before ModalResult is set, so the window stays open with what was
// entered.
void TGorevFrm::btnKaydetClick(TComponent*)
{
    TakeEntries();
    if (task.NOTIFICATIONTYPE == 0)
        RaiseWarning(Msg(33139, "Choose at least one way to tell the recipients."));
    if (task.ENDTIME.isValid() && task.ENDTIME < task.STARTTIME)
        RaiseWarning(Msg(33140, "The end lies before the start."));
    // The server's time is passed on and not that of this computer, as the tasks are also run by
    // the server's clock.
    SaveTask(task, ServerTime(Database()));
    ModalResult = mrOk;
}
