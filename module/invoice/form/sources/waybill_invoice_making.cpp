// The invoice is made of the stored waybill, and of what its page says.
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/ui/framework/programs.h"
#include "platform/ui/screen.h"

bool TIrsFatTab::HasDays()
{
    for (TKorMaskEdit* field : {FatTar.get(), EntTar.get()})
        if (!field->Date().isValid())
            return form.Refuse(field, NoDate);
    return true;
}

bool TIrsFatTab::MayBePosted()
{
    const TProgramNo program = KindProgram(InvoiceKind());
    for (TKorMaskEdit* date : {EntTar.get(), FatTar.get()})
        if (!CheckUserRight(program.module, program.program, poRecord, {}, {}, date->Date(), HataForm)) {
            HataForm->Kontrol();
            FocusAndSelect(date, true);
            return false;
        }
    return !MuhKod->Visible()
        || form.Query2->RecSQL("Select 1 From MUPLAN Where AGM = 'M' And HESAP_KODU = " + QuotedSQLStr(TextOf(MuhKod)))
        || form.Refuse(MuhKod, AccountMissing);
}

// Somebody else may have made its invoice meanwhile.
bool TIrsFatTab::ReadStored(TGnlFat& waybill)
{
    const TUstBilgiler& shown = GnlFat->Ust;
    if (waybill.BulVeGetir(AltFat, shown.FatIrs_No, shown.Cari.Kod, true, false, false)
        && waybill.KalemleriGetir(false))
        return true;
    const TAltFat closed = AltFat == afSIrs ? afSSIrs : afSAIrs;
    const bool isInvoiced = CheckDocumentExists(*form.Query2, closed, shown.FatIrs_No, false, shown.Cari.Kod);
    const QString why = isInvoiced ? Msg(5770, "Waybill %s was invoiced.") : Msg(5771, "There is no waybill %s.");
    form.Report(QString(why).replace("%s", shown.FatIrs_No));
    return false;
}

// Why its goods bear no VAT, where the invoice has to say so.
void TIrsFatTab::TakeExemption(TGnlFat& waybill)
{
    int code = TextOf(edtIstisna).toInt();
    if (!code && AltFat == afSIrs && GetKullaniciSifre() && CheckEArchiveSeries(TextOf(YenFatNo).left(3)))
        waybill.Totals.SetExemptionCodeForPayerMarketPlace();
    if (!code && edtIstisna->Visible() && GetLineExemptionCode(waybill, -1) <= 0 && IstisnaGerekli(waybill))
        code = ProposedExemptionCode(waybill);
    if (!code)
        return;
    for (const TGnlKalemPtr& line : waybill.FGnlKalemler.KlmList())
        line->KalemDetay.ExemptionCode = code;
    waybill.Flagler += fgKalemDetay;
}

void TIrsFatTab::TakePage(TGnlFat& waybill)
{
    TUstBilgiler& header = waybill.Ust;
    header.Gib_Fatirs_No = TextOf(GibIrsFat);
    header.BForm = chbBForm->Checked() ? "E" : "H";
    if (MuhKod->Visible())
        header.AlisIrsKarsiKod = TextOf(MuhKod);
    if (KasaKodu->Visible())
        header.KasaKodu = KasaKodu->ItemIndex() >= 0 ? KasaKodu->Text() : QString("00");
    header.EHODBS = chkEHODBSYeniFat->Checked();
    TakeExemption(waybill);
    if (GnlFat->DueDates.CarideBolunsun && makes == TMakes::Invoice) {  // as the page before has split it
        form.Vadeler->VadeIslemleri(true, DateOf(FatTar));
        waybill.DueDates.VadeTop = GnlFat->DueDates.VadeTop;
    }
}

bool TIrsFatTab::HasWhatIsSent(const TGnlFat& waybill)
{
    const TUstBilgiler& header = waybill.Ust;
    const QString missing = GoesElectronic() && header.Tipi == ftIhracat && header.Exporttype == ftIhrKayit
        ? MissingForRegisteredExport(waybill)
        : QString();
    if (missing.isEmpty())
        return true;
    form.Report(missing);
    FocusAndSelect(edtIstisna, true);
    return false;
}

bool TIrsFatTab::Convert(TGnlFat& waybill)
{
    const TBusyCursor busy;
    TGnlFatNo number = TextOf(YenFatNo);
    TFaturaDocNumber next(HataForm);
    const bool getsNewRates = Dov_Update->Visible() && Dov_Update->Checked();
    return waybill.Irs_Fat(number, InvoiceKind(), &next, DateOf(FatTar), DateOf(EntTar), false,
        getsNewRates ? grpkurtip->ItemIndex() + 1 : 0);
}

// The closing of an import file starts from the prices that its invoice had. Its version (SURUM) stays: nobody has the
// new invoice on his screen yet.
static void KeepImportPrices(TXQuery& q, const TGnlFat& invoice)
{
    q.Execute(Sql("Update TBLSTHAR Set F_YEDEK3 = STHAR_DOVFIAT, F_YEDEK4 = STHAR_BF"
                  " Where SUBE_KODU = %1 And STHAR_FTIRSIP = %2 And FISNO = %3 And STHAR_ACIKLAMA = %4",
        invoice.FSube_Kodu, AltFatKod[afAFat], QString(invoice.Ust.FatIrs_No), QString(invoice.Ust.Cari.Kod)));
}

void TIrsFatTab::AfterInvoice(TGnlFat& invoice)
{
    if (InvoiceKind() == afAFat && invoice.Ust.Tipi == ftIhracat)
        form.FollowUp("İthalat", [&] { KeepImportPrices(*form.Query2, invoice); });
    form.FollowUp("Muhasebe fişi", [&] { invoice.Ledger.PrintMuhFis(); });
    form.FollowUp("Özel hesap", [&] { invoice.Accounts.OzelHesapKapat(nullptr); });
    form.FollowUp("KDV", [&] { invoice.Links.IndKDVBilgiGiris(); });
    if (IsTicked(form.Toplamlar->Basim))
        form.FollowUp("Basım", [&] { BelgeYazdir(invoice, {}, -1, -1); });
    if (InvoiceKind() == afAFat && invoice.EFaturaCarisiMi() && !GnlPrm->ESLFATGOSTERME && !EInvoicesUnmatched.IsOn())
        form.FollowUp("E-Belge", [&] { form.Menus->LinkIncomingEDocument(invoice, false); });
    if (chkEHODBSYeniFat->Checked())
        form.FollowUp("EHÖ DBS", [&] { invoice.HeaderRows.SaveEHODBSInfo(); });
}

TGnlFatFrm* TIrsFatTab::MakeInvoice()
{
    YenFatNoExit(nullptr);
    if (!HasNumber() || !HasDays() || !NumberFits() || !ExemptionFits() || !MayBePosted())
        return nullptr;
    // Of the stored waybill: what a failure leaves behind is not what the form shows.
    TGnlFat invoice(HataForm, *GnlPrm, AltFat, false, nullptr);
    if (!ReadStored(invoice) || (makes == TMakes::Import && !TakeImport(invoice)))
        return nullptr;
    TakePage(invoice);
    if (!HasWhatIsSent(invoice))
        return nullptr;
    OfferVatOfCards(invoice);
    const bool done = Convert(invoice);
    if (done)
        AfterInvoice(invoice);
    HataForm->Kontrol();
    if (!done)
        return nullptr;
    return &form.ShowMade(InvoiceKind(), invoice.Ust, Msg(9871, "Document %1 is saved.").arg(invoice.Ust.FatIrs_No));
}

void TIrsFatTab::MakeAndSend()
{
    if (makes == TMakes::Posting || !GoesElectronic())
        ShowMessageDialog(Msg(22351, "It cannot be sent as an e-document"), mkNotice);
    else if (TGnlFatFrm* made = MakeInvoice())
        made->Key(VK_F9);  // sends what is shown, or says why not
}
