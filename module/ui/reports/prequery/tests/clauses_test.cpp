// Restrictions and orders, tried on rows of the database: which of them come back, and in which order.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/session/tests/as_program.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/reports/prequery/clauses.h"
#include "module/ui/tools/tags.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include "platform/database/schema_files.h"
#include "platform/database/test_database.h"

// The values are indexes into the columns of Headers(), so both must keep the same order.
enum { No, Kind, Note, Total, Day, Region, Tag };

// The quick row limits the rows to kind 1. That matters because the test data holds a second
// document with the number A, of kind 3.
static TPreQuery Headers()
{
    return {.StQueryViewName = "FATANA",
        .columns = {{"FATIRS_NO"}, {"FTIRSIP"}, {"ACIKLAMA"}, {"GENELTOPLAM", "", ftFloat}, {"TARIH", "", ftDate},
            {"TBLFATUIRSSAHAEK.BOLGE_1", "", ftString, fstFieldTableMatch, "TBLFATUIRSSAHAEK"},
            {"#TAG", "", ftString, fstTag}},
        .mappedTables = {{"TBLFATUIRSSAHAEK", "FTIRSIP;FATIRS_NO"}},
        .quickRows = {{Kind, roEqual, {"1"}}}};
}

// Runs the query built from the pre-query and joins the numbers found into one string, so that
// "CDBA" states both which rows came and in which order. The inner select admits only numbers of
// one character, which keeps out longer ones that the database may hold.
static QString Numbers(const TPreQuery& data, const QString& ownOrder = "")
{
    TXQuery q;
    q.SQL.Add("SELECT FATANA.FATIRS_NO FROM (SELECT * FROM FATANA WHERE LENGTH(FATIRS_NO) = 1) FATANA");
    BuildFieldTableJoins(q.SQL, data, {{"TBLFATUIRSSAHAEK", "FATANA.FTIRSIP;FATANA.FATIRS_NO"}});
    BuildWhereClause(q.SQL, data);
    // The query's own order has to be in the text before BuildOrderByClause sees it, as it must
    // add to that order and not start another.
    q.SQL.Add(ownOrder);
    BuildOrderByClause(q.SQL, data);
    QString numbers;
    for (q.Open(); !q.Eof(); q.Next())
        numbers += q.Fields(0).AsString();
    return numbers;
}

static void Restrictions()
{
    const TRestrictionRow open{.kind = rkOpen}, andOpen{.kind = rkOpenAnd}, orOpen{.kind = rkOpenOr},
        notOpen{.kind = rkOpenNot}, close{.kind = rkClose};
    // The fourth value of a row, when false, negates its condition; the fifth, when false, joins
    // it to the row before with Or.
    const auto is = [](const char* number, bool withAnd = true) {
        return TRestrictionRow{No, roEqual, {number}, true, withAnd};
    };
    // The rows in play are A (acil, 100), B (O'Neil, 100.5), C (no note, 300) and D (x And m, no
    // amount). Less than 100.5 finds A, and D because its missing amount counts as zero; greater
    // than -1 leaves D out all the same. In "brackets", more than 100 gives B and C, and the
    // bracket of A or B leaves B. In "not, or", the negated list gives D and the nested brackets
    // add A.
    const struct {
        const char* what;
        std::vector<TRestrictionRow> rows;
        const char* found;
    } cases[] = {
        {"nothing", {}, "ABCD"},
        {"a quote is data", {{Note, roEqual, {"O'Neil #1 $0"}}}, "B"},
        {"SQL is data", {{Note, roEqual, {"x' OR '1'='1"}}}, ""},
        {"not equal takes the empty ones", {{Note, roEqual, {"acil"}, false}}, "BCD"},
        {"not not equal", {{Note, roNotEqual, {"acil"}, false}}, "A"},
        {"not equal to nothing", {{Note, roNotEqual, {""}}}, "ABD"},
        {"empty", {{Note, roEmpty}}, "C"},
        {"not empty", {{Note, roEmpty, {}, false}}, "ABD"},
        {"less takes no amount for zero", {{Total, roLess, {"100.5"}}}, "AD"},
        {"greater does not", {{Total, roGreater, {"-1"}}}, "ABC"},
        {"between from zero", {{Total, roBetween, {"0", "100"}}}, "AD"},
        {"between texts that hold And", {{Note, roBetween, {"x And a", "x And z"}}}, "D"},
        {"between days", {{Day, roBetween, {"2026-01-31", "2026-02-01"}}}, "BC"},
        {"a pattern on a number", {{Total, roLike, {"100%"}}}, "AB"},
        {"not in a list", {{No, roIn, {"A", "C", "'"}, false}}, "BD"},
        {"what has no value is in no list", {{Note, roIn, {"acil"}, false}}, "BCD"},
        {"no amount is not greater", {{Total, roGreater, {"100"}, false}}, "AD"},
        {"nothing is no pattern", {{Note, roLike, {"x%"}, false}}, "ABC"},
        {"an Or does not reach the waybill", {is("A"), is("B", false)}, "AB"},
        {"brackets", {{Total, roGreater, {"100"}}, andOpen, is("A", false), is("B", false), close}, "B"},
        {"not, or", {notOpen, {No, roIn, {"A", "B", "C"}}, close, orOpen, open, is("A"), close, close}, "AD"},
        {"a user-defined field beside a name of both tables", {{Region, roEqual, {"Ege"}}, is("A", false)}, "AC"},
        {"a tag, however it is spelt; that of waybill A is another", {{Tag, roTag, {"İNCELE"}}}, "B"},
        {"without the tag", {{Tag, roTag, {"incele"}, false}}, "ACD"},
    };
    for (const auto& one : cases) {
        TPreQuery data = Headers();
        data.rows = one.rows;
        // Ordering by number makes the expected string independent of the order in which the
        // database returns the rows.
        data.order = {{No}};
        // A failed case prints its name and what was found, and the loop goes on, so one run shows
        // all of them.
        if (const QString found = Numbers(data); found != one.found || !data.WellFormed())
            std::printf("%s: %s\n", one.what, qPrintable(found)), failures++;
    }
    // Four lists that must be refused: a bracket left open, an empty pair, a close before its
    // open, and a field with no value. The third has as many opens as closes, so counting brackets
    // would not be enough.
    for (const std::vector<TRestrictionRow>& rows :
        {std::vector{open, is("A")}, {open, close}, {is("A"), close, andOpen, is("B")}, {TRestrictionRow{No}}})
        CHECK(!TPreQuery({.columns = Headers().columns, .rows = rows}).WellFormed());
    CHECK_RAISES(EKorvanWarning, HashtagFilter("CAHAR", "incele"));
}

static void Orders()
{
    TPreQuery data = Headers();
    // C and D share a day by now, so the falling date puts them first and the number decides
    // between them: C, D, B, A.
    data.order = {{Day, false}, {No}};
    CHECK(Numbers(data) == "CDBA");
    // The query's own rising date takes precedence over the falling one, and the number still
    // settles C before D.
    CHECK(Numbers(data, "ORDER BY FATANA.TARIH") == "ABCD");
    CHECK(Numbers(data, "ORDER BY ODEMETARIHI") == "CDBA");  // TARIH is not part of that name
}

// What people read is in their alphabet's order, and found however it is written.
static void TurkishNames()
{
    Database().run("insert into tblfatuirs (ftirsip, fatirs_no, cari_kodu, aciklama) values ('2', '1', 'Z', 'Zeki'),"
                   " ('2', '2', 'Z', 'Çelik'), ('2', '3', 'Z', 'Can'), ('2', '4', 'Z', 'ŞİŞLİ İNŞAAT'),"
                   " ('2', '5', 'Z', 'Şule'), ('2', '6', 'Z', 'Işık inşaat'), ('2', '7', 'Z', 'İnci')");
    TPreQuery data = Headers();
    // Kind 2 keeps these names apart from the rows of the other tests.
    data.quickRows = {{Kind, roEqual, {"2"}}};
    data.order = {{Note}};
    CHECK(Numbers(data) == "3267451");
    data.rows = {{Note, roBetween, {"Cz", "Şz"}}};
    // Can sorts before Cz and Zeki after Şz. Çelik is inside, since Ç is a letter of its own after
    // C.
    CHECK(Numbers(data) == "26745");
    data.rows = {{Note, roLike, {"%inşaat%"}}};
    // The capitals of ŞİŞLİ İNŞAAT must match the small letters of the pattern. Işık, number 6,
    // sorts before it.
    CHECK(Numbers(data) == "64");

    // rows that are sorted in memory stand as the database would have them
    std::vector<std::string> codes{"120-01", "120.01", "120/01", "120 01", "120_01", "120001", "a1", "A1", "A10", "A2",
        "AB", "ÂB", "C", "Ç", "D", "ı", "I", "i", "İ", "J", "#1", "(1)", "1"};
    std::ranges::sort(codes, [](const std::string& a, const std::string& b) { return TurkishOrder(a, b) < 0; });
    // The database splits the text at '|' again, so no code in the list may contain that
    // character.
    const auto sorted = Database().run(
        "select string_agg(code,'|' order by code collate \"tr-x-icu\") from unnest(string_to_array($1,'|')) code",
        {db::Joined(codes, "|")});
    if (sorted->text(0, 0) != db::Joined(codes, "|"))
        std::printf("%s\n%s\n", db::Joined(codes, "|").c_str(), std::string(*sorted->text(0, 0)).c_str()), failures++;
}

static void Values()
{
    // A lone dot is a decimal point; once there is a comma, the dots before it separate thousands.
    CHECK(RestrictionValue(ftFloat, "1.5") == "1.5" && RestrictionValue(ftFloat, "1.500,25") == "1500.25");
    CHECK(RestrictionValue(ftDate, "5.2.2026") == "2026-02-05");
    CHECK(RestrictionValueText(ftDate, "2026-02-05") == "05.02.2026");
    // A day that does not exist is refused, not carried over into March.
    CHECK_RAISES(EKorvanWarning, RestrictionValue(ftDate, "31.02.2026"));
    CHECK_RAISES(EKorvanWarning, RestrictionValueToSQL(ftFloat, "0 OR 1=1"));  // as a stored draft might say
}

int main()
{
    // These four are destroyed in reverse order: the session is put out of force before it ends,
    // and the database goes last.
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    Database().run(
        "insert into tblfatuirs (ftirsip, fatirs_no, cari_kodu, aciklama, geneltoplam, tarih) values "
        "('1', 'A', '120001', 'acil', 100, '2026-01-30'), ('1', 'B', '120001', 'O''Neil #1 $0', 100.5, '2026-01-31'), "
        "('1', 'C', '120001', null, 300, '2026-02-01'), ('1', 'D', '120001', 'x And m', null, '2026-02-02'), "
        "('3', 'A', '120001', null, 1, '2026-01-30')");
    // The column has to exist before the next statement fills it.
    RunAsProgram("alter table tblfatuirssahaek add column bolge_1 text");
    Database().run("insert into tblfatuirssahaek (ftirsip, fatirs_no, bolge_1) values ('1', 'C', 'Ege')");
    // The same tag is given to B under one program and to A under another. The tag cases expect
    // only B, which shows that a number alone does not identify a tagged document.
    TKorvanTag{"incele"}.SaveOrUpdate({.program = {1, 1}, .key = {"B", "120001"}});
    TKorvanTag{"incele"}.SaveOrUpdate({.program = {1, 3}, .key = {"A", "120001"}});
    Restrictions();
    // Only after Restrictions(), whose case "between days" would otherwise find D as well.
    // Orders() needs the shared day to test a tie.
    Database().run("update tblfatuirs set tarih = '2026-02-01' where fatirs_no = 'D'");
    Orders();
    TurkishNames();
    Values();
    return failures;
}
