// What is left: of a stock in its warehouses, of a contract, for the open orders.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/stock/balance.h"
#include "module/stock/connection_balance.h"
#include "module/stock/order_fulfilment.h"
#include "module/stock/price_groups.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include <set>
#include <thread>

// Runs one statement on the test database. The rows stay for the tests that follow, so each test
// uses stock codes or warehouses whose figures the others do not disturb.
static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// Checks shortages per warehouse, first without regard to the course of time, then for a
// withdrawal dated before later movements. The figures include what the test database already
// holds: warehouse 11 shows 9 of STK-001 although only 5 are added here.
static void Shortfalls()
{
    // The four warehouses differ in their flags. In 11 eksibakiye is 'H', so a shortage is
    // reported but allowed; in the others it is 'E' and the shortage is refused, also where
    // emanetdepo is set or s_yedek2 is null.
    Run("insert into tblstokdp (sube_kodu,depo_kodu,s_yedek2,c_yedek2,eksibakiye,emanetdepo) values "
        "(0,11,'P','E','H',null), (0,12,'P','E','E',null), (0,13,'P','E','E','E'), (0,14,null,'H','E',null)");
    // The 3 for warehouse 12 arrive only on 1 May, which the dated case below depends on.
    Run("insert into tblsthar (sube_kodu,stok_kodu,depo_kodu,sthar_gckod,sthar_gcmik,sthar_tarih) values "
        "(0,'STK-001',11,'G',5,'2026-01-01'), (0,'STK-001',12,'G',3,'2026-05-01'), "
        "(0,'STK-001',13,'G',1,'2026-01-01')");
    // Each case gives the quantity taken, the answer and the exact text. Warehouse 12 holds 9:
    // taking 9 leaves 0 and no text, taking 10 leaves -1. On 1 February the 3 of May are not there
    // yet, so 8 out of 6 leaves -2.
    const struct {
        const char* stock;
        int warehouse;
        double taken;
        QDateTime date;
        bool allowed;
        const char* text;
    } cases[] = {{"STK-001", 12, 9, {}, true, ""},
        {"STK-001", 12, 10, {}, false, "Stok STK-001, depo 12: bakiye -1 olur."},
        {"STK-001", 11, 10, {}, true, "Stok STK-001, depo 11: bakiye -1 olur."},
        {"STK-001", 12, 8, DateOf(2026, 2, 1), false, "Stok STK-001, depo 12: bakiye -2 olur."},
        {"STK-001", 13, 2, {}, false, "Stok STK-001, depo 13: bakiye -1 olur."},
        {"STK-001", 14, 2, {}, false, "Stok STK-001, depo 14: bakiye -2 olur."},
        {"STK-002", 12, 2, {}, false, "Stok STK-002, depo 12: bakiye -2 olur."}};
    // The quantity goes in as two items, the second with its code in lower case: 10 becomes 9 and
    // 1. The expected text comes out only if both are added up under one stock. GetBalances has to
    // run between AddItem and CheckBalances.
    for (const auto& each : cases) {
        TItemBalance balances({.Branch = 0, .Date = each.date});
        balances.AddItem(each.stock, {}, each.warehouse, each.taken - 1, 'C');
        balances.AddItem(QString(each.stock).toLower(), {}, each.warehouse, 1, 'C');
        balances.GetBalances(true);
        QString text;
        // Verdict and text are compared together, because warehouse 11 must answer true and still
        // name its shortage. A mismatch is printed and counted, and the remaining cases go on.
        if (balances.CheckBalances(false, text) != each.allowed || text != each.text)
            std::printf("%g of warehouse %d: %s\n", each.taken, each.warehouse, qPrintable(text)), failures++;
    }
    TXQuery q;
    CHECK(StokBakiyeGetir(q, {.StokKod = "STK-001", .SubeKod = 0, .DepoKod = 11}) == 9);
    CHECK(StokBakiyeGetir(q, {.StokKod = "STK-001", .SubeKod = 0, .DepoKod = 13}) == 1);
    // Without any options or items GetBalances must raise a warning rather than return an empty
    // result.
    CHECK_RAISES(EKorvanWarning, TItemBalance({}).GetBalances(true));

    // Ten came on the first, ten left on the fifth, ten came on the ninth: nothing can leave on the third.
    Run("insert into tblsthar (sube_kodu,stok_kodu,depo_kodu,sthar_gckod,sthar_gcmik,sthar_tarih) values "
        "(0,'STK-006',12,'G',10,'2026-03-01'), (0,'STK-006',12,'C',10,'2026-03-05'), "
        "(0,'STK-006',12,'G',10,'2026-03-09')");
    // A dated question gives the lowest balance from that day on, not the balance of the day. On
    // the 1st ten are there, but the 5th brings the stock down to 0, so the answer is 0; from the
    // 9th it stays at 10. The single and the list query must agree.
    const std::pair<int, double> days[] = {{1, 0}, {3, 0}, {5, 0}, {9, 10}};
    for (const auto& [day, least] : days) {
        const TBakiyeSorgusu question{.StokKod = "STK-006", .SubeKod = 0, .DepoKod = 12, .Tarih = DateOf(2026, 3, day)};
        CHECK(StokBakiyeGetir(q, question) == least && StokBakiyeleriGetir(q, {question}).front() == least);
    }
    // What came on the first may come on the fifth instead, not later.
    for (const auto& [until, allowed] : {std::pair{5, true}, {6, false}}) {
        // The ten are missing from Date up to, but not including, Until. With Until on the 5th
        // they are back when the ten leave, so the balance never falls below 0. With Until on the
        // 6th the 5th would end at -10, which is refused.
        TItemBalance missing({.Branch = 0, .Date = DateOf(2026, 3, 1), .Until = DateOf(2026, 3, until)});
        missing.AddItem("STK-006", {}, 12, 10, 'C');
        missing.GetBalances(true);
        QString text;
        CHECK(missing.CheckBalances(false, text) == allowed);
    }
}

// Ten are there. An order keeps eight, of which two were delivered; a dispatch holds three of the rest already.
static void KeptForOrders()
{
    // Only the first order line may keep stock. The lines of 50 differ from it in sthar_sip_turu
    // or sthar_htur, and counting either would push the results far below zero.
    Run("insert into tblsthar (sube_kodu,stok_kodu,depo_kodu,sthar_gckod,sthar_gcmik) values (0,'AYR',12,'G',10)");
    Run("insert into tblsipatra (sube_kodu,fisno,stra_sipkont,stok_kodu,depo_kodu,sthar_ftirsip,sthar_gckod,sthar_htur,"
        "sthar_sip_turu,sthar_gcmik,firma_dovtut) values (0,'A1',1,'AYR',12,'6','C','H','S',8,2), "
        "(0,'A1',2,'AYR',12,'6','C','H','B',50,0), (0,'A1',3,'AYR',12,'6','C','K','S',50,0)");
    // Asks the same question through the single and the list query and returns the answer. With
    // served set, what orders keep is not taken off, but what a dispatch holds still is.
    const auto left = [](bool served) {
        TXQuery q;
        const TBakiyeSorgusu question{.StokKod = "AYR", .SubeKod = 0, .DepoKod = 12, .SiparisAyirma = served};
        const double one = StokBakiyeGetir(q, question);
        CHECK(one == StokBakiyeleriGetir(q, {question}).front());
        return one;
    };
    CHECK(left(false) == 10);  // the company does not use it
    // Tables are changed directly here, so ForgetParamQueries has to follow before the new value
    // is relied on.
    Run("update tblsfatuprm set stok_ayir='E'");
    ForgetParamQueries();
    // Eight ordered less two delivered keeps 6, so 10 - 6 = 4 are free. With served set all 10
    // are.
    CHECK(left(false) == 4 && left(true) == 10);
    Run("insert into tblsevktra (sube_kodu,tip,belgeno,sira,sipno,sipkont,stokkodu,depo,miktar,c_yedek2) values "
        "(0,1,'D1',1,'A1',1,'AYR',12,3,'S')");
    // The three in the dispatch belong to the six already kept, so the first answer stays 4 and
    // they are not taken off twice. With served set only the dispatch counts: 10 - 3 = 7.
    CHECK(left(false) == 4 && left(true) == 7);
    // The tests after this one share the database and expect no stock to be kept, so the switch
    // goes back.
    Run("update tblsfatuprm set stok_ayir='H'");
    ForgetParamQueries();
}

// Follows the money left on contract 1001, which starts at 50000, through a delivery, a return, an
// open order and later price differences.
static void Contract()
{
    // Twelve are ordered at 50 net and 20 percent tax, two of them free, so one piece weighs 60 on
    // the contract.
    Run("insert into tblsipatra "
        "(sube_kodu,fisno,stra_sipkont,stok_kodu,sthar_ftirsip,sthar_gckod,sthar_htur,sthar_gcmik,"
        "sthar_malfisk,sthar_nf,sthar_kdv,baglanti_no) values (0,'S1',1,'STK-003','6','C','H',12,2,50,20,1001)");
    // Four delivered take 4 x 60 = 240 off, and the one that came back returns 60.
    Run("insert into tblsthar (sube_kodu,sthar_sipnum,stra_sipkont,stok_kodu,sthar_ftirsip,sthar_gckod,sthar_htur,"
        "sthar_gcmik,sthar_nf,sthar_kdv,baglanti_no) values (0,'S1',1,'STK-003','1','C','J',4,50,20,1001),"
        " (0,null,0,'STK-003','2','G','L',1,50,20,1001)");
    // The third member is false here, which leaves the open order out. By default it counts: 12 -
    // 4 = 8 open pieces take another 8 x 60 = 480.
    CHECK(GetConnectionBalance({1001, 'C', false}) == 50000 - 240 + 60);
    CHECK(
        GetConnectionBalance({1001, 'C'}) == 50000 - 240 + 60 - 480);  // 8 of 12; the net price is the free ones', too
    // These rows have no quantity, so only their amount with tax counts: -100 becomes -120 and 50
    // becomes +60. The row of type 'A' must change nothing.
    Run("insert into tblsthar (sube_kodu,stok_kodu,sthar_ftirsip,sthar_gckod,sthar_htur,sthar_gcmik,sthar_nf,sthar_kdv,"
        "baglanti_no) values (0,'STK-003','1','G','E',0,-100,20,1001), (0,'STK-003','2','G','E',0,50,20,1001),"
        " (0,'STK-003','A','G','E',0,-100,20,1001)");  // what they cost more since, less, and a waybill's that is
                                                       // billed
    CHECK(GetConnectionBalance({1001, 'C', false}) == 50000 - 240 + 60 - 120 + 60);
    CHECK(CheckConnectionSide(1001, false) == TConnectionSide::Other);
}

// Hands ten in stock to orders by their due date, then covers what is left from expected receipts,
// and last from what has to be made or bought.
static void Fulfilment()
{
    Run("insert into tblsthar (sube_kodu,stok_kodu,depo_kodu,sthar_gckod,sthar_gcmik) values (0,'STK-004',1,'G',10)");
    // The due date in sthar_testar decides the order, so B comes before A. CLOSED has another
    // sthar_htur and LATER falls after the limit of 31 December 2026; neither may appear. BUY
    // brings 2.
    Run("insert into tblsipatra (sube_kodu,depo_kodu,stok_kodu,stra_sipkont,sthar_tarih,fisno,sthar_gckod,sthar_htur,"
        "sthar_gcmik,sthar_testar) select 0,1,'STK-004',1,'2026-01-01',* from (values ('A','C','H',6,date "
        "'2026-03-01'),"
        " ('B','C','H',8,'2026-02-01'), ('C','C','H',3,'2026-04-01'), ('CLOSED','C','K',9,'2026-02-01'),"
        " ('LATER','C','H',9,'2027-01-01'), ('BUY','G','H',2,'2026-02-01')) v");
    // With the 2 of BUY this work order makes 5 expected later.
    Run("insert into tblisemri (isemrino,subekodu,stok_kodu,miktar) values ('W1',0,'STK-004',3)");
    const TPlanlamaSorgusu wanted{
        .StokKodu = "STK-004", .IlkDepo = -1, .SonDepo = -1, .SinirTarihi = DateOf(2026, 12, 31)};
    // Built twice on purpose: the second run must replace the rows of the first, or each order
    // would be listed twice below.
    BuildPlanningReport(wanted);
    BuildPlanningReport(wanted);
    // ForWorker is called in the capture, so still on this thread, where the session is in scope;
    // the worker then needs a scope of its own. The join lets its report for STK-001 finish before
    // the rows are read, and they must still be those of STK-004.
    std::jthread([session = NeededSession().ForWorker()] {  // somebody else asks meanwhile
        const SessionScope own(session.get());
        BuildPlanningReport({.StokKodu = "STK-001"});
    })
        .join();
    // B takes 8 of 10. A gets the last 2 and 4 of the 5 expected. C gets the 1 that remains and
    // lacks 2, which must be made or bought. The running stock is 10 - 8 = 2, then -4, then -7.
    Expect("lines",
        "select string_agg(concat_ws(' "
        "',sipno,teslim_et::int,sonra_bak::int,sonra_teslim_et::int,kalan_mussip_bak::int,"
        "kalan_stok_bak::int,uret_satin_al::int),', ' order by testar) from planlama_raporu_detay",
        "B 8 0 0 0 2 0, A 2 4 4 0 -4 0, C 0 3 1 2 -7 2");
    // The totals of the three lines: 8 + 6 + 3 = 17 ordered, 10 delivered now, 5 later, 2 still to
    // come from elsewhere.
    Expect("stock",
        "select string_agg(concat_ws(' ',stok_kodu,musteri_sip_bak::int,stok_bak::int,sonra_giris::int,teslim_et::int,"
        "sonra_teslim_et::int,uret_satin_al::int,siparis_al::int),',') from planlama_raporu_icmal",
        "STK-004 17 10 5 10 5 2 0");
}

// Ten lamps each: four came back of ten that were delivered; four were dispatched and are delivered; three are on the
// truck. The supplier has an order of the same number: ten came, and three went back.
static void FulfilmentOfDeliveries()
{
    Run("insert into tblsthar (sube_kodu,stok_kodu,depo_kodu,sthar_gckod,sthar_gcmik) values (0,'STK-005',1,'G',100)");
    // Type '6' is the customer's order and '7' the supplier's, both numbered T1, so deliveries
    // must be matched by type as well as by number.
    Run("insert into tblsipatra "
        "(sube_kodu,depo_kodu,stok_kodu,stra_sipkont,sthar_tarih,fisno,sthar_ftirsip,sthar_gckod,"
        "sthar_htur,sthar_gcmik) select 0,1,'STK-005',1,'2026-01-01',* from (values ('T1','6','C','H',10),"
        " ('T1','7','G','H',10), ('T2','6','C','H',10), ('T3','6','C','H',10)) v");
    Run("insert into tblsthar (sube_kodu,stok_kodu,depo_kodu,sthar_ftirsip,sthar_gckod,sthar_gcmik,sthar_sipnum,"
        "stra_sipkont,i_yedek8) values (0,'STK-005',1,'3','C',10,'T1',1,0), (0,'STK-005',1,'3','G',4,'T1',1,255),"
        " (0,'STK-005',1,'4','G',10,'T1',1,0), (0,'STK-005',1,'4','C',3,'T1',1,255), "
        "(0,'STK-005',1,'3','C',4,'T2',1,0)");
    // D2 and D3 are dispatched, and Y2 and Y3 refer to them. Only Y2 has irsflag 1, so its four
    // are the ones already delivered, while the three of D3 are still on their way.
    Run("insert into tblsevktra (sube_kodu,tip,belgeno,sira,sipno,sipkont,stokkodu,depo,miktar,irsflag) values"
        " (0,1,'D2',1,'T2',1,'STK-005',1,4,null), (0,3,'Y2',1,'D2',1,'STK-005',1,4,1),"
        " (0,1,'D3',1,'T3',1,'STK-005',1,3,null), (0,3,'Y3',1,'D3',1,'STK-005',1,3,0)");
    BuildPlanningReport({.StokKodu = "STK-005", .SinirTarihi = DateOf(2026, 12, 31)});
    // T1 has 10 - 4 = 6 delivered. T2's four delivered and four dispatched are the same pieces, so
    // 6 remain and not 2. T3 has three under way, which leaves 7.
    Expect("delivered, dispatched, needed",
        "select string_agg(concat_ws(' ',sipno,mus_tes_mik::int,sevk_mik::int,musteri_sip_bak::int,teslim_et::int),', '"
        " order by sipno) from planlama_raporu_detay",
        "T1 6 0 4 4, T2 4 4 6 6, T3 0 3 7 7");
    // 100 less 10, 4 back, 10 more less 3, less 4: 97, three of which are on the truck
    Expect("stock",
        "select concat_ws(' ',stok_bak::int,sevkson_stok_bak::int,sevkson_musteri_sip_bak::int,satici_sip_bak::int)"
        " from planlama_raporu_icmal",
        "97 94 17 3");
}

static void GroupPrices()
{
    Run("insert into tblstokfiat (stokkodu,a_s,fiyatgrubu,bastar,sube_kodu,fiyat1,olcubr) values "
        "('TKP-001','S','KURUM','2026-01-01',-1,29000,1), ('TKP-001','S','KURUM','2030-01-01',-1,99000,1)");
    // Lists group and first price in the order returned, so the checks below also test the order.
    // The group without a name shows as a leading space.
    const auto prices = [](const char* group) {
        QStringList found;
        for (const TGrupFiyati& row : ReadGroupPrices({"TKP-001", 'S', DateOf(2026, 6, 1), group}))
            found += row.FiyatGrubu + ' ' + QString::number(row.Fiyatlar[0]);
        return found.join(',');
    };
    // On 1 June 2026 the price of 29000 holds and the 99000 of 2030 does not yet. A named group
    // gives only its own price, an empty one gives all groups.
    CHECK(prices("KURUM") == "KURUM 29000" && prices("") == " 30000,BAYI 27000,KURUM 29000");
    // After this write a named group brings the others too, with the one asked for in front.
    WriteSetting("FATURA", "TUMFIYATGRUP", "");
    CHECK(prices("KURUM") == "KURUM 29000,BAYI 27000, 30000");
}

// Special prices of variants hold for their days only.
static void VariantPrices()
{
    // On 1 June 2026 the first row has ended, the second is open-ended and holds, and the third
    // has not begun.
    Run("insert into tblesnozfiy (stok_kodu,a_s,fiyatgrubu,bastar,bittar,fiyat1) values "
        "('TKP-001','S','KURUM','2010-01-01','2020-12-31',1), ('TKP-001','S','KURUM','2026-01-01',null,2),"
        "('TKP-001','S','KURUM','2031-01-01',null,3)");
    std::set<double> found;
    for (const TGrupFiyati& row : ReadGroupPrices({"TKP-001", 'S', DateOf(2026, 6, 1), "KURUM"}))
        found.insert(row.Fiyatlar[0]);
    // The 29000 is the row GroupPrices inserted, so that test has to run first. A set ignores
    // order and repeats.
    CHECK((found == std::set<double>{2, 29000}));
}

// Runs the tests in a fixed order on one database and returns the number of failures, so 0 means
// success. The database is declared first and therefore outlives the sessions and scopes.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope scope(session.get());
    for (const auto test : {Shortfalls, KeptForOrders, Contract, Fulfilment, FulfilmentOfDeliveries, GroupPrices})
        test();
    // Left in place, the setting would add 27000 and 30000 to what VariantPrices finds.
    RemoveSetting("FATURA", "TUMFIYATGRUP");
    Run("update tblstokparam set esnekyap='E'");
    // Logs in again after the change of tblstokparam, and the new scope puts this session in place
    // of the first for the last test.
    const auto variants = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope withVariants(variants.get());
    VariantPrices();
    return failures;
}
