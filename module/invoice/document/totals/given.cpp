#include "module/invoice/document/totals/given.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include <QJsonArray>
#include <QJsonDocument>

static double VatOfRates(const TGnlFat& document)
{
    long double sum = 0;
    for (const TKdvDetay& vat : document.Ust.KDVDetay.items)
        sum += vat.Tutar;
    return document.TutarYuvarla(double(sum));
}

double RoundingOfLine(const TGnlFat& document) { return std::pow(10, -std::min<int>(document.NDSVal[ndstTutar], 2)); }

bool IsMoreThanRounding(const TGnlFat& document, long double difference)
{
    const TUstBilgiler& u = document.Ust;
    const long double rate = u.DovizBrutToplam > 0 ? u.BrutTutar / u.DovizBrutToplam : 1,
                      ofLine = RoundingOfLine(document) * std::max(rate, 1.0L);
    return std::fabs(difference) > ofLine * document.FGnlKalemler.KalemAdedi() + 0.0001L;
}

void AddToRates(TGnlFat& document, long double difference)
{
    while (difference != 0) {
        TKdvDetay& largest = *std::ranges::max_element(
            document.Ust.KDVDetay.items, {}, [](const TKdvDetay& vat) { return std::fabs(vat.Tutar); });
        const long double all = -(long double)largest.Tutar,  // more comes back than goes where it is above 0
            taken = all > 0 ? std::min(difference, all) : std::max(difference, all);
        if (largest.Oran == 0 || taken == 0)
            return;
        largest.Tutar = document.TutarYuvarla(double(largest.Tutar + taken));
        difference -= taken;
    }
}

static void PutVat(TGnlFat& document, double vat)
{
    TUstBilgiler& u = document.Ust;
    const double before = std::exchange(u.KDV, vat);
    if (before == vat)
        return;
    AddToRates(document, (long double)vat - before);
    u.GenelToplam = document.TutarYuvarla(double((long double)u.GenelToplam - before + vat));
    u.DovizTut -= u.DovizKdvTut;
    if (before > 0)
        u.DovizKdvTut *= vat / before;
    else
        for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
            if (document.Totals.DovizliKalem(*line) && line->STra_BF != 0) {
                u.DovizKdvTut = vat / (line->STra_BF / line->STra_DOVFIAT);
                break;
            }
    u.DovizTut += u.DovizKdvTut;
}

// An opened invoice knows by rate what its VAT was taken from. As long as that is the same, the VAT is as well, unless
// it came out of the prices and is put on top by now, or the other way round.
static bool IsTaxedAsSaved(const TGnlFat& document)
{
    const TUstBilgiler &u = document.Ust, &saved = document.EskiUst;
    if (saved.KdvOranlari.isEmpty() || !WasOpened(document) || saved.FtIrSip != u.FtIrSip
        || saved.KDV_Dahilmi != u.KDV_Dahilmi || VatIsCost(document) || u.TevkifatIade == 1)
        return false;
    std::map<double, double> bases;
    for (const QJsonValue& rate : QJsonDocument::fromJson(saved.KdvOranlari.toUtf8()).array())
        bases[rate["oran"].toDouble()] = rate["matrah"].toDouble();
    bases.erase(0);
    for (const TKdvDetay& vat : u.KDVDetay.items)
        if (vat.Oran != 0) {
            const auto known = bases.find(vat.Oran);
            if (known == bases.end() || known->second != document.TutarYuvarla(vat.Matrah))
                return false;
            bases.erase(known);
        }
    return bases.empty();
}

static constexpr char kVatOfPaper[] = "VatOfPaper";

static void KeepVatOfPaper(TGnlFat& document)
{
    const TGivenTotals& given = GivenOf(document);
    QJsonValue kept;
    if (given.vat && *given.vat != given.calculatedVat)
        kept = QJsonObject{{"typed", *given.vat}, {"calculated", given.calculatedVat}};
    KeepInHeader(document.Ust, kVatOfPaper, kept);
}

void TakeVatOfPaper(TGnlFat& document, double vat)
{
    GivenOf(document).vat = vat;
    GivenOf(document).calculatedVat = GivenOf(document).vatOfLines;
    PutVat(document, vat);
    KeepVatOfPaper(document);
}

void ReadVatOfPaper(TGnlFat& document)
{
    const QJsonObject kept = HeaderJson(document.Ust)[kVatOfPaper].toObject();
    if (kept.isEmpty())
        return;
    GivenOf(document).vat = kept["typed"].toDouble();
    GivenOf(document).calculatedVat = kept["calculated"].toDouble();
}

void KeepStatedVat(TGnlFat& document)
{
    const TUstBilgiler stated = document.Ust;
    document.ToplamOlustur();
    const TUstBilgiler& u = document.Ust;
    const long double others = (long double)stated.GenelToplam - stated.KDV - (u.GenelToplam - u.KDV);
    if (stated.KDV > 0 && stated.KDV != u.KDV && document.TutarYuvarla(double(others)) == 0)
        TakeVatOfPaper(document, stated.KDV);
}

void FollowVatOfPaper(TGnlFat& document)
{
    TGivenTotals& given = GivenOf(document);
    given.vatOfLines = VatOfRates(document);
    if (given.vat && given.calculatedVat == given.vatOfLines)
        PutVat(document, *given.vat);
    else if (document.Ust.KDV != document.EskiUst.KDV && IsTaxedAsSaved(document))
        PutVat(document, document.EskiUst.KDV);
    KeepVatOfPaper(document);
}

bool FollowWithheldShare(TGnlFat& document)
{
    KeepWithheldShare(document);
    if (!GivenOf(document).withheld || IsSatirBaziTevkifat(document.FAltFat))
        return false;
    const double before = document.Ust.Fat_AltM[2];
    document.Withholding.TevkifatOlustur(false);
    return document.Ust.Fat_AltM[2] != before;
}
