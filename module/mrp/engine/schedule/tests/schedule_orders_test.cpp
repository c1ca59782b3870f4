// What the saved schedule promises to an order, and what it hands on to material planning.
#include "module/mrp/engine/schedule/mrp_transfer.h"
#include "module/mrp/engine/schedule/order_placement.h"
#include "module/mrp/engine/schedule/tests/schedule_company.h"

using namespace mps;
using namespace schedule_test;

// A schedule as it was saved: from that Monday on, so much each week.
static void Schedule(const char* stock, QDate monday, std::initializer_list<double> quantities)
{
    const QDate last = monday.addDays(7 * qint64(quantities.size()) - 1);
    Run(Sql("insert into tblmpsmas (stok_kodu, mps_periyot_tipi, kumuletip, olcubr, forecastmasid, baslama_tarihi, "
            "bitis_tarihi) values (%1, 'H', 0, 1, 7, %2, %3)",
        stock, monday.startOfDay(), last.startOfDay()));
    for (const double quantity : quantities) {
        const TPeriodNo week = GetPeriodNoOfDate(ptWeek, monday);
        if (quantity)
            Run(Sql("insert into tblmpstra (mpsmasid, stok_kodu, yilkodu, periyot, kulmiktar, olcubr_miktar2, "
                    "baslama_tarihi, bitis_tarihi) select max(inckeyno), %1, %2, %3, %4, 1, %5, %6 from tblmpsmas",
                stock, week.year, week.number, quantity, monday.startOfDay(), monday.addDays(6).startOfDay()));
        monday = monday.addDays(7);
    }
}

static QString Lines(TMRPTransfer transfer, bool withReservations = true)
{
    QStringList lines;
    for (const TMRPPlanItem& line : transfer.MRPPlanList()) {
        QString text = line.Tarih.toString("MMdd") + '/' + (line.SipNo == NoOrder ? QString("-") : line.SipNo) + '/'
            + QString::number(line.Miktar);
        for (const TMPSRezerveItem& kept : line.MPSRezerveItems)
            if (withReservations)
                text += QString("(%1 of %2)").arg(kept.Miktar).arg(kept.Gir_Depo);
        lines += text;
    }
    return lines.join(' ');
}

static void Transfer()
{
    // Weeks 23 to 26. The depots have 10 and 5; 12 desks come off the first order, which a work order has made for it.
    Move("DESK-A", "2026-05-20", 'G', 22, '2');
    Move("DESK-A", "2026-06-20", 'G', 5, '2', 2);
    Run("insert into tblisemri (isemrino, stok_kodu, siparis_no, sipkont) values ('W2', 'DESK-A', 'S1', 1)");
    Run("insert into tblisemristokbakiye (isemri_no, stok_kodu, depo_kodu, rezerve_miktar) values ('W2', 'DESK-A', 1, "
        "12)");
    Order({"S1", "DESK-A", "2026-06-03", 20});  // 8 are still open
    Order({"S2", "DESK-A", "2026-06-10", 9, 0, 'H', 'P'});
    Order({"S3", "DESK-A", "2026-06-11", 6});
    Forecast("DESK-A", {2026, 6, 1}, {8, 12, 7, 0});
    Schedule("DESK-A", {2026, 6, 1}, {0, 20, 7, 3});

    const TMRPTransferOptions june{.StartDate = {2026, 6, 3}, .EndDate = {2026, 6, 24}};
    TMRPTransfer all(june);
    // S1 takes 8 of depot 1. Of the 9 of S2 it has 2 and depot 2 has 5. Nothing is left for S3. Of the 20 that the
    // second week makes 8 serve them. The others are stock: so are the 7 and the 3.
    const QString plan = "0603/S1/8(8 of 1) 0610/S2/9(2 of 1)(5 of 2) 0611/S3/6 0614/-/12 0621/-/7 0628/-/3";
    Expect("plan", Lines(all), plan);

    Run("update tblsipatra set onaytipi = 'I' where fisno = 'S2'");
    {
        const TBasisClass& session = NeededSession();
        TSessionState state = session.State();
        state.DeskhubVarmi = true;
        TBasisClass approving(
            state, std::make_shared<TG_VClass>(session.Company()), session.Settings(), session.Login());
        const SessionScope inForce(&approving);
        // The others need 14 of the 15 that are there: one stays beside the 20 that the second week makes.
        Expect("what waits for approval is promised to nobody", Lines(TMRPTransfer(june)),
            "0603/S1/8(8 of 1) 0611/S3/6(2 of 1)(4 of 2) 0614/-/21 0621/-/7 0628/-/3");
    }

    TMRPTransferOptions other = june;
    other.PlanKesin = "K";  // S2 is only planned: the depots serve the others
    Expect("firm orders", Lines(TMRPTransfer(other)), "0603/S1/8(8 of 1) 0611/S3/6(2 of 1)(4 of 2)");
    other = june;
    other.SipNo1 = "S2", other.SipNo2 = "S3", other.BazTarih = QDate(2026, 5, 29);
    Expect("one day for all", Lines(TMRPTransfer(other), false), "0529/-/30 0529/S2/9 0529/S3/6");

    Run("insert into tblmrpplan (tarih, mamul_kodu, miktar) values ('2026-06-02', 'OLD', 1), ('2026-07-02', 'LATER', "
        "1)");
    Run("insert into tblmpsrezervestok (sipno, sipkont) values ('OLD', 1)");
    Run("insert into tblmrp_detail (tepesipno, tepesipkont) values ('S1', 1), ('S3', 2)");
    for (TMRPPlanItem& line : all.MRPPlanList())
        line.Select = false;
    all.SaveTransfer();
    Expect("nothing selected", Text("select mamul_kodu from tblmrpplan order by tarih"), "OLD LATER");
    for (TMRPPlanItem& line : all.MRPPlanList())
        line.Select = line.SipNo != "S3";
    Order({"S0", "DESK-A", "2026-07-06", 4, 4});
    Run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stra_sipkont, stok_kodu, sthar_gcmik, sthar_testar)"
        " values (1, '6', 'S2', 1, 'DESK-A', 5, '2026-07-08')");  // another branch has an S2 of its own
    Run("insert into tblmrpplan (tarih, mamul_kodu, miktar, sipno, sipkont, mpsflag) values"  // S1 was to come in July
        " ('2026-07-01', 'DESK-A', 20, 'S1', 1, 'X'), ('2026-07-06', 'DESK-A', 4, 'S0', 1, 'X'),"
        " ('2026-07-08', 'DESK-A', 5, 'S2', 1, 'X'),"
        " ('2026-05-29', 'CHAIR', 1, '000000000000000', 0, 'X')");
    for (int again = 0; again < 2; again++) {
        all.SaveTransfer();
        Expect("saved",
            Text("select concat_ws('/', to_char(tarih, 'MMDD'), mamul_kodu, sipno, miktar::float, kesin_plan, mpsflag,"
                 " yeni_siparis) from tblmrpplan order by tarih"),
            "0529/CHAIR/000000000000000/1/X 0603/DESK-A/S1/8/K/X/H 0610/DESK-A/S2/9/P/X/E "
            "0614/DESK-A/000000000000000/12/P/X/E "
            "0621/DESK-A/000000000000000/7/P/X/E 0628/DESK-A/000000000000000/3/P/X/E 0702/LATER/1 0708/DESK-A/S2/5/X");
        Expect("reserved",
            Text("select concat_ws('/', sipno, gir_depo, miktar::float) from tblmpsrezervestok order by sipno, 1"),
            "S1/1/8 S2/1/2 S2/2/5");
    }
    Run("delete from tblsipatra where sube_kodu = 1");
    Expect("reservations of the last transfer change nothing", Lines(TMRPTransfer(june)), plan);
    for (int again = 0; again < 2; again++)
        TMRPTransfer(other).SaveTransfer();
    Expect("saved on one day",
        Text("select mamul_kodu || '/' || miktar::float from tblmrpplan where tarih = '2026-05-29' order by 1"),
        "CHAIR/1 DESK-A/30 DESK-A/6 DESK-A/9");

    Run("insert into tblcaristok (cari_kod, nakliye_suresi, yukleme_periyod_tipi) values ('120001', 3, 'G')");
    other = june;
    other.SipNo1 = other.SipNo2 = "S1";  // should leave on Sunday, 31 May
    Expect("due at once", Lines(TMRPTransfer(other), false), "0601/S1/8 0614/-/27 0621/-/7 0628/-/3");
    Run("delete from tblcaristok");
    CHECK_RAISES(EKorvanWarning, TMRPTransfer({.StartDate = {2027, 6, 3}, .EndDate = {2027, 6, 24}}));
}

static QString Recommended(const TMPSSiparisPlani& plan, QDate monday)
{
    QStringList parts;
    for (const TMPSOneri& part : plan.Oneriler)
        parts += QString("%1: %2").arg(monday.daysTo(part.TeslimTarihi)).arg(part.Miktar);
    return parts.join(", ");
}

// Materials are needed when the schedule makes something, not when somebody has it: what a week makes ahead is not
// asked for again.
static void MadeAhead()
{
    const auto plan = [](const char* what, std::initializer_list<double> expected, std::initializer_list<double> made,
                          const char* lines) {
        Forecast("DESK-B", {2027, 3, 1}, expected);
        Schedule("DESK-B", {2027, 3, 1}, made);
        Expect(what, Lines(TMRPTransfer({.StartDate = {2027, 3, 1}, .EndDate = {2027, 4, 25}})), lines);
        for (const char* table : {"tblmpsmas", "tblmpstra", "tblforecast_mps where stok_kodu = 'DESK-B'"})
            Run(QString("delete from ") + table);
    };
    plan("typed into the first week", {20, 80}, {100, 0}, "0307/-/100");
    plan("a lot", {40, 30, 30}, {100, 0, 0}, "0307/-/100");
    Order({"W8", "DESK-B", "2027-04-21", 100});
    plan("for an order of the eighth week", {}, {0, 60, 0, 0, 0, 0, 0, 40}, "0314/W8/60 0421/W8/40");
    Run("update tblmrp2param set mps_duzleme_periyot = 4");  // orders look no further ahead
    plan("too early for its name", {}, {0, 60, 0, 0, 0, 0, 0, 40}, "0314/-/60 0421/W8/40");
    Move("DESK-B", "2027-02-20", 'G', 30, '2');  // 30 are there, and 10 are to stay
    plan("beside what is there", {}, {0, 60, 0, 0, 0, 0, 0, 20}, "0314/-/70 0421/W8/40(20 of 1)");
    Run("update tblmrp2param set mps_duzleme_periyot = -1; delete from tblsipatra where fisno = 'W8'; delete from "
        "tblsthar where stok_kodu = 'DESK-B'");
}

// A week of 100 has begun: what production has brought of it need not be made again, and what was sold is not needed.
static void WeekUnderWay()
{
    Schedule("DESK-B", {2027, 3, 1}, {100});
    Forecast("DESK-B", {2027, 3, 1}, {100});
    const TMRPTransferOptions march{.StartDate = {2027, 3, 1}, .EndDate = {2027, 3, 7}};
    Expect("not begun", Lines(TMRPTransfer(march)), "0307/-/100");
    Move("DESK-B", "2027-03-02", 'G', 50, 'U');
    Move("DESK-B", "2027-03-03", 'C', 30, '1');
    Expect("20 are there, 50 to be made", Lines(TMRPTransfer(march)), "0307/-/70");
    Move("DESK-B", "2027-03-04", 'G', 50, '9', 1, 'C');
    Move("DESK-B", "2027-03-04", 'C', 5, '8', 1, 'C');
    Move("DESK-B", "2027-03-04", 'G', 5, '8', 1, 'C');  // moved, not made
    Move("DESK-B", "2027-03-04", 'C', 30, '1');
    Expect("40 are there", Lines(TMRPTransfer(march)), "0307/-/40");
    Order({"W1", "DESK-B", "2027-03-05", 45});
    Run("delete from tblforecast_mps where stok_kodu = 'DESK-B'");
    Expect("ordered", Lines(TMRPTransfer(march), false), "0305/W1/45");
    for (const char* rows : {"tblmpsmas", "tblmpstra", "tblsipatra where fisno = 'W1'",
             "tblsthar where stok_kodu = "
             "'DESK-B'"})
        Run(QString("delete from ") + rows);
}

// Production serves several branches: what is ordered in each of them is to be made.
static void OrdersOfOtherBranches()
{
    Order({"B1", "DESK-B", "2027-03-03", 5});
    Order({"B2", "DESK-B", "2027-03-04", 7});
    Run("update tblsipatra set sube_kodu = 1 where fisno = 'B2'");
    const TMRPTransferOptions march{.StartDate = {2027, 3, 1}, .EndDate = {2027, 3, 7}};
    Schedule("DESK-B", {2027, 3, 1}, {0});
    Expect("of the session's branch", Lines(TMRPTransfer(march)), "0303/B1/5");
    Run("insert into tblurmsubedepo (fabrika_kodu, subedepo, sdkod) values ('00000', 0, 0), ('00000', 0, 1)");
    Expect("of all production", Lines(TMRPTransfer(march)), "0303/B1/5 0304/B2/7");
    Run("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu, update_kodu) values"
        " (0, '6', 'B1', '120001', 'Y')");
    Expect("one is still being typed", Lines(TMRPTransfer(march)), "0304/B2/7");
    Run("delete from tblsipamas where fatirs_no = 'B1'");
    for (const char* rows : {"tblurmsubedepo", "tblmpsmas", "tblmpstra", "tblsipatra where fisno in ('B1', 'B2')"})
        Run(QString("delete from ") + rows);
}

static void Promises()
{
    const QDate today = QDate::currentDate(), monday = today.addDays(1 - today.dayOfWeek());
    const std::string before = monday.addDays(-1).toString(Qt::ISODate).toStdString(),
                      now = today.toString(Qt::ISODate).toStdString(),
                      later = monday.addDays(16).toString(Qt::ISODate).toStdString();
    Move("DESK-B", before.c_str(), 'G', 10, '2');
    Move("DESK-B", now.c_str(), 'C', 6, '1');   // has left: 4 are there
    Order({"T1", "DESK-B", later.c_str(), 5});  // in the third week
    Forecast("DESK-B", monday, {1});
    Schedule("DESK-B", monday, {0, 20, 0, 10});

    const struct {
        double quantity;
        int day;  // from Monday on; -1: as soon as possible
        double promised;
        const char* parts;  // by day
    } cases[] = {
        {12, 23, 12, "13: 2, 23: 10"},  // the fourth week makes 10, the second one has the rest
        {12, 16, 12, "13: 12"},         // the third week makes nothing
        {0, 9, 19, "6: 4, 9: 15"},      // as much as there is until then
        {3, -1, 3, "13: 3"},            // whoever is in a hurry comes after the order that has taken what is there
        {25, -1, 25, "13: 19, 27: 6"},
        {0, -1, 0, ""},
    };
    for (const auto& each : cases) {
        const auto plan = PlaceNewOrder({.StokKodu = "DESK-B",
            .Miktar = each.quantity,
            .TeslimTarihi = each.day < 0 ? QDate() : monday.addDays(each.day)});
        CHECK(plan && plan->Miktar == each.promised && !plan->PlanYetersiz);
        if (plan)
            Expect("promise", Recommended(*plan, monday), each.parts);
    }
    const auto plan = PlaceNewOrder({.StokKodu = "DESK-B", .Miktar = 40, .TeslimTarihi = monday.addDays(27)});
    CHECK(plan && plan->PlanYetersiz && plan->FirstPeriod() == 0 && plan->Stok.CustomerOrders.size() == 2);
    CHECK(!PlaceNewOrder({.StokKodu = "CHAIR", .Miktar = 1}));
    CHECK_RAISES(
        EKorvanWarning, PlaceNewOrder({.StokKodu = "DESK-B", .Miktar = 1, .TeslimTarihi = monday.addDays(28)}));
    CHECK(PlaceNewOrder({.StokKodu = "DESK-B", .TeslimTarihi = monday.addDays(28)})->Miktar == 0);
    Run("update tblmpsmas set forecastmasid = 0");  // planned without a forecast
    CHECK(PlaceNewOrder({.StokKodu = "DESK-B", .Miktar = 3}).has_value());
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    MakeCompany();
    Transfer();
    MadeAhead();
    WeekUnderWay();
    OrdersOfOtherBranches();
    Promises();
    return failures;
}
