/*
 * Turns texts of sides joined by X into quantities, sizes of pieces and netted amounts, and writes
 * such texts; the functions share no state.
 */
#include "module/invoice/form/editor/dimensions.h"
#include "module/core/format/numbers.h"
#include <QStringList>
#include <cmath>

// Without thousands; a comma passes for the point, since proposed dimensions are written with it. 0 for no number.
static double PlainNumber(QString text)
{
    const double value = text.replace(',', '.').toDouble();
    return std::isfinite(value) ? value : 0;
}

QString DimensionText(std::initializer_list<double> sides)
{
    QStringList texts;
    for (const double side : sides)
        texts += FormatAmount(side, {.thousands = false});
    return texts.join('X');
}

// Empty parts are not counted: "120XX2" has 2 dimensions.
int DimensionCount(const QString& text) { return int(text.split('X', Qt::SkipEmptyParts).size()); }

std::optional<double> ProductOfDimensions(const QString& text)
{
    const QString measured = text.section('/', 0, 0);
    if (!measured.contains('X'))
        return {};
    if (text.contains('/'))
        return PlainNumber(measured.section('X', 0, 0)) * PlainNumber(measured.section('X', 1));

    QStringList sides = measured.split('X');
    const QString last = sides.takeLast();
    std::optional<double> product;
    for (const QString& typed : sides)
        if (const double side = ParseAmount(typed); side > 0)  // only the last side counts when it is 0
            product = product.value_or(1) * side;
    // "0X3X2" gives 6, as the first side is skipped, but "2X3X0" gives 0. If no earlier side is
    // above 0, the one before the last stands in: "0X5" gives 0. An empty last side counts as 1,
    // so "5X" gives 5.
    return product.value_or(ParseAmount(sides.last())) * (last.isEmpty() ? 1 : ParseAmount(last));
}

double SizeOfPiece(const QString& text, int sides, QChar scale)
{
    // "120X80" with 2 sides and scale '3' is 1.2 * 0.8 = 0.96. Any other scale leaves the sides as
    // they are.
    const double divisor = scale >= '1' && scale <= '4' ? std::pow(10, scale.digitValue() - 1) : 1;
    double size = 1;
    for (int n = 0; n < sides; n++)
        size *= PlainNumber(text.section('X', n, n)) / divisor;
    return size;
}

double NettedQuantity(double gross, const QString& percentages)
{
    const QStringList rates = percentages.split('X');
    double net = gross;
    // 100 with "10X5" becomes 90, then 85.5; with "10X5X2" it stays at 90.
    for (const QString& typed : rates.size() > 2 ? rates.first(1) : rates)  // of more than two only the first counts
        if (const double rate = PlainNumber(typed); rate > 0)
            net -= net * rate / 100;
    return net;
}
