#include "module/data/dataset/row_writer.h"
#include "module/core/session/session.h"
#include "module/data/dataset/rows.h"
#include "platform/base/errors.h"

QDateTime (*TRowWriter::Clock)() = [] { return QDateTime::currentDateTime(); };

// ---- Texts

void TRowStatement::AppendValue(std::string& sql, const Value& value, TDataBaseType kind) const
{
    if (!value.expression.empty())
        sql += value.expression;
    else if (!value.cell && value.notNull && value.type == db::ColumnType::Text)
        sql += "''";
    else
        AppendLiteral(sql, value.cell, value.type, kind);
}

std::string TRowStatement::Text(TDataBaseType kind, std::vector<db::Cell>* parameters) const
{
    const auto append = [&](std::string& sql, const Value& value) {
        const bool blob = value.type == db::ColumnType::Blob;
        if (!parameters || !value.cell || !value.expression.empty() || !(blob || kind == dtPostgreSQL))
            return AppendValue(sql, value, kind);
        parameters->push_back(blob ? BlobParameter(value.cell, kind) : value.cell);
        sql += '$' + std::to_string(parameters->size());
    };
    std::string sql;
    if (type == qtInsert) {
        sql = "Insert Into " + table + " (";
        for (const Value& value : values)
            (sql += &value == &values.front() ? "" : ",") += value.column;
        sql += ") Values (";
        for (const Value& value : values) {
            sql += &value == &values.front() ? "" : ",";
            append(sql, value);
        }
        return sql += ')';
    }
    if (type == qtUpdate) {
        sql = "Update " + table + " Set ";
        for (const Value& value : values) {
            ((sql += &value == &values.front() ? "" : ",") += value.column) += '=';
            append(sql, value);
        }
    } else
        sql = "Delete From " + table;
    const char* before = " WHERE ";
    for (const auto* conditions : {&keys, &unchanged})
        for (const Value& value : *conditions) {
            (sql += std::exchange(before, " AND ")) += value.column;
            if (value.cell) {
                sql += '=';
                append(sql, value);
            } else
                sql += " IS NULL";
        }
    return sql;
}

// ---- What belongs into a statement

static bool SameName(std::string_view a, std::string_view b)
{
    return a.size() == b.size() && qstrnicmp(a.data(), qsizetype(a.size()), b.data(), qsizetype(b.size())) == 0;
}

// Most results are "select *": the column stands at the same place in the schema.
static const db::Column* KnownColumn(const db::Table* shape, const std::string& name, size_t likely)
{
    if (!shape)
        return nullptr;
    return likely < shape->columns.size() && shape->columns[likely].name == name
        ? &shape->columns[likely]
        : shape->column(name);
}

// The values that stand above the row's own, each column once: the first rule wins.
static void AddGivenValues(const TXKorSet& set, TRowStatement& statement, const QString& tableName)
{
    std::vector<TRowStatement::Value> given;
    const auto add = [&](std::string_view name, const QVariant& value) {
        const db::Column* column = statement.shape ? statement.shape->column(name) : nullptr;
        if (!column
            || std::any_of(given.begin(), given.end(), [&](const auto& known) { return SameName(known.column, name); }))
            return;
        given.push_back({column->name, column->type, CellOf(value, *column), column->notNull});
    };
    for (int i = 0; i < set.DefaultDBValues.Count(); i++) {
        const QString& line = set.DefaultDBValues[i];
        QString value = line.section('=', 1).trimmed();
        if (value.size() > 1 && value.startsWith('\'') && value.endsWith('\''))
            value = value.mid(1, value.size() - 2).replace("''", "'");
        add(line.section('=', 0, 0).trimmed().toStdString(), value);
    }
    if (const TBasisClass* session = CurrentSession()) {
        const QStringList exceptions = set.DefDBValExceptions.isEmpty()
            ? QStringList()
            : set.DefDBValExceptions.toUpper().split(';', Qt::SkipEmptyParts);
        const auto wanted = [&](const char* column) {
            return exceptions.isEmpty()
                || (!exceptions.contains(column) && !exceptions.contains(tableName.toUpper() + '.' + column));
        };
        const bool insert = statement.type == qtInsert;
        if (insert && wanted("SUBE_KODU"))
            add("sube_kodu", session->Branch());
        if (insert && wanted("ISLETME_KODU"))
            add("isletme_kodu", session->Company().IsletmeKodu);
        add(insert ? "kayityapankul" : "duzeltmeyapankul", session->State().KorvanUserName.left(12));
        add(insert ? "kayittarihi" : "duzeltmetarihi", TRowWriter::Clock());
    }
    std::erase_if(statement.values, [&](const auto& own) {
        return std::any_of(
            given.begin(), given.end(), [&](const auto& value) { return SameName(value.column, own.column); });
    });
    std::move(given.begin(), given.end(), std::back_inserter(statement.values));
}

// The key fields that the caller names, and the table's own key where the result holds it.
std::vector<int> TXKorSet::Rows::KeyColumns(const TXKorSet& set, Part part, const db::Table* shape) const
{
    std::vector<int> keys;
    const auto add = [&](int place) {
        if (place >= 0 && columns[size_t(place)].part == part
            && std::find(keys.begin(), keys.end(), place) == keys.end())
            keys.push_back(place);
    };
    for (const int key : Masters(set))
        add(key);
    for (const auto& [main, own] : joins)
        add(part == Supplement ? own : main);
    if (shape)
        for (const std::string& name : shape->key)
            add(PlaceOf(name, part, 0));
    return keys;
}

std::vector<TRowStatement> TRowWriter::Statements(TXKorSet& set, TQueryType type)
{
    const TXKorSet::Rows& rows = *set.rows;
    const bool mayHaveChanged = !rows.readInTransaction || !set.Connection().inTransaction();
    std::vector<TRowStatement> statements;
    for (const auto part : {TXKorSet::Rows::Main, TXKorSet::Rows::Supplement}) {
        const bool supplement = part == TXKorSet::Rows::Supplement;
        const QString name = supplement ? set.SuppTableName
            : !set.OprTableName.isEmpty()
            ? set.OprTableName
            : set.TableName;
        if (name.trimmed().isEmpty()) {
            if (supplement)
                continue;
            throw std::logic_error("no table is named for the rows of " + set.Name().toStdString());
        }
        TRowStatement statement;
        statement.type = type;
        statement.supplement = supplement;
        statement.table = (rows.kind == dtPostgreSQL ? name.trimmed().toLower() : name.trimmed()).toStdString();
        statement.shape = db::CatalogueOf(statement.table);

        // A supplement that is not there yet is inserted, whatever happens to its main row.
        const std::vector<int> keys = rows.KeyColumns(set, part, statement.shape);
        const bool missing = supplement && type == qtUpdate
            && std::all_of(keys.begin(), keys.end(), [&](int i) { return !rows.Stored(i); });
        if (missing)
            statement.type = qtInsert;

        if (type != qtDelete)
            statement.values.reserve(rows.columns.size() + 8);  // and the given ones
        for (int i = 0; i < int(rows.columns.size()); i++) {
            const auto& column = rows.columns[size_t(i)];
            if (type == qtDelete || column.part != part || !rows.Changed(i))
                continue;
            const db::Column* known = KnownColumn(statement.shape, column.stored.name, size_t(i));
            if (statement.shape && !known && !statement.shape->open)
                continue;  // calculated
            TRowStatement::Value value{column.stored.name, known ? known->type : column.stored.type,
                rows.written[size_t(i)].cell, known && known->notNull};
            if (statement.type == qtInsert && statement.shape && SameName(statement.shape->identity, value.column)
                && (rows.kind == dtMsSQL || NumberOf(value.cell) <= 0))
                continue;  // the database numbers it
            if (statement.type == qtInsert && !value.cell && !(value.notNull && value.type == db::ColumnType::Text))
                continue;
            if (statement.type == qtUpdate && mayHaveChanged && value.type != db::ColumnType::Blob)
                statement.unchanged.push_back({value.column, value.type, Copied(rows.Stored(i))});
            statement.values.push_back(std::move(value));
        }
        if (missing && statement.values.empty())
            continue;
        if (supplement && statement.type == qtInsert)  // joined to its main row by the same key
            for (size_t i = 0; i < rows.joins.size(); i++) {
                const auto& [main, own] = rows.joins[i];
                const auto& column = rows.columns[size_t(own)];
                std::erase_if(
                    statement.values, [&](const auto& value) { return SameName(value.column, column.stored.name); });
                statement.values.insert(statement.values.begin() + long(i),
                    {column.stored.name, column.stored.type, Copied(rows.Value(main))});
            }
        if (statement.type == qtUpdate && statement.values.empty())
            continue;
        if (statement.type != qtInsert) {
            for (int i : keys) {
                const auto& column = rows.columns[size_t(i)].stored;
                statement.keys.push_back({column.name, column.type, Copied(rows.Stored(i))});
                std::erase_if(statement.unchanged, [&](const auto& value) { return value.column == column.name; });
            }
            if (statement.keys.empty())
                throw std::logic_error("no key field is named for the rows of " + name.toStdString());
        }
        if (type != qtDelete)
            AddGivenValues(set, statement, name);
        statements.push_back(std::move(statement));
    }
    if (type == qtDelete)
        std::reverse(statements.begin(), statements.end());  // the supplement first
    return statements;
}
