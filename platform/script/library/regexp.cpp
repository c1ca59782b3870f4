// RegExp, with its matches.
#include "platform/script/library/library.h"
#include <QRegularExpression>

namespace script {
namespace {
// A finished list that does not change after it is made. The type name is kept as a bare pointer,
// so it must outlive the object, as the string literals passed here do.
class Collection : public TScriptObject {  // Matches and SubMatches
public:
    Collection(const char* typeName, std::vector<TScriptValue> values) : name(typeName), items(std::move(values)) {}
    QString TypeName() const override { return name; }
    std::vector<TScriptValue> Enumerate() override { return items; }
    const TScriptMembers& Members() const override
    {
        // Items count from 0. In an empty collection the upper bound is -1, so any index raises
        // InvalidCall before the vector is touched.
        static const TScriptMembers members("",
            {{"Count", [](Collection& c) { return c.items.size(); }},
                {"Item", [](Collection& c, int i) { return c.items[size_t(Within(0, int(c.items.size()) - 1, i))]; }}},
            "Item");
        return members;
    }
private:
    const char* const name;
    const std::vector<TScriptValue> items;
};

// Keeps the match of the library, which carries its own text and expression. A later change to the
// RegExp that found it therefore leaves its answers as they were.
class Match : public TScriptObject {
public:
    explicit Match(QRegularExpressionMatch found) : match(std::move(found)) {}
    const TScriptMembers& Members() const override
    {
        static const TScriptMembers members("IMatch2",
            {{"Value", [](Match& m) { return m.match.captured(); }},
                {"FirstIndex", [](Match& m) { return m.match.capturedStart(); }},
                {"Length", [](Match& m) { return m.match.capturedLength(); }},
                {"SubMatches", [](Match& m) { return new Collection("ISubMatches", m.Groups()); }}},
            "Value");
        return members;
    }
private:
    std::vector<TScriptValue> Groups() const
    {
        // Built anew at each reading of SubMatches. Group 0 is the whole match and is left out.
        std::vector<TScriptValue> groups;
        // The count comes from the expression and not from the match, so groups that took no part
        // keep their place. For (a)|(b) on the text a there are two items, the second Empty; a
        // group that matched nothing but took part gives an empty text.
        for (int i = 1; i <= match.regularExpression().captureCount(); i++)
            groups.push_back(match.capturedStart(i) < 0 ? TScriptValue() : match.captured(i));
        return groups;
    }
    const QRegularExpressionMatch match;
};

// The settings live in the library's expression, beside the pattern as the script wrote it. A bad
// pattern is accepted when set and raises BadPattern at the first use through Valid. Test asks for
// one match and does not look at Global.
class RegExp : public TScriptObject {
public:
    const TScriptMembers& Members() const override
    {
        using Option = QRegularExpression;
        static const TScriptMembers members("IRegExp2",
            {{"Pattern", [](RegExp& r) { return r.pattern; }, [](RegExp& r, QString text) { r.SetPattern(text); }},
                {"Global", [](RegExp& r) { return r.global; }, [](RegExp& r, bool on) { r.global = on; }},
                {"IgnoreCase", [](RegExp& r) { return r.IsOn(Option::CaseInsensitiveOption); },
                    [](RegExp& r, bool on) { r.Switch(Option::CaseInsensitiveOption, on); }},
                {"Multiline", [](RegExp& r) { return r.IsOn(Option::MultilineOption); },
                    [](RegExp& r, bool on) { r.Switch(Option::MultilineOption, on); }},
                {"Test", [](RegExp& r, QString text) { return r.Valid().match(text).hasMatch(); }},
                {"Execute",
                    [](RegExp& r, QString text) {
                        std::vector<TScriptValue> matches;
                        // The matches are gathered before the collection is made, so an error on
                        // the way leaves no half-filled collection behind.
                        r.ForEachMatch(text,
                            [&](const QRegularExpressionMatch& match) { matches.emplace_back(new Match(match)); });
                        return new Collection("IMatchCollection2", std::move(matches));
                    }},
                {"Replace", [](RegExp& r, QString text, TScriptValue with) { return r.Replace(text, with); }}});
        return members;
    }
private:
    bool IsOn(QRegularExpression::PatternOption option) const { return expression.patternOptions().testFlag(option); }
    void Switch(QRegularExpression::PatternOption option, bool on)
    {
        // Only the options change and the pattern stays, so a script may set both in either order.
        expression.setPatternOptions(expression.patternOptions().setFlag(option, on));
    }

    void SetPattern(const QString& text)  // \u00e7 is \x{00e7} for the library
    {
        static const QRegularExpression unicode(R"((?<!\\)((?:\\\\)*)\\u([0-9A-Fa-f]{4}))");
        // The untranslated text is kept so that Pattern reads back what was set.
        pattern = text;
        expression.setPattern(QString(text).replace(unicode, R"(\1\x{\2})"));
    }

    const QRegularExpression& Valid() const
    {
        if (!expression.isValid())
            Raise(BadPattern);
        return expression;
    }

    // The common path of Execute and Replace. Without Global the loop ends once count is 1, and
    // the limit bounds what a pattern that matches at every place can pile up.
    void ForEachMatch(const QString& text, const std::function<void(const QRegularExpressionMatch&)>& take) const
    {
        constexpr int MostMatches = 1'000'000;
        int count = 0;
        for (auto matches = Valid().globalMatch(text); matches.hasNext() && (global || !count);) {
            if (++count > MostMatches)
                Raise(OutOfMemory);
            take(matches.next());
        }
    }

    // $1 to $99 are the groups, $& the match, $` and $' what stands before and after it, $$ a dollar.
    static QString Expanded(QStringView with, const QRegularExpressionMatch& match, const QString& text)
    {
        const int groups = match.regularExpression().captureCount();
        QString result;
        for (qsizetype i = 0; i < with.size(); i++) {
            // Stays 0 when this letter is no dollar or is the last one, so a dollar at the end is
            // copied as it is.
            const char16_t next = with[i] == u'$' && i + 1 < with.size() ? with[i + 1].unicode() : 0;
            // Two digits are tried before one. With twelve groups $12 is group 12; with one group
            // it is group 1 followed by the letter 2.
            const int two = next && QChar(next).isDigit() && i + 2 < with.size() && with[i + 2].isDigit()
                ? with.mid(i + 1, 2).toInt()
                : 0;
            // The second choice is a truth value used as 0 or 1. $0 is no group and stays in the
            // text, whereas $01 is read as two digits and means group 1.
            const int digits = two && two <= groups ? 2 : next > '0' && next <= '9' && next - '0' <= groups;
            if (digits)
                result += match.captured(with.mid(i + 1, digits).toInt());
            else if (next == '&')
                result += match.captured();
            else if (next == '`' || next == '\'')
                result += next == '`' ? text.left(match.capturedStart()) : text.mid(match.capturedEnd());
            else
                result += with[i];
            // Skips what followed the dollar; the loop itself steps over the dollar. For $$1 one
            // dollar is written and the second skipped, so the 1 comes out as plain text.
            i += digits ? digits : next == '&' || next == '`' || next == '\'' || next == '$';
            // Checked at every step, because the parts before and after the match can add nearly
            // the whole text each time.
            CheckTextLength(result.size());
        }
        return result;
    }

    // A procedure in the place of the text gets the match, its groups, its place and the whole text.
    static QString Computed(TScriptObject& procedure, const QRegularExpressionMatch& match, const QString& text)
    {
        // With two groups the procedure gets five arguments: match, group 1, group 2, place and
        // text. The place counts from 0. A group that took no part arrives here as an empty text,
        // not as Empty.
        std::vector<TScriptValue> args;
        for (int i = 0; i <= match.regularExpression().captureCount(); i++)
            args.emplace_back(match.captured(i));
        args.emplace_back(int(match.capturedStart()));
        args.emplace_back(text);
        return procedure.Call({}, std::move(args)).ToText();
    }

    QString Replace(const QString& text, const TScriptValue& with) const
    {
        // An object counts as a procedure only if it has a member named call; any other value is
        // turned into text once, before the search begins.
        const bool computed = with.IsObject() && with.ToObject().Has("call");
        const QString fixed = computed ? QString() : with.ToText();
        QString result;
        qsizetype from = 0;
        ForEachMatch(text, [&](const QRegularExpressionMatch& match) {
            // from is the end of the last match. The bound of 0 matters if a match starts before
            // it: a length of -1 would make mid copy everything to the end.
            result += text.mid(from, std::max<qsizetype>(match.capturedStart() - from, 0));
            result += computed ? Computed(with.ToObject(), match, text) : Expanded(fixed, match, text);
            from = match.capturedEnd();
            CheckTextLength(result.size());
        });
        // Adds what follows the last match; with no match at all from is still 0 and the whole
        // text comes back.
        return result + text.mid(from);
    }

    QString pattern;
    QRegularExpression expression;
    bool global = false;
};
}

TScriptValue NewRegExp() { return new RegExp; }
}
