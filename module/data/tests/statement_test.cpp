// Texts of statements, letter by letter.
#include "module/data/dataset/statement.h"
#include "module/data/value_lists.h"
#include "platform/base/check.h"
#include "platform/database/errors.h"

// Compares exactly, blanks and letter case included. On a mismatch it prints both texts and counts
// the failure itself, without CHECK.
static void Same(const QString& got, const char* expected)
{
    if (got != expected)
        std::printf("got      %s\nexpected %s\n", qUtf8Printable(got), expected), failures++;
}

static void NoLock()
{
    // Pairs of a statement and its text for SQL Server. The hint stands after the alias, for each
    // table of a list or join and inside subqueries too; a select in brackets gets none of its
    // own. A table that already has the hint gets no second one, words in quotes are not read as
    // SQL, and an update stays as it is.
    const char* const cases[][2] = {{"select * from sthar", "select * from sthar WITH (NOLOCK)"},
        {"SELECT A.X FROM STHAR A WHERE A.X='from t'", "SELECT A.X FROM STHAR A WITH (NOLOCK) WHERE A.X='from t'"},
        {"select 1 from a, b as c order by 1", "select 1 from a WITH (NOLOCK), b as c WITH (NOLOCK) order by 1"},
        {"select 1 from a x inner join b y on x.k=y.k left join c on c.k=y.k",
            "select 1 from a x WITH (NOLOCK) inner join b y WITH (NOLOCK) on x.k=y.k left join c WITH (NOLOCK) on "
            "c.k=y.k"},
        {"select (select max(k) from b) m from a where k in (select k from c d)",
            "select (select max(k) from b WITH (NOLOCK)) m from a WITH (NOLOCK) where k in (select k from c d WITH "
            "(NOLOCK))"},
        {"select 1 from (select k from a) q, b", "select 1 from (select k from a WITH (NOLOCK)) q, b WITH (NOLOCK)"},
        {"select 1 from a WITH (NOLOCK) join b on 1=1", "select 1 from a WITH (NOLOCK) join b WITH (NOLOCK) on 1=1"},
        {"select k from a union all select k from b",
            "select k from a WITH (NOLOCK) union all select k from b WITH (NOLOCK)"},
        {"update a set x=1 from b", "update a set x=1 from b"}};
    for (const auto& [sql, expected] : cases) {
        Same(SQLWithNoLock(sql, dtMsSQL), expected);
        Same(SQLWithNoLock(sql, dtPostgreSQL), sql);
    }
    Same(WithNoLockText(dtMsSQL), " WITH (NOLOCK) ");
    Same(WithNoLockText(dtOracle), " ");
    // The statement is trimmed and set between two settings; -1 lets SQL Server wait without limit
    // again. PostgreSQL gets the trimmed statement alone.
    Same(ApplyLockTimeoutWrapper(true, dtMsSQL, " select 1 "),
        "SET LOCK_TIMEOUT 1000000;\nselect 1\nSET LOCK_TIMEOUT -1;");
    Same(ApplyLockTimeoutWrapper(true, dtPostgreSQL, " select 1 "), "select 1");
}

static void Clauses()
{
    // The subquery has a from and a where of its own and the condition holds order by in quotes.
    // None of these may start or end a clause of the outer select.
    const QString sql = "Select a, (select max(b) from x where 1=1) m From t WITH (NOLOCK) Where c=' order by ' Group "
                        "By a Order By a desc";
    Same(QueryParse(sql, clSelect).text, "a, (select max(b) from x where 1=1) m");
    // The lock hint is not part of the clause's text.
    Same(QueryParse(sql, clFrom).text, "t");
    Same(QueryParse(sql, clWhere).text, "c=' order by '");
    Same(QueryParse(sql, clOrder).text, "a desc");
    // A clause that is absent has position -1 and an empty text.
    CHECK(QueryParse(sql, clHaving).position == -1 && QueryParse(sql, clHaving).text.isEmpty());
    // A subquery in the condition does not count as a second table, but a list, a join, distinct,
    // an aggregate, order by or top rules the statement out.
    const std::pair<const char*, bool> tables[] = {{"select * from casabit", true},
        {"select a, b from casabit c where c.a in (select a from b)", true}, {"select * from a, b", false},
        {"select * from a join b on 1=1", false}, {"select distinct a from b", false},
        {"select count(*) from a", false}, {"select * from a order by b", false}, {"select top 1 * from a", false},
        {"update a set b=1", false}};
    for (const auto& [text, one] : tables)
        CHECK(ReadsOneTable(text) == one || !std::printf("%s\n", text));
}

static void OneReading()
{
    // A semicolon counts only outside comments, quotes and dollar quotes, and only if something
    // follows it. In E'\'; ' the backslash keeps the string open past the semicolon; E'\'' is
    // closed, so the commit after it is a second statement. Block comments nest: in the last text
    // the second end mark closes the comment, and commit is what remains.
    const std::pair<const char*, bool> texts[] = {{"select 1 -- ;\n;", true},
        {"(select ';' union select \"a;b\")", true}, {"select $$ ; delete $$, E'\\'; ', a$b from t", true},
        {"select 1 /* /* ; */ update */", true}, {"select 1; select 2", false}, {"select 1 into x", false},
        {"delete from t", false}, {"select 1, $$'$$; commit; select 1 --'", false},
        {"select E'\\''; commit; select 1 --'", false}, {"/* /* */ select 1 */ commit", false}};
    for (const auto& [text, one] : texts)
        CHECK(IsOneReading(text) == one || !std::printf("%s\n", text));
}

static void Placeholders()
{
    QStringList values;
    // Placeholders count from 0, so these eleven values end at $10, and $11 below has none. Value
    // 1 holds a quote, which must be doubled, and a $2, which must not be filled in again.
    for (int i = 0; i <= 10; i++)
        values.append(i == 1 ? "O'X $2" : QString::number(i));
    // A $ gives the value in quotes and a # gives it bare. $10 is not $1 with a 0 behind it, and
    // what stands in quotes or after -- is left alone.
    Same(FillPlaceholders("a=$1 and b=$10 and c=#10 and d='$1' and e=#2 -- $3", values),
        "a='O''X $2' and b='10' and c=10 and d='$1' and e=2 -- $3");
    CHECK_RAISES(EKorDataBaseError, FillPlaceholders("a=#1", values));  // never anything but a number
    CHECK_RAISES(EKorDataBaseError, FillPlaceholders("a=#0", {"1 or 1=1"}));
    CHECK_RAISES(EKorDataBaseError, FillPlaceholders("a=$11", values));
}

static void ValueLists()
{
    const QString list = "\r('A','B')\r";
    // Brackets alone do not make a list: the carriage returns belong to the marks.
    CHECK(IsMultiValueText(list) && !IsMultiValueText("('A')") && !IsMultiValueText(""));
    Same(StripMultiValueMarks(list), "'A','B'");
    Same(QuoteUnlessValueList("A'B"), "'A''B'");
}

int main()
{
    NoLock();
    Clauses();
    OneReading();
    Placeholders();
    ValueLists();
    return failures;
}
