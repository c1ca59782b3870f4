// VAT by rate, exemptions, and the other taxes and withholdings of a line.
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/cost_vat.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/document/totals/totals_pass.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/lines/vat_in_price.h"

void TotalsPass::Vat(Line& line)
{
    Trace(62);
    TGnlKalem& copy = line.copy;
    const double rate = copy.STra_KDV;
    const TAmountRules rules = AmountRules(doc);
    const long double taxUnderVat = settings.communicationTax ? 0 : line.tax;
    const bool taxInPrice = taxUnderVat != 0 && (vatIncluded || (taxInCost && copy.OtvFlag == 2));
    const long double unitNet = line.price + (taxInPrice ? line.tax : 0);

    // What VAT is taken from: the price with the special tax, less its untaxed part; for cigarettes the carton.
    const bool fromGross = !vatIncluded && rules.vatFromGross && line.tax == 0 && line.untaxed == 0;
    const long double taxed = line.carton ? copy.KartonBF / (1 + rate / 100.0L)
        : fromGross                       ? (long double)copy.STra_BF
        : line.untaxed                    ? std::max(line.price - line.untaxed, 0.0L)
                                          : line.price + taxUnderVat;
    const bool freeGoods = rules.freeGoodsTaxed && !copy.KoliStok && !line.carton && !line.untaxed;
    // A stored invoice whose VAT is part of the cost has it in its prices. That of its free goods comes to them again.
    const double inPrice = rate == 0 && prm.KDVEKLENSIN == 'E' ? VatInPrice(copy) : 0, extraRate = rate + inPrice;
    const long double free = freeGoods
        ? copy.STra_MALFISK * (rules.freeAtListPrice ? line.listPrice : line.price) / (1 + inPrice / 100.0L)
        : 0;
    const long double base = taxed * line.quantity, extraBase = free + lines.GetKalemGEKAPToplamTutar(copy);
    line.vat = (base * rate + extraBase * extraRate) / 100;
    copy.SatirKdvTutari = double(line.vat);
    if (extraRate != 0)
        AddToVatBucket(extraRate, inPrice != 0 ? 0 : base, extraBase, copy.KalemDetay.KdvTutar);

    const double tax = Round(line.tax * line.quantity);
    ust.OTV += tax;
    ust.MalFazlasiKdvsi += double(free * extraRate / 100);
    ust.GekapTutar += Round(lines.GetKalemGEKAPToplamTutar(copy));
    taxInside += taxInPrice ? tax : 0;
    net += unitNet * line.quantity;
    gross += unitNet * line.quantity + base * rate / 100;
    line.total = (unitNet + (taxInPrice ? 0 : line.tax)) * line.quantity + line.vat;
}

void TotalsPass::AddToVatBucket(double rate, long double base, long double extraBase, double given)
{
    auto found = std::find_if(
        vatRates.begin(), vatRates.end(), [&](const VatRate& known) { return known.rate == rate; });
    if (found == vatRates.end())
        found = vatRates.insert(found, VatRate{.rate = rate});
    found->base += base + extraBase;
    found->vat += (base + extraBase) * rate / 100;
    found->extraVat += extraBase * rate / 100;
    found->given += given;
}

QString ExemptionCodeOfLine(const TGnlKalem& line)
{
    const QString field = ExemptionColumn.Value();
    const TText<8>* const codes[] = {
        &line.STOK_KOD1, &line.STOK_KOD2, &line.STOK_KOD3, &line.STOK_KOD4, &line.STOK_KOD5};
    const int number = field.startsWith("KOD") ? field.mid(3).toInt() : 0;
    return number >= 1 && number <= 5 ? *codes[number - 1] : line.STOK_GRKOD;
}

void TotalsPass::Exemption(const Line& line)
{
    if (!doc.Totals.KdvTop || ust.Tipi == ftIhracat)
        return;
    Trace(63);
    const QString code = ExemptionCodeOfLine(line.copy);
    const bool isNew = !doc.Totals.KdvTop->Find(code);
    TKdvOzelRec& sum = (*doc.Totals.KdvTop)[code];
    if (isNew) {
        sum.Deger = code;
        sum.KdvOran = line.copy.STra_KDV;
    }
    sum.NetToplam += double(line.copy.STra_NF * line.quantity);
    sum.KdvToplami += double(line.vat);
}

void TotalsPass::LineTaxes(Line& line)
{
    Trace(64);
    TGnlKalem& copy = line.copy;
    const long double amount = copy.STra_NF * line.quantity;
    if (copy.OtvTevkifat)
        copy.KalemDetay.OTVTevTutar = -Round(line.tax * line.quantity);

    copy.KalemDetay.StopajTutar = 0;  // income tax that the buyer withholds
    if (incomeTaxCost && (settings.allGoodsWithhold || IsHizmetKodu(copy.STra_KOD))) {
        copy.KalemDetay.StopajTutar = double(amount * copy.KalemDetay.StopajOran / 100);
        AddCost(incomeTaxCost, -Round(copy.KalemDetay.StopajTutar));
    }
    // accommodation tax; diplomats are told it and do not pay it
    if (stayTax.cost) {
        const double rate = copy.KalemDetay.AccommodationRate > 0 ? copy.KalemDetay.AccommodationRate : stayTax.rate;
        const long double tax = copy.Stra_OTVFiyat * line.quantity * rate / 100;
        copy.KonaklamaVergisiTutar = settings.exactAmounts ? double(tax) : Round(tax);
        AddCost(stayTax.cost, diplomat ? 0 : copy.KonaklamaVergisiTutar);
    }
    holdingTax += amount * copy.HoldingTax / 100;
}

bool TDocumentTotals::DiplomatikFat() const
{
    return AccommodationTax(document).cost && GetLineExemptionCode(document, -1) == 1;
}

// Withheld VAT. Lines with a code are gathered first; whether the limit is reached shows at the end.

static void Withhold(TGnlKalem& line, long double part, double share, double whole)
{
    line.KalemDetay.Withheld.part = share;
    line.KalemDetay.Withheld.whole = whole;
    line.KalemDetay.STHAR_TEVKIFAT = part == 0 ? 0 : double(-part * line.SatirKdvTutari);
}

void TotalsPass::Withholding(Line& line)
{
    if (!byLine || !doc.Withholding.KalemTevkifatGecerli(line.copy))
        return;
    const TTevkifatKod& code = doc.Withholding.TevkifatQ.FAktifTevKod;
    const TGnlKalemDetay& detail = line.copy.KalemDetay;
    const TWithheldShare& sold = detail.Withheld;  // a stored line keeps the share it was sold with
    const bool kept = sold.part > 0 && sold.whole > 0;
    const double part = kept ? sold.part : code.FPay, whole = kept ? sold.whole : code.FPayda;
    Withhold(line.copy, Share(part, whole), part, whole);
    TTevkifatDetay& sum = doc.Withholding.TevkifatTopYedek[line.copy.TDKod2];
    sum.TDKod2 = line.copy.TDKod2;
    sum.TevkifatKod = code.FEDevletTevKod;
    sum.Tutar += detail.STHAR_TEVKIFAT;
    sum.TevkifatHesapTutar += double(line.total);
}

void TotalsPass::CloseWithholding()
{
    if (byLine)
        WithholdByLine();
    else
        WithholdByDocument();
}

void TotalsPass::WithholdByLine()
{
    long double total = 0;
    for (auto& [key, code] : doc.Withholding.TevkifatTopYedek) {
        code.Tutar = Round(code.Tutar);
        total += code.TevkifatHesapTutar;
    }
    const bool none = doc.Withholding.TevkifatLimitAltinda(double(total));
    for (const auto& [key, code] : doc.Withholding.TevkifatTopYedek)
        if (!none && IsWithheld(doc, code))
            doc.Withholding.TevkifatTop.Add(key, code);
    for (const TGnlKalemPtr& line : lines.YedKlmList())
        if (!doc.Withholding.TevkifatTop.Find(line->TDKod2) || !doc.Withholding.KalemTevkifatGecerli(*line))
            Withhold(*line, 0, 0, 0);
    if (prm.TEV_KDV_KOD_DEGIS == 'E' && firstRun && !foreign)
        WithheldByRate();
}

void TotalsPass::WithholdByDocument()
{
    const bool isWithheld = GoodsWithheld(doc), below = doc.Withholding.TevkifatLimitAltinda(TevkifatMatrahi(doc));
    KeepShareWithoutSources(doc);
    if (GivenOf(doc).LinesTell()) {  // as the documents that the lines come from
        RenewSharesOfLines(doc);
        WithholdTypedLines(doc);
        const std::vector<long double> vatOf = VatOfLines(doc);
        long double withheld = 0, vat = 0;
        for (size_t i = 0; i < vatOf.size(); i++) {
            TGnlKalem& line = *lines.YedKlmList()[i];
            const double part = line.KalemDetay.Withheld.part, whole = line.KalemDetay.Withheld.whole;
            const long double share = below && !line.KalemDetay.Withheld.belowLimit ? 0 : Share(part, whole);
            Withhold(line, isWithheld ? share : 0, part, whole);
            withheld += share * vatOf[i];
            vat += vatOf[i];
        }
        GivenOf(doc).part = double(withheld);
        GivenOf(doc).whole = vat != 0 ? double(vat) : 1;
        return;
    }
    double part = 0, whole = 0;
    if (isWithheld && !below)
        doc.Withholding.BelgeTevkifatOrani(part, whole);
    for (const TGnlKalemPtr& line : lines.YedKlmList())
        if (line->KalemDetay.IsNotWithheld())
            Withhold(*line, 0, 0, 0);
        else
            Withhold(*line, Share(part, whole), part, whole);
}

// The same amounts by VAT rate, for accounts that differ by it. They add up to those by code.
void TotalsPass::WithheldByRate()
{
    TTevkifatKdvIndex& index = doc.Withholding.TevkifatKdvTop;
    const QString side(QChar(AltFatGC[doc.FAltFat])), ofDocument = WithholdingCodeOf(ust);
    for (const TGnlKalemPtr& line : lines.YedKlmList()) {
        if (line->KalemDetay.STHAR_TEVKIFAT == 0)
            continue;
        const QStringList key{KdvOranMetni(line->STra_KDV), ofDocument.isEmpty() ? line->TDKod2 : ofDocument};
        if (!index.TryGetValue(key)) {
            index.Add(key, {.Kdv = line->STra_KDV});
            index.TryGetValue(key);
            GetTevkifatKdvHesapKodu(side, 1, key[1], index.ResultArray[0]->MuhKod, line->STra_KDV);
        }
        index.ResultArray[0]->Tutar += line->KalemDetay.STHAR_TEVKIFAT;
    }
    long double difference = 0;
    for (const auto& [key, code] : doc.Withholding.TevkifatTop)
        difference += code.Tutar;
    if (!index.TryGetValue({}))
        return;
    for (TTevkifatKdvDetay* ofRate : index.ResultArray)
        difference -= ofRate->Tutar = Round(ofRate->Tutar);
    index.ResultArray[0]->Tutar = Round(index.ResultArray[0]->Tutar + difference);
}
