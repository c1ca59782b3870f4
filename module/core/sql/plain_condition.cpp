/*
 * Splits a text into words and checks them against a small grammar, without changing or running
 * it. Expression handles not, brackets, and and or; Condition handles one comparison, with Column
 * and Value for its sides. They share the position in the list of words, which moves forward only
 * when a word fits. There is no stepping back: the first word that doesn't fit makes the whole
 * text fail.
 */
#include "module/core/sql/plain_condition.h"
#include <QRegularExpression>
#include <QStringList>

namespace {
// expression = ["not"] (condition | "(" expression ")") {("and" | "or") ...}
class ConditionReader {
public:
    ConditionReader(const QString& text, const std::function<bool(const QString&)>& isColumn) : isColumn(isColumn)
    {
        // The last alternative takes any other single character as a word, so that nothing is
        // skipped unseen. Two hyphens or a semicolon thus become words that no rule accepts.
        static const QRegularExpression kWord(
            R"(\s*('(?:[^']|'')*'|-?\d+(?:\.\d+)?|[A-Za-z_][\w]*(?:\.[A-Za-z_]\w*)?|<=|>=|<>|[<>=(),]|\S))");
        for (auto word = kWord.globalMatch(text); word.hasNext();)
            words += word.next().captured(1);
    }
    // Words left over after a good expression make it fail, as in A = 1 B.
    bool Whole() { return Expression(0) && at == words.size(); }
private:
    QString Next() const { return at < words.size() ? words[at].toUpper() : QString(); }
    bool Take(const char* word) { return Next() == word && ++at; }
    bool Value()
    {
        Take("DATE");
        const QString word = Next();
        // A lone quote or minus is no value, hence the test of the size.
        return !word.isEmpty() && (word[0].isDigit() || (word.size() > 1 && (word[0] == '\'' || word[0] == '-')))
            && ++at;
    }
    bool Column()
    {
        const QString name = Next();
        return isColumn(name.section('.', -1)) && ++at;
    }
    bool Condition()
    {
        if (!Column())
            return false;
        // The comma drops the first result, because NOT may be missing here.
        if (Take("IS"))
            return Take("NOT"), Take("NULL");
        if (Take("BETWEEN"))
            return Value() && Take("AND") && Value();
        if (Take("IN")) {
            if (!Take("("))
                return false;
            do
                if (!Value())
                    return false;
            while (Take(","));
            return Take(")");
        }
        return (Take("=") || Take("<>") || Take("<=") || Take(">=") || Take("<") || Take(">") || Take("LIKE")
                   || Take("ILIKE"))
            && Value();
    }
    bool Expression(int depth)
    {
        // Every bracket is a further call, so the limit protects the stack from endlessly nested
        // text.
        if (depth > Deepest)
            return false;
        // And and Or are treated alike, since only the form is checked and no result is worked
        // out.
        do {
            Take("NOT");
            if (!(Take("(") ? Expression(depth + 1) && Take(")") : Condition()))
                return false;
        } while (Take("AND") || Take("OR"));
        return true;
    }
    static constexpr int Deepest = 100;
    const std::function<bool(const QString&)>& isColumn;
    QStringList words;
    qsizetype at = 0;
};
}

bool IsPlainCondition(const QString& text, const std::function<bool(const QString&)>& isColumn)
{
    return ConditionReader(text, isColumn).Whole();
}
