#include "module/conditions/stored_filter.h"
#include "module/core/sql/literals.h"
#include "module/data/xquery.h"
#include "platform/base/errors.h"
#include <QRegularExpression>
#include <QSet>

static const QSet<QString>& Columns(const QString& view)
{
    static thread_local QHash<QString, QSet<QString>> known;
    QSet<QString>& columns = known[view];
    if (columns.isEmpty()) {
        TXQuery q;
        q.RecSQL("SELECT * FROM " + view + " WHERE 1=2");
        for (int i = 0; i < q.FieldCount(); i++)
            columns += q.Fields(i).FieldName().toUpper();
    }
    return columns;
}

namespace {
// expression = ["not"] (condition | "(" expression ")") {("and" | "or") ...}
class FilterReader {
public:
    FilterReader(const QString& text, const QSet<QString>& columns) : columns(columns)
    {
        static const QRegularExpression kWord(R"(\s*('(?:[^']|'')*'|-?\d+(?:\.\d+)?|[A-Za-z_][\w]*(?:\.[A-Za-z_]\w*)?|<=|>=|<>|[<>=(),]|\S))");
        for (auto word = kWord.globalMatch(text); word.hasNext();)
            words += word.next().captured(1);
    }
    bool Whole() { return Expression() && at == words.size(); }
private:
    QString Next() const { return at < words.size() ? words[at].toUpper() : QString(); }
    bool Take(const char* word) { return Next() == word && ++at; }
    bool Value()
    {
        Take("DATE");
        const QString word = Next();
        return !word.isEmpty() && (word[0] == '\'' ? word.size() > 1 : word[0].isDigit() || word[0] == '-') && ++at;
    }
    bool Column()
    {
        const QString name = Next();
        return columns.contains(name.section('.', -1)) && ++at;
    }
    bool Condition()
    {
        if (!Column())
            return false;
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
        return (Take("=") || Take("<>") || Take("<=") || Take(">=") || Take("<") || Take(">") || Take("LIKE")) && Value();
    }
    bool Expression()
    {
        do {
            Take("NOT");
            if (!(Take("(") ? Expression() && Take(")") : Condition()))
                return false;
        } while (Take("AND") || Take("OR"));
        return true;
    }
    const QSet<QString>& columns;
    QStringList words;
    qsizetype at = 0;
};
}

bool IsStoredFilter(const QString& text, const QString& view) { return FilterReader(text, Columns(view)).Whole(); }

bool PassesStoredFilter(const QString& text, const QString& view, const QString& keyColumn, const QString& key)
{
    const QString filter = text.section("--<", 0, 0).trimmed();       // the builder's own form may follow
    if (!filter.isEmpty() && !IsStoredFilter(filter, view))
        RaiseWarning("Koşul kısıtı geçersiz: " + filter);
    TXQuery q;
    return q.RecSQL("SELECT " + keyColumn + " FROM " + view + " WHERE " + keyColumn + " = " + QuotedSQLStr(key) + (filter.isEmpty() ? QString() : " AND (" + filter + ')'));
}
