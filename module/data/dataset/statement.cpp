/*
 * Reads SQL just far enough to classify a statement, cut a clause out of it, or put hints and
 * values into it, without a full parser. The scanner Words hands out one word after the other with
 * its bracket depth, and the functions on statements are loops over it; FillPlaceholders uses only
 * its LiteralEnd and keeps an index of its own. Positions are offsets into the text as given, so a
 * changed statement is put together from the untouched stretches between them.
 */
#include "module/data/dataset/statement.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "platform/database/errors.h"

// ---- Words

// Walks through a statement from word to word; quotes and comments are stepped over.
namespace {
// depth of brackets; a sign is a word of its own
struct Word {
    // The text is a view into the scanned statement and must not outlive that string.
    qsizetype start = 0;
    QStringView text;
    int depth = 0;
};

// The dot counts, so that "dbo.T" comes out as one word; Next does not let a word begin with it.
bool IsOfWord(QChar c) { return c.isLetterOrNumber() || QStringView(u"_@#$.").contains(c); }

class Words {
public:
    explicit Words(QStringView statement) : sql(statement) {}
    // Gives the next word, or false at the end. A literal or quoted name comes out whole with its
    // quotes, so it never equals a keyword. Both brackets of a pair carry the depth outside them:
    // the words of "f(a)" have the depths 0, 0, 1, 0.
    bool Next(Word& word)
    {
        while (at < sql.size()) {
            const QChar c = sql[at];
            if (c.isSpace()) {
                at++;
            } else if (const qsizetype end = LiteralEnd(at); end > at) {
                word = {at, sql.mid(at, end - at), depth};
                at = end;
                if (c == '-' || c == '/')
                    continue;  // a comment is no word
                return true;
            } else if (c != '.' && IsOfWord(c)) {
                const qsizetype start = at;
                while (at < sql.size() && IsOfWord(sql[at]))
                    at++;
                word = {start, sql.mid(start, at - start), depth};
                return true;
            } else {
                depth -= c == ')';
                word = {at, sql.mid(at, 1), depth};
                depth += c == '(';
                at++;
                return true;
            }
        }
        return false;
    }
    // Must be asked at a place outside any literal, since a closing quote looks just like an
    // opening one. Callers therefore jump to the returned end before they ask again.
    qsizetype LiteralEnd(qsizetype from) const  // of the quoted text, name or comment that begins here, else from
    {
        const auto behind = [&](QStringView mark, qsizetype start) {
            // A literal that is never closed reaches to the end of the statement, so the walk ends
            // there too.
            const qsizetype found = sql.indexOf(mark, start);
            return found < 0 ? sql.size() : found + mark.size();
        };
        const QChar c = sql[from], next = from + 1 < sql.size() ? sql[from + 1] : QChar();
        // The E must stand alone. In LIKE'a\' it ends a longer word, so the backslash is an
        // ordinary character there and the quote after it closes the text.
        if (c == '\'' && from && sql[from - 1].toUpper() == 'E' && (from == 1 || !IsOfWord(sql[from - 2]))) {
            qsizetype end = from + 1;  // E'...' in which a backslash takes the next character along
            while (end < sql.size() && sql[end] != '\'')
                end += sql[end] == '\\' ? 2 : 1;
            // An unclosed text, or a backslash as its last character, leads beyond the end; the
            // result is held to the size.
            return std::min(end + 1, sql.size());
        }
        if (c == '\'' || c == '"')
            return behind(sql.mid(from, 1), from + 1);  // a doubled quote begins the next literal at once
        // A digit after the $ makes it a placeholder such as $1. "$$" has an empty name, passes
        // the test below and is a mark as well.
        if (c == '$' && !next.isDigit())                // $name$ ... $name$
            if (const qsizetype mark = sql.indexOf('$', from + 1) + 1; mark > 0) {
                const QStringView name = sql.mid(from + 1, mark - from - 2);
                if (std::ranges::all_of(name, [](QChar c) { return c.isLetterOrNumber() || c == '_'; }))
                    return behind(sql.mid(from, mark - from), mark);
            }
        if (c == '-' && next == '-')
            return behind(u"\n", from);
        if (c == '/' && next == '*') {
            qsizetype end = from + 2;
            for (int open = 1; open && end < sql.size(); end++)  // one may hold others
                if (const QStringView mark = sql.mid(end, 2); mark == u"*/" || mark == u"/*") {
                    open += mark == u"/*" ? 1 : -1;
                    end++;
                }
            return std::min(end, sql.size());
        }
        return from;
    }
private:
    QStringView sql;
    qsizetype at = 0;
    int depth = 0;
};

bool Is(const Word& word, const char* keyword)
{
    return word.text.compare(QLatin1StringView(keyword), Qt::CaseInsensitive) == 0;
}
bool IsAny(const Word& word, std::initializer_list<const char*> keywords)
{
    return std::any_of(keywords.begin(), keywords.end(), [&](const char* keyword) { return Is(word, keyword); });
}
}

// The first word that is no opening bracket decides, so "(select 1)" counts, and a text of
// comments alone does not. WITH counts even where it leads to an INSERT; IsOneReading looks
// further.
bool IsSelect(const QString& sql)
{
    Word word;
    Words words(sql);
    while (words.Next(word))
        if (word.text != u"(")
            return IsAny(word, {"select", "with", "values", "table", "show", "explain"});
    return false;
}

// The forbidden words are looked for at every depth, because a WITH can hold a writing statement
// in its brackets; "update" also catches FOR UPDATE. An unquoted column of such a name gives false
// too, and TXKorSet then reads the rows without a cursor.
bool IsOneReading(const QString& sql)
{
    if (!IsSelect(sql))
        return false;
    bool ended = false;
    Word word;
    for (Words words(sql); words.Next(word);) {
        // "select 1;" passes, but a further word after the semicolon makes it more than one
        // statement.
        if (ended || IsAny(word, {"into", "insert", "update", "delete", "merge", "show", "explain", "rowcount"}))
            return false;
        ended = word.text == u";";
    }
    return true;
}

// Sub-selects in the WHERE do no harm, as their words lie deeper than 0. "select a from T where x
// in (select y from U)" gives true; "select count(*) from T", "select a from T, U" and "select a
// from f(1)" give false.
bool ReadsOneTable(const QString& sql)
{
    Word word;
    Words words(sql);
    if (!words.Next(word) || !Is(word, "select"))
        return false;
    int tables = 0;
    bool inFrom = false;
    while (words.Next(word)) {
        if (word.depth == 0
            && IsAny(word,
                {"top", "distinct", "join", "group", "having", "order", "union", "except", "intersect", "into", "limit",
                    "offset", "fetch", "for", "rownum", "apply", ";"}))
            return false;
        if (word.text == u"(" && !inFrom && word.depth == 0 && !tables)
            return false;  // a function or sub-select among the columns may count or group
        if (word.depth == 0 && Is(word, "from")) {
            inFrom = true;
            tables++;
        } else if (word.depth == 0 && Is(word, "where"))
            inFrom = false;
        else if (inFrom && (word.text == u"," || word.text == u"("))
            return false;
    }
    // A SELECT without FROM leaves the count at 0 and is refused as well.
    return tables == 1;
}

// The position is that of the keyword, the text what follows it: clOrder in "select a from T order
// by b" gives 16 and "b". Without the clause the text stays empty.
TClauseText QueryParse(const QString& sql, TClause clause)
{
    // Indexed by TClause, which begins at 1; the order here must follow the enum.
    static const char* const kKeywords[] = {"", "select", "from", "where", "group", "having", "order"};
    TClauseText found;
    qsizetype start = -1, end = sql.size();
    Word word;
    for (Words words(sql); words.Next(word);) {
        if (word.depth != 0)
            continue;
        if (start < 0 && Is(word, kKeywords[clause])) {
            found.position = int(word.start);
            // From here on any of the six clause words ends the text. Others, such as LIMIT, do
            // not and remain part of it.
            start = word.start + word.text.size();
        } else if (start >= 0 && IsAny(word, {"select", "from", "where", "group", "having", "order"})) {
            end = word.start;
            break;
        }
    }
    if (start < 0)
        return found;
    found.text = sql.mid(start, end - start).trimmed();
    if (const qsizetype hint = found.text.indexOf(" WITH (NOLOCK)", 0, Qt::CaseInsensitive); hint >= 0)
        found.text.truncate(hint);
    // GROUP and ORDER are found as single words, so their BY still stands at the front of the
    // text.
    if ((clause == clGroup || clause == clOrder) && found.text.left(2).compare("by", Qt::CaseInsensitive) == 0)
        found.text = found.text.mid(2).trimmed();
    return found;
}

// ---- Hints and frames

QString WithNoLockText() { return WithNoLockText(SessionDatabase()); }
QString WithNoLockText(TDataBaseType kind) { return kind == dtMsSQL ? " WITH (NOLOCK) " : " "; }

// The hint is written late, when a word comes that can no longer belong to the table. Until then
// tableEnd is where the table or its alias ends, -1 if none is waiting. "from T a where x=1" waits
// after T, moves on to a, and becomes "from T a WITH (NOLOCK) where x=1" at the WHERE.
QString SQLWithNoLock(const QString& sql, TDataBaseType kind)
{
    if (kind != dtMsSQL || !IsSelect(sql))
        return sql;
    // A table stands after FROM, JOIN and the commas of a FROM; its alias, with or without AS, belongs to it.
    QString result;
    qsizetype copied = 0, tableEnd = -1;
    // Tells the comma between two tables from one in a list such as "in (1, 2)", and lets an outer
    // FROM go on after a sub-select in it has closed.
    std::vector<bool> inFrom(1, false);  // for each open bracket
    bool expected = false, aliasDone = false;
    const auto place = [&] {
        if (tableEnd >= 0) {
            result += QStringView(sql).mid(copied, tableEnd - copied);
            result += " WITH (NOLOCK)";
            copied = tableEnd;
        }
        tableEnd = -1;
    };
    Word word;
    for (Words words(sql); words.Next(word);) {
        // A closing bracket shrinks the flags back to those of the level outside. The max covers a
        // text with more closing than opening brackets, whose depth falls below 0.
        inFrom.resize(size_t(std::max(word.depth, 0)) + 1, false);
        const bool ends = IsAny(word, {"where", "group", "having", "order", "union", "except", "intersect", "option"});
        if (Is(word, "with") && tableEnd >= 0) {
            tableEnd = -1;  // it has a hint already
        } else if (Is(word, "from") || Is(word, "join") || (word.text == u"," && inFrom.back())) {
            place();
            expected = inFrom.back() = true;
        } else if (ends) {
            place();
            expected = inFrom.back() = false;
        } else if (word.text == u"(") {
            // A bracket right after the name makes it a call, which takes no hint. Once the alias
            // has been read, the table is complete and gets its hint.
            if (tableEnd >= 0 && !aliasDone)
                tableEnd = -1;  // a function that gives rows
            else
                place();
            expected = false;
            // Comes after the resize above, which would otherwise drop the new level; a sub-select
            // in it starts with no FROM of its own.
            inFrom.push_back(false);
        } else if (word.text == u")" || IsAny(word, {"on", "inner", "left", "right", "full", "cross", "outer"})) {
            // Without these words in the list, the INNER of "T inner join U" would be taken for
            // the alias of T.
            place();
            expected = false;
        } else if (expected) {
            tableEnd = word.start + word.text.size();
            // AS alone does not move the end; the word after it does.
            expected = aliasDone = false;
        } else if (tableEnd >= 0 && !Is(word, "as") && !aliasDone) {
            tableEnd = word.start + word.text.size();
            aliasDone = true;
        }
    }
    // A table at the very end has no word behind it that would place its hint.
    place();
    return result + sql.mid(copied);
}

// The setting outlives the statement on its connection, so the last line puts it back to waiting
// without a limit.
QString ApplyLockTimeoutWrapper(bool frame, TDataBaseType kind, const QString& sql)
{
    return frame && kind == dtMsSQL
        ? "SET LOCK_TIMEOUT 1000000;\n" + sql.trimmed() + "\nSET LOCK_TIMEOUT -1;"
        : sql.trimmed();
}

QString GetDeskhubSqlMarker()
{
    const TBasisClass* session = CurrentSession();
    return session && session->State().DeskhubVarmi ? "\r\n/* KORVAN_DESKHUB_SYSTEM */\r\n" : "";
}

// ---- Placeholders

QString FillPlaceholders(const QString& sql, const QStringList& parameters)
{
    // Parameters count from 0: with "A" and "5", "x=$0 and n=#1" gets A in quotes and then a bare
    // 5. The values go into the result only and are not scanned again, so a "$1" within a value
    // stays text.
    QString result;
    qsizetype copied = 0;
    const Words words(sql);
    for (qsizetype i = 0; i + 1 < sql.size(); i++) {
        // Marks within quotes and comments are left alone. The loop adds one itself, hence end -
        // 1.
        if (const qsizetype end = words.LiteralEnd(i); end > i) {
            i = end - 1;
            continue;
        }
        const QChar mark = sql[i];
        // A mark behind a letter, digit, _, # or $ belongs to a name: T$1 stays as it is.
        if ((mark != '$' && mark != '#') || !sql[i + 1].isDigit()
            || (i > 0 && (sql[i - 1].isLetterOrNumber() || QStringView(u"_#$").contains(sql[i - 1]))))
            continue;
        // Takes all digits, so that $12 is not read as $1 and a 2.
        qsizetype end = i + 1;
        while (end < sql.size() && sql[end].isDigit())
            end++;
        const QString name = sql.mid(i, end - i);
        const int n = QStringView(name).mid(1).toInt();
        // An empty string is a value and passes; a null string counts as missing.
        if (n >= parameters.size() || parameters[n].isNull())
            throw EKorDataBaseError(("Parametre verilmedi: " + name).toStdString(), sql.toStdString(), "");
        const QString& value = parameters[n];
        if (mark == '#') {
            bool number = false;
            QLocale::c().toDouble(value, &number);
            if (!number || value.contains('n', Qt::CaseInsensitive))  // "nan" and "inf" are words for the database
                throw EKorDataBaseError(("Parametre sayı değil: " + name).toStdString(), sql.toStdString(), "");
        }
        result += QStringView(sql).mid(copied, i - copied);
        result += mark == '$' ? QuotedSQLStr(value) : value;
        copied = end;
        i = end - 1;
    }
    // copied is still 0 if nothing was filled in, and the statement goes back unchanged.
    return copied ? result + sql.mid(copied) : sql;
}
