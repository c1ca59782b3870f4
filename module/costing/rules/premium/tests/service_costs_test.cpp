// Records of premiums: one for each period, kept while their document stands, and what comes after them.
#include "module/core/session/login.h"
#include "module/costing/rules/premium/service_costs.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/errors.h"
#include "platform/base/tests/refusals.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"

static void Run(const char* sql) { Database().run(sql); }
// 2026 is no leap year: February ends on the 28th and the year has 365 days, which the expected
// periods below rely on.
static QDateTime Day(int month, int day) { return QDate(2026, month, day).startOfDay(); }

static void ExpectText(const char* what, const QString& found, const QString& expected)
{
    // The comma makes the message and the count one statement, so both depend on the condition.
    // The count ends up as the exit code of main.
    if (found != expected)
        std::printf("%s: %s instead of %s\n", what, qPrintable(found), qPrintable(expected)), failures++;
}

// Whether the document stands is not said here: it depends on the rows of tblsipamas, which the
// tests add and delete themselves. The two lines add up to Tutar, 10 + 20 = 30. A minus marks the
// movement of a return: from "1201,-1305" and "1400", Invoiced expects 1201 and 1400 as ordinary
// ones and 1305 as returned.
static THizmetMaliyetMas Record(const char* premium, const char* customer, const QDateTime& first,
    const QDateTime& last, const char* document, TAltFat kind = afSSip)
{
    return {.PrimKodu = premium,
        .CariKodu = customer,
        .BasTarih = first,
        .BitTarih = last,
        .KaynakFatura = document,
        .KaynakFaturaTipi = kind,
        .Tutar = 30,
        .Kalemler = {{0, "A", 10, "1201,-1305"}, {0, "B", 20, "1400"}}};
}

static TPrimTanim Monthly(int times = 12)
{
    TPrimTanim definition;
    definition.PrimKodu = "AYLIK";
    definition.BasTarih = Day(1, 1);
    definition.BitTarih = Day(12, 31);
    definition.KacKereHesaplanacak = times;
    return definition;
}

static void Prepare()
{
    Run("insert into tblhizmetprimtanim (primkodu, aciklama, tipi) values ('AYLIK', 'Aylık', 'A'), ('DIGER', 'Diğer', "
        "'A'),"
        " ('SATIS', 'Satış', 'S')");
    // P1 is the only order so far. The records of P2, P3 and P4 are entered while their orders
    // don't exist.
    Run("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu) values (0, '6', 'P1', '320001')");
}

static void Replacing()
{
    const int first = Record("AYLIK", "320001", Day(1, 1), Day(1, 31), "P1").Insert();
    // Premium, customer and period are those of the first record and only the document differs, so
    // the order P1, which still stands, has to stop it.
    CHECK(Refusal([] {
        Record("AYLIK", "320001", Day(1, 1), Day(1, 31), "P2").Insert();
    }).contains("Belge: P1 ( Müşteri Siparişi ) Önce bu belgeyi silin."));
    Run("delete from tblsipamas where fatirs_no = 'P1'");
    CHECK(DeleteControl(first).Items.empty());
    // With its order gone, the record of P1 gives way to this one. Sharing days is enough for
    // that, the periods needn't be equal: January 2 to 31 lies within January 1 to 31.
    const int again = Record("AYLIK", "320001", Day(1, 2), Day(1, 31), "P2").Insert();  // the same but for a day
    Record("AYLIK", "320001", Day(2, 1), Day(2, 28), "P3").Insert();
    // Another customer in the same month displaces nothing, just as another month of the same
    // customer doesn't.
    Record("AYLIK", "120001", Day(1, 1), Day(1, 31), "P4").Insert();
    ExpectText(
        "records", Value("select string_agg(kaynakfatura, ',' order by inckeyno) from hizmetmaliyetmas"), "P2,P3,P4");
    // Three records with two lines each. Had the lines of the replaced record stayed, there would
    // be 8.
    ExpectText("no lines without a record", Value("select count(*) from tblhizmetmaliyettra"), "6");
    // This leaves P3 (February, 320001) and P4 (January, 120001), on which the later tests build.
    THizmetMaliyetMas::DeleteById(again);
    ExpectText("lines go too", Value("select count(*) from tblhizmetmaliyettra"), "4");
}

// February is calculated for 320001: its order P3 became the invoice F3, which two vouchers spread.
static void Invoiced()
{
    Run("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu) values (0, '6', 'P3', '320001')");
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi) values"
        " (0, '1', 'F3', '320001', '2026-03-01', 2)");
    // The line names the order in sthar_sipnum, which ties F3 to the record that was entered under
    // P3. The vouchers below refer to the line by its key 900001, and their shares of 10 and 20
    // make up its 30.
    Run("insert into tblsthar (inckeyno, sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_sipnum, "
        "sthar_htur,"
        " sthar_tarih, sthar_gcmik, sthar_bf, sthar_nf, sthar_gckod)"
        " values (900001, 0, '1', 'F3', '320001', 'HIZ-PRIM', 'P3', 'J', '2026-03-01', 1, 30, 30, 'C')");
    Run("insert into tblhizmetmaliyetfismas (inckeyno, sube_kodu, fisno, tarih) values"
        " (81, 0, 'M1', '2026-03-02'), (82, 0, 'M2', '2026-03-02')");
    Run("insert into tblhizmetmaliyetfistra (masinckeyno, stharinckeyno, dagitimtipi, tutar) values"
        " (81, 900001, 0, 10), (82, 900001, 0, 20)");
    const TOncekiPrimler earlier(Monthly(), "320001");
    // The record was stored with P3 as an order, but is expected to come back with the invoice
    // that the order became. The January record of 320001 was deleted in Replacing, so one period
    // is left.
    CHECK(earlier.Donemler.size() == 1 && earlier.Donemler[0].KaynakFatura == "F3"
        && earlier.Donemler[0].KaynakFaturaTipi == afSFat && earlier.ToplamKalemTutari() == 30);
    QStringList standing;
    for (const TOperationControlItem& item : DeleteControl(earlier.Donemler.at(0).IncKeyNo).Items)
        standing += item.OperationControlResourceMsg;
    ExpectText("what stands on it", standing.join("|"),
        "Belge: P3 ( Müşteri Siparişi ) |Belge: F3 ( Satış Faturası ) |Belge: M1 ( Maliyet Dağıtım Fişi ) |"
        "Belge: M2 ( Maliyet Dağıtım Fişi ) ");

    // The same record answers to the number of its invoice and to that of its order, provided that
    // the kind fits: F3 as afAFat finds nothing.
    CHECK((THizmetMaliyetMas::GetIadeHaricStokHareketList("F3", "320001", afSFat) == std::vector{1201, 1400}));
    CHECK((THizmetMaliyetMas::GetIadeStokHareketList("P3", "320001", afSSip) == std::vector{1305}));
    CHECK(THizmetMaliyetMas::GetIadeStokHareketList("F3", "320001", afAFat).empty());
    // F3 was entered with tipi 2; F4 doesn't exist.
    CHECK(IsInvoiceTypeReturn("F3", "320001", afSFat) && !IsInvoiceTypeReturn("F4", "320001", afSFat));
}

static void ExpectPeriod(const char* what, const TDonemAraligi& found, const QDateTime& first, const QDateTime& last)
{
    // A period that reports the end of the term fails too, whatever its dates are.
    if (found.EndOfTerm || found.BaslangicTarih != first || found.BitisTarih != last)
        std::printf("%s: %s to %s\n", what, qPrintable(found.BaslangicTarih.toString(Qt::ISODate)),
            qPrintable(found.BitisTarih.toString(Qt::ISODate))),
            failures++;
}

static void NextPeriods()
{
    const TOncekiPrimler earlier(Monthly(), "320001"), nobody(Monthly(), "320009");
    ExpectPeriod("after February", earlier.NextDonemAraligi(), Day(3, 1), Day(3, 31));
    // Without earlier records the first period begins with the definition itself.
    ExpectPeriod("the first", nobody.NextDonemAraligi(), Day(1, 1), Day(1, 31));
    // A whole month from December 15 would reach into January, beyond BitTarih.
    ExpectPeriod(
        "cut at the end", earlier.GetNextDonemAraligiFromBasisStartDate(Day(12, 15)), Day(12, 15), Day(12, 31));
    CHECK(earlier.GetCalculationDateExistsInList(Day(2, 28)) && !earlier.GetCalculationDateExistsInList(Day(3, 1)));
    // The definition allows one calculation, and February has used it up.
    CHECK(TOncekiPrimler(Monthly(1), "320001").NextDonemAraligi().EndOfTerm);
    TPrimTanim fifths = Monthly(5);
    // January 1 to December 30 are 364 days, which 5 doesn't divide: a part has 72 whole days. The
    // second part ends with day 2 * 72 = 144, which is January 1 plus 143 days, May 24. It still
    // begins on March 1, right after the February that is already calculated.
    fifths.BitTarih = Day(12, 30);
    ExpectPeriod("equal parts", TOncekiPrimler(fifths, "320001").NextDonemAraligi(), Day(3, 1), Day(1, 1).addDays(143));
    // DIGER has no record until Others enters some, so this has to run before it.
    CHECK(GetPrimHesaplamasiYapilmis("AYLIK") && !GetPrimHesaplamasiYapilmis("DIGER"));
}

// The condition of a definition may read, and nothing else.
static void Others()
{
    // P5 is the one that should be found for March. Each of the others differs from it in one
    // respect: P6 runs on into April, P7 belongs to a premium of type S, and P8 has no order.
    Record("DIGER", "320001", Day(3, 5), Day(3, 20), "P5").Insert();
    Record("DIGER", "320001", Day(3, 25), Day(4, 5), "P6").Insert();
    Record("SATIS", "320001", Day(3, 5), Day(3, 20), "P7").Insert();
    Record("DIGER", "320001", Day(3, 1), Day(3, 3), "P8").Insert();  // its order was cancelled
    Run("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu) values"
        " (0, '6', 'P5', '320001'), (0, '6', 'P6', '320001'), (0, '6', 'P7', '320001')");
    TPrimTanim definition = Monthly();
    // The records are the same as for the next call; while FaturaKisitiVarMi is unset, none is
    // reported.
    CHECK(HaricTutulacakPrimler(definition, "320001", Day(3, 1), Day(3, 31)).empty());
    definition.FaturaKisitiVarMi = true;
    const auto left = HaricTutulacakPrimler(definition, "320001", Day(3, 1), Day(3, 31));
    CHECK(left.size() == 1 && left[0].KaynakFatura == "P5" && left[0].Kalemler.size() == 2);
    const SqlPiece both{"CARI_KOD In ('320001', '120001')"};
    // Without a customer the condition alone chooses, and finds P3 of 320001 and P4 of 120001.
    // With a customer both restrictions hold, which leaves P4.
    CHECK(TOncekiPrimler(definition, {}, both).Donemler.size() == 2
        && TOncekiPrimler(definition, "120001", both).Donemler.size() == 1);
    // The first text closes the bracket around the condition and appends a statement of its own.
    // The second stays a single expression, but nextval advances a sequence, so it writes as well.
    // Both must end in EKorDataBaseError; another exception would leave the test.
    for (const char* hostile :
        {"true); delete from tblhizmetmaliyetmas; select (true", "nextval('tblhizmetmaliyetmas_seq') > 0"}) {
        try {
            TOncekiPrimler(definition, {}, {hostile});
            std::printf("%s was allowed\n", hostile), failures++;
        } catch (const EKorDataBaseError&) {
        }
    }
    // P3 and P4 from before, and the four entered here: the delete in the first condition has
    // removed nothing.
    ExpectText("all records are there", Value("select count(*) from hizmetmaliyetmas"), "6");
}

int main()
{
    // The session uses the database and the scope uses the session, so they are declared in this
    // order and destroyed in reverse. The tests share one database and must keep their order too,
    // as each builds on the records that the one before has left.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Prepare();
    Replacing();
    Invoiced();
    NextPeriods();
    Others();
    return failures;
}
