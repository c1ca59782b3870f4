// Weight and volume of goods, their units, and quantities that are typed as dimensions.
#pragma once
#include "module/dispatch/rules/records.h"
#include <QHash>
#include <optional>

struct PARAM;

struct TLoad {
    double weight = 0, volume = 0;
    void operator+=(const TLoad& more) { weight += more.weight, volume += more.volume; }
};

// The units of some stocks, read in one statement. Units are 1 to 3 of the card and 4 and 5 of its extension; 0 is 1.
// With the setting STBIRIM a unit has the weight and the dimensions of its own row, else those of the card.
class TStockMeasures {
public:
    explicit TStockMeasures(QStringList stocks);
    TLoad Of(
        const QString& stock, int unit, double quantity) const;  // of that many units; nothing for an unknown stock
    TLoad OfLine(const QString& stock, int unit, double cevrim, double quantity) const;  // quantity in the first unit
    double Ratio(const QString& stock, int unit) const;  // PAY / PAYDA of the unit; 1 where it has none
private:
    struct TUnit {
        TLoad load;
        double ratio = 1;
    };
    TUnit UnitOf(const QString& stock, int unit) const;
    QHash<QString, Numbered<TUnit, 5>> units;
};
TLoad LoadOfLines(const std::vector<TSevkTra>& lines);
// Of one stock; a quantity of 0 counts as 1.
double GetSevkYukAgirlik(const QString& StokKodu, int OlcuBr, double Miktar);
double GetSevkYukHacim(const QString& StokKodu, int OlcuBr, double Miktar);

struct TStockUnits {         // what a line editor needs of its stock
    QStringList names;       // of the five units; none for an unknown stock
    double secondRatio = 0;  // PAY_1 / PAYDA_1, 0 without one
    double pay2 = 0, payda2 = 0;
};
TStockUnits ReadStockUnits(const QString& stock);

// Dimensions are numbers joined by "X": "120X80".
int DimensionDivisor(const PARAM& prm);  // 100 where they are typed in centimetres
// Of the unit's own row, or without a unit the two numbers of the card's third unit. Empty when these say nothing.
QString ProposedDimensions(const QString& stock, const QString& unit);
// The product of the parts above 0: "2X3X4" gives 24, "2X3/5" gives 6. None for a text without "X".
std::optional<double> QuantityOfDimensions(const QString& text);
std::optional<double> AreaOfDimensions(const QString& text, int divisor);  // of the first two
