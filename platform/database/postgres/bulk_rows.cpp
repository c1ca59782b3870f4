// Many rows at once.
#include "platform/database/postgres.h"
#include "platform/database/errors.h"
#include <libpq-fe.h>

namespace db {
constexpr size_t kFewRows = 20;  // COPY would cost them a second round trip
// A threshold in bytes, not a cap: a block goes out once it has grown past this, so one long row
// can make it much larger.
constexpr size_t kBlock = 60'000;

// In runs, since a value may be a whole document.
static void AppendCopied(std::string& line, std::string_view value)
{
    // Start of the stretch not yet copied. For a, tab, b the loop appends "a" and then "\t" as two
    // characters; the "b" follows after the loop.
    const char* run = value.data();
    const char* const end = run + value.size();
    for (const char* at = run; at != end; ++at) {
        const char c = *at;
        if (c != '\\' && c != '\t' && c != '\n' && c != '\r')
            continue;
        line.append(run, size_t(at - run));
        line += c == '\\' ? "\\\\" : c == '\t' ? "\\t" : c == '\n' ? "\\n" : "\\r";
        run = at + 1;
    }
    line.append(run, size_t(end - run));
}

static void AppendRow(std::string& lines, const std::vector<Cell>& row)
{
    for (const Cell& cell : row) {
        if (&cell != row.data())
            lines += '\t';
        // NULL is written as \N and an empty text as nothing, so the two stay distinct. A value
        // that itself reads \N gets its backslash doubled.
        if (cell)
            AppendCopied(lines, *cell);
        else
            lines += "\\N";
    }
    lines += '\n';
}

static std::string TableAndColumns(std::string_view table, std::span<const std::string> columns)
{
    std::string into = std::string(table) + '(';
    for (const std::string& column : columns)
        (into += &column == columns.data() ? "" : ",") += column;
    return into += ')';
}

Bound InsertOf(std::string_view table, std::span<const std::string> columns, std::span<const std::vector<Cell>> rows)
{
    Bound insert{"insert into " + TableAndColumns(table, columns) + " values "};
    for (const std::vector<Cell>& row : rows) {
        insert.sql += &row == rows.data() ? "(" : ",(";
        for (const Cell& cell : row) {
            // The value goes in first, so the new size is its parameter number: with two columns,
            // the second row gets $3 and $4.
            insert.values.push_back(cell);
            (insert.sql += &cell == row.data() ? "$" : ",$") += std::to_string(insert.values.size());
        }
        insert.sql += ')';
    }
    return insert;
}

void PostgresConnection::insertMany(
    std::string_view table, std::span<const std::string> columns, std::span<const std::vector<Cell>> rows)
{
    // 45 rows for a view become inserts of 20, 20 and 5. No rows at all also end here, so
    // rows.back() below has a row to refer to.
    if (rows.size() <= kFewRows || views.contains(table)) {
        std::vector<Bound> inserts;
        for (; !rows.empty(); rows = rows.subspan(std::min(rows.size(), kFewRows)))
            inserts.push_back(InsertOf(table, columns, rows.first(std::min(rows.size(), kFewRows))));
        runMany(inserts);
        return;
    }
    reviveIdle();
    const auto sendRows = [&] {
        std::string block;
        for (const std::vector<Cell>& row : rows) {
            AppendRow(block, row);
            if (block.size() > kBlock || &row == &rows.back()) {
                if (PQputCopyData(server, block.data(), block.size()) != 1)
                    return;
                block.clear();
            }
        }
    };
    const std::string text = "copy " + TableAndColumns(table, columns) + " from stdin";
    const Part copy{text};
    try {
        attempt({&copy, 1}, sendRows);
    } catch (const EKorDataBaseError& error) {
        // The server refuses COPY into a view with this state. The name is remembered before the
        // second call, which therefore takes the insert branch and cannot come back here.
        if (error.state != "42809")  // another kind of object
            throw;
        views.emplace(table);
        insertMany(table, columns, rows);
    }
}
}
