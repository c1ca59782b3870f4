// What a cash register that keeps dollars gets of an invoice, whatever its goods are priced in. The ledger agrees.
#include "module/core/session/login.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"

namespace {
struct TPriced {
    double price;  // in the currency
    int currency = 0;
    double rate = 1;
};
struct TCase {
    const char* what;
    std::vector<TPriced> goods;
    const char *lira, *dollars;  // with VAT of 20 %
    TAltFat kind = afSFat;
};
}

static const char* const kCash =
    "select concat_ws(' ', trim_scale(sum(case io when 'G' then tutar else -tutar end)),"
    " trim_scale(sum(case io when 'G' then doviztut else -doviztut end))) from tblkasa where fisno='NUMBER'";
static const char* const kLedger =
    "select concat_ws(' ', trim_scale(sum(case when mgecdk like '%B' then -tutar else tutar end)),"
    " trim_scale(sum(case when (tutar>0)=(mgecdk like '%B') then -dovtut else dovtut end)))"
    " from tblmuhagec where heskod='100-01-001' and entegrefkey like '%NUMBER%'";

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    TKorvanBaseDbConnection& connection = NeededSession().Connection();
    connection.run("update doviz set dov_alis=40, dov_satis=40 where sira=1");
    connection.run("update tblkasamas set dovizli='E', doviztipi=1 where ksmas_kod='00'");
    const TPriced lira{1000}, dollars{50, 1, 40}, agreed{50, 1, 41}, euros{10, 2, 50};
    const TCase cases[] = {
        {"priced in lira", {lira}, "1200", "30"},
        {"in dollars, at another rate than the day's", {agreed}, "2460", "60"},
        {"in both", {dollars, lira}, "3600", "90"},
        {"lira first", {lira, dollars}, "3600", "90"},
        {"in both, at the agreed rate", {lira, agreed}, "3660", "89.27"},
        {"in euros", {euros}, "600", "15"},
        {"bought", {lira}, "-1200", "-30", afAFat},
    };
    int number = 0;
    for (const TCase& c : cases) {
        const ProgramScope program(KindProgram(c.kind));
        const QString name = "K" + QString::number(++number).rightJustified(14, '0');
        TSampleDocument d(c.kind);
        d.Head(name.toLatin1());
        d.fat.Ust.Tipi = ftKapali;
        d.fat.Ust.KasaKodu = "00";
        for (const TPriced& goods : c.goods) {
            d.Line("STK-001", 1, goods.price * goods.rate);
            TGnlKalem& line = *d.fat.FGnlKalemler.SonKalem();
            line.STra_DOVTIP = goods.currency;
            line.STra_DOVFIAT = goods.currency ? goods.price : 0;
        }
        CHECK(d.Save() || d.Tell());
        const QString expected = QString(c.lira) + ' ' + c.dollars;
        for (const char* sql : {kCash, kLedger})
            Expect(c.what, QString(sql).replace("NUMBER", name), expected);
    }
    return failures;
}
