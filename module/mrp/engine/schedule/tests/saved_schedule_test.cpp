// The master schedule is loaded from the database, planned, saved and opened again.
#include "module/mrp/engine/schedule/mps_engine.h"
#include "module/mrp/engine/schedule/plan_choice.h"
#include "module/mrp/engine/schedule/tests/schedule_company.h"
#include "module/mrp/rules/params/backups.h"
#include "module/mrp/rules/schedule/forecasts.h"
#include "module/mrp/rules/schedule/planning.h"
#include "platform/database/errors.h"
#include <thread>

using namespace mps;
using namespace schedule_test;

// The weeks 23 to 26.
static const TMPSOptions june{.StartDate = {2026, 6, 1}, .EndDate = {2026, 6, 28}, .ForecastID = 7};
static const std::vector<TMPSKod> desks{{"DESK-A"}, {"DESK-B"}};

static void FillJune()
{
    Move("DESK-A", "2026-05-20", 'G', 28, '2');
    Move("DESK-A", "2026-05-20", 'G', 50, '2', 2);
    Run("update tblstokdp set depo_kilitle = 'E' where depo_kodu = 2");  // nobody takes from there
    Move("DESK-A", "2026-06-02", 'C', 5, '1');
    Move("DESK-A", "2026-06-03", 'G', 7, 'U');
    Move("DESK-A", "2026-06-04", 'G', 2, '2');
    // 4 are kept for another product, and 3 for the order that asks for them
    Run("insert into tblisemri (isemrino, stok_kodu, siparis_no, sipkont) values ('W1', 'SET', null, null), ('W2', "
        "'DESK-A', 'S1', 1)");
    Run("insert into tblisemristokbakiye (isemri_no, stok_kodu, depo_kodu, rezerve_miktar, cikis_miktari) values"
        " ('W1', 'DESK-A', 1, 6, 2), ('W2', 'DESK-A', 1, 3, 0)");

    // Goods for the customer are three days on their way.
    Run("insert into tblcaristok (cari_kod, nakliye_suresi, yukleme_periyod_tipi) values ('120001', 3, 'G')");
    Order({"S1", "DESK-A", "2026-06-10", 10, 4});  // loaded on Sunday of the first week
    Order({"S2", "DESK-A", "2026-06-02", 4});      // should have left before it
    Order({"S3", "DESK-A", "2026-06-10", 100, 0, 'K'});
    Order({"S4", "DESK-A", "2026-06-10", 100, 100});
    Order({"S5", "DESK-A", "2026-07-10", 100});
    Order({"S6", "CHAIR", "2026-06-10", 100});
    Order({"S7", "DESK-B", "2026-06-26", 9});
    Forecast("DESK-A", {2026, 6, 1}, {8, 20, 8, 8, 100});
    Forecast("DESK-B", {2026, 6, 1}, {5, 0, 0, 5});
}

static TMPSEngine Planned(const TMPSOptions& options = june)
{
    TMPSEngine engine(options, desks);
    engine.ProcessAllMPS();
    return engine;
}

static std::vector<TStockKey> AllOf(TMPSEngine& engine)
{
    std::vector<TStockKey> keys;
    for (const auto& [key, line] : engine.StockList())
        keys.push_back(key);
    return keys;
}

static TStockItem& Line(TMPSEngine& engine, const char* code) { return engine.Stock({engine.Ids.Of(code), 0}); }

static const QString Rows = "select concat_ws('/', stok_kodu, periyot, yilperiyot, miktar::float, miktar2::float,"
                            " kayit_tipi, useredit) from tblmpstra order by stok_kodu, periyot";

static void SaveAndOpenAgain()
{
    TMPSEngine engine = Planned();
    const TStockItem& desk = Line(engine, "DESK-A");
    CHECK(desk.OnHand == 28 && desk.OnHands.size() == 1 && desk.OnHands[0].TopMik == 32 && desk.OlcuBrName == "AD");
    CHECK(!desk.MPSExist && desk.StockName == "desk-a" && desk.CustomerOrders.size() == 2);
    Expect("orders", Of(desk, &TPeriodItem::CustomerOrder), "10 0 0 0");
    Expect("planned", Of(desk, &TPeriodItem::MPS), "0 2 8 8");  // 28 - 10 - 20 leaves 2 to make
    Expect("promises", Of(desk, &TPeriodItem::CumulatedATP), "18 20 28 36");
    EditMPS(Line(engine, "DESK-B"), 2, 3);
    engine.SaveMPS(AllOf(engine));
    // What desk B needs in the first week is its forecast; in the last one its order, which is larger.
    Expect("rows", Text(Rows),
        "DESK-A/24/2/2/2/F/H DESK-A/25/3/8/8/F/H DESK-A/26/4/8/8/F/H "
        "DESK-B/23/1/5/5/F/H DESK-B/25/3/3/3/F/E DESK-B/26/4/9/9/S/H");
    Expect("what they follow",
        Text("select concat_ws('/', t.periyot, d.kayit_tipi, d.belge_no, d.miktar::float, d.clc_irsaliye_tarih::date)"
             " from tblmpstradetail d join tblmpstra t on t.inckeyno = d.mpstraid and t.mpsmasid = d.mpsmasid"
             " where d.stokkodu = 'DESK-B' order by t.periyot, d.kayit_tipi"),
        "23/F/T7/5 25/F/T7/0 26/F/T7/5 26/S/S7/9/2026-06-23");
    CHECK(desk.MPSExist && desk.Periods[1].MPSIncKeyNo != 0 && desk.Periods[0].MPSIncKeyNo == 0);

    // Production begins with the second week: what it brings was planned, and lies there now.
    Move("DESK-A", "2026-06-09", 'G', 1, 'U');
    TMPSEngine underWay(june, desks);
    CHECK(Line(underWay, "DESK-A").OnHand == 29);
    Expect("still to be made", Of(Line(underWay, "DESK-A"), &TPeriodItem::MPS), "0 1 8 8");
    Expect("promised as before", Of(Line(underWay, "DESK-A"), &TPeriodItem::CumulatedATP), "19 20 28 36");
    Run("delete from tblsthar where stok_kodu = 'DESK-A' and sthar_tarih = '2026-06-09'");
    Run("update tblmpstra set stok_kodu = 'X' where stok_kodu = 'DESK-A'");  // a schedule may make nothing
    TMPSEngine idle(june, desks);
    Expect("promised all the same", Of(Line(idle, "DESK-A"), &TPeriodItem::CumulatedATP), "18 18 18 18");
    Run("update tblmpstra set stok_kodu = 'DESK-A' where stok_kodu = 'X'");

    // A large order comes for the second week. It is frozen, like the first one, and the third one makes up for it.
    Order({"S8", "DESK-A", "2026-06-12", 60});
    TMPSEngine again = Planned();
    Expect("frozen weeks", Of(Line(again, "DESK-A"), &TPeriodItem::MPS), "0 2 48 8");
    CHECK(Line(again, "DESK-A").MPSMasIncKeyNo == desk.MPSMasIncKeyNo && desk.MPSMasIncKeyNo != 0);
    again.SaveMPS({Line(again, "DESK-A").Key});  // takes the place of the whole schedule
    Expect("replaced", Text("select distinct stok_kodu from tblmpstra"), "DESK-A");
    Expect("backup",
        Text("select concat_ws('/', (select count(*) from tblbck_mpsmas), (select count(*) from tblbck_mpstra),"
             " (select count(*) from tblbck_mpstradetail where sessionno = (select max(sessionno) from "
             "tblbck_mpsmas)))"),
        "2/6/7");

    // What was typed stays when the schedule is planned anew, also that a week makes nothing, until it is taken back.
    TMPSEngine typed = Planned();
    Expect("not typed", Of(Line(typed, "DESK-B"), &TPeriodItem::MPS), "5 0 0 9");
    EditMPS(Line(typed, "DESK-B"), 2, 3);
    EditMPS(Line(typed, "DESK-B"), 3, 0);
    typed.SaveMPS(AllOf(typed));
    TMPSEngine kept = Planned();
    Expect("typed", Of(Line(kept, "DESK-B"), &TPeriodItem::MPS), "5 0 3 0");
    Line(kept, "DESK-B").Periods[3].UserEdit = false;
    TMPSEngine takenBack(june, desks);
    TypeAgain(takenBack, TypedQuantities(kept));
    takenBack.ProcessAllMPS();
    Expect("taken back", Of(Line(takenBack, "DESK-B"), &TPeriodItem::MPS), "5 0 3 6");
}

// What should have left before the horizon is still to be made, unless it was delivered or forgotten.
static void LateOrders()
{
    Order({"L0", "DESK-B", "2025-05-31", 5});
    Order({"L1", "DESK-B", "2026-05-29", 6, 2});
    Order({"L2", "DESK-B", "2026-05-29", 7, 7});
    Order({"L3", "DESK-B", "2026-05-29", 8, 0, 'K'});
    TMPSEngine engine(june, desks);
    Expect("late", Of(Line(engine, "DESK-B"), &TPeriodItem::CustomerOrder), "4 0 0 9");
    TStockItem& desk = Line(engine, "DESK-B");
    desk.MPSExist = false;  // orders stay in their periods
    UpdateATP(desk);
    Expect("beside what is expected", Of(desk, &TPeriodItem::AdjustedRequirement), "9 0 0 9");
    Run("delete from tblsipatra where fisno in ('L0', 'L1', 'L2', 'L3')");
}

// What customers have already is not expected again. It makes no room for what others have ordered.
static void Deliveries()
{
    const auto needed = [](const char* policy) {
        Run(QString("update tblmrp2param set mps_ihtiyac_belirleme = ") + policy);
        TMPSEngine engine(june, desks);
        TStockItem& desk = Line(engine, "DESK-A");
        desk.MPSExist = false;  // orders stay in their periods
        UpdateATP(desk);
        return desk.Periods[0].AdjustedRequirement;
    };
    CHECK(needed("2") == 3);   // the forecast alone: 8, and 5 are sold
    CHECK(needed("1") == 10);  // the orders alone
    CHECK(needed("4") == 13);  // both
    Run("update tblsthar set sthar_sipnum = 'S0' where stok_kodu = 'DESK-A' and sthar_gckod = 'C'");
    CHECK(needed("4") == 18);  // it was an order, and in no forecast
    Order({"S0", "DESK-A", "2026-05-29", 5, 5});
    Run("update tblsthar set stra_sipkont = 1 where sthar_sipnum = 'S0'");
    CHECK(needed("2") == 8);                                        // it was late, and expected before
    Run("update tblsipatra set sube_kodu = 1 where fisno = 'S0'");  // another branch counts as high
    Order({"S0", "DESK-A", "2026-06-03", 5, 5});
    CHECK(needed("2") == 3);
    Run("delete from tblsipatra where fisno = 'S0'");
    Run("update tblsthar set stra_sipkont = null where sthar_sipnum = 'S0'");
    CHECK(needed("0") == 10);

    Run("update tblmrp2param set tesmik_tahmikden_dusulsun = 'E'");
    TMPSEngine engine(june, desks);
    CHECK(Line(engine, "DESK-A").Periods[0].Taken == 0);
    CHECK(Line(engine, "DESK-A").Periods[1].Forecast.Amount == 0);  // 104 were more than expected
    Run("update tblmrp2param set tesmik_tahmikden_dusulsun = 'H'");
}

static void OtherUnitsAndPeriods()
{
    TMPSOptions boxes = june;
    boxes.OlcuBr = 2;
    TMPSEngine engine(boxes, desks);
    const TStockItem& desk = Line(engine, "DESK-A");
    CHECK(desk.OlcuBrName == "KL" && std::abs(desk.OnHand - 2.8) < 1e-12);
    Expect("boxes", Of(desk, &TPeriodItem::MPS), "0 0.2 4.8 0.8");
    Run("insert into tblcaristok (stok_kodu, siparis_politika, lot_size, minsiparismiktari, asgari_stok) values"
        " ('DESK-A', 'S', 5, 20, 30)");
    TMPSEngine inLots(boxes, desks);
    const TMPSParams& terms = inLots.StockList().begin()->second.Params;
    CHECK(terms.LotSize == 0.5 && terms.MinOrderQuantity == 2 && terms.MinStock == 3);
    Run("delete from tblcaristok where stok_kodu = 'DESK-A'");
    engine.SaveMPS({desk.Key});
    Expect("pieces", Text("select miktar::float || '=' || miktar2::float from tblmpstra order by periyot"),
        "2=0.2 48=4.8 8=0.8");

    Run("update tblmrp2param set mps_periyot_tipi = 'A'");
    TMPSEngine months({.StartDate = {2026, 1, 1}, .EndDate = {2026, 12, 31}, .ForecastID = 7}, desks);
    CHECK(!Line(months, "DESK-A").MPSExist);  // week 24 is no month, and week 5 would be no May
    Expect(
        "weeks in their month", Of(Line(months, "DESK-A"), &TPeriodItem::CustomerOrder), "0 0 0 0 4 66 100 0 0 0 0 0");
    CHECK(Line(months, "DESK-A").Periods[5].Forecast.Amount == 144);  // the fifth week begins on 29 June
    Run("update tblmrp2param set mps_periyot_tipi = 'H'");
}

static void ForecastsInShorterPeriods()
{
    const struct {
        TPeriodType planned, line;
        TPeriodNo period;
        double amount;
        int earlier;  // days on the way
        const char* shares;
    } cases[] = {
        {ptWeek, ptMonth, {2026, 6}, 30, 0, "7 7 7 7 2"},   // June begins on a Monday
        {ptWeek, ptMonth, {2026, 7}, 31, 0, "0 0 0 0 5"},   // from Wednesday on; the rest comes after the plan
        {ptWeek, ptMonth, {2026, 7}, 31, 10, "0 0 1 7 7"},  // from Sunday, 21 June
        {ptMonth, ptQuarter, {2026, 3}, 30, 0, "0 10"},     // July is the first month of the third quarter
        {ptMonth, ptWeek, {2026, 27}, 9, 0, "9 0"},         // begins on 29 June
        {ptMonth, ptMonth, {2026, 7}, 9, 20, "0 9"},
    };
    for (const auto& each : cases) {
        TStockItem stock;
        stock.Params.PeriodType = each.planned;
        stock.Periods = BuildLinePeriods(
            stock.Params, {2026, 6, 1}, each.planned == ptWeek ? QDate(2026, 7, 5) : QDate(2026, 7, 31), {});
        TDetailItem line;
        line.Amount = each.amount;
        line.periodType = each.line;
        line.period = each.period;
        line.startDate = PeriodStartOfNo(each.line, each.period).addDays(-each.earlier);
        line.endDate = PeriodEndOfNo(each.line, each.period).addDays(-each.earlier);
        AddForecast(stock, line);
        QStringList shares;
        for (const TPeriodItem& period : stock.Periods)
            shares += QString::number(period.Forecast.Amount);
        Expect("shares", shares.join(' '), each.shares);
    }
}

static void Groups()
{
    TMPSOptions groups = june;
    groups.KumuleTip = ktGrupKodu;
    Run("delete from tblmpstra");
    Run("delete from tblmpsmas");
    Run("insert into tblmpsmas (inckeyno, stok_kodu, mps_periyot_tipi, kumuletip) values (900, 'MASA', 'H', 1)");
    Run("insert into tblmpstra (mpsmasid, stok_kodu, yilkodu, periyot, kulmiktar, olcubr_miktar2) values"
        " (900, 'DESK-A', 2026, 23, 6, 1), (900, 'DESK-B', 2026, 23, 6, 1), (900, 'DESK-B', 2026, 25, 2, 1)");
    TMPSEngine engine(groups, {{"MASA", "", "Masalar"}});
    TStockItem& group = Line(engine, "MASA");
    Expect("the sum of its stocks, of which 7 are made", Of(group, &TPeriodItem::MPS), "5 0 2 0");
    Expect("forecast of both", QString::number(group.Periods[0].Forecast.Amount), "13");
    CHECK(group.StockName == "Masalar" && group.Periods[0].Forecast.Details.size() == 2);
    CHECK(std::abs(group.Periods[0].Forecast.Details[0].Percent - 800.0 / 13) < 1e-9);

    // Of A 28 lie there and 7 are made; 10 and 60 are ordered until then, and 8 and 8 expected. Of B 5 are.
    EditMPS(group, 3, 56);
    engine.SaveMPS({group.Key});
    Expect("shares",
        Text("select concat_ws('/', kod, stok_kodu, kulmiktar::float) from tblmpstra where periyot = 26"
             " order by stok_kodu"),
        "MASA/DESK-A/51 MASA/DESK-B/5");

    Run("insert into tblstgrup (grup_kod, grup_isim) values ('BOS', 'x') on conflict do nothing");
    Run("update tblstsabit set grup_kodu = 'BOS' where stok_kodu = 'DESK-B'");
    Run("delete from tblforecast_mps where stok_kodu = 'DESK-B'");
    Run("delete from tblsipatra where stok_kodu = 'DESK-B'");
    Run("delete from tblmpstra where stok_kodu = 'DESK-B'");
    TMPSEngine nobody(groups, {{"BOS"}});
    EditMPS(Line(nobody, "BOS"), 0, 5);
    CHECK_RAISES(EKorvanWarning, nobody.SaveMPS({Line(nobody, "BOS").Key}));  // not lost in silence
    Expect("nothing changed", Text("select kulmiktar::float from tblmpstra where periyot = 26"), "51");
    CHECK_RAISES(EKorvanWarning, TMPSEngine(june, {{"CHAIR"}}));
}

// Desks come in oak, too, and are made by the recipe of all: their group has the orders for them.
static void VariantsOfGroup()
{
    Run("delete from tblsipatra");
    Run("insert into tblesnyapmas (yapkod, yplndrstokkod) values ('OAK', 'DESK-A')");
    Order({"A3", "DESK-A", "2026-06-10", 7});  // is loaded in the first week
    Run("update tblsipatra set yapkod = 'OAK'");
    TMPSOptions groups = june;
    groups.KumuleTip = ktGrupKodu;
    TMPSEngine engine(groups, {{"MASA"}});
    Expect("in oak", Of(Line(engine, "MASA"), &TPeriodItem::CustomerOrder), "7 0 0 0");
}

// Whatever statement fails, the former schedule is there.
static void FailuresAndOthers(const db::Login& login)
{
    const QString before = Text(Rows);
    TMPSEngine engine = Planned();
    int failing = 0;
    for (bool saved = false; !saved;) {
        const db::ServerCalls calls(++failing);
        try {
            engine.SaveMPS({Line(engine, "DESK-A").Key});
            saved = true;
        } catch (const EKorDataBaseError&) {
            const db::ServerCalls look;
            if (Text(Rows) != before)
                std::printf("changed after call %d\n", failing), failures++;
        }
    }
    CHECK(failing > 10 && Text(Rows) != before);

    TMPSEngine first = Planned(), second = Planned();
    first.SaveMPS({Line(first, "DESK-A").Key});
    first.SaveMPS({Line(first, "DESK-A").Key});
    CHECK_RAISES(EKorvanWarning, second.SaveMPS({Line(second, "DESK-A").Key}));  // it knows nothing of the first one

    const TPlanningLock planning(TMRPPlants::Load(), {});
    bool told = false;
    std::thread([&] {
        const auto session = LogIn({"demo", "demo"}, login);
        const SessionScope inForce(session.get());
        TMPSEngine other = Planned();
        try {
            other.SaveMPS({Line(other, "DESK-A").Key});
        } catch (const EKorvanWarning&) {
            told = true;
        }
    }).join();
    CHECK(told);
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    MakeCompany();
    FillJune();
    SaveAndOpenAgain();
    LateOrders();
    Deliveries();
    OtherUnitsAndPeriods();
    ForecastsInShorterPeriods();
    Groups();
    FailuresAndOthers(database.login());
    VariantsOfGroup();
    return failures;
}
