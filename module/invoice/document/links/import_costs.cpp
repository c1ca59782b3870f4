#include "module/invoice/document/links/import_costs.h"
#include "module/core/format/numbers.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/lines/line_list.h"
#include <QJsonArray>
#include <cmath>

static void Keep(TUstBilgiler& header, bool notOfSupplier)
{
    QJsonArray accounts, amounts;
    for (int i = 1; i <= 6; i++) {
        accounts.append(header.Ithalat.Masraf[i]);
        amounts.append(header.Ithalat.Tutar[i]);
    }
    SetHeaderJson(header, "Ithalat",
        QJsonObject{{"Kur", header.Ithalat.Kur}, {"TLFob", header.Ithalat.TLFob}, {"Masraf", accounts},
            {"Tutar", amounts}, {"CariyeYazma", notOfSupplier}});
}

static long double Costs(const TIthalat& import)
{
    long double costs = 0;
    for (int i = 1; i <= 5; i++)  // the sixth is the value of the goods
        costs += import.Tutar[i];
    return costs;
}

static long double Factor(const TIthalat& import)
{
    return import.TLFob != 0 ? (import.TLFob + Costs(import)) / import.TLFob : 1;
}

static TIthalat Kept(const QJsonObject& kept)
{
    TIthalat import{.TLFob = kept["TLFob"].toDouble(), .Kur = kept["Kur"].toDouble()};
    for (int i = 1; i <= 6; i++) {
        import.Masraf[i] = kept["Masraf"][i - 1].toString();
        import.Tutar[i] = kept["Tutar"][i - 1].toDouble();
    }
    return import;
}

bool HoldsImportCosts(const QString& externalRefId)
{
    return !HeaderJson(externalRefId)["Ithalat"].toObject().isEmpty();
}

double ImportCostFactor(const QString& externalRefId)
{
    return double(Factor(Kept(HeaderJson(externalRefId)["Ithalat"].toObject())));
}

void IthalatGetir(TGnlFat& Fat)
{
    const QJsonObject kept = HeaderJson(Fat.Ust)["Ithalat"].toObject();
    if (kept.isEmpty() || Fat.Ust.FtIrSip != afAFat)
        return;
    Fat.Ust.Ithalat = Kept(kept);
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList())
        line->STra_DOVFIAT = double(line->STra_DOVFIAT / Factor(Fat.Ust.Ithalat));
}

// Customs know one rate: whoever corrects it in a line of the stored invoice has corrected it for all. Prices are
// rounded, which moves their rate a little.
static void FollowCorrectedRate(TGnlFat& Fat)
{
    double& rate = Fat.Ust.Ithalat.Kur;
    const TNDSVal& decimals = Fat.NDSVal;
    const double rounding = 0.5 * (std::pow(10, -decimals[ndstDovFiyat]) * rate + std::pow(10, -decimals[ndstFiyat]));
    const TGnlKalem* corrected = nullptr;
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList())
        if (std::fabs(line->STra_BF - line->STra_DOVFIAT * rate) > rounding
            && line->STra_DOVFIAT > (corrected ? corrected->STra_DOVFIAT : 0))
            corrected = line.get();
    if (!corrected)
        return;
    rate = RoundToDecimals((long double)corrected->STra_BF / corrected->STra_DOVFIAT, decimals[ndstKur]);
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList())
        line->STra_BF = line->Yed_Bf = RoundToDecimals((long double)line->STra_DOVFIAT * rate, decimals[ndstFiyat]);
}

void IthalatYenile(TGnlFat& Fat)
{
    TUstBilgiler& header = Fat.Ust;
    const QJsonObject kept = HeaderJson(header)["Ithalat"].toObject();
    if (kept.isEmpty() || header.FtIrSip != afAFat || header.Ithalat.Kur == 0)
        return;
    Fat.Flagler += fgIthalat;
    if (kept["CariyeYazma"].toBool())
        Fat.Flagler += fgCariyeYazma;
    long double value = 0;
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.YedKlmList())
        value += (long double)line->STra_DOVFIAT * Fat.FGnlKalemler.HesMik(*line);
    if (Fat.EskiUst.FtIrSip == afAFat)  // else it is just being made of its waybill, which has another rate
        FollowCorrectedRate(Fat);
    header.Ithalat.Fob = RoundToDecimals(value, Fat.NDSVal[ndstDovTutar]);
    header.Ithalat.TLFob = header.Ithalat.Tutar[6] = Fat.TutarYuvarla(double(value * header.Ithalat.Kur));
    Fat.Ithalat_Dagit();
}

// Each price is raised by the same factor, so that every line bears its share of the costs. The lines themselves stay:
// the working copies change.
void TGnlFat::Ithalat_Dagit()
{
    const TIthalat& import = Ust.Ithalat;
    const auto number = [](double value) { return QString::number(value, 'g', 15); };
    Keep(Ust, Flagler.contains(fgCariyeYazma));
    Ek.Acik[4] = number(import.Kur);
    for (int row = 0; row < 2; row++) {
        Ek.Acik[5 + row] =
            QStringList{import.Masraf[row * 3 + 1], import.Masraf[row * 3 + 2], import.Masraf[row * 3 + 3]}.join(' ');
        Ek.Acik[7 + row] = QStringList{number(import.Tutar[row * 3 + 1]), number(import.Tutar[row * 3 + 2]),
            number(import.Tutar[row * 3 + 3])}
                               .join(' ');
    }

    if (const TGnlKalem* first = FGnlKalemler.IlkKalem())
        Ust.DovizTip = first->STra_DOVTIP;
    Ust.GenelToplam = Ust.BrutTutar = import.TLFob;
    Ust.KDV = Ust.DovizKdvTut = Ust.OTV = Ust.Sat_IskT = Ust.MFaz_IskT = 0;  // the price is what was agreed
    Ust.KDVDetay = {};
    Ust.Gen_Isk = {};
    Ust.DovizTut = Ust.DovizBrutToplam = import.Fob;
    Ust.Fat_AltM[1] = double(Costs(import));

    const long double factor = Factor(import);
    for (const TGnlKalemPtr& line : FGnlKalemler.YedKlmList()) {
        const long double price = line->STra_DOVFIAT;
        line->STra_NF = line->STra_BF = double(price * import.Kur * factor);
        line->Yed_Bf = double(price * import.Kur);  // without the costs
        line->STra_DOVFIAT = double(price * factor);
        line->STra_KDV = line->SatirKdvTutari = 0;
    }
}
