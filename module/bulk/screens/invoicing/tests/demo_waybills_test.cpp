// The demo company as it is installed has what the bulk programs need.
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/bulk/engine/tools/document_flow.h"
#include "module/entry/demo_documents.h"
#include "platform/database/schema.h"

int main()
{
    const db::TestDatabase database;
    db::AddShowcase(database.login());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    AddDemoDocuments();
    CHECK(TDocumentFlow({"R00000000000006", "A", "120001"}).Items.size() == 7);  // from the request to the invoice
    Expect(
        "freight to be spread", "select sthar_bruttut::int from hizmetmasrafsthar where dagitilanmasraf = 0", "1800");
    Expect("archived", "select count(*) from silinenkayitlar", "1");
    for (const TAltFat kind : {afSFat, afAFat}) {
        TSampleInvoicing sample(kind);
        // Both kinds start from the same number, grouping and exchange rate choice, so that the
        // kind is all that differs between the two passes.
        sample.options.FatNo = "T00000000000001";
        sample.options.Kirilim = bulk_invoicing::byCustomer;
        sample.options.KurTipi = 2;
        // The left side of && is evaluated first, so Listed() is read after All() has returned.
        CHECK(sample.All() > 0 && sample.Listed().empty());
    }
    // Both entry types go into one sum, so zero means that they cancel out. trim_scale drops
    // trailing zeros, which turns 0.00 into 0; a table without such rows would give null and not
    // pass.
    Expect("the ledger", "select trim_scale(sum(tutar))::text from tblmuhagec where kayittipi in (1, 2)", "0");
    return failures;
}
