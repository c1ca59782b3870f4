/*
 * Decides whether a text may be used as a column expression, sub-selects included.
 * IsColumnExpression reads it word by word from left to right and refuses at the first word that
 * does not fit; brackets and the place after FROM decide what a word may be there. Names of tables
 * must pass MayRead, other names IsSecret. TRowsWithSecrets collects names along the way and is
 * asked only at the end, because a select names its columns before its tables.
 */
#include "module/core/sql/column_expression.h"
#include "platform/database/schema.h"
#include <QRegularExpression>
#include <QSet>

static bool MayRead(const QString& name)
{
    const db::Table* table = db::CatalogueOf(name.toStdString());
    if (!table)
        return false;
    // Tables with a schema are refused, except these two of exchange rates. Where a table has a
    // view, only the name of the view passes, not that of the table itself.
    const bool rates = table->name == "doviz" || table->name == "kur";
    return !table->secret && (table->schema.empty() || rates)
        && (table->view.empty() || name.compare(QLatin1StringView(table->view), Qt::CaseInsensitive) == 0);
}

static bool IsSecret(const QString& column)
{
    // Built at the first call, in capitals, so the column must come in capitals too. A name that
    // is secret in one table is refused for all of them.
    static const QSet<QString> names = [] {
        QSet<QString> secrets;
        for (const db::Table& table : db::Tables())
            for (const std::string& name : table.secrets)
                secrets += QString::fromStdString(name).toUpper();
        return secrets;
    }();
    return names.contains(column);
}

// A row that is named whole ("K", "K.*", "*", or "K.ROW_TO_JSON", which is a call) shows its secrets with the rest.
namespace {
class TRowsWithSecrets {
public:
    // Each word but the names of tables, which BeginTable gets.
    void Add(const QString& word, const QString& before)
    {
        static const QSet<QString> clauses{
            "WHERE", "GROUP", "HAVING", "ORDER", "UNION", "JOIN", "INNER", "LEFT", "RIGHT", "FULL", "CROSS", "ON"};
        // A star right before FROM or a comma means all columns. In "2 * 3" or COUNT(*) another
        // word follows, and it does not count.
        star |= before == "*" && (word == "FROM" || word == ",");
        if (renamed && word == "(")  // its columns get other names
            star = true;
        renamed = false;
        if (begun && word == "AS")
            return;
        // The exchange ends the wait: only the word after the table, or after its AS, can be its
        // other name.
        const db::Table* table = std::exchange(begun, nullptr);
        if (table && (word[0].isLetter() || word[0] == '_') && !clauses.contains(word)) {
            tables[word] = table;
            renamed = true;
        } else {
            words += word;
        }
    }
    void BeginTable(const QString& name)
    {
        // Not checked for null, so MayRead must have accepted the name before.
        const db::Table* table = db::CatalogueOf(name.toStdString());
        begun = table->secrets.empty() ? nullptr : table;
        if (begun)
            tables[name] = begun;
    }
    bool ShownWhole() const
    {
        // With K as a table that has secrets, "K.X" passes only if X is one of its columns. "K"
        // alone counts as the whole row, even where a column of that name was meant.
        return !tables.isEmpty() && (star || std::ranges::any_of(words, [this](const QString& word) {
            const auto table = tables.find(word.section('.', 0, 0));
            return table != tables.end()
                && !(word.contains('.') && (*table)->column(word.section('.', 1).toStdString()));
        }));
    }

private:
    QHash<QString, const db::Table*> tables;  // by each name that they have here
    QStringList words;
    const db::Table* begun = nullptr;  // its other name may follow
    bool renamed = false, star = false;
};
}

bool IsColumnExpression(const QString& text)
{
    static const QSet<QString> calls{"SUM", "COUNT", "MIN", "MAX", "AVG", "COALESCE", "ISNULL", "NVL", "NULLIF",
        "ROUND", "ABS", "FLOOR", "UPPER", "LOWER", "SUBSTRING", "SUBSTR", "LEFT", "RIGHT", "LEN", "LENGTH", "TRIM",
        "LTRIM", "RTRIM", "REPLACE", "CAST", "YEAR", "MONTH", "DAY", "GREATEST", "LEAST", "IN", "EXISTS", "AND", "OR",
        "NOT", "ON", "WHERE", "HAVING", "SELECT", "DISTINCT", "CASE", "WHEN", "THEN", "ELSE", "BY", "BETWEEN", "LIKE",
        "FROM", "JOIN", "AS", "NUMERIC", "VARCHAR"};
    static const QSet<QString> refused{"INTO", "INSERT", "UPDATE", "DELETE", "MERGE", "TABLE", "WITH", "FOR", "EXEC",
        "EXECUTE", "CALL", "DO", "SET", "COPY", "GRANT", "TRUNCATE", "DROP", "ALTER", "CREATE", "LATERAL"};
    // \G ties each word to the end of the one before. At a character that fits nothing, such as ;
    // or a double quote, the loop ends early and the rest is refused by the last line.
    static const QRegularExpression word(
        R"(\G\s*('(?:[^'\\]|'')*'|\d+(?:\.\d+)?|[A-Za-z_]\w*(?:\.(?:[A-Za-z_]\w*|\*))?|<=|>=|<>|\|\||[-+*/%=<>,()]))");
    // In "FROM A, B JOIN C ON X IN (1, 2)" the first comma brings another table; the second does
    // not, because its bracket has an entry of its own that is false.
    std::vector<bool> from(1);  // for each open bracket: between FROM and what follows it
    QString before;
    bool table = false;   // the next word names one
    bool select = false;  // it begins a sub-select in the place of a table
    TRowsWithSecrets rows;
    qsizetype at = 0;
    for (auto words = word.globalMatch(text); words.hasNext();) {
        const auto match = words.next();
        const QString now = match.captured(1).toUpper();
        const bool name = now[0].isLetter() || now[0] == '_', joined = match.capturedStart(1) == at;
        // A letter against a quote (E'..', U&'..') changes how the text is read; "--" and "/*" begin comments.
        if (joined && !before.isEmpty()
            && ((now[0] == '\'' && (before[0].isLetterOrNumber() || before[0] == '\'')) || (name && before[0].isDigit())
                || (before == "-" && now == "-") || (before == "/" && now == "*")))
            return false;
        if (!table)
            rows.Add(now, before);
        if (select && now != "SELECT" && now != "(")
            return false;
        // Stays on through further brackets, so that "FROM ((SELECT" is read as a sub-select too.
        select = now == "(" && (table || select);
        if (now == "(") {
            if (!before.isEmpty() && (before[0].isLetter() || before[0] == '_') && !calls.contains(before))
                return false;
            table = false;
            from.push_back(false);
        } else if (now == ")") {
            if (from.size() == 1 || table)
                return false;
            from.pop_back();
        } else if (table) {
            if (!name || now.contains('.') || !MayRead(now))
                return false;
            rows.BeginTable(now);
            // The part after the dot is what counts, so an alias before a secret column does not
            // hide it. Quoted texts keep their quotes and match none of these words.
            table = false;
        } else if (const QString last = name ? now.section('.', -1) : QString();
                   refused.contains(now) || last == "NEXTVAL" || last == "CURRVAL" || IsSecret(last))
            return false;
        else if (now == "FROM" || now == "JOIN")
            from.back() = table = true;
        else if (now == "," && from.back())
            table = true;
        else if (now == "WHERE" || now == "GROUP" || now == "ORDER" || now == "UNION" || now == "HAVING")
            from.back() = false;
        before = now;
        at = match.capturedEnd(1);
    }
    // Refuses open brackets, a FROM without its table, an empty text and anything left unread.
    return from.size() == 1 && !table && !rows.ShownWhole() && !before.isEmpty() && text.mid(at).trimmed().isEmpty();
}
