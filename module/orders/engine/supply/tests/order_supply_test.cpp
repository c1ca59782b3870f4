/*
 * Runs orders, waybills, supplier orders and transfers between branches against one test database
 * and compares what the tables hold afterwards with figures worked out by hand. The tests about
 * suppliers save customers' orders whose lines carry an extra field, list them with Candidates,
 * pass that list or an older one to MakeSupplierOrders, and read the result with SQL. Database,
 * login and parameters are shared, so main removes the documents after each test, and a test that
 * switches a parameter on for itself has to switch it off again. Much of the SQL reads whole
 * tables and relies on that.
 */
#include "module/core/session/tests/at_once.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/posting/tests/line_editor.h"
#include "module/invoice/posting/tests/waits_for.h"
#include "module/orders/engine/conversion/tests/sample_orders.h"
#include "module/orders/engine/supply/automatic_waybills.h"
#include "module/orders/engine/revision/order_revision.h"
#include "module/orders/engine/states/order_states.h"
#include "module/orders/engine/supply/other_branch.h"
#include "module/orders/engine/supply/supplier_orders.h"
#include <atomic>
#include <thread>

static constexpr const char *lamp = "STK-001", *chair = "STK-002";

// Needs neither database nor session, so main runs it before there is one. Where four are wanted
// and five are there, four are given; with four of the five already taken one is left, and with
// all five taken there is no value.
static void StockCuts()
{
    const std::pair<TStockCut, double> cases[] = {{{4, 0, 5, 0}, 4}, {{4, 0, 5, 4}, 1}, {{4, 0, 5, 5}, -1},
        {{4, 0, 0, 0}, -1}, {{8, 2, 9, 0}, -1}, {{8, 2, 10, 0}, 8}, {{8, 2, 10, 1}, -1}, {{10, 0, -10, 0, true}, 10},
        {{10, 0, -11, 0, true}, -1}, {{10, 0, -4, 0, true}, 6}};
    // -1 stands for no value at all, which keeps it apart from a quantity of zero.
    for (const auto& [line, goods] : cases)
        CHECK(GoodsWithinStock(line).value_or(-1) == goods);
}

// One set of orders goes through several runs, each of which relies on what the runs before it
// have left undelivered. The order of the blocks therefore matters.
static void Waybills()
{
    TSampleDocument bought(afAIrs);
    bought.Head("A00000000000001", "320001");
    bought.Line(lamp, 5, 60);
    CHECK(bought.Save() || bought.Tell());
    // Five lamps are in stock, and this order wants four and four, with a chair between them that
    // is not there. The first line costs 100 less 30, which is 70 a unit.
    SaveOrder("1", "120001", {{lamp, 4, 100}, {chair, 1, 100}, {lamp, 4, 100}}, [](TGnlFat& order) {
        order.FGnlKalemler.IlkKalem()->Isk_Flag = itTutar;
        order.FGnlKalemler.IlkKalem()->STra_SatIsk = 30;  // a unit
    });
    SaveOrder("2", "120002", {{chair, 2, 100}});
    const TDateBounds today{Today(), Today()};
    TAutomaticWaybills wanted{
        .orderDates = today, .deliveryDates = today, .cutToStock = true, .firstNumber = "IRS000000000009"};
    THataForm errors;
    // The error text is added to the numbers, so this also checks that nothing was reported.
    CHECK_TEXT(MakeAutomaticWaybills(wanted, errors).made.join(' ') + errors.HataMesajiGetir(), "IRS000000000009");
    const QString lines =
        "select string_agg(trim_scale(sthar_gcmik)||'x'||trim_scale(sthar_nf),' ' order by fisno,sira) "
        "from sthar where sthar_ftirsip='3'";
    // Four lamps go to the first line and the fifth to the last one. Neither order gets a chair,
    // and the second order gets no waybill.
    CHECK_TEXT(Value(lines), "4x70 1x100");

    // The rest. A waybill that cannot be saved is not printed, and the run goes on.
    wanted.cutToStock = false;
    // Without a first number the waybills below take the numbers of their orders.
    wanted.firstNumber.clear();
    QStringList printed;
    wanted.onSaved = [&](TGnlFat& waybill) { printed += waybill.Ust.FatIrs_No; };
    // Raising the version of order 1 while the run is busy with it plays the part of another user,
    // so its waybill must be refused and that of order 2 still be made.
    wanted.onOrder = [](const QString& order) {
        if (order.toInt() == 1)
            Database().run("update tblsipamas set surum=surum+1 where fatirs_no::int=1");
    };
    CHECK(MakeAutomaticWaybills(wanted, errors).failed && errors.HataMesajiGetir().contains("başka bir kullanıcı"));
    CHECK_TEXT(printed.join(' '), "000000000000002");
    wanted.onOrder = {};
    // The refused order was left open, so a run without the disturbance delivers it.
    CHECK_TEXT(MakeAutomaticWaybills(wanted, errors).made.join(' '), "000000000000001");
    // Afterwards each line has been delivered in full, including the one that was cut to a single
    // lamp at first.
    Expect("open", "select count(*) from tblsipatra where firma_dovtut<>sthar_gcmik", "0");

    // The number of an order is none for an e-waybill, unless it stands in one of their series.
    Database().run("insert into tblefatprm (irsaliye) select 'E' where not exists (select from tblefatprm);"
                   "update tblefatprm set irsaliye='E'; insert into tbleirsseri (seri) values ('EIR')");
    RefreshFatParams();
    // Orders 3 and 5 have numbers outside the series and get the next ones in it, 1 and 2. The one
    // that already stands in the series keeps its 20.
    for (const char* order : {"3", "EIR000000000020", "5"})
        SaveOrder(order, "120002", {{chair, 1, 100}});
    wanted.eWaybill.emplace();
    CHECK_TEXT(MakeAutomaticWaybills(wanted, errors).made.join(' ') + errors.HataMesajiGetir(),
        "EIR000000000001 EIR000000000002 EIR000000000020");
    // Back to paper waybills for the tests that follow, as the parameter is shared.
    Database().run("update tblefatprm set irsaliye='H'");
    RefreshFatParams();
    wanted.description = "'";
    CHECK(!MakeAutomaticWaybills(wanted, errors).orders && errors.Kontrol());
}

// Two red shirts are there and a blue one, for two orders of three and two; sewing is always there.
static void WaybillsWithVariants()
{
    Database().run(
        "update tblstokparam set esnekyap='E'; insert into tblesnyapmas (yapkod,yapacik,yplndrstokkod) values"
        " ('KIRMIZI','Kırmızı','TSR-001'),('MAVI','Mavi','TSR-001')");
    // Copies the lamp's card in both tables with nothing changed but its code, which gives a
    // second item with valid values in its other columns.
    for (const std::string cards : {"tblstsabit", "tblstsabitek"})
        Database().run("insert into " + cards
            + " select (jsonb_populate_record(s, '{\"stok_kodu\":\"HIZ-01\"}')).* from " + cards
            + " s where stok_kodu='STK-001'");
    // The session keeps the parameters it has read, so it has to read them again after the update,
    // and once more at the end when the switch is turned off.
    NeededSession().ParamDoldur();
    const auto save = [](TAltFat kind, const char* number, const char* customer, int red, int blue) {
        TSampleDocument made(kind);
        made.Head(number, customer);
        for (const auto& [variant, quantity] : {std::pair("KIRMIZI", red), {"MAVI", blue}}) {
            made.Line("TSR-001", quantity, 100);
            made.fat.FGnlKalemler.SonKalem()->Yapkod = variant;
        }
        // Only the sales orders ask for HIZ-01. It is never bought, so a waybill that has it shows
        // that it is not cut to stock.
        if (kind == afSSip)
            made.Line("HIZ-01", 1, 100);
        CHECK(made.Save() || made.Tell());
    };
    save(afAIrs, "A00000000000001", "320001", 2, 1);
    save(afSSip, "S00000000000001", "120001", 3, 2);
    save(afSSip, "S00000000000002", "120001", 3, 2);
    THataForm errors;
    MakeAutomaticWaybills({.cutToStock = true}, errors);
    // The first order takes both red shirts and the blue one, which leaves only HIZ-01 for the
    // second. Stock counted by item without the variant would allow three of one colour.
    Expect("variants",
        "select string_agg(concat_ws(' ',stok_kodu,yapkod,trim_scale(sthar_gcmik)),', ' order by fisno,sira)"
        " from tblsthar where sthar_ftirsip='3'",
        "TSR-001 KIRMIZI 2, TSR-001 MAVI 1, HIZ-01 1, HIZ-01 1");
    Database().run("update tblstokparam set esnekyap='H'");
    NeededSession().ParamDoldur();
}

// Lists what waits for a supplier today, whatever the supplier, order or project. The lines are
// copied out of their pointers because MakeSupplierOrders takes them by value, and a test can keep
// such a copy as an old list.
static std::vector<TSipOlusSecim> Candidates()
{
    std::vector<TSipOlusSecim> lines;
    for (const auto& line : SipOlusAdayListesi({{Today(), Today()}, {Today(), Today()}}))
        lines.push_back(*line);
    return lines;
}

// Follows one list through a partly refused run and then through a second run with the same, by
// then outdated, list.
static void SupplierOrders()
{
    // Both name the same supplier, but the fields differ behind his code, so their lines make two
    // supplier orders. The longer one also shows that marking keeps the text after place 20.
    const QString plain = "E320001", noted = plain.leftJustified(20) + QString(40, 'x');
    // Gives the first lines of an order their extra fields by position; lines beyond the list keep
    // theirs.
    const auto marks = [](const QStringList& fields) {
        return [=](TGnlFat& order) {
            for (int i = 0; i < fields.size(); i++)
                order.FGnlKalemler.GetKalem(i)->Ekalan = fields[i];
        };
    };
    SaveOrder("1", "120001", {{lamp, 1, 100}, {lamp, 2, 100}, {chair, 4, 250}, {lamp, 8, 100}},
        marks({plain, plain, noted, "ENOBODY"}));
    SaveOrder("2", "120002", {{lamp, 16, 100}}, marks({plain}));
    std::vector<TSipOlusSecim> chosen = Candidates();
    // Five lines were saved. The one for NOBODY is left out because no such supplier has a card.
    CHECK(chosen.size() == 4);
    chosen.erase(chosen.begin() + 1);  // its twin is chosen
    const std::vector<TSipOlusSecim> stale = chosen;
    // The lock on the chair makes the second supplier order fail while the first one, with the
    // lamps, is saved.
    Database().run("update tblstsabit set saticisipkilit='E' where stok_kodu='STK-002'");
    THataForm errors;
    const TSupplierOrderOptions options{.firstNumber = "A00000000000001", .customersPrices = true};
    const auto made = MakeSupplierOrders(chosen, options, errors);
    CHECK(made.size() == 2 && made[0].Saved && !made[1].Saved && errors.HataMesajiGetir().contains(chair));
    CHECK(Candidates().size() == 2);  // the twin, and the line of the order that failed
    Database().run("update tblstsabit set saticisipkilit='H'");

    // Somebody with the old list gets only what is left.
    const auto again = MakeSupplierOrders(stale, options, errors);
    // The lamps were marked in the first run, so their order is refused now. The chair was not
    // marked when its order failed, and now that the lock is gone it goes through.
    CHECK(!again.at(0).Saved && again.at(1).Saved);
    // Both runs ask for the same first number. The first supplier order has it already, so the
    // second gets the one after it. The prices 100 and 250 are those of the customers.
    Expect("orders",
        "select string_agg(right(fisno,1)||':'||trim_scale(sthar_gcmik)||'x'||trim_scale(sthar_bf),' ' order by "
        "fisno,sira) from tblsipatra where sthar_ftirsip='7' and sthar_aciklama='320001'",
        "1:1x100 1:16x100 2:4x250");
    // Only place 17 of the long field has changed.
    Expect("mark", "select ekalan from tblsipatra where sthar_ftirsip='6' and stok_kodu='STK-002'",
        QString(noted).replace(16, 1, 'O'));
}

// The customer's order gets another number, or a revision takes its place. It still has its lamps from the supplier,
// and waits for them again once that order is cancelled.
static void BoughtForAnotherNumber()
{
    // Two ways by which an order comes to stand under S00000000000009. What follows must hold for
    // both.
    const std::function<bool(TGnlFat&)> ways[] = {[](TGnlFat& order) {
                                                      TKeyChange change{.number = "S00000000000009"};
                                                      return ChangeDocumentKey(order, change);
                                                  },
        [](TGnlFat& order) { return ReviseOrder(order, {.number = "S00000000000009"}); }};
    for (const auto& change : ways) {
        SaveOrder("1", "120001", {{lamp, 10, 100}},
            [](TGnlFat& order) { order.FGnlKalemler.IlkKalem()->Ekalan = "E320001"; });
        THataForm errors;
        const auto bought = MakeSupplierOrders(Candidates(), {}, errors);
        TSampleDocument order(afSSip), purchase(afASip);
        CHECK((order.Load("000000000000001") && change(order.fat)) || order.Tell());
        // The supplier's line names the customer's order it was bought for, and has to follow the
        // change of number. Otherwise cancelling the supplier order below could not find the line
        // to set free.
        Expect("bought for", "select sthar_sipnum from tblsipatra where sthar_ftirsip='7'", "S00000000000009");
        CHECK((purchase.Load(qPrintable(bought.at(0).SiparisNo))
                  && purchase.fat.Iptal(nullptr, false, false, true, fiDefault))
            || purchase.Tell());
        CHECK(Candidates().size() == 1);

        // Nothing is bought for a number that the order has just lost.
        const auto meanwhile = [](TGnlFat&) {
            TSampleDocument order(afSSip);
            TKeyChange change{.number = "S00000000000010"};
            CHECK((order.Load("S00000000000009") && ChangeDocumentKey(order.fat, change)) || order.Tell());
        };
        CHECK(!MakeSupplierOrders(Candidates(), {.chooseContract = meanwhile}, errors).at(0).Saved);
        // The second way starts with the same order number and needs the tables empty again.
        ForgetDocuments();
    }
}

// Two lines want lamps. Whichever loses its line of a supplier order waits for one again, and it alone.
static void BoughtNoLonger()
{
    // Names the waiting lines by their place in the order, so a check can tell which of the two it
    // is and not just how many.
    const auto waiting = [] {
        QStringList places;
        for (const TSipOlusSecim& line : Candidates())
            places += QString::number(line.Sira);
        return places.join(' ');
    };
    const auto buy = [](const std::vector<TSipOlusSecim>& lines) {
        THataForm errors;
        return MakeSupplierOrders(lines, {}, errors).at(0).SiparisNo;
    };
    SaveOrder("1", "120001", {{lamp, 1, 100}, {lamp, 2, 100}}, [](TGnlFat& order) {
        for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList())
            line->Ekalan = "E320001";
    });
    TSampleDocument both(afASip), first(afASip);
    // Both lines have the same extra field and therefore stand on one supplier order, each with a
    // line of its own.
    CHECK(both.Load(qPrintable(buy(Candidates()))) && waiting().isEmpty());
    const TLineEditor editor(both.fat);
    // Index 1 is the second line. With its removal saved, only place 2 waits again, although the
    // other line is for the same item.
    both.fat.FGnlKalemler.KalemSil(1);
    CHECK(both.Save() || both.Tell());
    CHECK_TEXT(waiting(), "2");
    // The second line now goes to a supplier order of its own, so cancelling the first order must
    // free place 1 and leave place 2 marked.
    buy(Candidates());
    CHECK(first.Load(qPrintable(both.fat.Ust.FatIrs_No)) && waiting().isEmpty());
    CHECK(first.fat.Iptal(nullptr, false, false, true, fiDefault) || first.Tell());
    CHECK_TEXT(waiting(), "1");
    ForgetDocuments();
}

// Of ten lamps four are delivered, and the chairs are given up: six lamps are bought, with their share of the boxes.
static void OnlyWhatIsOpen()
{
    SaveOrder("1", "120001", {{lamp, 10, 100}, {chair, 10, 100}}, [](TGnlFat& order) {
        for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList()) {
            line->Ekalan = "E320001";
            line->STra_GCMIK2 = 5;
        }
    });
    // Set before the old list is read, so that only the closing of the chairs sets that list apart
    // from the table.
    Database().run("update tblsipatra set firma_dovtut=4 where sira=1");
    const std::vector<TSipOlusSecim> earlier = Candidates();
    Database().run("update tblsipatra set sthar_htur='K' where sira=2");
    THataForm errors;
    // The chairs are closed by now, and they share a supplier order with the lamps in the old
    // list. One line that no longer matches refuses the whole order, and the lamps stay unmarked
    // for the next run.
    CHECK(Candidates().size() == 1 && !MakeSupplierOrders(earlier, {}, errors).at(0).Saved);
    CHECK(MakeSupplierOrders(Candidates(), {}, errors).at(0).Saved);
    // Ten less the four delivered makes 6 lamps, and 6 of 10 from 5 boxes makes 3.
    Expect("bought",
        "select string_agg(stok_kodu||' '||trim_scale(sthar_gcmik)||'/'||trim_scale(sthar_gcmik2),' ') from tblsipatra"
        " where sthar_ftirsip='7'",
        "STK-001 6/3");
}

// A lamp costs 60, and 50 from the eleventh on; the list has no price for more than twenty.
static void SupplierPriceByQuantity()
{
    // The condition sets the limits 10, 20 and 30, and the price list fills only the first two
    // prices. The older purchase lists are deleted so that no other price can be found.
    Database().run(
        "insert into tblkosulmas (kosul_kod,kosraporkodu) values ('ADET',0);"
        "insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,listefiati,miktar1,miktar2,miktar3)"
        " values ('ADET','2020-01-01','STK-001',1,10,20,30);"
        "update tblcasabit set kosulkodu='ADET' where cari_kod='320001';"
        "update tblafatuprm set c_yedek16='E';"
        "delete from tblstokfiat where a_s='A';"
        "insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyat2,fiyatdoviztipi,olcubr)"
        " values ('STK-001','A','2020-01-01',-1,60,50,0,1)");
    RefreshFatParams();
    WriteSetting("FATURA", "KOSULMIKTARARALIGI", "1");
    SaveOrder("1", "120001", {{lamp, 5, 100}, {lamp, 15, 100}, {lamp, 25, 100}}, [](TGnlFat& order) {
        for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList())
            line->Ekalan = "E320001";
    });
    THataForm errors;
    CHECK(MakeSupplierOrders(Candidates(), {}, errors).at(0).Saved);
    // 5 lamps fall in the first range at 60 and 15 in the second at 50. 25 fall in the third,
    // which has no price, and come out at 60 again.
    Expect("prices",
        "select string_agg(trim_scale(sthar_bf)::text, ' ' order by sira) from tblsipatra where sthar_ftirsip='7'",
        "60 50 60");
    // Takes the setting and the supplier's condition away again, as later tests use the same
    // supplier.
    RemoveSetting("FATURA", "KOSULMIKTARARALIGI");
    Database().run("update tblafatuprm set c_yedek16='H'; update tblcasabit set kosulkodu=null");
    RefreshFatParams();
}

// The supplier gets the customer's price: 300 for two chairs with 20 % of VAT, whichever of the orders has it in its
// prices.
static void CustomersPrices()
{
    // Each expected text gives currency, price in that currency, price in lira and total. 125
    // without VAT is 150 with 20 % on it, and two chairs make 300 either way. In the last case 150
    // at a rate of 40 is 3.75 with VAT, which is 3.125 without.
    const struct {
        bool inPrice, inSuppliers;
        int currency;
        const char* expected;
    } cases[] = {{false, false, 0, "0 0 125 300"}, {true, false, 0, "0 0 125 300"}, {false, true, 0, "0 0 150 300"},
        {true, true, 0, "0 0 150 300"}, {true, false, 1, "1 3.125 125 300"}};
    for (const auto& each : cases) {
        // E makes the supplier's prices exclude VAT and H makes them include it. The session has
        // to read the parameter again before the orders are made.
        Database().run(std::string("update tblafatuprm set kdv_dh='") + (each.inSuppliers ? "H'" : "E'"));
        RefreshFatParams();
        const double price = each.inPrice ? 150 : 125;
        SaveOrder("1", "120001", {{chair, 2, price}}, [&](TGnlFat& order) {
            TGnlKalem& line = *order.FGnlKalemler.IlkKalem();
            line.Ekalan = "E320001";
            line.STra_KDV = 20;
            line.STra_DOVTIP = each.currency;
            line.STra_DOVFIAT = each.currency ? price / 40 : 0;
            order.Ust.KDV_Dahilmi = each.inPrice;
        });
        THataForm errors;
        const TSupplierOrderOptions options{
            .firstNumber = "A00000000000001", .customersVat = true, .customersPrices = true};
        CHECK(MakeSupplierOrders(Candidates(), options, errors).at(0).Saved);
        Expect("the customer's price",
            "select concat_ws(' ', coalesce(sthar_dovtip, 0), trim_scale(coalesce(sthar_dovfiat, 0)),"
            " trim_scale(sthar_bf), (select trim_scale(geneltoplam) from tblsipamas where ftirsip = '7'))"
            " from tblsipatra where sthar_ftirsip = '7'",
            each.expected);
        // Each case uses the same numbers for both orders, so the documents of the one before must
        // be gone.
        ForgetDocuments();
    }
    Database().run("update tblafatuprm set kdv_dh='E'");
    RefreshFatParams();
}

// Sales orders set goods aside, of which so many are there.
struct TGoodsSetAside {
    explicit TGoodsSetAside(const std::vector<std::pair<const char*, double>>& goods)
    {
        Set('E');
        TSampleDocument bought(afAIrs);
        bought.Head("A00000000000001", "320001");
        for (const auto& [stock, quantity] : goods)
            bought.Line(stock, quantity, 60);
        CHECK(bought.Save() || bought.Tell());
    }
    ~TGoodsSetAside() { Set('H'); }
    // Reads the parameters again after the update, as the session would go on with the old value.
    static void Set(char aside)
    {
        Database().run(std::string("update tblsfatuprm set stok_ayir='") + aside + "'");
        RefreshFatParams();
    }
};

// Ten lamps are there: five are kept for a line, and its neighbour has the others.
static void WaybillsOfKeptGoods()
{
    const TGoodsSetAside goods({{lamp, 10}});
    SaveOrder("1", "120001", {{lamp, 5, 100}, {lamp, 5, 100}},
        [](TGnlFat& order) { order.FGnlKalemler.IlkKalem()->STra_SIP_TURU = 'S'; });
    THataForm errors;
    MakeAutomaticWaybills({.cutToStock = true}, errors);
    // The five kept lamps have to be found by the line they are kept for, and be counted once
    // only: five and five make all ten.
    Expect("left", "select trim_scale(sum(sthar_gcmik))::text from tblsthar where sthar_ftirsip='3'", "10");
}

// Saves an order of customer 120001 with S on each line, the value these tests use for goods that
// are set aside. The second argument is the whole extra field, with its E and anything behind the
// mark; an empty one makes lines that need no supplier.
static void OrderSetAside(const char* number, const char* supplier, const std::vector<TSampleLine>& lines)
{
    SaveOrder(number, "120001", lines, [=](TGnlFat& order) {
        for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList()) {
            line->Ekalan = supplier;
            line->STra_SIP_TURU = 'S';
        }
    });
}

// Five lamps are there for two lines of four: three are missing, with their share of the boxes.
static void CoveredByStock()
{
    // The first line takes four of the five lamps and the second the last one, so three of its
    // four are missing. Two boxes for four lamps make 1.5 for three.
    const TGoodsSetAside goods({{lamp, 5}});
    SaveOrder("1", "120001", {{lamp, 4, 100}, {lamp, 4, 100}}, [](TGnlFat& order) {
        for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList()) {
            line->Ekalan = "E320001";
            line->STra_SIP_TURU = 'S';
            line->STra_GCMIK2 = 2;
        }
    });
    THataForm errors;
    CHECK(MakeSupplierOrders(Candidates(), {}, errors).at(0).Saved);
    Expect("missing",
        "select string_agg(trim_scale(sthar_gcmik)||'/'||trim_scale(sthar_gcmik2),' ') from tblsipatra where "
        "sthar_ftirsip='7'",
        "3/1.5");
}

// Ten lamps are there, for twelve that are ordered: two are bought, and the ten are not there for the next customer. A
// chair is kept for somebody who needs no supplier.
static void CoveredOnce()
{
    const TGoodsSetAside goods({{lamp, 10}, {chair, 1}});
    // Gives all that has been bought so far, in the order it was bought, so each expected text
    // repeats the one before and adds to it.
    const auto missing = [] {
        THataForm errors;
        MakeSupplierOrders(Candidates(), {}, errors);
        return Value(
            "select string_agg(stok_kodu||' '||trim_scale(sthar_gcmik), ', ' order by inckeyno) from tblsipatra"
            " where sthar_ftirsip='7'");
    };
    OrderSetAside("1", "E320001", {{lamp, 12, 100}});
    CHECK_TEXT(missing(), "STK-001 2");
    // All ten lamps belong to the first order although two of its twelve had to be bought, so the
    // three of this one are bought in full.
    OrderSetAside("2", "E320001", {{lamp, 3, 100}});
    CHECK_TEXT(missing(), "STK-001 2, STK-001 3");
    // Has no extra field and is not listed, yet it takes the only chair. The chair of the next
    // order must therefore be bought.
    OrderSetAside("3", "", {{chair, 1, 100}});
    OrderSetAside("4", "E320001", {{chair, 1, 100}});
    CHECK_TEXT(missing(), "STK-001 2, STK-001 3, STK-002 1");
}

// Ten lamps are there, and the order for twelve is refused because its line has changed: they cover the next one. What
// is sold without being there is bought once.
static void CoveredAfterRefusal()
{
    const TGoodsSetAside goods({{lamp, 10}});
    // Gives a plus or a minus for each supplier order, followed by the quantities bought so far.
    const auto run = [](const std::vector<TSipOlusSecim>& chosen) {
        THataForm errors;
        QString saved;
        for (const TOlusanSiparis& order : MakeSupplierOrders(chosen, {}, errors))
            saved += order.Saved ? "+" : "-";
        return saved
            + Value("select string_agg(trim_scale(sthar_gcmik)::text, ' ' order by inckeyno) from tblsipatra"
                    " where sthar_ftirsip='7'");
    };
    OrderSetAside("1", "E320001", {{lamp, 12, 100}});
    // The figure at the end stands behind the place of the mark. It keeps this line out of the
    // supplier order of the first one.
    OrderSetAside("2", "E320001             2", {{lamp, 3, 100}});
    const auto earlier = Candidates();
    // Changes the field of the first order only, which makes its line in the old list outdated.
    Database().run("update tblsipatra set ekalan='E320001             1' where ekalan='E320001'");
    // The minus is the order for twelve. The three lamps of the second order are covered by the
    // ten, so no supplier order is made for them.
    CHECK_TEXT(run(earlier), "-");
    // With three of the ten lamps gone to the second order seven are left for the first, and 12
    // less 7 makes 5.
    CHECK_TEXT(run(Candidates()), "+5");

    ForgetDocuments();
    // Five lamps are sold with none in stock, which leaves five too few.
    TSampleDocument sold(afSIrs);
    sold.Head("S00000000000001", "120001");
    sold.Line(lamp, 5, 100);
    CHECK(sold.Save() || sold.Tell());
    OrderSetAside("1", "E320001", {{lamp, 4, 100}});
    OrderSetAside("2", "E320001             2", {{lamp, 3, 100}});
    // The first supplier order makes up for them, 4 and 5 being 9, and the second buys just its
    // own 3. The run after it must not add the five again either, and buys 2.
    CHECK_TEXT(run(Candidates()), "++9 3");
    OrderSetAside("3", "E320001", {{lamp, 2, 100}});
    CHECK_TEXT(run(Candidates()), "+9 3 2");
}

// Changes the quantity of the first line of order 1 through the document, as a user would. The
// mark and the quantity noted with it have to survive the save for the tests below to hold.
static void OrderMore(double lamps)
{
    TSampleDocument order(afSSip);
    CHECK(order.Load("000000000000001"));
    order.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = lamps;
    CHECK(order.Save() || order.Tell());
}

// The customer wants ten lamps, then twelve, then fifteen: the supplier gets what comes on top, and once again when
// that order is cancelled. Where the order keeps its goods, ten are there.
static void BoughtOnTop()
{
    // Empty when nothing had to be bought, as in the first run with ten lamps in stock. The line
    // is marked even then.
    const auto buy = [] {
        THataForm errors;
        const auto made = MakeSupplierOrders(Candidates(), {}, errors);
        return made.empty() ? QString() : QString(made[0].SiparisNo);
    };
    const auto bought = [] {
        return Value("select string_agg(trim_scale(sthar_gcmik)::text, ' ' order by inckeyno) from tblsipatra"
                     " where sthar_ftirsip='7'");
    };
    for (const bool kept : {false, true}) {
        // Lives for one pass of the loop, so the lamps and the setting are there only where the
        // order keeps its goods.
        std::optional<TGoodsSetAside> goods;
        if (kept)
            goods.emplace(std::vector<std::pair<const char*, double>>{{lamp, 10}});
        SaveOrder("1", "120001", {{lamp, 10, 100}}, [=](TGnlFat& order) {
            order.FGnlKalemler.IlkKalem()->Ekalan = "E320001";
            order.FGnlKalemler.IlkKalem()->STra_SIP_TURU = kept ? 'S' : 'M';
        });
        buy();
        CHECK(Candidates().empty());
        for (const double wanted : {12, 15}) {
            OrderMore(wanted);
            // The line is marked already and comes back because it wants more than was noted: 12
            // against 10, then 15 against 12.
            CHECK(Candidates().size() == 1);
            TSampleDocument purchase(afASip);
            CHECK(purchase.Load(qPrintable(buy())) && Candidates().empty());
            // Cancelling sets the line back to what was noted before this supplier order, so the
            // next purchase is again for the difference alone and not for the full quantity.
            CHECK(purchase.fat.Iptal(nullptr, false, false, true, fiDefault) || purchase.Tell());
            buy();
        }
        // Without stock the first ten are bought too. With ten set aside only the additions are.
        // The cancelled orders leave nothing behind in either case.
        CHECK_TEXT(bought(), (kept ? "2 3" : "10 2 3"));
        // Nine is less than the fifteen noted, so nothing is left to order.
        OrderMore(9);
        CHECK(Candidates().empty());
        ForgetDocuments();
    }
}

// The supplier has six of ten, and then none.
static void BoughtLessAndCancelled()
{
    SaveOrder(
        "1", "120001", {{lamp, 10, 100}}, [](TGnlFat& order) { order.FGnlKalemler.IlkKalem()->Ekalan = "E320001"; });
    THataForm errors;
    const auto made = MakeSupplierOrders(Candidates(), {}, errors);
    CHECK(made.size() == 1);
    {
        TSampleDocument purchase(afASip);
        CHECK(purchase.Load(qPrintable(QString(made[0].SiparisNo))));
        purchase.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = 6;
        CHECK(purchase.Save() || purchase.Tell());
    }
    TSampleDocument purchase(afASip);
    CHECK(purchase.Load(qPrintable(QString(made[0].SiparisNo))));
    CHECK(purchase.fat.Iptal(nullptr, false, false, true, fiDefault) || purchase.Tell());
    MakeSupplierOrders(Candidates(), {}, errors);
    // The customer waits for all ten again, neither for the six that the supplier had promised nor
    // for the four he had not.
    CHECK_TEXT(Value("select trim_scale(sthar_gcmik)::text from tblsipatra where sthar_ftirsip='7'"), "10");
}

// Eight users order for a customer each, who want 12 lamps each: 96 less the ten that are there. Who was refused comes
// again.
static void CoveredOnceForAllUsers()
{
    const TGoodsSetAside goods({{lamp, 10}});
    for (const char* number : {"1", "2", "3", "4", "5", "6", "7", "8"})
        OrderSetAside(number, "E320001", {{lamp, 12, 100}});
    const auto chosen = Candidates();
    CHECK(chosen.size() == 8);
    // Each user has a line of his own, so the marks do not collide. What they compete for are the
    // ten lamps, which must not be counted as cover more than once.
    AtOnce(8, [&](int user) {
        THataForm errors;
        MakeSupplierOrders({chosen[size_t(user)]}, {}, errors);
    });
    // Orders what was refused in the rush. How many that are depends on the timing, so only the
    // final state is checked.
    THataForm errors;
    MakeSupplierOrders(Candidates(), {}, errors);
    CHECK(Candidates().empty());
    // Eight times 12 is 96, and less the ten in stock 86. A higher sum would mean that cover was
    // lost, a lower one that it was used twice.
    Expect("bought", "select trim_scale(sum(sthar_gcmik))::text from tblsipatra where sthar_ftirsip='7'", "86");
}

// Both have the same list of four supplier orders.
static void TwoUsers()
{
    for (const char* number : {"1", "2", "3", "4"})
        SaveOrder(number, "120001", {{lamp, 1, 100}, {chair, 1, 100}}, [&](TGnlFat& order) {
            // The number at the end of the field differs by order, so each customer's order makes
            // one supplier order with two lines.
            for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList())
                line->Ekalan = QString("E320001").leftJustified(20) + number;
        });
    const auto chosen = Candidates();
    std::atomic<int> saved = 0;
    // Each thread logs in for itself and puts its own session and program in force. The login data
    // are copied here, on the main thread, where a session is already in force.
    const auto user = [&, login = NeededSession().Login()] {
        const auto session = LogIn({"demo", "demo"}, login);
        const SessionScope inForce(session.get());
        const ProgramScope program(1, 45);
        THataForm errors;
        for (const TOlusanSiparis& order : MakeSupplierOrders(chosen, {}, errors))
            saved += order.Saved;
    };
    std::thread other(user), another(user);
    other.join();
    another.join();
    // Who gets which order is open, but each of the four is saved by one user and refused to the
    // other.
    CHECK(saved == 4);
    // Four orders with two lines each, so no refused order has left lines behind.
    Expect(
        "each line once", "select count(distinct fisno)||'/'||count(*) from tblsipatra where sthar_ftirsip='7'", "4/8");
}

static void LockedSupplier()
{
    SaveOrder(
        "1", "120001", {{lamp, 1, 100}}, [](TGnlFat& order) { order.FGnlKalemler.IlkKalem()->Ekalan = "E320001"; });
    Database().run("update tblcasabit set c_yedek1='B' where cari_kod='320001'");
    THataForm errors;
    // The error names the supplier. His lock refuses the order without marking the line, so the
    // same line can be ordered below once the lock is lifted.
    CHECK(!MakeSupplierOrders(Candidates(), {}, errors).at(0).Saved && errors.HataMesajiGetir().contains("320001"));
    Database().run("update tblcasabit set c_yedek1=null");
    CHECK(MakeSupplierOrders(Candidates(), {}, errors).at(0).Saved);
}

// Two lamps at 10 dollars.
static void SupplierOrderNeedsItsRate()
{
    SaveOrder(
        "1", "120001", {{lamp, 2, 100}}, [](TGnlFat& order) { order.FGnlKalemler.IlkKalem()->Ekalan = "E320001"; });
    Database().run("update tblstsabit set alis_dov_tip=1 where stok_kodu='STK-001'");
    Database().run("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyatdoviztipi,olcubr) "
                   "values ('STK-001','A','2020-01-01',-1,10,1,1)");
    // Without a rate ten dollars cannot be turned into lira, so the order must be refused rather
    // than saved with a wrong price.
    Database().run("delete from doviz");
    const TSupplierOrderOptions options{.firstNumber = "A00000000000001"};
    const QString price = "select trim_scale(sthar_bf)::text from tblsipatra where sthar_ftirsip='7'";
    THataForm errors;
    CHECK(!MakeSupplierOrders(Candidates(), options, errors).at(0).Saved);
    CHECK(errors.HataMesajiGetir().contains("STK-001 stokunun kalemi için döviz kuru bulunamadı"));
    Expect("no rate", price, "none");
    Database().run(
        "insert into doviz (tarih,sira,dov_alis,dov_satis,eff_alis,eff_satis) values (current_date,1,40,40,40,40)");
    CHECK(MakeSupplierOrders(Candidates(), options, errors).at(0).Saved);
    // Ten dollars at 40 make 400 for each lamp.
    Expect("at 40", price, "400");
}

// The card of the chair names dollars, its list lira; at first there is no list.
static void SupplierOrderWithoutPrice()
{
    const auto order = [](const char* number) {
        SaveOrder(
            number, "120001", {{chair, 2, 100}}, [](TGnlFat& d) { d.FGnlKalemler.IlkKalem()->Ekalan = "E320001"; });
    };
    // Puts the outcome and the error text together, so that a run without any message can be
    // compared as a whole.
    const auto make = [] {
        THataForm errors;
        const bool saved = MakeSupplierOrders(Candidates(), {}, errors).at(0).Saved;
        return (saved ? "saved " : "refused ") + errors.HataMesajiGetir();
    };
    Database().run("update tblstsabit set alis_dov_tip=1, alis_fiat1=0, dov_alis_fiat=0 where stok_kodu='STK-002'");
    Database().run("delete from tblstokfiat where a_s='A'");
    order("1");
    // A missing price does not stop the order. It is saved at 0, and the message names the item.
    CHECK(make().contains("0 fiyatla kaydedildi: STK-002"));
    order("2");
    Database().run("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyatdoviztipi,olcubr) "
                   "values ('STK-002','A','2020-01-01',-1,70,0,1)");
    CHECK(make() == "saved ");
    // The first supplier order stands at 0, so the greatest price is that of the second. It stays
    // 70 because the currency of the list counts and not that of the card.
    Expect("in lira", "select trim_scale(max(sthar_bf))::text from tblsipatra where sthar_ftirsip='7'", "70");
}

static void FromAnotherBranch()
{
    using namespace other_branch;
    AddBranch();
    Database().run("update tblstsabit set sube_kodu=-1");
    Database().run("update tblcasabit set sube_kodu=-1");
    {
        // The orders belong to branch 1, while the rest of the test runs in the branch of the
        // login, which ships the goods.
        const BranchScope there(1);
        for (const char* number : {"1", "2"})
            SaveOrder(number, "120001", {{lamp, 4, 100}, {chair, 5, 100}}, [](TGnlFat& order) {
                for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList())
                    line->KalemDetay.SevkSubeDepo = 1;
                // In each order the chairs go straight to the customer and the lamps to the
                // branch. This splits the two orders into four transfers.
                order.FGnlKalemler.SonKalem()->KalemDetay.MusteriyeSevk = 'E';
            });
    }
    // One lamp of each order counts as delivered, which leaves three. The copied headers give
    // branch 0 orders with the same numbers, and the list must still show four lines and not
    // double them.
    Database().run("update tblsipatra set firma_dovtut=1 where stok_kodu='STK-001';"  // a lamp was there
                   "insert into tblsipamas select (jsonb_populate_record(o, '{\"sube_kodu\":0}')).* from tblsipamas o");
    const TOrderList lines = ReadLinesToShip();
    CHECK(lines.size() == 4);
    for (const auto& line : lines)
        line->Selected = true;
    const auto ship = [&] {
        // Gives no header for the chairs of order 2, which stands for a user who gives that
        // transfer up.
        const auto header = [](const TOrder& order, TGnlFat&) {
            const bool givenUp = order.OrderNo.toInt() == 2 && order.DispatchToCustomer;
            return givenUp ? std::nullopt : std::optional(TTransferHeader{"D00000000000001", Today()});
        };
        QStringList results;
        // Shortens each outcome to the last digit of its number or the first 15 characters of its
        // error, so that one text shows all four.
        for (const TDATResult& result : ShipLines(lines, {header}))
            results += result.IsSuccessful ? result.DATNo.right(1) : result.ErrorMessage.left(15);
        return results.join('|');
    };
    // The branch is not yet linked to a customer account, and the transfer is refused for that
    // reason.
    CHECK(ship().startsWith("1 Şubesi için C|"));
    Database().run("insert into tblsipsevkcariesle values (1,'120002');"
                   "insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,"
                   "sthar_tarih,sthar_gcmik,sthar_nf) select 0,1,stok_kodu,'985','G','J','2',current_date,10,40 from "
                   "tblstsabit where stok_kodu in ('STK-001','STK-002');"
                   "update tblsfatuprm set dep_trans_cariye='E'");
    RefreshFatParams();
    Database().run("update tblstsabit set sube_kodu=0");  // the branch could not sell them
    CHECK(ship().startsWith("STK-001 kartı g"));
    Database().run("update tblstsabit set sube_kodu=-1");
    // The third line is the lamps of order 2. Its error must not keep the two transfers of order 1
    // from being saved.
    lines.at(2)->ItemCode = "GONE";
    CHECK_TEXT(ship(), "1|2|GONE kodlu stok|İşlem kullanıcı");
    // Neither the failed transfer nor the one given up may leave a transaction open.
    CHECK(!Database().inTransaction());
    // The first transfer goes to the branch's account, the second to the customer himself.
    Expect("transfers",
        "select string_agg(cari_kodu||coalesce(update_kodu,''),' ' order by fatirs_no) from tblfatuirs where "
        "ftirsip='8'",
        "120002 120001");
    // Three lamps at 40 make 120, and five chairs at 40 make 200.
    Expect("the branch owes what goes to its customer, too",
        "select string_agg(cari_kod||' '||trim_scale(borc),', ' order by borc) from tblcahar",
        "120002 120, 120002 200");
    Database().run("update tblsfatuprm set dep_trans_cariye='H'");
    RefreshFatParams();
    // The three lamps and the five chairs of order 1.
    Expect("received", "select trim_scale(sum(sthar_gcmik))::text from tblsthar where sube_kodu=1", "8");
    Expect("marks",
        "select count(*) from tblkalemdetay d join tblsthar s on s.inckeyno=d.kalemistisna and s.fisno=d.sevkbelgeno",
        "2");
    CHECK(ReadLinesToShip().size() == 2);
    CHECK(ship().startsWith("000000000000001|000000000000001|"));  // the old list ships nothing twice

    // A transfer that is given up sets its order lines free, and none of another branch's transfer with its number.
    const QString number = Value("select min(fatirs_no) from tblfatuirs where ftirsip='8'");
    // Gives a line of order 2 the number of the first transfer but the key of a line that is not
    // in it, as if it were on another branch's transfer of the same number. Cancelling must go by
    // the key and leave it alone.
    Database().run("update tblkalemdetay set sevkbelgeno=$1, kalemistisna=-5 where inckeyno="
                   "(select min(inckeyno) from tblkalemdetay where sevksubedepo=1 and sevkbelgeno is null)",
        {number.toStdString()});
    TSampleDocument renamed(afDepo);
    // The transfer gets a new number first, so its order line has to be found under that one when
    // it is cancelled.
    TKeyChange change{.number = "D00000000000077"};
    CHECK((renamed.Load(qPrintable(number)) && ChangeDocumentKey(renamed.fat, change)) || renamed.Tell());
    WaitsFor("tblsipamas where sube_kodu=1", "tblfatuirs where fatirs_no='D00000000000077' and ftirsip='8'", [] {
        const ProgramScope program(1, 11);
        TSampleDocument transfer(afDepo);
        transfer.fat.Prm.FARKLISUBESIPSEVK = 'E';
        CHECK((transfer.Load("D00000000000077") && transfer.fat.Iptal(nullptr, false, false, true, fiDefault))
            || transfer.Tell());
    });
    CHECK(ReadLinesToShip().size() == 2);  // one more waits, and one is on its way
}

// Whoever corrects a delivery holds its header, and then the lines of the order.
static void ClosedBehindItsDeliveries()
{
    SaveOrder("1", "120001", {{lamp, 4, 100}});
    THataForm errors;
    CHECK(MakeAutomaticWaybills({}, errors).made.size() == 1);
    // The table holds just this one line, as the documents of the earlier tests are gone.
    const int line = Value("select inckeyno from tblsipatra").toInt();
    WaitsFor("tblfatuirs", "tblsipatra", [=] { SetOrderLinesState(afSSip, {line}, TStateChange::Close); });
    Expect("closed", "select sthar_htur from tblsipatra", "K");
}

int main()
{
    StockCuts();
    // Made before the login, which takes its data from it, and kept until all tests are done.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 51);
    for (const auto test :
        {Waybills, WaybillsWithVariants, WaybillsOfKeptGoods, SupplierOrders, BoughtForAnotherNumber, OnlyWhatIsOpen,
            CustomersPrices, CoveredByStock, CoveredOnce, CoveredAfterRefusal, CoveredOnceForAllUsers, TwoUsers,
            BoughtNoLonger, BoughtOnTop, BoughtLessAndCancelled, LockedSupplier, FromAnotherBranch,
            SupplierOrderNeedsItsRate, SupplierOrderWithoutPrice, SupplierPriceByQuantity, ClosedBehindItsDeliveries}) {
        // A failed check is counted and the run goes on, so the documents are removed whether the
        // test passed or not.
        test();
        ForgetDocuments();
    }
    // Zero tells the caller that all checks held.
    return failures;
}
