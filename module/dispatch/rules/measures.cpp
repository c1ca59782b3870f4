/*
 * Works out weight, volume and ratios per unit of a stock, and the quantities that are typed as
 * dimensions. TStockMeasures does its database work in the constructor; its other methods only
 * look into the units hash through UnitOf. The stocks must therefore be known beforehand, which is
 * why LoadOfLines walks its lines twice. The dimension functions share no state with it.
 */
#include "module/dispatch/rules/measures.h"
#include "module/core/settings/declared_params.h"
#include "module/core/format/numbers.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/params/param_record.h"

static double RatioOf(TXQuery& row, const char* pay, const char* payda, double otherwise)
{
    const double below = row.FieldByName(payda).AsFloat();
    return below == 0 ? otherwise : row.FieldByName(pay).AsFloat() / below;
}

static const TSpecialParam weightOfUnits{
    "SEVKYUKLEME", "STBIRIM", 44333, "Weight and volume of a load come from the units of the stock"};

TStockMeasures::TStockMeasures(QStringList stocks)
{
    if (stocks.isEmpty())
        return;
    stocks.removeDuplicates();
    const bool ownRows = weightOfUnits.IsOn();
    TXQuery q;
    q.RecSQL(Sql("Select S.STOK_KODU, S.BIRIM_AGIRLIK, S.EN * S.BOY * S.GENISLIK HACIM, S.PAY_1, S.PAYDA_1, S.PAY2,"
                 " S.PAYDA2, S.OLCU_BR1, S.OLCU_BR2, S.OLCU_BR3, E.I_YEDEK1, E.L_YEDEK1, B.INCKEYNO, B.TIP,"
                 " B.OLCUBIRIMI, B.PAY, B.PAYDA, B.BRUTAGIRLIK, B.EN * B.BOY * B.YUKSEKLIK BRUTHACIM"
                 " From TBLSTSABIT S Left Join TBLSTSABITEK E On E.STOK_KODU = S.STOK_KODU"
                 " Left Join TBLSTBIRIM B On B.KOD = S.STOK_KODU Where S.STOK_KODU In %1",
        stocks));
    const auto number = [&](const char* name) { return q.FieldByName(name).AsFloat(); };
    // Units 4 and 5 are found by key, which must be above 0 so that two zeros do not match. Units
    // 1 to 3 are found by the unit's name, and only with the setting on; else they keep what the
    // card gave.
    const auto isRowOf = [&](int unit) {
        if (unit > 3)
            return number("INCKEYNO") > 0 && number("INCKEYNO") == number(unit == 4 ? "I_YEDEK1" : "L_YEDEK1");
        const QString kind = q.FieldByName("TIP").AsString();  // none: the code is a stock's, too
        return ownRows && (kind.isEmpty() || kind == "S")
            && q.FieldByName("OLCUBIRIMI").AsString() == q.FieldByName(QString("OLCU_BR%1").arg(unit)).AsString();
    };
    for (; !q.Eof(); q.Next()) {
        const QString stock = q.Fields(0).AsString();
        // Asked before units[stock], which inserts the entry and would make every row look like a
        // later one.
        const bool first = !units.contains(stock);
        Numbered<TUnit, 5>& ofStock = units[stock];
        // The join can give a stock several rows. The card's values are written on the first
        // alone, so they cannot overwrite what an earlier row set.
        if (first) {
            // With the setting on, units 4 and 5 take nothing from the card: their load stays 0
            // unless a row of their own turns up.
            for (int unit = 1; unit <= (ownRows ? 3 : 5); unit++)
                ofStock[unit].load = {number("BIRIM_AGIRLIK"), number("HACIM")};
            ofStock[2].ratio = RatioOf(q, "PAY_1", "PAYDA_1", 1);
            ofStock[3].ratio = RatioOf(q, "PAY2", "PAYDA2", 1);
        }
        for (int unit = 1; unit <= 5; unit++) {
            if (!isRowOf(unit))
                continue;
            ofStock[unit].ratio = RatioOf(q, "PAY", "PAYDA", 1);
            if (ownRows)
                ofStock[unit].load = {number("BRUTAGIRLIK"), number("BRUTHACIM")};
        }
    }
}

// A number outside 1 to 5 takes the nearest end: 0 gives unit 1, 7 gives unit 5. An unknown stock
// has no load and a ratio of 1.
TStockMeasures::TUnit TStockMeasures::UnitOf(const QString& stock, int unit) const
{
    const auto found = units.constFind(stock);
    return found == units.constEnd() ? TUnit() : (*found)[std::clamp(unit, 1, 5)];
}

TLoad TStockMeasures::Of(const QString& stock, int unit, double quantity) const
{
    const TLoad one = UnitOf(stock, unit).load;
    return {one.weight * quantity, one.volume * quantity};
}

// With a factor of 0.5, 24 of the first unit are 12 of the ordered one; at a weight of 3 each that
// makes 36. A factor of 0 leaves the quantity as it is.
TLoad TStockMeasures::OfLine(const QString& stock, int unit, double cevrim, double quantity) const
{
    return Of(stock, unit, cevrim == 0 ? quantity : quantity * cevrim);
}

double TStockMeasures::Ratio(const QString& stock, int unit) const { return UnitOf(stock, unit).ratio; }

TLoad LoadOfLines(const std::vector<TSevkTra>& lines)
{
    QStringList stocks;
    for (const TSevkTra& line : lines)
        stocks += line.STOKKODU;
    const TStockMeasures measures(stocks);
    TLoad sum;
    for (const TSevkTra& line : lines)
        sum += measures.OfLine(line.STOKKODU, line.OlcuBr, line.Cevrim, line.MIKTAR);
    return sum;
}

static TLoad LoadOfStock(const QString& stock, int unit, double quantity)
{
    return TStockMeasures({stock}).Of(stock, unit, quantity == 0 ? 1 : quantity);
}

double GetSevkYukAgirlik(const QString& StokKodu, int OlcuBr, double Miktar)
{
    return LoadOfStock(StokKodu, OlcuBr, Miktar).weight;
}

double GetSevkYukHacim(const QString& StokKodu, int OlcuBr, double Miktar)
{
    return LoadOfStock(StokKodu, OlcuBr, Miktar).volume;
}

TStockUnits ReadStockUnits(const QString& stock)
{
    TXQuery q;
    if (!q.RecSQL(
            Sql("Select OLCU_BR1, OLCU_BR2, OLCU_BR3, IBR_OLCUBIRIMI, LBR_OLCUBIRIMI, PAY_1, PAYDA_1, PAY2, PAYDA2"
                " From FATURASTSABIT Where STOK_KODU = %1",
                stock)))
        return {};
    TStockUnits units;
    // Read by position, so the five names must stay first in the Select.
    for (int unit = 0; unit < 5; unit++)
        units.names += q.Fields(unit).AsString();
    units.secondRatio = RatioOf(q, "PAY_1", "PAYDA_1", 0);
    units.pay2 = q.FieldByName("PAY2").AsFloat();
    units.payda2 = q.FieldByName("PAYDA2").AsFloat();
    return units;
}

int DimensionDivisor(const PARAM& prm)
{
    const QChar code = prm.EBATLAR_KACA_BOLUNSU;
    return code == '2' ? 10 : code == '3' ? 100 : code == '4' ? 1000 : 1;
}

QString ProposedDimensions(const QString& stock, const QString& unit)
{
    TXQuery q;
    if (!q.RecSQL(unit.isEmpty()
                ? Sql("Select PAY2, PAYDA2 From STSABIT Where STOK_KODU = %1", stock)
                : Sql("Select EN, BOY, YUKSEKLIK From STBIRIM Where KOD = %1 And OLCUBIRIMI = %2", stock, unit)))
        return {};
    QStringList parts;
    for (int i = 0; i < q.FieldCount(); i++)
        parts += FormatAmount(q.Fields(i).AsFloat(), {.decimals = 2, .thousands = false});
    const QString text = parts.join('X');
    // Compared as text, so this depends on how FormatAmount writes 0 and 1.
    return text == "0X0X0" || text == "1X1" ? QString() : text;
}

std::optional<double> QuantityOfDimensions(const QString& text)
{
    const QStringList parts = text.section('/', 0, 0).split('X');
    if (parts.size() < 2)
        return std::nullopt;
    if (text.contains('/'))
        return ParseAmount(parts[0]) * ParseAmount(parts[1]);
    // Parts before the last count only above 0, so 0X3X4 skips the 0 and gives 3 * 4 = 12. An
    // empty last part is left out: 2X3X gives 6.
    long double product = 0;
    for (const QString& part : parts.first(parts.size() - 1))
        if (const double length = ParseAmount(part); length > 0)
            product = product == 0 ? length : product * length;
    if (!parts.last().isEmpty())
        product *= ParseAmount(parts.last());
    return double(product);
}

// Both sides are divided: 120X80 with 100 gives 1.2 * 0.8 = 0.96. The divisor must not be 0, which
// DimensionDivisor never returns.
std::optional<double> AreaOfDimensions(const QString& text, int divisor)
{
    const QStringList parts = text.split('X');
    if (parts.size() < 2)
        return std::nullopt;
    return ParseAmount(parts[0]) / divisor * ParseAmount(parts[1].left(8)) / divisor;
}
