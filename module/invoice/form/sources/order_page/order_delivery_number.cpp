/*
 * Settles the number under which a new document is stored, and checks it. A proposal is written to
 * UstNo and remembered in offered, so a later step can tell an untouched proposal from a number
 * that was typed. Leaving the field completes the typed number and then derives the official one
 * in GibNo from it. NumberFits goes through the rules one by one and stops at the first that is
 * broken, with the cursor's field and the message handed to Refuse; sales invoices also pass the
 * two series checks.
 */
#include "module/invoice/form/sources/order_page/order_delivery_form.h"
#include "module/data/cards/customer.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/params/param_record.h"

void TSipOnaylama::ProposeNumber(TAltFat kind)
{
    // Stays empty for a received document when no default series is in use, so the field is then
    // cleared for the supplier's number.
    QString next;
    if (source.Prm.FATURADA_SERI_VARMI == 'E')
        GetDefaultSeri(AltFat, next);
    else if (!IsReceived())  // those are numbered by the supplier
        next = NextFaturaNo(kind);
    UstNo->SetText(next);
    // Read back from the field instead of copied from next, because OfferNumberInSeries compares
    // it with the text of that same field.
    offered = UstNo->Text();
}

QDateTime TSipOnaylama::YeniTarih() const { return UstTarih->Date().isValid() ? UstTarih->Date() : GetWorkDate(); }

// What goes to a customer or to another branch leaves with an e-waybill, and all else has no number of that series. A
// typed one stays.
void TSipOnaylama::OfferNumberInSeries()
{
    const bool sale = AltFat == afSFat, waybill = OneOf(AltFat, {afSIrs, afDepo, afLokalDepo, afAmbarC});
    if (UstNo->Text() != offered || !(sale || (waybill && source.Prm.EIRSALIYE)))
        return;
    // For a sale the customer decides, for the rest the kind: with EIRSALIYE on, afLokalDepo gets
    // past the test above but is still asked for with electronic = false.
    const bool electronic = sale ? source.Ust.Cari.EFaturaCari : OneOf(AltFat, {afSIrs, afDepo});
    UstNo->SetText(InOwnSeries(source.Prm, AltFat, electronic, offered));
    offered = UstNo->Text();
}

void TSipOnaylama::UstNoExit(TComponent*)
{
    const QString typed = UstNo->Text().trimmed().toUpper();
    // A number of 16 characters goes to GibNo whole, one of 15 does not. ProposeOfficialNumber
    // below returns at once for purchases, so it does not overwrite this.
    if (typed.size() > 15 && IsReceived())  // the supplier's official number; ours follows from the number
        GibNo->SetText(typed);
    if (!typed.isEmpty())
        UstNo->SetText(NumberOfNew(typed, AltFat, source.Ust.Cari.Kod));
    ProposeOfficialNumber();
}

void TSipOnaylama::UstNoChange(TComponent*) { GetNextFaturaNo(*UstNo, source.Prm.FATURADA_SERI_VARMI, query, AltFat); }

void TSipOnaylama::ProposeOfficialNumber()
{
    if (AltFat != afSFat || UstNo->Text().trimmed().isEmpty())  // purchases have the number that the supplier gave
        return;
    QString official;
    GetGibFatIrsNo(AltFat, source.Prm, source.Ust.Cari, official, chbBForm->Checked(), source.Ust.Exporttype, ftAcik,
        UstNo->Text(), YeniTarih());
    GibNo->SetText(official);
    // Set anew on each call with the same number and date as the proposal, so a later number can
    // open the field again.
    GibNo->SetReadOnly(EfatNumaraKontrol(
        AltFat, source.Prm, source.Ust.Cari, source.Ust.Exporttype, ftAcik, UstNo->Text(), YeniTarih()));
}

bool TSipOnaylama::NumberFits()
{
    // Two suppliers may use the same number, so a received document is looked up together with its
    // supplier.
    const TCariKodu supplier = IsReceived() ? source.Ust.Cari.Kod : TCariKodu();
    const TGnlFatNo number = UstNo->Text();
    // Zeros alone count as missing: "000" is empty once they are removed, "A00" leaves "A".
    if (QString(number).remove('0').isEmpty())
        return Refuse(UstNo, Msg(9233, "The document number is missing."));
    if (!UstTarih->Date().isValid())
        return Refuse(UstTarih, Msg(9256, "This is no date."));
    if (CheckDocumentExists(query, AltFat, number, false, supplier))
        return Refuse(UstNo, Msg(2003, "There is a document with this number."));
    if (const int taken = NumberTakenMessage(AltFat, number))
        return Refuse(UstNo, InvoiceText(taken));
    if (AltFat == afSFat && !(SeriesFitsOrders() && SeriesFitsCustomer()))
        return false;
    if (TCariMas card; YeniCari->Visible() && !CariBilgiGetir(YeniCari->Text().trimmed(), card, query))
        return Refuse(YeniCari, Msg(9231, "There is no customer with this code."));
    if (AltFat == afAFat && GibNo->Text().trimmed().isEmpty())
        return Refuse(GibNo, Msg(4752, "The number of the supplier's invoice is"));
    return true;
}

// The orders of a marketplace are invoiced in the series for internet sales.
bool TSipOnaylama::SeriesFitsOrders()
{
    QStringList orders;
    for (const auto& row : lines)
        orders += IsOfWaybills() ? QString(row->line->STra_SIPNUM) : row->BelgeNo;
    // Many lines come from one order, and each order needs to be asked about once.
    orders.removeDuplicates();
    return source.GoodsChecks.CheckPayerInternetEArchiveSerial(source.Prm, UstNo->Text(), orders, {})
        || Refuse(UstNo, Msg(5883, "Orders of a marketplace need a series"));
}

bool TSipOnaylama::SeriesFitsCustomer()
{
    if (!source.EFaturaVar || IsNumaraKontrolYapma())
        return true;
    const TCariMas& customer = source.Ust.Cari;
    // The date counts too: a customer who takes e-invoices from 1 July still needs an ordinary
    // series on a document of 30 June. The number passes when both answers are yes or both are no.
    const bool takesEInvoices = customer.EFaturaCari && YeniTarih() >= customer.EFaturaTarih,
               ofEInvoices = IsEfatSeri(source.Prm, UstNo->Text(), nullptr, false, false, false, false);
    if (takesEInvoices == ofEInvoices)
        return true;
    QString series;
    GetDocumentSeri(source.Prm, series);
    return Refuse(UstNo,
        takesEInvoices ? Msg(4039, "The customer takes e-invoices. The") + ' ' + series
                       : Msg(4038, "An e-invoice series needs a customer who"));
}
