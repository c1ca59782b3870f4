/*
 * Edits the approval paths and the switches of the approval system. ShowPath loads one path into
 * the fields, the program list and Steps; ShowSteps derives the lower grid from Steps; Entered
 * gathers everything again for saving. Rows of the lower grid point into the steps, so whoever
 * adds or removes a step must call ShowSteps. shownCode remembers which path the form holds and
 * decides, when the code field is left, whether another one is loaded.
 */
#include "suite/approvals/path_form.h"
#include "module/core/modules/module_table.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/ui/controls/user_picker.h"
#include "module/ui/framework/programs.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

GRID_FIELDS(TPathStepRow, GRID_FIELD(Step, .msg = 33041, .width = 60, .editable = true),
    GRID_FIELD(UserName, .msg = -1318, .width = 150), GRID_FIELD(Minutes, .msg = 33042, .width = 130, .editable = true),
    GRID_FIELD(SkipsHolidays, .msg = 33043, .width = 160, .editable = true),
    GRID_FIELD(ToManager, .msg = 33044, .width = 240, .editable = true),
    GRID_FIELD(NeverPassedOn, .msg = 33045, .width = 150, .editable = true))
GRID_FIELDS(TPathOperatorRow, GRID_FIELD(UserName, .msg = -1318, .width = 150),
    GRID_FIELD(Decision, .msg = 33046, .width = 90),
    GRID_FIELD(GoesTo, .msg = 33047, .width = 200, .editable = true, .as = gcDropDown),
    GRID_FIELD(Step, .msg = 33048, .width = 120, .editable = true),
    GRID_FIELD(MailTo, .msg = 33049, .width = 200, .editable = true, .as = gcDropDown),
    GRID_FIELD(MailStep, .msg = 33050, .width = 130, .editable = true))

const TPickerDef TOnayYollariFrm::Paths{"WORKPATH", {{"PATHKODU", "#33026"}, {"ACIKLAMA", "#33027"}}, "#33030"};
const TPickerDef TOnayYollariFrm::Designs{"DIZAYNSABIT", {{"DIZAYNNO", "#33031"}, {"DZNADI", "#33027"}}, "#33031"};

// By TWFDelegationType.
static QStringList DelegationNames()
{
    // ShowSteps uses the type as an index into this list, and OperatorEdited finds the type again
    // by the text. The order must therefore follow the enum, and no two texts may be equal, in a
    // translation either.
    return {
        Msg(33051, "Along the path"), Msg(33052, "First step"), Msg(33053, "Last step"), Msg(33054, "The step named")};
}

// No mail, then by TWFMailType.
static QStringList MailNames()
{
    // The leading entry shifts the rest by one: mail type 2, "Everybody", stands at index 3.
    return {Msg(33055, "Nobody"), Msg(33052, "First step"), Msg(33056, "Those who wait next"), Msg(33057, "Everybody"),
        Msg(33058, "Earlier steps"), Msg(33053, "Last step"), Msg(33054, "The step named"), Msg(33059, "The starter")};
}

static bool SameProgram(TProgramNo a, TProgramNo b) { return a.module == b.module && a.program == b.program; }

TOnayYollariFrm::TOnayYollariFrm(TComponent* owner)
    : TFormChild(owner, "OnayYollariFrm", {.tag = 33060, .width = 1000, .height = 640, .catalogue = 1})
{
    Dizayn->TypeOfField = taInteger;
    btnKapat->Cancel = true;
    pnlUst->SetHeight(190);
    pnlAlt->SetHeight(270);
    grdAdimlar->BindToList(Steps);
    grdOperatorler->BindToList(Operators);
    grdOperatorler->GetColumnByPropName("GoesTo")->Choices = DelegationNames();
    grdOperatorler->GetColumnByPropName("MailTo")->Choices = MailNames();
    // An edit in the lower grid reaches the path only through this handler, as Entered does not
    // read that grid.
    grdOperatorler->OnEdited = Method(this, &TOnayYollariFrm::OperatorEdited);

    const TApprovalSwitches switches = TApprovalSwitches::Load();
    Acik->SetChecked(switches.On);
    Cevrimici->SetChecked(switches.Online);
    ServisAdresi->SetText(switches.OnlineUrl);
    ShowPath(CachedRows(Database().run("Select Min(PATHKODU) As ILK From WORKPATH")).Text("ILK"));
}

void TOnayYollariFrm::ShowPath(const QString& code)
{
    const TApprovalPath path = LoadApprovalPath(code);
    YolKodu->SetText(shownCode = code);
    Aciklama->SetText(path.Description);
    // Design 0 means none and is shown as an empty field.
    Dizayn->SetText(path.Design ? QString::number(path.Design) : QString());
    SadeceRisk->SetChecked(path.RiskOnly);

    // The programs in which records are entered, and whatever else the path names.
    offered.clear();
    for (const TProgramRow& row : ProgramTable())
        if (qstrcmp(row.group, "Kayit_Mi") == 0)
            offered.push_back({row.module, row.program});
    // Entered can only save programs that have a line, so one from outside the group would be lost
    // from the path without this.
    for (const TProgramNo own : path.Programs)
        if (std::ranges::none_of(offered, std::bind_front(SameProgram, own)))
            offered.push_back(own);
    Programlar->Items.Clear();
    // Line i of the list must stand for offered[i]; Entered reads the ticks back by that index.
    for (const TProgramNo program : offered) {
        const QString name = GetProgramName(program).remove('&');
        const int line = Programlar->Items.Add(
            QString("%1 (%2/%3)").arg(name).arg(program.module).arg(program.program));
        Programlar->SetChecked(line, std::ranges::any_of(path.Programs, std::bind_front(SameProgram, program)));
    }

    Steps.clear();
    for (const TPathStep& step : path.Steps)
        Steps.push_back(std::make_unique<TPathStepRow>(step, GetWorkflowUserName(step.User)));
    ShowSteps();
    typed->Begin();
}

void TOnayYollariFrm::ShowSteps()
{
    // Rebuilt from nothing, because each row keeps the address of a rule inside its step. Steps
    // holds pointers, so adding a step does not move the rules of the others, but a removed step
    // takes its rules with it.
    Operators.clear();
    // A user or receiver stored as -1 is shown as 0. The mail column shows entry 0 when Email is
    // off, whatever EmailType says.
    for (const auto& step : Steps)
        for (TOperationalBehavior* rule : {&step->OnApproval, &step->OnRefusal})
            Operators.push_back(std::make_unique<TPathOperatorRow>(rule, step->UserName,
                rule == &step->OnApproval ? Msg(33061, "Approved") : Msg(33062, "Refused"),
                DelegationNames()[rule->DelegationType], std::max(rule->DelegatedUser, 0),
                MailNames()[rule->Email ? rule->EmailType + 1 : 0], std::max(rule->EmailReceiver, 0)));
    grdAdimlar->ApplyChanges();
    grdOperatorler->ApplyChanges();
}

void TOnayYollariFrm::OperatorEdited(TComponent*, int record, TGridCol*)
{
    const TPathOperatorRow& row = *Operators.at(size_t(record));
    // Index 0 means no mail; above it the type is one less than the index, so 3 gives type 2.
    const int mail = int(MailNames().indexOf(row.MailTo));
    TOperationalBehavior& rule = *row.behaviour;
    rule.DelegationType = GetWFDelegationType(int(DelegationNames().indexOf(row.GoesTo)));
    // A step number counts only together with "The step named"; with any other choice -1 is
    // stored.
    rule.DelegatedUser = rule.DelegationType == wfDelegateToDefine ? row.Step : -1;
    rule.Email = mail > 0;
    rule.EmailType = GetWFMailType(mail - 1);
    rule.EmailReceiver = rule.EmailType == wfmailDefine ? row.MailStep : -1;
}

TApprovalPath TOnayYollariFrm::Entered() const
{
    TApprovalPath path{
        YolKodu->Text().trimmed(), Aciklama->Text().trimmed(), Dizayn->AsInteger(), SadeceRisk->Checked()};
    for (size_t i = 0; i < offered.size(); i++)
        if (Programlar->Checked(int(i)))
            path.Programs.push_back(offered[i]);
    // Copies only the TPathStep part of each row and leaves the user's name behind. The rules come
    // along as OperatorEdited has changed them in place.
    for (const auto& step : Steps)
        path.Steps.push_back(*step);
    return path;
}

void TOnayYollariFrm::NeedRight(TProgramOperation operation) const
{
    // A denied right ends the caller by a warning, so this must come before anything is written.
    if (const Verdict right = CheckDateLockForDate({KorMdlNo, KorPrgNo}, operation); !right)
        RaiseWarning(right.reason);
}

static bool IsStored(const QString& code)
{
    // Judged by contents: a code counts as stored when its path has steps, programs or a
    // description.
    const TApprovalPath path = LoadApprovalPath(code);
    return !path.Steps.empty() || !path.Programs.empty() || !path.Description.isEmpty();
}

void TOnayYollariFrm::YolKoduExit(TComponent*)
{
    const QString code = YolKodu->Text().trimmed();
    // Just passing through the field must not load the path again over unsaved changes.
    if (code == shownCode)
        return;
    // Going to or from a stored path loads the new code, and an unknown one then clears the steps.
    // If neither is stored, the user is only naming a new path and keeps what he has entered.
    if (IsStored(code) || IsStored(shownCode))
        ShowPath(code);
    else
        shownCode = code;  // of a new path, whatever was entered before it
}

void TOnayYollariFrm::AddUser(int user)
{
    // Steps from kManagerStep upwards are passed over in the count. Steps 1, 2 and kManagerStep
    // give 3 for the new one; an empty path gives 1.
    int last = 0;
    for (const auto& step : Steps)
        if (step->Step < kManagerStep)
            last = std::max(last, step->Step);
    Steps.push_back(
        std::make_unique<TPathStepRow>(TPathStep{.Step = last + 1, .User = user}, GetWorkflowUserName(user)));
    ShowSteps();
}

void TOnayYollariFrm::btnEkleClick(TComponent*)
{
    if (const auto user = ShowLookupUser(true))
        AddUser(user->KULLANICI_NO);
}

void TOnayYollariFrm::btnCikarClick(TComponent*)
{
    const int record = grdAdimlar->FocusedRecord();
    if (record < 0)
        RaiseWarning(Msg(33063, "Choose a row first."));
    // The focused record is the index into Steps. ShowSteps has to follow at once, since two
    // operator rows still point into the erased step.
    Steps.erase(Steps.begin() + record);
    ShowSteps();
}

// What waits for its approval is not posted, and where vouchers are written at once there is no later.
static bool HoldsUpInvoices(const TApprovalPath& path)
{
    // True only if the company setting and the ledger integration are both on and the path names
    // program 1 or 2 of module 1 with its flag set.
    const TSessionState& state = NeededSession().State();
    return NeededSession().Company().MhHesEnt == 'E' && state.LedgerIntegration
        && std::ranges::any_of(path.Programs, [](const TProgramNo& each) {
               return each.module == 1 && each.program <= 2 && GetUserProgramYedek3Flag(each);
           });
}

void TOnayYollariFrm::btnKaydetClick(TComponent*)
{
    NeedRight(poChange);
    const TApprovalPath path = Entered();
    // With these fields empty the path is skipped, so that the switches can be saved alone. Steps
    // without a code still go in, to be asked for one.
    if (!path.Code.isEmpty() || !path.Steps.empty() || !path.Description.isEmpty() || path.Design || path.RiskOnly)
        SaveApprovalPath(path);  // which asks for the code
    const TApprovalSwitches switches{Acik->Checked(), Cevrimici->Checked(), ServisAdresi->Text().trimmed()};
    // Written only where they differ from the stored ones.
    if (switches != TApprovalSwitches::Load())
        switches.Save();
    // Reads the path back, so the form shows what was stored and shownCode takes the saved code.
    ShowPath(path.Code);
    // By now everything is saved; the warning takes the place of the notice and holds nothing
    // back.
    if (switches.On && HoldsUpInvoices(path))
        ShowMessageDialog(Msg(33066, "Invoices are posted to the ledger as they are saved"), mkWarning);
    else
        ShowMessageDialog(Msg(33064, "Saved."), mkNotice);
}

void TOnayYollariFrm::btnSilClick(TComponent*)
{
    NeedRight(poDelete);
    if (shownCode.isEmpty())
        RaiseWarning(Msg(33028, "Choose the approval path"));
    if (ShowMessageDialog(Msg(33065, "Delete the path %1?").arg(shownCode), mkYesNoLoss) != mrYes)
        return;
    // Deletes the path that the form holds by shownCode, the same one that the question named.
    DeleteApprovalPath(shownCode);
    ShowPath({});
}
