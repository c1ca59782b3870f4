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
    std::function<void(const db::Result&)> answer = {};
};

struct TKorBatchInsertUpdate::Collected {
    std::vector<Item> items;
    std::vector<std::pair<QString, QString>> updateFields;
    QStringList declarations;
    int group = 0;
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
    collected->updateFields.emplace_back(field, table);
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

void TKorBatchInsertUpdate::AddQuestion(const QString& statement, std::function<void(const db::Result&)> answer)
{
    collected->items.push_back({{}, statement, SessionBranch(), collected->group, std::move(answer)});
}

void TKorBatchInsertUpdate::AddBefore(const QStringList& statements)
{
    std::vector<Item> first;
    for (const QString& statement : statements)
        first.push_back({{}, statement, SessionBranch(), 0});
    collected->items.insert(
        collected->items.begin(), std::make_move_iterator(first.begin()), std::make_move_iterator(first.end()));
}

void TKorBatchInsertUpdate::AddToQueryList() { collected->group++; }

static bool SameTable(const QString& name, const TRowStatement& row)
{
    const std::string plain = name.trimmed().toLower().toStdString();
    return plain == row.table || (row.shape && (plain == row.shape->name || plain == row.shape->view));
}

void TKorBatchInsertUpdate::GetFromXQuery(TXQuery& query, bool useVariable, TDataSetState state)
{
    const QString branch = query.DefaultDBValues.Values("SUBE_KODU");
    for (TRowStatement& row : query.TakeRow(state == dsInsert ? qtInsert : qtUpdate)) {
        for (const auto& [field, table] : collected->updateFields) {
            if (!useVariable || fVarForInckeyNO.isEmpty() || !SameTable(table, row))
                continue;
            const std::string name = field.toLower().toStdString();
            auto value = std::find_if(row.values.begin(), row.values.end(),
                [&](const auto& known) { return qstricmp(known.column.c_str(), name.c_str()) == 0; });
            if (value == row.values.end())
                value = row.values.insert(row.values.begin(), {name, db::ColumnType::Integer, {}});
            value->expression = fVarForInckeyNO.toStdString();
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
            all.declarations.clear();
            all.group = 0;
        }
    } emptied{*collected};
    if (collected->items.empty())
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
// as one UPDATE those whose same columns changed

namespace {
const QRegularExpression kSetVariable(R"(^set\s+(@\w+)\s*=\s*(.+)$)",
    QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption);
const QRegularExpression kCurrval(R"(^currval\s*\(\s*'?([\w.]+)'?\s*\)$)", QRegularExpression::CaseInsensitiveOption);

// The type of a column as a list of values names it: without a length, so that a long text is refused instead of cut.
std::string ListType(const db::Table& table, const std::string& column)
{
    const std::string& type = table.types[size_t(table.column(column) - table.columns.data())];
    return type.starts_with("varchar") ? "text" : type.starts_with("char") ? "bpchar" : type;
}

class TPostgresBatch {
public:
    std::vector<std::string> statements;

    explicit TPostgresBatch(bool together) : merge(together) {}

    void Add(const TRowStatement& row, int newBranch)
    {
        Branch(newBranch);
        if (merge && row.type == qtInsert)
            return AddInsert(row);
        if (merge && AddUpdate(row))
            return;
        Flush();
        Send(row.type == qtInsert ? row.Text(dtPostgreSQL) : Counted(row.Text(dtPostgreSQL), 1));
    }
    void Add(const std::string& text, int newBranch)
    {
        Branch(newBranch);
        Flush();
        Send(text);
    }
    void Branch(int newBranch)
    {
        if (branch == newBranch)
            return;
        Flush();
        if (branch)
            Send("select set_config('k.sube','" + std::to_string(newBranch) + "',false)");
        branch = newBranch;
    }
    void Flush()
    {
        changing.clear();
        for (const Group& group : std::exchange(groups, {}))
            Send(group.type == qtInsert ? InsertText(group) : UpdateText(group));
    }
private:
    struct Group {
        TQueryType type;
        std::string table;
        std::vector<std::string> columns;  // of an INSERT: all that any row has
        // with the places of its values among them
        std::vector<std::pair<const TRowStatement*, std::vector<int>>> rows;
    };
    void Send(std::string sql) { statements.push_back(std::move(sql)); }

    // An UPDATE that does not find each of its rows as they were read takes back the whole batch.
    static std::string Counted(const std::string& update, size_t rows)
    {
        return "with changed as (" + update + " Returning 1) select k_all_changed(count(*)," + std::to_string(rows)
            + ") from changed";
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
                    std::find(group->columns.begin(), group->columns.end(), value.column) - group->columns.begin());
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
            if (!std::ranges::all_of(*part, [&](const auto& value) { return row.shape->column(value.column); }))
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

    // Select 0,n.v0,'A' From (Values (...),(...)) n (v0). The server takes longer to read the values of many rows than
    // to write them, and most columns of a document's lines hold one value. Empty: the rows do not allow this form.
    static std::string SharedValuesOnce(const Group& group, const std::vector<TColumnTexts>& columns)
    {
        constexpr size_t kFewestRows = 8;
        const db::Table* shape = group.rows.front().first->shape;
        if (group.rows.size() < kFewestRows || !shape)
            return {};
        std::string selected, names;
        std::vector<TColumnTexts> differing;
        for (size_t i = 0; i < columns.size(); i++) {
            const TColumnTexts& column = columns[i];
            if (!shape->column(group.columns[i]) || std::ranges::any_of(column, &std::string::empty))
                return {};
            selected += i ? "," : "";
            if (std::ranges::count(column, column[0]) == std::ssize(column)) {
                selected += column[0];
                continue;
            }
            const std::string name = "v" + std::to_string(differing.size());
            selected += "n." + name;
            names += (names.empty() ? "" : ",") + name;
            differing.push_back(column);
            differing.back()[0] = "cast(" + column[0] + " as " + ListType(*shape, group.columns[i]) + ')';
        }
        return differing.empty() ? "" : "Select " + selected + " From (" + ValueList(differing) + ") n (" + names + ')';
    }

    static std::string InsertText(const Group& group)
    {
        std::string sql = "Insert Into " + group.table + " (";
        for (const std::string& column : group.columns)
            (sql += &column == &group.columns.front() ? "" : ",") += column;
        const std::vector<TColumnTexts> columns = ColumnTexts(group);
        const std::string shorter = SharedValuesOnce(group, columns);
        return sql + ") " + (shorter.empty() ? ValueList(columns) : shorter);
    }

    // Update T o Set a=n.v1 From (Values (key, new value, old value) ...) n (v0,v1,v2) Where o.key=n.v0 And o.a Is Not
    // Distinct From n.v2
    static std::string UpdateText(const Group& group)
    {
        const TRowStatement& first = *group.rows.front().first;
        if (group.rows.size() == 1)
            return Counted(first.Text(dtPostgreSQL), 1);
        std::string set, where, names;
        int place = 0;
        const auto name = [&] { return "v" + std::to_string(place++); };
        for (const auto& value : first.values) {
            const std::string own = name();
            ((((set += set.empty() ? "" : ",") += value.column) += "=n.") += own);
            (names += names.empty() ? "" : ",") += own;
        }
        for (const auto* conditions : {&first.keys, &first.unchanged})
            for (const auto& value : *conditions) {
                const std::string own = name();
                where += (where.empty() ? "o." : " And o.") + value.column
                    + (conditions == &first.keys ? "=n." : " Is Not Distinct From n.") + own;
                (names += ',') += own;
            }
        std::string sql = "Update " + group.table + " o Set " + set + " From (Values ";
        for (const auto& [row, places] : group.rows) {
            const bool typed = row == &first;
            sql += typed ? "(" : ",\n(";
            const char* before = "";
            for (const auto* part : {&row->values, &row->keys, &row->unchanged})
                for (const auto& value : *part) {
                    (sql += std::exchange(before, ",")) += typed ? "cast(" : "";
                    row->AppendValue(sql, value, dtPostgreSQL);
                    if (typed)
                        ((sql += " as ") += ListType(*row->shape, value.column)) += ')';
                }
            sql += ')';
        }
        return Counted(sql + ") n (" + names + ") Where " + where, group.rows.size());
    }

    const bool merge;
    std::vector<Group> groups;
    std::set<std::string> changing;  // keys of the rows that wait for their UPDATE
    std::optional<int> branch;
};
}

void TKorBatchInsertUpdate::ExecuteOnPostgres(TKorvanBaseDbConnection& connection)
{
    std::vector<Item>& items = collected->items;

    // Which rows give their key to a variable? The one before "set @X=currval(S)" that S numbers.
    std::map<std::string, std::vector<TRowStatement*>> numbered;
    std::map<std::string, TRowStatement*> last;
    for (Item& item : items)
        if (item.row && item.row->type == qtInsert && item.row->shape)
            last[item.row->shape->sequence] = &*item.row;
        else if (const auto set = kSetVariable.match(item.text); !item.row && set.hasMatch())
            if (const auto currval = kCurrval.match(set.captured(2)); currval.hasMatch()) {
                const std::string sequence = currval.captured(1).toLower().toStdString();
                if (const auto row = last.find(sequence);
                    row != last.end() && (numbered[sequence].empty() || numbered[sequence].back() != row->second))
                    numbered[sequence].push_back(row->second);
            }
    std::vector<std::string> draws;
    for (const auto& [sequence, rows] : numbered)
        draws.push_back(
            "select nextval('" + sequence + "') from generate_series(1," + std::to_string(rows.size()) + ")");
    const auto keys = connection.runMany(draws);
    size_t number = 0;
    for (const auto& [sequence, rows] : numbered) {
        for (size_t i = 0; i < rows.size(); i++)
            if (rows[i]->values.empty() || rows[i]->values.front().column != rows[i]->shape->identity)
                rows[i]->values.insert(rows[i]->values.begin(),
                    {rows[i]->shape->identity, db::ColumnType::Integer, std::string(*keys[number]->text(i, 0))});
        number++;
    }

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
                if (!value.expression.empty())
                    value.expression = valueOf(QString::fromStdString(value.expression));
            if (item.row->type == qtInsert && item.row->shape)
                last[item.row->shape->sequence] = &*item.row;
            continue;
        }
        const auto set = kSetVariable.match(item.text);
        const QString expression = set.hasMatch() ? set.captured(2) : item.text;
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
        if (!set.hasMatch()) {
            item.text = filled;
            continue;
        }
        const QString name = set.captured(1).toLower();
        const auto currval = kCurrval.match(filled);
        const auto row = currval.hasMatch() ? last.find(currval.captured(1).toLower().toStdString()) : last.end();
        if (row != last.end()) {
            variables[name] = *row->second->values.front().cell;
            item.text.clear();
        } else {
            variables.erase(name);
            if (currval.hasMatch())
                filled = "currval('" + currval.captured(1).toLower() + "')";
            item.text = QString("select set_config('k.%1',(%2)::text,false)").arg(QString(name).remove('@'), filled);
        }
    }

    const auto run = [&](bool merge) {
        TPostgresBatch batch(merge);
        std::vector<std::pair<size_t, const Item*>> questions;
        for (const Item& item : items) {
            if (item.row)
                batch.Add(*item.row, item.branch);
            else if (!item.text.isEmpty())
                batch.Add(item.text.toStdString(), item.branch);
            if (item.answer)
                questions.emplace_back(batch.statements.size() - 1, &item);
        }
        batch.Branch(SessionBranch());
        batch.Flush();
        const auto answers = connection.runMany(batch.statements);
        for (const auto& [place, question] : questions)
            question->answer(*answers[place]);
    };
    connection.set("k.sube", std::to_string(items.front().branch));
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
        question.answer(*connection.run(question.text.toStdString()));
}
