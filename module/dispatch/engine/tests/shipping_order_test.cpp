// Dispatch and loading orders without a window: what is open, what is set aside, and two users at once.
#include "module/core/session/tests/as_program.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/core/settings/param_rows.h"
#include "module/core/session/login.h"
#include "module/dispatch/engine/dispatch_states.h"
#include "module/dispatch/engine/notices.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/dispatch/engine/tests/sample_orders.h"
#include "module/dispatch/rules/measures.h"
#include "module/dispatch/rules/risk.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include <latch>
#include <thread>

// Takes orders through dispatch and loading against a real database, and checks stored rows as
// well as the engine's answers. Small helpers open a document, add source lines, change a quantity
// and turn a refusal into its kind, so that a test reads as steps and expected quantities. The
// tests share one database and run in the order of main. Stock, settings and documents that one of
// them leaves are there for the next, so document numbers must not clash, and a test that is moved
// may find other settings in force.
static TShippingOrder Opened(TSevkTip tip, const char* number)
{
    TShippingOrder order(tip, GetFatParam(afSSip));
    order.Open(PaddedNumber(number));
    return order;
}

// Makes a new risk list for every call, so no amounts are carried over in it from one call to the
// next. Without customers the list starts empty.
static TAddedLines Add(TShippingOrder& order, const std::vector<int>& sources, const QStringList& customers = {})
{
    TRiskListesi risk(customers, order.Prm, order.Tip);
    return order.AddLines(sources, risk);
}

// Quantity and free goods of the lines by SIRA: "85/5 4/0" is a line of 85 with 5 free, and one of
// 4 with none.
static QString Quantities(const TShippingOrder& order)
{
    QStringList shown;
    for (const TSevkTra& line : order.Lines())
        shown += QString("%1/%2").arg(line.MIKTAR).arg(line.MALFISK);
    return shown.join(' ');
}

// Catches refused quantities alone; any other exception passes through to the caller. khtBasarili
// stands for work that raised nothing.
static TKontrolHataTipi AnswerTo(const std::function<void()>& work)
{
    try {
        work();
    } catch (const EQuantityRefused& refusal) {
        return refusal.kind;
    }
    return khtBasarili;
}

// Saves a copy of the line with another quantity. Success does not mean that all of it was stored,
// as the engine may cut it to the balance; tests where that matters look at Quantities as well.
static TKontrolHataTipi Change(TShippingOrder& order, size_t index, double quantity)
{
    TSevkTra line = order.Lines()[index];
    line.MIKTAR = quantity;
    return AnswerTo([&] { order.SaveLine(line); });
}

// One order from dispatch to delivery, with a refusal tried at each border between the documents.
static void FromOrderToTruck()
{
    const QString order = SaveOrder("1", {{"STK-001", 100, 10, 5}, {"STK-002", 4}});
    DeliverOrderLine(order, 1, 20);
    TShippingOrder dispatch = Opened(stSevk, "1");
    Add(dispatch, LinesOfOrders({order}, nullptr));
    // 100 and 5 free are 105, less 20 delivered leaves 85; the 5 free goods are still among them.
    CHECK(Quantities(dispatch) == "85/5 4/0");
    CHECK(Change(dispatch, 0, 86) == khtSiparisMiktariAsildi);
    CHECK(Change(dispatch, 0, 50) == khtBasarili);
    // A loading order takes the keys of dispatch lines as its sources, not those of order lines.
    const std::vector<int> lines{dispatch.Lines()[0].INCKEYNO, dispatch.Lines()[1].INCKEYNO};

    TShippingOrder loading = Opened(stYukleme, "1");
    CHECK(Add(loading, lines).notOpen.size() == 2);  // the dispatch order is not completed
    Expect("no header without a line", "select count(*) from tblsevkmas where tip = 3", "0");
    dispatch.Complete();
    // With its second line closed, the completed dispatch order gives the loading order just the
    // first.
    SetDispatchLinesClosed(dispatch.Ust.BELGENO, {lines[1]}, true);
    Add(loading, lines);
    CHECK(Quantities(loading) == "50/5");
    // The limit is now the 50 of the dispatch line, and the refusal names another kind than that
    // for an order line.
    CHECK(Change(loading, 0, 51) == khtSevkMiktariAsildi);
    CHECK(Change(loading, 0, 30) == khtBasarili);

    // What a second dispatch order holds of the order line is no excuse for going below what was loaded.
    TShippingOrder second = Opened(stSevk, "2");
    Add(second, LinesOfOrders({order}, nullptr));
    // 105 less 20 delivered and 50 on the first dispatch order leaves 35, whose free goods the
    // first one already has. The closed line gave its 4 back.
    CHECK(Quantities(second) == "35/0 4/0");  // nothing was loaded of the closed line
    // Opening the line again would claim the 4 that the second dispatch order has taken since.
    CHECK_RAISES(EKorvanWarning, SetDispatchLinesClosed(dispatch.Ust.BELGENO, {lines[1]}, false));
    // 30 are loaded, so the dispatch line cannot go down to 29, nor can its document be deleted.
    CHECK(Change(dispatch, 0, 29) == khtYuklemeMiktariFazla);
    CHECK(AnswerTo([&] { dispatch.Delete(); }) == khtYuklemeEmriOlusturulmus);

    // Marks the loading lines as being on a waybill; the movement that belongs to it is added
    // next.
    RunSql("update tblsevktra set irsflag = 1 where tip = 3");
    DeliverOrderLine(order, 1, 30);
    CHECK(AnswerTo([&] { loading.Delete(); }) == khtFaturasiKesildi);
    // With its last line the second document goes too, and the 4 are free again, so the closed
    // line can be opened after all.
    second.DeleteLines({second.Lines()[0].INCKEYNO, second.Lines()[1].INCKEYNO});
    CHECK(!second.Stored());
    SetDispatchLinesClosed(dispatch.Ust.BELGENO, {lines[1]}, false);
    // Delivered are 20 and 30. Of the 50 on dispatch 30 have gone out, so 20 still wait there.
    Expect("ordered, delivered, on dispatch",
        Sql("select trim_scale(miktar)||' '||trim_scale(tesmiktar)||' '||trim_scale(toplam3) from sevksiparis"
            " where fisno = %1 and sipkont = 1",
            order),
        "105 50 20");
}

// Of ten, each: closed before anything was loaded; closed with six on the truck; a waybill that was counted down to
// eight; another waybill, past the dispatch order.
static void LeftToDispatch()
{
    const QString order = SaveOrder("8", {{"STK-001", 10}, {"STK-001", 10}, {"STK-001", 10}, {"STK-001", 10}});
    TShippingOrder dispatch = Opened(stSevk, "8");
    std::vector<int> sources = LinesOfOrders({order}, nullptr);
    // The fourth line is left off the dispatch order, for the waybill that goes past it.
    sources.pop_back();
    Add(dispatch, sources);
    dispatch.Complete();
    std::vector<int> lines;
    for (const TSevkTra& line : dispatch.Lines())
        lines.push_back(line.INCKEYNO);
    TShippingOrder loading = Opened(stYukleme, "8");
    Add(loading, {lines[1], lines[2]});
    Change(loading, 0, 6);
    loading.Complete();
    SetDispatchLinesClosed(dispatch.Ust.BELGENO, {lines[0], lines[1]}, true);
    // The third line went on a waybill, of which 8 instead of 10 are then posted.
    RunSql(Sql("update tblsevktra set irsflag = 1 where inckeyno = %1", loading.Lines()[1].INCKEYNO));
    DeliverOrderLine(order, 3, 8);
    DeliverOrderLine(order, 4, 10);
    // By line: closed and not loaded, all 10 come back; closed with 6 loaded, 4 come back;
    // delivered with 8, the other 2 come back; delivered past the dispatch order, nothing is left.
    Expect("on dispatch; left",
        Sql("select string_agg(trim_scale(sevkmiktar)||' '||trim_scale(miktar - tesmiktar - toplam3), ', ' order by"
            " sipkont) from sevksiparis where fisno = %1",
            order),
        "0 10, 6 4, 8 2, 0 0");
    // Just the second line has goods that are loaded and not yet delivered.
    Expect("the same for other documents",
        Sql("select string_agg(trim_scale(ksf_sevkyukkalmikgetir(%1, n, 1))::text, ' ' order by n)"
            " from generate_series(1, 4) n",
            order),
        "0 6 0 0");
}

// Of forty, thirty went out past the dispatch orders and ten wait on one: the line is still listed, and gives nothing.
static void NothingIsDispatchedTwice()
{
    const QString order = SaveOrder("9", {{"STK-001", 40}});
    DeliverOrderLine(order, 1, 30);
    // Read before anything is dispatched and used again below, like rows that were marked on a
    // screen that is out of date by now.
    const std::vector<int> line = LinesOfOrders({order}, nullptr);
    TShippingOrder dispatch = Opened(stSevk, "9"), again = Opened(stSevk, "91");
    Add(dispatch, line);
    CHECK(Quantities(dispatch) == "10/0");
    TOpenOrderFilter filter;
    filter.number = {order, order};
    CHECK(ListOpenOrderLines(dispatch.Prm, filter, TOpenOrderSort::ByLine).rows.size() == 1);
    // The same refusal is told in two ways: as number and line for a marked line, and as the bare
    // number for a whole order.
    CHECK(Add(again, line).notOpen == QStringList(order + " / 1"));
    TRiskListesi risk({}, again.Prm, stSevk);
    CHECK(again.AddLines(line, risk, true).notOpen == QStringList(order));
    // 40 less 30 delivered and 10 on dispatch leaves 0, so a typed quantity of 1 is already too
    // much.
    const TSevkTra typed{.SIPNO = order, .SIPKONT = 1, .TESCARI = "120001", .DEPO = 1, .MIKTAR = 1};
    CHECK(AnswerTo([&] { again.SaveLine(typed); }) == khtSiparisMiktariAsildi);
    // A stored line may use its own 10 again, but with nothing else open 11 exceeds that.
    CHECK(Change(dispatch, 0, 11) == khtSiparisMiktariAsildi);
    CHECK(!again.Stored());

    dispatch.Complete();
    TShippingOrder loading = Opened(stYukleme, "9"), truck = Opened(stYukleme, "91");
    const std::vector<int> dispatched{dispatch.Lines()[0].INCKEYNO};
    Add(loading, dispatched);
    CHECK(Quantities(loading) == "10/0");
    // The first loading order holds all 10, so the second one gets no line and is not stored.
    CHECK(Add(truck, dispatched).notOpen.size() == 1 && !truck.Stored());
}

static void GoodsAreSetAside()
{
    RunSql("insert into tblsthar (sube_kodu, stok_kodu, fisno, sthar_gckod, sthar_gcmik, depo_kodu) values (0, "
           "'STK-003', 'G1', 'G', 10, 1)");
    RunSql("update tblstokdp set eksibakiye = 'E'");
    WriteSetting("SEVKYUKLEME", "STOKTANAYIRMA", "SEVK");
    // 14 are ordered of a stock of 10, so one line has to be cut.
    const QString order = SaveOrder("3", {{"STK-003", 8}, {"STK-003", 6}});
    RunSql("update tblsipatra set sthar_testar = current_date + 9 - stra_sipkont");
    const char* const aside = "select trim_scale(stok_dagitim) from tblstokph where stok_kodu = 'STK-003' and "
                              "depo_kodu = 1 and sube_kodu = 0";
    TShippingOrder dispatch = Opened(stSevk, "3");
    Add(dispatch, LinesOfOrders({order}, nullptr));
    // The second line gets its full 6 and the first the remaining 4. Lines keep the numbering of
    // the order, so the cut one is shown first.
    CHECK(Quantities(dispatch) == "4/0 6/0");  // the earlier delivery is served first
    Expect("set aside", aside, "10");
    dispatch.Complete();
    TShippingOrder loading = Opened(stYukleme, "3");
    Add(loading, {dispatch.Lines()[1].INCKEYNO});
    Change(loading, 0, 5);
    // Of the 10 set aside, the 5 on the loading order stay and the others are released.
    SetDispatchOrdersClosed({dispatch.Ust.BELGENO}, true);
    Expect("closed: only what is loaded", aside, "5");
    // The total follows this bare update, without any call of the engine.
    RunSql(Sql("update tblsevktra set irsflag = 1 where tip = 3 and belgeno = %1", loading.Ust.BELGENO));
    Expect("delivered", aside, "0");
    // Open again, the lines hold 4 and 6; less the 5 delivered, 5 are set aside.
    SetDispatchOrdersClosed({dispatch.Ust.BELGENO}, false);
    Expect("opened again", aside, "5");
    RemoveSetting("SEVKYUKLEME", "STOKTANAYIRMA");
}

static void RiskAndFailure()
{
    const QString order = SaveOrder("4", {{"STK-001", 5, 100}, {"STK-002", 5, 100}, {"STK-002", 1, 100}}, "120002");
    // Old balances and limits would count towards the risk, so the customer starts from zero.
    RunSql("update tblsfatuprm set musteri_risk_uyarisi = 'E'; delete from tblcarisk; update tblcasabit set cm_borct = "
           "0, cm_alact = 0");
    RunSql("insert into tblcarisk (carikod, risklimiti, sevkriskdavran) values ('120002', 720, 0)");
    RefreshFatParams();
    TShippingOrder dispatch = Opened(stSevk, "4");
    // The first line passes this check and the second breaks it, so the failure comes when part of
    // the document may already be written. NOT VALID spares the rows that are already there.
    RunAsProgram("alter table tblsevktra add constraint broken check (sira < 2) not valid");
    CHECK_RAISES(EKorDataBaseError, Add(dispatch, LinesOfOrders({order}, nullptr)));
    CHECK(!dispatch.Stored());
    Expect("all or nothing", "select count(*) from tblsevkmas where belgeno like '%4'", "0");
    RunAsProgram("alter table tblsevktra drop constraint broken");

    const TAddedLines added = Add(dispatch, LinesOfOrders({order}, nullptr), {"120002"});
    // The limit is 720. 600 fits, another 600 would make 1200 and is left out, and the 120 after
    // it reaches the limit exactly, which is still allowed.
    CHECK(Quantities(dispatch) == "5/0 1/0");  // 600 and 120 with VAT
    CHECK(added.risky.size() == 1 && added.risky[0].amount == 600);
    RunSql("update tblcarisk set risklimiti = 1320, siprisko = 100");  // the order counts already, as a whole
    CHECK(Add(dispatch, LinesOfOrders({order}, nullptr), {"120002"}).risky.empty());
    TRiskListesi risk({"120002"}, dispatch.Prm, stSevk);  // goods that somebody else ordered do not
    CHECK(!risk.CariRiskAsildi("120002", 2000) && risk.CariRiskAsildi("120002", 2000, false));
    // Turned off again, or the risk would also be checked in the tests that follow.
    RunSql("update tblsfatuprm set musteri_risk_uyarisi = 'H'");
    RefreshFatParams();

    const TSevkTra& last = dispatch.Lines().back();
    // The last line alone is named as deleted, yet the page has to show the other lines of the
    // document too.
    const QString page = SevkYukHtmlOlustur(
        "<", {stSevk, TShippingDeed::Deleted, dispatch.Ust, dispatch.Lines(), {last.INCKEYNO}});
    CHECK(page.count("red") == 5 && page.contains("STK-001"));
}

// Both want the same number, and one line that the other wants too.
static void TwoUsers()
{
    const std::vector<int> lines = LinesOfOrders(
        {SaveOrder("5", {{"STK-001", 7}, {"STK-002", 1}, {"STK-002", 2}})}, nullptr);
    // Both must have opened number 50 before either writes; otherwise the second would simply find
    // a stored document.
    std::latch bothOpened(2);
    std::atomic<int> told = 0, renumbered = 0;
    const auto user = [&](std::unique_ptr<TBasisClass> session, int ownLine) {
        // Each thread works in a session of its own, put in force for that thread.
        const SessionScope inForce(session.get());
        TShippingOrder dispatch = Opened(stSevk, "50");
        bothOpened.arrive_and_wait();
        // Each user asks for a line of his own and for the one of 7. Whoever comes second is told
        // that the shared line is gone, but still gets his own.
        told += int(Add(dispatch, {ownLine, lines[0]}).notOpen.size());
        renumbered += !dispatch.TakeLostNumber().isEmpty();
    };
    {
        // A jthread joins when it is destroyed, so both users are done at the end of this block
        // and the counters can be read.
        const std::jthread first(user, NeededSession().ForWorker(), lines[1]),
            second(user, NeededSession().ForWorker(), lines[2]);
    }
    CHECK(told == 1 && renumbered == 1);
    // 7, 1 and 2 make 10: the shared line was written once. The loser of the number was moved on
    // from 50 to 51.
    Expect("two users",
        "select trim_scale(sum(miktar))||' '||right(min(belgeno), 2)||' '||right(max(belgeno), 2) from tblsevktra "
        "where sipno like '%5'",
        "10 50 51");
}

// Ten are in stock, and each of two users types eight for an order of his own.
static void TwoUsersTypeTheSameGoods()
{
    RunSql("insert into tblsthar (sube_kodu, stok_kodu, fisno, sthar_gckod, sthar_gcmik, depo_kodu) values (0, "
           "'STK-004', 'G2', 'G', 10, 1)");
    const QStringList orders{
        SaveOrder("6", {{"STK-004", 8}, {"STK-003", 1}}), SaveOrder("7", {{"STK-004", 8}, {"STK-003", 1}})};
    // Dispatch orders set goods aside and the balance is checked, so what one user saves lowers
    // what the other may take.
    WriteSetting("SEVKYUKLEME", "STOKTANAYIRMA", "SEVK");
    WriteSetting("SEVKYUKLEME", "STOK_BAKIYE_KONTROL", "2");
    RunSql("update tblsfatuprm set eksi_bakiye_gosterim = 'E', ekside_cikma = 'E'");
    RefreshFatParams();
    std::latch bothStored(2);
    const auto user = [&](std::unique_ptr<TBasisClass> session, const char* number, const QString& order) {
        const SessionScope inForce(session.get());
        TShippingOrder dispatch = Opened(stSevk, number);
        dispatch.SaveLine({.SIPNO = order, .SIPKONT = 2, .DEPO = 1, .MIKTAR = 1});  // new headers take turns anyway
        bothStored.arrive_and_wait();
        // Both documents are stored by now, so the two meet at the stock alone.
        dispatch.SaveLine({.SIPNO = order, .SIPKONT = 1, .DEPO = 1, .MIKTAR = 8});
    };
    {
        const std::jthread first(user, NeededSession().ForWorker(), "60", orders[0]),
            second(user, NeededSession().ForWorker(), "70", orders[1]);
    }
    // Whoever is first gets 8 of the 10, and the other is cut to 2.
    Expect("the second gets the rest",
        "select string_agg(trim_scale(miktar)::text, ' ' order by miktar) from tblsevktra where stokkodu = 'STK-004'",
        "2 8");
}

// Of a hundred, sixty wait on one dispatch order and ten on another, whose order is for fifty: it gets forty, and
// again.
static void CorrectedBesideOthers()
{
    // Earlier tests have moved this stock, so the entry adds whatever is lacking to bring the
    // total to 100.
    RunSql("delete from tblsevktra; delete from tblsipatra; delete from tblsipamas;"
           "insert into tblsthar (sube_kodu, stok_kodu, fisno, sthar_gckod, sthar_gcmik, depo_kodu) values (0, "
           "'STK-002', 'G5', 'G', 100 - (select coalesce(sum(top_giris_mik - top_cikis_mik), 0) from tblstokph"
           " where stok_kodu = 'STK-002' and sube_kodu = 0 and depo_kodu = 1), 1)");
    TShippingOrder dispatches[] = {Opened(stSevk, "93"), Opened(stSevk, "94")};
    for (int i = 0; i < 2; i++) {
        const QString order = SaveOrder(i ? "94" : "93", {{"STK-002", i ? 50.0 : 60.0}});
        dispatches[i].SaveLine({.SIPNO = order, .SIPKONT = 1, .DEPO = 1, .MIKTAR = i ? 10.0 : 60.0});
    }
    // The line's own quantity is given back before it is cut: first 30 free and its own 10, then 0
    // free and its own 40. Both make 40, so saving again changes nothing.
    for (int again = 0; again < 2; again++) {
        Change(dispatches[1], 0, 50);
        CHECK(Quantities(dispatches[1]) == "40/0");
    }
    // 60 of the first and 40 of the second use up the whole stock.
    Expect("set aside",
        "select trim_scale(stok_dagitim) from tblstokph where stok_kodu = 'STK-002' and depo_kodu = 1 and sube_kodu = "
        "0",
        "100");

    // Loading orders set aside: what is on the truck is there for its dispatch line.
    RunSql("delete from tblsevktra");
    WriteSetting("SEVKYUKLEME", "STOKTANAYIRMA", "YUKLEME");
    TShippingOrder dispatch = Opened(stSevk, "95"), truck = Opened(stYukleme, "95");
    dispatch.SaveLine({.SIPNO = PaddedNumber("93"), .SIPKONT = 1, .DEPO = 1, .MIKTAR = 50});
    dispatch.Complete();
    Add(truck, {dispatch.Lines()[0].INCKEYNO});
    CHECK(Quantities(truck) == "50/0" && Change(truck, 0, 45) == khtBasarili);
    // 55 remain in stock, and 45 of them are set aside by the loading order.
    RunSql("update tblsthar set sthar_gcmik = sthar_gcmik - 45 where fisno = 'G5'");
    // The 45 were loaded for this very dispatch line, so they count for it and 60 is cut to 55.
    // Counted as somebody else's they would leave 10.
    CHECK(Change(dispatch, 0, 60) == khtBasarili && Quantities(dispatch) == "55/0");
    WriteSetting("SEVKYUKLEME", "STOKTANAYIRMA", "SEVK");
}

// Ten are there, and an order keeps eight of them: others get two, on whatever road.
static void KeptForAnotherOrder()
{
    RunSql(
        "delete from tblsevktra; delete from tblsipatra; delete from tblsipamas; delete from tblsthar;"
        "insert into tblsthar (sube_kodu, stok_kodu, fisno, sthar_gckod, sthar_gcmik, depo_kodu) values (0, 'STK-004',"
        " 'G3', 'G', 10, 1);"
        "update tblsfatuprm set stok_ayir = 'E', eksi_bakiye_gosterim = 'E', ekside_cikma = 'E';"
        "update tblstokdp set c_yedek2 = 'E', eksibakiye = 'E'");
    // SettingsThatNameColumns leaves a value in SEVKHARICALANI that makes LinesOfOrders raise, so
    // it must go before that is called here.
    for (const char* setting : {"STOKTANAYIRMA", "SEVKHARICALANI"})
        RemoveSetting("SEVKYUKLEME", setting);
    WriteSetting("SEVKYUKLEME", "STOK_BAKIYE_KONTROL", "2");
    RefreshFatParams();
    const QString keeps = SaveOrder("91", {{"STK-004", 8}}), other = SaveOrder("92", {{"STK-004", 8}});
    // With this mark the order keeps its 8 out of the general balance.
    RunSql(Sql("update tblsipatra set sthar_sip_turu = 'S' where fisno = %1", keeps));
    // The other order gets 10 less 8, and the keeper its full 8. Each dispatch order is deleted
    // after its check, so neither is left beside the waybills below.
    for (const auto& [number, order, quantity] : {std::tuple("92", other, "2/0"), {"91", keeps, "8/0"}}) {
        TShippingOrder dispatch = Opened(stSevk, number);
        Add(dispatch, LinesOfOrders({order}, nullptr));
        CHECK(Quantities(dispatch) == quantity);
        dispatch.Delete();
    }
    const auto sell = [](const char* number, double quantity, const QString& order) {
        const ProgramScope program(1, 3);
        TSampleDocument waybill(afSIrs);
        waybill.Head(number);
        waybill.Line("STK-004", quantity, 10);
        TGnlKalem& line = *waybill.fat.FGnlKalemler.SonKalem();
        line.STra_SIPNUM = order;
        line.STra_SIPKONT = !order.isEmpty();
        line.STra_SIP_TURU = order.isEmpty() ? QChar() : QChar('S');
        return waybill.Save();
    };
    // 3 would reach into the kept goods and is refused, so the number stays free for the sale of
    // 2. The last 8 go to the order that kept them.
    CHECK(!sell("W00000000000001", 3, {}) && sell("W00000000000001", 2, {}) && sell("W00000000000002", 8, keeps));
}

// The single question and the one for many customers must agree; 120001 is there as one that is
// not locked.
static void LockedDeliveryCustomer()
{
    RunSql("insert into tblcasabit (cari_kod, sube_kodu, isletme_kodu, c_yedek1) values ('TES1', -1, -3, 'C')");
    CHECK(IsSevkCariKilitli("TES1", 59) && LockedCustomers({"TES1", "120001"}, {59}) == QSet<QString>{"TES1"});
}

static void Weights()
{
    RunSql("update tblstsabit set birim_agirlik = 2, en = 1, boy = 2, genislik = 3, olcu_br2 = 'KL' where stok_kodu = "
           "'STK-001'");
    RunSql("insert into tblstbirim (kod, olcubirimi, tip, brutagirlik, en, boy, yukseklik) values ('STK-001', 'KL', "
           "'S', 25, 2, 4, 5)");
    // Without the setting the weight of the stock card counts, whatever the unit: 2 times 3 is 6.
    // A quantity of 0 gives the weight of one piece.
    CHECK(GetSevkYukAgirlik("STK-001", 0, 0) == 2 && GetSevkYukAgirlik("STK-001", 4, 3) == 6);
    WriteSetting("SEVKYUKLEME", "STBIRIM", "1");
    // Now the second unit has measures of its own: 25 times 3 is 75, and 2 by 4 by 5 is 40.
    CHECK(GetSevkYukAgirlik("STK-001", 2, 3) == 75 && GetSevkYukHacim("STK-001", 2, 1) == 40);
    // The first unit still uses the card, 1 by 2 by 3 for two pieces, while a unit that the stock
    // does not have weighs 0.
    CHECK(GetSevkYukHacim("STK-001", 1, 2) == 12 && GetSevkYukAgirlik("STK-001", 4, 3) == 0);
    // A quote in the code must not break the query; an unknown stock weighs 0.
    CHECK(GetSevkYukAgirlik("O'NONE", 1, 1) == 0);
}

static void SettingsThatNameColumns()
{
    WriteSetting("SEVKYUKLEME", "SEVKHARICALANI", "KULL1S");
    RunSql("update tblstsabitek set kull1s = 'SEVKHARICI' where stok_kodu = 'STK-002'");
    // Two of the three lines of order 5 are of STK-002, which is now kept out of dispatch.
    CHECK(LinesOfOrders({PaddedNumber("5")}, nullptr).size() == 1);
    // A value that is more than the name of a column must raise, not become part of the condition.
    WriteSetting("SEVKYUKLEME", "SEVKHARICALANI", "1=1 or KULL1S");
    CHECK_RAISES(EKorvanWarning, LinesOfOrders({PaddedNumber("5")}, nullptr));
}

static void UsersHearOfIt()
{
    // Several users of one kind of notice are separated by semicolons.
    RunSql("insert into tblkulemail (sube_kodu, islemtipi, notif_sso_userid) values (0, '61', '2'), (0, '63', '1;2')");
    ForgetParamQueries();
    const QString order = SaveOrder("90", {{"STK-002", 4}});
    TShippingOrder dispatch = Opened(stSevk, "90");
    Add(dispatch, LinesOfOrders({order}, nullptr));
    Change(dispatch, 0, 3);  // nobody asked to hear of changes
    dispatch.Delete();
    // User 2 hears of the new line, then users 1 and 2 of the deletion. The change between them
    // leaves no row.
    Expect("who hears",
        "select string_agg(r.ssouserid::text, ' ' order by n.id, r.ssouserid) from tblnotifications n"
        " join tblrecipients r on r.notificationid = n.id where type = 204 and message like '%0090%STK-002%'",
        "2 1 2");
}

// Numbers belong to the company: a branch is offered none that another has used.
static void AnotherBranch()
{
    AddBranch();
    const BranchScope there(1);
    TShippingOrder dispatch(stSevk, GetFatParam(afSSip));
    // Number 1 was stored by FromOrderToTruck in the first branch. Later tests emptied the table
    // of lines, not that of headers, so it is still taken.
    CHECK(dispatch.Open(PaddedNumber("1")) == TShippingOrder::TOpened::OfOtherBranch);
    CHECK(dispatch.Open(dispatch.NextNumber()) == TShippingOrder::TOpened::New);
}

int main()
{
    // Declared first and so destroyed last, after the scopes and the session that use it.
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 7);
    RunSql("update tblsfatuprm set mal_fazlasi_iskonto = 'E'");
    RefreshFatParams();
    FromOrderToTruck();
    LeftToDispatch();
    NothingIsDispatchedTwice();
    UsersHearOfIt();
    GoodsAreSetAside();
    RiskAndFailure();
    TwoUsers();
    Weights();
    // Its last setting stays behind. The tests from here to KeptForAnotherOrder do not call
    // LinesOfOrders, and that one removes it.
    SettingsThatNameColumns();
    TwoUsersTypeTheSameGoods();
    CorrectedBesideOthers();
    LockedDeliveryCustomer();
    KeptForAnotherOrder();
    AnotherBranch();
    // A failed check does not end the run; the failures become the exit code.
    return failures;
}
