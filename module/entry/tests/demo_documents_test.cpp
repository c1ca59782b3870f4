// The documents that an installation's demo company begins with.
#include "module/core/session/tests/as_program.h"
#include "module/entry/demo_documents.h"
#include "module/core/session/login.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"

// Makes the demo documents in a fresh test database and reads the outcome with SQL. A constraint
// lets the first attempt fail; after it is dropped, two calls follow each other before anything is
// counted, so documents made twice would show in the numbers. The later checks look at deliveries,
// own fields, withheld amounts, the ledger and stock.
int main()
{
    const db::TestDatabase database;
    db::AddShowcase(database.login());
    db::AddTradingPartner(database.login());
    const auto session = LogIn({.user = "memur", .password = "memur"}, database.login());
    const SessionScope inForce(session.get());

    // One sale cannot be saved: nothing stays, and the next start tries again.
    RunAsProgram("alter table tblfatuirs add constraint broken check (fatirs_no <> 'F00000000000003')");
    bool failed = false;
    try {
        AddDemoDocuments(TDemoExtent::TwoMonths);
    } catch (const std::exception&) {
        failed = true;
    }
    CHECK(failed);
    // None at all may be left, not just the third invoice missing: whatever was saved before the
    // failure has to go with it.
    Expect("after a failure", "select count(*) from tblfatuirs", "0");
    // Must go before the next attempt, which would otherwise fail on the same number.
    RunAsProgram("alter table tblfatuirs drop constraint broken");

    AddDemoDocuments(TDemoExtent::TwoMonths);
    AddDemoDocuments(TDemoExtent::TwoMonths);
    Expect("invoices and open waybills",
        "select string_agg(ftirsip||':'||n, ' ' order by ftirsip) from (select ftirsip, count(*) n from tblfatuirs "
        "where ftirsip in ('1','2','3','4') group by 1) kinds",
        "1:16 2:9 3:1 4:1");
    Expect("finished", "select count(*) from tblfatuirs where update_kodu = 'Y'", "0");
    Expect("lamps delivered",
        "select string_agg(trim_scale(coalesce(firma_dovtut, 0))::text, ' ' order by fisno) from tblsipatra "
        "where stok_kodu = 'STK-001'",
        "40 10 30 0 40 30");
    Expect("required own fields",
        "select (select string_agg(musteriref_6, ' ' order by fatirs_no) from tblsipamassahaek)||'; '||"
        "(select string_agg(kolisayisi_6::text, ' ' order by refinckeyno) from tblsipatrasahaek)",
        "SA-101 SA-102 SA-103 SA-104; 4 1 1 2 4 1 1 2");
    Expect("withheld",
        "select string_agg(trim_scale(fat_altm2)::text, ' ' order by fatirs_no) from tblfatuirs where fat_altm2 <> 0",
        "-500 -525 -550");
    // Amounts of both kinds are added up as they are stored, so one missing or changed on either
    // side leaves a remainder.
    Expect("the ledger", "select trim_scale(sum(tutar))::text from tblmuhagec where kayittipi in (1, 2)", "0");
    Expect("no stock below nothing",
        "select count(*) from tblstokph where top_cikis_mik > top_giris_mik and stok_kodu <> 'STK-004'", "0");
    return failures;
}
