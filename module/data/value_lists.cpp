/*
 * Tells apart the forms in which one or several values arrive, takes lists to pieces and turns
 * them into SQL conditions. FilterValues tries the marked form first, then the written one, and
 * splits at semicolons only if it is neither. ValuesOfList does the reading for both bracketed
 * forms, and CheckFilterValueExists quotes its values again for a query.
 */
#include "module/data/value_lists.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include <QRegularExpression>

static const QString kOpen = "\r(", kClose = ")\r";

bool IsMultiValueText(const QString& text) { return text.contains(kOpen) && text.contains(kClose); }

// Removes the first of each mark only; a text without marks comes back unchanged.
QString StripMultiValueMarks(const QString& text)
{
    QString plain = text;
    for (const QString& mark : {kOpen, kClose})
        if (const qsizetype at = plain.indexOf(mark); at >= 0)
            plain.remove(at, mark.size());
    return plain;
}

QString QuoteUnlessValueList(const QString& text) { return IsMultiValueText(text) ? text : QuotedSQLStr(text); }

QStringList ValuesOfList(const QString& list)
{
    // A quoted value, in which a doubled quote stands for one, or a bare run without blanks,
    // commas and quotes: 'O''X', 12 gives O'X and 12.
    static const QRegularExpression kValue(R"('((?:[^']|'')*)'|([^\s,']+))");
    QStringList values;
    for (auto found = kValue.globalMatch(list); found.hasNext();) {
        const auto match = found.next();
        // Asks where group 1 starts, not whether it is empty: '' is a value too, an empty one.
        values.append(match.capturedStart(1) >= 0 ? match.captured(1).replace("''", "'") : match.captured(2));
    }
    return values;
}

bool CheckFilterValueExists(const QString& table, const QString& field, const QString& text)
{
    if (text.isEmpty())
        return false;
    // Each value is quoted anew: the list may have been typed.
    const QString condition = IsMultiValueText(text)
        ? " IN " + MultiValueToSqlList(ValuesOfList(StripMultiValueMarks(text)))
        : " = " + QuotedSQLStr(text);
    TXQuery query;
    return query.RecSQL(TXQuery::SQLWithNoLock("SELECT " + field + " FROM " + table + " WHERE " + field + condition));
}

bool IsWrittenList(const QString& text) { return text.trimmed().startsWith("('") && text.trimmed().endsWith("')"); }

QStringList FilterValues(const QString& text)
{
    if (IsMultiValueText(text))
        return ValuesOfList(StripMultiValueMarks(text));
    // The outer brackets come off here, one character at each end.
    if (IsWrittenList(text))
        return ValuesOfList(text.trimmed().sliced(1).chopped(1));
    // A single code gives a list of one. Empty parts are dropped, so an empty text gives an empty
    // list.
    return text.split(';', Qt::SkipEmptyParts);
}
