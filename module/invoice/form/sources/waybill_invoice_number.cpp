// The number that the invoice of a waybill gets: proposed, typed, and held against other documents and the rules of
// electronic ones.
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

// Proposes a number for the invoice made from a waybill, derives its official number from what is
// typed, and decides whether the number may be used. The proposal goes into YenFatNo; YenFatNoExit
// puts it in its final form there and, for sales, fills GibIrsFat from it. NumberFits reads the
// same fields later and stops at the first check that fails. Purchases take a shorter path than
// sales, as their number comes from the supplier. While keepsNumber is set, the number stays as it
// is and some checks are skipped.
static const TSpecialParam usualSeriesOffered{
    "FATURA", "FATSERIDEGER", 43532, "Invoices of waybills begin with a number of the usual series"};

QString TIrsFatTab::ProposedNumber()
{
    const TAltFat kind = InvoiceKind();
    const TUstBilgiler& waybill = GnlFat->Ust;
    const bool inSeries = GnlPrm->FATURADA_SERI_VARMI == 'E';
    QString next;
    if (inSeries && usualSeriesOffered.IsOn())
        GetDefaultSeri(kind, next);
    if (kind == afAFat)  // its supplier says the rest
        return next;
    if (next.isEmpty()) {
        TGnlFatNo number;
        // Without series the search goes by '0', with them by the first character of the waybill's
        // number, so A000123 leads to series A. The waybill must have a number by then.
        GetLastFaturaNo(
            *form.Query2, inSeries ? QString(waybill.FatIrs_No)[0] : QChar('0'), inSeries, number, true, kind);
        next = number;
    }
    return InOwnSeries(*GnlPrm, kind, waybill.Cari.EFaturaCari, next);
}

void TIrsFatTab::ProposeNumber(const QString& number)
{
    if (keepsNumber)
        return;
    Put(YenFatNo, number);
    // Run by hand so that the official number follows the proposal at once, not only when the user
    // leaves the field.
    YenFatNoExit(nullptr);
    FocusAndSelect(YenFatNo, true);
}

void TIrsFatTab::YenFatNoChange(TComponent* sender)  // also of the official number
{
    // YenFatNo and GibIrsFat are both bound to this, so the sender tells which one to work on; the
    // unchecked cast holds only for a TEdit.
    GetNextFaturaNo(*static_cast<TEdit*>(sender), GnlPrm->FATURADA_SERI_VARMI, *form.Query2, InvoiceKind());
}

void TIrsFatTab::YenFatNoExit(TComponent*)
{
    if (TextOf(YenFatNo).isEmpty() || keepsNumber)
        return;
    const TUstBilgiler& waybill = GnlFat->Ust;
    const QString typed = TextOf(YenFatNo).toUpper();
    // From 16 characters on, a purchase number counts as the official one: ABC2024000000001 goes
    // to GibIrsFat, while 15 characters only pass through NumberOfNew.
    if (typed.size() > 15 && InvoiceKind() == afAFat)  // the supplier's official number; ours follows from the number
        TakeOfficialNumber(GibIrsFat, typed);
    // This has to be put back first, because the official number below is derived from the field
    // and not from what was typed.
    Put(YenFatNo, NumberOfNew(typed, InvoiceKind(), waybill.Cari.Kod));
    if (InvoiceKind() == afAFat)  // the supplier gave the official number
        return;
    QString official;
    GetGibFatIrsNo(afSFat, *GnlPrm, waybill.Cari, official, chbBForm->Checked(), waybill.Exporttype, waybill.Tipi,
        TextOf(YenFatNo), DateOf(FatTar));
    Put(GibIrsFat, official);
    // The lock depends on the number and the day, so it is set anew on each pass; FatTarExit comes
    // here for a changed day.
    GibIrsFat->SetReadOnly(EfatNumaraKontrol(
        afSFat, *GnlPrm, waybill.Cari, waybill.Exporttype, waybill.Tipi, TextOf(YenFatNo), DateOf(FatTar)));
}

bool TIrsFatTab::RefuseNumber(const QString& why)
{
    form.Report(why);
    FocusAndSelect(YenFatNo, true);
    return false;
}

// Exports have series of their own, and so have sales over the internet.
bool TIrsFatTab::SeriesFitsGoods()
{
    const QString number = TextOf(YenFatNo);
    // The first three characters are the series, ABC in ABC2024000000001; with EFATIHRACAT off no
    // series counts as one of exports.
    const bool isOfExports = GnlPrm->EFATIHRACAT && IsEfatIhracatSeri(number.left(3));
    if (keepsNumber && !isOfExports && GnlFat->EFaturaVar && IsIhracatKayitli(*GnlFat))
        return RefuseNumber("Bu Seri İhracat Tipli İrsaliye Belgelerinde Kullanılamaz!");
    // The test is the reverse of the one above: a kept number is refused for lacking an export
    // series, a new one for having it.
    if (!keepsNumber && isOfExports && !ExportNumbersFree.IsOn())
        return RefuseNumber("Bu Seri İhracat Tipli İrsaliye Belgelerinde Kullanılmaktadır!");
    QStringList orders;
    GnlFat->FGnlKalemler.NumaraListesi(orders, false, nullptr);
    return GnlFat->GoodsChecks.CheckPayerInternetEArchiveSerial(*GnlPrm, number, orders, {})
        || RefuseNumber(Msg(5883, "Orders of a marketplace need a series for"));
}

// E-invoices have series of their own.
bool TIrsFatTab::SeriesFitsCustomer(const TGnlFatNo& number, bool getsEInvoice)
{
    // A number passes when both sides agree: an e-invoice in an e-invoice series, or neither of
    // the two.
    if (!GnlFat->EFaturaVar || IsNumaraKontrolYapma() || keepsNumber
        || getsEInvoice == IsEfatSeri(*GnlPrm, number, nullptr, false, false, false, false))
        return true;
    if (!getsEInvoice)
        return form.Refuse(YenFatNo, SeriesOfEInvoices);
    TGnlFatNo next;
    // The next number is only put in the field; the answer is still a refusal, so the user has to
    // confirm it himself.
    GetLastEfatNo(*form.Query2, GnlPrm->EFATBIRIMKOD, afSFat, next, true);
    if (!next.isEmpty())
        Put(YenFatNo, next);
    return form.Refuse(YenFatNo, NextNumberProposed);
}

// Numbers of electronic documents follow each other: the company has its users asked about a gap, or refused.
bool TIrsFatTab::LeavesNoGap(const TGnlFatNo& number, bool getsEInvoice)
{
    const bool isArchived = !getsEInvoice && GnlPrm->EARSIVUYGULANSIN == 'E'
        && CheckEArchiveSeries(QString(number).left(3));
    // Rule 1 asks and rule 2 refuses. Any other value, and the 0 of a number that is neither
    // e-invoice nor e-archive, lets the number pass before BelgeTarihKontrol is called.
    const int rule = getsEInvoice ? GnlPrm->EFatBelgeKont : isArchived ? GnlPrm->EARSIVBELGEKONT : 0;
    const bool asks = rule == 1, refuses = rule == 2;
    QString missing;
    if ((!asks && !refuses)
        || BelgeTarihKontrol(number, missing, getsEInvoice ? ebEFatura : ebEArsiv, afSFat, DateOf(FatTar)))
        return true;
    const QString gap = Msg(5302, "The series lacks the number %s").replace("%s", missing) + '\n';
    if (refuses)
        return RefuseNumber(gap + FormText(6808, 255));
    if (Agrees(gap + Msg(3044, "Do you want to continue?")))
        return true;
    FocusAndSelect(YenFatNo, true);
    return false;
}

// Registration counts from its own day on: with EFaturaTarih on 1 March, an invoice of 28 February
// is still an ordinary one.
bool TIrsFatTab::CustomerHasEInvoices() const
{
    const auto& customer = GnlFat->Ust.Cari;
    return customer.EFaturaCari && DateOf(FatTar) >= customer.EFaturaTarih;
}

// The supplier has given the official number; one who sends e-invoices sends this one, too.
bool TIrsFatTab::SuppliersNumberFits()
{
    if (TextOf(GibIrsFat).isEmpty())
        return form.Refuse(GibIrsFat, OfficialNumberMissing);
    return !CustomerHasEInvoices() || NoWarningOnPurchases.IsOn()
        || Agrees(Msg(4751, "The customer or supplier is registered for e-invoices.") + '\n'
            + Msg(3044, "Do you want to continue?"));
}

// Zeros alone are no number: 000 is refused like an empty field, A00 is not.
bool TIrsFatTab::HasNumber()
{
    const TGnlFatNo number = TextOf(YenFatNo);
    return !QString(number).remove('0').isEmpty() || form.Refuse(YenFatNo, NumberMissing);
}

bool TIrsFatTab::NumberFits()
{
    const TAltFat kind = InvoiceKind();
    const TGnlFatNo number = TextOf(YenFatNo);
    // A sale is looked up with an empty customer code, a purchase with its supplier's, as two
    // suppliers may well use the same number.
    if (CheckDocumentExists(*form.Query2, kind, number, false, kind == afSFat ? TCariKodu() : GnlFat->Ust.Cari.Kod))
        return form.Refuse(YenFatNo, NumberExists);
    if (kind == afAFat)
        return SuppliersNumberFits();
    if (const int taken = NumberTakenMessage(afSFat, number))
        return form.Refuse(YenFatNo, taken);
    const bool getsEInvoice = GnlFat->EFaturaVar && CustomerHasEInvoices();
    // The question about a gap comes last, so it is put only for a number that has passed
    // everything else.
    return SeriesFitsGoods() && SeriesFitsCustomer(number, getsEInvoice) && LeavesNoGap(number, getsEInvoice);
}
