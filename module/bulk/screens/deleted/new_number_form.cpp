/*
 * Proposes and checks the number and the official number under which a deleted document comes
 * back. The constructor keeps the old number if it is free, otherwise takes one from
 * GetLastFaturaNo, and then runs the exit handler, which pads the number and derives the official
 * one. The official number goes on following as long as its field still holds the last proposal.
 * OK runs the same handler again, so the two refusals judge the finished numbers, and only when
 * both accept does the dialog end with mrOk.
 */
#include "module/bulk/screens/deleted/archive_form.h"
#include "module/core/format/dates.h"
#include "module/core/text/text.h"
#include "module/invoice/dialogs/document/key_dialog.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/modal.h"
#include "module/ui/links/label_link.h"
#include "platform/ui/questions.h"

TGnlFatGeriAl::TGnlFatGeriAl(TGnlFat& document)
    : TKorForm(nullptr, "GnlFatGeriAl", {.tag = 4987, .border = bsDialog, .catalogue = 1}), fat(document)
{
    Position = poScreenCenter;
    TamamBtn->Default = true;
    MakeCancelButton(*IptalBtn);
    edtSilBelgeNo->SetText(fat.Ust.FatIrs_No);
    edtSilBelgeNo->SetEnabled(false);
    edtYeniBelgeNo->SetCharCase(ecUpperCase);
    ResmiBelgeNo->SetCharCase(ecUpperCase);
    // Where the field stays hidden, the exit handler does not touch it and OfficialRefusal accepts
    // it.
    ShowField(*ResmiBelgeNo, fat.IsFatura() || IsIhracatKayitli(fat) || fat.Ust.EBelgeKont == 1);
    LinkLabelOf(*edtYeniBelgeNo, KindProgram(fat.FAltFat), "NUMARA");
    static_cast<TRehberBtn*>(FindComponent("edtYeniBelgeNoReh"))->OnClick = Method(
        this, &TGnlFatGeriAl::edtYeniBelgeNoRehClick);
    TGnlFatNo number = fat.Ust.FatIrs_No;
    // The first character serves as the series: if A00000000000012 is taken, the A series is asked
    // for a number.
    if (BelgeNoVar(number))
        GetLastFaturaNo(fat.FQuery, number[0], fat.Prm.FATURADA_SERI_VARMI == 'E', number, true, fat.FAltFat);
    edtYeniBelgeNo->SetText(number);
    // Field and proposal are set alike, so the exit handler called next sees an untouched field
    // and may replace it.
    ResmiBelgeNo->SetText(proposedOfficial = fat.Ust.Gib_Fatirs_No);  // where nobody is asked, it stays
    edtYeniBelgeNoExit(this);
}

// Suppliers may use the same numbers. An invoiced waybill keeps its number.
bool TGnlFatGeriAl::BelgeNoVar(const QString& number)
{
    const TAltFat kind = fat.FAltFat;
    const auto among = [&](TAltFat others) {
        // An outgoing document is looked up without a customer code, so its number must be free
        // whoever received it. For an incoming one only documents of the same supplier count.
        return CheckDocumentExists(fat.FQuery, others, number, false, GoesOut(kind) ? TCariKodu() : fat.Ust.Cari.Kod);
    };
    return among(kind) || (IsWaybill(kind) && among(kind == afSIrs ? afSSIrs : afSAIrs));
}

void TGnlFatGeriAl::edtYeniBelgeNoChange(TComponent*)
{
    // A single character is taken as a series and asks for its next number. Once the field holds
    // more than that, the test fails and further changes start nothing.
    if (fat.Prm.FATURADA_SERI_VARMI == 'E' && edtYeniBelgeNo->Text().size() == 1)
        GetNextFaturaNo(*edtYeniBelgeNo, fat.Prm.FATURADA_SERI_VARMI, fat.FQuery, fat.FAltFat);
}

void TGnlFatGeriAl::edtYeniBelgeNoRehClick(TComponent*)
{
    // The restriction keeps rows whose FTIRSIP occurs in the given text: the one code of its kind
    // for an invoice, any of 3, A and E for an afSIrs waybill, any of 4, B and F for other
    // waybills.
    const auto row = ShowTablePicker({.table = "BELGENOREHBER",
        .columns = {{"FATIRS_NO", "#1802"}, {"ACIKLAMA", "#731"}, {"TARIH", "#503"}, {"CARI_ISIM", "#1122"},
            {"CARI_KODU", "#943"}},
        .restriction = {"strpos($1, FTIRSIP) > 0",
            {fat.IsFatura() ? QString(QChar(AltFatKod[fat.FAltFat])) : QString(fat.FAltFat == afSIrs ? "3AE" : "4BF")}},
        .caption = "#1047"});
    if (row)
        edtYeniBelgeNo->SetText(row->Key());
    edtYeniBelgeNo->SetFocus();
}

// A supplier's official number is his own.
void TGnlFatGeriAl::edtYeniBelgeNoExit(TComponent*)
{
    // An empty field must stay empty for NumberRefusal to see; padding would make it fifteen
    // zeros.
    if (edtYeniBelgeNo->Text().trimmed().isEmpty())
        return;
    const TUstBilgiler& u = fat.Ust;
    const QString number = PadLeftChar(edtYeniBelgeNo->Text().trimmed(), 15, '0');
    edtYeniBelgeNo->SetText(number);
    // A text other than the last proposal was typed by the user and is left alone.
    if (!ResmiBelgeNo->Visible() || ResmiBelgeNo->Text() != proposedOfficial)
        return;
    QString official;
    // Holds only where the official number differs from the document number. If the two were
    // alike, a new one is derived as for other invoices.
    if (fat.FAltFat == afAFat && u.Gib_Fatirs_No != u.FatIrs_No)
        official = u.Gib_Fatirs_No;
    else if (fat.IsFatura() || IsIhracatKayitli(fat))
        GetGibFatIrsNo(fat.FAltFat, fat.Prm, u.Cari, official, false, u.Exporttype, u.Tipi, number, u.Tarih);
    else
        GibNoYilSonuKontrol(number, official, u.Tarih);
    // If no official number came back, the document number serves. Remembering the proposal is
    // what lets the next change of number replace it.
    ResmiBelgeNo->SetText(proposedOfficial = official.isEmpty() ? number : official);
    ResmiBelgeNo->SetReadOnly(EfatNumaraKontrol(fat.FAltFat, fat.Prm, u.Cari, u.Exporttype, u.Tipi, number, Today()));
}

// An empty refusal needs no words.
std::optional<QString> TGnlFatGeriAl::NumberRefusal()
{
    const QString number = edtYeniBelgeNo->Text();
    if (number.trimmed().isEmpty())
        return QString();
    if (BelgeNoVar(number))
        return Msg(4990, "A document has this number.");
    if (fat.FAltFat == afSFat && fat.EFaturaVar) {
        // Customer and series must agree, and either mismatch is refused: an e-invoice customer
        // with an ordinary series, or an ordinary customer with an e-invoice series.
        const bool takes = GetEfatCariTarih(fat.Ust.Cari, fat.Ust.Tarih);
        if (takes != IsEfatSeri(fat.Prm, number, nullptr, false, false, false, false))
            return takes ? InvoiceText(4039) + ' ' + fat.Prm.EFATBIRIMKOD : InvoiceText(4038);
    }
    return SeriesGapRefusal(GetEBelge(fat), fat.Prm, fat.FAltFat, number, fat.Ust.Tarih);
}

std::optional<QString> TGnlFatGeriAl::OfficialRefusal()
{
    const QString number = ResmiBelgeNo->Text().trimmed();
    if (!ResmiBelgeNo->Visible())
        return {};
    if (number.isEmpty())
        return QString();
    if (fat.Ust.EBelgeKont == 1 ? GibNoKullanilmis(fat.FAltFat, number, false)
                                : GibFatIrsNoVar(fat.FAltFat, number, false))
        return number + ' ' + Msg(4754, "is the official number of another document.");
    return {};
}

void TGnlFatGeriAl::TamamBtnClick(TComponent* sender)
{
    // Enter can press the default button while the cursor is still in the number field, so the
    // number is padded and the official one derived here before they are checked.
    edtYeniBelgeNoExit(sender);
    const auto refuses = [](TEdit& field, const std::optional<QString>& refusal) {
        if (refusal && !refusal->isEmpty())
            ShowMessageDialog(*refusal, mkNotice);
        if (refusal)
            field.SetFocus();
        return refusal.has_value();
    };
    // The official number is checked only once the document number is accepted, so the user gets
    // one refusal at a time.
    if (!refuses(*edtYeniBelgeNo, NumberRefusal()) && !refuses(*ResmiBelgeNo, OfficialRefusal()))
        ModalResult = mrOk;
}
