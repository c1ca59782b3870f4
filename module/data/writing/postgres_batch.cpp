#include "module/data/writing/postgres_batch.h"
#include <span>

// The place of a column in the schema; after its end that of a column of the company's own.
static size_t PlaceIn(const db::Table& table, const db::Column* column)
{
    const auto known = std::span(table.columns);
    return std::less_equal()(known.data(), column) && std::less()(column, known.data() + known.size())
        ? size_t(column - known.data())
        : known.size();
}

// The type of a column as a list of values names it: without a length, so that a long text is refused instead of cut.
static std::string ListType(const db::Table& table, const db::Column* column)
{
    const std::string& type = table.types[PlaceIn(table, column)];
    return type.starts_with("varchar") ? "text" : type.starts_with("char") ? "bpchar" : type;
}

namespace {
// The columns of many rows as parameters of one statement. A value that all rows share may travel once.
class TBoundRows {
public:
    std::vector<db::Cell> values;

    // what stands for it in the text
    std::string Place(const std::string& type, std::span<const CellView> column, bool mayShare = true)
    {
        const std::string number = std::to_string(values.size() + 1);
        if (mayShare && std::ranges::all_of(column, [&](const CellView& cell) { return cell == column[0]; })) {
            values.emplace_back(column[0]);
            return "cast($" + number + " as " + type + ')';
        }
        (arrays += arrays.empty() ? "$" : ",$") += number + "::" + type + "[]";
        (names += names.empty() ? "v" : ",v") += number;
        std::string list;
        for (const CellView& cell : column) {
            list += list.empty() ? '{' : ',';
            if (!cell) {
                list += "NULL";
                continue;
            }
            list += '"';
            for (const char c : *cell)
                list.append(c == '"' || c == '\\' ? "\\" : "").push_back(c);
            list += '"';
        }
        values.emplace_back(list += '}');
        return "n.v" + number;
    }
    std::string Source() const  // empty when the rows do not differ
    {
        return names.empty() ? "" : " From unnest(" + arrays + ") n (" + names + ')';
    }
private:
    std::string arrays, names;
};
}

// An UPDATE that does not find each of its rows as they were read takes back the whole batch.
static std::string Counted(const std::string& update, const std::string& rows)
{
    return "with changed as (" + update + " Returning 1) select k_all_changed(count(*)," + rows + ") from changed";
}

void TPostgresBatch::SendAlone(const TRowStatement& row)
{
    statements.push_back({row.type == qtInsert ? row.Text(dtPostgreSQL) : Counted(row.Text(dtPostgreSQL), "1")});
}

void TPostgresBatch::Add(const TRowStatement& row, int newBranch)
{
    Branch(newBranch);
    if (merge && row.type == qtInsert)
        return AddInsert(row);
    if (merge && AddUpdate(row))
        return;
    Flush();
    SendAlone(row);
}

void TPostgresBatch::Add(db::Bound statement, int newBranch)
{
    Branch(newBranch);
    Flush();
    statements.push_back(std::move(statement));
}

void TPostgresBatch::Branch(int newBranch)
{
    if (branch == newBranch)
        return;
    Flush();
    if (branch)
        statements.push_back({"select set_config('k.sube','" + std::to_string(newBranch) + "',false)"});
    branch = newBranch;
}

void TPostgresBatch::Flush()
{
    changing.clear();
    for (const Group& group : std::exchange(groups, {}))
        if (std::optional<db::Bound> bound = group.type == qtInsert ? BoundInsert(group) : BoundUpdate(group))
            statements.push_back(std::move(*bound));
        else if (group.type == qtInsert)
            statements.push_back({InsertText(group)});
        else
            for (const auto& [row, places] : group.rows)
                SendAlone(*row);
}

void TPostgresBatch::AddInsert(const TRowStatement& row)
{
    auto group = std::find_if(groups.begin(), groups.end(),
        [&](const Group& known) { return known.type == qtInsert && known.table == row.table; });
    if (group == groups.end())
        group = groups.insert(groups.end(), Group{qtInsert, row.table, {}, {}});
    std::vector<int> places;
    for (const auto& value : row.values) {
        size_t place = places.size();  // rows of one kind have the same columns in the same order
        if (place >= group->columns.size() || group->columns[place] != value.column) {
            place = size_t(
                std::ranges::find(group->columns, value.column->name, &db::Column::name) - group->columns.begin());
            if (place == group->columns.size())
                group->columns.push_back(value.column);
        }
        places.push_back(int(place));
    }
    group->rows.push_back({&row, std::move(places)});
}

static bool SameColumns(const TRowStatement& a, const TRowStatement& b)
{
    const auto same = [](const auto& left, const auto& right) {
        return std::ranges::equal(left, right, {}, &TRowStatement::Value::column, &TRowStatement::Value::column);
    };
    return a.table == b.table && same(a.values, b.values) && same(a.keys, b.keys) && same(a.unchanged, b.unchanged);
}

bool TPostgresBatch::AddUpdate(const TRowStatement& row)
{
    if (row.type != qtUpdate || !row.shape)
        return false;
    std::string key = row.table;
    for (const auto& value : row.keys) {
        if (!value.cell)
            return false;
        (key += '\n') += *value.cell;
    }
    for (const auto* part : {&row.values, &row.keys, &row.unchanged})
        if (!std::ranges::all_of(*part,
                [&](const auto& value) { return PlaceIn(*row.shape, value.column) < row.shape->columns.size(); }))
            return false;  // a column of the company's own: its type is not known here
    // A row that waits to be written is written before it changes again.
    if (changing.contains(key) || std::ranges::any_of(groups, [&](const Group& group) {
            return group.type == qtInsert && group.table == row.table;
        }))
        Flush();
    changing.insert(std::move(key));
    auto group = std::find_if(groups.begin(), groups.end(),
        [&](const Group& known) { return known.type == qtUpdate && SameColumns(*known.rows.front().first, row); });
    if (group == groups.end())
        group = groups.insert(groups.end(), Group{qtUpdate, row.table, {}, {}});
    group->rows.push_back({&row, {}});
    return true;
}

// False for what only the text can say.
static bool TakeCell(const TRowStatement::Value& value, CellView& cell)
{
    if (value.cell)
        cell = *value.cell;
    else if (value.column->notNull && value.column->type == db::ColumnType::Text)
        cell = "";
    if (value.isExpression)  // a drawn key is a number
        return std::ranges::all_of(*cell, [](char c) { return c >= '0' && c <= '9'; });
    return value.column->type != db::ColumnType::Blob;
}

// Insert Into T (a,b) Select cast($1 as text),n.v2 From unnest($2::integer[]) n (v2)
std::optional<db::Bound> TPostgresBatch::BoundInsert(const Group& group)
{
    const db::Table* shape = group.rows.front().first->shape;
    if (!shape)
        return {};
    const size_t rows = group.rows.size();
    std::vector<CellView> cells(group.columns.size() * rows);
    std::vector<size_t> given(group.columns.size());
    for (size_t row = 0; row < rows; row++)
        for (size_t i = 0; const int place : group.rows[row].second) {
            if (!TakeCell(group.rows[row].first->values[i++], cells[size_t(place) * rows + row]))
                return {};
            given[size_t(place)]++;
        }
    TBoundRows bound;
    std::string names, selected;
    for (size_t i = 0; i < group.columns.size(); i++) {
        const db::Column* const column = group.columns[i];
        const size_t place = PlaceIn(*shape, column);
        if (place == shape->columns.size() || (given[i] < rows && (column->autoInc || !shape->defaults[place].empty())))
            return {};
        (names += i ? "," : "") += column->name;
        (selected += i ? "," : "") += bound.Place(ListType(*shape, column), std::span(cells).subspan(i * rows, rows));
    }
    const std::string source = bound.Source();
    if (source.empty() && rows > 1)
        return {};
    return db::Bound{
        "Insert Into " + group.table + " (" + names + ") Select " + selected + source, std::move(bound.values)};
}

// Update T o Set a=cast($1 as text) From unnest($2::integer[],$3::text[]) n (v2,v3) Where o.key=n.v2 And o.a Is Not
// Distinct From n.v3. A part of the key that all rows have stands beside each of them: as one value it would tempt
// a server that knows little of the table to walk through all that have it, once for each row.
std::optional<db::Bound> TPostgresBatch::BoundUpdate(const Group& group)
{
    const TRowStatement& first = *group.rows.front().first;
    TBoundRows bound;
    std::string set, where;
    std::vector<CellView> cells(group.rows.size());
    for (const auto part : {&TRowStatement::values, &TRowStatement::keys, &TRowStatement::unchanged})
        for (size_t i = 0; i < (first.*part).size(); i++) {
            for (size_t row = 0; row < cells.size(); row++) {
                cells[row].reset();
                if (!TakeCell((group.rows[row].first->*part)[i], cells[row]))
                    return {};
            }
            const db::Column* const column = (first.*part)[i].column;
            const bool isKey = part == &TRowStatement::keys;
            const std::string place = bound.Place(ListType(*first.shape, column), cells, !isKey || cells.size() == 1);
            if (part == &TRowStatement::values)
                (set += set.empty() ? "" : ",") += column->name + '=' + place;
            else
                (where += where.empty() ? "o." : " And o.") += column->name + (isKey ? "=" : " Is Not Distinct From ")
                    + place;
        }
    bound.values.emplace_back(std::to_string(cells.size()));
    return db::Bound{Counted("Update " + group.table + " o Set " + set + bound.Source() + " Where " + where,
                         '$' + std::to_string(bound.values.size())),
        std::move(bound.values)};
}

using TColumnTexts = std::vector<std::string>;  // a value for each row; empty: the row leaves it to the table

static std::string ValueList(const std::vector<TColumnTexts>& columns)
{
    std::string sql = "Values ";
    for (size_t row = 0; row < columns.at(0).size(); row++) {
        sql += row ? ",\n(" : "(";
        for (const TColumnTexts& column : columns)
            (sql += &column == &columns[0] ? "" : ",") += column[row].empty() ? "DEFAULT" : column[row].c_str();
        sql += ')';
    }
    return sql;
}

std::string TPostgresBatch::InsertText(const Group& group)
{
    std::string sql = "Insert Into " + group.table + " (";
    for (const db::Column* const& column : group.columns)
        (sql += &column == &group.columns.front() ? "" : ",") += column->name;
    std::vector<TColumnTexts> columns(group.columns.size(), TColumnTexts(group.rows.size()));
    for (size_t place = 0; const auto& [row, places] : group.rows) {
        for (size_t i = 0; i < places.size(); i++)
            row->AppendValue(columns[size_t(places[i])][place], row->values[i], dtPostgreSQL);
        place++;
    }
    return sql + ") " + ValueList(columns);
}
