#include "suite/companies/user_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/rights/program_choice.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

GRID_FIELDS(TAccount, GRID_FIELD(Name, .msg = 42044, .width = 120), GRID_FIELD(FullName, .msg = 42045, .width = 190))
GRID_FIELDS(TRightRow, GRID_FIELD(Menu, .msg = 42070, .width = 130), GRID_FIELD(Name, .msg = 42071, .width = 240),
    GRID_FIELD(All, .msg = 42072, .width = 60, .editable = true),
    GRID_FIELD(View, .msg = 42073, .width = 60, .editable = true),
    GRID_FIELD(Record, .msg = 42074, .width = 60, .editable = true),
    GRID_FIELD(Change, .msg = 42075, .width = 70, .editable = true),
    GRID_FIELD(Delete, .msg = 42076, .width = 60, .editable = true),
    GRID_FIELD(Print, .msg = 42077, .width = 100, .editable = true),
    GRID_FIELD(Excel, .msg = 42078, .width = 60, .editable = true), GRID_FIELD(Source, .msg = 42079, .width = 90),
    GRID_FIELD(First, .msg = 42080, .width = 90, .editable = true),
    GRID_FIELD(Last, .msg = 42081, .width = 90, .editable = true),
    GRID_FIELD(Posting, .msg = 42082, .width = 130, .editable = true, .as = gcDropDown),
    GRID_FIELD(Reversal, .msg = 42083, .width = 130, .editable = true, .as = gcDropDown))

// In the order of the letters that are stored: none, E, H.
static QStringList OwnWays() { return {Msg(42084, "As the company"), Msg(42085, "Yes"), Msg(42086, "No")}; }
static const QStringList OwnWayLetters{"", "E", "H"};

TKullaniciFrm::TKullaniciFrm(TComponent* owner)
    : TYonetimFrm(owner, "KullaniciFrm", {.tag = 42011, .width = 1240, .height = 640, .catalogue = 1})
{
    for (const Ctl<TEdit>& secret : {std::cref(Parola), std::cref(ParolaTekrar)})
        secret.get()->SetPasswordChar(u'•');
    Grup->SetStyle(csDropDownList);
    Vekil->SetStyle(csDropDownList);
    VekaletGrp->SetVisible(NeededSession().State().KulHakDevir);
    Subeler->SetWidth(360);
    Subeler->SetHeight(140);
    btnKaydet->SetKorButtonType(kbtnSaveRap);
    btnSil->SetKorButtonType(kbtnDelete);
    btnKapat->SetKorButtonType(kbtnClose);
    btnKapat->Cancel = true;

    const auto offer = [this](TProgramNo program, QString menu, QString name) {
        if (IsForAdministrators(program))
            return;
        auto row = std::make_unique<TRightRow>();
        row->Module = program.module;
        row->Program = program.program;
        row->Menu = menu.remove('&');
        row->Name = name.remove('&');
        rights.push_back(std::move(row));
    };
    for (const TMenuGroup& menu : MenuGroups())
        for (const TProgramRow& program : ProgramTable())
            if (qstrcmp(program.group, menu.name) == 0)
                offer({program.module, program.program}, InvoiceText(menu.caption), InvoiceText(program.caption));
    const auto named = GetCachedParamQueryBySQL("PROGRAM");  // more than the menu has
    for (int i = 0; i < named->RowCount(); i++)
        if (const TProgramNo program{named->Integer("MODUL_NO", i), named->Integer("PROGRAM_NO", i)};
            !HasProgram(program.module, program.program))
            offer(program, Msg(42062, "Within programs"), GetProgramName(program));
    Yetkiler->SaveLayoutEnable = false;
    Yetkiler->GenerateColums<TRightRow>();
    Yetkiler->BindToList(shownRights);
    for (const char* column : {"Posting", "Reversal"})
        Yetkiler->GetColumnByPropName(column)->Choices = OwnWays();
    Yetkiler->OnEdited = Method(this, &TKullaniciFrm::RightEdited);

    const CachedRows places(
        Database().run("select sube_kodu, unvan from tblsubeler where aktif = 'E' and sube_kodu >= 0 order by 1"));
    for (int i = 0; i < places.RowCount(); i++) {
        branches.emplace_back(places.Integer("SUBE_KODU", i), places.Text("UNVAN", i));
        Subeler->Items.Add(QString("%1  %2").arg(branches.back().first).arg(branches.back().second));
    }
    SubeGrp->SetVisible(branches.size() > 1);
    Read();
    Liste->BindToList(accounts);
    Choose(0);
}

void TKullaniciFrm::Read()
{
    accounts.clear();
    for (const TAccount& account : ReadAccounts())
        accounts.push_back(std::make_unique<TAccount>(account));
    accounts.push_back(
        std::make_unique<TAccount>(TAccount{.Number = Everybody, .IsGroup = true, .Name = Msg(42087, "(Everybody)")}));
    for (const Ctl<TKorComboBox>& choice : {std::cref(Grup), std::cref(Vekil)}) {
        choice.get()->Items.Clear();
        choice.get()->Values.Clear();
        choice.get()->Items.Add(Msg(42088, "(none)"));
        choice.get()->Values.Add("0");
    }
    for (const auto& account : accounts)
        if (account->Number != Everybody) {
            TKorComboBox& choice = account->IsGroup ? *Grup : *Vekil;
            choice.Items.Add(account->FullName.isEmpty() ? account->Name : account->FullName);
            choice.Values.Add(QString::number(account->Number));
        }
    Liste->ApplyChanges();
}

void TKullaniciFrm::ShowRecord(int record)
{
    if (record >= 0)
        ShowAccount(*accounts.at(size_t(record)));
}

void TKullaniciFrm::Begin(bool group)
{
    if (!MayLeave())
        return;
    Choose(-1);
    ShowAccount({.IsGroup = group, .Branches = {NeededSession().Branch()}});
    Sayfalar->SetActivePage(BilgiTS);
    FocusLater(Isim);
}

void TKullaniciFrm::ShowAccount(const TAccount& account)
{
    shown = account;
    const bool user = !account.IsGroup, somebody = account.Number != Everybody;
    Isim->SetText(account.Name);
    IsimSoyad->SetText(account.FullName);
    EPosta->SetText(account.Email);
    CepTel->SetText(account.Phone);
    Grup->SetValue(QString::number(account.Group));
    Yonetici->SetChecked(account.Administrator);
    Aktif->SetChecked(account.Active);
    Vekil->SetValue(QString::number(account.Deputy));
    for (const auto& [field, day] : {std::pair{VekilIlk.get(), account.AwayFrom}, {VekilSon.get(), account.AwayUntil}})
        field->SetDate(account.Deputy ? day.date() : QDate::currentDate());
    Parola->SetText({});
    ParolaTekrar->SetText({});
    for (size_t i = 0; i < branches.size(); i++)
        Subeler->SetChecked(int(i), std::ranges::find(account.Branches, branches[i].first) != account.Branches.end());
    for (TWinControl* field : std::initializer_list<TWinControl*>{Isim, IsimSoyad})
        field->SetEnabled(somebody);
    for (TWinControl* field : std::initializer_list<TWinControl*>{
             EPosta, CepTel, Grup, Yonetici, Aktif, Vekil, VekilIlk, VekilSon, Parola, ParolaTekrar, Subeler})
        field->SetEnabled(user);
    btnSil->SetEnabled(account.Number < Everybody);
    for (const auto& row : rights)
        row->Edited = false;
    ReadRightsOf(account);
    SearchChanged(nullptr);
}

TAccount TKullaniciFrm::Typed() const
{
    TAccount account = shown;
    account.Name = Isim->Text().trimmed();
    account.FullName = IsimSoyad->Text().trimmed();
    account.Email = EPosta->Text().trimmed();
    account.Phone = CepTel->Text().trimmed();
    account.Group = Grup->Value().toInt();
    account.Administrator = Yonetici->Checked();
    account.Active = Aktif->Checked();
    account.Deputy = Vekil->Value().toInt();
    account.AwayFrom = account.Deputy ? VekilIlk->Date().startOfDay() : shown.AwayFrom;
    account.AwayUntil = account.Deputy ? VekilSon->Date().startOfDay() : shown.AwayUntil;
    if (account.IsGroup)
        return account;
    // A branch that was closed is not offered, and stays.
    std::erase_if(account.Branches, [&](int branch) {
        return std::ranges::find(branches, branch, &std::pair<int, QString>::first) != branches.end();
    });
    for (size_t i = 0; i < branches.size(); i++)
        if (Subeler->Checked(int(i)))
            account.Branches.push_back(branches[i].first);
    std::ranges::sort(account.Branches);
    return account;
}

bool TKullaniciFrm::Changed()
{
    Yetkiler->EndEdit(true);
    return Typed() != shown || !Parola->Text().isEmpty() || !EditedRights().empty();
}

void TKullaniciFrm::Save()
{
    if (Parola->Text() != ParolaTekrar->Text())
        RaiseWarning(Msg(42089, "The two passwords differ."));
    const bool leaves = shown.Active && !Aktif->Checked();
    const int number = SaveAccount(Typed(), shown, Parola->Text(), EditedRights());
    Read();
    ChooseKey(number);
    if (const QString paths = leaves ? ApprovalPathsOf(number) : QString(); !paths.isEmpty())
        ShowMessageDialog(Msg(42098, "Records still wait for %1 on these").arg(shown.Name, paths), mkNotice);
    if (const QString tasks = leaves ? TasksOf(number) : QString(); !tasks.isEmpty())
        ShowMessageDialog(Msg(42408, "These scheduled tasks of %1 run no more").arg(shown.Name, tasks), mkNotice);
}

void TKullaniciFrm::DeleteClick(TComponent*)
{
    if (ShowMessageDialog(Msg(42090, "Delete the group %1 and its rights?").arg(shown.Name), mkYesNoLoss) != mrYes)
        return;
    DeleteGroup(shown.Number);
    Read();
    Choose(0);
}

// --- rights

void TKullaniciFrm::GroupChosen(TComponent*)
{
    ReadRightsOf(Typed());
    Yetkiler->ApplyChanges();
}

static void Complete(TRightRow& row)
{
    row.All = row.View && row.Record && row.Change && row.Delete && row.Excel && row.Print;
}

void TKullaniciFrm::ReadRightsOf(const TAccount& account)
{
    QHash<std::pair<int, int>, TProgramRights> stored;
    for (const TProgramRights& one : ReadRights(account))
        stored.insert({one.Module, one.Program}, one);
    for (const auto& row : rights) {
        if (row->Edited)
            continue;
        static_cast<TProgramRights&>(*row) = stored.value(
            {row->Module, row->Program}, {.Module = row->Module, .Program = row->Program});
        row->Posting = OwnWays().value(OwnWayLetters.indexOf(row->PostAtOnce));
        row->Reversal = OwnWays().value(OwnWayLetters.indexOf(row->Reverse));
        row->Source = row->From == 0 || row->From == account.Number ? QString()
            : row->From == Everybody                                ? Msg(42087, "(Everybody)")
                                                                    : Msg(42047, "Group");
        Complete(*row);
    }
    btnGruptan->SetEnabled(account.Number > 0 && account.Group);
}

// All programs stand in their menus; found ones stand in a list, the one that is called so first.
void TKullaniciFrm::SearchChanged(TComponent*)
{
    const QString typed = SearchText(Ara->Text()).simplified();
    const QStringList words = typed.split(' ', Qt::SkipEmptyParts);
    shownRights.clear();
    for (const auto& row : rights) {
        const QString name = SearchText(row->Menu + ' ' + row->Name);
        if (Yonetici->Checked() && !IsGivenByName({row->Module, row->Program}))  // an administrator has all others
            continue;
        if (std::ranges::all_of(words, [&](const QString& word) { return name.contains(word); }))
            shownRights.push_back(row.get());
    }
    std::ranges::stable_sort(shownRights, {}, [&](const TRightRow* row) { return SearchText(row->Name) != typed; });
    TGridCol& menu = *Yetkiler->GetColumnByPropName("Menu");
    if (typed.isEmpty())
        Yetkiler->View().GroupBy(menu);
    else
        Yetkiler->View().Ungroup(menu);
}

// Whoever may change something has to see it first.
void TKullaniciFrm::RightEdited(TComponent*, int record, TGridCol* col)
{
    TRightRow& row = *shownRights.at(size_t(record));
    const bool others = row.Record || row.Change || row.Delete || row.Excel || row.Print;
    if (col->Field == "All")
        row.View = row.Record = row.Change = row.Delete = row.Excel = row.Print = row.All;
    else if (col->Field == "View" && !row.View)
        row.Record = row.Change = row.Delete = row.Excel = row.Print = false;
    else if (others)
        row.View = true;
    row.PostAtOnce = OwnWayLetters.value(OwnWays().indexOf(row.Posting));
    row.Reverse = OwnWayLetters.value(OwnWays().indexOf(row.Reversal));
    row.Edited = true;
    row.Source.clear();
    Complete(row);
    Yetkiler->ApplyChanges();
}

// Those that the search and the filter of the list leave. Who gives all programs of a list has not thought of those
// that are given by name.
void TKullaniciFrm::SetShown(bool on)
{
    std::vector<TRightRow*> seen;
    for (const int record : Yetkiler->View().Records())
        seen.push_back(shownRights[size_t(record)]);
    const auto byName = [](const TRightRow* row) { return IsGivenByName({row->Module, row->Program}); };
    const bool meant = !on || std::ranges::all_of(seen, byName);
    for (TRightRow* row : seen) {
        if (!meant && byName(row))
            continue;
        row->View = row->Record = row->Change = row->Delete = row->Excel = row->Print = row->All = on;
        row->Edited = true;
        row->Source.clear();
    }
    Yetkiler->ApplyChanges();
}

void TKullaniciFrm::RightsOfGroup(TComponent*)
{
    if (ShowMessageDialog(Msg(42091, "Drop his own rights, so that those of his group count?"), mkYesNoLoss) != mrYes)
        return;
    DropOwnRights(shown);
    for (const auto& row : rights)
        row->Edited = false;
    ReadRightsOf(Typed());
    Yetkiler->ApplyChanges();
}

std::vector<TProgramRights> TKullaniciFrm::EditedRights() const
{
    std::vector<TProgramRights> edited;
    for (const auto& row : rights)
        if (row->Edited)
            edited.push_back(*row);
    return edited;
}

// --- everybody's own password

TParolaFrm::TParolaFrm(TComponent* owner) : TFormChild(owner, "ParolaFrm", {.tag = 42012, .catalogue = 1})
{
    for (const Ctl<TEdit>& secret : {std::cref(Eski), std::cref(Yeni), std::cref(Tekrar)})
        secret.get()->SetPasswordChar(u'•');
    btnKaydet->SetKorButtonType(kbtnSaveRap);
    btnKapat->SetKorButtonType(kbtnClose);
    btnKapat->Cancel = true;
}

void TParolaFrm::SaveClick(TComponent*)
{
    if (Yeni->Text() != Tekrar->Text())
        RaiseWarning(Msg(42089, "The two passwords differ."));
    ChangeOwnPassword(Eski->Text(), Yeni->Text());
    ShowMessageDialog(Msg(42092, "Your password was changed."), mkNotice);
    Close();
}
