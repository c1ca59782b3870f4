/*
 * Hands out the rows of a SELECT page by page through a PostgreSQL cursor. The constructor only
 * prepares the DECLARE; the first Read sends it, later ones only fetch. A cursor lives no longer
 * than its transaction, so the readings of one connection in a thread share a Reader, whose
 * transaction ends when the last of them is gone.
 */
#include "module/data/dataset/steps.h"
#include "module/data/dataset/audit.h"
#include "module/data/dataset/statement.h"
#include "platform/database/reader.h"
#include "platform/database/sql_text.h"
#include "platform/database/waiting.h"

struct TSteppedReading::Reader {
    explicit Reader(std::shared_ptr<TKorvanBaseDbConnection> c)
        : connection(std::move(c)), patience(*connection), transaction(*connection)
    {}
    // Must stay the first member: the two below are built on it and have to be destroyed before
    // it.
    std::shared_ptr<TKorvanBaseDbConnection> connection;
    db::OnlyReading patience;
    db::Transaction transaction;  // nothing was written: it is rolled back with the last reading
    int count = 0;
};

bool TSteppedReading::Possible(const QString& sql) { return IsOneReading(sql); }

TSteppedReading::TSteppedReading(std::shared_ptr<TKorvanBaseDbConnection> connection, const QString& sql, bool asUser)
    : asUser(asUser)
{
    // Weak pointers, so that this map keeps no transaction open; an expired entry is replaced by
    // the next reading.
    static thread_local std::map<const TKorvanBaseDbConnection*, std::weak_ptr<Reader>> readers;
    std::weak_ptr<Reader>& known = readers[connection.get()];
    reader = known.lock();
    if (!reader)
        known = reader = std::make_shared<Reader>(std::move(connection));
    // Cursors in one transaction need different names: liste1, liste2.
    name = "liste" + std::to_string(++reader->count);
    // it may end in a comment
    declaration = "DECLARE " + name + " NO SCROLL CURSOR FOR " + PgRewrite(sql.toStdString()) + "\n;";
}

std::unique_ptr<db::Result> TSteppedReading::Read(int rows)
{
    if (asUser && !declaration.empty())
        RunTraced(*reader->connection, std::exchange(declaration, {}));
    // The exchange empties the declaration, so it is sent once, be it here or alone above.
    const std::string fetch = std::exchange(declaration, {}) + "FETCH " + std::to_string(rows) + " FROM " + name;
    auto page = RunTraced(*reader->connection, fetch);
    // Adds up the bytes of all pages, so the limit holds for the whole reading and not for each
    // page.
    if (asUser && (read += db::MemoryOf(*page)) > db::kMostRead)
        db::RaiseTooLarge(fetch);
    return page;
}
