/*
 * Builds SQL conditions from rows of field, operator and values with TKisit and compares them with
 * the texts expected for SQL Server, Oracle and PostgreSQL. The PostgreSQL texts also run against
 * a real table, so that a wrong expectation shows as well as a wrong result. Further checks cover
 * brackets, sorting, the stored form and fixed fields. A TKisit needs Activate before its rows can
 * name a field, since rows hold the position that FieldAt gives. Mismatches add to a failure
 * count, which main returns.
 */
#include "module/ui/controls/restriction.h"
#include "module/core/settings/special_params.h"
#include "module/core/session/session.h"
#include "module/core/sql/plain_condition.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

// The last field brings its own table prefix, so its condition reads EK.ACIK1 although Activate is
// given F. It also has no label, which sorts it before "Adet"; that is why main expects ADET at
// position 1.
static const std::vector<TKisitField> fields = {{"FATIRS_NO", "Belge No", ftString}, {"TARIH", "Tarih", ftDateTime},
    {"TUTAR", "Tutar", ftFloat}, {"ADET", "Adet", ftInteger}, {"ACIK1", {}, ftMemo, "EK"}};
// of SQL Server, Oracle, PostgreSQL, where they differ
struct {
    const char* field;
    int op;
    // A null sql means that SQLTxt must raise EKorvanWarning. A text without | holds for all three
    // databases, otherwise it has one part for each, so no expected condition can itself contain
    // that character. Values that an operator does not need are ignored: otNull with "7" and "8"
    // still gives "F.ADET is null".
    const char *value1, *value2, *sql;
} const Cases[] = {{"FATIRS_NO", otEquals, "ab'c", "", "F.FATIRS_NO = 'ab''c'"},
    {"FATIRS_NO", otEquals, "' or 1=1 --", "", "F.FATIRS_NO = ''' or 1=1 --'"},
    {"FATIRS_NO", otEquals, "\\' or 1=1", "", "F.FATIRS_NO = '\\'' or 1=1'"},
    {"FATIRS_NO", otEquals, "", "", "F.FATIRS_NO is null"},
    {"FATIRS_NO", otLike, "a%\\", "", "F.FATIRS_NO LIKE 'a%\\'|F.FATIRS_NO LIKE 'a%\\'|F.FATIRS_NO ILIKE 'a%\\\\'"},
    {"FATIRS_NO", otIn, "A, 'B,''C' ,3", "", "F.FATIRS_NO in ('A','B,''C','3')"},
    {"FATIRS_NO", otIn, "'A') or ('1'='1'", "", nullptr}, {"ACIK1", otNotEquals, "x", "", "EK.ACIK1 <> 'x'"},
    {"ADET", otNotEquals, " -7 ", "", "F.ADET <> -7"}, {"ADET", otLess, "3", "", "F.ADET < 3"},
    {"ADET", otLessEqual, "3", "", "F.ADET <= 3"}, {"ADET", otBetween, "1", "5", "F.ADET between 1 and 5"},
    {"ADET", otBetween, "1", "5 or 1=1", nullptr}, {"ADET", otIn, "1,2, 3", "", "F.ADET in (1,2,3)"},
    {"ADET", otIn, "1) or (1=1", "", nullptr}, {"ADET", otIn, "", "", nullptr}, {"ADET", otIn, "1,", "", nullptr},
    {"ADET", otNull, "7", "8", "F.ADET is null"}, {"ADET", otNotNull, "", "", "F.ADET is not null"},
    {"ADET", otLike, "5", "", "F.ADET = 5"}, {"ADET", otEquals, "1; drop table x", "", nullptr},
    {"ADET", otEquals, "", "", nullptr}, {"ADET", otNone, "5", "", ""},
    {"TUTAR", otGreater, "1.234,5", "", "F.TUTAR > 1234.5"}, {"TUTAR", otIn, "1.5,-2", "", "F.TUTAR in (1.5,-2)"},
    {"TUTAR", otEquals, "x", "", nullptr}, {"TUTAR", otGreater, "", "", nullptr},
    {"TARIH", otGreaterEqual, "05.02.2026", "",
        "F.TARIH >= '20260205'|F.TARIH >= DATE '2026-02-05'|F.TARIH >= '2026-02-05'"},
    {"TARIH", otGreater, "31.12.2025", "",
        "F.TARIH >= '20260101'|F.TARIH >= DATE '2026-01-01'|F.TARIH >= '2026-01-01'"},  // a day is meant whole
    {"TARIH", otLessEqual, "28.02.2026", "", "F.TARIH < '20260301'|F.TARIH < DATE '2026-03-01'|F.TARIH < '2026-03-01'"},
    {"TARIH", otEquals, "5.2.26", "",
        "(F.TARIH >= '20260205' and F.TARIH < '20260206')|(F.TARIH >= DATE '2026-02-05' and F.TARIH < DATE "
        "'2026-02-06')|(F.TARIH >= '2026-02-05' and F.TARIH < '2026-02-06')"},
    {"TARIH", otNotEquals, "05.02.2026", "",
        "(F.TARIH < '20260205' or F.TARIH >= '20260206')|(F.TARIH < DATE '2026-02-05' or F.TARIH >= DATE "
        "'2026-02-06')|(F.TARIH < '2026-02-05' or F.TARIH >= '2026-02-06')"},
    {"TARIH", otBetween, "01.01.2026", "31.01.2026",
        "(F.TARIH >= '20260101' and F.TARIH < '20260201')|(F.TARIH >= DATE '2026-01-01' and F.TARIH < DATE "
        "'2026-02-01')|(F.TARIH >= '2026-01-01' and F.TARIH < '2026-02-01')"},
    {"TARIH", otIn, "05.02.2026", "",
        "((F.TARIH >= '20260205' and F.TARIH < '20260206'))|((F.TARIH >= DATE '2026-02-05' and F.TARIH < DATE "
        "'2026-02-06'))|((F.TARIH >= '2026-02-05' and F.TARIH < '2026-02-06'))"},
    {"TARIH", otIn, "05.02.2026,x", "", nullptr}, {"TARIH", otEquals, " ", "", "F.TARIH is null"},
    {"TARIH", otNotEquals, "", "", "F.TARIH is not null"}, {"TARIH", otEquals, "31.02.2026", "", nullptr}};

// Takes each case through each database kind. Just the DBType of the session changes between the
// rounds; the connection to the server stays the same and serves the PostgreSQL round.
static void CheckOperators(TKorvanBaseDbConnection& server)
{
    // The table stays empty, because it matters whether the server accepts a condition, not what
    // it finds. The unquoted capitals in the conditions match these names, as PostgreSQL folds
    // them to lower case.
    server.run("CREATE TEMP TABLE docs (fatirs_no varchar(15), tarih timestamp, tutar numeric, adet int, acik1 text)");
    // Compares with the bare field name, without the F. or EK. that the condition has in front.
    const auto isColumn = [](const QString& name) {
        return std::any_of(fields.begin(), fields.end(), [&](auto& field) { return field.name == name; });
    };
    // Position of the current database in a three-part text. It has to advance in step with the
    // loop, whose order must stay that of the parts in Cases.
    int place = 0;
    for (const int database : {dtMsSQL, dtOracle, dtPostgreSQL}) {
        TBasisClass session({.DBType = database}, std::make_shared<TG_VClass>(), {});
        SessionScope inForce(&session);
        TKisit kisit;
        kisit.Activate(fields, "F");
        for (const auto& one : Cases) {
            // An empty text marks a row as a condition; "(" or ")" would make it a bracket.
            // Replacing all rows keeps one case from reaching into the next.
            kisit.rows = {{.text = {},
                .field = kisit.FieldAt(one.field),
                .op = one.op,
                .value1 = one.value1,
                .value2 = one.value2}};
            // The text for the user has to exist even for a row that SQLTxt refuses, so this
            // stands before the branch for null.
            CHECK(!kisit.UserSQLTxt().isEmpty());
            if (!one.sql) {
                CHECK_RAISES(EKorvanWarning, kisit.SQLTxt());
                continue;
            }
            const QStringList wanted = QString(one.sql).split('|');
            const QString sql = kisit.SQLTxt();
            // "F.ADET < 3" splits into one part, so index 0 serves every database. A date case has
            // three, and Oracle takes index 1. The empty text of otNone splits into one empty part
            // and compares in the same way.
            if (sql != wanted.value(wanted.size() > 1 ? place : 0))
                std::printf("%s\n", sql.toUtf8().constData()), failures++;
            // otNone gives no condition, and an empty text is neither examined nor run, as nothing
            // would follow the WHERE.
            CHECK(sql.isEmpty() || IsPlainCondition(sql, isColumn));
            // Both aliases stand for the same table, so that conditions with F and with EK find
            // their columns.
            if (database == dtPostgreSQL && !sql.isEmpty())
                server.run("SELECT 1 FROM docs F, docs EK WHERE "
                    + sql.toStdString());  // raises for a text that it does not understand
        }
        place++;
    }
}

// A hundred nested brackets are still accepted, a hundred thousand must be answered with false.
// Following such depth by recursion without a limit could exhaust the stack.
static void DeepConditions()
{
    const auto nested = [](int depth) {
        return IsPlainCondition(
            QString(depth, '(') + "A = 1" + QString(depth, ')'), [](const QString& name) { return name == "A"; });
    };
    CHECK(nested(100) && !nested(100'000));
}

// Rows of single letters: ( ) are brackets, ! a negated one, the others conditions; | in front means "or".
static TKisit Rows(const char* text)
{
    TKisit kisit;
    kisit.Activate(fields, "F");
    // Activate leaves one blank row, as the XML checked in main shows; without clearing, the rows
    // would not match the letters.
    kisit.rows.clear();
    // 1 joins a row with "and", 2 with "or". The exchange below puts it back to 1, so a | counts
    // just for the row after it.
    int connector = 1;
    for (const QChar c : QString(text))
        if (c == '|')
            connector = 2;
        else {
            // "1!2|3)" becomes five rows: condition 1, a negated bracket, condition 2, condition 3
            // joined with "or", and the closing bracket.
            TKisitRow row{.connector = std::exchange(connector, 1),
                .negated = c == '!',
                .text = c == '!'           ? "("
                    : c == '(' || c == ')' ? QString(c)
                                           : QString()};
            // A blank keeps its row without a field, which SQLTxt passes over. A question mark
            // gets the operator -1, which SQLTxt must refuse.
            if (row.text.isEmpty() && c != ' ')
                row.field = kisit.FieldAt("ADET"), row.op = c == '?' ? -1 : int(otEquals),
                row.value1 = QString::number(c.digitValue());
            kisit.rows.push_back(row);
        }
    return kisit;
}

int main()
{
    const db::TestDatabase database;
    CheckOperators(*db::Connect(database.login()));
    struct {
        // As in Cases, null stands for rows that must be refused: brackets that do not pair, an
        // empty pair, or an unknown operator.
        const char *rows, *sql;
    } const structures[] = {{"", ""}, {" ", ""}, {"1 2 ", "F.ADET = 1 and F.ADET = 2"},
        {"1!2|3)", "F.ADET = 1 and  not (F.ADET = 2 or F.ADET = 3)"},
        {"1|2", "(F.ADET = 1 or F.ADET = 2)"},  // after the caller's "and" it stays one condition
        {"1)|(2", nullptr}, {"(1", nullptr}, {"()", nullptr}, {"1(", nullptr}, {"1?", nullptr}};
    for (const auto& one : structures) {
        if (one.sql)
            CHECK(Rows(one.rows).SQLTxt() == one.sql);
        else
            CHECK_RAISES(EKorvanWarning, Rows(one.rows).SQLTxt());
        // The result does not matter here. Describing rows to the user must not raise, even where
        // SQLTxt does.
        Rows(one.rows).UserSQLTxt();
    }

    TKisit kisit;
    kisit.Activate(fields, "F");
    // sorted as shown
    CHECK(kisit.SQLTxt().isEmpty() && kisit.OrderTxt().isEmpty() && kisit.Fields()[1].name == "ADET");
    CHECK(kisit.XMLData()
        == R"(<?xml version="1.0"?><METADATA><WHERE><ROW FLD="" SLFD="" VAL1="" VAL2=""/></WHERE><ORDER/></METADATA>)");
    // FieldAt finds a field by its label too, without regard to case: "belge no" is FATIRS_NO.
    const int day = kisit.FieldAt("TARIH"), no = kisit.FieldAt("belge no"), count = kisit.FieldAt("ADET");
    // The value holds an XML opening, an ampersand, both quotes and a tab, so storing and reading
    // it back works only if they are all escaped.
    kisit.rows = {{.text = {}, .field = day, .op = otEquals, .value1 = "05.02.2026"},
        {.connector = 1, .negated = true, .text = "("},
        {.text = {}, .field = no, .op = otEquals, .value1 = "<?xml & \"'\t--"}, {.text = ")"}};
    // The order list has a row for each field, and those not used stay out of the text. Position
    // in the list decides the rank, so the swap puts the date first.
    for (auto& row : kisit.order)
        row.used = row.field == day || row.field == no, row.descending = row.field == day;
    std::swap(kisit.order[0],
        *std::find_if(kisit.order.begin(), kisit.order.end(), [&](auto& row) { return row.field == day; }));
    CHECK(kisit.OrderTxt() == "F.TARIH DESC , F.FATIRS_NO");

    // What was stored comes back, and SQL that somebody wrote in front of it does not.
    const QString stored = "1=1 or '" + kisit.FullData();
    TKisit again;
    again.SetFullData(stored);
    CHECK(again.SQLTxt().isEmpty());  // it has no fields yet
    // A stored row names its field, which can be found only after Activate; hence the same text is
    // read a second time.
    again.Activate(fields, "F");
    again.SetFullData(stored);
    CHECK(again.FullData() == kisit.FullData() && again.order[0].field == day);
    // Text with nothing stored in it must also clear the rows and the order left from the reading
    // before.
    again.SetFullData("delete from x");
    CHECK(again.SQLTxt().isEmpty() && again.OrderTxt().isEmpty());
    for (const char* damaged : {"<METADATA><WHERE>", "1=1",
             "<METADATA><WHERE><ROW FLD='YOK' OP='0' VAL1='1'/><ROW FLD='ADET' OP='99' AO='7'/></WHERE></METADATA>"}) {
        again.SetXMLData(damaged);
        // Damaged input may leave any number of rows, so one is ensured. If its field is known it
        // gets otNull, which needs no value; otherwise -1, and no condition may result.
        again.rows.resize(1);
        again.rows[0].op = again.rows[0].field < 0 ? -1 : int(otNull);
        CHECK(again.SQLTxt().isEmpty() || again.SQLTxt() == "F.ADET is null");
    }

    again.FixFldList = {"TARIH"};  // a fixed field counts once it has an operator
    again.rows = {{.text = {}, .field = day}, {.text = {}, .field = count, .op = otEquals, .value1 = "1"}};
    // Normalise has to follow each change of the rows here. The fixed field keeps the first place,
    // which the next change of rows[0] relies on.
    again.Normalise();
    CHECK(again.SQLTxt() == "F.ADET = 1");
    again.rows[0].op = otNotNull;
    again.Normalise();
    CHECK(again.SQLTxt() == "F.TARIH is not null and F.ADET = 1");
    DeepConditions();
    return failures;
}
