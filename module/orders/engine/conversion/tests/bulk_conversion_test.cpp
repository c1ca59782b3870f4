#include "module/core/containers/record_tree.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/session/worker_thread.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/conversion/tests/foreign_trade.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/orders/engine/conversion/tests/sample_orders.h"
#include <latch>
#include <thread>
using namespace bulk_conversion;

// Lamps and chairs bear 20 % VAT.
static constexpr const char *lamp = "STK-001", *chair = "STK-002";

static QString Delivered()
{
    return Value(
        "select string_agg(trim_scale(coalesce(firma_dovtut,0))::text,' ' order by fisno,sira) from tblsipatra");
}

static void Groups()
{
    const TOrder a{.CustomerCode = "A"}, b{.CustomerCode = "B"}, other{.CustomerCode = "A", .SalePersonCode = "P"},
        gross{.CustomerCode = "A", .TaxIncluded = true}, described{.CustomerCode = "A", .Description = "x"};
    const TNewDocOptions merge{.MergeOrders = true}, anyone{.MergeOrders = true, .MergeDifferentSalesPerson = true};
    const struct {
        std::vector<TOrder> orders;
        TNewDocOptions options;
        size_t first;
    } cases[] = {{{a, a, b}, {}, 1}, {{a, a, b}, merge, 2}, {{a, b, a}, merge, 1}, {{a, other}, merge, 1},
        {{a, other}, anyone, 2}, {{a, gross}, anyone, 1}, {{a, described, a}, merge, 3}};
    for (const auto& each : cases)
        CHECK(FirstGroup(each.orders, each.options).size() == each.first);

    const TOrder planned{.CustomerCode = "A", .PaymentCode = "P"};
    std::vector<TOrder> alternating{planned, a, planned, a};  // equal ones share a document only side by side
    SortOrders(alternating, ttCustomerCode);
    CHECK(FirstGroup(alternating, merge).size() == 1);
}

static void List()
{
    SaveOrder("1", "120001", {{lamp, 10, 100, 2}});
    SaveOrder("2", "120002", {{lamp, 10, 100}}, [](TGnlFat& order) { order.Ust.Aciklama = "it's; here"; });
    for (const char* number : {"3", "4", "5", "6"})
        SaveOrder(number, "120001", {{lamp, 1, 100}});
    Database().run("update tblsipamas set tipi=case right(fatirs_no,1) when '3' then 3 when '4' then 1 else 6 end,"
                   " exporttype=case right(fatirs_no,1) when '5' then 5 else 1 end where fatirs_no::int>2");
    TSampleRun invoices, waybills(afSIrs);
    CHECK_TEXT(invoices.Listed(), "1 5 2");
    CHECK(invoices.engine.GetOrderList(invoices.filter, invoices.options)[0]->TotalQuantity == 12);
    CHECK_TEXT(waybills.Listed(), "1 5 6 2");
    waybills.filter.OrderType = otInternational;
    waybills.filter.AdvancedOrder = "MAS.FATIRS_NO DESC";
    CHECK_TEXT(waybills.Listed(), "6 5");
    invoices.filter.OrderType = otDomestic;
    for (const auto& [customers, listed] : {std::pair{"120002", "2"}, {"120002;120001", "1 2"},
             {"('120001','x''y')", "1"}, {"x') Or ('1'='1", ""}, {"('x') Or ('1'='1')", ""}}) {
        invoices.filter.CustomerCode = customers;
        CHECK_TEXT(invoices.Listed(), listed);
    }
    invoices.filter = {.Description = "it's; here"};
    CHECK_TEXT(invoices.Listed(), "2");
    Database().run("update tblcasabit set vergi_numarasi='2222222222' where cari_kod='120002'");
    Database().run("insert into tblefatcari (identifier,alias,tarih) values ('2222222222','pk','2020-01-01')");
    CHECK_TEXT(invoices.Listed(), "");
    invoices.filter.OnlyEDocCustomers = true;
    CHECK_TEXT(invoices.Listed(), "2");
    Database().run("delete from tblefatcari");
}

// 1000 in 30 days with 100 off, and 2000 in 45 with 50 off: 40 days and 5 %.
static void Merged()
{
    const auto terms = [](int days, double discount) {
        return [=](TGnlFat& order) {
            order.Ust.OdemeTarihi = order.Ust.Tarih.addDays(order.Ust.OdemeGunu = int16_t(days));
            order.FGnlKalemler.IlkKalem()->STra_ODEGUN = int16_t(days);
            order.Ust.Gen_Isk[1].Oran = discount;
        };
    };
    SaveOrder("1", "120001", {{lamp, 10, 100}}, terms(30, 10));
    SaveOrder("2", "120002", {{lamp, 1, 100}});
    SaveOrder("3", "120001", {{lamp, 20, 100}}, terms(45, 2.5));
    Database().run("insert into tblevrak (tablotipi,kod,dosyaadi) values (12,'6000000000000003120001','plan.pdf')");
    TSampleRun run;
    run.prm.IrsaliyeVadeDegis = 'E';
    run.options.MergeOrders = true;
    run.options.TransformType = ttCustomerCode;
    CHECK_TEXT(run.All(), "1>F1=3420 2>F2=120");
    Expect("terms", "select odemegunu||' '||trim_scale(gen_isk1o) from fatuirs where cari_kodu='120001'", "40 5");
    Expect("account", "select trim_scale(sum(borc))::text from cahar", "3540");
    Expect("links",
        "select string_agg(right(kaynak_belge_no,1)||right(hedef_belge_no,1),' ' order by kaynak_belge_no) from "
        "tblbelgebaglanti",
        "11 22 31");
    Expect("files", "select kod from tblevrak where tablotipi=11", "1F00000000000001120001");
    CHECK_TEXT(Delivered(), "10 1 20");
    CHECK_TEXT(run.Listed(), "");
}

// Of 10 with 2 free, 4 were delivered and 3 wait on a dispatch.
static void OnlyWhatIsOpen()
{
    SaveOrder("1", "120001", {{lamp, 10, 100, 2}, {lamp, 5, 100}});
    Database().run("update tblsipatra set firma_dovtut=4 where sira=1");
    Database().run("update tblsipatra set sthar_htur='K' where sira=2");
    Database().run("insert into tblsevktra (sube_kodu,tip,belgeno,sira,sipno,sipkont,stokkodu,miktar,malfisk) values "
                   "(0,1,'D1',1,'000000000000001',1,'STK-001',3,0)");
    TSampleRun run(afSIrs, "W00000000000001");
    CHECK_TEXT(run.All(), "1>W1=360");
    CHECK_TEXT(Delivered(), "9 0");
    const QString rest = run.All();  // is the dispatch's, and the user reads so
    CHECK(rest.contains("1:") && rest.contains("D1"));
}

// There are no lamps, and more chairs went out than there were. Neither keeps the third line back, which bears 10 %:
// one is closed, the other delivered.
static void NothingLacksThatIsNotDelivered()
{
    SaveOrder("1", "120001", {{lamp, 5, 100}, {chair, 2, 100}, {"STK-003", 1, 100}});
    Database().run("update tblsipatra set sthar_htur='K' where sira=1");
    TSampleDocument delivered(afSIrs), bought(afAIrs);
    delivered.Head("W00000000000001", "120001");
    delivered.Line(chair, 2, 100);
    delivered.fat.FGnlKalemler.SonKalem()->STra_SIPNUM = "000000000000001";
    delivered.fat.FGnlKalemler.SonKalem()->STra_SIPKONT = 2;
    CHECK(delivered.Save() || delivered.Tell());
    bought.Head("A00000000000001", "320001");
    bought.Line("STK-003", 1, 60);
    CHECK(bought.Save() || bought.Tell());
    TSampleRun run;
    run.prm.SIPTE_STOK_KONT = run.prm.EKSI_BAKIYE_GOSTERIM = 'E';
    CHECK_TEXT(run.All(), "1>F1=110");
}

static void Bought()
{
    for (const TAltFat kind : {afAFat, afAIrs}) {
        SaveOrder(QString::number(kind), "320001", {{lamp, 10, 60}}, {}, afASip);
        CHECK_TEXT(TSampleRun(kind).All(), QString::number(kind) + ">F1=720");
    }
    SaveOrder("5", "320001", {{lamp, 10, 60}}, {}, afASip);
    TSampleRun transit(afAIrs, "A00000000000007");
    transit.options.TransitDispatch = true;
    transit.options.DeliveryCustomerCode = "120002";
    CHECK_TEXT(transit.All(), "5>A7=720");
    Expect("sale", "select cari_kodu from fatuirs where ftirsip='3'", "120002");
    CHECK_TEXT(Delivered(), "10 10 10");
    for (const TAltFat kind : {afAFat, afAIrs}) {
        for (const char* order : {"61", "62"})
            SaveOrder(order + QString::number(kind), "320001", {{lamp, 10, 60}}, {}, afASip);
        TSampleRun onPaper(kind);
        onPaper.options.GIBDocNo = "EGI2026000000301";
        onPaper.options.DocNo = PurchaseNumberFromEInvoiceId(onPaper.options.GIBDocNo);
        onPaper.All();
        Expect("the supplier's numbers",
            Sql("select string_agg(gib_fatirs_no, ' ' order by fatirs_no) from fatuirs where ftirsip=%1"
                " and fatirs_no like 'EGI%'",
                AltFatKod[kind]),
            "EGI2026000000301 EGI2026000000302");
    }
}

// With a waybill that doesn't name their order, as the user says; or to another branch.
static void GoodsHaveCome()
{
    for (const char* order : {"1", "2"})
        SaveOrder(order, "320001", {{lamp, 10, 60}}, {}, afASip);
    TSampleDocument came(afAIrs);
    came.Head("A00000000000001", "320001");
    came.Line(lamp, 10, 60);
    CHECK(came.Save() || came.Tell());
    TSampleRun run(afAFat);
    run.engine.AskForItsPapers = [first = true](TGnlFat& invoice) mutable {
        invoice.Waybills.AnsweredPapers = QStringList{"A00000000000001"};
        return std::exchange(first, false) ? QString() : QString("elsewhere");
    };
    CHECK_TEXT(run.All(), "1>F1=720 2:elsewhere");
    CHECK_TEXT(Delivered(), "10 0");
    Expect("once", "select trim_scale(sum(sthar_gcmik))::text from tblsthar", "10");
}

// Their official numbers have the year of the run, whatever day the first was proposed for.
static void EWaybills()
{
    for (const char* order : {"1", "2"})
        SaveOrder(order, "120001", {{lamp, 1, 100}});
    Database().run("insert into tbleirsseri (seri) values ('E00')");
    TSampleRun run(afSIrs, "E00000000000001");
    run.prm.EIRSALIYE = run.options.EDispatch = true;
    GibNoYilSonuKontrol(run.options.DocNo, run.options.GIBDocNo, Today().addYears(-1));
    CHECK_TEXT(run.All(), "1>E1=120 2>E2=120");
    Expect("numbers of their year",
        "select string_agg(replace(gib_fatirs_no, to_char(tarih, 'YYYY'), '-'), ' ' order by fatirs_no) from fatuirs",
        "E00-000000001 E00-000000002");
}

// Imports and exports stay out of the stock until customs clear them, unless the company wants it otherwise. Without
// the foreign-trade program nobody would ever clear them.
static void AcrossTheBorder()
{
    for (const auto& [kind, atOnce, cleared, quantities] :
        {std::tuple{afAIrs, 'H', false, "10+0"}, {afSIrs, 'H', false, "10+0"}, {afAIrs, 'H', true, "0+10"},
            {afAIrs, 'E', true, "10+0"}, {afSIrs, 'H', true, "0+10"}}) {
        if (cleared)
            InstallForeignTrade();
        const TAltFat ordered = GoesOut(kind) ? afSSip : afASip;
        SaveOrder(
            "1", GoesOut(kind) ? "120001" : "320001", {{lamp, 10, 60}},
            [](TGnlFat& order) {
                order.Ust.Tipi = ftYurtDisi;
                order.Ust.Exporttype = ftFob;
            },
            ordered);
        TSampleRun run(kind);
        run.prm.Ihrexportmik = atOnce;
        CHECK(run.All().startsWith("1>"));
        Expect("in the stock and at customs", "select trim_scale(sthar_gcmik)||'+'||trim_scale(exportmik) from sthar",
            quantities);
        ForgetDocuments();
    }
}

// 1,028.75 and VAT are 1,234.50; 1,041.67 makes 1,250.00.
static void RoundedAndWithheld()
{
    SaveOrder("1", "120001", {{lamp, 1, 1028.75}});
    SaveOrder("2", "120001", {{lamp, 1, 1041.67}});
    TSampleRun rounded(afSIrs);
    rounded.prm.Yuvarlama = 3;
    CHECK_TEXT(rounded.All(), "1>F1=1200 2>F2=1300");
    for (const auto& [method, total] : {std::pair{tctDontCalc, "=1200"}, {tctCalcWithOrderValue, "=1020"}}) {
        SaveOrder(QString::number(3 + method), "120001", {{lamp, 10, 100}});
        Database().run("update tblsipamas set fat_altm2=-180");
        TSampleRun run(afSIrs, "W00000000000001");
        run.prm.FAT_ALTM2_VARMI = 'E';
        run.prm.FAT_ALTM2_TANIM = "TEVKİFAT";
        run.options.TevkifatCalculationType = method;
        CHECK_TEXT(run.All().right(5), total);
    }
}

static QString WithheldWaybills(TTevkifatCalculationType method)
{
    TSampleRun run(afSIrs);
    run.prm.FAT_ALTM2_VARMI = 'E';
    run.prm.FAT_ALTM2_TANIM = "TEVKİFAT";
    run.prm.TevkifatOraniPay = 5;
    run.prm.TevkifatOraniPayda = 10;
    run.options.TevkifatCalculationType = method;
    const QString results = run.All();
    ForgetDocuments();
    return results;
}

// The order withholds 180 of 200 VAT; the company's own share is a half.
static void WithholdingFollowsTheLines()
{
    const auto order = [](const char* change) {
        SaveOrder("1", "120001", {{lamp, 6, 100}, {lamp, 4, 100}});
        Database().run("update tblsipamas set fat_altm2=-180");
        Database().run(std::string("update tblsipatra set ") + change);
    };
    order("firma_dovtut=3");  // 400 and 80 VAT are left
    CHECK_TEXT(WithheldWaybills(tctCalcWithOrderValue), "1>F1=408");
    order("firma_dovtut=3");
    CHECK_TEXT(WithheldWaybills(tctCalcAll), "1>F1=440");
    order("kosulkodu='K'||sira");
    WriteSetting("FATURA", "KOSULAGOREKALEMBIRLESTIR", "");
    CHECK_TEXT(WithheldWaybills(tctCalcWithOrderValue), "1>F1=612 1>F2=408");
    RemoveSetting("FATURA", "KOSULAGOREKALEMBIRLESTIR");
}

// All of the second order waits on a dispatch, and its freight with it.
static void NoFreightWithoutGoods()
{
    SaveOrder("1", "120001", {{lamp, 1, 100}});
    SaveOrder("2", "120001", {{lamp, 3, 100}});
    Database().run("update tblsipamas set fat_altm1=10*fatirs_no::int");
    Database().run("insert into tblsevktra (sube_kodu,tip,belgeno,sira,sipno,sipkont,stokkodu,miktar,malfisk) values "
                   "(0,1,'D1',1,'000000000000002',1,'STK-001',3,0)");
    TSampleRun run(afSIrs);
    run.options.MergeOrders = true;
    run.All();
    Expect("freight", "select trim_scale(bruttutar)||'+'||trim_scale(fat_altm1) from fatuirs", "100+10");
}

// Agreed at 100; the condition says 120 by now, and VAT comes on top where prices hold it. Merged orders keep theirs.
static void RenewedByCondition()
{
    Database().run("insert into tblkosulmas (kosul_kod,kosraporkodu,sipdfiatfattlcev,kostabgirdegfiat,sipfyengectargun)"
                   " values ('YENI',0,'H','E','E')");
    Database().run("insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,orantutar,degeri,iskoran2,kapatilmis)"
                   " values ('YENI',current_date-5,'STK-001','T',120,0,'H')");
    for (const auto& [merged, vatInPrices, result] :
        {std::tuple{false, 'H', "1>F1=1440"}, {false, 'E', "1>F1=1440"}, {true, 'H', "1>F1=1200"}}) {
        SaveOrder("1", "120001", {{lamp, 10, 100}}, [](TGnlFat& order) {
            order.Ust.KosulKodu = "YENI";
            order.Ust.KosulTarihi = order.Ust.FiyatTarihi = Today();
        });
        TSampleRun run;
        run.prm.Kosul_Uygula = 'E';
        run.prm.KDVEKLENSIN = vatInPrices;
        run.options.MergeOrders = merged;
        CHECK_TEXT(run.All(), result);
        ForgetDocuments();
    }
}

// Ten dollars, ordered at 30 lira each.
static void RenewedRates()
{
    const auto invoice = [](TFxUpdateType rate) {
        SaveOrder("1", "120001", {{lamp, 1, 300}});
        Database().run("update tblsipatra set sthar_dovtip=1, sthar_dovfiat=10");
        TSampleRun run;
        run.options.FXUpdateType = rate;
        const QString result = run.All();
        ForgetDocuments();
        return result;
    };
    Database().run("delete from doviz");
    CHECK_TEXT(invoice(futSell), "1:STK-001 stokunun kalemi için döviz kuru bulunamadı.");
    Database().run("insert into doviz (tarih,sira,dov_alis,dov_satis,eff_alis,eff_satis) values "
                   "(current_date,1,40,41,42,43)");
    for (const auto& [rate, result] : {std::pair{futDontUpdate, "1>F1=360"}, {futBuy, "1>F1=480"},
             {futSell, "1>F1=492"}, {futEfectifSell, "1>F1=516"}})
        CHECK_TEXT(invoice(rate), result);
}

// Whether the order was owed or given back when it was divided.
static void InstalmentsFollowWhatIsOpen()
{
    for (const char* amounts : {"300,900", "-300,-900"}) {
        SaveOrder("1", "120001", {{lamp, 10, 100}});
        Database().run("update tblsipatra set firma_dovtut=5");
        Database().run("delete from tblfatuvade");
        Database().run(Sql("insert into tblfatuvade (sube_kodu,fkod,fatirsno,ckod,sirano,odemegunu,tutar) select"
                           " 0,'6','000000000000001','120001',place,(array[10,60])[place],amount from"
                           " unnest(array[%1]) with ordinality a (amount, place)",
            SqlPiece{amounts})
                           .toStdString());
        TSampleRun run;
        run.prm.CARIDE_BOLUNSUN = 'E';
        run.prm.vade_gun = run.prm.vade_tar = 'H';
        CHECK_TEXT(run.All(), "1>F1=600");
        Expect("instalments",
            "select string_agg((vade_tarihi::date-tarih::date)||':'||trim_scale(borc),' ' order by vade_tarihi) from"
            " cahar",
            "10:150 60:450");
        ForgetDocuments();
    }
}

// The stock has 15 of 20.
static void InstalmentsStayWithTheRest()
{
    const auto left = [] { return Database().run("select 1 from tblfatuvade where fkod='6'")->rows(); };
    for (const char* number : {"1", "2"})
        SaveOrder(number, "120001", {{lamp, 10, 100}});
    Database().run("delete from tblfatuvade");
    Database().run("insert into tblfatuvade (sube_kodu,fkod,fatirsno,ckod,sirano,odemegunu,oran,tutar) values "
                   "(0,'6','000000000000001','120001',1,10,1,1200),(0,'6','000000000000002','120001',1,10,1,1200)");
    TSampleDocument bought(afAIrs);
    bought.Head("A00000000000001", "320001");
    bought.Line(lamp, 15, 60);
    CHECK(bought.Save() || bought.Tell());
    TSampleRun run;
    run.prm.SIPTE_STOK_KONT = 'E';
    run.options.MergeOrders = true;
    CHECK_TEXT(run.All(), "1>F1=1800");
    CHECK(left() == 1);
}

// The freight of 50 follows the goods; those without a condition keep theirs for later.
static void OneDocumentACondition()
{
    SaveOrder("1", "120001", {{lamp, 1, 100}, {lamp, 2, 100}, {lamp, 4, 100}});
    Database().run("update tblsipatra set kosulkodu=(array['K2','K1',null])[sira]");
    Database().run("update tblsipamas set fat_altm1=50");
    WriteSetting("FATURA", "KOSULAGOREKALEMBIRLESTIR", "");
    TSampleRun(afSIrs).All();
    RemoveSetting("FATURA", "KOSULAGOREKALEMBIRLESTIR");
    Expect("parts",
        "select string_agg(right(fatirs_no,1)||kosulkodu||':'||trim_scale(bruttutar)||'+'||trim_scale(fat_altm1),' ' "
        "order by fatirs_no) from fatuirs",
        "1K1:200+14.29 2K2:100+7.14");
    CHECK_TEXT(Delivered(), "1 2 0");
}

// Deleted, not confirmed, refused by the save, failed at the commit; the last is saved, though its print fails.
static void Failures()
{
    for (const char* number : {"1", "2", "4", "5"})
        SaveOrder(number, "120001", {{lamp, 1, 100}});
    SaveOrder("3", "120001", {{chair, 1, 100}});
    TSampleRun run;
    run.TickAll();
    Database().runMany(std::vector<std::string>{"delete from tblsipamas where fatirs_no::int=1",
        "update tblstsabit set satiskilit='E' where stok_kodu='STK-002'",
        "insert into tblbelgebaglanti (kaynak_belge_no) values ('000000000000004')"});
    RunAsProgram("alter table tblbelgebaglanti add constraint no_commit unique (kaynak_belge_no) initially deferred");
    int printed = 0;
    run.options.ApproveDocs = true;
    run.engine.OpenGfatFrm = [](TGnlFat& made, TNewDocOptions&) { return made.Ust.Siparis_Numarasi.toInt() == 2; };
    run.engine.PrintDoc = [&](TGnlFat&) { printed++, throw std::runtime_error("no paper"); };
    const QString results = run.Create();
    for (const char* part :
        {"1:000000000000001 numaralı sipariş okunamadı", "2:Belge onaylanmadı", " 3:", " 4:", "5>F1=120", "no paper"})
        if (!results.contains(part))
            CHECK_TEXT(results, part);
    CHECK(printed == 1);
    CHECK_TEXT(Delivered(), "0 0 0 0 1");
    Expect("links", "select count(hedef_belge_no) from tblbelgebaglanti", "1");
    RunAsProgram("alter table tblbelgebaglanti drop constraint no_commit");
    Database().run("update tblstsabit set satiskilit='H'");
    run.engine.PrintDoc = {};
    run.options.ApproveDocs = false;
    CHECK_TEXT(run.All(), "2>F2=120 3>F3=120 4>F4=120");  // just the rest
}

static void CustomerWithoutCard()
{
    SaveOrder("1", "120001", {{lamp, 1, 100}});
    SaveOrder("2", "120002", {{lamp, 1, 100}});
    Database().run("update tblsipamas set cari_kodu='0GONE' where cari_kodu='120001'");
    Database().run("update tblsipatra set sthar_aciklama='0GONE' where sthar_aciklama='120001'");
    const QString results = TSampleRun().All();
    CHECK(results.contains("1:0GONE kodlu cari bulunamadı") && results.contains("2>F1=120"));
}

// The head office delivers what branch 1 has sold, from a warehouse of its own, and both see what is left.
static void SoldByABranch()
{
    AddBranch();
    Database().run("update tblstokdp set depo_kodu=71 where sube_kodu=1 and depo_kodu=1");
    NeededSession().ParamDoldur();
    const auto atTheBranch = [](const auto& work) {
        const BranchScope there(1);
        work();
    };
    SaveOrder("1", "120001", {{chair, 1, 100}});
    atTheBranch([] {
        for (const char* number : {"2", "3"})
            SaveOrder(number, "120001", {{lamp, 10, 100}},
                [](TGnlFat& order) { order.FGnlKalemler.SonKalem()->DEPO_KODU = 71; });
    });
    TSampleRun run;
    CHECK_TEXT(run.Listed(), "1 2 3");
    run.filter.BranchCode = "0";
    CHECK_TEXT(run.Listed(), "1");
    run.filter.BranchCode = "1";
    CHECK_TEXT(run.Listed(), "2 3");
    CHECK_TEXT(run.All(), "2>F1=1200 3>F2=1200");
    Expect("goods", "select string_agg(concat_ws(' ',sube_kodu,depo_kodu,trim_scale(sthar_gcmik)),',') from tblsthar",
        "0 1 10,0 1 10");
    CHECK_TEXT(Delivered(), "0 10 10");
    CHECK_TEXT(run.Listed(), "");
    atTheBranch([] {
        TSampleRun own;
        CHECK_TEXT(own.Listed(), "");
        own.filter.BranchCode = "0";  // which only the head office chooses
        CHECK_TEXT(own.Listed(), "");
    });
    Database().run("update tblsthar set sube_kodu=1 where fisno like 'F%1'");
    Database().run(
        "update tblsthar set sthar_sipnum='000000000000003', sthar_gcmik=4");  // one statement, both branches
    CHECK_TEXT(Delivered(), "0 0 8");
    Database().run("delete from tblsthar");
    CHECK_TEXT(Delivered(), "0 0 0");
    CHECK_TEXT(run.Listed(), "2 3");
    atTheBranch([] { CHECK_TEXT(TSampleRun(afSFat, "B00000000000001").All(), "2>B1=1200 3>B2=1200"); });
    CHECK_TEXT(Delivered(), "0 10 10");
}

// Both have read every order before either saves it, and the company allows any excess.
static void TwoRuns(const db::TestDatabase& database)
{
    for (int i = 1; i <= 6; i++)
        SaveOrder(QString::number(i), "120001", {{i % 2 ? lamp : chair, 1, 100}, {i % 2 ? chair : lamp, 2, 100}});
    std::array<std::latch, 6> built{
        std::latch(2), std::latch(2), std::latch(2), std::latch(2), std::latch(2), std::latch(2)};
    std::atomic<int> told = 0;
    const auto user = [&] {
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        const ProgramScope program(1, 170);
        TSampleRun run;
        run.prm.c_yedek6 = 'E';
        run.options.ApproveDocs = true;
        run.engine.OpenGfatFrm = [&](TGnlFat& made, TNewDocOptions&) {
            return built[size_t(made.Ust.Siparis_Numarasi.toInt() - 1)].arrive_and_wait(), false;
        };
        told += int(run.All().count("Başka bir kullanıcı"));
    };
    std::thread other(user);
    std::thread(user).join();
    other.join();
    CHECK(told == 6);
    Expect("numbers", "select count(distinct fatirs_no)||' '||count(distinct gib_fatirs_no) from fatuirs", "6 6");
    Expect("delivered", "select count(*) from tblsipatra where firma_dovtut=sthar_gcmik", "12");
}

// Who types a delivery under the contract takes it before the order line, too.
static void ContractBeforeOrder()
{
    Database().run("insert into tblbaglanti (baglantino,cari_kod,status,tipi,tutar,devirkap) values "
                   "(7,'120001','A','A',1000,0)");
    SaveOrder("1", "120001", {{lamp, 1, 100}}, [](TGnlFat& order) { order.Ust.BaglantiNo = 7; });
    db::Transaction open(Database());
    Database().run("select from tblbaglanti where baglantino=7 for no key update");
    TCoreThread other([] {
        const ProgramScope program(1, 170);
        CHECK_TEXT(TSampleRun().All(), "1>F1=120");
    });
    while (!other.Finished()
        && Value(
               "select count(*)::text from pg_locks where not granted and pg_backend_pid()=any(pg_blocking_pids(pid))")
            == "0") {
    }
    Expect("free", "select count(*)::text from (select from tblsipatra for no key update skip locked) line", "1");
    open.commit();
    other.Wait();
}

int main()
{
    Groups();
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 170);
    for (const auto test : {List, Merged, OnlyWhatIsOpen, NothingLacksThatIsNotDelivered, Bought, GoodsHaveCome,
             EWaybills, AcrossTheBorder, RoundedAndWithheld, InstalmentsFollowWhatIsOpen, InstalmentsStayWithTheRest,
             OneDocumentACondition, Failures, WithholdingFollowsTheLines, NoFreightWithoutGoods, RenewedByCondition,
             RenewedRates, CustomerWithoutCard, SoldByABranch, ContractBeforeOrder}) {
        test();
        ForgetDocuments();
    }
    TwoRuns(database);
    return failures;
}
