/*
 * Finds the rows of a table, or of lines given by the caller, that hold all the words typed. While
 * the table is still on its way, Find lets PostgreSQL pick a page of rows through
 * FittingStatement; once it is in memory, Find sweeps one long string of letters instead. A Reader
 * fetches the table in a worker into Rows of its own, and Prepare waits for it and takes them
 * over, so row numbers from an earlier Find no longer hold. Both ways follow the same rules of
 * matching and order, so a change to one needs its like in the other.
 */
#include "module/ui/controls/table_search.h"
#include "module/core/format/dates.h"
#include "module/core/session/worker_thread.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include "platform/database/errors.h"
#include <QRegularExpression>
#include <cstring>
#include <unordered_map>

// Shifts each place number by the count of values already held: with two values, "$1" in the
// addition becomes "$3". The first condition gets brackets too, so that an OR inside it stays
// together when another is added. A blank addition changes nothing, and its values are left out as
// well.
TTableCondition& TTableCondition::And(const QString& more, const QStringList& itsValues)
{
    if (more.trimmed().isEmpty())
        return *this;
    static const QRegularExpression place("\\$(\\d+)");
    QString renumbered;
    qsizetype from = 0;
    for (auto match = place.globalMatch(more); match.hasNext();) {
        const auto one = match.next();
        renumbered += more.mid(from, one.capturedStart() - from) + '$'
            + QString::number(one.captured(1).toInt() + values.size());
        from = one.capturedEnd();
    }
    renumbered += more.mid(from);
    text = text.isEmpty() ? '(' + renumbered + ')' : text + " AND (" + renumbered + ')';
    // Appended last, because the loop above takes the old count as its offset.
    values += itsValues;
    return *this;
}

// Names go into the statement as text, since a placeholder can stand for a value but not for a
// name. One dot is allowed, for a schema. The result refers to the caller's own string.
static const QString& PlainName(const QString& name)
{
    static const QRegularExpression plain("^[A-Za-z_][A-Za-z0-9_]*(\\.[A-Za-z_][A-Za-z0-9_]*)?$");
    if (!plain.match(name).hasMatch())
        throw std::invalid_argument("not a name of a table or column: " + name.toStdString());
    return name;
}

// Columns that a view works out for each row would cost a second in a large table. They are read for the rows that are
// shown, by the first column, and are not searched.
static bool IsWorkedOut(const QString& table, const QString& column)
{
    return table == u"STOKREHBER" && (column == u"SATISFIYATI" || column == u"ALISFIYATI" || column == u"BAKIYE");
}

// Puts NULL in place of such columns, so that the others keep their positions: "KOD, BAKIYE" is
// read as "KOD, NULL". The list is looked for exactly as Statement() joins it, with ", "; written
// otherwise it would not be found, and replace would raise.
static std::string WithoutWorkedOut(const std::string& statement, const QString& table, const QStringList& columns)
{
    QStringList read = columns;
    for (QString& column : read)
        if (IsWorkedOut(table, column))
            column = "NULL";
    std::string sql = statement;
    const std::string all = columns.join(", ").toStdString();
    return sql.replace(sql.find(all), all.size(), read.join(", ").toStdString());
}

// The first ten characters are the day, so "2024-05-17 00:00:00" loses its time. What does not
// parse counts as the empty date.
static QString DayText(std::string_view stored)
{
    return DateText(ParseDate(QString::fromUtf8(stored.substr(0, 10))).value_or(EmptyDate()));
}

// In blocks of one size, as they came from the server.
struct TTableSearch::Rows {
    // All but the last have the size of the first; Count and Cell reckon with that. With blocks of
    // 5000, row 5003 is row 3 of the second block. There must be at least one block, even if it
    // has no rows.
    std::vector<std::unique_ptr<db::Result>> blocks;
    // False for a page, which makes Prepare read the table before it searches in memory.
    bool whole = false;
    std::string letters;  // of all rows, as they are compared; a cell ends with a tab
    // Where each row stops in the letters: row r runs from ends[r - 1], or 0 for the first, up to
    // ends[r].
    std::vector<size_t> ends;

    int Count() const { return int((blocks.size() - 1) * blocks.front()->rows() + blocks.back()->rows()); }
    // A null reads as empty. The view points into the block and lasts no longer than it.
    std::string_view Cell(size_t row, size_t column) const
    {
        const size_t size = blocks.front()->rows();
        return blocks[row / size]->text(row % size, column).value_or("");
    }
    // Given lines describe no columns, so nothing in them is taken for a date.
    bool IsDate(size_t column) const
    {
        const auto described = blocks.front()->columns();
        return column < described.size() && described[column].type == db::ColumnType::DateTime;
    }
    // Takes in the last block alone, so it has to be called after each block that is added, before
    // the next one comes.
    void AddLetters(size_t searched)  // of the last block, unless it has them
    {
        if (ends.size() == size_t(Count()))
            return;
        const db::Result& block = *blocks.back();
        std::vector<char> dates;
        for (size_t column = 0; column < searched; column++)
            dates.push_back(IsDate(column));
        std::string line;
        for (size_t row = 0, count = block.rows(); row < count; row++) {
            line.clear();
            for (size_t column = 0; column < searched; column++) {
                if (const auto text = block.text(row, column))
                    line.append(dates[column] ? Day(*text) : *text);
                // The tab stands for a null cell too, and keeps a word from matching across two
                // cells: "AB" and "CD" are not found by "BC".
                line += '\t';
            }
            AddSearchText(letters, line);
            ends.push_back(letters.size());
        }
    }
    // Dates are searched as they are shown, and each distinct stored text is converted once. The
    // keys are views into the blocks, so the map must not outlive them.
    std::string_view Day(std::string_view stored)
    {
        const auto [day, isNew] = days.try_emplace(stored);
        return isNew ? day->second = DayText(stored).toStdString() : day->second;
    }
    std::unordered_map<std::string_view, std::string> days;  // many rows share one

    // Of these rows, unless they are known. The others have come with the whole table.
    void WorkOut(const QString& table, const QStringList& columns, const std::vector<int>& shown)
    {
        // Only keys not fetched before are asked for, and without worked out columns the list
        // stays empty and no query runs.
        QStringList names, keys;
        for (const QString& column : columns)
            if (IsWorkedOut(table, column))
                names += column;
        for (const int row : shown)
            if (const std::string key(Cell(size_t(row), 0)); !names.isEmpty() && !workedOut.contains(key))
                keys += QuotedSQLStr(QString::fromStdString(key));
        if (keys.isEmpty())
            return;
        const auto read = NeededSession().Connection().run(
            QString("SELECT %1, %2 FROM %3 WHERE %1 IN (%4)")
                .arg(columns[0], names.join(", "), table, keys.join(','))
                .toStdString());
        for (size_t row = 0; row < read->rows(); row++) {
            std::vector<std::string>& values = workedOut[std::string(read->text(row, 0).value_or(""))];
            // Each key gets one value per column, empty for the ordinary ones, so that Text can
            // use the same column number. The result has the key at 0, hence the worked out
            // columns start at 1.
            for (qsizetype column = 0, next = 1; column < columns.size(); column++)
                values.emplace_back(
                    names.contains(columns[column]) ? read->text(row, size_t(next++)).value_or("") : "");
        }
    }
    std::unordered_map<std::string, std::vector<std::string>> workedOut;  // by key
};

// Block by block, so that a picker that closes early need not wait for the end.
struct TTableSearch::Reader {
    // The statement and its values are copied into the thread's function, because the thread runs
    // on after the constructor has returned.
    Reader(std::string sql, std::vector<db::Cell> values, size_t searched)
        : worker([=, this] { ReadAll(sql, values, searched); })
    {}
    void ReadAll(const std::string& sql, const std::vector<db::Cell>& values, size_t searched)
    {
        constexpr size_t kBlock = 5000;
        TKorvanBaseDbConnection& database = NeededSession().Connection();
        // The cursor and the "set local" both live only as long as this transaction.
        const db::Transaction ofCursor(database);
        database.run("set local cursor_tuple_fraction = 1");  // it is read to its end
        database.run("declare picked no scroll cursor for " + sql, values);
        while (!rows.whole && !StopRequested()) {
            rows.blocks.push_back(database.run("fetch " + std::to_string(kBlock) + " from picked"));
            // A short block marks the end. A table of exactly 10000 rows takes a third fetch,
            // which brings none, and the count stays right.
            rows.whole = rows.blocks.back()->rows() < kBlock;
            // The letters are made here, in the worker, so that the first search in memory need
            // not wait for them.
            rows.AddLetters(searched);
        }
        done = true;
    }
    // Find looks at this from the other thread without waiting. It is set after the last change to
    // the rows; if the reading raises it stays false, and Find goes on asking the database.
    std::atomic<bool> done = false;
    Rows rows;
    // Declared last, so that the flag and the rows exist before the thread starts, and the thread
    // is destroyed before them.
    TCoreThread worker;
};

TTableSearch::TTableSearch(const QString& t, const QStringList& c, const TTableCondition& where)
    : table(PlainName(t)), columns(c), condition(where)
{
    for (const QString& column : columns)
        PlainName(column);
}

// Defined here, where Rows and Reader are complete, as their unique_ptr needs for deleting them. A
// running Reader keeps its address when the search is moved.
TTableSearch::TTableSearch(TTableSearch&&) noexcept = default;
TTableSearch::~TTableSearch() = default;

namespace {
// Lets lines from memory pass for a result of the database, so that the same search serves both.
struct TGivenRows : db::Result {
    std::vector<std::vector<std::string>> texts;
    std::span<const db::Column> columns() const override { return {}; }
    size_t rows() const override { return texts.size(); }
    std::optional<std::string_view> text(size_t row, size_t column) const override { return texts.at(row).at(column); }
    long long affected() const override { return 0; }
};
}

// The first line is a row like the others and also sets the number of columns, so an empty list
// raises. A shorter line raises as soon as its missing cell is read.
TTableSearch::TTableSearch(std::vector<QStringList> given) : columns(given.at(0)), rows(std::make_unique<Rows>())
{
    auto kept = std::make_unique<TGivenRows>();
    for (const QStringList& line : given) {
        auto& row = kept->texts.emplace_back();
        for (const QString& text : line)
            row.push_back(text.toStdString());
    }
    rows->blocks.push_back(std::move(kept));
    rows->whole = true;
}

// The first column settles ties of the chosen one: sorted down by B it ends in "ORDER BY B DESC,
// A". Ordering columns are always among those read, which SELECT DISTINCT demands.
// FittingStatement takes this text apart at " WHERE " and " ORDER BY ".
std::string TTableSearch::Statement() const
{
    QString sql = (Distinct ? "SELECT DISTINCT " : "SELECT ") + columns.join(", ") + " FROM " + table;
    if (!condition.text.isEmpty())
        sql += " WHERE " + condition.text;
    const QString chosen = sorted < 0 ? QString() : columns[sorted] + (sortedDown ? " DESC, " : ", ");
    const QString key = "INCKEYNO";  // a document's lines stand as they were typed, each time
    return (sql + " ORDER BY " + chosen + columns[0] + (columns.contains(key) ? ", " + key : "")).toStdString();
}

// Rows in the old order are dropped together with a reader that still brings them; the next Find
// or Prepare reads anew.
void TTableSearch::SortBy(int column, bool down)
{
    sorted = column;
    sortedDown = down;
    reader.reset();
    rows.reset();
}

std::vector<db::Cell> TTableSearch::Values() const
{
    std::vector<db::Cell> values;
    for (const QString& value : condition.values)
        values.push_back(value.toStdString());
    return values;
}

// 0 reads the whole table, as does any database but PostgreSQL, where LIMIT is not used. A limited
// page is small enough to include the worked out columns.
void TTableSearch::Read(int most)
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    if (database.kind() != dtPostgreSQL)
        most = 0;
    auto read = std::make_unique<Rows>();
    read->blocks.push_back(database.run(
        most ? Statement() + " LIMIT " + std::to_string(most) : WithoutWorkedOut(Statement(), table, columns),
        Values()));
    // Fewer rows than the limit means there are no others: 60 rows under a limit of 101 are the
    // whole table.
    read->whole = !most || read->Count() < most;
    // Replaced only after the query has succeeded; if it raises, the former rows stay.
    rows = std::move(read);
}

// A worked out cell was read as NULL with the whole table, so an empty one is looked up by the
// row's key. Ordinary columns are empty there too and stay so.
QString TTableSearch::Text(int row, int column) const
{
    std::string_view text = rows->Cell(size_t(row), size_t(column));
    if (text.empty() && !rows->workedOut.empty())
        if (const auto known = rows->workedOut.find(std::string(rows->Cell(size_t(row), 0)));
            known != rows->workedOut.end())
            text = known->second[size_t(column)];
    return rows->IsDate(size_t(column)) ? DayText(text) : QString::fromUtf8(text.data(), qsizetype(text.size()));
}

void TTableSearch::ReadAhead()
{
    // Another connection would not see what an open transaction has written.
    if (rows && !rows->whole && !reader && !NeededSession().Connection().inTransaction())
        reader = std::make_unique<Reader>(WithoutWorkedOut(Statement(), table, columns), Values(), size_t(Searched()));
}

int TTableSearch::Prepare()
{
    // Taken out of the member first, so that a reader that failed is not waited for a second time.
    if (const auto ahead = std::move(reader)) {
        try {
            ahead->worker.Wait();
            rows = std::make_unique<Rows>(std::move(ahead->rows));
        } catch (const EKorDataBaseError&) {  // a temporary table, or no second connection: this one reads it
        }
    }
    // Also after a reader that failed or was stopped before the end.
    if (!rows || !rows->whole)
        Read(0);
    // Returns at once if the reader has made the letters. They are not made again for another
    // SearchedColumns, which therefore has to be set before ReadAhead.
    rows->AddLetters(size_t(Searched()));
    return rows->Count();
}

static bool IsNumber(const QString& word)
{
    return std::ranges::all_of(word, [](QChar c) { return c.isDigit(); });
}

// The word stands in one of the columns. A letter is looked for in texts alone, four digits in a date only as its year:
// to write out the date and the amount of each row costs more than all the rest.
static QString Holds(
    const QString& table, const QStringList& searched, std::span<const db::Column> described, const QString& word)
{
    // There are three kinds of words: digits alone, words with a letter, and the rest, such as
    // "17.05", which is neither and is looked for in dates and numbers too.
    const bool number = IsNumber(word), letters = std::ranges::any_of(word, [](QChar c) { return c.isLetter(); });
    QStringList parts;
    for (qsizetype column = 0; column < searched.size(); column++) {
        const QString& name = searched[column];
        const db::ColumnType type = described[size_t(column)].type;
        if (IsWorkedOut(table, name) || (letters && type != db::ColumnType::Text))
            continue;
        const bool date = type == db::ColumnType::DateTime;
        const QString written = date ? "to_char(" + name + ", 'DD.MM.YYYY')" : name;
        // Words that are not plain digits collect the columns for one pattern; digits get a
        // condition per column. "2024" becomes a range from 2024-01-01 to before 2025-01-01, while
        // "17" is looked for in the written date. Longer numbers skip dates, and so do four digits
        // with a leading zero, as PostgreSQL refuses a year 0000.
        if (!number)
            parts += written;
        else if (!date || word.size() < 4)
            parts += "strpos(" + written + "::text, " + QuotedSQLStr(word) + ") > 0";  // a tenth faster than LIKE
        else if (word.size() == 4 && word[0] != '0')
            parts += QString("%1 >= '%2-01-01' AND %1 < timestamp '%2-01-01' + interval '1 year'").arg(name, word);
    }
    // "false" when no column can hold the word, such as letters in a table of numbers. concat_ws
    // passes over nulls, and its space separates the columns as the tab does in memory.
    return parts.isEmpty() ? "false"
        : number           ? '(' + parts.join(" OR ") + ')'
                           : "concat_ws(' ', " + parts.join(", ") + ") ~ " + QuotedSQLStr(SearchPattern(word));
}

// As the search in memory finds them: every word in one of the columns, what begins with the first word before the
// rest.
static std::string FittingStatement(const std::string& statement, const QString& table, const QStringList& searched,
    std::span<const db::Column> described, const QStringList& words)
{
    QString conditions;
    for (const bool number : {false, true})  // digits are found much faster: only their rows are searched for the rest
        for (const QString& word : words)
            if (IsNumber(word) == number) {
                const QString holds = Holds(table, searched, described, word);
                // CASE fixes the order of the tests, which AND would leave to the planner. "demir
                // 2024" gives CASE WHEN (2024) THEN (demir) END; a row without 2024 yields null
                // and is dropped.
                conditions = conditions.isEmpty() ? holds : "CASE WHEN " + holds + " THEN " + conditions + " END";
            }
    // The last one, since the condition before it might contain another.
    const size_t order = statement.rfind(" ORDER BY ");
    const bool restricted = statement.find(" WHERE ") != std::string::npos;
    const QString begins = searched[0] + "::text ~ " + QuotedSQLStr('^' + SearchPattern(words[0]));
    // False sorts before true, so NOT puts the rows that begin with the first word in front. The
    // -1 leaves out the closing zero that sizeof counts.
    return statement.substr(0, order) + (restricted ? " AND " : " WHERE ") + conditions.toStdString() + " ORDER BY NOT "
        + begins.toStdString() + ", " + statement.substr(order + sizeof(" ORDER BY ") - 1);
}

const std::vector<int>& TTableSearch::Find(const QString& text, int most)
{
    found.clear();
    more = false;
    // Single spaces are left between the words, so the splits below give no empty word.
    const QString wanted = SearchText(text.simplified());
    if (wanted.isEmpty()) {
        if (!rows)
            Read(most + 1);
        more = rows->Count() > most;
        for (int row = 0; row < std::min(rows->Count(), most); row++)
            found.push_back(row);
        return found;
    }
    // Until the whole table has come, the database looks for the few rows.
    if (const bool coming = reader ? !reader->done : !rows;
        coming && !Distinct && sorted < 0 && NeededSession().Connection().kind() == dtPostgreSQL) {
        // Holds needs the types of the columns, and a result describes them even if it has no
        // rows. A chosen sort does not come this way, since rows that begin with the word would
        // break its order, nor does DISTINCT, which cannot be ordered by an expression that is not
        // selected.
        if (!rows)
            Read(1);
        const std::string statement = FittingStatement(
            Statement(), table, columns.first(Searched()), rows->blocks.front()->columns(), wanted.split(' '));
        // Not marked as whole, so a later search in memory does not take this page for the table.
        // One row beyond the limit tells whether there are more.
        auto page = std::make_unique<Rows>();
        page->blocks.push_back(
            NeededSession().Connection().run(statement + " LIMIT " + std::to_string(most + 1), Values()));
        rows = std::move(page);
        more = rows->Count() > most;
        for (int row = 0; row < std::min(rows->Count(), most); row++)
            found.push_back(row);
        return found;
    }
    Prepare();
    std::vector<std::string> words;
    for (const QString& word : wanted.split(' '))
        words.push_back(word.toStdString());
    std::vector<int> beginning;
    const std::string_view all = rows->letters;
    const std::vector<size_t>& ends = rows->ends;
    // One sweep through all letters finds the longest word; only its rows are looked at.
    const std::string& longest = *std::ranges::max_element(words, {}, &std::string::size);
    for (size_t from = 0, row = 0;
         const void *hit = memmem(all.data() + from, all.size() - from, longest.data(), longest.size());) {
        // With ends 10, 25 and 40, a hit at 25 belongs to the third row, which starts there.
        while (ends[row] <= size_t(static_cast<const char*>(hit) - all.data()))
            row++;
        const size_t start = row ? ends[row - 1] : 0;
        // The sweep goes on behind this row, so a row with several hits is tested once.
        from = ends[row];
        const std::string_view line = all.substr(start, from - start);
        if (!std::all_of(
                words.begin(), words.end(), [&](const std::string& word) { return line.find(word) != line.npos; }))
            continue;
        // Under a chosen sort all go into one list, which keeps the order they were read in.
        auto& list = sorted >= 0 || line.starts_with(words[0]) ? beginning : found;
        // Each list may hold one more than asked for, which is enough to know that there are more.
        if (int(list.size()) <= most)
            list.push_back(int(row));
        // Only a full first list ends the sweep: a later row that begins with the word still goes
        // before all the others.
        if (int(beginning.size()) > most)
            break;
    }
    found.insert(found.begin(), beginning.begin(), beginning.end());
    more = int(found.size()) > most;
    if (more)
        found.resize(size_t(most));
    rows->WorkOut(table, columns, found);
    return found;
}
