/*
 * Turns the restrictions and the order of a pre-query into SQL text at the end of a report's
 * statement. RestrictionText strings the rows together, RestrictionCondition writes each condition
 * through Comparison or HashtagFilter, and values become literals in RestrictionValueToSQL. A
 * restriction on a user-defined field affects two places, the join itself and the names of the
 * other columns, and both ask RestrictsTable. Each builder appends to the statement, so joins have
 * to be added before the WHERE and the order after it.
 */
#include "module/ui/reports/prequery/clauses.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/statement.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/tools/tags.h"
#include "platform/base/errors.h"
#include <QRegularExpression>

// --- values

[[noreturn]] static void RefuseValue(const QString& value)
{
    RaiseWarning(Msg(27502, "The value does not fit the field:") + ' ' + value);
}

// An empty date is a value too and becomes EmptyDate(), while a text that ParseDate cannot read is
// refused. Columns that are neither dates nor numbers keep the text as typed.
QString RestrictionValue(TFieldType type, const QString& typed)
{
    if (IsDateFieldType(type)) {
        const std::optional<QDateTime> date = typed.trimmed().isEmpty() ? EmptyDate() : ParseDate(typed);
        if (!date)
            RefuseValue(typed);
        return FormatDateStr(*date);
    }
    if (!IsNumericFieldType(type))
        return typed;
    return FloatToSQLStr(TextToFloat(typed));
}

// A kept number has a point as its decimal sign: 12.5 is shown as 12,5 where NumberSigns() has a
// comma.
QString RestrictionValueText(TFieldType type, const QString& value)
{
    if (IsDateFieldType(type))
        return DateText(QDate::fromString(value, Qt::ISODate).startOfDay());
    return IsNumericFieldType(type) ? QString(value).replace('.', NumberSigns().decimal) : value;
}

// Dates and numbers are parsed and written anew, so that the literal holds only what was
// understood as such. Other values are quoted as text.
QString RestrictionValueToSQL(TFieldType type, const QString& value)
{
    if (value.isEmpty())
        return SQLDefaultLiteral(type);
    if (IsDateFieldType(type)) {
        const QDate date = QDate::fromString(value, Qt::ISODate);
        if (!date.isValid())
            RefuseValue(value);
        return QuotedSQLStr(date.toString(Qt::ISODate));
    }
    if (!IsNumericFieldType(type))
        return QuotedSQLStr(value);
    bool isNumber = false;
    const double number = value.toDouble(&isNumber);
    if (!isNumber || !std::isfinite(number))
        RefuseValue(value);
    return SqlValue(number);
}

// --- tags

// Names of columns come from a table here.
static QString TaggedColumn(const QString& view, const QString& column)
{
    // A column name cannot be passed as a quoted value, so the whole of it must be ASCII letters,
    // digits and underscores. Unlike $, \z does not overlook a line break at the end.
    static const QRegularExpression plainName(R"(\A\w+\z)");
    if (!plainName.match(column).hasMatch())
        RefuseValue(column);
    return view + '.' + column;
}

// The records that carry the tag in the program of the current mapping row.
static QString TaggedInProgram(TXQuery& mapping, const QString& view, const QString& tag)
{
    QStringList key;
    // The key ends at the first NULL column, even if later ones are filled.
    for (int i = 1; i <= 6 && !mapping.FieldByName(QString("COLUMN%1").arg(i)).IsNull(); i++)
        key += TaggedColumn(view, mapping.FieldByName(QString("COLUMN%1").arg(i)).AsString());
    // Joining two empty values leaves just the separator, which is put between the columns as a
    // literal. Columns A and B of view V give V.A || separator || V.B, and this must equal the
    // text in TAGGEDDATA for a record to be found.
    const QString separator = Sql(IsMsSqlDatabase() ? " + %1 + " : " || %1 || ", JoinKeyValues({"", ""}));
    QString condition = Sql("%1 IN (SELECT HT.TAGGEDDATA FROM HASHTAG HT WHERE HT.TAGTYPE = 'D' AND HT.TAG = %2 "
                            "AND HT.MODULID = %3 AND HT.PROGRAMID = %4)",
        SqlPiece{key.join(separator)}, tag, mapping.FieldByName("MODUL_NO").AsInteger(),
        mapping.FieldByName("PROGRAM_NO").AsInteger());
    // An invoice and a waybill may bear the same number.
    if (const QString kind = mapping.FieldByName("RAPORKISIT").AsString(); !kind.isEmpty())
        condition += Sql(" AND %1 = %2", SqlPiece{TaggedColumn(view, kind.section('=', 0, 0))}, kind.section('=', 1));
    return '(' + condition + ')';
}

QString HashtagFilter(const QString& view, const QString& tag)
{
    const QStringList known = TKorvanTagList::GetTags();
    // SQL gets the tag in the spelling of the known list; a tag that is not in the list goes in as
    // given.
    const auto spelt = std::ranges::find_if(known, [&](const QString& one) { return SameCode(one, tag); });
    QStringList programs;
    TXQuery mapping;
    mapping.RecSQL(Sql("Select * From HASHTAGTABLEVIEW_MAPPING Where %1 In (Upper(VIEWNAME), Upper(RAPORVIEW)) "
                       "And COLUMN1 Is Not Null Order By MODUL_NO, PROGRAM_NO",
        view.toUpper()));
    for (; !mapping.Eof(); mapping.Next())
        programs += TaggedInProgram(mapping, view, spelt == known.end() ? tag : *spelt);
    // Without a program the result would be an empty pair of brackets, which is no condition.
    if (programs.isEmpty())
        RaiseWarning(Msg(27503, "The records of this report cannot be restricted by a tag."));
    return '(' + programs.join(" OR ") + ')';
}

// --- restrictions

static bool RestrictsTable(const TPreQuery& data, const QString& table = {})  // empty: any with user-defined fields
{
    return std::ranges::any_of(data.rows, [&](const TRestrictionRow& row) {
        if (row.kind != rkCondition || row.column < 0)
            return false;
        const TPreQueryColumn& column = data.columns.at(size_t(row.column));
        return column.source == fstFieldTableMatch && (table.isEmpty() || column.table == table);
    });
}

// Beside a joined table a bare name could be that of two columns.
static QString ColumnInStatement(const TPreQuery& data, int place)
{
    // Once a join is brought in by a user-defined field, CODE becomes V.CODE for a view V. A name
    // that already has a dot stays as it is.
    const QString& name = data.columns.at(size_t(place)).name;
    const bool bare = !name.contains('.') && !data.StQueryViewName.isEmpty();
    return bare && RestrictsTable(data) ? data.StQueryViewName + '.' + name : name;
}

// An empty text, a zero and an empty date may be stored as NULL: does such a row meet the condition?
static bool IsNullCondition(TRestrictionOperator op, bool valueIsEmpty)
{
    // NULL counts as the empty value: <> 5 lets it in, <> 0 does not, and = 0 does.
    switch (op) {
    case roLess:
    case roLessEqual:
    case roEmpty: return true;
    case roNotEqual: return !valueIsEmpty;
    case roEqual:
    case roBetween:
    case roLike: return valueIsEmpty;
    default: return false;
    }
}

// A row whose field is NULL meets either the condition or its opposite.
static QString Comparison(
    const QString& field, TFieldType type, TRestrictionOperator op, const QStringList& values, bool negated)
{
    // LIKE compares texts, so the field is cast and the call repeated with a text type, which also
    // treats the value as text.
    if (op == roLike && (IsNumericFieldType(type) || IsDateFieldType(type)))
        return Comparison("CAST(" + field + " AS VARCHAR(40))", ftString, op, values, negated);
    QStringList literals;
    const qsizetype count = op == roIn ? values.size() : op == roBetween ? 2 : 1;
    for (qsizetype i = 0; i < count; i++)
        literals += RestrictionValueToSQL(type, op == roEmpty ? QString() : values.value(i));
    // Indexed by the value of the operator, so the order must follow that of TRestrictionOperator.
    static constexpr std::array signs{" = ", " < ", " <= ", " > ", " >= ", " BETWEEN ", " LIKE ", " = ", " <> "};
    // An empty list is written as IN (NULL), which no row meets, because IN () is not valid in
    // standard SQL.
    const QString compared = op == roLike
        ? SQLLike(field, values.value(0))
        : field
            + (op == roIn ? " IN (" + (literals.isEmpty() ? "NULL" : literals.join(',')) + ')'
                          : signs.at(op) + literals.join(" And "));
    // If X is NULL, X > 5 is unknown and so is its Not, and the row would be missing from both.
    // With X IS NOT NULL added the bracket is false, and its Not lets the row in.
    const bool withNull = IsNullCondition(op, literals.contains(SQLDefaultLiteral(type)));
    return withNull ? compared + " OR " + field + " IS NULL"
        : negated   ? compared + " And " + field + " IS NOT NULL"
                    : compared;
}

static QString RestrictionCondition(const TPreQuery& data, const TRestrictionRow& row)
{
    // The opposite of = 5 is written as <> 5 instead of with a Not. Comparison then applies the
    // NULL rule of the turned operator and must not be told of a negation as well.
    const bool swaps = !row.holds && (row.op == roEqual || row.op == roNotEqual);
    const TRestrictionOperator op = !swaps ? row.op : row.op == roEqual ? roNotEqual : roEqual;
    const QString condition = op == roTag
        ? HashtagFilter(data.StQueryViewName, row.values.value(0))
        : '('
            + Comparison(ColumnInStatement(data, row.column), data.columns.at(size_t(row.column)).type, op, row.values,
                !row.holds && !swaps)
            + ')';
    return row.holds || swaps ? condition : "Not " + condition;
}

static QString RestrictionText(const TPreQuery& data, const std::vector<TRestrictionRow>& rows)
{
    // Row A, an opening OR bracket, row B, a closing bracket and row C with And give: A OR ( B )
    // And C. A condition without an operator is left out and does not touch begins, so no stray
    // And or OR follows a bracket.
    QStringList words;
    bool begins = true;  // of the whole or of a bracket: nothing stands before the next row
    for (const TRestrictionRow& row : rows) {
        if (row.kind == rkCondition && row.op == roNone)
            continue;
        if (!begins && row.kind != rkClose)
            words += row.kind == rkOpenOr || (row.kind == rkCondition && !row.withAnd) ? "OR" : "And";
        if (row.kind == rkCondition)
            words += RestrictionCondition(data, row);
        else
            words += row.kind == rkClose ? ")" : row.kind == rkOpenNot ? "Not (" : "(";
        begins = row.Opens();
    }
    return words.join(' ');
}

// The statement is parsed again for each list. If it has no WHERE, the rows add WHERE ( A ), and
// the quick rows then find that one and add And ( B ).
void BuildWhereClause(TStrings& sql, const TPreQuery& data)
{
    // Each list in brackets of its own: an Or of the user's must not lift the report's document kind and dates.
    for (const std::vector<TRestrictionRow>* rows : {&data.rows, &data.quickRows})
        if (const QString text = RestrictionText(data, *rows); !text.isEmpty())
            sql.Add((QueryParse(sql.Text(), clWhere).position < 0 ? "WHERE ( " : " And ( ") + text + " ) ");
}

// Key columns are paired by their place: K1;K2 with V.A;V.B gives T.K1 = V.A AND T.K2 = V.B. The
// outer join keeps records without user-defined fields; their columns are NULL, which Comparison
// allows for. A restricted table must have its entry in data.mappedTables.
void BuildFieldTableJoins(TStrings& sql, const TPreQuery& data, const QMap<QString, QString>& keys)
{
    for (auto table = keys.begin(); table != keys.end(); ++table) {
        if (!RestrictsTable(data, table.key()))
            continue;
        const auto mapped = std::ranges::find(data.mappedTables, table.key(), &TKulSahaItem::Table);
        const QStringList own = mapped->Fields.split(';'), matching = table.value().split(';');
        QStringList equal;
        for (qsizetype i = 0; i < std::min(own.size(), matching.size()); i++)
            equal += table.key() + '.' + own[i] + " = " + matching[i];
        sql.Add("LEFT JOIN " + table.key() + " ON (" + equal.join(" AND ") + ')');
    }
}

// --- order

void BuildOrderByClause(TStrings& sql, const TPreQuery& data)
{
    const TClauseText own = QueryParse(sql.Text(), clOrder);
    static const QRegularExpression betweenNames(R"(\W+)");
    // Splitting at all but word characters turns V.CODE DESC into V, CODE and DESC, so a field
    // CODE counts as ordered already. SQL Server refuses a column that is named twice in an ORDER
    // BY.
    const QStringList ordered = own.text.split(betweenNames);
    QStringList fields;
    for (const TOrderField& order : data.order) {
        const TPreQueryColumn& column = data.columns.at(size_t(order.column));
        if (column.source != fstTag && !ordered.contains(column.Field(), Qt::CaseInsensitive))
            fields += ColumnInStatement(data, order.column) + (order.ascending ? " ASC" : " DESC");
    }
    // A comma continues the statement's own ORDER BY, which therefore has to be its last clause.
    if (!fields.isEmpty())
        sql.Add((own.position < 0 ? "ORDER BY " : ", ") + fields.join(", "));
}
