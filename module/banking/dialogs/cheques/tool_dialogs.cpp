/*
 * Asks the user for what a tool on a slip needs: another giver, another day of entry, a project,
 * or the number and due dates of copies. Each question is a free function that shows a modal
 * dialog and gives back a value if it ended with mrOk, otherwise an empty optional. The OK
 * handlers check the input first; when it does not suit they leave ModalResult alone, so the
 * dialog stays open with the cursor sent to the field concerned. A common base sets the caption,
 * the buttons and the labels, whose words depend on the module.
 */
#include "module/banking/dialogs/cheques/tool_dialogs.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/modal.h"
#include "module/ui/links/label_link.h"
#include "platform/ui/questions.h"

// Only the caption can be set here. The derived constructors fill Labels later, so the field
// labels wait for FormCreate.
TBordroSorusu::TBordroSorusu(TComponent* owner, const char* name, int mdl, int caption)
    : TKorForm(owner, name, {.border = bsDialog, .catalogue = 1}), mdl(mdl)
{
    Position = poDesktopCenter;
    SetCaption(GetModuleMessageText(caption, mdl));
}

void TBordroSorusu::SetUpButtons(TKorBitButton& ok, TKorBitButton& cancel)
{
    ok.SetKorButtonType(kbtnOk);
    cancel.SetKorButtonType(kbtnCancel);
    MakeCancelButton(cancel);
}

// Runs once the controls exist and replaces the label texts with the words of the module. A field
// listed in Labels must therefore have a label control under the name that LabelNameOf gives.
void TBordroSorusu::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    for (const auto& [field, message] : Labels)
        static_cast<TControl*>(FindComponent(LabelNameOf(field->Name())))
            ->SetCaption(GetModuleMessageText(message, mdl));
}

// ---- Another giver

const TPickerDef TfrmKodDegis::Customers{"CASABIT", {{"CARI_KOD", "#497"}, {"CARI_ISIM", "#1122"}}, "#943"};

TfrmKodDegis::TfrmKodDegis(TComponent* owner, int mdl, const QString& oldCode, int currency)
    : TBordroSorusu(owner, "frmKodDegis", mdl, 1107), FDovTip(currency)
{
    SetUpButtons(*Tamam, *Iptal);
    Labels = {{EskiKod, 1108}, {YeniKod, 1109}};
    EskiKod->SetText(oldCode);
    EskiKod->SetEnabled(false);
    LinkLabelOf(*YeniKod, {5, 2}, "cari_kod");
}

void TfrmKodDegis::TamamClick(TComponent*)
{
    // Asked for before the checks, so that each early return below leaves the cursor in the new
    // code.
    FocusLater(YeniKod);
    const QString code = YeniKod->Text().trimmed();
    TXQuery customer;
    // An empty code is turned down without a query, and an unknown one by the query finding no
    // row.
    if (code.isEmpty() || !customer.RecSQL(Sql("Select CARI_KOD, DOVIZLIMI From CASABIT Where CARI_KOD = %1", code)))
        return;
    // Concerns slips in a currency, 1 or higher, and only while the parameter is on; the account
    // must then have 'E' in DOVIZLIMI. For currency 0 any existing customer will do.
    if (FDovTip >= 1 && GetCachedParamQuery(PRM_CARI)->IsOn("DOVCARI_BELGEDE")
        && customer.Fields(1).AsString() != "E") {
        ShowMessageDialog(Msg(35212, "The currency of the document does not suit the new code"), mkNotice);
        return;
    }
    ModalResult = mrOk;
}

std::optional<QString> YeniVerenSor(int mdl, const QString& EskiKod, int DovTip)
{
    const auto dialog = NewDialog<TfrmKodDegis>(nullptr, mdl, EskiKod, DovTip);
    // Trimmed again, because the handler looked up the trimmed code and not the text as typed.
    return dialog->ShowModal() == mrOk ? std::optional(dialog->YeniKod->Text().trimmed()) : std::nullopt;
}

// ---- Another day of entry

TFrmGirisTarDeg::TFrmGirisTarDeg(TComponent* owner, int mdl, const QDateTime& oldDay)
    : TBordroSorusu(owner, "FrmGirisTarDeg", mdl, 1421)
{
    SetUpButtons(*Tamam, *Iptal);
    Labels = {{EskiTarih, 1422}, {YeniTarih, 1423}};
    for (TKorMaskEdit* day : {EskiTarih.get(), YeniTarih.get()})
        day->SetEditMask(GetDateEditMask());
    EskiTarih->SetDate(oldDay);
    EskiTarih->SetEnabled(false);
}

void TFrmGirisTarDeg::TamamClick(TComponent*)
{
    // Asks just for a valid date; how it stands to the old day is not judged here.
    if (YeniTarih->Date().isValid())
        ModalResult = mrOk;
    else
        FocusLater(YeniTarih);
}

std::optional<QDateTime> GirisTarihiDegistir(int mdl, const QDateTime& EskiTarih)
{
    const auto dialog = NewDialog<TFrmGirisTarDeg>(nullptr, mdl, EskiTarih);
    return dialog->ShowModal() == mrOk ? std::optional(dialog->YeniTarih->Date()) : std::nullopt;
}

// ---- Another project

const TPickerDef TfrmProjeKoduOku::Projects{
    "PROJE", {{"PROJE_KODU", "#-1851"}, {"PROJE_ACIKLAMA", "#-201"}}, "#-1851", "TUR = 'M'"};

// The module is fixed, as a project is named alike for cheques and notes. Labels stays empty, so
// the labels keep the texts from their declarations.
TfrmProjeKoduOku::TfrmProjeKoduOku(TComponent* owner) : TBordroSorusu(owner, "frmProjeKoduOku", 1, 35208)
{
    SetUpButtons(*btnTamam, *btnIptal);
}

void TfrmProjeKoduOku::btnTamamClick(TComponent*)
{
    // Repeats the TUR = 'M' filter of the picker, so a typed code has to meet the same condition
    // as a picked one.
    if (TXQuery().RecSQL(
            Sql("Select PROJE_KODU From PROJE Where PROJE_KODU = %1 And TUR = 'M'", ProjeKodu->Text().trimmed())))
        ModalResult = mrOk;
    else
        FocusLater(ProjeKodu);
}

std::optional<QString> ProjeKoduSor()
{
    const auto dialog = NewDialog<TfrmProjeKoduOku>(nullptr);
    return dialog->ShowModal() == mrOk ? std::optional(dialog->ProjeKodu->Text().trimmed()) : std::nullopt;
}

// ---- Copies of a cheque or note

TfrmTopluCSGir::TfrmTopluCSGir(TComponent* owner, int mdl) : TBordroSorusu(owner, "frmTopluCSGir", mdl, 1096)
{
    SetUpButtons(*Tamam, *Iptal);
    Labels = {{neAdet, 1097}, {neGun, 1098}};
    // The order matters: TamamClick takes item 1 as the fixed day of the month.
    for (const int kind : {1099, 1100})
        rgVadeTip->Items.Add(GetModuleMessageText(kind, mdl));
    rgVadeTip->SetColumns(2);
    rgVadeTip->SetItemIndex(0);
    neAdet->TypeOfField = taInteger;
    neGun->TypeOfField = taByte;
    neAdet->SetText("0");
    neGun->SetText("0");
}

void TfrmTopluCSGir::TamamClick(TComponent*)
{
    // The choice decides what neGun may be: 1 to 31 for a fixed day, otherwise 0 or more. So 45
    // passes without a fixed day and is turned down with one, and 0 likewise.
    const bool fixedDay = rgVadeTip->ItemIndex() == 1;
    const int count = neAdet->AsInteger(), day = neGun->AsInteger();
    // The numbers are used only once their texts have proved to be integers. The initial count of
    // 0 fails here, so the user has to enter one.
    if (!IsIntegerText(neAdet->Text()) || count <= 0)
        return FocusLater(neAdet);
    if (!IsIntegerText(neGun->Text()) || day < (fixedDay ? 1 : 0) || (fixedDay && day > 31))
        return FocusLater(neGun);
    // Filled before ModalResult, since TopluGirisSor reads it as soon as the dialog has ended with
    // mrOk.
    Sonuc = {.Adet = count, .SabitVade = fixedDay, .VadeGun = day};
    ModalResult = mrOk;
}

std::optional<TTopluGiris> TopluGirisSor(int mdl)
{
    const auto dialog = NewDialog<TfrmTopluCSGir>(nullptr, mdl);
    return dialog->ShowModal() == mrOk ? std::optional(dialog->Sonuc) : std::nullopt;
}
