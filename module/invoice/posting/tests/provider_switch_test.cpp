// A company changes how its vouchers are made: documents posted the former way are corrected and cancelled, and nothing
// of them stays.
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"

struct TWay {
    const char* name;
    int integration, atOnce, reversed;
    char days;
};
static constexpr TWay ways[] = {{"rows", 0, 0, 0, 'H'}, {"rows for a ledger", 1, 0, 0, 'H'},
    {"rows, reversed", 1, 0, 1, 'H'}, {"at once", 1, 1, 0, 'H'}, {"vouchers of a day", 1, 1, 0, 'E'},
    {"at once, reversed", 1, 1, 1, 'H'}};

static void Choose(const TWay& way)
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    database.run("update tblparam set muhenteg=$1, muhcevrimici=$2, muhterskayit=$3",
        {std::to_string(way.integration), std::to_string(way.atOnce), std::to_string(way.reversed)});
    database.run("update tblmuhaprm set gunbazaktarim=$1", {std::string(1, way.days)});
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
}

// The ledger with what waits for it: each side adds up, and the customer owes the amount of the document.
static void Owes(const std::string& when, const char* amount)
{
    const QString ledger =
        "(select hes_kod account, case ba when '1' then tutar else -tutar end amount from tblmuhfis union all"
        " select heskod, case when mgecdk like '%B' then -tutar else tutar end from tblmuhagec where kayittipi in "
        "(1,2)) l";
    Expect(when.c_str(),
        "select trim_scale(coalesce(sum(amount) filter (where account like '120%'),0))||' "
        "'||trim_scale(coalesce(sum(amount),0)) from "
            + ledger,
        QString(amount) + " 0");
}

static void Save(TSampleDocument& document, const std::string& when, const char* amount)
{
    CHECK(document.Save() || document.Tell());
    Owes(when, amount);
}

static void Cancel(TSampleDocument& document, const std::string& when)
{
    CHECK(document.fat.Iptal(nullptr, false, false, true, fiDefault) || document.Tell());
    Owes(when, "0");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    for (const TWay& before : ways)
        for (const TWay& now : ways) {
            const std::string pair = std::string(before.name) + ", then " + now.name;
            for (const bool corrected : {true, false}) {  // in the end the number has been posted twice
                Choose(before);
                TSampleDocument d;
                d.Head("L00000000000001");
                d.Line("STK-001", 3, 10);
                d.Line("STK-002", 4, 10);
                Save(d, pair + ": saved", "84");
                Choose(now);
                if (corrected) {
                    d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 5;
                    Save(d, pair + ": corrected", "108");
                    Choose(before);
                    d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 1;
                    Save(d, pair + " and back: corrected", "60");
                }
                Cancel(d, pair + ": cancelled");
            }
            for (const char* table : {"muhagec", "muhfis", "muhfisek", "muhmas"})
                NeededSession().Connection().run("delete from tbl" + std::string(table));
        }
    return failures;
}
