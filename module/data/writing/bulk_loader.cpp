/*
 * Turns rows of texts into one typed insert. Rows gathered in memory come first and the lines of a
 * file after them; each text is read by the type its column has in the catalogue. Conversion ends
 * before the first write, so a bad text leaves the table untouched. Apart from this, a function
 * asks each kind of database for a next key in its own dialect.
 */
#include "module/data/writing/bulk_loader.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/cells.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/schema.h"
#include <QFile>

void TKorSqlBulkInsertEngine::AddRow(const QStringList& values) { rows.push_back(values); }
// Moves the fields out, so the next row starts empty; fields without a SaveRow after them are not
// loaded.
void TKorSqlBulkInsertEngine::SaveRow() { rows.push_back(std::exchange(pending, {})); }

void TKorSqlBulkInsertEngine::BulkInsertFromFile()
{
    // Emptied before the first step that can fail, so a second call does not bring the same rows
    // again.
    std::vector<QStringList> all = std::exchange(rows, {});
    try {
        if (!FilePath.isEmpty()) {
            QFile file(FilePath);
            if (!file.open(QIODevice::ReadOnly))
                throw std::runtime_error(file.errorString().toStdString());
            while (!file.atEnd()) {
                QString line = QString::fromUtf8(file.readLine());
                while (line.endsWith('\n') || line.endsWith('\r'))
                    line.chop(1);
                all.push_back(line.split(FieldTerminator));
            }
        }
        if (all.empty())
            return;
        const db::Table* shape = db::CatalogueOf(DestinationTableName.trimmed().toStdString());
        if (!shape)
            throw std::runtime_error("Tablo bulunamadı: " + DestinationTableName.toStdString());
        std::vector<std::string> names;
        std::vector<const db::Column*> columns;
        const auto add = [&](const std::string& name) {
            columns.push_back(shape->column(name));
            if (!columns.back())
                throw std::runtime_error("Alan bulunamadı: " + name);
            names.push_back(columns.back()->name);
        };
        for (const QString& name : DestinationColumnMappings.split(';', Qt::SkipEmptyParts))
            add(name.trimmed().toStdString());
        if (names.empty())
            for (const db::Column& column : shape->columns)
                add(column.name);

        std::vector<std::vector<db::Cell>> cells;
        cells.reserve(all.size());
        for (const QStringList& row : all) {
            // The number counts both sources: after two rows added in memory, a bad third line of
            // the file is row 5.
            if (size_t(row.size()) != columns.size())
                throw std::runtime_error(
                    QString("%1. satırda %2 yerine %3 değer var.")
                        .arg(cells.size() + 1)
                        .arg(columns.size())
                        .arg(row.size())
                        .toStdString());
            // Dates and keys often repeat from row to row, and are read once.
            const QStringList* above = cells.empty() ? nullptr : &all[cells.size() - 1];
            // Starts as a copy of the converted row above: after A, 1 a row A, 2 converts the 2
            // alone.
            std::vector<db::Cell> line = above ? cells.back() : std::vector<db::Cell>(columns.size());
            for (qsizetype i = 0; i < row.size(); i++)
                if (!above || row[i] != above->at(i))
                    line[size_t(i)] = CellOf(row[i], *columns[size_t(i)]);
            cells.push_back(std::move(line));
        }
        TKorvanBaseDbConnection& connection = NeededSession().Connection();
        std::optional<db::Transaction> own;
        // A transaction that already runs stays open for the caller to commit; otherwise the rows
        // get their own.
        if (!connection.inTransaction())
            own.emplace(connection);
        const std::string table = DestinationTableName.trimmed().toStdString();
        const bool keys = KeepIdentity && !shape->identity.empty();
        // SQL Server refuses explicit keys until this is on, and allows it for one table per
        // session at a time.
        if (keys && connection.kind() == dtMsSQL)
            connection.run("SET IDENTITY_INSERT " + table + " ON");
        connection.insertMany(table, names, cells);
        // A PostgreSQL sequence does not notice keys that rows bring, so it is moved up, never
        // back: largest key 120 and last value 100 give 121 next; a last value of 500 stays.
        if (keys && connection.kind() == dtMsSQL)
            connection.run("SET IDENTITY_INSERT " + table + " OFF");
        else if (keys && connection.kind() == dtPostgreSQL)
            connection.run("select setval('" + shape->sequence + "',greatest((select max(" + shape->identity + ") from "
                + shape->name + "),(select last_value from " + shape->sequence + ")))");
        if (own)
            own->commit();
    } catch (const std::exception& error) {
        RaiseWarning("Dosyadan veritabanına bulk insert işleminde hata: \r\n" + QString::fromUtf8(error.what()));
    }
}

// SQL Server reads the table's last identity and takes nothing; the others draw from a sequence,
// and a rollback does not return the drawn value.
int GetNextIdentity(const QString& name)
{
    TXQuery query;
    switch (query.DataBaseType()) {
    case dtMsSQL: query.RecSQL("SELECT IDENT_CURRENT(" + QuotedSQLStr(name) + ")+1"); break;
    case dtOracle: query.RecSQL("SELECT " + name + ".NEXTVAL FROM DUAL"); break;
    default: query.RecSQL("SELECT nextval(" + QuotedSQLStr(name.toLower()) + ")");
    }
    return query.Fields(0).AsInteger();
}
