/*
 * Calculates the formulas of a sheet and rewrites them when rows or columns move. A recursive
 * reader goes from comparison down through sum, product and power to the single operand and
 * returns the value directly, without building a tree. A text it cannot read raises, while a
 * calculation that fails gives a value that is not finite. Recalculation stores the results in the
 * formula cells, where other formulas read them, and repeats until they settle.
 */
#include "module/ui/reports/book/formulas.h"
#include "module/core/format/numbers.h"
#include "platform/base/errors.h"
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <numeric>

namespace {
// Groups 1 and 3 hold the "$" signs, which CellName puts back. Case is ignored because
// MoveReferences searches the formula as it was written.
const QRegularExpression CellReference(
    R"((\$?)\b([A-Z]{1,2})(\$?)([1-9]\d{0,6})\b)", QRegularExpression::CaseInsensitiveOption);

// Reads and calculates in one pass. What cannot be calculated is not finite, so that an IF may still pass it over.
class TFormulaReader {
public:
    using TNumbers = std::vector<long double>;
    TFormulaReader(const TBookSheet& of, const QString& formula) : sheet(of), text(formula.toUpper()) {}
    long double Whole()
    {
        Take("=");
        const long double value = Comparison();
        // Taking nothing skips the spaces at the end; whatever still follows, as in "1 2", is an
        // error.
        Need(Take("") && at == text.size());
        return value;
    }
private:
    static void Need(bool given)
    {
        if (!given)
            RaiseWarning("Invalid Formulas");
    }
    bool Take(const char* signs)
    {
        while (at < text.size() && text[at] == ' ')
            at++;
        const bool there = QStringView(text).mid(at).startsWith(QLatin1StringView(signs));
        at += there ? qstrlen(signs) : 0;
        return there;
    }
    QString Take(const QRegularExpression& pattern)
    {
        Take("");
        const QString found =
            pattern.match(text, at, QRegularExpression::NormalMatch, QRegularExpression::AnchorAtOffsetMatchOption)
                .captured();
        at += found.size();
        return found;
    }

    long double Comparison()
    {
        // Signs of two characters come first, or "<=" would be read as "<" with "=" left over.
        static const QRegularExpression signs("<>|<=|>=|[<>=]");
        const long double a = Sum();
        const QString sign = Take(signs);
        if (sign.isEmpty())
            return a;
        const long double b = Sum();
        if (!std::isfinite(a + b))
            return NAN;
        const bool equal = std::abs(a - b) <= 1e-15 * std::abs(a);  // 0.1 + 0.2 = 0.3, as in a spreadsheet
        // The relation found is looked up in the sign: 2<>3 finds "<" in "<>" and gives 1, 3<>3
        // looks for "=" and gives 0.
        return sign.contains(equal ? '=' : a < b ? '<' : '>');
    }
    long double Sum()
    {
        for (long double value = Product();;)
            if (Take("+"))
                value += Product();
            else if (Take("-"))
                value -= Product();
            else
                return value;
    }
    long double Product()
    {
        for (long double value = Power();;)
            if (Take("*"))
                value *= Power();
            else if (Take("/")) {
                const long double divisor = Power();
                value = divisor != 0 ? value / divisor : NAN;
            } else
                return value;
    }
    long double Power()
    {
        long double value = Operand();
        // From left to right, so 2^3^2 is 8^2 = 64. A sign in front belongs to the operand, so
        // -2^2 is 4.
        while (Take("^"))
            value = std::pow(value, Operand());
        return value;
    }
    long double Operand()
    {
        static const QRegularExpression number(R"((\d+\.?\d*|\.\d+)(E[-+]?\d+)?)"), function(R"([A-Z]+\()");
        // Brackets, signs and functions all nest through here. The hundredth level raises, before
        // a long formula can exhaust the stack.
        const QScopedValueRollback deeper(depth, depth + 1);
        Need(depth < 100);
        if (Take("-"))
            return -Operand();
        if (Take("+"))
            return Operand();
        if (Take("(")) {
            const long double value = Comparison();
            Need(Take(")"));
            return value;
        }
        if (const QString digits = Take(number); !digits.isEmpty())
            return digits.toDouble();
        if (const QString name = Take(function); !name.isEmpty())
            return Call(name.chopped(1));
        const QString name = Take(CellReference);
        Need(!name.isEmpty());
        const TCellRange place = ParseCellRange(name);
        const TBookCell* cell = sheet.Find(place.row1, place.col1);
        // A missing or blank cell counts as 0, while a text makes the result NaN.
        if (cell && cell->IsNumber())
            return cell->number;
        return cell && !cell->text.trimmed().isEmpty() ? NAN : 0;
    }

    // A range, or a cell by itself, gives only the numbers in it.
    bool TakeRange(TNumbers& numbers)
    {
        // The lookahead wants the reference to be the whole argument: in SUM(A1+1) nothing is
        // taken here and Comparison reads it. Thus a text in A1 is passed over by SUM(A1) but
        // makes SUM(A1+1) NaN.
        static const QRegularExpression cells(R"(\$?[A-Z]{1,2}\$?\d+(:\$?[A-Z]{1,2}\$?\d+)?(?= *[,)]))");
        const QString name = Take(cells);
        const TCellRange range = ParseCellRange(name);
        // The corners may be written in either order. The loops end at the sheet's last row and
        // column, so a range far beyond them costs nothing extra.
        const auto [top, bottom] = std::minmax(range.row1, range.row2);
        const auto [left, right] = std::minmax(range.col1, range.col2);
        for (int row = top; row <= std::min(bottom, sheet.lastRow); row++)
            for (int col = left; col <= std::min(right, sheet.lastCol); col++)
                if (const TBookCell* cell = sheet.Find(row, col); cell && cell->IsNumber())
                    numbers.push_back(cell->number);
        return !name.isEmpty();
    }
    long double Call(const QString& name)
    {
        const bool takesRanges = name != "IF" && name != "ROUND";
        TNumbers given;
        do
            if (!takesRanges || !TakeRange(given))
                given.push_back(Comparison());
        while (Take(","));
        Need(Take(")"));
        if (takesRanges)
            return Aggregate(name, given);
        Need(given.size() == 2 || (name == "IF" && given.size() == 3));
        // An IF without its third argument gets 0 for it.
        given.resize(3);
        if (!std::isfinite(given[0]))
            return NAN;
        // All arguments are calculated beforehand, but only the chosen one counts: IF(A1=0,0,5/A1)
        // is 0 for an empty A1, though 5/A1 is NaN.
        return name == "IF" ? given[given[0] ? 1 : 2] : Rounded(given[0], given[1]);
    }
    static long double Rounded(long double value, long double decimals)
    {
        // Negated, so that NaN is caught too.
        if (!(std::abs(decimals) <= 15))
            return NAN;
        // Negative decimals round before the point: for 1267 and -2 the unit is 100, 12.67 becomes
        // 13 and the result 1300.
        const long double unit = std::pow(10.0L, std::max(-int(decimals), 0));
        return RoundToDecimals(double(value / unit), std::max(int(decimals), 0)) * unit;
    }
    static long double Aggregate(const QString& name, const TNumbers& numbers)
    {
        const long double sum = std::accumulate(numbers.begin(), numbers.end(), 0.0L), count = numbers.size();
        if (name == "SUM" || name == "COUNT" || name == "AVERAGE")
            return name == "SUM" ? sum : name == "COUNT" ? count : sum / count;
        Need(name == "MIN" || name == "MAX");
        // No numbers give 0. A NaN among them shows in the sum, whereas the comparisons of min and
        // max could pass over it.
        if (numbers.empty() || !std::isfinite(sum))
            return sum;
        return name == "MIN" ? std::ranges::min(numbers) : std::ranges::max(numbers);
    }

    const TBookSheet& sheet;
    const QString text;
    qsizetype at = 0;
    int depth = 0;
};

std::vector<TBookCell*> FormulaCells(TBookSheet& sheet)
{
    // The pointers lead into the rows, so they hold only as long as no row or cell is added or
    // removed.
    std::vector<TBookCell*> formulas;
    for (TBookRow& row : sheet.rows)
        for (TBookCell& cell : row.cells)
            if (cell.kind == TBookCell::Formula)
                formulas.push_back(&cell);
    return formulas;
}

// NaN is unequal to itself; without the second test such a cell would count as changed in every
// pass.
bool SameValue(double a, double b) { return a == b || (std::isnan(a) && std::isnan(b)); }

QString CellName(const QString& written, const TCellRange& place)  // keeps the "$" signs
{
    const QRegularExpressionMatch parts = CellReference.match(written);
    return parts.captured(1) + ColumnLetters(place.col1) + parts.captured(3) + QString::number(place.row1);
}

// A cell or a range after the move; a range shrinks by what was deleted of it. Empty: nothing is left of it.
QString MovedReference(const QString& reference, bool rows, int at, int count)
{
    const QStringList ends = reference.split(':');
    TCellRange first = ParseCellRange(ends.first()), last = ParseCellRange(ends.last());
    int *low = rows ? &first.row1 : &first.col1, *high = rows ? &last.row1 : &last.col1;
    if (*low > *high)
        std::swap(low, high);
    // Deleting rows 3 and 4 (at 3, count -2) turns A2:A6 into A2:A4. For A3:A4 the low end stays
    // at 3 and the high one falls to 2, so nothing is left.
    if (*low >= at)
        *low = std::max(*low + count, at);
    if (*high >= at)
        *high = std::max(*high + count, at - 1);
    if (*low > *high)
        return {};
    return CellName(ends.first(), first) + (ends.size() > 1 ? ':' + CellName(ends.last(), last) : QString());
}
}

double FormulaValue(const TBookSheet& sheet, const QString& formula)
{
    const auto value = double(TFormulaReader(sheet, formula).Whole());
    return std::isfinite(value) ? value : NAN;
}

// From the top, again and again while formulas that name later ones change. Those that never settle name each other.
void RecalculateFormulas(TBookSheet& sheet)
{
    constexpr size_t MostPasses = 100;
    const std::vector<TBookCell*> formulas = FormulaCells(sheet);
    // In a chain each pass settles at least one more formula, so as many passes as formulas are
    // enough and one more finds no change. With A1 =A2+1, A2 =A3+1 and A3 =2, starting from 0, A1
    // goes 1, 2, 4 and stays.
    const size_t lastPass = std::min(formulas.size(), MostPasses);
    bool changed = true;
    for (size_t pass = 0; changed && pass <= lastPass; pass++) {
        changed = false;
        for (TBookCell* cell : formulas)
            try {
                const double value = FormulaValue(sheet, cell->text);
                if (SameValue(value, cell->number))
                    continue;
                cell->number = pass < lastPass ? value : NAN;
                changed = true;
            } catch (const EKorvanWarning&) {  // it came from a file with its value, or has lost its cells
            }
    }
}

void MoveReferences(TBookSheet& sheet, bool rows, int at, int count)
{
    static const QRegularExpression references(
        CellReference.pattern() + "(:" + CellReference.pattern() + ")?", QRegularExpression::CaseInsensitiveOption);
    for (TBookCell* cell : FormulaCells(sheet)) {
        QString moved;
        qsizetype done = 0;
        bool lost = false;
        for (const QRegularExpressionMatch& match : references.globalMatch(cell->text)) {
            const QString reference = MovedReference(match.captured(), rows, at, count);
            lost |= reference.isEmpty();
            moved += cell->text.mid(done, match.capturedStart() - done) + reference;
            done = match.capturedEnd();
        }
        cell->text = lost ? QString("=#REF!") : moved + cell->text.mid(done);
        // The formula cannot be read any more, so the recalculation leaves its number alone and
        // NaN must be set here.
        if (lost)
            cell->number = NAN;
    }
    RecalculateFormulas(sheet);
}
