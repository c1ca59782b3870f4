// What is done to a whole slip: another giver, entry date or project, and further cheques like one that is on it.
#include "module/banking/engine/cheques/copies.h"
#include "module/banking/engine/cheques/slip_changes.h"
#include "module/banking/engine/cheques/tests/sample_slips.h"
#include "module/core/session/login.h"
#include "module/invoice/posting/tests/whole_or_absent.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

static void Complete() { BordroTamamlamaIsle(BordroVarsayilanlari(mdMusteriCek, SampleSlip)); }

static void TheSlipGoesOverWithItsPostings()
{
    EnterPapers({{1000}, {500}});
    Complete();
    // Only this cheque gets a debtor of its own: after the change of giver, Kefil must stay here
    // while the other cheque's debtor becomes the new giver's name.
    Database().run("update tblmcek set as_c='C', sc_aborclu='Kefil' where sc_no='A00000000000012'");
    WholeOrAbsent("change of giver", [] { BordroVereniDegistir(mdMusteriCek, SampleSlip, "320001", Complete); });
    CHECK(Credits() == "320001 1000 30, 320001 500 30");
    // Either form passes: a pair of ledger lines for each cheque, or one pair for the slip, where
    // 1000 + 500 gives 1500.
    CHECK(LedgerOfSlips() == "101-01-001 1000, 320-01-001 -1000, 101-01-001 500, 320-01-001 -500"
        || LedgerOfSlips() == "101-01-001 1500, 320-01-001 -1500");
    Expect("slip", "select string_agg(sc_verenk||' '||sc_aborclu, ', ' order by sc_no) from tblmcek",
        "320001 Örnek Tedarik A.Ş., 320001 Kefil");
    Expect("history", "select distinct kod from tblceksenlog", "320001");
    Expect("old giver", "select trim_scale(cm_alact) from tblcasabit where cari_kod='120001'", "0");

    // without postings nothing of the old giver stays either
    BordroVereniDegistir(mdMusteriCek, SampleSlip, "120002",
        [] { BordroTamamlamaEntegresiz(BordroVarsayilanlari(mdMusteriCek, SampleSlip)); });
    CHECK(Credits().isEmpty() && LedgerOfSlips().isEmpty());
    Expect("to be posted", "select string_agg(distinct coalesce(giris_bordro, 'H'), '') from tblmcek", "H");
}

static void NoCreditStaysWithTheOldGiver()
{
    Database().run("update tblparam set mh_hes_ent='H'");  // only customers' accounts are kept
    // The session holds its own copy of the parameters and serves the later tests too, so each
    // change of the table needs this reload, also when the setting is put back.
    NeededSession().ParamDoldur();
    EnterPapers({{1000}});
    Complete();
    CHECK(Credits() == "120001 1000 30");
    BordroVereniDegistir(mdMusteriCek, SampleSlip, "120002",
        [] { BordroTamamlamaEntegresiz(BordroVarsayilanlari(mdMusteriCek, SampleSlip)); });
    CHECK(Credits().isEmpty());
    Database().run("update tblparam set mh_hes_ent='E'");
    NeededSession().ParamDoldur();
}

static void AnotherDayAndProject()
{
    EnterPapers({{1000}, {500}});
    Complete();
    BordroTarihiDegistir(mdMusteriCek, SampleSlip, Today().addDays(-1));
    BordroProjesiDegistir(mdMusteriCek, SampleSlip, "P1");
    Expect("rows", "select string_agg(distinct (current_date-sc_girtrh::date)||proje_kodu, ' ') from tblmcek", "1P1");
    Expect("history", "select distinct current_date-tarih::date from tblceksenlog", "1");
    // Unlike the change of giver, the changes of date and project are given no completion to run,
    // so the slip is left marked H.
    Expect("to be completed again", "select bordrotamamlandi from tblbordromas", "H");

    Database().run("insert into tbltahsilat (sube_kodu, tahtip, sozkodu) values (0, 2, 'A00000000000012')");
    CHECK_RAISES(EKorvanWarning, BordroVereniDegistir(mdMusteriCek, SampleSlip, "120002", Complete));
    // The tbltahsilat row goes before the cheque moves from P to C, so the next two refusals come
    // from sc_yeri alone; the third is for a slip number without cheques.
    Database().run("delete from tbltahsilat; update tblmcek set sc_yeri='C' where sc_no='A00000000000012'");
    const TState before = Tables();
    CHECK_RAISES(EKorvanWarning, BordroTarihiDegistir(mdMusteriCek, SampleSlip, Today()));
    CHECK_RAISES(EKorvanWarning, BordroVereniDegistir(mdMusteriCek, SampleSlip, "120002", Complete));
    CHECK_RAISES(EKorvanWarning, BordroProjesiDegistir(mdMusteriCek, "A00000000000099", "P1"));
    ExpectSame("refused", before);
}

static void DueDatesAndSerials()
{
    // Each due date is reckoned from the first cheque, not from the copy before. With SabitVade
    // the month moves on and VadeGun is the day in it, cut to the month's length: 31 January gives
    // 28 February, then 31 March again. Without it, VadeGun days are added for each copy, so 1
    // March with 30 days gives 30 May for the third.
    const struct {
        QDateTime due;
        TTopluGiris wish;
        int copy;
        QDateTime next;
    } dates[] = {
        {DateOf(2026, 1, 31), {.SabitVade = true, .VadeGun = 31}, 1, DateOf(2026, 2, 28)},
        {DateOf(2026, 1, 31), {.SabitVade = true, .VadeGun = 31}, 2, DateOf(2026, 3, 31)},
        {DateOf(2026, 1, 31), {.SabitVade = true, .VadeGun = 31}, 3, DateOf(2026, 4, 30)},
        {DateOf(2027, 11, 5), {.SabitVade = true, .VadeGun = 30}, 3, DateOf(2028, 2, 29)},
        {DateOf(2026, 3, 1), {.VadeGun = 30}, 1, DateOf(2026, 3, 31)},
        {DateOf(2026, 3, 1), {.VadeGun = 30}, 3, DateOf(2026, 5, 30)},
        {DateOf(2026, 3, 1), {.VadeGun = 0}, 3, DateOf(2026, 3, 1)},
    };
    for (const auto& c : dates)
        if (const QDateTime next = KopyaVadesi(c.due, c.wish, c.copy); next != c.next)
            std::printf("%s, not %s\n", qPrintable(DateText(next)), qPrintable(DateText(c.next))), failures++;
    CHECK(KopyaSerisi("0099", 1) == "0100" && KopyaSerisi("0099", 2) == "0101" && KopyaSerisi("99", 1) == "100");
    // Twenty nines do not fit in a 64-bit integer, so this fails if serials are counted in one.
    CHECK(KopyaSerisi("99999999999999999999", 1) == "100000000000000000000");
    CHECK_RAISES(EKorvanWarning, KopyaSerisi("S1", 1));
}

static void CopiesJoinTheSlip()
{
    EnterPapers({{1000}});
    CHECK_RAISES(EKorvanWarning, CekSenetCogalt(mdMusteriCek, "A00000000000011", {.Adet = 3, .VadeGun = 30}));
    Expect("refused before the first", "select count(*) from tblmcek", "1");  // its serial number is S1

    Database().run("update tblmcek set cekseri='0099'");
    CekSenetCogalt(mdMusteriCek, "A00000000000011", {.Adet = 2, .VadeGun = 10});
    Expect("copies",
        "select string_agg(sc_alb_no||' '||cekseri||' '||(vadetrh::date-current_date)||' '||trim_scale(tutar), ', '"
        " order by vadetrh) from tblmcek",
        "A00000000000001 0099 30 1000, A00000000000001 0100 40 1000, A00000000000001 0101 50 1000");
    CHECK(Value("select count(distinct sc_no) from tblmcek") == "3");

    // A copy begins its own life, whatever has happened to the first one.
    Complete();
    Database().run("update tblmcek set sc_sondur='P', onaynum=7 where sc_no='A00000000000011'");
    // Due 30 + 50 = 80 days from today, later than the other three cheques, which is how the query
    // below picks out this copy.
    CekSenetCogalt(mdMusteriCek, "A00000000000011", {.Adet = 1, .VadeGun = 50});
    // concat_ws leaves out nulls, so four values from seven columns mean three nulls. P and B are
    // what EnterPapers writes; the first cheque's protest and its onaynum of 7 have not come
    // along.
    Expect("as if it had been typed",
        "select concat_ws(' ', sc_yeri, sc_sondur, yedek6, giris_bordro, yedek10, onaytipi, onaynum) from tblmcek"
        " order by vadetrh desc limit 1",
        "P B A 0");
}

// One protested cheque holds the giver of the whole slip, though the other is untouched. The
// project may still change: the last call must simply not raise.
static void AProtestedChequeKeepsItsGiver()
{
    EnterPapers({{1000}, {500}});
    Complete();
    Database().run("update tblmcek set sc_sondur='P' where sc_no='A00000000000012'");
    CHECK_RAISES(EKorvanWarning, BordroVereniDegistir(mdMusteriCek, SampleSlip, "120002", Complete));
    BordroProjesiDegistir(mdMusteriCek, SampleSlip, "P1");
}

int main()
{
    DueDatesAndSerials();
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    TheSlipGoesOverWithItsPostings();
    // EnterPapers numbers on from the rows already in the table, and the tests name
    // A00000000000011 outright, so tblmcek must be empty before each one. These rows go before
    // nothingStays is set up, and Undo follows each later test.
    Database().run("delete from tblmcek; delete from tblcahar; delete from tblmuhagec; delete from tblbordromas");
    const db::TestCase nothingStays(database);
    for (const auto test :
        {NoCreditStaysWithTheOldGiver, AnotherDayAndProject, CopiesJoinTheSlip, AProtestedChequeKeepsItsGiver}) {
        test();
        nothingStays.Undo();
    }
    return failures;
}
