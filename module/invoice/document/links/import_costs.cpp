/*
 * Turns a purchase invoice into an import, whose costs such as freight and customs are spread over
 * the prices of its lines. BeginImport puts discounts and charges into the prices and counts the
 * value; IthalatYenile repeats the counting at later changes, and Ithalat_Dagit raises the prices
 * by the costs. What must outlast the save is kept as JSON with the header, and IthalatGetir uses
 * it to take the costs out of the prices again. Count has to run before Ithalat_Dagit, which
 * raises the very prices that Count adds up.
 */
#include "module/invoice/document/links/import_costs.h"
#include "module/conditions/line_terms.h"
#include "module/core/format/numbers.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/withheld_amount.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include <QJsonArray>
#include <cmath>

// Accounts and amounts are numbered from 1 in the header and from 0 in the arrays, which Kept
// turns back. Fob is not kept, as Count finds it again from the lines.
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

// Goods of 1000 with costs of 200 give 1.2. Without a value there is nothing to spread over, and 1
// leaves the prices alone instead of dividing by zero.
static long double Factor(const TIthalat& import)
{
    return import.TLFob != 0 ? (import.TLFob + Costs(import)) / import.TLFob : 1;
}

// What is missing is read as 0 or as empty text, so a header that keeps no import gives a factor
// of 1.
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

// The whole difference goes to the first cost that has an account and does not fall below zero by
// it. With costs of 50 and 100 and a new sum of 60, the change is -90: the first would be -40 and
// is passed over, the second becomes 10. If no cost can bear it, the answer is false and nothing
// has changed.
bool CorrectImportCosts(TGnlFat& Fat, double sum)
{
    TIthalat& import = Fat.Ust.Ithalat;
    const double change = Fat.TutarYuvarla(double(sum - Costs(import)));
    for (int i = 1; i <= 5; i++)
        if (const double amount = Fat.TutarYuvarla(import.Tutar[i] + change);
            !import.Masraf[i].isEmpty() && amount >= 0) {
            import.Tutar[i] = amount;
            return true;
        }
    return false;
}

// ---- What the supplier gets

static long double Pieces(const TGnlFat& Fat, const TGnlKalem& line)
{
    // A line of kind 'E' counts as one, whatever its amount, so its price is its value. It also
    // keeps the divisions by this number from meeting an amount of 0 there.
    return line.STra_HTUR == 'E' ? 1 : Fat.FGnlKalemler.HesMik(line);
}

static long double PaidPieces(const TGnlFat& Fat, const TGnlKalem& line)
{
    return Pieces(Fat, line) - line.STra_MALFISK;
}

// With his discounts and without VAT, as the last totals found it.
static long double NetValue(const TGnlFat& Fat, const TGnlKalem& line)
{
    // STHAR_DOVNF is the net price of a piece with the free ones counted in, so it is multiplied
    // by all pieces and not by the paid ones.
    return line.KalemDetay.STHAR_DOVNF * Pieces(Fat, line);
}

static long double NetValue(const TGnlFat& Fat)
{
    long double value = 0;
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList())
        value += NetValue(Fat, *line);
    return value;
}

// His freight, and what else he asks for. Taxes that are withheld are no part of it.
static long double Charges(const TGnlFat& Fat)
{
    long double charges = 0;
    for (int i = 1; i <= 3; i++)
        if (i != IncomeTaxCost(Fat) && !(i == 2 && NamesWithholding(Fat.Prm)))
            charges += Fat.Ust.Fat_AltMDetay[i];
    return charges;
}

double ImportedValue(const TGnlFat& Fat)
{
    return RoundToDecimals(NetValue(Fat) + Charges(Fat), Fat.NDSVal[ndstDovTutar]);
}

// The price becomes what was agreed in the end, and the discounts and charges are gone.
static void AgreeOnPrices(TGnlFat& Fat, long double charges)
{
    // Of 12 pieces at 5 net, 2 are free: the value is 60, and charges of 6 make the factor 1.1.
    // The 10 paid pieces then cost 6.6 each, and STHAR_DOVNF becomes 5.5, which times 12 is 66
    // again. If the net value is not above zero, the charges cannot be spread and the factor stays
    // 1.
    const long double net = NetValue(Fat), factor = net > 0 ? (net + charges) / net : 1;
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList()) {
        const long double paid = PaidPieces(Fat, *line);
        if (paid > 0 && line->STra_DOVFIAT != 0) {
            const long double price = NetValue(Fat, *line) * factor / paid, change = price / line->STra_DOVFIAT;
            // The price in home currency moves in the same proportion, which keeps the rate
            // between both prices.
            line->Yed_Bf = line->STra_BF = double(line->STra_BF * change);
            line->STra_DOVFIAT = double(price);
            line->KalemDetay.STHAR_DOVNF = double(price * paid / Pieces(Fat, *line));
        }
        // Also for lines whose price was left alone, as nothing is paid for them or they have no
        // foreign price.
        LeaveDiscounts(*line);
    }
    Fat.Ust.KDV_Dahilmi = false;
    // Count and Ithalat_Dagit read the working copies, so these must get the new prices first.
    Fat.FGnlKalemler.KalemBackUp();
}

// By the prices of the lines and the one rate of the import.
static void Count(TGnlFat& Fat)
{
    // The rate is applied to the sum before it is rounded, and the sixth amount always equals
    // TLFob. Kur must be set by then.
    TIthalat& import = Fat.Ust.Ithalat;
    long double value = 0;
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.YedKlmList())
        value += line->STra_DOVFIAT * PaidPieces(Fat, *line);
    import.Fob = RoundToDecimals(value, Fat.NDSVal[ndstDovTutar]);
    import.TLFob = import.Tutar[6] = Fat.TutarYuvarla(double(value * import.Kur));
}

void BeginImport(TGnlFat& Fat)
{
    // The charges have to be in the prices before the next lines clear them, or they would be
    // lost.
    AgreeOnPrices(Fat, Charges(Fat));
    Fat.Ust.Fat_AltM = Fat.Ust.Fat_AltMDetay = {};
    Fat.Ust.Yuvarlama = 0;
    Count(Fat);
}

bool ReadImport(TGnlFat& Fat)
{
    const QJsonObject kept = HeaderJson(Fat.Ust)["Ithalat"].toObject();
    if (kept.isEmpty() || Fat.Ust.FtIrSip != afAFat)
        return false;
    Fat.Ust.Ithalat = Kept(kept);
    return true;
}

// Undoes what Ithalat_Dagit did to the foreign price: a stored 12 with a factor of 1.2 is 10
// again. It is right only once after loading, as a second call would divide again.
void IthalatGetir(TGnlFat& Fat)
{
    if (!ReadImport(Fat))
        return;
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList())
        line->STra_DOVFIAT = double(line->STra_DOVFIAT / Factor(Fat.Ust.Ithalat));
}

// Customs know one rate: whoever corrects it in a stored line has corrected it for all, and a new line follows. Prices
// are rounded, which moves their rate a little.
static void FollowCorrectedRate(TGnlFat& Fat)
{
    double& rate = Fat.Ust.Ithalat.Kur;
    const TNDSVal& decimals = Fat.NDSVal;
    // Half a unit of the last decimal of both prices, the foreign one turned into home currency.
    // With a rate of 30 and two decimals each, 0.5 * (0.3 + 0.01) = 0.155 may come from rounding
    // alone.
    const double rounding = 0.5 * (std::pow(10, -decimals[ndstDovFiyat]) * rate + std::pow(10, -decimals[ndstFiyat]));
    // Among several corrected lines the one with the highest foreign price decides, as rounding
    // distorts its rate least. At a rate of 30, a price of 10 that now stands at 310 makes it 31
    // for every line.
    const TGnlKalem* corrected = nullptr;
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList())
        if (line->IncKeyNo > 0 && std::fabs(line->STra_BF - line->STra_DOVFIAT * rate) > rounding
            && line->STra_DOVFIAT > (corrected ? corrected->STra_DOVFIAT : 0))
            corrected = line.get();
    if (!corrected)
        return;
    rate = RoundToDecimals((long double)corrected->STra_BF / corrected->STra_DOVFIAT, decimals[ndstKur]);
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList())
        line->STra_BF = line->Yed_Bf = RoundToDecimals((long double)line->STra_DOVFIAT * rate, decimals[ndstFiyat]);
}

// Does nothing without a kept import or without a rate. The order matters: discounts go into the
// prices first, then the rate is settled, then Count uses both, and the costs are spread last.
void IthalatYenile(TGnlFat& Fat)
{
    TUstBilgiler& header = Fat.Ust;
    const QJsonObject kept = HeaderJson(header)["Ithalat"].toObject();
    if (kept.isEmpty() || header.FtIrSip != afAFat || header.Ithalat.Kur == 0)
        return;
    Fat.Flagler += fgIthalat;
    if (kept["CariyeYazma"].toBool())
        Fat.Flagler += fgCariyeYazma;
    const auto given = [](const TGenIsk& discount) { return discount.Tutar != 0; };
    // Discounts typed since are worked into the prices. The charges are 0 here because BeginImport
    // has put the supplier's own into the prices already.
    if (header.Sat_IskT != 0 || header.KDV_Dahilmi || std::ranges::any_of(header.Gen_Isk.items, given))
        AgreeOnPrices(Fat, 0);
    if (Fat.EskiUst.FtIrSip == afAFat)  // else it is just being made of its waybill, which has another rate
        FollowCorrectedRate(Fat);
    Count(Fat);
    Fat.Totals.Ithalat_Dagit();
    Keep(header, kept["CariyeYazma"].toBool());  // whatever is left unfinished has that flag
}

// Each price is raised by the same factor, so that every line bears its share of the costs. The lines themselves stay:
// the working copies change.
void TDocumentTotals::Ithalat_Dagit()
{
    const TIthalat& import = Ust.Ithalat;
    const auto number = [](double value) { return QString::number(value, 'g', 15); };
    Keep(Ust, Flagler.contains(fgCariyeYazma));
    document.Ek.Acik[4] = number(import.Kur);
    // Three accounts or amounts share one text: the accounts 1 to 3 and 4 to 6 go to fields 5 and
    // 6, the amounts likewise to 7 and 8.
    for (int row = 0; row < 2; row++) {
        document.Ek.Acik[5 + row] =
            QStringList{import.Masraf[row * 3 + 1], import.Masraf[row * 3 + 2], import.Masraf[row * 3 + 3]}.join(' ');
        document.Ek.Acik[7 + row] = QStringList{number(import.Tutar[row * 3 + 1]), number(import.Tutar[row * 3 + 2]),
            number(import.Tutar[row * 3 + 3])}
                                        .join(' ');
    }

    if (const TGnlKalem* first = FGnlKalemler.IlkKalem())
        Ust.DovizTip = first->STra_DOVTIP;
    // Free goods are valued at the price of the paid ones. They raise the gross totals below,
    // while the total due stays the value of the paid goods.
    long double freeGoods = 0;
    for (const TGnlKalemPtr& line : FGnlKalemler.YedKlmList())
        freeGoods += line->STra_DOVFIAT * (long double)line->STra_MALFISK;
    Ust.MFaz_IskDovT = RoundToDecimals(freeGoods, document.NDSVal[ndstDovTutar]);
    Ust.MFaz_IskT = document.TutarYuvarla(double(freeGoods * import.Kur));
    Ust.GenelToplam = import.TLFob;
    Ust.BrutTutar = import.TLFob + Ust.MFaz_IskT;
    Ust.KDV = Ust.DovizKdvTut = Ust.OTV = Ust.Sat_IskT = Ust.Sat_IskDovT = 0;  // the price is what was agreed
    Ust.KDVDetay = {};
    Ust.Gen_Isk = {};
    Ust.DovizTut = import.Fob;
    Ust.DovizBrutToplam = import.Fob + Ust.MFaz_IskDovT;
    Ust.Fat_AltM[1] = double(Costs(import));

    const long double factor = Factor(import);
    for (const TGnlKalemPtr& line : FGnlKalemler.YedKlmList()) {
        // The share of paid pieces lowers the home price where some are free. A price of 6, a rate
        // of 30, a factor of 1.1 and 10 paid of 12 give 6 * 30 * 1.1 * 10 / 12 = 165, while Yed_Bf
        // is 180 and the foreign price 6.6.
        const long double price = line->STra_DOVFIAT, all = Pieces(document, *line),
                          paid = line->STra_MALFISK != 0 && all != 0 ? PaidPieces(document, *line) / all : 1;
        line->STra_NF = line->STra_BF = double(price * import.Kur * factor * paid);
        line->Yed_Bf = double(price * import.Kur);  // without the costs
        line->STra_DOVFIAT = double(price * factor);
        line->STra_KDV = line->SatirKdvTutari = 0;
    }
}
