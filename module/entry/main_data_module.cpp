/*
 * Builds the menu from the program table and runs programs through it. A program chosen by hand,
 * by number or by a link ends in a click on the same item, so the right check in ProgramClick
 * holds for all three. A holder in the session keeps the one object: Of makes it at need, and End
 * or the end of the session frees it. The program list and the saved desktop menu are read from
 * the finished menu.
 */
#include "module/entry/main_data_module.h"
#include "module/core/messages/catalogue.h"
#include "module/core/plugins/services.h"
#include "module/core/rights/program_choice.h"
#include "module/core/rights/right_request.h"
#include "module/core/modules/version.h"
#include "module/core/rights/administrator.h"
#include "module/core/session/session.h"
#include "module/core/settings/desktop_settings.h"
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/link_opening.h"
#include "module/ui/reports/drafts/draft_engine.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/screen.h"
#include <set>

static const QString slot = "FaturaMainForm";

struct TDataModuleOfSession {  // goes with the session, unless somebody freed it before
    TRef<TFaturaMainForm> module;
    ~TDataModuleOfSession()
    {
        // End frees the module but leaves this holder in the session; the reference is empty then,
        // and a second Free is avoided.
        if (module)
            module->Free();
    }
};

// Links to the programs of this module open here; those of others need their libraries.
static void OpenForLink(TBasisClass& session, int module, int program, QString linkValues)
{
    if (TFaturaMainForm::Of(session).OpenWithValues(module, program, linkValues))
        return;
    // 12/4 is the one number outside the menu that is served; any other is refused with its
    // numbers, as in "(5/3)".
    if (module != 12 || program != 4)
        RaiseWarning(GetModuleMessageText(-9504) + QString(" (%1/%2)").arg(module).arg(program));
    ShowLinkedVoucher(linkValues);
}
static const bool linksOpen = (RegisterExport("FormKoprusu", "DoExecuteKorvanForm", OpenForLink), true);

TFaturaMainForm& TFaturaMainForm::Of(TBasisClass& session)
{
    auto own = session.GetInternalObject<TDataModuleOfSession>(slot);
    // After End the holder is still there with an empty reference, so both are tested. The new
    // holder is registered last: a constructor that throws leaves the slot as it was.
    if (!own || !own->module) {
        own = std::make_shared<TDataModuleOfSession>();
        own->module = New<TFaturaMainForm>(nullptr);
        session.RegisterInternalObject(slot, own);
    }
    return *own->module;
}

void TFaturaMainForm::End(TBasisClass& session)
{
    if (const auto own = session.GetInternalObject<TDataModuleOfSession>(slot); own && own->module)
        own->module->Free();
}

// MainMenu is declared before Menuler in the class, so it exists when Menuler takes it; the order
// of the two members must stay.
TFaturaMainForm::TFaturaMainForm(TComponent* owner) : TBasGFrmDM(owner), Menuler(new TModulMenuleri(*this, *MainMenu))
{
    SetName("FaturaMainForm");
    for (const TMenuGroup& group : MenuGroups()) {
        TMenuItem* item = MainMenu->Add(GetModuleMessageText(group.caption));
        item->SetName(group.name);
        for (const TProgramRow& row : ProgramTable())
            if (qstrcmp(row.group, group.name) == 0)
                item->Add(GetModuleMessageText(row.caption), Method(this, &TFaturaMainForm::ProgramClick))
                    ->SetName(row.name);
        if (item->Name() == "StandartRaporlar_Mi")
            AddUserReports(*item);
        item->Visible = !item->Items().empty();
    }
    MainMenu->Add(Menuler->Pencere);  // the last ones
    MainMenu->Add(Menuler->Yardim);
}

void TFaturaMainForm::AddUserReports(TMenuItem& reports)
{
    constexpr int invoices = 1;
    TRaporTaslakEngine drafts;
    // Without a database name nothing is loaded, the list stays empty and mnUserReports stays
    // null.
    if (!NeededSession().Login().database.empty())
        drafts.LoadModuleFreeReports(invoices);
    if (drafts.UserRaporTaslakBilgiList.empty())
        return;
    mnUserReports = reports.Insert(0, reports.Add(Msg(-6625, "User reports")));
    for (const TRaporTaslakBilgi& draft : drafts.UserRaporTaslakBilgiList) {
        TMenuItem* item = mnUserReports->Add(draft.RapForDataAciklama, Method(this, &TFaturaMainForm::UserReportClick));
        item->Tag = draft.RapForDataSirano;
        // Draft 12 for program 5 becomes "S3RRAPOR12__1__5". The table has no such name, so
        // FindProgram and the program list pass these items over.
        item->SetName(
            QString("S3RRAPOR%1__%2__%3").arg(item->Tag).arg(invoices).arg(draft.ModulRaporunaEklenecekProgNo));
    }
}

void TFaturaMainForm::UserReportClick(TComponent* item)
{
    if (const Verdict run = RunFreeReport(int(item->Tag)); !run)
        RaiseWarning(run.reason);
}

// Null for groups, user reports and the window and help menus, which have no row.
static const TProgramRow* RowOf(const TMenuItem& item)
{
    const auto& rows = ProgramTable();
    const auto row = std::find_if(
        rows.begin(), rows.end(), [&](const TProgramRow& one) { return item.Name() == one.name; });
    return row == rows.end() ? nullptr : &*row;
}

// Depth first, as the menu shows them. An item that cannot be chosen hides nothing behind it.
static TMenuItem* FindProgram(const TMenuItems& menu, int module, int program)
{
    for (TMenuItem* item : menu.Items()) {
        const TProgramRow* row = RowOf(*item);
        if (row && row->module == module && row->program == program && item->Enabled && item->Visible)
            return item;
        if (TMenuItem* deeper = FindProgram(*item, module, program))
            return deeper;
    }
    return nullptr;
}

// True tells that the item was clicked, not that a form opened: ProgramClick may have refused. A
// disabled or hidden item counts as missing.
bool TFaturaMainForm::Run(int module, int program)
{
    if (TMenuItem* item = FindProgram(*MainMenu, module, program)) {
        item->Click();
        return true;
    }
    ShowMessageDialog(QString("%1.%2 üzerinde  __%3__%4 isimli MenuItem Bulunamadı .")
                          .arg(Name(), MainMenu->Name())
                          .arg(module)
                          .arg(program),
        mkNotice);
    return false;
}

bool TFaturaMainForm::OpenWithValues(int module, int program, const QString& linkValues)
{
    TMenuItem* item = FindProgram(*MainMenu, module, program);
    if (!item)
        return false;
    const TForm* before = Screen().ActiveForm();
    {
        const TLinkOpening opening;
        item->Click();
    }
    // If the click was refused, the form that was active before is still active, and it must not
    // take values meant for another.
    if (auto* form = ActiveForm(); form && form != before)
        form->TakeLinkValues(linkValues);
    return true;
}

void TFaturaMainForm::ProgramClick(TComponent* sender)
{
    const TMenuItem& item = static_cast<TMenuItem&>(*sender);
    // RowOf cannot give null here as long as this handler is attached only to items named after a
    // table row, as the constructor does.
    const TProgramRow& row = *RowOf(item);
    AskAboutUser();
    if (const Verdict right = CheckDateLockForDate({row.module, row.program}, poView); !right) {
        TellRefusal({row.module, row.program}, right);
        return;
    }
    // Lasts to the end of the method, so the form is opened and its session checked under this
    // program's numbers.
    const ProgramScope program(row.module, row.program);
    NeededSession().SetMenuCaption(item.Caption);
    row.open(*this);
    if (TBasisKorForm* form = ActiveForm())
        form->CheckUserSession();
}

// Nested blocks, two spaces deeper at each level, with quotes doubled: Cari'ler becomes
// 'Cari''ler'. An item without a name is left out with everything below it; a hidden or disabled
// one is written.
static QString MenuText(const TMenuItems& menu, const QString& indent = {})
{
    QString text;
    for (const TMenuItem* item : menu.Items())
        if (!item->Name().isEmpty())
            text += indent + "object " + item->Name() + ": TMenuItem\n" + indent + "  Caption = '"
                + QString(item->Caption).replace('\'', "''") + "'\n" + MenuText(*item, indent + "  ") + indent
                + "end\n";
    return text;
}

void TFaturaMainForm::SaveDesktopMenu() const
{
    constexpr int invoices = 1;
    const QString key = GetDesktopMenuKey(invoices), text = MenuText(*MainMenu);
    // Written only when the text differs. The version comes second, so an exception while the menu
    // is saved leaves the old version standing.
    if (GetDesktopSettingItem(dsMenu, key).RegData != text)
        SaveDesktopSetting(dsMenu, text, key);
    if (const QString hash = GetDesktopHashKey(invoices);
        GetDesktopSettingItem(dsHash, hash).RegData != FormatVersion())
        SaveDesktopSetting(dsHash, FormatVersion(), hash);
}

std::vector<const TProgramRow*> OfferedProgramRows()
{
    std::vector<TProgramNo> all;
    for (const TProgramRow& row : ProgramTable())
        all.push_back({row.module, row.program});
    // Serves as a lookup: whatever order OfferedPrograms returns, the second pass gives the rows
    // in table order. The pointers stay valid because the table is static.
    std::set<std::pair<int, int>> offered;
    for (const TProgramNo program : OfferedPrograms(all))
        offered.emplace(program.module, program.program);
    std::vector<const TProgramRow*> rows;
    for (const TProgramRow& row : ProgramTable())
        if (offered.contains({row.module, row.program}))
            rows.push_back(&row);
    return rows;
}

static void CollectProgramMenuItems(
    const TMenuItems& menu, const std::vector<const TProgramRow*>& offered, QStringList& lines)
{
    for (const TMenuItem* item : menu.Items()) {
        // Items without a row give null, which is not among the offered, so groups are passed over
        // while their children are still visited.
        if (item->Enabled && item->Visible && std::ranges::find(offered, RowOf(*item)) != offered.end())
            lines.append(item->Name() + '=' + item->Caption);
        CollectProgramMenuItems(*item, offered, lines);
    }
}

QString TFaturaMainForm::ProgramList() const
{
    QStringList lines;
    CollectProgramMenuItems(*MainMenu, OfferedProgramRows(), lines);
    return lines.join('\n');
}

bool TFaturaMainForm::CloseForms()
{
    // References are collected first, because closing can free forms and change the list of
    // components.
    std::vector<TRef<TForm>> forms;
    for (int i = 0; i < ComponentCount(); i++)
        if (auto* form = dynamic_cast<TForm*>(Components(i)))
            forms.push_back(form);
    for (const TRef<TForm>& form : forms) {
        if (!form || !form->Visible())
            continue;
        form->Close();
        // Still there and visible: it refused. The rest are not asked, and those closed before
        // stay closed.
        if (form && form->Visible())
            return false;
    }
    return true;
}
