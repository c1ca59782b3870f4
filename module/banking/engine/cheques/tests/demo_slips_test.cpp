// The portfolio that the demo company begins with.
#include "module/banking/engine/cheques/demo_slips.h"
#include "module/banking/engine/cheques/tests/sample_slips.h"
#include "module/core/session/login.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"

int main()
{
    const db::TestDatabase database;
    db::AddShowcase(database.login());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // The slips have to be added without a question to the user.
    const NoDialogScope noQuestions;
    // The counts below are those of whole tables, so they hold only if the showcase brings no
    // cheques of its own.
    Expect("the showcase has none", "select count(*) from tblmcek", "0");
    AddDemoSlips();
    // Place and state, then how many: 1 + 4 + 1 + 1 make seven cheques, one of them in state P.
    Expect("cheques",
        "select string_agg(n, ' ' order by n) from (select sc_yeri||sc_sondur||':'||count(*) n from mcek group by "
        "sc_yeri, sc_sondur) p",
        "CB:1 PB:4 PP:1 TB:1");
    Expect("notes", "select count(*)||' '||count(*) filter (where sc_sondur='P') from msen", "3 1");
    // One letter for each slip: there are four, and all are completed.
    Expect("slips", "select string_agg(bordrotamamlandi, '') from bordromas", "EEEE");
    // 24000 + 7500, 13500, and 1000 dollars at 42
    Expect("credits",
        "select string_agg(cari_kod||' '||t, ', ' order by cari_kod) from (select cari_kod, trim_scale(sum(alacak)) t "
        "from cahar"
        " where ent_ref_key like '0_A%' group by cari_kod) c",
        "120001 31500, 120002 13500, 120003 42000");
    // Debits are positive and credits negative, so a ledger that balances adds up to 0.
    Expect("the ledger", "select trim_scale(sum(tutar)) from tblmuhagec where kayittipi in (1, 2)", "0");
    return failures;
}
