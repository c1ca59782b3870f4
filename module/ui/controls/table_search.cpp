#include "module/ui/controls/table_search.h"
#include "module/core/format/dates.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include <QRegularExpression>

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
    values += itsValues;
    return *this;
}

static const QString& PlainName(const QString& name)
{
    static const QRegularExpression plain("^[A-Za-z_][A-Za-z0-9_]*(\\.[A-Za-z_][A-Za-z0-9_]*)?$");
    if (!plain.match(name).hasMatch())
        throw std::invalid_argument("not a name of a table or column: " + name.toStdString());
    return name;
}

TTableSearch::TTableSearch(const QString& t, const QStringList& c, const TTableCondition& where)
    : table(PlainName(t)), columns(c), condition(where)
{
    for (const QString& column : columns)
        PlainName(column);
}

namespace {
struct TGivenRows : db::Result {
    std::vector<std::vector<std::string>> texts;
    std::span<const db::Column> columns() const override { return {}; }
    size_t rows() const override { return texts.size(); }
    std::optional<std::string_view> text(size_t row, size_t column) const override { return texts.at(row).at(column); }
    long long affected() const override { return 0; }
};
}

TTableSearch::TTableSearch(std::vector<QStringList> given) : columns(given.at(0)), whole(true)
{
    auto kept = std::make_unique<TGivenRows>();
    for (const QStringList& line : given) {
        auto& row = kept->texts.emplace_back();
        for (const QString& text : line)
            row.push_back(text.toStdString());
    }
    rows = std::move(kept);
}

void TTableSearch::Read(int most)
{
    QString sql = (Distinct ? "SELECT DISTINCT " : "SELECT ") + columns.join(", ") + " FROM " + table;
    if (!condition.text.isEmpty())
        sql += " WHERE " + condition.text;
    sql += " ORDER BY " + columns[0];
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    if (database.kind() != dtPostgreSQL)
        most = 0;
    if (most)
        sql += " LIMIT " + QString::number(most);
    std::vector<db::Cell> values;
    for (const QString& value : condition.values)
        values.push_back(value.toStdString());
    rows = database.run(sql.toStdString(), values);
    whole = !most || int(rows->rows()) < most;
    dates.clear();
    for (const db::Column& column : rows->columns())
        dates.push_back(column.type == db::ColumnType::DateTime);
    letters.clear();
    ends.clear();
}

QString TTableSearch::Text(int row, int column) const
{
    const auto text = rows->text(size_t(row), size_t(column));
    const QString read = text ? QString::fromUtf8(text->data(), qsizetype(text->size())) : QString();
    return column < int(dates.size()) && dates[size_t(column)]
        ? DateText(ParseDate(read.left(10)).value_or(EmptyDate()))
        : read;
}

int TTableSearch::RowOf(const QString& key) const
{
    const std::string wanted = key.toStdString();
    for (size_t row = 0; rows && row < rows->rows(); row++)
        if (rows->text(row, 0) == wanted)
            return int(row);
    return -1;
}

void TTableSearch::Prepare()
{
    if (!rows || !whole)
        Read(0);
    if (ends.empty()) {
        const int searched = SearchedColumns ? SearchedColumns : int(columns.size());
        for (size_t row = 0; row < rows->rows(); row++) {
            for (int column = 0; column < searched; column++) {
                if (column < int(dates.size()) && dates[size_t(column)])
                    AddSearchText(letters, Text(int(row), column).toStdString());
                else
                    AddSearchText(letters, rows->text(row, size_t(column)).value_or(""));
                letters += '\t';
            }
            letters += '\n';
            ends.push_back(letters.size());
        }
    }
}

const std::vector<int>& TTableSearch::Find(const QString& text, int most)
{
    found.clear();
    more = false;
    const QString wanted = SearchText(text.simplified());
    if (wanted.isEmpty()) {
        if (!rows)
            Read(most + 1);
        more = int(rows->rows()) > most;
        for (int row = 0; row < std::min(int(rows->rows()), most); row++)
            found.push_back(row);
        return found;
    }
    Prepare();
    std::vector<std::string> words;
    for (const QString& word : wanted.split(' '))
        words.push_back(word.toStdString());
    std::vector<int> beginning;
    const std::string_view all = letters;
    for (size_t row = 0, from = 0; row < ends.size(); from = ends[row++]) {
        const std::string_view line = all.substr(from, ends[row] - from);
        if (!std::all_of(
                words.begin(), words.end(), [&](const std::string& word) { return line.find(word) != line.npos; }))
            continue;
        auto& list = line.starts_with(words[0]) ? beginning : found;
        if (int(list.size()) <= most)
            list.push_back(int(row));
        if (int(beginning.size()) > most)
            break;
    }
    found.insert(found.begin(), beginning.begin(), beginning.end());
    more = int(found.size()) > most;
    if (more)
        found.resize(size_t(most));
    return found;
}
