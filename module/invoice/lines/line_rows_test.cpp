// Line rows on the demo company: the statement that reads them, for every kind.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/data/xquery.h"
#include "module/invoice/lines/line_query.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// Runs every kind with all 32 combinations of five options, one bit each: 6 is the whole line with
// details. A wrong table or column name makes the database raise.
static void EveryKindHasItsStatement()
{
    TXQuery q;
    for (int kind = afSFat; kind <= afAKProforma; kind++)
        for (int options = 0; options < 32; options++) {
            // The quote in the number would break the statement if it were not escaped. No
            // document has this number, so no row is expected.
            TKalemSorgusu wanted{.AltFat = TAltFat(kind), .No = "F'1", .CariKod = "120001", .Yedek = options & 1 ? 'M' : QChar(), .Sube = "0", .Tam = bool(options & 2),
                                 .KalemDetay = bool(options & 4), .SahaEk = bool(options & 8), .Yalin = bool(options & 16)};
            QString sql;
            BuildKalemSelect(wanted, sql);
            try {
                CHECK(!q.RecSQL(sql + " Order By SIRA"));
                // Columns can be looked up without a row. KD_INCKEYNO must appear exactly when
                // details were asked for.
                if (options & 2 && !(options & 16))
                    CHECK(q.FindField("STOK_ADI") && q.FindField("ST_STOK_KODU") && bool(q.FindField("KD_INCKEYNO")) == bool(options & 4));
            } catch (const std::exception& error) {
                // Stops at the first error and prints the statement, so that it can be tried by
                // hand.
                std::printf("kind %d, options %d: %s\n%s\n", kind, options, error.what(), qPrintable(sql));
                failures++;
                return;
            }
        }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    // The statement takes company settings from the current session; without one, variants and
    // warehouse names would go untested.
    const SessionScope scope(session.get());
    for (const auto& test : {EveryKindHasItsStatement}) {
        const db::TestCase undone(database);
        test();
    }
    return failures;
}
