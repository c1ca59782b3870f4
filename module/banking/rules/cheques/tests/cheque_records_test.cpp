// Numbers, headers and parts of slips, and what the electronic ledger reads about cheques and notes.
#include "module/banking/rules/cheques/ledger_document.h"
#include "module/banking/rules/cheques/numbers.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/banking/rules/cheques/slip_master.h"
#include "module/banking/rules/cheques/slip_parts.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/at_once.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include <mutex>

// The counter holds the number to be given next, not the last one given: set to 99 it yields 99
// and 100 and then stands at 101. The length stays at 15 characters when a digit is carried.
static void Numbers()
{
    Database().run("update tblmcekno set sira_no='A00000000000099'");
    CHECK(SiradakiCekNo(mdMusteriCek) == "A00000000000099" && SiradakiCekNo(mdMusteriCek) == "A00000000000100");
    CHECK(SiradakiBordroNo(mdMusteriSenet) == "S00000000000001");
    CHECK(CekSenetNumaralari(mdMusteriCek).sira_no == "A00000000000101"
        && CekSenetNumaralari(mdMusteriSenet).alb_no == "S00000000000002" && CekSenetSerisi(mdBorcCek) == "B");
    // An empty counter and a missing row must both raise, instead of starting a new series. The
    // row is deleted last because the update needs it.
    for (const char* incomplete : {"update tblmcekno set sira_no=null", "delete from tblmcekno"}) {
        Database().run(incomplete);
        CHECK_RAISES(EKorvanWarning, SiradakiCekNo(mdMusteriCek));
    }
}

static void EightUsersGetEightNumbers()
{
    std::mutex guard;
    QStringList numbers;
    AtOnce(8, [&](int) {
        for (int n = 0; n < 5; n++) {
            // Drawn before the mutex is taken, so that the draws can really overlap; the mutex
            // protects only the list.
            const QString number = SiradakiCekNo(mdMusteriCek);
            const std::lock_guard lock(guard);
            numbers += number;
        }
    });
    // removeDuplicates tells how many it removed. Eight users with five draws each make 40, so a
    // lost number shows as well as a doubled one.
    CHECK(numbers.removeDuplicates() == 0 && numbers.size() == 40);
}

static void Headers()
{
    // concat_ws leaves out NULL columns, so a header without a project shows two fields instead of
    // three.
    const QString header = "select concat_ws('|', aciklama1, proje_kodu, bordrotamamlandi) from bordromas";
    TBordroMasKayit record;
    record.BordroNo = "A1";
    record.Aciklama1 = "ilk";
    record.ProjeKodu = "P1";
    // Neither E nor H; it must be stored as H.
    record.BordroTamamlandi = 'X';
    BordroMasKaydet(record);  // of no module
    Expect("nothing", "select count(*) from bordromas", "0");
    record.ModulNo = mdMusteriCek;
    BordroMasKaydet(record);
    Expect("new", header, "ilk|P1|H");
    record.Aciklama1 = "ikinci";
    BordroMasKaydet(record);
    Expect("explanations stay", header, "ilk|P1|H");
    // Builds a record of its own that has no project, so the project turns NULL and the text below
    // is "ilk|E".
    BordroMasTamamlandiYaz(mdMusteriCek, "A1", true);
    Expect("completed", header, "ilk|E");
    // TamamlandiYaz is still off, so the E stays although the record holds X, while the project
    // comes back.
    record.AciklamalariYaz = true;
    BordroMasKaydet(record);
    Expect("explained", header, "ikinci|P1|E");
    // Type 1 names no slip, so the deletion passes over it and the header remains.
    record.BordroTip = 1;
    BordroMasSil(record);
    Expect("no slip", "select count(*) from bordromas", "1");
    record.BordroTip = 2;
    BordroMasSil(record);
    Expect("deleted", "select count(*) from bordromas", "0");
    CHECK(BordroMasYazilsinMi(mdMusteriSenet, "X"));
    Database().run("update tblmsenpar set tahcarikayit='E'");
    // Parameter rows are cached, so a change made by SQL is not seen until they are forgotten.
    ForgetParamQueries();
    CHECK(!BordroMasYazilsinMi(mdMusteriSenet, "X") && BordroMasYazilsinMi(mdMusteriSenet, "")
        && BordroMasYazilsinMi(mdMusteriCek, "X"));
}

// Stores parts, reads them, deletes them and stores what was read; both states of the table must
// agree. The first part leaves nearly all at its defaults, the second fills every field and has an
// apostrophe to be quoted.
static void Parts()
{
    const TParcalamaList parts{{.CariKod = "120001", .Tutar = 10.25},
        {.CariKod = "120002",
            .Aciklama = "Ali'nin payı",
            .Tip = 'D',
            .DovTip = 1,
            .DovTut = 2,
            .Tutar = 80,
            .Proje_Kodu = "P",
            .CekSenNo = "A1",
            .VadeTrh = DateOf(2026, 5, 4),
            .Cari_Acik = "pay",
            .Plasiyer_Kodu = "01"}};
    ParcalamaEkle(mdMusteriCek, "A1", parts);
    // The key is left out of the comparison, since the second insert draws new ones.
    const QString rows = "select string_agg((to_jsonb(t)-'inckeyno')::text, ' ' order by inckeyno) from tblmcekparca t";
    const QString stored = Value(rows);
    const TParcalamaList read = ParcalamaYukle(mdMusteriCek, "A1");
    ParcalamaSil(mdMusteriCek, "A1");
    CHECK(!ParcalamaVarMi(mdMusteriCek, "A1") && read.size() == 2);
    ParcalamaEkle(mdMusteriCek, "A1", read);
    Expect("as it was", rows, stored);
    Expect("the second",
        "select concat_ws('|',aciklama,tldoviz,trim_scale(dovtutar),vadetrh::date,sc_no) from tblmcekparca"
        " where cari_kodu='120002'",
        "Ali'nin payı|D|2|2026-05-04|A1");
    // Rows of a branch other than the session's must be neither found nor deleted, so both remain.
    Database().run("update tblmcekparca set sube_kodu=1");
    ParcalamaSil(mdMusteriCek, "A1");
    CHECK(!ParcalamaVarMi(mdMusteriCek, "A1"));
    Expect("another branch", "select count(*) from tblmcekparca", "2");
}

static void DocumentsOfTheElectronicLedger()
{
    // Each date has a day of its own, so the day in the result tells which was used: 1 entry, 2
    // exit, 3 due date.
    const TCekSenetSatiri row{.SC_NO = "A11",
        .SC_ALB_NO = "A1",
        .SC_VERB_NO = "V1",
        .SC_GIRTRH = DateOf(2026, 1, 1),
        .SC_CIKTRH = DateOf(2026, 1, 2),
        .VADETRH = DateOf(2026, 1, 3),
        .SC_YERI = 'P',
        .CEKSERI = "S1"};
    const struct {
        const char *settings, *key;
        bool each, alone;
        const char* expected;  // description, number, day of January, payment
    } cases[] = {
        {"", "09A", true, false, "M.Çek S1 1 Çek"},
        {"", "09A", false, false, "Çek Bordrosu A1 1 Çek"},
        {"CEK_BORDRO_BILGISI_KULLANILSIN", "09A", true, false, "Çek Bordrosu A1 3 Çek"},
        {"CEK_BORDRO_BILGISI_KULLANILSIN", "09A", true, true, "M.Çek S1 1 Çek"},
        {"CEK_BORDRO_BILGISI_KULLANILSIN CEK_VADE_TARIHI_KULLANILMASIN", "09A", true, false, "Çek Bordrosu A1 1 Çek"},
        {"CEK_VADE_TARIHI_KULLANILSIN", "10V", true, false, "B.Çek S1 3 Çek"},
        {"CEK_VADE_TARIHI_KULLANILSIN", "08V", true, false, "B.Senet S1 2 Senet"},
        {"", "07V", true, false, "S.Ciro S1 2 "},
        {"SENET_BORDRO_BILGISI_KULLANILSIN", "07A", true, false, "Senet Bordrosu A1 3 Senet"},
        {"", "55A", true, false, " S1 1 "},
    };
    for (const auto& c : cases) {
        const QStringList settings = QString(c.settings).split(' ', Qt::SkipEmptyParts);
        for (const QString& key : settings)
            WriteSetting("EDEFTER", key, "E");
        const TEDefterBelgeKayit found = EDefterBelgeBilgisi(c.key, c.each, c.alone, row);
        // Empty fields are joined too, hence the blank at the end of "S.Ciro S1 2 " and at the
        // start of " S1 1 ".
        const QString text = QStringList{found.BelgeAciklama, found.BelgeNo,
            QString::number(found.BelgeTarihi.date().day()), found.OdemeTuru}
                                 .join(' ');
        // A mismatch is printed and counted, and the remaining cases still run.
        if (text != c.expected)
            std::printf("%s %s: %s\n", c.settings, c.key, qPrintable(text)), failures++;
        // Taken back at once, or the settings would also hold for the next case.
        for (const QString& key : settings)
            RemoveSetting("EDEFTER", key);
    }
    CHECK(KodTipiBaglantisi('C')->Program.module == 5 && !KodTipiBaglantisi('X'));
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    {
        const db::TestCase nothingStays(database);
        Database().run("update tblparam set yedek11='E'");
        session->ParamDoldur();
        // Each test is undone before the next, so none builds on rows that another has left.
        for (const auto test : {Numbers, Headers, Parts, DocumentsOfTheElectronicLedger}) {
            test();
            nothingStays.Undo();
        }
    }
    // Outside the block above, so nothing of it is undone; it therefore comes last.
    EightUsersGetEightNumbers();
    return failures;
}
