// What stands against the cancellation of a document, and what stays when it goes.
#include "module/core/session/login.h"
#include "module/invoice/posting/sample_document.h"
#include "platform/database/test_database.h"

static void Run(const char* sql) { NeededSession().Connection().run(sql); }

static void ShippedOrder()
{
    const ProgramScope program(KindProgram(afSSip));
    TSampleDocument order(afSSip);
    order.First("S00000000000001");
    order.fat.Ust.OnayNum = 77;
    CHECK(order.Save() || order.Tell());
    Run("insert into tblsevktra (sipno,tip) values ('S00000000000001',1)");
    Run("insert into tblworkflowtra (sube_kodu,onaynumarasi,durumu) values (0,77,'B'),(0,77,'O'),(0,78,'B')");
    const auto cancel = [&] { return order.fat.Iptal(nullptr, false, false, true, fiDefault); };
    CHECK(!cancel() && order.errors.HataMesajiGetir().contains("Siparişin sevk kaydı var"));
    Expect("approvals of a refused cancellation", "select string_agg(durumu,'' order by inckeyno) from tblworkflowtra", "BOB");
    Run("delete from tblsevktra");
    CHECK(cancel() || order.Tell());
    Expect("approvals", "select string_agg(durumu,'' order by inckeyno) from tblworkflowtra", "SOB");
}

// The invoice goes with its waybills, but not with one that the tax office knows.
static void SentWaybill()
{
    const QDateTime today = QDate::currentDate().startOfDay();
    for (const bool sent : {false, true}) {
        {
            const ProgramScope program(KindProgram(afSIrs));
            TSampleDocument waybill(afSIrs);
            waybill.First("W00000000000001");
            waybill.fat.Prm.IrsSaklansin = 'E';
            CHECK(waybill.Save() || waybill.Tell());
            TFaturaDocNumber next(&waybill.errors);
            TGnlFatNo number = "A00000000000001";
            CHECK((waybill.Load("W00000000000001") && waybill.fat.Irs_Fat(number, afSFat, &next, today, today, false, 0)) || waybill.Tell());
        }
        if (sent)
            Run("insert into tblefatura (sube_kodu,ftirsip,fatirs_no,cari_kodu,yedek4) values (0,'3','W00000000000001','120001',3)");
        TSampleDocument invoice;
        invoice.fat.Prm.EIRSALIYE = true;
        CHECK((invoice.Load("A00000000000001") && invoice.fat.Iptal(nullptr, false, false, true, fiDeleteAll)) || invoice.Tell());
        Expect("waybills", "select count(*)||' '||(select count(*) from sthar where sthar_ftirsip='3' and sthar_gcmik>0) from fatuirs", sent ? "1 3" : "0 0");
    }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    ShippedOrder();
    SentWaybill();
    return failures;
}
