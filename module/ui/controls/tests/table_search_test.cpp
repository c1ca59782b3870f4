/*
 * Checks that TTableSearch finds the same rows in the same order whether it searches rows it has
 * read or lets the database look. Find gives row numbers, and Text reads a column of such a row.
 * Small tables cover matching, sorting and conditions; a table of 10000 days covers reading in
 * blocks. Views, lists given without a table and refused names follow.
 */
#include "module/ui/controls/table_search.h"
#include "module/core/settings/special_params.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

int main()
{
    db::TestDatabase database;
    TBasisClass session({}, std::make_shared<TG_VClass>(), {}, database.login());
    SessionScope inForce(&session);
    // Temporary tables exist only for the connection that made them, so they are created over the
    // session's own.
    auto& connection = session.Connection();
    connection.run("CREATE TEMP TABLE codes (code text, name text, kind text)");
    for (auto [code, name, kind] :
        {std::array{"STK001", "Şeker torba 50 kg", "A"}, {"STK002", "Toz ŞEKER", "A"}, {"STK010", "Çuval", "B"},
            {"TORBA1", "Kâğıt ambalaj", "A"}, {"ISTANBUL", "İstanbul ışıkları", "A"}, {"100%", "O'Neil", "A"}})
        connection.run("INSERT INTO codes VALUES ($1, $2, $3)", {code, name, kind});

    TTableSearch all("codes", {"code", "name"});
    struct {
        // Codes are listed in the order expected. "torba" gives TORBA1 before STK001, which has
        // the word in its name only. % and _ are plain characters here, so "_" finds nothing.
        const char *text, *codes;
    } const cases[] = {{"", "100% ISTANBUL STK001 STK002 STK010 TORBA1"}, {"şeker", "STK001 STK002"},
        {"SEKER tor", "STK001"},  // parts of words, in any order, with or without Turkish marks
        {"50 stk", "STK001"}, {"torba", "TORBA1 STK001"},  // codes that begin with it first
        {"istanbul IŞIK", "ISTANBUL"}, {"o'neil", "100%"}, {"%", "100%"}, {"_", ""}, {"kagit", "TORBA1"}};
    for (const auto& one : cases) {
        TTableSearch unread("codes", {"code", "name"});  // the database looks
        for (TTableSearch* search : {&all, &unread}) {
            QStringList codes;
            for (int row : search->Find(one.text, 50))
                codes += search->Text(row, 0);
            CHECK(codes.join(' ') == one.codes);
        }
    }
    // Three codes match, so a limit of two must leave More true.
    CHECK(all.Find("stk", 2).size() == 2 && all.More());

    all.SortBy(0, true);
    // Both searches run before a text is read: rows found earlier must stay readable after another
    // Find.
    const std::vector<int> backwards = all.Find("torba", 9), second = all.Find("stk", 9);
    CHECK(all.Text(backwards.at(0), 0) == "TORBA1" && all.Text(second.at(0), 0) == "STK010");

    TTableCondition condition{"kind = $1", {"A"}};
    // Each part counts its values from $1, so And has to renumber the second one when joining
    // them.
    condition.And("code <> $1", {"TORBA1"});
    TTableSearch some("codes", {"code", "name"}, condition);
    CHECK(some.Find("tor", 50).size() == 1 && some.Find("çuval", 50).empty());

    // The rows go in from 9 down to 1 under one number, so 1 can come first only by sorting on
    // INCKEYNO.
    connection.run(
        "CREATE TEMP TABLE lines AS SELECT 'ACA1' AS number, i AS inckeyno FROM generate_series(9, 1, -1) i");
    TTableSearch lines("lines", {"number", "INCKEYNO"});
    CHECK(lines.Text(lines.Find({}, 9).at(0), 1) == "1");

    // The rest of a long table comes in blocks from a worker, or over the own connection where only that can see it.
    for (const std::string kind : {"", "TEMP"}) {
        connection.run("CREATE " + kind
            + " TABLE days AS SELECT i, date '2000-01-01' + i AS day FROM generate_series(1, 10000) i");
        // The condition holds for every row, so the counts stay whole although its value has to go
        // along.
        TTableSearch days("days", {"i", "day"}, {"i > $1", {"0"}});
        CHECK(days.Find({}, 5).size() == 5);
        days.ReadAhead();
        // The last row is 1 January 2000 plus 10000 days, and must be found even if its block has
        // not arrived when Find is called.
        const std::vector<int> last = days.Find("19.05.2027", 5);
        CHECK(last.size() == 1 && days.Text(last.at(0), 0) == "10000" && days.Prepare() == 10000);
        // "2001" matches the 365 days of that year and the row numbered 2001. "2001 03" matches 31
        // days of March, the third of 11 other months, and the rows 403, 503, 603 and 703.
        for (const auto& [text, count] :
            {std::pair{"2001", 366}, {"2001 03", 31 + 11 + 4}, {"200 31.12", 10}, {"0000", 1}, {"x", 0}}) {
            TTableSearch unread("days", {"i", "day"});
            const int known = int(days.Find(text, 9999).size()), looked = int(unread.Find(text, 9999).size());
            if (known != count || looked != count)
                std::printf("%s: %d %d\n", text, known, looked), failures++;
        }
        // The second round creates a table of the same name.
        connection.run("DROP TABLE days");
    }

    // What a view works out for each row is there for those that are shown, whichever way they were found.
    TTableSearch stocks("STOKREHBER", {"STOK_KODU", "STOK_ADI", "SATISFIYATI"});
    const std::vector<int> page = stocks.Find({}, 500);
    const auto lamp = std::ranges::find_if(page, [&](int row) { return stocks.Text(row, 0) == "STK-001"; });
    CHECK(lamp != page.end());
    const QString price = stocks.Text(*lamp, 2);
    const std::vector<int> found = stocks.Find("stk-001", 5);
    CHECK(price.toDouble() > 0 && found.size() == 1 && stocks.Text(found[0], 2) == price);

    TTableSearch given({{"1", "Fatura"}, {"2", "Çek"}});
    CHECK(given.Find("cek", 9) == std::vector<int>{1} && given.Find("", 9).size() == 2);
    // Names become part of the SQL text and cannot be passed as values, so the constructor itself
    // must refuse anything but a plain name.
    CHECK_RAISES(std::invalid_argument, TTableSearch("codes; drop table codes", {"code"}));
    CHECK_RAISES(std::invalid_argument, TTableSearch("codes", {"code", "(select 1)"}));
    return failures;
}
