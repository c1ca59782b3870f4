#include "module/edoc/engine/records/rows.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/edoc/engine/records/name_lock.h"
#include "platform/database/errors.h"
#include "platform/database/postgres.h"
#include "platform/database/schema.h"

namespace edoc {
Value::Value(const QString& text) : cell(TextCell(text)) {}
Value::Value(const QByteArray& utf8) : cell(utf8.isEmpty() ? db::Cell() : utf8.toStdString()) {}
Value::Value(double number) : cell(NumberCell(number)) {}
Value::Value(const QDateTime& time) : cell(TextCell(time.toString("yyyy-MM-dd HH:mm:ss"))) {}

static std::unique_ptr<db::Result> Answer(const QString& sql, Values values)
{
    std::vector<db::Cell> cells;
    for (const Value& value : values)
        cells.push_back(value.cell);
    return NeededSession().Connection().run(sql.toStdString(), cells);
}

CachedRows Read(const QString& sql, Values values) { return CachedRows(Answer(sql, values)); }

int Run(const QString& sql, Values values) { return int(Answer(sql, values)->affected()); }

QByteArray ReadXml(const QString& sql, Values values)
{
    const auto rows = Answer(sql, values);
    const std::string_view text = rows->rows() ? rows->text(0, 0).value_or("") : "";
    return QByteArray(text.data(), qsizetype(text.size()));
}

static void CutToCharacters(std::string& utf8, int characters)
{
    for (size_t at = 0; at < utf8.size(); ++at)
        if (const bool beginsCharacter = (utf8[at] & 0xC0) != 0x80; beginsCharacter && characters-- == 0)
            return utf8.resize(at);
}

void Block::Add(Fields row)
{
    for (size_t i = columns.size(); i < row.size(); ++i) {
        const db::Column* column = db::CatalogueOf(table)->column(row[i].column);
        if (!column)
            throw std::logic_error(table + " has no column " + row[i].column);
        columns.push_back(column->name);
        sizes.push_back(column->size);
    }
    std::vector<db::Cell>& cells = rows.emplace_back();
    for (Field& field : row) {
        if (const int size = sizes[cells.size()]; size > 0 && field.value.cell)
            CutToCharacters(*field.value.cell, size);
        cells.push_back(std::move(field.value.cell));
    }
}

void Block::Insert()
{
    if (!rows.empty())
        NeededSession().Connection().insertMany(table, columns, std::exchange(rows, {}));
}

void Block::InsertTogether(std::initializer_list<Block*> blocks)
{
    constexpr size_t few = 20;  // more go faster as bulk rows, one block after the other
    if (std::ranges::any_of(blocks, [](const Block* block) { return block->rows.size() > few; })) {
        for (Block* block : blocks)
            block->Insert();
        return;
    }
    std::vector<db::Bound> inserts;
    for (Block* block : blocks)
        if (const auto rows = std::exchange(block->rows, {}); !rows.empty())
            inserts.push_back(db::InsertOf(block->table, block->columns, rows));
    NeededSession().Connection().runMany(inserts);
}

std::vector<int> NewKeys(const char* table, size_t count)
{
    std::vector<int> keys;
    if (count == 0)
        return keys;
    const QString sequence = QString::fromStdString(db::CatalogueOf(table)->sequence);
    const CachedRows rows = Read(
        "select nextval($1) id from generate_series(1, $2) order by 1", {sequence, int(count)});
    for (int row = 0; row < rows.RowCount(); ++row)
        keys.push_back(rows.Integer("id", row));
    return keys;
}

TQuestion<int> NewKey(const char* table)
{
    return {Bind("select nextval(%1) id", db::CatalogueOf(table)->sequence.c_str()),
        [](const CachedRows& rows) { return rows.Integer("id"); }};
}

int Insert(const char* table, Fields row, int key)
{
    if (!key)
        key = Ask(NewKey(table));
    row.push_back({"inckeyno", key});
    Block block(table);
    block.Add(std::move(row));
    block.Insert();
    return key;
}

void Atomically(const std::function<void()>& work)
{
    TKorvanBaseDbConnection& connection = NeededSession().Connection();
    if (!connection.inTransaction()) {
        db::Transaction transaction(connection);
        work();
        return transaction.commit();
    }
    auto& server = dynamic_cast<db::PostgresConnection&>(connection);
    server.plain("savepoint edocument");
    try {
        work();
    } catch (const EConnectionError&) {
        throw;
    } catch (...) {
        server.plain("rollback to edocument; release edocument");
        throw;
    }
    server.plain("release edocument");
}

void LockName(const QString& name) { Ask(NameLock(name)); }

QString UserName() { return NeededSession().State().KorvanUserName.left(12); }

void Log(LogKind kind, const QString& text)
{
    Run("insert into tblefaturalog (tarih, infolog, ebelgetip) values ($1, $2, $3)",
        {QDateTime::currentDateTime(), text, kind});
}
}
