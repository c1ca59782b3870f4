// From the saved schedule to the machines and back: parts, balancing into earlier weeks, and what is written.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/mrp/engine/capacity/capacity_planning.h"
#include "module/mrp/engine/schedule/plan_choice.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"

static void Run(const char* sql) { Database().run(sql); }
// Prints only what differs and counts it in failures, which main returns as the exit code. The
// comma keeps both steps under the condition.
static void Expect(const char* what, const QString& found, const QString& expected)
{
    if (found != expected)
        std::printf("%s: %s\n", what, qPrintable(found)), failures++;
}
// Reads the first value of the first row, with null as an empty text. The statement has to yield a
// row; the aggregates without grouping that are used here do so even on empty tables.
static QString Read(const char* sql)
{
    const auto result = Database().run(sql);
    return QString::fromUtf8(std::string(result->text(0, 0).value_or("")).c_str());
}

// Keeps the order of the model, so the expected texts also check the order in which requirements
// were placed. Variants are left out.
static QString Requirements(const TCapacityModel& model)
{
    QStringList all;
    for (const TCapacityRequirementItem& item : model.Requirements)
        all += QString("%1 %2/%3 %4")
                   .arg(model.Ids.Text(item.Mamul.stock))
                   .arg(item.Period.year)
                   .arg(item.Period.number)
                   .arg(item.Miktar);
    return all.join(", ");
}

static void PeriodsOfRequirements()
{
    // A longer period is split evenly over the plan's periods that it touches: a quarter of 12
    // gives three months of 4, and January 2027 gives five weeks of 2.4, the first of which is
    // week 53 of 2026. A shorter one goes as a whole to the period in which it begins: day 32 is
    // the 1st of February.
    const struct {
        TPeriodType plan, own;
        TPeriodNo period;
        const char* expected;
    } cases[] = {
        {ptMonth, ptQuarter, {2026, 2}, "A 2026/4 4, A 2026/5 4, A 2026/6 4"},
        {ptMonth, ptDay, {2026, 32}, "A 2026/2 12"},
        {ptWeek, ptWeek, {2026, 53}, "A 2026/53 12"},
        {ptMonth, ptWeek, {2026, 1}, "A 2025/12 12"},  // it begins on the 29th of December
        {ptWeek, ptMonth, {2027, 1}, "A 2026/53 2.4, A 2027/1 2.4, A 2027/2 2.4, A 2027/3 2.4, A 2027/4 2.4"},
    };
    for (const auto& each : cases) {
        // A model for each case, as AddRequirement adds to what is there.
        TCapacityModel model;
        AddRequirement(model, each.plan, {.Mamul = {model.Ids.Of("A")}, .Period = each.period, .Miktar = 12}, each.own);
        Expect("requirement", Requirements(model), each.expected);
    }
}

// A station of one machine that works eight hours from Monday to Friday. A cupboard takes an hour, and needs two doors
// of six minutes and a lock that takes as long for any number; doors are made of doors, too, by mistake.
static void Prepare()
{
    // The calendar has one shift on days with an isodow below 6 and none at weekends, which makes
    // 5 * 8 = 40 hours a week. The time uretsure is in seconds for opmik pieces: 3600 for 10 doors
    // is six minutes each, and 1200 for a lock makes an hour for three. The 'E' in miktarsabitle
    // keeps the locks at three however many cupboards are made.
    Run("delete from tblmpstra; delete from tblmpstradetail; delete from tblmpsmas; delete from tblmrpplan;"
        "insert into tblistasyon (istkodu, vardiya1sure, std_vardiya1_eszaman_op) values ('DENEME', 8, 1);"
        "insert into tblmrpmakine (inckeyno, demir_kodu, istkodu, durum, makinetipi, makinesayisi) values (901, 'D1',"
        " 'DENEME', 'A', '1', 1);"
        "insert into tblistasyon_genel_takvim (istkodu, tarih, vardiyasay, tip) select 'DENEME', day,"
        " (extract(isodow from day) < 6)::int, 0 from generate_series('2026-06-01'::date, '2026-06-28', '1 day') day;"
        "insert into tblstsabit (stok_kodu, stok_adi, olcu_br1) values ('DOLAP', 'Dolap', 'AD'), ('KAPAK', 'Kapak', "
        "'AD'),"
        " ('KILIT', 'Kilit', 'AD');"
        "insert into tblesnstmas (stokkodu, mamulmu, formul_toplami) values ('DOLAP', 'E', 1), ('KAPAK', 'E', 1),"
        " ('KILIT', 'E', 1);"
        "insert into tblstokurm (mamul_kodu, ham_kodu, miktar, miktarsabitle, opno, opr_bil, istkodu, opmik, uretsure,"
        " gec_flag, gec_son_durum, stok_maliyet) values"
        " ('DOLAP', 'MONTAJ', 1, 'H', '0010', 'O', 'DENEME', 1, 3600, 0, 'E', 'S'),"
        " ('DOLAP', 'KAPAK', 2, 'H', '0010', 'B', null, 0, 0, 0, 'E', 'S'),"
        " ('DOLAP', 'KILIT', 3, 'E', '0010', 'B', null, 0, 0, 0, 'E', 'S'),"
        " ('KAPAK', 'KESME', 1, 'H', '0010', 'O', 'DENEME', 10, 3600, 0, 'E', 'S'),"
        " ('KAPAK', 'KAPAK', 1, 'H', '0010', 'B', null, 0, 0, 0, 'E', 'S'),"
        " ('KILIT', 'KESME', 1, 'H', '0010', 'O', 'DENEME', 1, 1200, 0, 'E', 'S');"
        // nobody lacquers them since May
        "insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opno, opr_bil, istkodu, opmik, uretsure, gec_flag,"
        " gec_son_durum, gecerlilik_tarihi, stok_maliyet) values"
        " ('DOLAP', 'CILA', 1, '0005', 'O', 'DENEME', 1, 3600, 0, 'I', '2026-05-01', 'S'),"
        " ('KILIT', 'KAPAK', 5, '0010', 'B', null, 0, 0, 0, 'I', '2026-05-01', 'S')");
}

// Replaces the whole schedule, so each test starts from its own lines.
static void Schedule(std::initializer_list<std::pair<int, double>> quantities)  // of weeks of 2026
{
    Run("delete from tblmpstra; delete from tblmpstradetail; delete from tblmpsmas;"
        "insert into tblmpsmas (inckeyno, stok_kodu, mps_periyot_tipi) values (901, 'DOLAP', 'H')");
    // The week minus 22 makes week 23 the first of the schedule. The other quantities are a tenth
    // of miktar, which shows later whether a split scaled them. Both dates stay null.
    for (const auto& [week, quantity] : quantities)
        Database().run(
            "insert into tblmpstra (isletme_kodu, sube_kodu, mpsmasid, stok_kodu, kod, yilkodu, periyot,"
            " yilperiyot, miktar, miktar2, kulmiktar, olcubr_miktar2, kayit_tipi, useredit, kumuletip) values"
            " (1, 0, 901, 'DOLAP', 'DOLAP', 2026, $1::int, $1::int - 22, $2::numeric, $2::numeric / 10, $2::numeric / "
            "10, 2,"
            " 'F', 'H', 0)",
            {std::to_string(week), std::to_string(quantity)});
    // One row of origin for each line, to see which of them a save takes away.
    Run("insert into tblmpstradetail (mpstraid, stokkodu) select inckeyno, stok_kodu from tblmpstra");
}
// concat_ws skips nulls, so a line that Schedule wrote ends without a date, while one that was
// written by the save ends with its first day. That tells the two apart.
static QString Saved()
{
    return Read("select string_agg(concat_ws(' ', periyot, yilperiyot, miktar::float, miktar2::float, kulmiktar::float,"
                " to_char(baslama_tarihi, 'DD.MM')), ', ' order by periyot, miktar) from tblmpstra");
}

// Weeks 23 to 26, from a Monday to a Sunday, exactly the days for which Prepare fills the
// calendar.
static TCapacityOptions Options()
{
    TCapacityOptions options;
    options.fStartDate = QDate(2026, 6, 1);  // week 23
    options.fEndDate = QDate(2026, 6, 28);
    options.fPeriodType = ptWeek;
    options.fUseMPSData = true;
    return options;
}

// Ten cupboards need ten hours, their 20 doors two more, and the three locks another one: 13 of the 40 hours.
static void PartsFollowTheirProduct()
{
    Schedule({{24, 10}});
    // UsedCapacity is in seconds; divided by 3600 it can be compared with the hours above.
    const auto work = [](const TCapacityPlanning& plan) {
        QStringList items;
        for (const TCapacityContainerItem& item : plan.Model().Items)
            items += QString("%1 %2 %3")
                         .arg(plan.Model().Ids.Text(item.Stok.stock))
                         .arg(item.UsedQuantity)
                         .arg(item.UsedCapacity / 3600);
        return items.join(", ");
    };
    TCapacityOptions options = Options();
    // None of the recipes has a revision, so asking for them has to give the same work as the plan
    // without.
    options.fRevizyonKontrol = true;
    TCapacityPlanning byRevision(options), plan(Options());
    byRevision.Calculate();
    Expect("work by revisions, where none is wanted", work(byRevision), "DOLAP 10 10, KAPAK 20 2, KILIT 3 1");
    plan.Calculate();
    Expect("work", work(plan), "DOLAP 10 10, KAPAK 20 2, KILIT 3 1");
    CHECK(plan.AllSelectedRequirementsProcessed() && plan.Model().Errors.empty());
    CHECK(!plan.SaveMpsTraRec());  // everything stays where it is
}

// The machine has 40 hours a week. Sixty cupboards of the second week take 60: a third is made a week earlier, with all
// that they are made of.
static void TheScheduleIsLevelled()
{
    // As they stand, the first line needs 4 hours for cupboards, 0.8 for 8 doors and 1 for locks,
    // the second one 60, 12 and 1. That is 78.8 of the 80 hours of both weeks, so the load fits
    // only when part of it moves forward.
    Schedule({{23, 4}, {24, 60}});
    // Taken before Calculate, which may change the model but not the database.
    const QString before = Saved();
    TCapacityPlanning plan(Options());
    plan.Calculate();
    CHECK(plan.AllSelectedRequirementsProcessed() && plan.Model().Errors.empty());
    Expect("not before it is wanted", Saved(), before);
    // There is no upper bound: the loop ends when the number lies beyond the last statement of the
    // save, which then succeeds. Only database errors are caught, so a failure of another kind
    // ends the test.
    for (int failing = 1;; failing++) {  // each statement of the save fails once
        const db::ServerCalls calls(failing);
        try {
            plan.SaveMpsTraRec();
            break;
        } catch (const EKorDataBaseError&) {
        }
        // The counter that fails is still in scope here; this one, without a number to fail at, is
        // for the query that follows.
        const db::ServerCalls reading;
        Expect("after a failure", Saved(), before);
    }
    // The line of 4 was not moved and keeps its missing date. The 60 became 20 and 40, with their
    // tenths of 6 split into 2 and 4, and each part has the count and the first day of its new
    // week.
    Expect("levelled", Saved(), "23 1 4 0.4 0.4, 23 1 20 2 2 01.06, 24 2 40 4 4 08.06");
    Expect("what it was made from",
        Read("select count(*) from tblmpstradetail d join tblmpstra t on t.inckeyno = mpstraid"), "1");
    // The highest session is the backup made by the save that succeeded; it has to hold the
    // quantities from before the split.
    Expect("the former one",
        Read("select string_agg(miktar::float::text, ' ' order by miktar) from tblbck_mpstra"
             " where sessionno = (select max(sessionno) from tblbck_mpstra)"),
        "4 60");
    // The plan's own save changed the schedule, and the state that it remembers is still the one
    // from before.
    CHECK_RAISES(EKorvanWarning, plan.SaveMpsTraRec());  // it is not the schedule any more that was read
    // Reads the result back through the engine of the schedule, to see that it understands the
    // written lines. Its quantities are the tenths: 0.4 and 2 add up to 2.4 in the first week.
    mps::TMPSEngine schedule = mps::OpenSchedule(
        {.Schedule = {.StartDate = Options().fStartDate, .EndDate = Options().fEndDate}, .Kodlar = {"DOLAP"}});
    const auto& weeks = schedule.StockList().begin()->second.Periods;
    CHECK(std::abs(weeks[0].MPS - 2.4) < 1e-9 && std::abs(weeks[1].MPS - 4) < 1e-9);  // both lines of the first week
    // Neither the refused save nor opening the schedule may have added or removed a line.
    Expect("once", Read("select count(*) from tblmpstra"), "3");
}

// Of a month only two of its five weeks belong to the plan.
static void WhatHasNoPlaceStays()
{
    Schedule({{24, 3}});
    // The week's line becomes one of 50 pieces for June. Weeks 23 to 27 touch that month, so each
    // of them gets 10.
    Run("update tblmpsmas set mps_periyot_tipi = 'A'; update tblmpstra set periyot = 6, miktar = 50");
    TCapacityOptions options = Options();
    // The plan ends with week 24, so the requirements of weeks 25 to 27 exist but find no period.
    options.fEndDate = QDate(2026, 6, 14);
    TCapacityPlanning plan(options);
    plan.Calculate();
    Expect("requirements", Requirements(plan.Model()),
        "DOLAP 2026/23 10, DOLAP 2026/24 10, DOLAP 2026/25 10, DOLAP 2026/26 10, DOLAP 2026/27 10");
    QStringList errors;  // cupboards, doors and locks of the weeks outside, and so the line
    for (const TCapacityError& error : plan.Model().Errors)
        errors += QString::number(error.ProcessErrType);
    Expect("errors", errors.join(' '), "4 4 4 5");
    // Two weeks could be made, but a line that is not placed completely is not written back in
    // parts.
    CHECK(!plan.SaveMpsTraRec());
}

static void OtherSources()
{
    // The 9th and the 12th of June are both in week 24, so the 2 and 3 cupboards of priority 1
    // become one requirement of 5, after the doors of priority 0. The lock has the last priority
    // and still comes first, for its week is earlier.
    Run("insert into tblmrpplan (tarih, mamul_kodu, miktar, sira) values ('2026-06-09', 'DOLAP', 2, 1),"
        " ('2026-06-12', 'DOLAP', 3, 1), ('2026-06-09', 'KAPAK', 7, 0), ('2026-06-01', 'KILIT', 1, 5)");
    TCapacityOptions options = Options();
    options.fUseMPSData = false;
    TCapacityModel model;
    TCapacityInputEngine input;
    input.InitializeRequirementItems(model, options);
    Expect("plan of materials", Requirements(model), "KILIT 2026/23 1, KAPAK 2026/24 7, DOLAP 2026/24 5");
    options.fFIleriKisit = "STOK_ADI = 'Kapak'";
    // The same model and engine again: the requirements of the first read must not remain beside
    // the new one.
    input.InitializeRequirementItems(model, options);
    Expect("restricted", Requirements(model), "KAPAK 2026/24 7");
    // Pasted in as it is, this would close the subquery and let every stock through, though the
    // brackets of the whole statement still match. The check of the restriction has to refuse it.
    options.fFIleriKisit = "1=1) or exists (select 1";
    CHECK_RAISES(EKorvanWarning, input.InitializeRequirementItems(model, options));

    // Back to the saved schedule. An end on the day before the start leaves no period to plan.
    options = Options();
    options.fEndDate = options.fStartDate.addDays(-1);
    CHECK_RAISES(EKorvanWarning, TCapacityPlanning(options).Calculate());  // no period
    // The calendar of the station ends with June 2026, so these weeks exist but have no working
    // time.
    options.fStartDate = QDate(2040, 1, 2);
    options.fEndDate = QDate(2040, 1, 29);
    CHECK_RAISES(EKorvanWarning, TCapacityPlanning(options).Calculate());  // nobody works there yet
}

int main()
{
    // Needs neither database nor session and so comes first. The others need the session in force
    // and the data of Prepare.
    PeriodsOfRequirements();
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Prepare();
    PartsFollowTheirProduct();
    TheScheduleIsLevelled();
    WhatHasNoPlaceStays();
    OtherSources();
    return failures;
}
