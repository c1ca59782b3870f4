#include "platform/database/sql_text.h"
#include <array>
#include <optional>
#include <unordered_set>

// ---- Words and what stands between them. Literals, quoted names and comments are one token each and stay as they are.

namespace {
struct Token {
    enum Kind : uint8_t { Blank, Word, Number, Literal, Symbol };  // Blank: white space and comments
    Kind kind;
    std::string_view text;
};

bool IsLetter(unsigned char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c >= 128; }
bool IsDigit(unsigned char c) { return c >= '0' && c <= '9'; }

size_t EndOfQuoted(std::string_view sql, size_t at)
{
    const size_t end = sql.find(sql[at], at + 1);
    return end == sql.npos ? sql.size() : end + 1;
}

Token Next(std::string_view sql, size_t at)
{
    const auto upTo = [&](Token::Kind kind, size_t end) {
        return Token{kind, sql.substr(at, std::min(end, sql.size()) - at)};
    };
    const unsigned char c = sql[at], next = at + 1 < sql.size() ? sql[at + 1] : 0;
    size_t end = at + 1;
    if (c == '\'' || c == '"')
        return upTo(Token::Literal, EndOfQuoted(sql, at));
    if (c == '-' && next == '-')
        return upTo(Token::Blank, sql.find('\n', at));
    if (c == '/' && next == '*')
        return upTo(Token::Blank, std::min(sql.find("*/", at + 2), sql.size() - 2) + 2);
    if (c <= ' ') {
        while (end < sql.size() && static_cast<unsigned char>(sql[end]) <= ' ')
            end++;
        return upTo(Token::Blank, end);
    }
    if (c == '$' && (next == '$' || IsLetter(next)))  // $name$ ... $name$
        if (const size_t close = sql.find('$', at + 1); close != sql.npos) {
            const std::string_view mark = sql.substr(at, close + 1 - at);
            if (const size_t finish = sql.find(mark, close + 1); finish != sql.npos)
                return upTo(Token::Literal, finish + mark.size());
        }
    if (IsDigit(c) || (c == '$' && IsDigit(next))) {
        while (end < sql.size() && (IsDigit(sql[end]) || (sql[end] == '.' && c != '$')))
            end++;
        return upTo(Token::Number, end);
    }
    if (IsLetter(c) || (c == '#' && (IsLetter(next) || next == '#'))) {  // #T, ##T: temporary tables
        while (end < sql.size() && (IsLetter(sql[end]) || IsDigit(sql[end]) || sql[end] == '$' || sql[end] == '#'))
            end++;
        return upTo(Token::Word, end);
    }
    return upTo(Token::Symbol, end);
}

std::string Upper(std::string_view text)
{
    std::string upper(text);
    for (char& c : upper)
        if (c >= 'a' && c <= 'z')
            c -= 'a' - 'A';
    return upper;
}

// Most texts hold none of these words and go to the server untouched.
bool IsForeign(std::string_view word)
{
    static const std::unordered_set<std::string> foreign = {"BEGIN", "TOP", "ROWNUM", "ROWCOUNT", "SYSDATE", "CURRVAL",
        "NEXTVAL", "CONVERT", "NVARCHAR", "VARCHAR2", "NUMBER", "MAX", "DBO", "KORVAN", "TEMPDB", "EXEC", "EXECUTE",
        "NOLOCK", "UPDLOCK", "ROWLOCK", "HOLDLOCK", "READPAST", "PUBLIC", "DATEPART", "DATEDIFF", "DATEADD",
        "OBJECT_ID"};
    static const auto sizes = [] {  // by the first letter: nearly all words are known by it
        std::array<uint16_t, 32> known{};
        for (const std::string& each : foreign)
            known[each[0] & 31] |= uint16_t(1 << each.size());
        return known;
    }();
    return word[0] == '#'
        || (word.size() <= 9 && (sizes[word[0] & 31] >> word.size() & 1) != 0 && foreign.contains(Upper(word)));
}

}

static std::string Rewritten(std::string_view sql, int level);

// ---- The translation, one statement after the other

namespace {
class Rewriter {
public:
    Rewriter(std::vector<Token> given, int level) : level(level), tokens(std::move(given))
    {
        output.reserve(tokens.size() * 6);
    }
    std::string Run()
    {
        TakeOffFrame();
        while (at < end)
            Step();
        CloseSelect();
        return std::move(output);
    }

private:
    const int level;  // of conversions in each other
    // Reading ahead: positions of tokens that are no blanks.
    size_t After(size_t i) const
    {
        do
            i++;
        while (i < end && tokens[i].kind == Token::Blank);
        return i;
    }
    bool Is(size_t i, std::string_view text) const
    {
        return i < end && tokens[i].kind != Token::Literal && Upper(tokens[i].text) == text;
    }
    bool IsHint(size_t i) const
    {
        return Is(i, "NOLOCK") || Is(i, "UPDLOCK") || Is(i, "ROWLOCK") || Is(i, "HOLDLOCK") || Is(i, "READPAST");
    }
    void Emit(std::string_view text) { output += text; }
    void SkipTo(size_t i) { at = i; }

    void TakeOffFrame()
    {
        while (at < end && tokens[at].kind == Token::Blank)
            at++;
        size_t last = end;
        const auto before = [&] {
            do
                last--;
            while (last > at && (tokens[last].kind == Token::Blank || tokens[last].text == ";"));
        };
        if (Is(at, "BEGIN") && (before(), last > at && Is(last, "END"))) {
            end = last;
            at = After(at);
            if (Is(at, ";"))
                at++;
        }
    }

    void Step()
    {
        const Token& token = tokens[at];
        if (token.kind == Token::Symbol) {
            if (token.text == "(") {
                if (IsHint(After(at)))
                    return SkipHint(at);
                limits.emplace_back();
            } else if (token.text == ")") {
                CloseSelect();
                if (limits.size() > 1)
                    limits.pop_back();
            } else if (token.text == ";")
                CloseSelect();
        }
        if ((token.kind == Token::Word && Translated()) || (token.text[0] == '"' && QualifiedName(After(at))))
            return;
        Emit(token.text);
        at++;
    }

    void CloseSelect()
    {
        if (std::string limit = std::exchange(limits.back(), {}); !limit.empty()) {
            output.insert(output.find_last_not_of(" \r\n\t") + 1, "\nLIMIT " + limit);  // the text may end in a comment
        }
    }

    void SkipHint(size_t open)
    {
        while (open < end && tokens[open].text != ")")
            open++;
        SkipTo(open + 1);
    }

    // True when the word at hand has been dealt with.
    bool Translated()
    {
        const size_t next = After(at);
        const std::string word = Upper(tokens[at].text);
        if (word == "SYSDATE")
            return Put("LOCALTIMESTAMP", at + 1);
        if (word == "NVARCHAR" || word == "VARCHAR2")
            return Put("VARCHAR", at + 1);
        if (word == "NUMBER" && Is(next, "("))
            return Put("NUMERIC", at + 1);
        if (word == "VARCHAR" && Is(next, "(") && Is(After(next), "MAX"))
            return Put("TEXT", After(After(next)) + 1);
        if (word == "WITH" && Is(next, "(") && IsHint(After(next)))
            return SkipHint(next), true;
        if (word == "EXEC" || word == "EXECUTE")
            return Call(next);
        if (word == "CONVERT" && Is(next, "("))
            return Conversion(next);
        if ((word == "DATEPART" || word == "DATEDIFF" || word == "DATEADD") && Is(next, "(")
            && tokens[After(next)].kind == Token::Word) {
            const size_t part = After(next);
            limits.emplace_back();
            return Put(word + "('" + std::string(tokens[part].text) + '\'', part + 1);
        }
        if (word == "IF" && Is(next, "OBJECT_ID"))
            return IfObject(next);
        if (word == "INSERT" && Is(next, "INTO"))
            return Put("INSERT INTO", next + 1);
        if (word == "INTO" && next < end && tokens[next].text[0] == '#')
            return Put("INTO TEMP " + TableName(next), next + 1);
        if (word == "CREATE" && Is(next, "TABLE") && After(next) < end && tokens[After(next)].text[0] == '#')
            return Put("CREATE TEMP TABLE " + TableName(After(next)), After(next) + 1);
        if (word[0] == '#')
            return Put(TableName(at), at + 1);
        return RowLimit(word, next) || QualifiedName(next);
    }
    bool Put(std::string_view text, size_t from)
    {
        Emit(text);
        SkipTo(from);
        return true;
    }

    std::string TableName(size_t i) const
    {
        return std::string(tokens[i].text.substr(tokens[i].text.find_first_not_of('#')));
    }

    // TOP n, ROWNUM < n and SET ROWCOUNT n become a LIMIT at the end of their select.
    bool RowLimit(const std::string& word, size_t next)
    {
        if (word == "TOP" && next < end && (tokens[next].kind == Token::Number || tokens[next].text == "(")) {
            const bool bracket = tokens[next].text == "(";
            const size_t number = bracket ? After(next) : next;
            limits.back() = tokens[number].text;
            return SkipTo((bracket ? After(number) : number) + 1), true;
        }
        if (word == "SET" && Is(next, "ROWCOUNT")) {
            const size_t number = After(next);
            if (number < end && tokens[number].text != "0")
                limits.back() = tokens[number].text;
            else
                CloseSelect();
            return SkipTo(number + 1), true;
        }
        if ((word != "AND" && word != "WHERE") || !Is(next, "ROWNUM"))
            return false;
        size_t sign = After(next), number = After(sign);
        const bool orEqual = number < end && tokens[sign].text == "<" && tokens[number].text == "=";
        if (orEqual)
            number = After(number);
        if (number >= end || tokens[number].kind != Token::Number)
            return false;
        const int count = std::atoi(std::string(tokens[number].text).c_str());
        limits.back() = std::to_string(tokens[sign].text == "<" && !orEqual ? count - 1 : count);
        if (word == "WHERE" && Is(After(number), "AND"))
            return Put("WHERE", After(number) + 1);
        return SkipTo(number + 1), true;
    }

    // DB..T, dbo.F, "DB".public.T, KORVAN.public.T, tempdb..#T, SEQ.CURRVAL
    bool QualifiedName(size_t next)
    {
        if (!Is(next, "."))
            return false;
        const size_t second = After(next), third = After(second);
        if (Is(second, "CURRVAL") || Is(second, "NEXTVAL"))
            return Put(
                (Is(second, "CURRVAL") ? "currval('" : "nextval('") + std::string(tokens[at].text) + "')", second + 1);
        if (Is(at, "DBO"))
            return SkipTo(second), true;
        if (Is(second, ".") || (Is(second, "PUBLIC") && Is(third, "."))) {
            const size_t name = After(Is(second, ".") ? second : third);
            if (const std::string_view owner = tokens[at].text; owner[0] == '"')
                Emit(std::string(owner.substr(1, owner.size() - 2)) + '.');
            else if (!Is(at, "TEMPDB"))
                Emit(std::string(owner) + '.');
            return SkipTo(name), true;
        }
        return false;
    }

    bool Call(size_t name)
    {
        if (name >= end || tokens[name].kind != Token::Word || ++calls > 1)  // a call is no value
            return false;
        if (Is(name, "DBO") && Is(After(name), "."))
            name = After(After(name));
        Emit("CALL " + std::string(tokens[name].text) + '(');
        for (at = After(name); at < end && tokens[at].text != ";";)
            Step();
        output.erase(output.find_last_not_of(" \r\n\t") + 1);
        Emit(")");
        calls = 0;
        return true;
    }

    // CONVERT(type, value, style)
    bool Conversion(size_t open)
    {
        if (unclosed)  // so is whatever it holds
            return false;
        std::array<std::string, 3> parts;
        size_t part = 0, depth = 0, i = open + 1;
        for (; i < end && (tokens[i].text != ")" || depth > 0); i++) {
            if (tokens[i].text == "," && depth == 0 && part < 2) {
                part++;
                continue;
            }
            depth += tokens[i].text == "(" ? 1 : tokens[i].text == ")" ? -1 : 0;
            parts[part] += tokens[i].text;
        }
        unclosed = i >= end;
        if (unclosed || part == 0)
            return false;
        static const std::unordered_map<int, const char*> styles = {{101, "MM/DD/YYYY"}, {102, "YYYY.MM.DD"},
            {103, "DD/MM/YYYY"}, {104, "DD.MM.YYYY"}, {105, "DD-MM-YYYY"}, {108, "HH24:MI:SS"}, {111, "YYYY/MM/DD"},
            {112, "YYYYMMDD"}, {120, "YYYY-MM-DD HH24:MI:SS"}};
        const std::string value = Rewritten(parts[1], level + 1);
        const auto style = styles.find(std::atoi(parts[2].c_str()));
        return Put(style == styles.end() ? "CAST((" + value + ") AS " + Rewritten(parts[0], level + 1) + ')'
                                         : "to_char(" + value + ",'" + style->second + "')",
            i + 1);
    }

    // IF OBJECT_ID('t') IS [NOT] NULL, followed by the making or dropping of the table
    bool IfObject(size_t function)
    {
        size_t i = function;
        while (i < end && tokens[i].text != ")")
            i++;
        i = After(i);  // IS
        i = After(i);
        i = After(Is(i, "NOT") ? After(i) : i);
        const size_t table = After(i), name = After(table);
        if (!Is(table, "TABLE") || name >= end)
            return false;
        const bool temporary = tokens[name].text[0] == '#';
        if (Is(i, "DROP"))
            Emit("DROP TABLE IF EXISTS ");
        else if (Is(i, "CREATE"))
            Emit(temporary ? "CREATE TEMP TABLE IF NOT EXISTS " : "CREATE TABLE IF NOT EXISTS ");
        else
            return false;
        SkipTo(name);
        return true;
    }

    const std::vector<Token> tokens;
    size_t at = 0, end = tokens.size();
    int calls = 0;          // that are open
    bool unclosed = false;  // a conversion before this one
    std::string output;
    std::vector<std::string> limits = {""};  // one for each open bracket
};
}

static std::string Rewritten(std::string_view sql, int level)
{
    constexpr int kDeepest = 10;  // the text may come from a user
    bool foreign = false;
    for (size_t at = 0; at < sql.size() && !foreign && level < kDeepest;) {
        const Token token = Next(sql, at);
        foreign = token.kind == Token::Word && IsForeign(token.text);
        at += token.text.size();
    }
    if (!foreign)
        return std::string(sql);
    std::vector<Token> tokens;
    for (size_t at = 0; at < sql.size(); at += tokens.back().text.size())
        tokens.push_back(Next(sql, at));
    return Rewriter(std::move(tokens), level).Run();
}

std::string PgRewrite(std::string_view sql) { return Rewritten(sql, 0); }
