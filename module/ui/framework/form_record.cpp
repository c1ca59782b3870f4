/*
 * Keeps two arrays, which navigator buttons are open and which are shown, and carries out a click
 * on one of them. The SetDS family binds a query and picks a button pattern; the KorButonSet
 * family picks a new one from the state of that query. Both end in DBButonlari, which stores the
 * pattern, tells the host, works out the tools again and paints the navigator. A click comes in
 * through NavButtonClick, acts on the bound query or opens a tool, and for the first eight kinds
 * then hands the action to the form. Forms without a dataset bind nothing and act on that last
 * call alone.
 */
#include "module/ui/framework/form_record.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/data/dataset/row_json.h"
#include "module/ui/controls/edits.h"
#include "module/ui/dashboards/windows/form_visuals.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/data_module.h"
#include "module/ui/framework/navigator.h"
#include "module/ui/framework/status_notice.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/tools/record_tools.h"
#include "platform/database/errors.h"
#include "platform/ui/questions.h"

// The fill covers indices 0 to 9, nkFirst to nkLastValue. The tools from nkPrint on stay hidden
// until RefreshTools has run, and nkLastValue is open from the start because DBButonlari does not
// set it.
TFormRecord::TFormRecord(TBasisKorForm& owner) : TComponent(&owner), form(owner)
{
    enabled[nkLastValue] = true;
    std::fill_n(visible.begin(), nkPrint, true);
}

// --- binding

void TFormRecord::Bind(TDataSource* source)
{
    // A null source and a dataset of another class both end in the exception. It is thrown before
    // bound is touched, so a failed call leaves the earlier binding in place.
    auto* query = source ? dynamic_cast<TXQuery*>(source->DataSet()) : nullptr;
    if (!query)
        throw std::invalid_argument("the record navigator needs a query");
    bound = query;
    query->FOnPluginNotify = Method(this, &TFormRecord::RowWritten);
    query->fOnMasterFieldValuesChanged = Method(this, &TFormRecord::KeyFieldsChanged);
}

// Relies on the order of the state enum: dsEdit and whatever follows it count as editing.
bool TFormRecord::Editing() const { return bound && bound->State() >= dsEdit; }

void TFormRecord::SetDS(TDataSource* source)
{
    Bind(source);
    form.EnableDbNavigationMenu();
    // The form may bind a query that is already being edited; post and cancel must then be open at
    // once, and insert and delete closed.
    DBButonlari(Editing() ? TButtonSet{1, 1, 1, 1, 0, 0, 1, 1} : TButtonSet{1, 1, 1, 1, 1, 1, 0, 0});
}

void TFormRecord::SetDSNotDelete(TDataSource* source)
{
    Bind(source);
    form.EnableDbNavigationMenu();
    DBButonlari({1, 1, 1, 1, 1, 0, 0, 0});
}

void TFormRecord::SetDSNotInsert(TDataSource* source)
{
    Bind(source);
    DBButonlari({1, 1, 1, 1, 0, 0, 1, 1});
}

void TFormRecord::SetDSOnlyIzle(TDataSource* source)
{
    Bind(source);
    DBButonlari({1, 1, 1, 1, 0, 0, 0, 0});
}

void TFormRecord::SetParamDS(TDataSource* source)
{
    Bind(source);
    DBButonlari({0, 0, 0, 0, 0, 0, 1, 1});
}

void TFormRecord::SetCustomDS(const TButtonSet& buttons)
{
    // Unbinding comes first, since DBButonlari reads bound to decide on nkUser and would otherwise
    // judge it by the previous query.
    bound = {};
    form.EnableDbNavigationMenu();
    DBButonlari(buttons);
}

void TFormRecord::ResetDS()
{
    bound = {};
    DBButonlari({});
}

void TFormRecord::KorButonSet()
{
    if (!bound || !bound->Active())
        return;
    form.EnableDbNavigationMenu();
    DBButonlari(Editing() ? TButtonSet{0, 0, 0, 0, 0, 0, 1, 1} : TButtonSet{1, 1, 1, 1, 1, 1, 0, 0});
}

void TFormRecord::KorButonSetNotDelete()
{
    if (bound && bound->Active())
        DBButonlari(Editing() ? TButtonSet{0, 0, 0, 0, 0, 0, 1, 1} : TButtonSet{1, 1, 1, 1, 1, 0, 0, 0});
}

void TFormRecord::KorButonSetNotInsert()
{
    if (bound)
        DBButonlari(Editing() ? TButtonSet{0, 0, 0, 0, 0, 0, 1, 1} : TButtonSet{1, 1, 1, 1, 0, 0, 0, 0});
}

void TFormRecord::KorButonSetOnlyIzle()
{
    if (bound)
        DBButonlari(Editing() ? TButtonSet{} : TButtonSet{1, 1, 1, 1, 0, 0, 0, 0});
}

void TFormRecord::KorButonSetParam()
{
    // Outside editing the two 2s keep post and cancel as they were: after SetParamDS, which opened
    // them, they stay open although nothing has been changed yet.
    if (bound && bound->Active())
        DBButonlari(Editing() ? TButtonSet{0, 0, 0, 0, 0, 0, 1, 1} : TButtonSet{0, 0, 0, 0, 0, 0, 2, 2});
}

void TFormRecord::KorButonSetOnlyPost()
{
    if (bound && bound->Active())
        DBButonlari({0, 0, 0, 0, 0, 0, 1, 0});
}

// --- states

static constexpr const char* UserFields[] = {"KAYITYAPANKUL", "KAYITTARIHI", "DUZELTMEYAPANKUL", "DUZELTMETARIHI"};

void TFormRecord::DBButonlari(const TButtonSet& buttons)
{
    // A 2 skips the assignment, so {0,0,0,0,0,0,2,2} closes six buttons and keeps the last two.
    for (size_t kind = 0; kind < buttons.size(); kind++)
        if (buttons[kind] != 2)
            enabled[kind] = buttons[kind];
    // A row that is still being inserted has no recorded users to show, and a table with none of
    // the four fields never has.
    enabled[nkUser] = bound && bound->Active() && bound->State() != dsInsert
        && std::ranges::any_of(UserFields, [&](const char* name) { return bound->FindField(name); });
    // The host can be told before the tools are worked out, because it hears only of kinds up to
    // nkLastValue and RefreshTools changes only those after it.
    TellHost();
    RefreshTools();
    ShowStates();
}

void TFormRecord::TellHost() const
{
    for (int kind = 0; Host && form.Active() && kind <= nkLastValue; kind++)
        Host->NavigatorChanged(kind, enabled[size_t(kind)]);
}

// Locking is a right of its own, given under another program's number.
static TProgramNo LockRightOf(TProgramNo program)
{
    using Numbers = std::map<int, int>;
    // Program 4 gives 163 in module 1, 314 in module 12 and 29 in any other module. A program that
    // its map does not list, such as 5 in module 1, is asked under its own number.
    static const Numbers invoices{
        {1, 160}, {2, 161}, {3, 162}, {4, 163}, {7, 154}, {8, 155}, {11, 164}, {12, 166}, {75, 165}},
        module12{{4, 314}}, others{{1, 71}, {4, 29}, {12, 70}};
    const Numbers& numbers = program.module == 1 ? invoices : program.module == 12 ? module12 : others;
    const auto found = numbers.find(program.program);
    return {program.module, found == numbers.end() ? program.program : found->second};
}

bool TFormRecord::CheckAndGetLockButtonEnabled() const
{
    if (!CurrentSession())
        return false;
    const TProgramNo program{form.KorMdlNo, form.KorPrgNo};
    try {
        // The conditions stop at the first that fails, so the right is read only for a program
        // that has the lock tool and whose form permits it. Only database errors become false;
        // other exceptions pass on to the caller.
        return HasRecordTool("TBLLOCKEDDATA_MAPPING", program) && form.CheckLockBtnEnable()
            && CheckDateLockForDate(LockRightOf(program), poRecord);
    } catch (const EKorDataBaseError&) {  // a right that cannot be read is none
        return false;
    }
}

// The tables of the company say which programs have them.
void TFormRecord::RefreshTools()
{
    const TBasisClass* session = CurrentSession();
    const TProgramNo program{form.KorMdlNo, form.KorPrgNo};
    visible[nkLog] = session && session->State().LogSystemActive == 'E' && HasRecordTool("KORVANLOG_MAPPING", program)
        && CheckDateLockForDate({27, 99}, poView);
    visible[nkPrint] = form.HasPrintKey();
    visible[nkTag] = HasRecordTool("HASHTAGTABLEVIEW_MAPPING", program);
    // Reads the entry set just above, so the tag line has to stay before this one.
    visible[nkLink] = visible[nkTag] && TKorFormlinkFactory::GetLinkAction(program.module, program.program) != ActNone;
    visible[nkLock] = HasRecordTool("TBLLOCKEDDATA_MAPPING", program);
    visible[nkDataImport] = form.EnableDragDropExcelImport() > 0;
    visible[nkDataVisualization] = session && session->State().KorvanUrunNumarasi == 0 && HasVisuals(form);
    // A tool is open exactly when it is shown, except the lock: the line after the loop overwrites
    // its entry, so that it can be visible and still closed.
    for (int kind = nkPrint; kind < nkCount; kind++)
        enabled[size_t(kind)] = visible[size_t(kind)];
    enabled[nkLock] = CheckAndGetLockButtonEnabled();
}

void TFormRecord::ShowStates()
{
    // Without a navigator the arrays still hold the states, and ButtonEnabled and ButtonVisible
    // answer from them.
    TKorvanFormNavigator* navigator = form.FormNavigator();
    if (!navigator)
        return;
    for (int kind = 0; kind < nkCount; kind++) {
        navigator->SetButtonEnable(TNavKind(kind), enabled[size_t(kind)]);
        navigator->SetButtonVisible(TNavKind(kind), visible[size_t(kind)]);
    }
    navigator->Arrange();
}

void TFormRecord::UpdateLockButtonEnabled()
{
    // Leaves before the right is read, as there is no button to show the answer on.
    if (!form.FormNavigator())
        return;
    enabled[nkLock] = CheckAndGetLockButtonEnabled();
    ShowStates();
}

// --- actions

void TFormRecord::NavigateDataset(TNavAction action)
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

void TFormRecord::NavButtonClick(TNavKind kind)
{
    // Indexed by TNavKind, so the order must follow the first eight kinds of the enum: nkPost is 6
    // and finds naPost. The kinds from nkUser, 8, go to the switch below.
    static constexpr TNavAction actions[] = {naFirst, naPrior, naNext, naLast, naInsert, naDelete, naPost, naCancel};
    if (!enabled[kind])
        return;
    if (kind < std::size(actions)) {
        if (kind == nkDelete && form.DocumentDateLocked()) {
            ShowMessageDialog(GetModuleMessageText(-22), mkNotice);
            return;
        }
        // The action may close and destroy the form, and this object with it, since the form owns
        // it. After the call only the local reference may be used, not the member form.
        const TRef<TBasisKorForm> alive(&form);
        NavigateDataset(actions[kind]);
        if (alive)
            alive->KorDSMes(actions[kind]);
        return;
    }
    switch (kind) {
    case nkUser: return ShowRecordUsers();
    case nkLastValue:
        // Other controls get the key Ctrl+Right through the form, the one that the key help lists
        // for the last value.
        if (auto* edit = dynamic_cast<TDBKEdit*>(form.ActiveControl()))
            edit->SonDegerYaz();
        else
            form.Key(VK_RIGHT, ssCtrl);
        return;
    case nkPrint:
        if (!form.Key('P', ssCtrl))
            TellInStatusLine(form, Msg(-20043, "Open the document first"));
        return;
    case nkLog: return LogAc(form);
    case nkTag: return ShowTagEditor(form, nttData);
    case nkLink: return CopyLink(form);
    case nkLock: return ShowRecordLock(form);
    case nkDataImport: return form.DataImportWizardShow();
    // Only nkDataVisualization is left for this branch.
    default: return ShowDV(form);
    }
}

void TFormRecord::ShowRecordUsers()
{
    QStringList lines;
    // Fields that the query lacks are skipped; where none is found, or nothing is bound, no dialog
    // opens.
    for (const char* name : UserFields)
        if (const TField* field = bound ? bound->FindField(name) : nullptr)
            lines += QString("%1=%2").arg(QLatin1StringView(name),
                field->DataType() == ftDateTime ? DateTimeText(field->AsDateTime()) : field->AsString());
    if (!lines.isEmpty())
        ShowMessageDialog(lines.join('\n'), mkNotice);
}

// --- what others hear

void TFormRecord::RowWritten(TXKorSet& set, int kind)
{
    // The cast holds because Bind attaches this handler to a TXQuery only. The row is turned into
    // JSON only when there is a host and a data module to pass it on.
    if (TBasGFrmDM* module = Host ? form.GetMainForm() : nullptr)
        module->NotifyDataForPlugins(kind, QueryFieldsToJsonText(static_cast<TXQuery&>(set)));
}

void TFormRecord::KeyFieldsChanged(TXKorSet&)
{
    if (form.Active())
        form.MasterFieldValuesChanged();
}
