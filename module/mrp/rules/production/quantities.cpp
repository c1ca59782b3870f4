/*
 * Converts quantities between the units of a stock and builds the join source for its customer
 * records.
 */
#include "module/mrp/rules/production/quantities.h"
#include <utility>

double OlcuBirimiCevir(const TUnitRatios& ratios, int fromUnit, int toUnit, double quantity)
{
    if (fromUnit == toUnit)
        return quantity;
    const auto ratio = [&](int unit) -> std::pair<double, double> {
        return unit == 2 ? std::pair(ratios.PAY_1, ratios.PAYDA_1)
            : unit == 3  ? std::pair(ratios.PAY2, ratios.PAYDA2)
                         : std::pair(1.0, 1.0);
    };
    constexpr double Tolerance = 1e-10;
    const auto [fromPieces, fromBase] = ratio(fromUnit);
    const auto [toPieces, toBase] = ratio(toUnit);
    // Goes through the base unit: with ratios 1/12 and 1/6, 3 of unit 2 are 36 in base and 6 of
    // unit 3. A divisor near zero skips its step.
    const long double base = fromPieces > Tolerance ? quantity * (long double)fromBase / fromPieces : quantity;
    return double(toBase > Tolerance ? base * toPieces / toBase : base);
}

SqlPiece GetCariStokJoinSQL(const QDateTime& day)
{
    // Keeps one row per key, the latest begun by that day; an undated one counts only if no dated
    // one fits.
    return {Sql("(Select Distinct On (STOK_KODU, YAPKOD, CARI_KOD, SUBE_KODU) * From CARISTOK Where BASTAR Is Null Or "
                "BASTAR <= %1 Order By STOK_KODU, YAPKOD, CARI_KOD, SUBE_KODU, BASTAR Desc Nulls Last)",
        day)};
}
