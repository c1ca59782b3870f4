#include "module/data/writing/batch.h"
#include "module/core/session/session.h"
#include "module/data/dataset/row_writer.h"
#include "platform/database/errors.h"
#include <QRegularExpression>
#include <set>

// One statement: a row, or a text. A row's value may be a variable that an earlier statement sets.
struct TKorBatchInsertUpdate::Item {
    std::optional<TRowStatement> row;
    QString text;
    int branch = 0;
    int group = 0;
    std::function<void(std::unique_ptr<db::Result>)> answer = {};
    std::vector<db::Cell> values = {};  // of a question
};

struct TKorBatchInsertUpdate::Collected {
    std::vector<Item> items;
    std::vector<db::Bound> locks;
    std::string lockedFor;  // the table whose statements need them; empty: whatever is written does
    std::vector<std::pair<std::string, const db::Table*>> updateFields;
    QStringList declarations;
    int group = 0;
    std::map<std::string, std::vector<int>> given, drawn;  // keys, by their sequence
};

TKorBatchInsertUpdate::TKorBatchInsertUpdate() : collected(std::make_unique<Collected>()) {}
TKorBatchInsertUpdate::~TKorBatchInsertUpdate() = default;

TFatBatchInsertUpdate::TFatBatchInsertUpdate()
{
    for (const char* table : {"KALEMDETAY", "TBLSTHARSAHAEK", "TBLSIPATRASAHAEK"})
        AddUpdateField("REFINCKEYNO", table);
}

// ---- Collecting

static int SessionBranch() { return CurrentSession() ? CurrentSession()->Branch() : 0; }

void TKorBatchInsertUpdate::AddUpdateField(const QString& field, const QString& table)
{
    collected->updateFields.emplace_back(field.toStdString(), db::CatalogueOf(table.toStdString()));
}

void TKorBatchInsertUpdate::AddToVariableList(const QString& declaration)
{
    if (!collected->declarations.contains(declaration))
        collected->declarations.append(declaration);
}

void TKorBatchInsertUpdate::AddToExpressionList(const QString& statement)
{
    QString text = statement.trimmed();
    while (text.endsWith(';'))
        text = text.chopped(1).trimmed();
    if (!text.isEmpty())
        collected->items.push_back({{}, text, SessionBranch(), collected->group});
}

void TKorBatchInsertUpdate::AddQuestion(db::Bound statement, std::function<void(std::unique_ptr<db::Result>)> answer)
{
    collected->items.push_back({{}, QString::fromStdString(statement.sql), SessionBranch(), collected->group,
        std::move(answer), std::move(statement.values)});
}

void TKorBatchInsertUpdate::LockBefore(const QStringList& statements, std::string_view table)
{
    for (const QString& statement : statements)
        collected->locks.push_back({statement.toStdString()});
    collected->lockedFor = table;
}

void TKorBatchInsertUpdate::AddToQueryList() { collected->group++; }

void TKorBatchInsertUpdate::GiveKeys(const std::string& sequence, const db::Result& drawn)
{
    std::vector<int>& keys = collected->given[sequence];
    keys.clear();
    for (size_t row = 0; row < drawn.rows(); row++)
        keys.push_back(int(NumberOf(drawn.text(row, 0))));
}

db::Bound TKorBatchInsertUpdate::DrawingOf(const std::string& sequence, size_t keys)
{
    return {"select nextval($1) from generate_series(1,$2::integer)", {sequence, std::to_string(keys)}};
}

const std::vector<int>& TKorBatchInsertUpdate::DrawnKeys(const std::string& sequence) const
{
    return collected->drawn[sequence];
}

void TKorBatchInsertUpdate::GetFromXQuery(TXQuery& query, bool useVariable, TDataSetState state)
{
    const QString branch = query.DefaultDBValues.Values("SUBE_KODU");
    for (TRowStatement& row : query.TakeRow(state == dsInsert ? qtInsert : qtUpdate)) {
        for (const auto& [field, table] : collected->updateFields) {
            if (!useVariable || fVarForInckeyNO.isEmpty() || !table || row.shape != table)
                continue;
            const db::Column* const column = table->column(field);
            auto value = std::ranges::find(row.values, column, &TRowStatement::Value::column);
            if (value == row.values.end())
                value = row.values.insert(row.values.begin(), {column, column->name, {}});
            value->cell = fVarForInckeyNO.toStdString();
            value->isExpression = true;
        }
        collected->items.push_back(
            {std::move(row), {}, branch.isEmpty() ? SessionBranch() : branch.toInt(), collected->group});
    }
}

void TKorBatchInsertUpdate::Execute(int statementsPerBlock)
{
    struct Emptied {
        Collected& all;
        ~Emptied()
        {
            all.items.clear();
            all.locks.clear();
            all.declarations.clear();
            all.group = 0;
        }
    } emptied{*collected};
    collected->drawn.clear();
    if (collected->items.empty() && collected->locks.empty())
        return;
    TBasisClass* session = CurrentSession();
    TKorvanBaseDbConnection& connection = session ? session->Connection() : *CurrentConnection();
    std::optional<db::Transaction> own;
    if (!connection.inTransaction())
        own.emplace(connection);
    if (connection.kind() == dtPostgreSQL)
        ExecuteOnPostgres(connection);
    else
        ExecuteInBlocks(connection, std::max(statementsPerBlock, 1));
    if (own)
        own->commit();
}

// ---- PostgreSQL: keys that later rows refer to are drawn first, so that the rows of a table travel as one INSERT, and
// as one UPDATE those whose same columns changed. Their values stand beside the text as arrays: it is the same for any
// number of rows, and the server keeps it.

namespace {
struct TSetting {  // "set @X=currval(S)", or another expression
    QString variable, expression;
    std::string sequence;
};
// Each line of a document has the same text.
std::shared_ptr<const TSetting> SettingOf(const QString& text)
{
    static const QRegularExpression kSetVariable(R"(^set\s+(@\w+)\s*=\s*(.+)$)",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression kCurrval(
        R"(^currval\s*\(\s*'?([\w.]+)'?\s*\)$)", QRegularExpression::CaseInsensitiveOption);
    static thread_local std::pair<QString, std::shared_ptr<const TSetting>> last;
    if (last.first == text)
        return last.second;
    last = {text, nullptr};
    if (const auto set = kSetVariable.match(text); set.hasMatch()) {
        const QString sequence = kCurrval.match(set.captured(2)).captured(1);
        last.second = std::make_shared<TSetting>(
            TSetting{set.captured(1).toLower(), set.captured(2), sequence.toLower().toStdString()});
    }
    return last.second;
}

// The place of a column in the schema; behind its end that of a column of the company's own.
size_t PlaceIn(const db::Table& table, const db::Column* column)
{
    const auto known = std::span(table.columns);
    return std::less_equal()(known.data(), column) && std::less()(column, known.data() + known.size())
        ? size_t(column - known.data())
        : known.size();
}

// The type of a column as a list of values names it: without a length, so that a long text is refused instead of cut.
std::string ListType(const db::Table& table, const db::Column* column)
{
    const std::string& type = table.types[PlaceIn(table, column)];
    return type.starts_with("varchar") ? "text" : type.starts_with("char") ? "bpchar" : type;
}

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

class TPostgresBatch {
public:
    std::vector<db::Bound> statements;

    explicit TPostgresBatch(bool together) : merge(together) {}

    void Add(const TRowStatement& row, int newBranch)
    {
        Branch(newBranch);
        if (merge && row.type == qtInsert)
            return AddInsert(row);
        if (merge && AddUpdate(row))
            return;
        Flush();
        SendAlone(row);
    }
    void Add(db::Bound statement, int newBranch)
    {
        Branch(newBranch);
        Flush();
        Send(std::move(statement));
    }
    void Branch(int newBranch)
    {
        if (branch == newBranch)
            return;
        Flush();
        if (branch)
            Send({"select set_config('k.sube','" + std::to_string(newBranch) + "',false)"});
        branch = newBranch;
    }
    void Flush()
    {
        changing.clear();
        for (const Group& group : std::exchange(groups, {}))
            if (std::optional<db::Bound> bound = group.type == qtInsert ? BoundInsert(group) : BoundUpdate(group))
                statements.push_back(std::move(*bound));
            else if (group.type == qtInsert)
                Send({InsertText(group)});
            else
                for (const auto& [row, places] : group.rows)
                    SendAlone(*row);
    }
private:
    struct Group {
        TQueryType type;
        std::string table;
        std::vector<const db::Column*> columns;  // of an INSERT: all that any row has
        // with the places of its values among them
        std::vector<std::pair<const TRowStatement*, std::vector<int>>> rows;
    };
    void Send(db::Bound statement) { statements.push_back(std::move(statement)); }
    void SendAlone(const TRowStatement& row)
    {
        Send({row.type == qtInsert ? row.Text(dtPostgreSQL) : Counted(row.Text(dtPostgreSQL), "1")});
    }

    // An UPDATE that does not find each of its rows as they were read takes back the whole batch.
    static std::string Counted(const std::string& update, const std::string& rows)
    {
        return "with changed as (" + update + " Returning 1) select k_all_changed(count(*)," + rows + ") from changed";
    }

    void AddInsert(const TRowStatement& row)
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

    bool AddUpdate(const TRowStatement& row)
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

    using TColumnTexts = std::vector<std::string>;  // a value for each row; empty: the row leaves it to the table

    static std::vector<TColumnTexts> ColumnTexts(const Group& group)
    {
        std::vector<TColumnTexts> columns(group.columns.size(), TColumnTexts(group.rows.size()));
        for (size_t place = 0; const auto& [row, places] : group.rows) {
            for (size_t i = 0; i < places.size(); i++)
                row->AppendValue(columns[size_t(places[i])][place], row->values[i], dtPostgreSQL);
            place++;
        }
        return columns;
    }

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
    static std::optional<db::Bound> BoundInsert(const Group& group)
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
            if (place == shape->columns.size()
                || (given[i] < rows && (column->autoInc || !shape->defaults[place].empty())))
                return {};
            (names += i ? "," : "") += column->name;
            (selected += i ? "," : "") += bound.Place(
                ListType(*shape, column), std::span(cells).subspan(i * rows, rows));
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
    static std::optional<db::Bound> BoundUpdate(const Group& group)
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
                const std::string place = bound.Place(
                    ListType(*first.shape, column), cells, !isKey || cells.size() == 1);
                if (part == &TRowStatement::values)
                    (set += set.empty() ? "" : ",") += column->name + '=' + place;
                else
                    (where += where.empty() ? "o." : " And o.") += column->name
                        + (isKey ? "=" : " Is Not Distinct From ") + place;
            }
        bound.values.emplace_back(std::to_string(cells.size()));
        return db::Bound{Counted("Update " + group.table + " o Set " + set + bound.Source() + " Where " + where,
                             '$' + std::to_string(bound.values.size())),
            std::move(bound.values)};
    }

    static std::string InsertText(const Group& group)
    {
        std::string sql = "Insert Into " + group.table + " (";
        for (const db::Column* const& column : group.columns)
            (sql += &column == &group.columns.front() ? "" : ",") += column->name;
        return sql + ") " + ValueList(ColumnTexts(group));
    }

    const bool merge;
    std::vector<Group> groups;
    std::set<std::string> changing;  // keys of the rows that wait for their UPDATE
    std::optional<int> branch;
};
}

static bool NeedsLocks(const std::vector<db::Bound>& statements, std::string_view table)
{
    const auto names = [&](const db::Bound& statement) {
        return !std::ranges::search(statement.sql, table, {}, [](char c) { return std::tolower(c); }).empty();
    };
    return table.empty() || std::ranges::count_if(statements, names) > 1;
}

void TKorBatchInsertUpdate::ExecuteOnPostgres(TKorvanBaseDbConnection& connection)
{
    std::vector<Item>& items = collected->items;

    // Which rows give their key to a variable? The one before "set @X=currval(S)" that S numbers.
    std::map<std::string, std::vector<TRowStatement*>> numbered;
    std::map<std::string, TRowStatement*> last;
    const auto rowOf = [&](const std::shared_ptr<const TSetting>& setting) -> TRowStatement* {
        const auto row = setting && !setting->sequence.empty() ? last.find(setting->sequence) : last.end();
        return row == last.end() ? nullptr : row->second;
    };
    for (Item& item : items)
        if (item.row && item.row->type == qtInsert && item.row->shape)
            last[item.row->shape->sequence] = &*item.row;
        else if (const auto setting = item.row ? nullptr : SettingOf(item.text))
            if (TRowStatement* row = rowOf(setting)) {
                std::vector<TRowStatement*>& rows = numbered[setting->sequence];
                if (rows.empty() || rows.back() != row)
                    rows.push_back(row);
            }
    std::vector<db::Bound> draws;
    std::vector<std::string> wanted;
    for (const auto& [sequence, rows] : numbered)
        if (collected->given[sequence].size() != rows.size()) {
            wanted.push_back(sequence);
            draws.push_back(DrawingOf(sequence, rows.size()));
        }
    const auto answers = connection.runMany(draws);
    for (size_t i = 0; i < answers.size(); i++)
        GiveKeys(wanted[i], *answers[i]);
    for (const auto& [sequence, rows] : numbered) {
        std::vector<int>& drawn = collected->drawn[sequence] = std::move(collected->given[sequence]);
        for (size_t i = 0; i < rows.size(); i++) {
            auto& values = rows[i]->values;
            if (int& key = drawn[i]; values.empty() || !values.front().column->autoInc)
                values.insert(values.begin(),
                    {rows[i]->shape->column(rows[i]->shape->identity), rows[i]->shape->identity, std::to_string(key)});
            else
                key = int(NumberOf(values.front().cell));
        }
    }
    collected->given.clear();

    // Put the variables in place: a drawn key as a number, any other value through a setting of the session.
    std::map<QString, std::string> variables;
    last.clear();
    const auto valueOf = [&](const QString& variable) {
        const auto known = variables.find(variable.toLower());
        return known != variables.end()
            ? known->second
            : "nullif(current_setting('k." + variable.toLower().remove('@').toStdString() + "',true),'')::int";
    };
    static const QRegularExpression kVariable(R"('(?:[^']|'')*'|@\w+)");
    for (Item& item : items) {
        if (item.row) {
            for (auto& value : item.row->values)
                if (value.isExpression)
                    value.cell = valueOf(QString::fromStdString(*value.cell));
            if (item.row->type == qtInsert && item.row->shape)
                last[item.row->shape->sequence] = &*item.row;
            continue;
        }
        const auto setting = SettingOf(item.text);
        if (const TRowStatement* row = rowOf(setting)) {
            variables[setting->variable] = *row->values.front().cell;
            item.text.clear();
            continue;
        }
        const QString expression = setting ? setting->expression : item.text;
        QString filled;
        qsizetype copied = 0;
        for (auto found = kVariable.globalMatch(expression); found.hasNext();) {
            const auto match = found.next();
            if (match.captured().startsWith('\''))
                continue;
            filled += expression.mid(copied, match.capturedStart() - copied)
                + QString::fromStdString(valueOf(match.captured()));
            copied = match.capturedEnd();
        }
        filled += expression.mid(copied);
        if (!setting) {
            item.text = filled;
            continue;
        }
        variables.erase(setting->variable);
        if (!setting->sequence.empty())
            filled = "currval('" + QString::fromStdString(setting->sequence) + "')";
        item.text =
            QString("select set_config('k.%1',(%2)::text,false)").arg(QString(setting->variable).remove('@'), filled);
    }

    const auto run = [&](bool merge) {
        TPostgresBatch batch(merge);
        std::vector<std::pair<size_t, const Item*>> questions;
        for (const Item& item : items) {
            if (item.row)
                batch.Add(*item.row, item.branch);
            else if (!item.text.isEmpty())
                batch.Add({item.text.toStdString(), item.values}, item.branch);
            if (item.answer)
                questions.emplace_back(batch.statements.size() - 1, &item);
        }
        batch.Branch(SessionBranch());
        batch.Flush();
        std::vector<db::Bound> statements;
        if (NeedsLocks(batch.statements, collected->lockedFor))
            statements = collected->locks;
        const size_t first = statements.size();
        std::ranges::move(batch.statements, std::back_inserter(statements));
        auto answers = connection.runMany(statements);
        for (const auto& [place, question] : questions)
            question->answer(std::move(answers[first + place]));
    };
    connection.set("k.sube", std::to_string(items.empty() ? SessionBranch() : items.front().branch));
    try {
        run(true);
    } catch (const EKorDataBaseError&) {
        run(false);  // nothing of it was kept: row by row the error names its statement
    }
}

// ---- Other databases: blocks with the declarations at their head. A variable lives as long as its block, so its value
// is carried over.

void TKorBatchInsertUpdate::ExecuteInBlocks(TKorvanBaseDbConnection& connection, int statementsPerBlock)
{
    const bool oracle = connection.kind() == dtOracle;
    static const QRegularExpression kDeclared(
        R"(^(?:declare\s+)?(@?\w+)\s)", QRegularExpression::CaseInsensitiveOption);
    QStringList variables;
    for (const QString& declaration : collected->declarations)
        variables.append(kDeclared.match(declaration).captured(1));
    QStringList values(variables.size());

    std::vector<Item> questions;  // blocks have no answers
    std::vector<Item>& items = collected->items;
    for (const Item& item : items)
        if (item.answer)
            questions.push_back(item);
    std::erase_if(items, [](const Item& item) { return bool(item.answer); });
    for (size_t from = 0; from < items.size();) {
        size_t to = from;
        while (to < items.size()) {
            size_t end = to;
            while (end < items.size() && items[end].group == items[to].group)
                end++;
            if (to > from && end - from > size_t(statementsPerBlock))
                break;
            to = end;
        }
        QStringList lines;
        for (QString declaration : collected->declarations) {
            if (oracle && !lines.isEmpty())
                declaration.remove(QRegularExpression("^declare\\s+", QRegularExpression::CaseInsensitiveOption));
            lines.append(oracle && !declaration.endsWith(';') ? declaration + ';' : declaration);
        }
        if (oracle)
            lines.append("BEGIN");
        for (int i = 0; i < variables.size(); i++)
            if (!values[i].isEmpty())
                lines.append(
                    oracle ? variables[i] + ":=" + values[i] + ';' : "SET " + variables[i] + '=' + values[i] + ';');
        for (size_t i = from; i < to; i++)
            lines.append(
                (items[i].row ? QString::fromStdString(items[i].row->Text(connection.kind())) : items[i].text) + ';');
        const bool carried = to < items.size() && !variables.isEmpty();
        if (carried)
            lines.append(oracle ? "DBMS_APPLICATION_INFO.SET_CLIENT_INFO(" + variables.join("||';'||") + ");"
                                : "SELECT " + variables.join(','));
        if (oracle)
            lines.append("END;");
        auto answer = connection.run(lines.join('\n').toStdString());
        if (carried && oracle)
            answer = connection.run("SELECT SYS_CONTEXT('USERENV','CLIENT_INFO') FROM DUAL");
        for (int i = 0; carried && answer->rows() && i < variables.size(); i++) {
            const auto text = answer->text(0, oracle ? 0 : size_t(i));
            const QString value = text ? QString::fromUtf8(text->data(), qsizetype(text->size())) : QString();
            values[i] = oracle ? value.section(';', i, i) : value;
        }
        from = to;
    }
    for (const Item& question : questions)
        question.answer(connection.run(question.text.toStdString(), question.values));
}
