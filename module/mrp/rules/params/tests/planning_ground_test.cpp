// What every planning run stands on: codes, periods, parameters, factories and the numbers of runs.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/mrp/rules/params/backups.h"
#include "module/mrp/rules/params/ids.h"
#include "module/mrp/rules/params/parameters.h"
#include "module/mrp/rules/params/plan_records.h"
#include "module/mrp/rules/production/parameters.h"
#include "module/mrp/rules/production/quantities.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include <thread>

static void Run(const char* sql) { Database().run(sql); }

// Codes are trimmed and compared by Turkish capitals: the capital of "i" is "İ", so "USD-ISTANBUL"
// is another code. The three entries are the empty code, which is number 0, and these two. Text
// gives back the spelling that came first.
static void Codes()
{
    TTextIds ids;
    const TTextId code = ids.Of(" usd-istanbul\t");
    CHECK(ids.Of("") == 0 && ids.Of("  ") == 0 && code != 0 && ids.Text(code) == "usd-istanbul");
    CHECK(ids.Of("USD-İSTANBUL") == code && ids.Of("USD-ISTANBUL") != code && ids.Count() == 3);
}

static void Periods()
{
    const QDate newYear(2021, 1, 1), leapDay(2024, 2, 29);  // a Friday of the last week of 2020
    // A number carries the year of its period, which can differ from the year of the day: Monday
    // 30 December 2024 lies in week 1 of 2025. In the leap year 2024, 1 March is day 31 + 29 + 1 =
    // 61.
    const struct {
        TPeriodType kind;
        QDate day;
        TPeriodNo number;
        QDate start, end;
    } cases[] = {{ptYear, leapDay, {2024, 1}, {2024, 1, 1}, {2024, 12, 31}},
        {ptQuarter, leapDay, {2024, 1}, {2024, 1, 1}, {2024, 3, 31}},
        {ptMonth, leapDay, {2024, 2}, {2024, 2, 1}, leapDay},
        {ptWeek, newYear, {2020, 53}, {2020, 12, 28}, {2021, 1, 3}},
        {ptWeek, {2024, 12, 30}, {2025, 1}, {2024, 12, 30}, {2025, 1, 5}},
        {ptDay, {2024, 3, 1}, {2024, 61}, {2024, 3, 1}, {2024, 3, 1}}};
    for (const auto& each : cases) {
        const TPeriodNo number = GetPeriodNoOfDate(each.kind, each.day);
        CHECK(number == each.number);
        CHECK(PeriodStartOfNo(each.kind, number) == each.start && PeriodEndOfNo(each.kind, number) == each.end);
    }
    // Both ends count for weeks: Sunday 3 January to Monday 4 January 2021 touches two of them.
    // From 1 January to 1 February, however, only one month is expected. An end before the start
    // gives -1, and so does an unknown kind.
    const struct {
        TPeriodType kind;
        QDate start, end;
        int count;
    } distances[] = {{ptDay, leapDay, leapDay, 1}, {ptMonth, {2023, 1, 1}, {2023, 2, 1}, 1},
        {ptWeek, {2020, 12, 28}, newYear, 1}, {ptWeek, {2021, 1, 3}, {2021, 1, 4}, 2},
        {ptQuarter, {2023, 1, 1}, {2023, 12, 31}, 4}, {ptYear, {2023, 1, 1}, {2024, 12, 31}, 2},
        {ptDay, leapDay, newYear, -1}, {ptUnknown, newYear, leapDay, -1}};
    for (const auto& each : distances)
        CHECK(PeriodCountBetween(each.kind, each.start, each.end) == each.count);
    CHECK(PeriodTypeOf('h') == ptWeek && PeriodTypeOf('X') == ptUnknown);
}

static void Parameters()
{
    Run("delete from tblmrp2param");
    Run("insert into tblmrp2param (mrp_rezervasyon_sistemi,mgp_yanurun,forecast_periyot_tipi,kapasite_plan_verisi,"
        "sureTipi,varsayilan_isemri_yontem,mps_kumule_tipi) values (null,null,'h','c',2,'K',7)");
    // True makes it read the row that was just written instead of the parameters kept from before.
    // NULL falls back to a default of its own per parameter: off for the reservation system, on
    // for MGPYanUrunUygulamasi.
    const TMrpPar par = InitMrpPar(true);
    CHECK(!par.SiparisBazindaRezervasyonSistemi && par.MGPYanUrunUygulamasi && par.KapasitePlanVerisi == kpvRecete
        && par.TahminDegeriPeriyotTipi == ptWeek && par.AUPDegeriPeriyotTipi == ptMonth
        && par.AUPKumuleTipi == ktUrunGrubu && par.VarsayilanIsEmriPlanlamaYontemi == pySiparisBazindaDegil
        && !par.SureTipiKayitlarDakikaOlarakGirilsin && !par.SureTipiKayitlarSaatOlarakGirilsin);
    Run("update tblmrp2param set kapasite_plan_verisi='C'");
    // The order of the two calls matters: the first still answers from the kept parameters, the
    // second reads the table and would replace them.
    CHECK(InitMrpPar().KapasitePlanVerisi == kpvRecete && InitMrpPar(true).KapasitePlanVerisi == kpvCizelge);

    // 'M' must switch the flag on and also survive as a letter, because the balance of production
    // treats 'M' and 'E' differently.
    Run("update tblurmpar set usk_isemribaktakip='M', ldepo_1='1', altrecalan='3', susk_recgetirmepol=9");
    const TUrmPar production = InitUrmPar(true);
    CHECK(production.USKdaIsEmrineAitMalzemelerinBakiyeTakibi && production.UretimCikislardaFIFOSeriOlsun
        && production.USKdaIsEmrineAitMalzemelerinBakiyeTakibiChr == 'M' && production.MaliyetTipi == 'A'
        && production.AlternatifReceteninMusteriSiparisindeTutulacagiAlan == "3"
        && production.SuskReceteGetirmePolitikasi == receteGetirilsin);
}

static void Factories(const db::Login& login)
{
    // With rows of "00000" alone the factories are not told apart, so even a question for "F1"
    // gets no condition.
    Run("insert into tblurmsubedepo (fabrika_kodu,subedepo,sdkod) values ('00000',0,0)");
    const TMRPPlants one = TMRPPlants::Load();
    CHECK(!one.IsMultiPlantMRPActive() && one.PlantCondition("F1").text == "TRUE" && one.MgpSessionName("F1") == "MGP");
    // Inserted as 20, 10 and expected as 10, 20: Load sorts, so the text of a condition does not
    // depend on the order of the rows.
    Run("insert into tblurmsubedepo (fabrika_kodu,subedepo,sdkod) values ('F1',1,20), ('F1',1,10)");
    const TMRPPlants several = TMRPPlants::Load();
    CHECK(several.PlantCondition("F1", "M.FABRIKA_KODU").text == "M.FABRIKA_KODU = 'F1'"
        && several.PlantCondition("").text == "TRUE" && several.MgpSessionName("F1") == "MGP/F1");
    CHECK(several.FindIt("F1").DepoListSQL("DEPO_KODU").text == "DEPO_KODU IN (10,20)"
        && several.FindIt("F1").SubeListSQL("SUBE_KODU").text == "TRUE");

    // Held until the end of the function, so that each attempt below meets it.
    const TPlanningLock mine(several, "F1");
    const auto othersMay = [&](const QString& factory) {
        bool may = true;
        // The attempt runs under a login and a thread of its own, so it meets the lock as another
        // user would. The join comes before the return, because the thread writes to the local
        // "may". Only the warning means a refusal; another exception would leave the thread and
        // end the program.
        std::thread([&] {
            const auto session = LogIn({"demo", "demo"}, login);
            const SessionScope inForce(session.get());
            try {
                const TPlanningLock lock(several, factory);
            } catch (const EKorvanWarning&) {
                may = false;
            }
        }).join();
        return may;
    };
    // A lock on "F1" keeps out a second run of "F1" and a run without a factory, but not one of
    // another factory.
    CHECK(!othersMay("F1") && !othersMay("") && othersMay("00000"));
}

static void Numbers()
{
    // Without earlier backups counting starts at 1. Numbers are filled up with zeros to 15 places,
    // and a prefix made of digits is itself the number.
    CHECK(NextBackupNumber() == "000000000000001" && NextBackupNumber("77") == "000000000000077");
    Run("insert into tblmgpmas (bckno) values ('000000000000041'), ('MRP000000000007'), ('99'), ('OLD-00000000099')");
    Run("insert into tblmrpsipbelgelog (mgpmas_id) values ('000003000000000')");  // beyond 32 bits
    // Both tables count, and the highest number wins: 3000000000, above the largest signed 32-bit
    // value 2147483647, leads to 3000000001. "MRP" has a series of its own, where 7 leads to 8.
    CHECK(NextBackupNumber() == "000003000000001" && NextBackupNumber("MRP") == "MRP000000000008");

    // This first backup runs before 'A' exists. Of the three calls only two therefore keep it, and
    // their quantities add up to 2 * (5 + 7) = 24.
    BackupMpsMas();
    Run("insert into tblmpsmas (stok_kodu,kumuletip) values ('A',0)");
    Run("insert into tblmpstra (stok_kodu,miktar) values ('A',5), ('A',7)");
    BackupMpsMas();
    BackupMpsMas();
    const auto kept = Database().run("select (select count(distinct sessionno) from bck_mpsmas where stok_kodu='A'),"
                                     "(select sum(miktar) from bck_mpstra)");
    CHECK(kept->text(0, 0) == "2" && kept->text(0, 1) == "24");
}

static void Units()
{
    const TUnitRatios ratios{2, 3, 1, 12};  // 3 pieces make 2 packets, 12 pieces a box
    // Conversions go through pieces: 4 packets are 4 * 3 / 2 = 6 pieces, and one box is 12 pieces
    // or 12 * 2 / 3 = 8 packets. An unknown unit such as 9, or ratios that are not set, leave the
    // quantity as it is.
    const struct {
        int from, to;
        double quantity, expected;
    } cases[] = {{2, 1, 4, 6}, {1, 2, 6, 4}, {3, 1, 2, 24}, {1, 3, 6, 0.5}, {3, 2, 1, 8}, {2, 2, 7, 7}, {9, 1, 7, 7}};
    for (const auto& each : cases)
        CHECK(OlcuBirimiCevir(ratios, each.from, each.to, each.quantity) == each.expected);
    CHECK(OlcuBirimiCevir({}, 2, 1, 5) == 5 && OlcuBirimiCevir({}, 1, 3, 5) == 5);
}

static void PlanRecords()
{
    Run("delete from tblcaristok");
    Run("delete from tblesnstmas");
    Run("insert into tblesnstmas (stokkodu,yapkod,mamulmu,formul_toplami,stok_satici_kodu,stok_planlanacak,fireorani) "
        "values ('P',null,'E',10,null,null,5), ('M','V1','H',1,'S1','H',0)");
    // 'M' has two states of supplier S1, one of S2 and its own terms without an account. The row
    // without a stock holds for S1 in general. For the shares of 'M' only the newest state of each
    // supplier counts: 60 + 40 = 100.
    Run("insert into tblcaristok (stok_kodu,yapkod,cari_kod,bastar,dagitim_orani,siparis_politika,tedarik_suresi,"
        "yukleme_periyod_tipi,yukleme_gunu,lot_size) values ('M','V1','S1','2025-01-01',90,'k',3,null,null,1), "
        "('M','V1','S1','2026-01-01',60,'s',5,'H',2,0.3), ('M','V1','S2',null,40,null,0,null,null,0), "
        "('M','V1',null,null,100,null,7,null,null,0), (null,null,'S1',null,0,null,9,null,null,0), "
        "('P',null,null,null,0,null,4,'A',5,0)");
    TTextIds ids;
    TPlanKayitlariEngine records(ids);
    const TStockKey part{ids.Of("m"), ids.Of("v1")}, product{ids.Of("P")}, unknown{ids.Of("X")};
    const TTextId first = ids.Of("S1");
    const TEsnStmasRecord& ofPart = records.getEsnStmasRec(part);
    // what the first supplier had before does not count, nor what stands in the stock's own row
    CHECK(ofPart.DAGITIM_ORANI_TOPLAMI == 100 && ofPart.STOK_SATICI_KODU == first && !ofPart.STOK_PLANLANACAK);
    // The states come newest first, so index 0 is the latest. Letters are turned into capitals,
    // and a NULL loading period becomes 'G'.
    const auto ofFirst = records.getDetailRecord(part, first);
    CHECK(ofFirst.size() == 2 && ofFirst[0]->BASTAR == QDate(2026, 1, 1) && ofFirst[0]->SIPARIS_POLITIKA == 'S'
        && ofFirst[0]->LOT_SIZE == 0.3 && ofFirst[0]->YUKLEME_GUNU == 2 && ofFirst[1]->YUKLEME_PERIYOD_TIPI == 'G'
        && ofFirst[1]->SIPARIS_POLITIKA == 'K');
    // The four are three rows of suppliers and the stock's own. General terms of a supplier are
    // found under the empty stock key only; asking for a product with that supplier does not fall
    // back to them.
    CHECK(records.getCariList(part).size() == 4 && records.getMasRecord(part)[0]->TEDARIK_SURESI == 7
        && records.getDetailRecord({}, first)[0]->TEDARIK_SURESI == 9
        && records.getDetailRecord(product, first).empty());
    CHECK(records.getEsnStmasRec(product).FIRE_ORANI == 1 && records.getEsnStmasRec(product).STOK_PLANLANACAK);

    // For a stock in neither table getDetailRecord finds nothing, while getCariList still gives
    // one record, the usual terms.
    CHECK(records.getDetailRecord(unknown, 0).empty() && records.getCariList(unknown).size() == 1);
    // The usual terms are made once and kept: the second call must return the same pointer.
    const TCariStokRecord* usual = records.getMasRecord(unknown)[0];
    CHECK(usual->DAGITIM_ORANI == 100 && usual->stock == unknown && usual == records.getMasRecord(unknown)[0]
        && !records.getEsnStmasRec(unknown).STOK_PLANLANACAK);

    // For the machines the product loses its lead time of 4 and its loading period 'A', while the
    // part, which is bought, keeps its 7 days.
    TPlanKayitlariEngine ofMachines(ids, true);
    CHECK(ofMachines.getMasRecord(product)[0]->TEDARIK_SURESI == 0
        && ofMachines.getMasRecord(product)[0]->YUKLEME_PERIYOD_TIPI == 'G'
        && ofMachines.getMasRecord(part)[0]->TEDARIK_SURESI == 7);

    // Sums the lead times that the join lets through on a day. One state at most may hold: were
    // both joined, the sum would be 3 + 5 = 8. Terms hold from BASTAR on, that day included.
    // Before the first state no row is left, and the sum is NULL, read as "none".
    const auto lead = [](const QDateTime& day) {
        const QString sql = Sql(
            "select sum(tedarik_suresi) from %1 C where CARI_KOD = 'S1' and STOK_KODU = 'M'", GetCariStokJoinSQL(day));
        return std::string(Database().run(sql.toStdString())->text(0, 0).value_or("none"));
    };
    CHECK(lead(DateOf(2025, 12, 31)) == "3" && lead(DateOf(2026, 1, 1)) == "5" && lead(DateOf(2024, 1, 1)) == "none");
}

// The parts share one database and one session and change its tables, so their order counts.
// Locals end in reverse order: the scope before its session, the session before the database.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Codes();
    Periods();
    Parameters();
    Factories(database.login());
    Numbers();
    Units();
    PlanRecords();
    return failures;
}
