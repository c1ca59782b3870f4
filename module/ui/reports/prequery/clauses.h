// The restrictions and the order of a pre-query, added to the statement of a report. Values are written as literals of
// their column's type here and nowhere else, so that nothing typed or stored can change what a statement does.
#pragma once
#include "module/ui/reports/prequery/prequery_model.h"
#include "platform/base/string_list.h"
#include <QMap>

// One more line: "WHERE ...", or " And ( ... ) " when the statement itself has a WHERE. Nothing without restrictions.
void BuildWhereClause(TStrings& sql, const TPreQuery& data);
// Begins an ORDER BY, or continues the statement's own with the fields that it lacks.
void BuildOrderByClause(TStrings& sql, const TPreQuery& data);
// Outer joins of the tables whose user-defined fields are restricted. For each table the statement's columns that match
// its keys: {"TBLCARISAHATABLOESLEME", "FATANA.CARI_KODU"}; several are parted by ";".
void BuildFieldTableJoins(TStrings& sql, const TPreQuery& data, const QMap<QString, QString>& keys);

// The rows of a view that carry a tag. Raises for a view whose records cannot be tagged.
QString HashtagFilter(const QString& view, const QString& tag);

// Between what a user types and what a row keeps. A text that does not fit the type raises.
QString RestrictionValue(TFieldType type, const QString& typed);
QString RestrictionValueText(TFieldType type, const QString& value);
QString RestrictionValueToSQL(TFieldType type, const QString& value);
