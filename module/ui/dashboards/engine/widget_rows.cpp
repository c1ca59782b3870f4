/*
 * Keeps the rows of one result in memory and narrows them without changing the result. The private
 * list kept holds the source row numbers that still pass, and the row that Cell, Text and Number
 * take counts in that list, so the same number can mean another row after a Keep. ApplyFilter
 * parses its lines one by one and hands them to Restrict, which brings cells and wanted values to
 * one comparable form by the type of the restricted column. Values that come from SQL are read
 * through ReadUserQuery, after UserStatement has accepted the text.
 */
#include "module/ui/dashboards/engine/widget_rows.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/data/dataset/statement.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include "platform/database/reader.h"
#include <numeric>
#include <set>

// The size of kept is taken from result, not from the moved-from read, which works because result
// is declared before it. The pointer must not be null.
TWidgetRows::TWidgetRows(std::shared_ptr<const db::Result> read) : result(std::move(read)), kept(result->rows())
{
    std::iota(kept.begin(), kept.end(), size_t(0));
    for (const db::Column& column : result->columns())
        names += QString::fromStdString(column.name);
}

int TWidgetRows::Field(const QString& name) const
{
    // When two columns have the same name, the first wins.
    for (int field = 0; field < names.size(); field++)
        if (names[field].compare(name.trimmed(), Qt::CaseInsensitive) == 0)
            return field;
    RaiseWarning(Msg(29001, "The data of the visual have no such field:") + ' ' + name);
}

CellView TWidgetRows::Cell(int row, int field) const
{
    // Only the upper end is checked, so row must not be negative. Default-built rows have no
    // result; Count() is 0 there and stops the access, but Type() would follow the null pointer.
    return row < Count() ? result->text(kept[size_t(row)], size_t(field)) : CellView();
}

static bool IsNumeric(db::ColumnType type) { return type == db::ColumnType::Integer || type == db::ColumnType::Number; }

double TWidgetRows::Number(int row, int field) const
{
    if (IsNumeric(Type(field)))
        return double(NumberOf(Cell(row, field)));
    // For text columns a plain reading comes first, with the point as decimal sign; "12,5" fails
    // it and goes on to TextToFloat.
    const QString text = Text(row, field);
    bool plain = false;
    const double number = text.toDouble(&plain);  // services often send "12.5"
    return plain ? number : TextToFloat(text);
}

void TWidgetRows::Keep(int field, const std::function<bool(CellView)>& passes)
{
    // Rows dropped earlier are not looked at again, so successive calls add up as if joined by
    // AND.
    std::erase_if(kept, [&](size_t row) { return !passes(result->text(row, size_t(field))); });
}

// --- restrictions

// The last part takes the rest of the line: SQL and typed values may hold a "|" themselves.
TFilterLine TFilterLine::Parse(const QString& line)
{
    // Anything but "0" counts as SQL, also a missing third part. "AD|EQ|0|Edit|a|b" gives the
    // source "Edit" and the value "a|b".
    const bool sql = line.section('|', 2, 2) != "0";
    return {.Field = line.section('|', 0, 0),
        .Operator = line.section('|', 1, 1),
        .FromSql = sql,
        .Source = line.section('|', 3, sql ? -1 : 3),
        .Value = sql ? QString() : line.section('|', 4)};
}

QString TFilterLine::Line() const
{
    return Field + '|' + Operator + (FromSql ? "|1|" + Source : "|0|" + Source + '|' + Value);
}

namespace {
// A value in the form in which it is compared: numbers and dates by the first member, texts by the second.
using TComparable = std::pair<double, QString>;

// No valid date reaches down to -1e18, so an empty date sorts before the others and equals another
// empty one.
TComparable Comparable(const QDateTime& date) { return {date.isValid() ? double(date.toSecsSinceEpoch()) : -1e18, {}}; }

TComparable Comparable(CellView cell, db::ColumnType type)
{
    if (IsNumeric(type))
        return {double(NumberOf(cell)), {}};
    if (type == db::ColumnType::DateTime)
        return Comparable(DateOf(cell));
    return {0, SortKey(TextOf(cell, type).trimmed())};
}

TComparable Typed(const QString& text, db::ColumnType type)
{
    if (IsNumeric(type))
        return {TextToFloat(text), {}};
    if (type != db::ColumnType::DateTime)
        return {0, SortKey(text.trimmed())};
    const std::optional<QDateTime> date = text.trimmed().isEmpty() ? EmptyDate() : ParseDate(text);
    if (!date)
        RaiseWarning(Msg(29002, "The value of the restriction is no date:") + ' ' + text);
    return Comparable(*date);
}

bool Holds(const QString& code, const TComparable& value, const std::set<TComparable>& wanted)
{
    if (code == u"EQ" || code == u"IN")
        return wanted.contains(value);
    if (code == u"NE" || code == u"NI")
        return !wanted.contains(value);
    // The order operators look at one value only, so wanted must not be empty; Restrict sees to
    // that. The last branch serves GE and would also take an unknown code, which is why Restrict
    // refuses those first.
    const TComparable& limit = *wanted.begin();
    return code == u"LT" ? value < limit
        : code == u"GT"  ? limit < value
        : code == u"LE"  ? !(limit < value)
                         : !(value < limit);
}

void Restrict(TWidgetRows& rows, const TFilterLine& line)
{
    if (std::ranges::none_of(FilterOperators, [&](const auto& known) { return line.Operator == known.code; }))
        RaiseWarning(Msg(29003, "The restriction has an unknown operator:") + ' ' + line.Operator);
    const int field = rows.Field(line.Field);
    const db::ColumnType type = rows.Type(field);
    const TWidgetRows found = line.FromSql ? TWidgetRows(ReadUserQuery(line.Source)) : TWidgetRows();
    if (line.FromSql && (!found.Count() || found.FieldNames().isEmpty()))
        return;

    // These two compare the displayed text, whatever the type of the column. An empty part is
    // contained in every text: CO then keeps all rows and NC none.
    if (line.Operator == "CO" || line.Operator == "NC") {
        const QString part = UpperCaseForDB(line.FromSql ? found.Text(0, 0) : line.Value);
        const bool wanted = line.Operator == "CO";
        return rows.Keep(
            field, [&](CellView cell) { return UpperCaseForDB(TextOf(cell, type)).contains(part) == wanted; });
    }
    const bool list = line.Operator == "IN" || line.Operator == "NI";
    std::set<TComparable> wanted;
    // The found cells are read by the type of the restricted column, not by their own. Without a
    // list operator only the first row counts.
    if (line.FromSql)
        for (int row = 0; row < (list ? found.Count() : 1); row++)
            wanted.insert(Comparable(found.Cell(row, 0), type));
    else
        for (const QString& value : list ? line.Value.split(';') : QStringList{line.Value})
            wanted.insert(Typed(value, type));
    rows.Keep(field, [&](CellView cell) { return Holds(line.Operator, Comparable(cell, type), wanted); });
}
}

void ApplyFilter(TWidgetRows& rows, const QStringList& lines)
{
    if (rows.FieldNames().isEmpty())  // a service that found nothing names no fields
        return;
    for (const QString& line : lines)
        Restrict(rows, TFilterLine::Parse(line));
}

// --- queries that users wrote

QString UserStatement(const QString& text)
{
    // The check sees the text with its SELECT in front, exactly as it will run.
    const QString statement = "SELECT " + text;
    if (!IsOneReading(statement))
        RaiseWarning(Msg(29004, "The query of a visual must be one statement that only reads."));
    return statement;
}

std::unique_ptr<db::Result> ReadUserQuery(const QString& text)
{
    return db::CurrentReader().run(UserStatement(text).toStdString());
}
