// Two orders go by dispatch, truck and two waybills into one invoice: at each step what is open, and at the end what
// the customer owes is what he ordered.
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/dispatch/engine/dispatch_states.h"
#include "module/dispatch/screens/loading/tests/shipped_goods.h"
#include "module/invoice/posting/tests/line_editor.h"

// One group of figures per order line, by fisno. The first grows when a waybill is made, the
// second is what is under way, the third is the sum of both at each step below, and the fourth is
// what is left of miktar. With 6 of 10 gone out by waybill and none under way, a group reads
// 6/0/6/4.
static void ExpectOpen(const char* step, const char* expected)
{
    Expect(step,
        "select string_agg(concat_ws('/', trim_scale(tesmiktar), trim_scale(toplam3), trim_scale(sevkmiktar),"
        " trim_scale(miktar - tesmiktar - toplam3)), ' ' order by fisno) from sevksiparis",
        expected);
}

// The table goes into the statement as plain text, so a caller may add a where clause to it, as
// main does to tell the invoice from its waybills.
static void ExpectTotals(const char* what, const char* table, const char* expected)
{
    Expect(what,
        QString("select string_agg(concat_ws('/', trim_scale(kdv), trim_scale(geneltoplam)), ' ' order by fatirs_no)"
                " from %1")
            .arg(table),
        expected);
}

static void SaveOrders()
{
    const auto numbered = [](TGnlFat& order) {
        order.Ust.Tipi = ftAcik;
        order.FGnlKalemler.IlkKalem()->STra_SIPKONT = 1;
    };
    SaveOrder("1", "120001", {{"STK-001", 10, 100}}, [&](TGnlFat& order) {
        numbered(order);
        // 10 % off 1,000 leaves the 900. The 30 carries no VAT, so the total is 900 + 180 + 30 =
        // 1,110.
        order.Ust.Gen_Isk[1].Oran = 10;
        order.Ust.Fat_AltM[1] = 30;
    });
    SaveOrder("2", "120001", {{"STK-003", 10, 100}}, numbered);
    // 900 with 20 % VAT and 30 of freight; 1,000 with 10 %.
    ExpectTotals("ordered", "tblsipamas", "180/1110 100/1100");
    ExpectOpen("ordered", "0/0/0/10 0/0/0/10");
}

// Eight lamps are dispatched and six fit onto the truck; the rest of that line is closed.
static std::vector<int> LoadMost()
{
    // Changes the first line, which is expected to be the lamps because order 1 is named first,
    // and completes the document after that.
    const auto change = [](TShippingOrder& document, double quantity) {
        TSevkTra line = document.Lines()[0];
        line.MIKTAR = quantity;
        document.SaveLine(line);
        document.Complete();
    };
    TShippingOrder dispatch(stSevk, GetFatParam(afSSip)), loading(stYukleme, GetFatParam(afSSip));
    dispatch.Open(dispatch.NextNumber());
    TRiskListesi risk({}, dispatch.Prm, stSevk);
    dispatch.AddLines(LinesOfOrders({PaddedNumber("1"), PaddedNumber("2")}, nullptr), risk);
    change(dispatch, 8);
    ExpectOpen("dispatched", "0/8/8/2 0/10/10/0");
    loading.Open(loading.NextNumber());
    loading.Ust.KAMYONNO = "06 TIR 2";
    loading.AddLines(LinesOf(stSevk, dispatch.Ust.BELGENO), risk);
    change(loading, 6);
    // Six of the eight dispatched lamps are loaded. Closing the dispatch line gives the other two
    // back to the order, so its rest becomes 10 - 6 = 4 and not 2.
    SetDispatchLinesClosed(dispatch.Ust.BELGENO, {dispatch.Lines()[0].INCKEYNO}, true);
    ExpectOpen("loaded", "0/6/6/4 0/10/10/0");
    return LinesOf(stYukleme, loading.Ust.BELGENO);
}

// Six lamps are on the truck: the customer can't want less any more.
static void NoLessThanLoaded()
{
    const ProgramScope program(KindProgram(afSSip));
    TSampleDocument order(afSSip);
    CHECK(order.Load(qPrintable(PaddedNumber("1"))));
    const TLineEditor editor(order.fat);
    // Five is below the six already loaded, so Save has to fail and its message has to name the
    // stock.
    order.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = 5;
    CHECK(!order.Save() && order.errors.HataMesajiGetir().contains("STK-001: Miktar"));
}

int main()
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 61);
    RunSql("update tblparam set satism_hes_kod_1 = '760-01-010'");  // of the freight
    // The session logged in before the update above, so its parameters are filled again.
    session->ParamDoldur();
    AddTrucks();
    SaveOrders();

    const std::vector<int> loaded = LoadMost();
    NoLessThanLoaded();
    CHECK(MakeDocumentsOfLoadings(loaded, RunOf(afSIrs)).documents == 1);
    ExpectOpen("first waybill", "6/0/6/4 10/0/10/0");
    // A second trip takes what order 1 has left, the 4 lamps.
    CHECK(MakeDocumentsOfLoadings(Load({PaddedNumber("1")}), RunOf(afSIrs)).documents == 1);
    ExpectOpen("second waybill", "10/0/10/0 10/0/10/0");
    // 540 and 1,000 with their VAT and 18 of the freight; then 360 and 12.
    ExpectTotals("waybills", "tblfatuirs", "208/1766 72/444");
    Expect("left the warehouse",
        "select string_agg(stok_kodu||' '||trim_scale(top_cikis_mik), ', ' order by stok_kodu) from tblstokph"
        " where depo_kodu = 1 and sube_kodu = 0",
        "STK-001 10, STK-003 10");

    TSampleInvoicing invoicing;
    invoicing.options.Kirilim = bulk_invoicing::byCustomer;
    // Both waybills are of customer 120001, so they make one invoice, and none may stay listed for
    // another run.
    CHECK(invoicing.All() == 1 && invoicing.Listed().empty());
    // 208 + 72 = 280 and 1,766 + 444 = 2,210, the same as the two orders' 1,110 + 1,100.
    ExpectTotals("invoice", "tblfatuirs where ftirsip = '1'", "280/2210");
    Expect("owed", "select trim_scale(sum(borc)) from tblcahar", "2210");
    // Still the 10 + 10 of the waybills: invoicing them must not take the goods out of stock
    // again.
    Expect("moved once", "select trim_scale(sum(top_cikis_mik)) from tblstokph where depo_kodu = 1 and sube_kodu = 0",
        "20");
    ExpectOpen("invoiced", "10/0/10/0 10/0/10/0");
    return failures;
}
