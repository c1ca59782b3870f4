/*
 * Collects rows, plain statements and questions in one list and sends them together when Execute
 * is called. PostgreSQL gets keys drawn ahead, variables replaced by values and the whole list in
 * one go. Other databases get blocks of text with the declarations at their head, and the
 * questions once the blocks are done. Execute uses the transaction that is open, or opens and
 * commits its own, and it empties the list even when a statement fails.
 */
#include "module/data/writing/batch.h"
#include "module/core/session/session.h"
#include "module/data/writing/postgres_batch.h"
#include "platform/database/errors.h"
#include <QRegularExpression>

// One statement: a row, or a text. A row's value may be a variable that an earlier statement sets.
struct TKorBatchInsertUpdate::Item {
    std::optional<TRowStatement> row;
    QString text;
    // The branch under which the statement runs on PostgreSQL.
    int branch = 0;
    // Neighbours with the same number are never torn apart into two blocks.
    int group = 0;
    // Set for a question only; gets the result during Execute.
    std::function<void(std::unique_ptr<db::Result>)> answer = {};
    std::vector<db::Cell> values = {};  // of a question
};

struct TKorBatchInsertUpdate::Collected {
    std::vector<Item> items;
    std::vector<db::Bound> locks;
    std::string lockedFor;  // the table whose statements need them; empty: whatever is written does
    // Fields that take the variable in place of the row's own value, each with its table. They
    // stay for later batches, unlike items, locks and declarations.
    std::vector<std::pair<std::string, const db::Table*>> updateFields;
    QStringList declarations;
    int group = 0;
    // given holds keys that the caller has drawn ahead for the next Execute; drawn holds those
    // that the last Execute used, in the order of their rows.
    std::map<std::string, std::vector<int>> given, drawn;  // keys, by their sequence

    void GiveKeys(const std::string& sequence, const db::Result& keys);
    // The steps to PostgreSQL.
    void DrawKeys(TKorvanBaseDbConnection& connection);
    void FillVariables();
    void Send(TKorvanBaseDbConnection& connection, bool merge) const;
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

// Each declaration is kept once, as every block repeats the whole list and a variable cannot be
// declared twice in it.
void TKorBatchInsertUpdate::AddToVariableList(const QString& declaration)
{
    if (!collected->declarations.contains(declaration))
        collected->declarations.append(declaration);
}

// Semicolons at the end are taken off because the blocks add their own: "x ; ;" becomes "x". If
// nothing else is left, nothing is collected.
void TKorBatchInsertUpdate::AddToExpressionList(const QString& statement)
{
    QString text = statement.trimmed();
    while (text.endsWith(';'))
        text = text.chopped(1).trimmed();
    if (!text.isEmpty())
        collected->items.push_back({{}, text, SessionBranch(), collected->group});
}

// Keeps the question's place among the other statements on PostgreSQL. In blocks it is asked after
// everything else.
void TKorBatchInsertUpdate::AddQuestion(db::Bound statement, std::function<void(std::unique_ptr<db::Result>)> answer)
{
    collected->items.push_back({{}, QString::fromStdString(statement.sql), SessionBranch(), collected->group,
        std::move(answer), std::move(statement.values)});
}

// Statements of several calls add up, while the table named last is the one that counts.
void TKorBatchInsertUpdate::LockBefore(const QStringList& statements, std::string_view table)
{
    for (const QString& statement : statements)
        collected->locks.push_back({statement.toStdString()});
    collected->lockedFor = table;
}

// Ends the current group, so that a block may end here.
void TKorBatchInsertUpdate::AddToQueryList() { collected->group++; }

// Replaces whatever was given for this sequence before. The keys stand in the first column, one a
// row.
void TKorBatchInsertUpdate::Collected::GiveKeys(const std::string& sequence, const db::Result& keys)
{
    std::vector<int>& own = given[sequence];
    own.clear();
    for (size_t row = 0; row < keys.rows(); row++)
        own.push_back(int(NumberOf(keys.text(row, 0))));
}

void TKorBatchInsertUpdate::GiveKeys(const std::string& sequence, const db::Result& drawn)
{
    collected->GiveKeys(sequence, drawn);
}

// One row for each key, so 3 keys are drawn by a single statement. The caller may send it along
// with questions of his own and hand the result to GiveKeys.
db::Bound TKorBatchInsertUpdate::DrawingOf(const std::string& sequence, size_t keys)
{
    return {"select nextval($1) from generate_series(1,$2::integer)", {sequence, std::to_string(keys)}};
}

// A sequence that was not used gives an empty list. The reference holds only until the next
// Execute, which clears drawn.
const std::vector<int>& TKorBatchInsertUpdate::DrawnKeys(const std::string& sequence) const
{
    return collected->drawn[sequence];
}

// Takes the pending row out of the query, which may give several statements. Any state but
// dsInsert counts as an update.
void TKorBatchInsertUpdate::GetFromXQuery(TXQuery& query, bool useVariable, TDataSetState state)
{
    // A branch among the query's default values goes before that of the session.
    const QString branch = query.DefaultDBValues.Values("SUBE_KODU");
    for (TRowStatement& row : query.TakeRow(state == dsInsert ? qtInsert : qtUpdate)) {
        for (const auto& [field, table] : collected->updateFields) {
            // Tables are compared by their address in the catalogue, so the names need no
            // comparing here.
            if (!useVariable || fVarForInckeyNO.isEmpty() || !table || row.shape != table)
                continue;
            const db::Column* const column = table->column(field);
            auto value = std::ranges::find(row.values, column, &TRowStatement::Value::column);
            // The row may lack the field, as an update need not name it; then it is added.
            if (value == row.values.end())
                value = row.values.insert(row.values.begin(), {column, column->name, {}});
            // The cell now holds the name of a variable, not a value, and the flag keeps the two
            // apart until FillVariables puts a value in.
            value->cell = fVarForInckeyNO.toStdString();
            value->isExpression = true;
        }
        collected->items.push_back(
            {std::move(row), {}, branch.isEmpty() ? SessionBranch() : branch.toInt(), collected->group});
    }
}

void TKorBatchInsertUpdate::Execute(int statementsPerBlock)
{
    // Empties the batch on every way out, also when a statement raises; otherwise the next Execute
    // would send the failed statements again. drawn is not touched, so DrawnKeys can be asked
    // afterwards.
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
    // Without a session there must be a current connection, for it is used unchecked.
    TKorvanBaseDbConnection& connection = session ? session->Connection() : *CurrentConnection();
    std::optional<db::Transaction> own;
    // A transaction that is already open belongs to the caller, who also commits it. Only one
    // opened here is committed here, and an error leaves it without its commit.
    if (!connection.inTransaction())
        own.emplace(connection);
    if (connection.kind() == dtPostgreSQL)
        ExecuteOnPostgres(connection);
    else
        ExecuteInBlocks(connection, std::max(statementsPerBlock, 1));
    if (own)
        own->commit();
}

// ---- PostgreSQL: keys that later rows refer to are drawn first, so that rows need not wait for each other.

namespace {
struct TSetting {  // "set @X=currval(S)", or another expression
    QString variable, expression;
    // In lower case; empty if the expression is no currval.
    std::string sequence;
};
// Each line of a document has the same text.
std::shared_ptr<const TSetting> SettingOf(const QString& text)
{
    static const QRegularExpression kSetVariable(R"(^set\s+(@\w+)\s*=\s*(.+)$)",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression kCurrval(
        R"(^currval\s*\(\s*'?([\w.]+)'?\s*\)$)", QRegularExpression::CaseInsensitiveOption);
    // Remembers the last text of this thread, so that a run of equal texts is parsed once. A text
    // that sets no variable is remembered too, with null. The shared pointer keeps a setting alive
    // for its user after the next text has replaced it.
    static thread_local std::pair<QString, std::shared_ptr<const TSetting>> last;
    if (last.first == text)
        return last.second;
    last = {text, nullptr};
    if (const auto set = kSetVariable.match(text); set.hasMatch()) {
        // "set @Ink = currval('S1')" gives the variable @ink and the sequence s1. If the
        // expression is anything else, the capture is empty.
        const QString sequence = kCurrval.match(set.captured(2)).captured(1);
        last.second = std::make_shared<TSetting>(
            TSetting{set.captured(1).toLower(), set.captured(2), sequence.toLower().toStdString()});
    }
    return last.second;
}

// "set @X=currval(S)" means the row before it that S numbers.
class TNumberedRows {
public:
    // Keeps the latest insert for each sequence. It stores addresses, so the items must not move
    // while this object is in use.
    void Note(TRowStatement& row)
    {
        if (row.type == qtInsert && row.shape)
            last[row.shape->sequence] = &row;
    }
    // Null if the setting names no sequence or if no insert numbered by that sequence came before
    // it.
    TRowStatement* Of(const std::shared_ptr<const TSetting>& setting) const
    {
        const auto row = setting && !setting->sequence.empty() ? last.find(setting->sequence) : last.end();
        return row == last.end() ? nullptr : row->second;
    }
private:
    std::map<std::string, TRowStatement*> last;
};
}

// With a table named, the locks are needed only if more than one statement mentions it. Only the
// statement's letters are lowered, so the table's name has to be given in lower case.
static bool NeedsLocks(const std::vector<db::Bound>& statements, std::string_view table)
{
    const auto names = [&](const db::Bound& statement) {
        return !std::ranges::search(statement.sql, table, {}, [](char c) { return std::tolower(c); }).empty();
    };
    return table.empty() || std::ranges::count_if(statements, names) > 1;
}

// The rows whose keys later statements name get them now.
void TKorBatchInsertUpdate::Collected::DrawKeys(TKorvanBaseDbConnection& connection)
{
    // For each sequence, the inserts whose key is asked for, in the order of the batch.
    std::map<std::string, std::vector<TRowStatement*>> numbered;
    TNumberedRows before;
    for (Item& item : items)
        if (item.row)
            before.Note(*item.row);
        else if (const auto setting = SettingOf(item.text))
            if (TRowStatement* row = before.Of(setting)) {
                std::vector<TRowStatement*>& rows = numbered[setting->sequence];
                // Two variables set from the same row, one after the other, ask for one key and
                // not for two.
                if (rows.empty() || rows.back() != row)
                    rows.push_back(row);
            }
    std::vector<db::Bound> draws;
    std::vector<std::string> wanted;
    for (const auto& [sequence, rows] : numbered)
        if (given[sequence].size() != rows.size()) {
            wanted.push_back(sequence);
            draws.push_back(DrawingOf(sequence, rows.size()));
        }
    // The draws of the sequences travel together, and the answers come in the order of wanted.
    const auto answers = connection.runMany(draws);
    for (size_t i = 0; i < answers.size(); i++)
        GiveKeys(wanted[i], *answers[i]);
    for (const auto& [sequence, rows] : numbered) {
        std::vector<int>& keys = drawn[sequence] = std::move(given[sequence]);
        for (size_t i = 0; i < rows.size(); i++) {
            auto& values = rows[i]->values;
            // The key belongs at the front of the row, where FillVariables reads it. If the row
            // already starts with its own key, that one stays, and drawn is corrected to it so
            // that DrawnKeys tells what was really written.
            if (int& key = keys[i]; values.empty() || !values.front().column->autoInc)
                values.insert(values.begin(),
                    {rows[i]->shape->column(rows[i]->shape->identity), rows[i]->shape->identity, std::to_string(key)});
            else
                key = int(NumberOf(values.front().cell));
        }
    }
    // Keys given ahead serve one batch only; used again, they would collide.
    given.clear();
}

// The text with the values of its variables; what stands in quotes names none.
template <class TValueOf> static QString WithValues(const QString& text, const TValueOf& valueOf)
{
    // The quoted text comes first in the pattern and is swallowed whole, so a name inside it is
    // never seen. With @K as 7, "a=@K and b='@K'" becomes "a=7 and b='@K'".
    static const QRegularExpression kVariable(R"('(?:[^']|'')*'|@\w+)");
    QString filled;
    qsizetype copied = 0;
    for (auto found = kVariable.globalMatch(text); found.hasNext();) {
        const auto match = found.next();
        if (match.captured().startsWith('\''))
            continue;
        filled += text.mid(copied, match.capturedStart() - copied) + QString::fromStdString(valueOf(match.captured()));
        copied = match.capturedEnd();
    }
    return filled + text.mid(copied);
}

// PostgreSQL has no variables: a drawn key stands as a number, any other value goes through a setting of the session.
void TKorBatchInsertUpdate::Collected::FillVariables()
{
    std::map<QString, std::string> variables;
    TNumberedRows before;
    // A variable without a drawn key is read from the session's setting on the server: @X from
    // k.x. If that is not set or empty, the expression gives null and raises no error.
    const auto valueOf = [&](const QString& variable) {
        const auto known = variables.find(variable.toLower());
        return known != variables.end()
            ? known->second
            : "nullif(current_setting('k." + variable.toLower().remove('@').toStdString() + "',true),'')::int";
    };
    // Walks the batch in its order, so a use of a variable sees the setting that comes last before
    // it, as it would on a server that has variables.
    for (Item& item : items) {
        if (item.row) {
            for (auto& value : item.row->values)
                if (value.isExpression)
                    value.cell = valueOf(QString::fromStdString(*value.cell));
            before.Note(*item.row);
            continue;
        }
        const auto setting = SettingOf(item.text);
        if (!setting) {
            item.text = WithValues(item.text, valueOf);
            continue;
        }
        // The key is known already, so the statement has no work left. Its text is emptied and
        // Send passes over it.
        if (const TRowStatement* row = before.Of(setting)) {
            variables[setting->variable] = *row->values.front().cell;
            item.text.clear();
            continue;
        }
        // A currval without a numbered row before it in this batch is left to the server.
        const QString value = setting->sequence.empty()
            ? WithValues(setting->expression, valueOf)
            : "currval('" + QString::fromStdString(setting->sequence) + "')";
        // The value now lives on the server. An older drawn key left here would be put in place of
        // it.
        variables.erase(setting->variable);
        // "set @X=5" becomes select set_config('k.x',(5)::text,false). The false lets the value
        // last beyond the transaction, for the whole session.
        item.text =
            QString("select set_config('k.%1',(%2)::text,false)").arg(QString(setting->variable).remove('@'), value);
    }
}

void TKorBatchInsertUpdate::Collected::Send(TKorvanBaseDbConnection& connection, bool merge) const
{
    TPostgresBatch batch(merge);
    // Where each question stands in batch.statements.
    std::vector<std::pair<size_t, const Item*>> questions;
    for (const Item& item : items) {
        if (item.row)
            batch.Add(*item.row, item.branch);
        else if (!item.text.isEmpty())
            batch.Add({item.text.toStdString(), item.values}, item.branch);
        // Relies on Add having put the question's text last in the statements at once, with no
        // rows held back behind it.
        if (item.answer)
            questions.emplace_back(batch.statements.size() - 1, &item);
    }
    // Returns to the session's own branch, which the last item may have left for another.
    batch.Branch(SessionBranch());
    batch.Flush();
    std::vector<db::Bound> statements;
    // The locks go ahead of everything that they are to protect.
    if (NeedsLocks(batch.statements, lockedFor))
        statements = locks;
    // The locks have answers too and shift the others: with 2 of them, the question at place 3
    // finds its answer at 5.
    const size_t first = statements.size();
    std::ranges::move(batch.statements, std::back_inserter(statements));
    // Answers are handed out only after the whole list has run, so an attempt that fails here has
    // called nobody.
    auto answers = connection.runMany(statements);
    for (const auto& [place, question] : questions)
        question->answer(std::move(answers[first + place]));
}

void TKorBatchInsertUpdate::ExecuteOnPostgres(TKorvanBaseDbConnection& connection)
{
    // The order matters: FillVariables takes its numbers from the keys that DrawKeys has put into
    // the rows.
    collected->DrawKeys(connection);
    collected->FillVariables();
    const std::vector<Item>& items = collected->items;
    // Starts with the branch of the first item.
    connection.set("k.sube", std::to_string(items.empty() ? SessionBranch() : items.front().branch));
    try {
        collected->Send(connection, true);
    } catch (const EKorDataBaseError&) {
        collected->Send(connection, false);  // nothing of it was kept: row by row the error names its statement
    }
}

// ---- Other databases: blocks with the declarations at their head. A variable lives as long as its block, so its value
// is carried over.

void TKorBatchInsertUpdate::ExecuteInBlocks(TKorvanBaseDbConnection& connection, int statementsPerBlock)
{
    const bool oracle = connection.kind() == dtOracle;
    // Takes the name out of a declaration: "declare @Sira int" gives @Sira.
    static const QRegularExpression kDeclared(
        R"(^(?:declare\s+)?(@?\w+)\s)", QRegularExpression::CaseInsensitiveOption);
    QStringList variables;
    for (const QString& declaration : collected->declarations)
        variables.append(kDeclared.match(declaration).captured(1));
    // The value of each variable at the end of the block before, in the order of variables; empty
    // as long as there is none.
    QStringList values(variables.size());

    std::vector<Item> questions;  // blocks have no answers
    std::vector<Item>& items = collected->items;
    for (const Item& item : items)
        if (item.answer)
            questions.push_back(item);
    std::erase_if(items, [](const Item& item) { return bool(item.answer); });
    for (size_t from = 0; from < items.size();) {
        // Adds whole groups while the block stays within the limit. A group that is larger than
        // the limit gets a block to itself. With a limit of 3, groups of 2, 1 and 2 statements
        // make blocks of 3 and 2.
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
        // An Oracle block has one DECLARE for the whole list, so the word is taken off every
        // declaration but the first, and each must end with a semicolon.
        for (QString declaration : collected->declarations) {
            if (oracle && !lines.isEmpty())
                declaration.remove(QRegularExpression("^declare\\s+", QRegularExpression::CaseInsensitiveOption));
            lines.append(oracle && !declaration.endsWith(';') ? declaration + ';' : declaration);
        }
        if (oracle)
            lines.append("BEGIN");
        // Gives the variables back what they held when the last block ended; one without a value
        // stays as declared.
        for (int i = 0; i < variables.size(); i++)
            if (!values[i].isEmpty())
                lines.append(
                    oracle ? variables[i] + ":=" + values[i] + ';' : "SET " + variables[i] + '=' + values[i] + ';');
        for (size_t i = from; i < to; i++)
            lines.append(
                (items[i].row ? QString::fromStdString(items[i].row->Text(connection.kind())) : items[i].text) + ';');
        // After the last block nobody needs the values any more.
        const bool carried = to < items.size() && !variables.isEmpty();
        if (carried)
            lines.append(oracle ? "DBMS_APPLICATION_INFO.SET_CLIENT_INFO(" + variables.join("||';'||") + ");"
                                : "SELECT " + variables.join(','));
        if (oracle)
            lines.append("END;");
        auto answer = connection.run(lines.join('\n').toStdString());
        // The Oracle block returns no rows, so it leaves the values in the session's client info,
        // joined by semicolons, and a second statement fetches them.
        if (carried && oracle)
            answer = connection.run("SELECT SYS_CONTEXT('USERENV','CLIENT_INFO') FROM DUAL");
        for (int i = 0; carried && answer->rows() && i < variables.size(); i++) {
            const auto text = answer->text(0, oracle ? 0 : size_t(i));
            const QString value = text ? QString::fromUtf8(text->data(), qsizetype(text->size())) : QString();
            // On Oracle the one text is cut at its semicolons: "7;;9" gives 7, nothing and 9.
            // Elsewhere each variable has a column of its own.
            values[i] = oracle ? value.section(';', i, i) : value;
        }
        from = to;
    }
    // Asked in the order in which they were added, when the blocks have run, so they also see rows
    // that were collected after them.
    for (const Item& question : questions)
        question.answer(connection.run(question.text.toStdString(), question.values));
}
