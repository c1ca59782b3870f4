/*
 * Fills typed document numbers up to fifteen characters, with the zeros between letters and digits
 * or in front.
 */
#include "module/core/text/series_number.h"
#include <QRegularExpression>

QString WholeSeriesNumber(const QString& typed)
{
    static const QRegularExpression shortened("^(\\p{L}{1,3})(\\d+)$");
    const auto parts = shortened.match(typed);
    if (typed.size() >= 15 || !parts.hasMatch())
        return {};
    const QString letters = parts.captured(1).toUpper();
    return letters + parts.captured(2).rightJustified(15 - letters.size(), '0');
}

QString NewNumber(const QString& typed)
{
    const QString whole = WholeSeriesNumber(typed);
    // ABC12 becomes ABC000000000012, but M16 has a zero in third place and becomes
    // 000000000000M16.
    return whole.size() > 2 && whole[2].isLetter() ? whole : typed.toUpper().rightJustified(15, '0');
}
