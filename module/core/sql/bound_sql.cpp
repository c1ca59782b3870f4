/*
 * Turns numbered marks into the places of a bound statement and gathers the values beside it.
 */
#include "module/core/sql/bound_sql.h"

// "%1" to "%9"; the same value twice has one place.
db::Bound BindParts(const QString& text, const std::vector<TBoundPart>& parts)
{
    db::Bound bound;
    QString sql;
    QStringList places(qsizetype(parts.size()));
    for (qsizetype i = 0; i < text.size(); i++) {
        const int number = text[i] == '%' && i + 1 < text.size() ? text[i + 1].digitValue() : 0;
        if (number < 1 || number > int(parts.size())) {
            // A % that names no part, as in like 'A%', stays in the text.
            sql += text[i];
            continue;
        }
        const TBoundPart& part = parts[size_t(number) - 1];
        QString& place = places[number - 1];
        // Places count by first appearance: "a = %2 or b = %1 or c = %2" becomes $1, $2, $1, with
        // the second value sent first.
        if (place.isNull()) {
            QStringList names;
            for (const db::Cell& value : part.values) {
                bound.values.push_back(value);
                names += '$' + QString::number(bound.values.size());
            }
            place = part.values.empty() ? part.piece : names.join(',');
        }
        sql += place;
        i++;
    }
    bound.sql = sql.toStdString();
    return bound;
}
