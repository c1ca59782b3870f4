// The start of a run, and what a line brings along: its price before the discounts.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/document/totals/totals_pass.h"
#include "module/invoice/document/totals/withheld_amount.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/params/param_record.h"

static bool OneOf(auto value, auto... values) { return ((value == values) || ...); }

static const TSpecialParam lineDiscountsFlat{
    "FATURA", "KADEMESIZISKONTO", 43321, "All discounts of a line are taken of its gross amount, not one"},
    generalDiscountsFlat{
        "FATURA", "KADEMESIZGENELISKONTO", 43322, "All general discounts are taken of the same total, not one"},
    discountedTobaccoVat{
        "FATURA", "SIGARA_ISKFIYATLIKDV", 43323, "The VAT of tobacco is worked out on the discounted price."};

TotalsSettings::TotalsSettings()
    : communicationTax(ChargesCommunicationTax.IsOn()), exactAmounts(ExactLineAmounts.IsOn()),
      flatLineDiscounts(lineDiscountsFlat.IsOn()), flatGeneralDiscounts(generalDiscountsFlat.IsOn()),
      discountedCarton(discountedTobaccoVat.IsOn()), specialBase(IsKdvOzelMatrah()), silver(IsGumusTevkifat()),
      taxFromPurchasePrice(IsOtvAlisFiyat()), taxByUnit(SpecialTaxWithoutWeight.IsOn()),
      freightSupport(FreightSupport.IsOn()), allGoodsWithhold(AllGoodsWithhold.IsOn()),
      holdingTaxCost(HoldingTaxCost.Value().toInt())
{}

TotalsPass::TotalsPass(TGnlFat& document, bool firstAssignment, const TYuvFarklari* firstRun, bool foreign)
    : doc(document), ust(document.Ust), prm(document.Prm), lines(document.FGnlKalemler),
      firstAssignment(firstAssignment), firstRun(firstRun), foreign(foreign), tracing(DetailLog.IsOn()),
      discountsFromPrice(AmountRules(doc).discountsFromPrice), vatIncluded(ust.KDV_Dahilmi),
      vatFirst(vatIncluded && AmountRules(doc).vatFirst), taxWaived(WaivesSpecialTax(document)),
      taxInCost(HasTaxInCost(document)), pharmacy(IsEczaciBelgesi(ust)),
      freightDiscount(prm.ISKONTO5 == 'E' && prm.ISKONTO5_HESAPLANSI == 'E'
          && OneOf(doc.FAltFat, afSFat, afSIrs, afAIrs, afSSip, afSSIrs, afSAIrs, afSProforma)),
      byLine(IsSatirBaziTevkifat(doc.FAltFat)), vatRefund(ust.TevkifatIade == 1),
      incomeTaxCost(IncomeTaxCost(document)), stayTax(AccommodationTax(document))
{
    for (int k = 1; k <= 3; k++)
        headerRates[k] = EnteredRate(ust.Gen_Isk[k]);
}

// Which extra costs the lines bring; the others stay as they were entered.
bool TotalsPass::RebuildsCost(int number) const
{
    if (SupportsFreight())
        return true;
    if (!firstAssignment || (number == 1 && settings.freightSupport))  // its orders bring the freight
        return false;
    const auto coated = [](const TGnlKalemPtr& line) { return line->Ecza_fat_tip == 1; };
    return number == 1 ? (prm.Kaplama == 'E' && (!doc.Onaylandimi() || std::ranges::any_of(lines.KlmList(), coated)))
            || (prm.FAT_ALTM1_HESAPLANSI == 'E' && !doc.Onaylandimi())
                       : prm.FAT_ALTM2_HESAPLANSI == 'E' && !doc.Onaylandimi();
}

// Withheld income tax goes with the last line that it was withheld of.
bool TotalsPass::IncomeTaxIsLeft() const
{
    return incomeTaxCost >= 1 && incomeTaxCost <= 3 && ust.Fat_AltM[incomeTaxCost] < 0
        && !(incomeTaxCost == 2 && NamesWithholding(prm));
}

void TotalsPass::Reset()
{
    Trace(15);
    ust.KDVDetay = {};
    ust.BrutTutar = ust.MFaz_IskT = ust.MalFazlasiKdvsi = ust.Sat_IskT = ust.KDV = ust.OTV = ust.TmpOTV =
        ust.GekapTutar = ust.DovizTut = 0;
    for (TGenIsk& discount : ust.Gen_Isk.items)
        discount.Tutar = 0;
    doc.Withholding.TevkifatTop.Clear();
    doc.Withholding.TevkifatTopYedek.Clear();
    if (byLine)
        doc.Withholding.TevkifatKdvTop.Clear();
    if (doc.Totals.KdvTop)
        doc.Totals.KdvTop->Clear();

    if (RebuildsCost(1))
        ust.Fat_AltM[1] = 0;
    if (RebuildsCost(2))
        ust.Fat_AltM[2] = 0;
    const auto clear = [&](int number) {
        if (number >= 1 && number <= 3)
            ust.Fat_AltM[number] = 0;
    };
    if (doc.Totals.HasStopaj() || IncomeTaxIsLeft())
        clear(incomeTaxCost);
    clear(stayTax.cost);
    dueDatesFromLines = ust.OdeKod.trimmed().isEmpty() && prm.vade_gun == 'E';
    if (dueDatesFromLines)
        doc.DueDates.VadeTop.Clear();
}

bool TotalsPass::SupportsFreight() const { return settings.freightSupport && doc.FAltFat == afSSip; }

bool TotalsPass::FreightOfDocument() const
{
    return (OneOf(doc.FAltFat, afASip, afSSip) && prm.sipmaliyet == 'E')
        || (OneOf(doc.FAltFat, afSFat, afAFat, afSIrs, afAIrs) && prm.irsmaliyet == 'E')
        || (OneOf(doc.FAltFat, afDepo, afLokalDepo) && prm.datmaliyet == 'E');
}

double TotalsPass::FreightFactor() const { return FreightOfDocument() ? ust.BrMaliyet : ust.Cari.NAKLIYE_KATSAYISI; }

// General discount 3 may be the freight that the customer's region saves: weight times the region's difference. It
// never exceeds the freight.
void TotalsPass::FreightDiscountByWeight()
{
    if (prm.ISKONTO5_HESAPLANSI != 'E' || !prm.ISKONTO5_TANIM.contains('-')
        || !prm.ISKONTO5_TANIM.contains("NAKL", Qt::CaseInsensitive))
        return;
    Trace(18);
    const bool freight = prm.FAT_ALTM1_HESAPLANSI == 'E' && firstAssignment;
    if (freight)
        ust.Fat_AltM[1] = 0;
    for (const TGnlKalemPtr& line : lines.YedKlmList()) {
        const long double weight = (long double)(line->STra_GCMIK + line->STra_MALFISK) * line->ST_BRAGIR;
        if (freight)
            ust.Fat_AltM[1] += Round(weight * line->ST_NAKT * FreightFactor());
        region += weight * line->BolgFarr;
    }
    Trace(19);
    TGenIsk& discount = ust.Gen_Isk[3];
    discount.Tutar = Round(region);
    if (ust.Fat_AltM[1] >= discount.Tutar) {
        ust.Fat_AltM[2] = -discount.Tutar;
        discount.Tutar = discount.Oran = headerRates[3] = 0;
    } else {
        ust.Fat_AltM[2] = -ust.Fat_AltM[1];
        discount.Tutar = Round((long double)discount.Tutar - ust.Fat_AltM[1]);
    }
    general[3] = discount.Tutar;
}

bool TotalsPass::Begin(Line& line)
{
    line.copy.SatirKdvTutari = line.copy.ToplamIsk = line.copy.ToplamMalFIsk = 0;
    TGnlKalemDetay& detail = line.copy.KalemDetay;
    for (double* amount : {&detail.SatIsk1, &detail.SatIsk2, &detail.SatIsk3, &detail.SatIsk4, &detail.SatIsk5,
             &detail.SatIsk6, &detail.GenIsk1, &detail.GenIsk2, &detail.GenIsk3})
        *amount = 0;
    if (vatRefund && line.copy.STra_KDV == 0)  // typed VAT without a rate is gathered under 99
        line.copy.STra_KDV = 99;
    if (line.copy.KoliStok && IsGeneralParamOn()) {  // a parcel's price stands on the goods in it
        line.copy.STra_NF = line.copy.STra_BF;
        return false;
    }
    if (ust.YatirimTesvik && lines.GetYatIstisnaKalem(line.copy))
        line.copy.STra_KDV = 0;
    line.quantity = line.copy.STra_HTUR == 'E' ? 1 : lines.HesMik(line.copy);
    line.carton = ust.Cari.SigaraCari && line.copy.SigaraStok;
    line.hasTax = BearsSpecialTax(doc, line.copy);
    line.untaxed = UntaxedPart(line);
    return true;
}

double TotalsPass::GoldRate(int currency)
{
    const auto known = goldRates.find(currency);
    if (known != goldRates.end())
        return known->second;
    return goldRates[currency] = GetKurFromQuery(currency, KurCariKoduGetir(ust), ust.Tarih);
}

// VAT of gold, silver and goods with a special base is taken from what their price exceeds this part.
long double TotalsPass::UntaxedPart(const Line& line)
{
    const TGnlKalem& copy = line.copy;
    if (line.carton || line.hasTax)
        return 0;
    if (prm.Altin == 'E' && copy.BrCevrim[1] != 1 && copy.BrCevrim[1] != 0) {
        const double value = Round((long double)GoldRate(copy.DOVTIP) * copy.BrCevrim[1]);
        return foreign ? value * Share(copy.STra_DOVFIAT, line.entered.STra_BF) : (long double)value;
    }
    if (settings.silver && copy.Kul_Mik != 0)
        return (long double)copy.Kul_Mik * copy.Stra_OTVFiyat / 100;
    return settings.specialBase && ust.Konaklama == 0 && copy.OtvFlag != 1 ? std::max(copy.Stra_OTVFiyat, 0.0) : 0;
}

// VAT comes off by the entered rate: exempt goods are sold at the price without it.
long double TotalsPass::PriceWithoutVat(const Line& line, long double price) const
{
    if (line.carton)
        return price - line.copy.KartonBF * line.copy.STra_KDV / (100.0L + line.copy.STra_KDV);
    const bool allUntaxed = line.untaxed != 0 && price <= line.untaxed;
    return allUntaxed ? price : line.untaxed + (price - line.untaxed) / (1 + line.enteredRate / 100.0L);
}

TotalsPass::Owed& TotalsPass::OwedToWhole(const TGnlKalem& part)
{
    const int whole = doc.FAltFat == afAFat ? part.KalemDetay.WholeLine : 0;
    return whole ? owedToWholes[{whole, part.Yed_Bf}] : owedToNone = {};
}

// The amount of a line is what people agree on, so it is rounded and the unit price follows.
void TotalsPass::ListPrice(Line& line)
{
    Trace(21);
    TGnlKalem& copy = line.copy;
    if (line.carton && !vatIncluded)  // the price was entered without the usual VAT; the carton's comes in its place
        copy.Yed_Bf = double(
            copy.Yed_Bf * (1 + copy.STra_KDV / 100.0L) - copy.KartonBF * copy.STra_KDV / (100.0L + copy.STra_KDV));
    const long double quantity = copy.STra_HTUR == 'E' || copy.KoliStok ? 1 : (long double)lines.GCMFMik(copy);
    Owed& owed = OwedToWhole(copy);
    const long double exact = quantity * copy.Yed_Bf + owed.amount, amount = Round(exact);
    owed.amount = exact - amount;
    const long double price = quantity == 0 || settings.exactAmounts
        ? RoundToDecimals(copy.Yed_Bf, doc.NDSVal[ndstFiyat])
        : amount / quantity;
    line.listPrice = vatIncluded ? PriceWithoutVat(line, price) : price;
    line.price = vatIncluded && !vatFirst ? price : line.listPrice;
}

void TotalsPass::FreeGoodsDiscount(Line& line)
{
    TGnlKalem& copy = line.copy;
    if (copy.STra_MALFISK == 0 || copy.KoliStok || line.quantity == 0)
        return;
    Trace(22);
    const double amount = Round(
        copy.STra_MALFISK * (pharmacy ? (long double)GetEczaciFiyat(copy, ust, ust.Tarih) : line.price));
    ust.MFaz_IskT += amount;
    copy.ToplamMalFIsk = double(amount / line.quantity);
    line.price -= amount / line.quantity;
    line.lateFreeGoods = pharmacy ? amount / line.quantity : 0;
}

// Discounts work on the price without the special tax. A price that includes VAT includes that of the tax as well.
void TotalsPass::TakeTaxOut(Line& line)
{
    if (!line.hasTax || !vatIncluded || settings.communicationTax || taxWaived)
        return;
    Trace(25);
    const long double vat = vatFirst ? 1 : 1 + line.enteredRate / 100.0L;
    const long double withTax = line.price / vat;
    line.copy.STra_NF = double(withTax);  // bands of the tax may ask for it
    const long double share = TaxShare(line);
    const long double tax =
        share ? std::max(withTax * share / (1 + share), share * LeastTaxed(line)) : SpecialTax(line, withTax);
    line.price -= tax * vat;
    if (!vatFirst && withTax > (1 + share) * LeastTaxed(line))
        line.taxInside = share;
}

void TotalsPass::RegionDifference(Line& line)
{
    if (prm.ISKONTO5 == 'E' && prm.ISKONTO5_HESAPLANSI == 'E' && prm.BFISK_ILK == 'E'
        && OneOf(doc.FAltFat, afSFat, afSIrs, afAIrs, afSSip, afSProforma))
        line.price -= (long double)line.copy.BolgFarr * line.copy.ST_BRAGIR;
}

// Questions of the document

// What the others decide: the rounding of general discounts, freight that stands in the prices, and VAT that falls away
// from a total on.
bool HasOwnNetPrice(const TGnlFat& Fat, const TGnlKalem& Line)
{
    const auto none = [](double rate) { return rate == 0; };
    return std::ranges::all_of(Fat.Ust.Gen_Isk.items, none, &TGenIsk::Oran)
        && std::ranges::all_of(Line.KalemGenIskOran.items, none) && Fat.Prm.ISKONTO5_HESAPLANSI != 'E'
        && !IsSalesWaybillOption(Fat.Prm, Fat.FAltFat) && !Fat.Totals.KdvTop;
}

double TGnlFat::TutarYuvarla(double Value) const { return RoundToDecimals(Value, NDSVal[ndstTutar]); }

bool TDocumentTotals::KalemOtvOranli(const TGnlKalem& Line) const
{
    const bool priceDifference = FAltFat == afSFat && Ust.Kod2 == 'F' && Ust.Yedek == 'M'
        && MakesPriceDifferences.IsOn();
    return !priceDifference && FGnlKalemler.GetKalemOtvOran(Line);
}

// A rate stands on the entered line, whose prices are in the company's currency; an amount on the copy, which may have
// been converted.
TGnlKalem* TDocumentTotals::OtvKaynakKalem(int Index)
{
    TGnlKalem* const entered = FGnlKalemler.GetKalem(Index);
    TGnlKalem* const copy = FGnlKalemler.GetYedekKalem(Index);
    return entered && KalemOtvOranli(*entered) && !(IsOtvAlisFiyat() && document.IsSatisTarafi()) ? entered
        : copy                                                                                    ? copy
                                                                                                  : entered;
}

double TDocumentTotals::KalemOtvTutari(int Index)
{
    const TGnlKalem *source = OtvKaynakKalem(Index), *copy = FGnlKalemler.GetYedekKalem(Index);
    return source ? double(FGnlKalemler.GetkalemOtvTutar(*source) * TaxedUnits(copy ? *copy : *source)) : 0;
}
