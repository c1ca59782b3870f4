// Quantities, amounts and taxes of lines. Nothing here changes a line.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/lines/average_days.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rules.h"

// its price is the amount, whatever the quantity
static bool IsAmountLine(const TGnlKalem& line) { return line.STra_HTUR == 'E'; }

double TGnlKalemler::GCMFMik(const TGnlKalem& GnlKalem) const
{
    return GnlKalem.KoliStok ? 0 : GnlKalem.STra_GCMIK + GnlKalem.STra_MALFISK + GnlKalem.Stra_Exportmik;
}

double TGnlKalemler::HesMik(const TGnlKalem& GnlKalem) const
{
    const bool none = GnlKalem.STra_GCMIK == 0 && GnlKalem.STra_MALFISK <= 0 && GnlKalem.Stra_Exportmik == 0;
    return none && !(GnlKalem.KoliStok && IsGeneralParamOn()) ? 1 : GCMFMik(GnlKalem);
}

double TGnlKalemler::KlmCvr(uint8_t OlcuBr, const TGnlKalem& GnlKalem) const
{
    return OlcuBr >= 2 && OlcuBr <= 5 ? GnlKalem.BrCevrim[OlcuBr - 1] : 1;
}

double TGnlKalemler::KalemCevrim(QChar HangiMiktar, int Index) const
{
    const TGnlKalem* line = GetKalem(Index);
    return line ? KlmCvr(uint8_t(std::max(HangiMiktar.digitValue(), 0)), *line) : 1;
}

// Amounts. With YUVARLAMA on they keep all their decimals until the document's total.

static double Amount(const TGnlKalem& line, double quantity, int decimals, bool rounded)
{
    const long double amount = IsAmountLine(line) ? (long double)line.STra_BF : (long double)quantity * line.STra_BF;
    return rounded ? RoundToDecimals(amount, decimals) : double(amount);
}

static double ForeignAmount(const TGnlKalem& line, double quantity, int amountDecimals, int priceDecimals, bool rounded)
{
    if (IsAmountLine(line))
        return line.STra_DOVFIAT;
    return rounded ? RoundToDecimals((long double)quantity * line.STra_DOVFIAT, amountDecimals)
                   : double((long double)quantity * RoundToDecimals(line.STra_DOVFIAT, priceDecimals));
}

double TGnlKalemler::KalemTutar(const TGnlKalem& GnlKalem, uint8_t Ondalik) const
{
    return Amount(GnlKalem, GCMFMik(GnlKalem), Ondalik, !ExactLineAmounts.IsOn());
}
double TGnlKalemler::KalemTutar(const TGnlKalem& GnlKalem) const
{
    return KalemTutar(GnlKalem, uint8_t(NDSVal[ndstTutar]));
}

double TGnlKalemler::KalemNetTutar(const TGnlKalem& GnlKalem) const
{
    return RoundToDecimals(
        (long double)GnlKalem.STra_NF * (GnlKalem.KoliStok ? GnlKalem.STra_GCMIK2 : GCMFMik(GnlKalem)),
        NDSVal[ndstTutar]);
}

double TGnlKalemler::KalemDovTutar(const TGnlKalem& GnlKalem, uint8_t dovTutarOndalik, uint8_t dovFiyatOndalik) const
{
    return ForeignAmount(GnlKalem, GCMFMik(GnlKalem), dovTutarOndalik, dovFiyatOndalik, !ExactLineAmounts.IsOn());
}

// Sums

static double SumOf(const TKalemListesi& lines, bool withoutExempt, const auto& amount)
{
    long double sum = 0;
    for (const TGnlKalemPtr& line : lines)
        if (!withoutExempt || line->IskontoMuaf != '1')
            sum += amount(*line);
    return double(sum);
}

double TGnlKalemler::ToplamTutar(bool IskMuafHaric) const
{
    const bool rounded = !ExactLineAmounts.IsOn();
    return SumOf(FKalemListesi, IskMuafHaric,
        [&](const TGnlKalem& line) { return Amount(line, GCMFMik(line), NDSVal[ndstTutar], rounded); });
}

double TGnlKalemler::ToplamDovTutar(bool IskMuafHaric) const
{
    const bool rounded = !ExactLineAmounts.IsOn();
    return SumOf(FKalemListesi, IskMuafHaric, [&](const TGnlKalem& line) {
        return ForeignAmount(line, GCMFMik(line), NDSVal[ndstDovTutar], NDSVal[ndstDovFiyat], rounded);
    });
}

double TGnlKalemler::ToplamMiktar(QChar HangiMiktar, bool Agirlik) const
{
    const uint8_t unit = uint8_t(std::max(HangiMiktar.digitValue(), 0));
    return SumOf(FKalemListesi, false, [&](const TGnlKalem& line) {
        return (long double)(line.STra_GCMIK + line.Stra_Exportmik + line.STra_MALFISK)
            * (Agirlik ? line.ST_BRAGIR : KlmCvr(unit, line));
    });
}

// Weighted by the net amounts of the last calculation.
double TGnlKalemler::OrtVadeGun() const
{
    TAverageDays days;
    for (const TGnlKalemPtr& line : FYedekKalemListesi)
        days.Add((long double)line->STra_NF * GCMFMik(*line), line->STra_ODEGUN);
    return days.Whole();
}

// Special consumption tax: a rate is kept as a fraction of GetOtvOranPayda

bool TGnlKalemler::GetKalemOtvOran(const TGnlKalem& GnlKalem) const
{
    return !GnlKalem.OTVKod.isEmpty() || (OtvIsRate.IsOn() ? GnlKalem.Otvtut < 0 : GnlKalem.Otvtut < 0.01);
}

static bool IsPriceDifferenceInvoice(const TUstBilgiler& header)
{
    return header.FtIrSip == afSFat && header.Kod2 == 'F' && header.Yedek == 'M' && MakesPriceDifferences.IsOn();
}

double TGnlKalemler::GetkalemOtvTutar(const TGnlKalem& GnlKalem) const
{
    if (IsPriceDifferenceInvoice(FFatObj.Ust))
        return 0;
    if (GnlKalem.OTVKod.isEmpty())
        return std::fabs(GnlKalem.Otvtut);
    const bool byPurchasePrice = GnlKalem.Stra_OTVFiyat > GnlKalem.STra_NF && FFatObj.IsSatisTarafi()
        && IsOtvAlisFiyat();
    long double price = byPurchasePrice ? GnlKalem.Stra_OTVFiyat : GnlKalem.STra_BF;
    if (FFatObj.Ust.KDV_Dahilmi)
        price /= 1 + GnlKalem.STra_KDV / 100.0L;
    const double tested = RoundToDecimals(price, 8);  // 120 / 1.2 is in the band that begins at 100
    const QStringList bands = GnlKalem.OtvDilimleri.split(' ');
    for (int i = 0; i + 2 < bands.size(); i += 3)
        if (bands[i].toDouble() <= tested && tested <= bands[i + 1].toDouble())
            return std::fabs(bands[i + 2].toDouble()) / FFatObj.Totals.GetOtvOranPayda();
    return 0;
}

// Packaging-waste contribution

double TGnlKalemler::GetKalemGEKAPTutar(const TGnlKalem& GnlKalem) const
{
    return GnlKalem.GekapStok ? GnlKalem.KalemDetay.GEKAPTutar : 0;
}
double TGnlKalemler::GetKalemGEKAPAmbTutar(const TGnlKalem& GnlKalem) const
{
    return GnlKalem.KalemDetay.GEKAPAmbTutar;
}
double TGnlKalemler::GetKalemGEKAPToplamTutar(const TGnlKalem& GnlKalem) const
{
    return GnlKalem.KalemDetay.GEKAPTutar + GnlKalem.KalemDetay.GEKAPAmbTutar;
}

bool TGnlKalemler::GetYatIstisnaKalem(const TGnlKalem& GnlKalem) const
{
    const int exemption = GnlKalem.KalemDetay.ExemptionCode;
    return (GnlKalem.StokMevzuat == 9 && exemption == 308) || (GnlKalem.StokMevzuat == 10 && exemption == 339);
}

// An assortment holds a fixed number of pieces of its main feature's value: the document's quantity of that value tells
// the sets.
double TGnlKalemler::AsortiSetMik(const TGnlKalem& GnlKalem) const
{
    const auto is = [](const char* column, const QString& value) {
        return " AND " + QString(column) + " = " + QuotedSQLStr(value);
    };
    TXQuery q;
    if (!q.RecSQL("SELECT DISTINCT ESNYAPTRA.OZKOD, ESNYAPTRA.DEGERKOD FROM ESNYAPMAS, ESNYAPTRA WHERE "
                  "ESNYAPMAS.YAPKOD = ESNYAPTRA.YAPKOD"
            + is("ESNYAPMAS.YAPKOD", GnlKalem.Yapkod)
            + " AND OZKOD = (SELECT OZKOD FROM ESNYAPPROF WHERE C_YEDEK1 = 'E'" + is("STOK_KODU", GnlKalem.STra_KOD)
            + ")"))
        return 1;
    const QString feature = q.Fields(0).AsString(), value = q.Fields(1).AsString();
    QString assortment, column;
    GetAsortiSaha(GnlKalem, assortment);
    GetAsortiEkAlan(column);
    if (!q.RecSQL("SELECT MIKTAR FROM ASORTITRA WHERE 1 = 1" + is("AKOD", assortment) + is("ANAOZKOD", feature)
            + is("ANADEGERKOD", value)))
        return 1;
    const int pieces = q.Fields(0).AsInteger();
    if (!pieces)
        return 1;
    const bool found = q.RecSQL("SELECT SUM(STHAR_GCMIK) FROM " + QString(KalemGorunumu(FFatObj.FAltFat))
        + " WHERE 1 = 1" + is("STHAR_FTIRSIP", GnlKalem.STra_FTIRSIP) + is("STHAR_ACIKLAMA", GnlKalem.STra_ACIK)
        + is("FISNO", GnlKalem.STra_FATIRSNO) + is("STOK_KODU", GnlKalem.STra_KOD) + is("YAPKOD", GnlKalem.Yapkod)
        + " AND " + column + " = " + QuotedSQLStr(GnlKalem.AsortiKod));
    return std::trunc((found && !q.Fields(0).IsNull() ? q.Fields(0).AsFloat() : GnlKalem.STra_GCMIK) / pieces);
}
