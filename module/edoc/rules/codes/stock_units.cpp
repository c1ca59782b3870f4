#include "module/edoc/rules/codes/stock_units.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/lines/line_record.h"

// Pieces, tons, cartons and pails have several codes.
static QString OneCodeOf(const QString& code)
{
    static const QHash<QString, QString> others{
        {"NIU", "C62"}, {"EA", "C62"}, {"H87", "C62"}, {"TNE", "26"}, {"PK", "CT"}, {"PL", "BJ"}};
    const QString folded = FoldedCode(code.trimmed());
    return others.value(folded, folded);
}

// Who has typed on the card what his supplier writes means the same, unless those letters are a unit of ours: PK is a
// packet on cards, and a carton in e-documents.
static QString CodeOnCard(const QString& unit, const TUnitCodeList& units)
{
    const TCode* match = units.FindByKorvanCode(unit);
    if (!match)
        match = units.FindByCode(unit);
    return match ? match->fCode : FoldedCode(unit.trimmed());  // drums are in no list of ours
}

TStatedUnit StatedUnit(const TGnlKalem& card, const QString& code, const TUnitCodeList& units)
{
    if (code.trimmed().isEmpty() || card.OBR[1].isEmpty())  // one of the two names none
        return {.Number = 1};
    for (const bool exactly : {true, false})
        for (int unit = 1; unit <= 5; unit++) {
            const QString own = CodeOnCard(card.OBR[unit], units);
            if (exactly ? own != FoldedCode(code.trimmed()) : OneCodeOf(own) != OneCodeOf(code))
                continue;
            if (unit == 1)
                return {.Number = 1};
            if (card.BrCevrim[unit - 1] > 0)
                return {.Number = unit, .Pieces = 1 / (long double)card.BrCevrim[unit - 1]};
        }
    return {};
}

// What to type on the card, which keeps two letters.
static QString UnitOnCard(const QString& code, const TUnitCodeList& units)
{
    for (const TCode& match : units.Matches())
        if (match.fKorvanCode.size() <= 2 && OneCodeOf(match.fCode) == OneCodeOf(code))
            return match.fKorvanCode;
    return code;
}

QString HasNoUnit(const QString& stock, const QString& code, const TUnitCodeList& units)
{
    const QString name = units.GetTextValue(code);
    return Msg(31973, "%1 has no unit %2").arg(stock, name.isEmpty() ? code : name, UnitOnCard(code, units));
}

double TStatedUnit::Quantity(long double stated) const
{
    return RoundToDecimals(stated * Pieces, Pieces == 1 ? 8 : 6);  // a third of a box has eight decimals
}
double TStatedUnit::Price(long double stated) const { return RoundToDecimals(stated / Pieces, 8); }

double QuantityInUnit(long double pieces, long double ratio, int decimals)
{
    const double usual = RoundToDecimals(pieces * ratio, decimals);
    const bool isWhole = RoundToDecimals(usual / ratio, decimals) == RoundToDecimals(pieces, decimals);
    return isWhole ? usual : RoundToDecimals(pieces * ratio, 8);
}
