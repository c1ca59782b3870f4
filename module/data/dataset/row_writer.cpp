/*
 * Works out the SQL that stores or deletes the current row. Statements goes through the main table
 * and then the supplement, gathers the changed columns and the keys, and lets AddGivenValues put
 * the prescribed values over them; Text later turns the result into SQL. Statements needs the
 * row's written and stored cells still in place. Text needs just the statement, whose names and
 * column pointers lead into the schema or into the column list that the statement shares.
 */
#include "module/data/dataset/row_writer.h"
#include "module/core/session/session.h"
#include "module/data/dataset/rows.h"
#include "platform/base/errors.h"

// Read once for each statement that gets audit columns, so the two statements of one row may
// differ slightly in time.
QDateTime (*TRowWriter::Clock)() = [] { return QDateTime::currentDateTime(); };

// ---- Texts

void TRowStatement::AppendValue(std::string& sql, const Value& value, TDataBaseType kind) const
{
    // An expression must hold a cell, as it is dereferenced unchecked. A null for a text column
    // that is declared not null becomes an empty string.
    if (value.isExpression)
        sql += *value.cell;
    else if (!value.cell && value.column->notNull && value.column->type == db::ColumnType::Text)
        sql += "''";
    else
        AppendLiteral(sql, value.cell, value.column->type, kind);
}

std::string TRowStatement::Text(TDataBaseType kind, std::vector<db::Cell>* parameters) const
{
    const auto append = [&](std::string& sql, const Value& value) {
        const bool blob = value.column->type == db::ColumnType::Blob;
        // Nulls and expressions stay in the text even when the caller takes parameters. On SQL
        // Server a number stays a literal too, while a large object becomes a parameter.
        if (!parameters || !value.cell || value.isExpression || !(blob || kind == dtPostgreSQL))
            return AppendValue(sql, value, kind);
        // The number is the size after the push, so a list that already holds three cells goes on
        // with $4.
        parameters->push_back(blob ? BlobParameter(value.cell, kind) : value.cell);
        sql += '$' + std::to_string(parameters->size());
    };
    std::string sql;
    if (type == qtInsert) {
        sql = "Insert Into " + table + " (";
        for (const Value& value : values)
            (sql += &value == &values.front() ? "" : ",") += value.name;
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
            ((sql += &value == &values.front() ? "" : ",") += value.name) += '=';
            append(sql, value);
        }
    } else
        sql = "Delete From " + table;
    // The first condition takes WHERE and later ones AND, across both lists. With both empty the
    // statement would hit the whole table, which is why Statements refuses a row without keys.
    const char* before = " WHERE ";
    for (const auto* conditions : {&keys, &unchanged})
        for (const Value& value : *conditions) {
            (sql += std::exchange(before, " AND ")) += value.name;
            // A comparison with = NULL is never true in SQL, so a null needs its own form.
            if (value.cell) {
                sql += '=';
                append(sql, value);
            } else
                sql += " IS NULL";
        }
    return sql;
}

// ---- What belongs into a statement

// As the schema knows it. Most results are "select *": there it stands at the same place.
static const db::Column& KnownColumn(const db::Table* shape, const db::Column& read, size_t likely)
{
    // Returns a reference to the schema's column or to read itself. Statements compares that
    // address to tell whether the schema knows the column.
    if (!shape)
        return read;
    if (likely < shape->columns.size() && shape->columns[likely].name == read.name)
        return shape->columns[likely];
    const db::Column* const known = shape->column(read.name);
    return known ? *known : read;
}

// The values that stand above the row's own, each column once: the first rule wins.
static void AddGivenValues(const TXKorSet& set, TRowStatement& statement, const QString& tableName)
{
    std::vector<TRowStatement::Value> given;
    const auto add = [&](std::string_view name, const QVariant& value) {
        // Without a schema no column is found here, so none of the given values is added.
        const db::Column* column = statement.shape ? statement.shape->column(name) : nullptr;
        if (!column || std::ranges::find(given, column, &TRowStatement::Value::column) != given.end())
            return;
        given.push_back({column, column->name, CellOf(value, *column)});
    };
    for (int i = 0; i < set.DefaultDBValues.Count(); i++) {
        const QString& line = set.DefaultDBValues[i];
        // Everything after the first equals sign is the value: NOTE='it''s=1' gives it's=1.
        QString value = line.section('=', 1).trimmed();
        if (value.size() > 1 && value.startsWith('\'') && value.endsWith('\''))
            value = value.mid(1, value.size() - 2).replace("''", "'");
        add(line.section('=', 0, 0).trimmed().toStdString(), value);
    }
    if (const TBasisClass* session = CurrentSession()) {
        const QStringList exceptions = set.DefDBValExceptions.isEmpty()
            ? QStringList()
            : set.DefDBValExceptions.toUpper().split(';', Qt::SkipEmptyParts);
        // An exception may name the column alone or as TABLE.COLUMN, which limits it to one table.
        // The audit columns below do not ask for exceptions.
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
    // A given value replaces the row's own; otherwise the column would be named twice in one
    // statement. Comparing pointers works because both sides point into the same schema table.
    std::erase_if(statement.values, [&](const auto& own) {
        return std::ranges::find(given, own.column, &TRowStatement::Value::column) != given.end();
    });
    std::move(given.begin(), given.end(), std::back_inserter(statement.values));
}

// The key fields that the caller names, and the table's own key where the result holds it.
std::vector<int> TXKorSet::Rows::KeyColumns(const TXKorSet& set, Part part, const db::Table* shape) const
{
    std::vector<int> keys;
    // The sources below may name columns of either table, missing ones (-1) or the same one twice;
    // this filter lets them all be offered for both parts.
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
    // Old values are checked on an update unless the row was read in a transaction and the
    // connection is in one now.
    const bool mayHaveChanged = type == qtUpdate && (!rows.readInTransaction || !set.Connection().inTransaction());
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
        statement.read = rows.storedColumns;
        const auto valueOf = [&](int i, db::Cell cell) {
            const db::Column& read = (*statement.read)[size_t(i)];
            return TRowStatement::Value{&KnownColumn(statement.shape, read, size_t(i)), read.name, std::move(cell)};
        };

        // A supplement that is not there yet is inserted, whatever happens to its main row.
        const std::vector<int> keys =
            type == qtInsert ? std::vector<int>() : rows.KeyColumns(set, part, statement.shape);
        // The supplement counts as missing when its stored key cells are all null, and also when
        // no key was found.
        const bool missing = supplement && type == qtUpdate
            && std::all_of(keys.begin(), keys.end(), [&](int i) { return !rows.Stored(i); });
        if (missing)
            statement.type = qtInsert;

        if (statement.type == qtInsert)  // and the given ones
            statement.values.reserve(size_t(std::ranges::count(rows.written, true, &TXKorSet::Rows::Write::set)) + 4);
        for (int i = 0; type != qtDelete && i < int(rows.columns.size()); i++) {
            if (rows.columns[size_t(i)].part != part || !rows.Changed(i))
                continue;
            const db::Column& read = (*statement.read)[size_t(i)];
            const db::Column& column = KnownColumn(statement.shape, read, size_t(i));
            const db::Cell& cell = rows.written[size_t(i)].cell;
            if (statement.shape && !statement.shape->open && &column == &read)
                continue;  // calculated
            // SQL Server never gets a value for such a column. Elsewhere a positive number is
            // kept: 17 is written, 0 is left to the database.
            if (statement.type == qtInsert && column.autoInc && (rows.kind == dtMsSQL || NumberOf(cell) <= 0))
                continue;  // the database numbers it
            // A null is left out of an insert, except where AppendValue has to write an empty
            // string for it.
            if (statement.type == qtInsert && !cell && !(column.notNull && column.type == db::ColumnType::Text))
                continue;
            // Just the changed columns are compared with their old values, so another user's
            // change to a different column does not stop this update.
            if (statement.type == qtUpdate && mayHaveChanged && column.type != db::ColumnType::Blob)
                statement.unchanged.push_back(valueOf(i, Copied(rows.Stored(i))));
            statement.values.emplace_back(&column, read.name, cell);
        }
        if (missing && statement.values.empty())
            continue;
        if (supplement && statement.type == qtInsert)  // joined to its main row by the same key
            for (size_t i = 0; i < rows.joins.size(); i++) {
                const auto& [main, own] = rows.joins[i];
                // Value takes the main row's key as it is now being written, and it replaces
                // whatever the supplement's own key field holds.
                TRowStatement::Value key = valueOf(own, Copied(rows.Value(main)));
                std::erase_if(statement.values, [&](const auto& value) { return value.column == key.column; });
                statement.values.insert(statement.values.begin() + long(i), std::move(key));
            }
        // This stands before AddGivenValues, so audit columns alone never cause an update.
        if (statement.type == qtUpdate && statement.values.empty())
            continue;
        if (statement.type != qtInsert) {
            // The stored key finds the row even when the key itself is being changed. It leaves
            // the unchanged list so that the condition does not name it twice.
            for (int i : keys) {
                const TRowStatement::Value& key = statement.keys.emplace_back(valueOf(i, Copied(rows.Stored(i))));
                std::erase_if(statement.unchanged, [&](const auto& value) { return value.column == key.column; });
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
