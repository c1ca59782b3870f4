/*
 * Shows a dialog that edits its own copy of a draft, and hands the copy back only when the user
 * confirms. FormCreate fills the controls from the copy, UpdateStates enables what fits the
 * current choices, and btnOkClick checks the input and writes the controls back. The list of
 * authorised users or groups and the date rules have windows of their own, which change the copy
 * directly, so cancelling the dialog discards those changes too.
 */
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/scope.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/pickers/grid_box.h"
#include "module/ui/reports/drafts/draft_forms.h"
#include "platform/ui/controls/list.h"
#include <QScopeGuard>

namespace {
class TRaporTaslakBilgiGirisiForm : public TBasisKorForm {
public:
    TRaporTaslakBilgiGirisiForm(const TRaporTaslakBilgi& given, const TRaporTaslakBilgiGirisiParams& params);
    bool NeedsFormNavigator() const override { return false; }
    TRaporTaslakBilgi draft;
protected:
    void FormCreate(TComponent* sender) override;
private:
    TRaporTaslakYetkilendirmeTipi ChosenKind() const
    {
        // The position in the box is taken as the enum's value, so the items must stand in the
        // enum's order.
        return TRaporTaslakYetkilendirmeTipi(cbYetkilendirme->ItemIndex());
    }
    void UpdateStates(TComponent*);
    bool ModulExists() const;
    TKorGridBoxParams Candidates() const;
    void btnYetkiDuzenlemeClick(TComponent*);
    void btnDinamikTarihClick(TComponent*) { ShowDinamikTarihForm(draft.DinamikTarih); }
    void rhbModulNoClick(TComponent*);
    void GrupRehberClick(TComponent*);
    void btnOkClick(TComponent*);
    const TRaporTaslakBilgiGirisiParams params;
    // It moves only when a list is accepted in btnYetkiDuzenlemeClick, not when another kind is
    // chosen in the box.
    TRaporTaslakYetkilendirmeTipi listedKind;  // that the draft's list of users or groups was made for
    // clang-format off
    Ctl<TKorEdit> txtAciklama{this, "txtAciklama", {.label = -201, .chars = 40, .max = 100}};
    Ctl<TComboBox> cbYetkilendirme{this, "cbYetkilendirme", {.label = -6331, .chars = 24, .change = ON(UpdateStates)}};
    Ctl<TKorEdit> txtGrupAcik{this, "txtGrupAcik", {.label = -2723, .chars = 24, .max = 50}};
    Ctl<TRehberBtn> RehberBtn1{this, "RehberBtn1", {.click = ON(GrupRehberClick)}};
    Ctl<TCheckBox> chkVarsayilanTaslak{this, "chkVarsayilanTaslak", {.msg = -6330}};
    Ctl<TCheckBox> chkSubeOrtak{this, "chkSubeOrtak", {.msg = -6841}};
    Ctl<TCheckBox> chkModulRaporuMu{this, "chkModulRaporuMu", {.msg = 27580, .click = ON(UpdateStates)}};
    Ctl<TKorEdit> txtModulNo{this, "txtModulNo", {.label = -547, .chars = 8, .max = 7}};
    Ctl<TRehberBtn> rhbModulNo{this, "rhbModulNo", {.click = ON(rhbModulNoClick)}};
    Ctl<TKorBitButton> btnYetkiDuzenleme{this, "btnYetkiDuzenleme", {.msg = -6332, .click = ON(btnYetkiDuzenlemeClick)}};
    Ctl<TKorBitButton> btnDinamikTarih{this, "btnDinamikTarih", {.msg = -6805, .click = ON(btnDinamikTarihClick)}};
    Ctl<TKorBitButton> btnOk{this, "btnOk", {.msg = 27581, .click = ON(btnOkClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = -1313}};
    // clang-format on
};

TRaporTaslakBilgiGirisiForm::TRaporTaslakBilgiGirisiForm(
    const TRaporTaslakBilgi& given, const TRaporTaslakBilgiGirisiParams& wishes)
    : TBasisKorForm(nullptr, "RaporTaslakBilgiGirisiForm", {.tag = -6329, .border = bsDialog}), draft(given),
      params(wishes), listedKind(given.YetkilendirmeTipi)
{
    Position = poMainFormCenter;
    btnOk->Default = true;
    btnIptal->Cancel = true;
    // Cancel closes the dialog by its result alone. The OK button has none, because btnOkClick
    // must check the input first.
    btnIptal->ModalResult = mrCancel;
    txtModulNo->TypeOfField = taInteger;
    cbYetkilendirme->SetStyle(csDropDownList);
    // Added in the order of the enum's values, 0 to 3, on which ChosenKind and FormCreate rely;
    // index 2 is tytGrupBazinda.
    for (const auto kind : {tytBanaOzel, tytTumKullanicilar, tytGrupBazinda, tytKullaniciBazinda})
        cbYetkilendirme->Items.Add(TRaporTaslakBilgi::YetkilendirmeText(kind));
}

// Only drafts of the general report programs can become reports of a module.
bool ModulRaporuDestekleniyorMu(const TRaporTaslakBilgi& draft)
{
    return (draft.ModulNo == 14 && (draft.ProgramNo == 108 || draft.ProgramNo == 125))
        || (draft.ModulNo == 203 && draft.ProgramNo == 13);
}

void TRaporTaslakBilgiGirisiForm::FormCreate(TComponent* sender)
{
    TBasisKorForm::FormCreate(sender);
    SetCaption((Caption() + ' ' + params.AdditionalFormCaption).trimmed());
    txtAciklama->SetText(draft.RapForDataAciklama);
    txtAciklama->SetEnabled(params.AciklamaIsEnable);
    cbYetkilendirme->SetItemIndex(draft.YetkilendirmeTipi);
    cbYetkilendirme->SetEnabled(params.YetkilendirmeIsEnable);
    txtGrupAcik->SetText(draft.GrupAciklama);
    chkVarsayilanTaslak->SetChecked(draft.VarsayilanTaslak);
    chkVarsayilanTaslak->SetEnabled(params.VarsaliyanTaslagimIsEnable);
    chkSubeOrtak->SetChecked(draft.SubelerOrtak);
    chkModulRaporuMu->SetEnabled(params.ModulInfoIsEnable && ModulRaporuDestekleniyorMu(draft));
    chkModulRaporuMu->SetChecked(draft.ModulRaporunaEkle);
    // Otherwise the stored number may be -1, which means no module and is not to be shown.
    if (draft.ModulRaporunaEkle)
        txtModulNo->SetText(QString::number(draft.ModulRaporunaEklenecekModulNo));
    // Existing rules can be edited here, but a draft without any cannot get its first one in this
    // dialog.
    btnDinamikTarih->SetEnabled(!draft.DinamikTarih.empty());
    // Comes last, since it works from the values and the check mark set above.
    UpdateStates(nullptr);
}

void TRaporTaslakBilgiGirisiForm::UpdateStates(TComponent*)
{
    // Relies on the two kinds with a list being the last in the enum.
    btnYetkiDuzenleme->SetEnabled(params.YetkilendirmeIsEnable && ChosenKind() >= tytGrupBazinda);
    txtModulNo->SetEnabled(params.ModulInfoIsEnable && chkModulRaporuMu->Checked());
    rhbModulNo->SetEnabled(txtModulNo->Enabled());
    // Clearing the mark also drops the number, so setting it again means entering the module anew.
    if (!chkModulRaporuMu->Checked())
        txtModulNo->Clear();
}

// The users, without the session's own, or the groups; a row's key is "number;branch".
TKorGridBoxParams TRaporTaslakBilgiGirisiForm::Candidates() const
{
    // Both follow what the controls show now, not what the draft held when the dialog opened.
    const bool users = ChosenKind() == tytKullaniciBazinda, everyBranch = chkSubeOrtak->Checked();
    TKorGridBoxParams box{.Caption = Msg(-6346, "Who may use the draft"),
        .Columns = {{.FieldName = "KEY", .Visible = false},
            {.Caption = "#-531", .FieldName = "KULNO", .Width = 60, .Visible = users},
            {.Caption = users ? "#-1318" : "#-244", .FieldName = "ISIM", .Width = 120},
            {.Caption = users ? "#-1538" : "#-1536", .FieldName = "ISIM_SOYAD", .Width = 180},
            {.Caption = "#-1536", .FieldName = "GRUP_ISIM", .Width = 120, .Visible = users},
            {.Caption = "#-1541", .FieldName = "EMAIL", .Width = 160, .Visible = users},
            {.Caption = "#-5096", .FieldName = "SUBEISYERI", .Width = 60, .Visible = everyBranch}},
        .ReturnField = "KEY",
        .SelectionField = true,
        .Width = 800,
        .Height = 400,
        .ApplyBestFit = false};
    const TBasisClass& own = NeededSession();
    TXQuery q;
    // One table holds both: users have positive numbers, groups numbers below -1. The order of the
    // fields must match the box's columns after KEY, because the rows are filled by position.
    q.SQL.Add("Select KULLANICI_NO, KULLANICI_ISIM, ISIM_SOYAD, GRUP_ISIM, EMAIL, SUBE_KODU From REHKULLANP");
    // The session's user is left out by name, as his number may belong to somebody else in another
    // branch.
    q.SQL.Add(users ? Sql("Where KULLANICI_NO > 0 And KULLANICI_ISIM <> %1", own.State().KorvanUserName)
                    : "Where KULLANICI_NO < -1");
    // Unless the draft is common to all branches, only entries are offered that saving would keep.
    if (!everyBranch)
        q.SQL.Add(Sql("And SUBE_KODU In (-1, %1)", own.Branch()));
    q.SQL.Add("Order By KULLANICI_ISIM, SUBE_KODU");
    for (q.Open(); !q.Eof(); q.Next()) {
        // User 7 of branch 3 gets the key "7;3", and a user of all branches "7;-1".
        QStringList& row = box.ListSource.emplace_back(q.Fields(0).AsString() + ';' + q.Fields(5).AsString());
        for (int i = 0; i < q.FieldCount(); i++)
            row += q.Fields(i).AsString();
    }
    return box;
}

void TRaporTaslakBilgiGirisiForm::btnYetkiDuzenlemeClick(TComponent*)
{
    TKorGridBoxParams box = Candidates();
    // Entries made for the other kind are not preselected, because group numbers mean nothing
    // among users.
    if (ChosenKind() == listedKind)
        for (const TTaslakYetkilisi& entry : draft.YetkiliKullanicilar)
            box.PreSelectedList += QString::number(entry.number) + ';' + entry.branch;
    // Leaving the window without accepting keeps the former list and its kind.
    if (!ShowKorGridBox(box) || box.ReturnValue != 1)
        return;
    listedKind = ChosenKind();
    draft.YetkiliKullanicilar.clear();
    // Splits the key again: "12;-1" becomes number 12 and branch "-1". An accepted empty selection
    // leaves an empty list.
    for (const TPickedRow& row : box.ResultList)
        draft.YetkiliKullanicilar.push_back({row.Key().section(';', 0, 0).toInt(), row.Key().section(';', 1)});
}

void TRaporTaslakBilgiGirisiForm::rhbModulNoClick(TComponent*)
{
    if (const std::optional<TPickedRow> module = RCallModul())
        txtModulNo->SetText(module->Key());
}

void TRaporTaslakBilgiGirisiForm::GrupRehberClick(TComponent*)
{
    TPickerRequest request{.columns = {{"S_YEDEK1", "#-2723"}}, .caption = Msg(-2723, "Group")};
    TXQuery q;
    // Offers the group names found on the company's drafts, whoever owns them. A new name is
    // simply typed into the field.
    for (q.RecSQL("Select Distinct S_YEDEK1 From RAPORTASLAK Where S_YEDEK1 Is Not Null"); !q.Eof(); q.Next())
        request.rows.push_back({q.Fields(0).AsString()});
    if (request.rows.empty())
        ShowMessageDialog(Msg(27582, "No draft has a group yet."), mkNotice);
    else if (const std::optional<TPickedRow> group = ShowTablePicker(request))
        txtGrupAcik->SetText(group->Key());
}

bool TRaporTaslakBilgiGirisiForm::ModulExists() const
{
    // The text is tested first, so that only a whole number reaches the query; an empty field
    // fails here without one.
    return IsIntegerText(txtModulNo->Text())
        && TXQuery().RecSQL(Sql("Select 1 From %1 Where MODUL_NO = %2", SqlPiece{QualifiedTableName("KORVAN", "MODUL")},
            txtModulNo->AsInteger()));
}

void TRaporTaslakBilgiGirisiForm::btnOkClick(TComponent*)
{
    // A disabled description is not tested, because the user could not correct it and would be
    // unable to confirm. Returning without a ModalResult keeps the dialog open.
    if (txtAciklama->Enabled() && txtAciklama->Text().trimmed().isEmpty()) {
        txtAciklama->SetFocus();  // it is all that lists show of a draft
        return;
    }
    if (chkModulRaporuMu->Checked() && !ModulExists()) {
        txtModulNo->SetFocus();
        return;
    }
    // If groups were listed and the kind is then switched to users without making a new list, the
    // group numbers would be saved as users. Switching away and back before confirming loses
    // nothing, since listedKind has not moved.
    if (ChosenKind() != listedKind)
        draft.YetkiliKullanicilar.clear();
    draft.YetkilendirmeTipi = ChosenKind();
    draft.RapForDataAciklama = txtAciklama->Text().trimmed();
    draft.GrupAciklama = txtGrupAcik->Text().trimmed();
    draft.VarsayilanTaslak = chkVarsayilanTaslak->Checked();
    draft.SubelerOrtak = chkSubeOrtak->Checked();
    draft.ModulRaporunaEkle = chkModulRaporuMu->Checked();
    // -1 stands for no module.
    draft.ModulRaporunaEklenecekModulNo = draft.ModulRaporunaEkle ? txtModulNo->AsInteger() : -1;
    ModalResult = mrOk;
}
}

bool ShowRaporTaslakBilgiGirisiForm(TRaporTaslakBilgi& draft, const TRaporTaslakBilgiGirisiParams& params)
{
    auto* form = TForm::New<TRaporTaslakBilgiGirisiForm>(draft, params);
    // Frees the form on every way out, also when ShowModal raises. The copy below is taken before
    // that happens.
    const auto free = qScopeGuard([&] { form->Free(); });
    if (form->ShowModal() != mrOk)
        return false;
    draft = form->draft;
    return true;
}
