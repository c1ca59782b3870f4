/*
 * Wraps a libpq answer as a Result and frees it with PQclear once its owner goes. ResultOf takes
 * over the ownership, and the texts that a Result hands out are views into that memory or into its
 * decoded blobs, so they end with it. Rows that arrive singly are first copied into one answer:
 * add for each row, then take with the closing answer. kMostRead bounds that copy, and MemoryOf
 * tells the size of a finished one.
 */
#include "platform/database/postgres/results.h"
#include "platform/database/errors.h"
#include "platform/database/reader.h"
#include <libpq-fe.h>
#include <map>

namespace db {
void ClearAnswer::operator()(pg_result* answer) const { PQclear(answer); }

namespace {
// The server's own types have the same numbers everywhere.
namespace Type {
constexpr Oid Boolean = 16, Bytes = 17, BigInteger = 20, SmallInteger = 21, Integer = 23, ObjectNumber = 26, Real = 700,
              DoublePrecision = 701, Character = 1042, VaryingCharacter = 1043, Date = 1082, Timestamp = 1114,
              TimestampWithZone = 1184, Numeric = 1700;
}

ColumnType TypeOf(Oid type)
{
    switch (type) {
    case Type::Boolean: return ColumnType::Boolean;
    case Type::Bytes: return ColumnType::Blob;
    case Type::BigInteger:
    case Type::SmallInteger:
    case Type::Integer:
    case Type::ObjectNumber: return ColumnType::Integer;
    case Type::Real:
    case Type::DoublePrecision:
    case Type::Numeric: return ColumnType::Number;
    case Type::Date:
    case Type::Timestamp:
    case Type::TimestampWithZone: return ColumnType::DateTime;
    default: return ColumnType::Text;
    }
}

// Of char(n) and varchar(n), which the server counts with the four bytes that hold it.
int MostCharacters(const PGresult* answer, int column)
{
    const Oid type = PQftype(answer, column);
    const bool isLimited = type == Type::Character || type == Type::VaryingCharacter;
    // A varchar(20) comes with the modifier 24 and gives 20. Without a limit the modifier is -1,
    // and the resulting -5 becomes 0.
    return isLimited ? std::max(PQfmod(answer, column) - 4, 0) : 0;
}

class PostgresResult final : public Result {
public:
    explicit PostgresResult(Answer answer) : data(std::move(answer))
    {
        const int count = PQnfields(data.get());
        names.reserve(size_t(count));
        for (int i = 0; i < count; i++)
            names.push_back({.name = PQfname(data.get(), i),
                .type = TypeOf(PQftype(data.get(), i)),
                .size = MostCharacters(data.get(), i)});
    }
    std::span<const Column> columns() const override { return names; }
    size_t rows() const override { return PQntuples(data.get()); }
    std::optional<std::string_view> text(size_t row, size_t column) const override
    {
        const int length = PQgetlength(data.get(), row, column);
        // A null has length 0 too, so the second question is needed only there: a null gives no
        // value, an empty text gives an empty view.
        if (length == 0 && PQgetisnull(data.get(), row, column))
            return {};
        const std::string_view value(PQgetvalue(data.get(), row, column), length);
        return names[column].type == ColumnType::Blob ? bytes(row, column, value) : value;
    }
    long long affected() const override { return std::atoll(PQcmdTuples(data.get())); }
    size_t memory() const { return PQresultMemorySize(data.get()); }

private:
    std::string_view bytes(size_t row, size_t column, std::string_view escaped) const
    {
        // The server writes bytes as text, such as \x4142 for the two bytes AB. They are decoded
        // at the first call and kept, since the caller gets a view; entries of a map stay in place
        // when others are added.
        auto [place, isNew] = blobs.try_emplace({row, column});
        if (isNew) {
            size_t length = 0;
            if (unsigned char* plain = PQunescapeBytea(
                    reinterpret_cast<const unsigned char*>(escaped.data()), &length)) {
                place->second.assign(reinterpret_cast<char*>(plain), length);
                PQfreemem(plain);
            }
        }
        return place->second;
    }
    Answer data;
    std::vector<Column> names;
    mutable std::map<std::pair<size_t, size_t>, std::string> blobs;
};
}

std::unique_ptr<Result> ResultOf(Answer answer) { return std::make_unique<PostgresResult>(std::move(answer)); }
std::unique_ptr<Result> EmptyResult() { return ResultOf(Answer(PQmakeEmptyPGresult(nullptr, PGRES_COMMAND_OK))); }

size_t MemoryOf(const Result& answer)
{
    const auto* known = dynamic_cast<const PostgresResult*>(&answer);
    return known ? known->memory() : 0;
}

void RaiseTooLarge(std::string sql)
{
    RaiseDatabaseError("Sorgunun yanıtı " + std::to_string(kMostRead / 1'000'000)
            + " MB'tan büyük olduğu için durduruldu. Daha az kayıt ya da sütun isteyin.",
        std::move(sql), "54000");
}

bool GatheredRows::add(const pg_result* row)
{
    // The first row supplies the columns; its values are copied below like those of any later row.
    if (!rows)
        rows.reset(PQcopyResult(row, PG_COPYRES_ATTRS));
    // PQsetvalue appends a row when the index equals the number of rows. With three rows there,
    // place is 3 for every column; asking again after the first column would give 4 and start
    // another row.
    const int place = PQntuples(rows.get());
    bool fits = PQresultMemorySize(rows.get()) + PQresultMemorySize(row) <= kMostRead;
    for (int i = 0; fits && i < PQnfields(row); i++)
        fits = PQsetvalue(
            rows.get(), place, i, PQgetvalue(row, 0, i), PQgetisnull(row, 0, i) ? -1 : PQgetlength(row, 0, i));
    // What was gathered is freed at once. Another add would begin anew with its own row, so the
    // caller has to remember the false.
    if (!fits)
        rows.reset();
    return fits;
}

// Gathered rows replace "end", which is freed with the parameter. The move leaves the member
// empty, ready for the next statement's rows.
Answer GatheredRows::take(Answer end) { return rows ? std::move(rows) : std::move(end); }
}
