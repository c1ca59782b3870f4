// Totals in the document's currency: the lines are converted before a run, the amounts of the whole document after it.
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/cost_vat.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/totals_pass.h"
#include "module/invoice/lines/line_rules.h"
#include <QJsonDocument>
#include <QJsonObject>

// A line in the company's currency counts nothing in the document's.
static void WithoutForeignPrice(TGnlKalem& line, bool taxIsRate)
{
    line.STra_BF = line.Yed_Bf = line.KartonBF = line.Stra_OTVFiyat = line.BolgFarr = 0;
    line.KalemDetay.KdvTutar = line.KalemDetay.GEKAPTutar = line.KalemDetay.GEKAPAmbTutar = 0;
    if (!taxIsRate)
        line.Otvtut = 0;
    if (line.Isk_Flag == itTutar)
        line.STra_SatIsk = 0;
}

// What one unit of a line's currency is in that of the document, which is the first that a line has. An order may mix
// them.
long double InCurrencyOfDocument(const TGnlFat& document, const TGnlKalem& line)
{
    for (const TGnlKalemPtr& first : document.FGnlKalemler.KlmList())
        if (document.Totals.DovizliKalem(*first) && first->STra_BF != 0)
            return first->STra_DOVTIP == line.STra_DOVTIP || line.STra_BF == 0 || line.STra_DOVFIAT == 0
                ? 1
                : (long double)line.STra_BF / ForeignPriceOf(document, line) * ForeignPriceOf(document, *first)
                    / first->STra_BF;
    return 1;
}

void TDocumentTotals::DovizBilgileriniAktifParaSistemineCevir(TGnlFat*)
{
    document.NDSVal[ndstTutar] = document.NDSVal[ndstDovTutar];
    document.NDSVal[ndstFiyat] = document.NDSVal[ndstDovFiyat];
    for (int i = 0; i < FGnlKalemler.KalemAdedi(); i++) {
        TGnlKalem& line = *FGnlKalemler.GetYedekKalem(i);
        const bool taxIsRate = KalemOtvOranli(line);
        line.KalemDetay.Sthar_Kur = 0;
        if (!DovizliKalem(line)) {
            WithoutForeignPrice(line, taxIsRate);
            continue;
        }
        // Everything else of the line follows its own rate, whatever the official one is.
        const double foreign = ForeignPriceOf(document, line);
        const long double unit = InCurrencyOfDocument(document, line), local = line.STra_BF,
                          inverse = Share(foreign, line.STra_BF) * unit;
        const auto convert = [&](double& amount) { amount = double(amount * inverse); };
        if (foreign > 0)
            line.KalemDetay.Sthar_Kur = RoundToDecimals(local / foreign, document.NDSVal[ndstKur]);
        line.STra_BF = line.Yed_Bf = double(foreign * unit);
        convert(line.KartonBF);
        convert(line.BolgFarr);
        if (!taxIsRate)
            line.Otvtut = double(FGnlKalemler.GetkalemOtvTutar(*OtvKaynakKalem(i)) * inverse);
        if (line.Isk_Flag == itTutar && line.KalemDetay.IskontoDovTip > 0)
            line.STra_SatIsk = double(line.KalemDetay.Iskonto1DovTut * unit);
        else if (line.Isk_Flag == itTutar)
            convert(line.STra_SatIsk);
        if ((IsKdvOzelMatrah() && line.OtvFlag != 1) || (IsGumusTevkifat() && line.Kul_Mik != 0) || IsOtvAlisFiyat()
            || Ust.Konaklama == 1)
            convert(line.Stra_OTVFiyat);
        convert(line.KalemDetay.KdvTutar);
        if (line.STra_HTUR == 'E' && Ust.TevkifatIade == 1)
            line.KalemDetay.KdvTutar = std::fabs(line.KalemDetay.KdvTutar);
        convert(line.KalemDetay.GEKAPTutar);
        convert(line.KalemDetay.GEKAPAmbTutar);
    }
}

TFatAltMDovTut TFatAltMDovTut::FromJson(const QString& json)
{
    const QJsonObject cost = QJsonDocument::fromJson(json.toUtf8()).object();
    return {.FFatAltMTip = cost["FFatAltMTip"].toString(),
        .FDovTut = cost["FDovTut"].toDouble(),
        .fYeni = cost["fYeni"].toBool()};
}

QString TFatAltMDovTut::ToJson() const
{
    return QJsonDocument(QJsonObject{{"FFatAltMTip", FFatAltMTip}, {"FDovTut", FDovTut}, {"fYeni", fYeni}})
        .toJson(QJsonDocument::Compact);
}

static double TypedCost(const QString& json, const char* kind)
{
    const TFatAltMDovTut cost = TFatAltMDovTut::FromJson(json);
    return cost.FFatAltMTip == kind ? cost.FDovTut : 0;
}

void TDocumentTotals::DovizliAltMaliyetDuzenle(TUstBilgiler& DovizUst)
{
    if (DovizUst.BrutTutar <= 0 || Ust.BrutTutar == 0)
        return;
    const auto round = [&](long double amount) { return RoundToDecimals(amount, document.NDSVal[ndstDovTutar]); };
    const auto costs = [](const TUstBilgiler& header) {
        return (long double)header.Fat_AltM[1] + header.Fat_AltM[2] + header.Fat_AltM[3];
    };
    const double typed[] = {TypedCost(Ust.ExternalAppId, "EkMaliyet1"), TypedCost(Ust.ExternalRefId, "EkMaliyet2"), 0};
    const bool anyTyped = typed[0] != 0 || typed[1] != 0;
    const long double rate = (long double)Ust.BrutTutar / DovizUst.BrutTutar;
    long double total = DovizUst.GenelToplam - costs(DovizUst) - DovizUst.Yuvarlama - DovizUst.OTVTevTutar;
    const auto taxed = [&](int cost) { return CostVatRate(document, cost) > 0 && Ust.Fat_AltM[cost] != 0; };
    if (taxed(1) || taxed(2) || taxed(3)) {
        total -= DovizUst.KDV;
        DovizUst.KDV = round(Ust.KDV / rate);
        total += DovizUst.KDV;
    }
    for (int k = 1; k <= 3; k++)
        DovizUst.Fat_AltM[k] = round(anyTyped && k < 3 ? (long double)typed[k - 1] : Ust.Fat_AltM[k] / rate);
    DovizUst.Yuvarlama = IsRounded(document) ? round(Ust.Yuvarlama / rate) : 0;
    DovizUst.OTVTevTutar = round(Ust.OTVTevTutar / rate);
    DovizUst.GenelToplam = round(total + costs(DovizUst) + DovizUst.Yuvarlama + DovizUst.OTVTevTutar);
}

double TDocumentTotals::BrutDovTopBul() const { return Ust.DovizBrutToplam; }

bool TDocumentTotals::DovizliKalem(const TGnlKalem& Klm) const { return Klm.STra_DOVTIP >= 1 && Klm.STra_DOVFIAT != 0; }

bool TDocumentTotals::DovizliKalemVarMi() const
{
    return std::any_of(FGnlKalemler.KlmList().begin(), FGnlKalemler.KlmList().end(),
        [&](const TGnlKalemPtr& line) { return DovizliKalem(*line); });
}
