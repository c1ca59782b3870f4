// What production can use of a material, what its work orders have, and what may take the place of a component.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/data/dataset/xquery.h"
#include "module/mrp/rules/production/balance.h"
#include "module/mrp/rules/production/lookups.h"
#include "module/stock/reservations.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"

// Goes straight to the database, past the rules under test, so parameters that are already loaded
// do not notice such a change.
static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// The update has no condition, which suits the single row that Prepare leaves. The refresh has to
// follow it, so that the next rule reads the new values.
static void Production(const char* changes)
{
    Run(QString("update tblurmpar set ") + changes);
    RefreshParamQuery(PRM_URETIM);
}

// A null reads as "-", which keeps it apart from an empty text.
static std::string One(const char* sql) { return std::string(Database().run(sql)->text(0, 0).value_or("-")); }

// 2 of one material and 3 of another go into each product, and one of the first is lost in each lot.
static void Prepare()
{
    // Both parameter tables are emptied first, so that nothing but these rows decides. With 'H'
    // the balances ignore reservations until Balances changes it.
    Run("delete from tblurmpar");
    Run("insert into tblurmpar (usk_isemribaktakip) values ('H')");
    Run("delete from tblurmsubedepo");
    // Depot 91 is the one place of production; 92 lies in the same branch 0 but outside of it, so
    // the checks can tell the two apart.
    Run("insert into tblurmsubedepo (subedepo, sdkod) values (1, 91)");
    Run("insert into tblstokdp (sube_kodu, depo_kodu) values (0, 91), (0, 92)");
    // IE2 and IE3 hang below IE1 at places 2 and 3. IE2 is closed, while the null of IE3 has to
    // count as open.
    Run("insert into tblisemri (isemrino, stok_kodu, miktar, ust_isemrino, isemri_sira, subekodu, kapali) values"
        " ('IE1', 'URUN', 10, null, null, null, 'H'), ('IE2', 'URUN', 5, 'IE1', 2, 0, 'E'), ('IE3', 'BASKA', 5, 'IE1', "
        "3, 7, null)");
    // The recipe below is for 10 products, so its 20 of HAM1 mean 2 for one product and its 30 of
    // HAM2 mean 3.
    Run("insert into tblesnstmas (stokkodu, mamulmu, formul_toplami) values ('URUN', 'E', 10), ('HAM1', 'H', 1), "
        "('HAM2', 'H', 1)");
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, miktar, f_yedek2, opr_bil, gec_flag, gec_son_durum, "
        "gecerlilik_tarihi,"
        " sarfedilen_mamul) values ('URUN', 'HAM1', 20, 1, 'B', 0, 'E', null, null), ('URUN', 'HAM2', 30, 0, 'B', 0, "
        "'E', null, null),"
        " ('URUN', 'KESIM', 10, 0, 'O', 0, 'E', null, null), ('URUN', 'HAM3', 10, 0, 'B', 0, 'I', '2020-01-01', null),"
        " ('URUN', 'HAM4', 10, 0, 'B', 0, 'K', null, null), ('HAYALET', 'HAM1', 10, 0, 'B', 0, 'E', null, 'URUN')");
    Run("insert into tblstsabit (stok_kodu, fiktif_mam) values ('HAYALET', 'E')");
    Run("insert into tblisemristokbakiye (isemri_no, stok_kodu, depo_kodu, rezerve_miktar, yoldaki_miktar, "
        "uretim_miktari,"
        " cikis_miktari) values ('IE1', 'HAM1', 91, 9, 2, 1, 1), ('IE1', 'HAM2', 91, 5, 0, 0, 0), ('IE1', 'HAM2', 92, "
        "90, 0, 0, 0),"
        " ('IE2', 'HAM1', 91, 4, 0, 1, 0), ('IE2', 'HAM1', 92, 1, 0, 3, 0)");
    // HAM1 comes to 20 + 2 + 7 = 29 in depot 91 and to 5 - 3 = 2 in 92, together 31. The 2 stands
    // in exportmik, and the 7 belongs to variant V1.
    Run("insert into tblsthar (sube_kodu, stok_kodu, yapkod, depo_kodu, sthar_gckod, sthar_gcmik, exportmik, "
        "sthar_tarih,"
        " sthar_sipnum, sthar_htur, sthar_bgtip) values (0, 'HAM1', null, 91, 'G', 20, 2, '2026-01-01', null, 'A', "
        "'A'),"
        " (0, 'HAM1', null, 92, 'G', 5, 0, '2026-02-01', null, 'A', 'A'), (0, 'HAM1', null, 92, 'C', 3, 0, "
        "'2026-03-01', null, 'A', 'A'),"
        " (0, 'HAM1', 'V1', 91, 'G', 7, 0, '2026-03-01', null, 'A', 'A'), (0, 'URUN', null, 91, 'G', 4, 0, "
        "'2026-03-01', 'IE1', 'C', 'U'),"
        " (0, 'URUN', null, 91, 'C', 4, 0, '2026-03-01', 'IE1', 'C', 'U')");
}

static void WorkOrders()
{
    // 10 ordered less 4 received leave 6; the issue of the same 4 opens nothing again. HAM1 is not
    // what IE1 makes, hence 0.
    CHECK(GetIsEmriKalanMiktar("URUN", "", "IE1") == 6 && GetIsEmriKalanMiktar("HAM1", "", "IE1") == 0);
    // IE2 keeps 4 - 1 = 3 in depot 91 and nothing in 92, where 3 stand against a reservation of 1.
    // Netting the depots would give 5 - 4 = 1.
    CHECK(GetIsEmriRezervKalan("HAM1", "", "IE1") == 9 && GetIsEmriRezervKalan("HAM1", "", "IE2") == 3);

    const TSetMiktarSorgusu sets{.IsEmriNo = "IE1", .StokKodu = "URUN"};
    const auto count = [&](auto change) {
        TSetMiktarSorgusu question = sets;
        change(question);
        return CalcIsEmriSetMiktar(question);
    };
    // The 9 of HAM1 is 9 reserved + 2 on the way - 1 - 1 used. Without EnAz the material that
    // reaches furthest decides, so the single set of HAM2 does not matter.
    CHECK(count([](auto&) {}) == 4);                             // (9 - 1) / 2
    // The scarcest material decides now. The 90 of HAM2 in depot 92 stay out until that depot is
    // asked for.
    CHECK(count([](auto& q) { q.EnAz = true; }) == 1);           // 5 / 3, cut
    CHECK(count([](auto& q) { q.YoldakiDahil = false; }) == 3);  // (7 - 1) / 2
    CHECK(count([](auto& q) { q.TuketilenDus = false; }) == 5);  // (11 - 1) / 2
    // HAM2 alone has a row for IE1 in this depot: 90 / 3.
    CHECK(count([](auto& q) { q.DepoKodu = 92; }) == 30);
    CHECK(CalcIsEmriSetMiktar({.IsEmriNo = "IE9", .StokKodu = "URUN"}) == 0);
    WriteSetting("URETIM", "REZERVEKUSURATYUVARLA", "E");
    CHECK(count([](auto& q) { q.EnAz = true; }) == 2);  // 5 / 3, rounded
    RemoveSetting("URETIM", "REZERVEKUSURATYUVARLA");
    // The work order keeps a recipe of its own, in which another line has replaced one.
    Run("insert into tblisemrirec (isemrino, mamul_kodu, ham_kodu, miktar, gec_flag) values ('IE1', 'URUN', 'HAM1', "
        "40, "
        "0), ('IE1', 'URUN', 'HAM2', 1, 1)");
    // 40 for 10 products make 4 each, with no loss in this recipe. The HAM2 line with gec_flag 1
    // is left out; at 0.1 each its 5 would make 50 sets and win.
    CHECK(count([](auto&) {}) == 2);  // 9 / 4
    Run("delete from tblisemrirec");

    Run("insert into tblstokurs (uretson_fisno, i_yedek2) values ('U1', 1), ('U2', 0)");
    const char* const states =
        "select concat(usk_status, '/', rezervasyon_status) from tblisemri where isemrino = 'IE1'";
    // U1 has i_yedek2 1 and leaves both states empty; after U2, which has 0, and the call without
    // a voucher both are A.
    UpdateIsEmriStatus("IE1", iedUretim, "U1");
    CHECK(One(states) == "/");
    UpdateIsEmriStatus("IE1", iedUretim, "U2");
    UpdateIsEmriStatus("IE1");
    CHECK(One(states) == "A/A");
    // With 4 ordered and 4 received nothing remains, so A becomes K. The 10 is put back below for
    // later checks.
    Run("update tblisemri set miktar = 4 where isemrino = 'IE1'");
    UpdateIsEmriStatus("IE1", iedUretimHep);
    CHECK(One(states) == "K/A");
    Run("update tblisemri set miktar = 10 where isemrino = 'IE1'");
}

static void Balances()
{
    const auto of = [](const TUretimBakiyeSorgusu& question, const char* variant = "") {
        return GetUretimStokBakiye({"HAM1", variant}, question);
    };
    const QDateTime february = DateOf(2026, 2, 1), end = DateOf(2026, 2, 28);
    // A blank variant takes in the 7 of V1. An asked depot goes before UretimYerleri, so 92 still
    // gives 2. In February just the receipt of 5 on its first day counts; the issue of 3 falls on
    // 1 March.
    const struct {
        const char* name;
        TUretimBakiyeSorgusu question;
        double balance;
    } cases[] = {{"all", {}, 31}, {"depot", {.DepoKodu = 91}, 29}, {"other depot", {.DepoKodu = 92}, 2},
        {"depots", {.Depolar = {91, 92}}, 31}, {"production", {.UretimYerleri = true}, 29},
        {"no place of production", {.UretimYerleri = true, .DepoKodu = 92}, 2},
        {"movements", {.Hareketlerden = true}, 31},
        {"of days", {.Hareketlerden = true, .BasTar = february, .BitTar = end}, 5},
        {"of production", {.Hareketlerden = true, .UretimYerleri = true}, 29}};
    // Compared by hand instead of with CHECK, so that a failure prints the name of its case and
    // the balance found.
    for (const auto& each : cases)
        if (const double balance = of(each.question); balance != each.balance)
            std::printf("%s: %g\n", each.name, balance), failures++;
    CHECK(of({}, "V1") == 7);
    // Results keep the order of the question, an unknown stock gives 0, and small letters find the
    // same stock.
    const auto several = GetUretimStokBakiyeleri({{"YOK"}, {"ham1"}, {"HAM1", "V1"}}, {});
    CHECK((several == std::vector<double>{0, 31, 7}));
    WriteSetting("URETIM", "BAKIYEDE_DAT_ONAYINA_BAK", "E");
    CHECK(of({}) == 29);  // what is on its way does not count
    RemoveSetting("URETIM", "BAKIYEDE_DAT_ONAYINA_BAK");

    // A depot counts once, although its whole branch belongs to production, too.
    Run("insert into tblurmsubedepo (subedepo, sdkod) values (0, 0)");
    // The row with subedepo 0 stands for branch 0 as a whole and adds the 2 of depot 92 to the 29
    // of 91. Counting 91 twice would give 60.
    CHECK(of({.UretimYerleri = true}) == 31);
    Run("delete from tblurmsubedepo where subedepo = 0");
    Run("insert into tblurmsubedepo (fabrika_kodu, subedepo, sdkod) values ('F1', 1, 92)");
    CHECK(of({.FabrikaKodu = "F1"}) == 2);

    // Reservations: a work order has its own (E), or what the others leave (M).
    CHECK(of({.IsEmriNo = "IE1"}) == 31);
    Production("usk_isemribaktakip = 'E'");
    CHECK(of({.IsEmriNo = "IE1"}) == 9 && of({}) == 31);
    Production("usk_isemribaktakip = 'M'");
    // IE2 holds 3 of HAM1 in depot 91, so IE1 can use 31 - 3 = 28; in 92 nothing is held and the 2
    // stay.
    CHECK(of({.IsEmriNo = "IE1"}) == 28 && of({.DepoKodu = 92, .IsEmriNo = "IE1"}) == 2 && of({}) == 31);
    WriteSetting("URETIM", "SUSK_REZERVEKONTROL_ISEMRIBOS", "E");
    // Now a question without a work order gives way to all reservations, too: 31 - 9 - 3 = 19.
    CHECK(of({}) == 19);
    Run("insert into tblcaristok (stok_kodu, bastar, onemsiz_stok) values ('HAM1', '2020-01-01', 'E')");
    // A stock with onemsiz_stok 'E' is freed from reservations, until the row with the later
    // bastar takes over.
    CHECK(of({}) == 31);
    Run("insert into tblcaristok (stok_kodu, bastar, onemsiz_stok) values ('HAM1', '2021-01-01', 'H')");
    Run("insert into tblcaristok (stok_kodu, bastar, rezerv_bak_takip, asgari_stok) values ('URUN', '2020-01-01', 'H', "
        "12)");
    // IE1 makes URUN, whose row switches the check off. IE3 makes BASKA and gives way to IE1 and
    // IE2.
    CHECK(of({.IsEmriNo = "IE1"}) == 31 && of({.IsEmriNo = "IE3"}) == 19);

    CHECK(GetAsgariStok({"URUN"}) == 0);
    Production("usk_asgari_stok_kontrol = 'E'");
    CHECK(GetAsgariStok({"URUN"}) == 12 && GetAsgariStok({"HAM1"}) == 0);
}

static void Alternatives()
{
    // The rows for operation 20 and for product BASKA must not turn up in any answer below.
    Run("insert into tblstokurmalt (altkodu, planlama_orani, oncelik, opno, mamulkodu, bilesenkodu) values"
        " ('HAM2', 50, 2, '10', 'URUN', 'HAM1'), ('HAM1', 50, 2, null, 'URUN', 'HAM1'), ('HAM2', 0, 2, '10', null, "
        "'HAM1'),"
        " ('URUN', 0, 1, null, null, 'HAM1'), ('HAM2', 5, 0, null, null, 'HAM1'), ('HAM2', 5, 1, '20', 'URUN', 'HAM1'),"
        " ('HAM2', 5, 1, '10', 'BASKA', 'HAM1')");
    const auto found = [](const TAlternatifSorgusu& question) {
        QString text;
        TXQuery query;
        for (query.RecSQL(AlternatifMalzemeSQL(question)); !query.Eof(); query.Next())
            text += query.Fields(0).AsString() + query.Fields(1).AsString() + ' ';
        return text;
    };
    TAlternatifSorgusu question{"URUN", "", "HAM1", "", "10"};
    // The letter tells how closely a row fits: a product and operation, b product, c operation, d
    // neither. Priority goes first, so URUN with 1 leads in spite of its d; the row with priority
    // 0 is out.
    CHECK(found(question) == "dURUN aHAM2 bHAM1 cHAM2 ");
    question.Oncelik = 2;
    CHECK(found(question) == "aHAM2 bHAM1 cHAM2 ");
    question.Oncelik = 0;
    question.OncelikliOlanlar = false;
    // Here the share has to be above 0 instead of the priority, so the row with priority 0 comes
    // in, at the front.
    CHECK(found(question) == "dHAM2 aHAM2 bHAM1 ");

    CHECK(!HasAlternatifRecete("URUN", "") && !HasAlternatifRecete("", ""));
    Run("insert into tblaltrec (mamul_kodu, alternatif_kodu) values ('URUN', 1), ('HAM1', 1)");
    // HAM1 has a row as well, but its mamulmu is 'H'.
    CHECK(HasAlternatifRecete("URUN", "") && !HasAlternatifRecete("URUN", "V1") && !HasAlternatifRecete("HAM1", ""));
}

static void Lookups()
{
    const TRecUstIE place = GetUstIsEmriBilgisi("IE2");
    CHECK(place.UstIsEmri == "IE1" && place.Sira == 2 && GetAltIsEmriNo(place, false) == "IE2");
    CHECK(GetUstIsEmriBilgisi("YOK").UstIsEmri.isEmpty() && GetAltIsEmriNo({"IE1", 9}, false).isEmpty());

    CHECK(IsEmriGecerliMi("IE1") && !IsEmriGecerliMi("YOK") && IsEmriGecerliMi("IE1", {.StokKodu = "URUN"}));
    // HAYALET is accepted for IE1 because its recipe line names URUN in sarfedilen_mamul; IE3
    // makes BASKA, so it is refused there.
    CHECK(!IsEmriGecerliMi("IE1", {.StokKodu = "HAM1"}) && IsEmriGecerliMi("IE1", {.StokKodu = "HAYALET"}));
    CHECK(!IsEmriGecerliMi("IE3", {.StokKodu = "HAYALET"}));
    CHECK(IsEmriGecerliMi("IE2") && !IsEmriGecerliMi("IE2", {.KapaliKontrol = true}));
    CHECK(IsEmriGecerliMi("IE3", {.KapaliKontrol = true}));

    Run("insert into tblsipatra (sube_kodu, fisno, stra_sipkont, stok_kodu, sthar_ftirsip, sthar_gckod, sthar_htur) "
        "values"
        " (0, 'S77', 1, 'URUN', '6', 'C', 'H'), (0, 'S77', 2, 'HAM1', '6', 'C', 'H'), (0, 'S77', 3, 'URUN', '6', 'C', "
        "'K')");
    CHECK(SiparisKalemGecerliMi("S77", 0) && SiparisKalemGecerliMi("S77", 1, {.StokKodu = "URUN"}));
    CHECK(!SiparisKalemGecerliMi("S77", 2) && !SiparisKalemGecerliMi("S77", 3) && !SiparisKalemGecerliMi("S78", 0));
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // The groups share one database. Balances leaves 'M' and SUSK_REZERVEKONTROL_ISEMRIBOS in
    // force, so a balance check added after it would see reservations.
    Prepare();
    WorkOrders();
    Balances();
    Alternatives();
    Lookups();
    return failures;
}
