#include "module/ui/framework/data_module.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/data/dataset/row_json.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/navigator.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/dashboards/windows/form_visuals.h"
#include "module/ui/tools/record_tools.h"
#include "platform/database/errors.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

static const QString slot = "DataModule";
using TSlot = TRef<TBasGFrmDM>;

TBasGFrmDM::TBasGFrmDM(TComponent* owner) : TDataModule(owner)
{
    enabled[nkLastValue] = true;
    std::fill_n(visible.begin(), nkLog, true);
    if (TBasisClass* session = CurrentSession())
        session->RegisterInternalObject(slot, std::make_shared<TSlot>(this));
}

TBasGFrmDM::~TBasGFrmDM() = default;

TBasGFrmDM* TBasGFrmDM::OfThread()
{
    const TBasisClass* session = CurrentSession();
    const auto kept = session ? session->GetInternalObject<TSlot>(slot) : nullptr;
    return kept ? kept->get() : nullptr;
}

TBasGFrmDM* TKorvanMainFormDispatcher::GetBasGFrm(const TComponent* component)
{
    auto* owner = component ? dynamic_cast<TBasGFrmDM*>(component->Owner()) : nullptr;
    return owner ? owner : TBasGFrmDM::OfThread();
}

TBasisKorForm* TBasGFrmDM::ActiveForm() const { return dynamic_cast<TBasisKorForm*>(Screen().ActiveForm()); }

// --- binding

void TBasGFrmDM::Bind(TDataSource* source)
{
    auto* query = source ? dynamic_cast<TXQuery*>(source->DataSet()) : nullptr;
    if (!query)
        throw std::invalid_argument("the record navigator needs a query");
    custom = false;
    bound = query;
    query->FOnPluginNotify = Method(this, &TBasGFrmDM::RowWritten);
    query->fOnMasterFieldValuesChanged = Method(this, &TBasGFrmDM::KeyFieldsChanged);
}

bool TBasGFrmDM::Editing() const { return bound && bound->State() >= dsEdit; }

void TBasGFrmDM::SetDS(TDataSource* source)
{
    Bind(source);
    if (TBasisKorForm* form = ActiveForm())
        form->EnableDbNavigationMenu();
    DBButonlari(Editing() ? TButtonSet{1, 1, 1, 1, 0, 0, 1, 1} : TButtonSet{1, 1, 1, 1, 1, 1, 0, 0});
}

void TBasGFrmDM::SetDSNotDelete(TDataSource* source)
{
    Bind(source);
    if (TBasisKorForm* form = ActiveForm())
        form->EnableDbNavigationMenu();
    DBButonlari({1, 1, 1, 1, 1, 0, 0, 0});
}

void TBasGFrmDM::SetDSNotInsert(TDataSource* source)
{
    Bind(source);
    DBButonlari({1, 1, 1, 1, 0, 0, 1, 1});
}

void TBasGFrmDM::SetDSOnlyIzle(TDataSource* source)
{
    Bind(source);
    DBButonlari({1, 1, 1, 1, 0, 0, 0, 0});
}

void TBasGFrmDM::SetParamDS(TDataSource* source)
{
    Bind(source);
    DBButonlari({0, 0, 0, 0, 0, 0, 1, 1});
}

void TBasGFrmDM::SetCustomDS(TBasisKorForm& form, const TButtonSet& buttons)
{
    bound = {};
    custom = true;
    form.EnableDbNavigationMenu();
    DBButonlari(buttons);
}

void TBasGFrmDM::ResetDS()
{
    bound = {};
    DBButonlari({});
}

void TBasGFrmDM::KorButonSet()
{
    if (!bound || !bound->Active())
        return;
    if (TBasisKorForm* form = ActiveForm(); form && ServesForm(*form))
        form->EnableDbNavigationMenu();
    DBButonlari(Editing() ? TButtonSet{0, 0, 0, 0, 0, 0, 1, 1} : TButtonSet{1, 1, 1, 1, 1, 1, 0, 0});
}

void TBasGFrmDM::KorButonSetNotDelete()
{
    if (bound && bound->Active())
        DBButonlari(Editing() ? TButtonSet{0, 0, 0, 0, 0, 0, 1, 1} : TButtonSet{1, 1, 1, 1, 1, 0, 0, 0});
}

void TBasGFrmDM::KorButonSetNotInsert()
{
    if (bound)
        DBButonlari(Editing() ? TButtonSet{0, 0, 0, 0, 0, 0, 1, 1} : TButtonSet{1, 1, 1, 1, 0, 0, 0, 0});
}

void TBasGFrmDM::KorButonSetOnlyIzle()
{
    if (bound)
        DBButonlari(Editing() ? TButtonSet{} : TButtonSet{1, 1, 1, 1, 0, 0, 0, 0});
}

void TBasGFrmDM::KorButonSetParam()
{
    if (bound && bound->Active())
        DBButonlari(Editing() ? TButtonSet{0, 0, 0, 0, 0, 0, 1, 1} : TButtonSet{0, 0, 0, 0, 0, 0, 2, 2});
}

void TBasGFrmDM::KorButonSetOnlyPost()
{
    if (bound && bound->Active())
        DBButonlari({0, 0, 0, 0, 0, 0, 1, 0});
}

// --- states

void TBasGFrmDM::Enable(TNavKind kind, bool on)
{
    enabled[kind] = on;
    if (Host)
        Host->NavigatorChanged(kind, on);
}

static constexpr const char* UserFields[] = {"KAYITYAPANKUL", "KAYITTARIHI", "DUZELTMEYAPANKUL", "DUZELTMETARIHI"};

void TBasGFrmDM::DBButonlari(const TButtonSet& buttons)
{
    for (size_t kind = 0; kind < buttons.size(); kind++)
        if (buttons[kind] != 2)
            Enable(TNavKind(kind), buttons[kind]);
    Enable(nkUser, bound && bound->Active() && std::ranges::any_of(UserFields, [&](const char* name) {
        return bound->FindField(name);
    }));
    RefreshTools();
    ShowStates();
}

// Locking is a right of its own, given under another program's number.
static TProgramNo LockRightOf(TProgramNo program)
{
    using Numbers = std::map<int, int>;
    static const Numbers invoices{
        {1, 160}, {2, 161}, {3, 162}, {4, 163}, {7, 154}, {8, 155}, {11, 164}, {12, 166}, {75, 165}},
        module12{{4, 314}}, others{{1, 71}, {4, 29}, {12, 70}};
    const Numbers& numbers = program.module == 1 ? invoices : program.module == 12 ? module12 : others;
    const auto found = numbers.find(program.program);
    return {program.module, found == numbers.end() ? program.program : found->second};
}

bool TBasGFrmDM::CheckAndGetLockButtonEnabled(TBasisKorForm* form) const
{
    if (!form || !CurrentSession())
        return false;
    const TProgramNo program{form->KorMdlNo, form->KorPrgNo};
    try {
        return HasRecordTool("TBLLOCKEDDATA_MAPPING", program) && form->CheckLockBtnEnable()
            && CheckDateLockForDate(LockRightOf(program), poRecord);
    } catch (const EKorDataBaseError&) {  // a right that cannot be read is none
        return false;
    }
}

// Tools of the record: the tables of the company say which programs have them.
void TBasGFrmDM::RefreshTools(TBasisKorForm* form)
{
    if (!form)
        form = ActiveForm();
    const TBasisClass* session = CurrentSession();
    const TProgramNo program = form ? TProgramNo{form->KorMdlNo, form->KorPrgNo} : TProgramNo();
    visible[nkLog] = form && session && session->State().LogSystemActive == 'E'
        && HasRecordTool("KORVANLOG_MAPPING", program) && CheckDateLockForDate({27, 99}, poView);
    visible[nkTag] = form && HasRecordTool("HASHTAGTABLEVIEW_MAPPING", program);
    visible[nkLink] = visible[nkTag] && TKorFormlinkFactory::GetLinkAction(program.module, program.program) != ActNone;
    visible[nkLock] = form && HasRecordTool("TBLLOCKEDDATA_MAPPING", program);
    visible[nkDataImport] = form && form->EnableDragDropExcelImport() > 0;
    visible[nkDataVisualization] = form && session && session->State().KorvanUrunNumarasi == 0 && HasVisuals(*form);
    for (int kind = nkLog; kind < nkCount; kind++)
        enabled[size_t(kind)] = visible[size_t(kind)];
    enabled[nkLock] = CheckAndGetLockButtonEnabled(form);
}

void TBasGFrmDM::ShowStates()
{
    TBasisKorForm* form = ActiveForm();
    TKorvanFormNavigator* navigator = form ? form->FormNavigator() : nullptr;
    for (int kind = 0; navigator && kind < nkCount; kind++) {
        navigator->SetButtonEnable(TNavKind(kind), enabled[size_t(kind)] && (kind > nkUser || ServesForm(*form)));
        navigator->SetButtonVisible(TNavKind(kind), ButtonVisible(TNavKind(kind)));
    }
    if (navigator)
        navigator->Arrange();
}

void TBasGFrmDM::UpdateLockButtonEnabled()
{
    TBasisKorForm* form = ActiveForm();
    enabled[nkLock] = CheckAndGetLockButtonEnabled(form);
    ShowStates();
}

// --- actions

void TBasGFrmDM::NavigateDataset(TNavAction action)
{
    if (!bound)
        return;
    switch (action) {
    case naFirst: return bound->First();
    case naLast: return bound->Last();
    case naNext: return bound->Next(true);
    case naPrior: return bound->Prior(true);
    case naInsert: return bound->Insert();
    case naCancel: return bound->Cancel();
    case naPost: return bound->Post();
    case naDelete: return bound->Delete();
    }
}

void TBasGFrmDM::NavButtonClick(TNavKind kind)
{
    static constexpr TNavAction actions[] = {naFirst, naPrior, naNext, naLast, naInsert, naDelete, naPost, naCancel};
    TRef<TBasisKorForm> form(ActiveForm());
    if (!enabled[kind] || (kind <= nkUser && !(form && ServesForm(*form))))  // the record is that of another form
        return;
    if (kind == nkDelete && form && form->DocumentDateLocked()) {
        ShowMessageDialog(GetModuleMessageText(-22), mkNotice);
        return;
    }
    if (kind < std::size(actions)) {
        NavigateDataset(actions[kind]);
        if (form)
            form->KorDSMes(actions[kind]);
    } else if (kind == nkUser)
        ShowRecordUsers();
    else if (form && kind > nkLastValue)
        switch (kind) {
        case nkLog: return LogAc(*form);
        case nkTag: return ShowTagEditor(*form, nttData);
        case nkLink: return CopyLink(*form);
        case nkLock: return ShowRecordLock(*form);
        case nkDataImport: return form->DataImportWizardShow();
        default: return ShowDV(*form);
        }
    else if (kind == nkLastValue && form) {
        if (auto* edit = dynamic_cast<TDBKEdit*>(form->ActiveControl()))
            edit->SonDegerYaz();
        else
            form->Key(VK_RIGHT, ssCtrl);
    }
}

void TBasGFrmDM::ShowRecordUsers()
{
    QStringList lines;
    for (const char* name : UserFields)
        if (const TField* field = bound ? bound->FindField(name) : nullptr)
            lines += QString("%1=%2").arg(QLatin1StringView(name),
                field->DataType() == ftDateTime ? DateTimeText(field->AsDateTime()) : field->AsString());
    if (!lines.isEmpty())
        ShowMessageDialog(lines.join('\n'), mkNotice);
}

// --- what others hear

void TBasGFrmDM::NotifyDataForPlugins(int kind, const QString& json)
{
    if (Host && ActiveForm())
        Host->PlugInEvent(kind, json);
}

void TBasGFrmDM::RowWritten(TXKorSet& set, int kind)
{
    if (Host)
        NotifyDataForPlugins(kind, QueryFieldsToJsonText(static_cast<TXQuery&>(set)));
}

void TBasGFrmDM::KeyFieldsChanged(TXKorSet&)
{
    if (TBasisKorForm* form = ActiveForm(); form && ServesForm(*form))
        form->MasterFieldValuesChanged();
}

void TBasGFrmDM::YazStatusBar(const QString& text)
{
    if (TBasisKorForm* form = ActiveForm())
        if (auto* bar = dynamic_cast<TStatusBar*>(form->FindComponent("StatusBarInfo")))
            bar->SetPanel(0, text);
    if (Host)
        Host->Notify(text);
}

// --- keys

bool TBasGFrmDM::ServesForm(const TBasisKorForm& form) const
{
    const TComponent* owner = bound ? bound->Owner() : nullptr;
    return custom || owner == &form || (owner && dynamic_cast<const TFrame*>(owner) && owner->Owner() == &form);
}

// A dialog above a list must not move the list: the dataset follows the keys of its own form only. The form hears of
// them in any case.
void TBasGFrmDM::OnChildFormKeyDown(uint16_t key, unsigned shift, TBasisKorForm& form)
{
    const TRef<TBasisKorForm> alive(&form);
    auto move = [&](TNavAction action, TNavKind button, bool allowed = true) {
        if (allowed && ServesForm(form) && enabled[button])
            NavigateDataset(action);
        if (alive)
            form.KorDSMes(action);
    };
    const bool inGrid = !form.ActiveControl() || form.ActiveControl()->InheritsFrom("TCustomGrid");
    if (shift == ssCtrl) {
        if (key == VK_HOME || key == VK_END)
            return move(key == VK_HOME ? naFirst : naLast, key == VK_HOME ? nkFirst : nkLast);
        if (Host && !form.Modal() && key == 'F')
            Host->KeyPressed(THostKey::Search, 0);
        if (Host && (key == 'D' || key == 'E'))
            Host->KeyPressed(THostKey::Desk, key == 'D');
        return;
    }
    if (shift == (ssCtrl | ssAlt) && key == 'K')
        ShowKarekodBarkodReader(form);
    // G stands in for F on keyboards where Ctrl+Alt+F types a sign
    if (shift == (ssCtrl | ssAlt) && (key == 'F' || key == 'G') && Host && !form.Modal())
        Host->KeyPressed(THostKey::Search, 1);
    if (shift)
        return;
    switch (key) {
    case VK_NEXT: return move(naNext, nkNext, !inGrid);
    case VK_PRIOR: return move(naPrior, nkPrior, !inGrid);
    case VK_F5: return move(naPost, nkPost);
    case VK_F6: return move(naCancel, nkCancel);
    case VK_F7: return form.DocumentDateLocked() ? void() : move(naDelete, nkDelete);
    case VK_F8: return move(naInsert, nkInsert);
    default: return;
    }
}
