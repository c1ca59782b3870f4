/*
 * Takes a saved document to its e-document in two halves. Prepare loads and checks it,
 * recalculates its totals, puts the actual receiver in the customer's place and fetches the
 * design's values; then, as the options ask, it recasts the amounts into the document's currency,
 * takes VAT out of discounts and merges like lines. Build passes the result to the invoice
 * builder, or builds the despatch and hands it to the store. The steps change one shared TGnlFat
 * in place, and several need the header as an earlier step left it, so their order matters.
 */
#include "module/edoc/engine/ubl/document_converter.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/despatch/despatch.h"
#include "module/edoc/engine/records/source_state.h"
#include "module/edoc/engine/ubl/charges.h"
#include "module/edoc/engine/ubl/invoice_builder.h"
#include "module/edoc/engine/ubl/invoice_kind.h"
#include "module/edoc/engine/ubl/merged_lines.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/reports/rules/print/stored_documents.h"
#include "platform/base/errors.h"
#include <QScopeGuard>

// Loading

// Lines of a waybill that invoices took stand under letters of their own, parts of lines too.
static bool IsOfWaybill(TAltFat kind) { return OneOf(kind, {afSIrs, afSSIrs, afSPSIrs}); }

static std::vector<TAltFat> OtherLetters(const TUstBilgiler& header)
{
    // A letter counts when a header with the same branch, number and customer stands under it. For
    // anything but a waybill the list stays empty and no query runs.
    std::vector<TAltFat> letters;
    TXQuery q;
    for (const TAltFat kind : {afSSIrs, afSPSIrs})
        if (IsOfWaybill(header.FtIrSip) && kind != header.FtIrSip
            && q.RecSQL(Sql("Select 1 From TBLFATUIRS Where SUBE_KODU = %1 And FTIRSIP = %2 And FATIRS_NO = %3 "
                            "And CARI_KODU = %4",
                header.Sube, AltFatKod[kind], header.FatIrs_No, header.Cari.Kod)))
            letters.push_back(kind);
    return letters;
}

// All goods went out with the waybill, whatever has become of them.
static bool LoadLines(TGnlFat& document)
{
    const TAltFat own = document.Ust.FtIrSip;
    TKalemListesi others;
    for (const TAltFat letter : OtherLetters(document.Ust)) {
        // The header's letter is switched for the time of the load, so that the lines under the
        // other letter are fetched. They are moved out at once, as each load uses the same list.
        document.Ust.FtIrSip = letter;
        if (document.KalemleriGetir(false))
            std::ranges::move(document.FGnlKalemler.KlmList(), std::back_inserter(others));
        document.FGnlKalemler.KlmList().clear();
    }
    // The document's own lines come last, under its own letter again. If they cannot be loaded the
    // whole load fails, even when other letters had lines.
    document.Ust.FtIrSip = own;
    if (!document.KalemleriGetir(false))
        return false;
    if (others.empty())
        return true;
    TKalemListesi& lines = document.FGnlKalemler.KlmList();
    std::ranges::move(others, std::back_inserter(lines));
    // The sort is stable: where two lines have the same Sira, the document's own comes before one
    // from another letter.
    std::ranges::stable_sort(lines, {}, [](const TGnlKalemPtr& line) { return line->Sira; });
    // The copies are taken after the sort, so that copy and line agree by index.
    document.FGnlKalemler.KalemBackUp();
    return true;
}

static bool OpenDocument(TGnlFat& document, const QString& number)
{
    THataForm trouble;
    // Errors go to the local list while the document is opened. The guard puts the caller's back
    // on every way out, exceptions too; otherwise FHata would point at a list that is gone.
    const auto back = qScopeGuard(
        [&document, given = std::exchange(document.FHata, &trouble)] { document.FHata = given; });
    try {
        return document.BulVeGetir(document.FAltFat, number, "", true, false, false);
    } catch (const EAbort&) {  // its customer has no card in the branch
        RaiseWarning(trouble.HataMesajiGetir().trimmed());
    }
}

static void LoadCompleteDocument(TGnlFat& document, const QString& number)
{
    const QString named = '(' + number + ')';
    document.Flagler += fgKalemDetay;
    if (!OpenDocument(document, number))
        RaiseWarning("TEfaturaManager internal error.Invoice not found." + named);
    if (document.Ust.Update_Kodu == 'Y')
        RaiseWarning(
            Msg(5131, "The document is not complete.") + "Belgenizi Toplamlar Sayfasından Tamamlayınız." + named);
    NeedApproved(document.Ust);
    // Set a second time, so that the flag stands when the lines are read whatever the opening did
    // to it.
    document.Flagler += fgKalemDetay;
    if (!LoadLines(document))
        RaiseWarning("TEfaturaManager internal error.Invoice items not found." + named);
    // Invoices take lines of complete waybills alone, and divide them.
    const bool invoiced = std::ranges::any_of(document.FGnlKalemler.KlmList(),
        [](const TGnlKalemPtr& line) { return QString("AE").contains(line->STra_FTIRSIP); });
    // The header's count is held against the lines only if none of them stands under A or E.
    if (!invoiced && document.FGnlKalemler.KalemAdedi() != document.Ust.FaturaKalemAdedi)
        RaiseWarning(
            Msg(5131, "The document is not complete.") + ' ' + Msg(5769, "The number of its lines") + ' ' + named);

    const QChar unit = NeededSession().Company().Ent_F.WhichQuantity;
    // Quantity and weight are summed from the loaded lines, those from other letters included, and
    // replace what the header said.
    document.Ust.Toplam_Mik = document.FGnlKalemler.ToplamMiktar(unit, false);
    document.Ust.Toplam_Mal_Agirligi = document.FGnlKalemler.ToplamMiktar(unit, true);
}

// Totals

// The stock cards give lines their codes of withholding also where the document withholds nothing.
static void CalculateAsSaved(TGnlFat& document, bool showsVat)
{
    if (document.Ust.Fat_AltM[2] == 0 && IsSatirBaziTevkifat(document.FAltFat))
        document.Withholding.TevkifatOlustur(true);
    // The saved VAT is read first, because the recalculation works on the same header.
    const double vat = document.Ust.KDV, ofLines = CalculateStoredTotals(document);
    if (showsVat && IsMoreThanRounding(document, (long double)vat - ofLines)) {
        const int decimals = document.NDSVal[ndstTutar];
        RaiseWarning(Msg(31734, "The total VAT says %1, the lines yield %2.")
                         .arg(FormatNDSValue(vat, decimals), FormatNDSValue(ofLines, decimals))
            + " (" + document.Ust.FatIrs_No + ')');
    }
}

// The run in a foreign currency leaves out the extra costs, and so their VAT: the rates follow the company's then.
static void TakeVatOfExtraCosts(TUstBilgiler& foreign, const TUstBilgiler& local, long double rate, int decimals)
{
    std::vector<TKdvDetay>& rates = foreign.KDVDetay.items;
    // Answers what the rates lack of the total VAT. It reads the list through a reference, so the
    // second call below sees the new rates.
    const auto missing = [&] {
        long double left = foreign.KDV;
        for (const TKdvDetay& vat : rates)
            left -= vat.Tutar;
        return RoundAmount(decimals, left);
    };
    if (missing() == 0)
        return;
    rates = local.KDVDetay.items;
    for (TKdvDetay& vat : rates)
        vat = {vat.Oran, RoundAmount(decimals, vat.Tutar / rate), RoundAmount(decimals, vat.Matrah / rate)};
    // The largest amount takes what rounding left over. Three local amounts of 100 at a rate of 30
    // become 3.33 each, 9.99 together; if the total is 10.00, the first of them becomes 3.34.
    double& largest = std::ranges::max_element(rates, {}, &TKdvDetay::Tutar)->Tutar;
    largest = RoundAmount(decimals, (long double)largest + missing());
}

// The bands of the special tax are bands of prices in the company's currency, so the lines keep the rates they found.
static void KeepBandedTaxRates(TGnlFat& document)
{
    TGnlKalemler& lines = document.FGnlKalemler;
    for (int i = 0; i < lines.KalemAdedi(); i++) {
        TGnlKalem& copy = *lines.GetYedekKalem(i);
        if (copy.OTVKod.isEmpty())
            continue;
        copy.Otvtut = -lines.GetkalemOtvTutar(*document.Totals.OtvKaynakKalem(i));  // a rate is negative
        // Without its code the line cannot be put into a band again by its price in the foreign
        // currency.
        copy.OTVKod.clear();
    }
}

// Afterwards the document looks as if it had been written in its own currency. Each line's detail keeps its price in
// the company's, from which the rate follows.
static void RecastIntoOwnCurrency(TGnlFat& document)
{
    TGnlKalemler& lines = document.FGnlKalemler;
    const TUstBilgiler local = document.Ust;
    for (const TGnlKalemPtr& line : lines.KlmList()) {
        // Lines without a price may be in any currency, as there is nothing to convert.
        if (line->STra_BF != 0 && (!document.Totals.DovizliKalem(*line) || line->STra_DOVTIP != local.DovizTip))
            RaiseWarning(
                Msg(31151, "A document whose lines are not all in its currency") + " (" + local.FatIrs_No + ')');
        line->KalemDetay.STHAR_DOVNF = line->STra_BF;
        line->STra_DOVTIP = local.DovizTip;
    }
    // The rate comes from the two gross totals: 3000 local against 100 foreign gives 30. Without a
    // foreign gross it is 0, and the steps that need a rate are left out.
    const long double rate = local.DovizBrutToplam == 0 ? 0 : (long double)local.BrutTutar / local.DovizBrutToplam;
    if (rate > 0)
        GivenOf(document).rate = double(rate);

    // The runs below may work with other decimals; the document gets its own back however this
    // function ends.
    const auto restored = qScopeGuard([&, decimals = document.NDSVal] { document.NDSVal = decimals; });
    const auto convert = &TDocumentTotals::DovizBilgileriniAktifParaSistemineCevir;
    // VAT that was typed holds here as well. That of extra costs comes with them.
    const double vat = TaxedExtraCosts(document) == 0 ? local.DovizKdvTut : 0;
    // The totals are calculated twice. The first run answers how far they are from the given ones,
    // and the second is handed these differences to work them in.
    const TYuvFarklari differences = document.Totals.YTLToplamOlustur(true, local.DovizTut, vat, nullptr, convert);
    document.Totals.YTLToplamOlustur(true, local.DovizTut, vat, &differences, convert);

    // The result of the runs is finished apart, while the document shows its local header again.
    // The copy in `local` also serves as the source for the amounts converted below.
    TUstBilgiler foreign = std::exchange(document.Ust, local);
    foreign.Fat_AltM = {};  // the runs left them out
    foreign.Yuvarlama = 0;
    document.Totals.DovizliAltMaliyetDuzenle(foreign);
    foreign.NakTevKod = local.NakTevKod;  // withheld of the freight: its part of the second one
    // The withheld part keeps its proportion to the freight: 600 of 3000 local becomes 20 of 100
    // foreign. Testing for 0 first avoids a division by a freight that is 0 when nothing was
    // withheld.
    foreign.NakTevTutar = local.NakTevTutar == 0
        ? 0
        : RoundAmount(
            document.NDSVal[ndstDovTutar], (long double)foreign.Fat_AltM[2] * local.NakTevTutar / local.Fat_AltM[2]);
    if (rate > 0)
        TakeVatOfExtraCosts(foreign, local, rate, document.NDSVal[ndstDovTutar]);
    // Both sets of totals now say the same, since the document's currency has become its main one.
    foreign.DovizBrutToplam = foreign.BrutTutar;
    foreign.DovizKdvTut = foreign.KDV;
    foreign.DovizOtvTut = foreign.OTV;
    foreign.DovizTut = foreign.GenelToplam;
    document.Ust = foreign;
    KeepBandedTaxRates(document);
    lines.KalemReStore();
}

// Where prices hold VAT, so do the discounts that people see. An e-invoice states both without it.
static void TakeVatOutOfDiscounts(TGnlFat& document)
{
    TUstBilgiler& u = document.Ust;
    if (!u.KDV_Dahilmi || AmountRules(document).vatFirst)  // those come off prices without VAT
        return;
    using D = TGnlKalemDetay;
    long double ofLines = 0, ofFreeGoods = 0, general[3]{};
    for (const TGnlKalemPtr& line : document.FGnlKalemler.YedKlmList()) {
        // The share of VAT within a price that holds it. At 20 percent it is 20/120, so a discount
        // of 120 holds 20 and 100 remains.
        const long double vat = line->STra_KDV / (100.0L + line->STra_KDV);
        for (const auto discount : {&D::SatIsk1, &D::SatIsk2, &D::SatIsk3, &D::SatIsk4, &D::SatIsk5, &D::SatIsk6})
            ofLines += vat * line->KalemDetay.*discount;
        for (int k = 0; const auto discount : {&D::GenIsk1, &D::GenIsk2, &D::GenIsk3})
            general[k++] += vat * line->KalemDetay.*discount;
        // This discount is per unit, hence the quantity. It has to be read before the loop below
        // takes the VAT out of it.
        ofFreeGoods += vat * line->ToplamMalFIsk * MainQuantityOf(document, *line);
        for (double* each : {&line->ToplamIsk, &line->ToplamMalFIsk})
            *each = double(*each * (1 - vat));
    }
    const long double before = DiscountTotal(u);
    // The line shares were summed unrounded and are rounded only here, once for each total, so
    // that small errors do not add up.
    u.Sat_IskT = document.TutarYuvarla(double(u.Sat_IskT - ofLines));
    u.MFaz_IskT = document.TutarYuvarla(double(u.MFaz_IskT - ofFreeGoods));
    for (int k = 1; k <= 3; k++)
        u.Gen_Isk[k].Tutar = document.TutarYuvarla(double(u.Gen_Isk[k].Tutar - general[k - 1]));
    // The gross falls by as much as the discounts did, which leaves the net amount alone: 1000
    // less 120 becomes 980 less 100, both 880.
    u.BrutTutar = document.TutarYuvarla(double(u.BrutTutar + DiscountTotal(u) - before));
}

// The buyer

// Transfers between the company's warehouses and most issue slips name who takes the goods as their second customer.
static bool GoesToSecondCustomer(const TUstBilgiler& header)
{
    return header.FtIrSip == afLokalDepo || (header.FtIrSip == afAmbarC && header.CikisYeri != 'F');
}

QString OtherReceiver(const TUstBilgiler& header, const TEDocOptions& options)
{
    const bool transfer = options.Irsaliye && GoesToSecondCustomer(header);
    // Invoices follow the option alone. Among despatches it holds for the waybill kinds only,
    // while transfers go to the other receiver even without it.
    if (!transfer && !(options.TeslimCariKullan && (!options.Irsaliye || IsOfWaybill(header.FtIrSip))))
        return {};
    // An invoice answers the code of the delivery customer even if it is empty, which means the
    // billed one. A despatch without that code falls back on the second customer.
    const bool named = !options.Irsaliye || !header.TesCari.Kod.trimmed().isEmpty();
    return named ? QString(header.TesCari.Kod) : header.Cari_Kod2.trimmed().left(15);
}

static void MakeDeliveryCustomerTheBuyer(TUstBilgiler& header, const TEDocOptions& options)
{
    const QString receiver = OtherReceiver(header, options);
    if (receiver.isEmpty())
        return;
    const bool transfer = options.Irsaliye && GoesToSecondCustomer(header);
    TCariMas buyer;  // without a card he has no tax number, which the builder refuses
    TXQuery q;
    CariBilgiGetir(receiver, buyer, q, {.deliveryCustomer = !transfer});
    // The two change places: the receiver becomes the customer, and the code of who was billed
    // moves to the delivery customer. Only an export keeps it there.
    header.TesCari.Kod = std::exchange(header.Cari, buyer).Kod;
    if (!options.Ihracat) {
        header.TesCari.Kod.clear();
        header.TesCari.Isim.clear();
    }
}

// Design

QString TDocumentConverter::CustomerDesignName(const TUstBilgiler& header)
{
    if (!CariDizayn)
        return {};
    const QString customer =
        Irsaliye && GoesToSecondCustomer(header) ? QString(header.Cari_Kod2) : QString(header.Cari.Kod);
    // An empty answer is remembered too, so a customer without a design is not asked about again
    // as long as this converter lives.
    if (!fCariDizaynList.contains(customer))
        fCariDizaynList[customer] = DesignNameOf ? DesignNameOf(customer) : QString();
    return fCariDizaynList[customer];
}

TDesignValues TDocumentConverter::DesignValuesOf(const TGnlFat& document, const QString& designName) const
{
    const TEDocDesignType type = DesignTypeOf(IsEArsiv, IsEarsivInternet, Irsaliye);
    const TDesignChoice choice{.Number = DizaynNo, .OfCustomer = CariDizayn, .Name = designName};
    return GetDizaynSahaList ? GetDizaynSahaList(document, type, choice) : GetDesignFieldValues(document, type, choice);
}

// The conversion

static bool CanShowOwnCurrency(const TGnlFat& document)
{
    return document.Ust.DovizTip != 0 && document.Totals.DovizliKalemVarMi();
}

TDocumentConverter::TPrepared TDocumentConverter::Prepare(const QString& fatirsNo, int sube_kodu)
{
    const PARAM parameters = Param ? *Param : GetFatParam(AltFat, sube_kodu);
    const auto document = std::make_shared<TGnlFat>(HataForm, parameters, AltFat, false, nullptr, sube_kodu);
    LoadCompleteDocument(*document, fatirsNo);
    return PrepareLoaded(document);
}

TDocumentConverter::TPrepared TDocumentConverter::PrepareLoaded(const std::shared_ptr<TGnlFat>& loaded)
{
    TPrepared prepared{loaded};
    TGnlFat& document = *loaded;
    if (AttachmentSor && OpenAttachList)
        OpenAttachList(prepared.AttachList, document);

    // Has to come before the buyer is exchanged, as the design is chosen by the customer the
    // document was saved with.
    const QString designName = CustomerDesignName(document.Ust);
    // Despatches and tobacco invoices are totalled as well, but their VAT is not compared with the
    // saved one.
    CalculateAsSaved(document, !Irsaliye && !IsTobaccoInvoice(document, *this));
    const TCariMas billed = document.Ust.Cari;
    MakeDeliveryCustomerTheBuyer(document.Ust, *this);
    prepared.Design = DesignValuesOf(document, designName);  // designs see the amounts in the company's currency
    if (DovizliDegerBasilsin && CanShowOwnCurrency(document)) {
        const TCariMas buyer = std::exchange(
            document.Ust.Cari, billed);  // the totals follow the card of who was billed
        RecastIntoOwnCurrency(document);
        document.Ust.Cari = buyer;
    }
    // Comes after the recasting, so that the VAT is taken out of discounts in the currency that
    // will be shown.
    if (!Irsaliye && !IsTobaccoInvoice(document, *this))
        TakeVatOutOfDiscounts(document);
    // The design numbers lines as they stood before the merge. KeepLines moves its values to the
    // new places; without it they would be printed with the wrong goods.
    if (KalemKumule)
        prepared.Design.KeepLines(MergeLikeLines(document));
    return prepared;
}

QByteArray TDocumentConverter::Build(const TPrepared& prepared, const TEDocStore& store)
{
    TGnlFat& document = *prepared.GnlFat;
    // The options are copied because the flag is narrowed for this document alone; the converter
    // keeps its setting for the next one.
    TEDocOptions options = *this;
    options.DovizliDegerBasilsin &= CanShowOwnCurrency(document);  // else all its amounts are in the company's
    TEDocConversion conversion(options, Codes, prepared.Design, document.Ust.DovizTip);
    if (!Irsaliye)
        return FaturaToEfaturaUBL(conversion, document, store, prepared.AttachList);
    // The store gets a plain pointer to the document, which `prepared` keeps alive. In Convert
    // that is a temporary, so the pointer must not be used after the store has returned.
    TBuiltDocument built{.Document = BuildDespatch(conversion, document),
        .GnlFat = &document,
        .Fatirsno = document.Ust.FatIrs_No,
        .CariKod = document.Ust.Cari.Kod,
        .AttachList = prepared.AttachList};
    return store(built);
}

QByteArray TDocumentConverter::Convert(const QString& fatirsNo, const TEDocStore& store, int sube_kodu)
{
    return Build(Prepare(fatirsNo, sube_kodu), store);
}
