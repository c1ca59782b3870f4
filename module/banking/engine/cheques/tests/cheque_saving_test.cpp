// Single cheques and notes: their numbers, what other users do meanwhile, and what was last done with them.
#include "module/banking/engine/cheques/completion.h"
#include "module/banking/engine/cheques/saving.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/banking/rules/cheques/givers.h"
#include "module/banking/rules/cheques/last_operation.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/at_once.h"
#include "module/core/session/worker_thread.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include <mutex>

static void Run(const std::string& sql) { Database().run(sql); }

static const QString firstSlip = "A00000000000001";

// A cheque as the form would send it, due in 30 days. Tests that need another slip than the first
// name it; SC_ALB_NO is what decides where the cheque goes when no number is offered.
static TSatirDegerleri Cheque(double amount, const QString& slip = firstSlip)
{
    return {{"SC_ALB_NO", slip}, {"SC_VERENK", "120001"}, {"SC_GIRTRH", Today()}, {"VADETRH", Today().addDays(30)},
        {"SC_YERI", "P"}, {"SC_SONDUR", "B"}, {"GIRILDIGIYER", 2}, {"TUTAR", amount}};
}

// The row as a form would have read it before the user types. The tests change tblmcek behind its
// back and then save against this copy.
static TSatirDegerleri Stored(const QString& number)
{
    TXQuery q;
    CHECK(q.RecSQL("Select * From MCEK Where SC_NO = '" + number + "'"));
    return SatirDegerleri(q);
}

static void NumbersOfCheques()
{
    const TKayitNo first = CekSenetEkle(9, Cheque(100), firstSlip);
    CHECK(first.ScNo == "A00000000000001" && first.BordroNo == firstSlip);
    // Somebody else was offered the same slip number: he gets the next one.
    CHECK(CekSenetEkle(9, Cheque(200), firstSlip).BordroNo == "A00000000000002");
    // A free number that was typed stays, one that is in use does not.
    CHECK(CekSenetEkle(9, Cheque(300, "A00000000000000"), "A00000000000003").BordroNo == "A00000000000000");
    // The typed number belongs to the first slip by now, so the offered one, the third argument,
    // is taken instead.
    CHECK(CekSenetEkle(9, Cheque(300, firstSlip), "A00000000000003").BordroNo == "A00000000000003");
    // A further cheque goes to the slip's giver and day, whatever the form still shows.
    Run("update tblmcek set sc_verenk='120002', sc_girtrh='2026-01-05' where sc_alb_no='A00000000000001'");
    // No number is offered here, so the cheque joins the slip that SC_ALB_NO names. Cheque() says
    // 120001 and today, yet the stored row has to show what the slip says.
    const TKayitNo second = CekSenetEkle(9, Cheque(50));
    Expect("second",
        "select sc_verenk||' '||sc_girtrh::date||' '||sc_alb_no from tblmcek where sc_no='" + second.ScNo + "'",
        "120002 2026-01-05 A00000000000001");
    // Entering cheques does not complete a slip: its header stays at H until the completion runs.
    Expect("header", "select bordrotamamlandi from tblbordromas where bordrono='A00000000000001'", "H");
}

static void WhatAnotherUserDidMeanwhile()
{
    const QString number = CekSenetEkle(9, Cheque(100), firstSlip).ScNo;
    // A second cheque in the same slip, so that the refused deletions below are not merely those
    // of a slip's last cheque.
    const QString other = CekSenetEkle(9, Cheque(200)).ScNo;
    const TSatirDegerleri shown = Stored(number);
    TSatirDegerleri typed = shown;
    typed["TUTAR"] = 150;
    Run("update tblmcek set aciklama1='x' where sc_no='" + number.toStdString() + "'");
    CekSenetDegistir(9, shown, typed);  // he wrote another column: both stay
    Expect("both", "select trim_scale(tutar)||aciklama1 from tblmcek where sc_no='" + number + "'", "150x");
    // The same copy is out of date now: it says 100 where 150 is stored, and this is the column to
    // be written.
    CHECK_RAISES(EKorvanWarning, CekSenetDegistir(9, shown, typed));

    // The steps build on one another. Each puts back what the one before has changed, so that a
    // single reason for the refusal is left: another place, another state, a collection, and at
    // last no row at all.
    const char* const gone[] = {"update tblmcek set sc_yeri='C'", "update tblmcek set sc_yeri='P', sc_sondur='O'",
        "update tblmcek set sc_sondur='B'; insert into tbltahsilat (sube_kodu, tahtip, sozkodu) select 0, 2, sc_no "
        "from tblmcek",
        "delete from tbltahsilat; delete from tblmcek"};
    for (const char* change : gone) {
        for (const QString& statement : QString(change).split("; "))
            Run(statement.toStdString());
        // Only a text is changed, which a cheque still in the portfolio would accept. The refusal
        // therefore comes from what has happened to the cheque.
        TSatirDegerleri now = shown;
        now["ACIKLAMA2"] = "y";
        CHECK_RAISES(EKorvanWarning, CekSenetDegistir(9, shown, now));
        CHECK_RAISES(EKorvanWarning, CekSenetSil(9, firstSlip, other));
    }
    CHECK_RAISES(EKorvanWarning, CekSenetEkle(9, Cheque(100)));  // the slip was cancelled
    Expect("nothing left", "select count(*) from tblmcek", "0");
}

// What he still owes for it counts on its amount; words on it may be corrected.
static void AProtestedChequeKeepsItsAmount()
{
    const QString number = CekSenetEkle(9, Cheque(1000), firstSlip).ScNo;
    // Keeps the slip from having a single cheque, whose deletion would be refused for that reason
    // alone.
    CekSenetEkle(9, Cheque(200));
    Run("update tblmcek set sc_sondur='P' where sc_no='" + number.toStdString() + "'");
    const TSatirDegerleri shown = Stored(number);
    // The amount, its currency and the amount in that currency are refused, the text is taken. A
    // refused save stores nothing, so the copy in shown stays good for the next round.
    for (const auto& [column, value, taken] : {std::tuple("TUTAR", QVariant(100), false),
             {"DOVTIP", QVariant(1), false}, {"DOVTUT", QVariant(2), false}, {"ACIKLAMA1", QVariant("x"), true}}) {
        TSatirDegerleri typed = shown;
        typed[column] = value;
        bool saved = true;
        try {
            CekSenetDegistir(9, shown, typed);
        } catch (const EKorvanWarning&) {
            saved = false;
        }
        if (saved != taken)
            std::printf("%s of a protested cheque\n", column), failures++;
    }
    CHECK_RAISES(EKorvanWarning, CekSenetSil(9, firstSlip, number));
}

static void TheLastChequeGoesWithItsSlip()
{
    const QString first = CekSenetEkle(9, Cheque(100), firstSlip).ScNo, second = CekSenetEkle(9, Cheque(200)).ScNo;
    CekSenetSil(9, firstSlip, first);
    // Alone in its slip now, the second cheque cannot be deleted this way, and the refusal leaves
    // both the row and its log.
    CHECK_RAISES(EKorvanWarning, CekSenetSil(9, firstSlip, second));
    Expect("left", "select string_agg(sc_no, ' ') from tblmcek", second);
    Expect("log", "select string_agg(sc_no, ' ') from tblceksenlog", second);
}

static void LastOperations()
{
    const QString number = CekSenetEkle(9, Cheque(100), firstSlip).ScNo;
    // A number that nobody has used gives an empty name and an invalid date, not an error.
    CHECK(Ask(CekSenetSonIslemQuestion("A00000000000099", 1)).IslemAdi.isEmpty()
        && !Ask(CekSenetSonIslemQuestion("A00000000000099", 1)).Tarih.isValid());
    CHECK(Ask(CekSenetSonIslemQuestion(number, 1)).IslemKodu == 1
        && Ask(CekSenetSonIslemQuestion(number, 1)).Tarih == Today());
    // Bare rows for the other kinds: B1 is asked for as kind 3, S1 as kind 2.
    Run("insert into tblbcek (sube_kodu, sc_no) values (0, 'B1')");
    Run("insert into tblmsen (sube_kodu, sc_no) values (0, 'S1')");
    struct TCase {
        const char *number, *values;
        int kind;
        const char* name;
    };
    // Operation 6 has one name for a cheque and another for a note, so the kind takes part in the
    // choice. 77 has no name and gives an empty one. The first and third case are the same cheque
    // on the same day, so the day cannot tell them apart and the row written later has to win.
    const TCase cases[] = {{"A00000000000001", "6, null", 1, "Çek karşılıksız çıktı"},
        {"S1", "6, null", 2, "Senet protesto edildi"}, {"A00000000000001", "77, null", 1, ""},
        {"B1", "3, 'E'", 3, "Tahsile verildi"}};
    for (const TCase& c : cases) {
        Run("insert into tblceksenlog (sube_kodu, turu, sc_no, tarih, islem, devir) values (0, "
            + std::to_string(c.kind) + ", '" + c.number + "', '2026-02-03', " + c.values + ")");
        const TCekSenetSonIslem last = Ask(CekSenetSonIslemQuestion(c.number, c.kind));
        if (last.IslemAdi != c.name || last.Tarih != DateOf(2026, 2, 3))
            std::printf("%s: %s\n", c.number, qPrintable(last.IslemAdi)), failures++;
    }
}

static void LockedAndListedCustomers()
{
    QStringList told;
    const TPreparedAnswers answers({.Form = {},
        .Question =
            [&](const QString& text, int) {
                told += text;
                return int(mrOk);
            },
        .Dialog = {}});
    const ProgramScope cheques(9, 3);
    // A customer without a lock passes, and the user is asked nothing.
    CHECK(!CariKilitKontrol("120001") && told.isEmpty());
    Run("update tblcasabit set c_yedek1='C' where cari_kod='120001'");
    // The answer was OK, and still the result is true: the message informs, it does not let the
    // customer through.
    CHECK(CariKilitKontrol("120001") && told.join("").startsWith("120001\r\n"));

    Run("insert into tblkaraliste (isim, tckimlikno, vergi_numarasi) values ('Kötü A.Ş.', '111', '222')");
    CHECK(KaraListedeMi("Kötü A.Ş.") && !KaraListedeMi("") && !KaraListedeMi("İyi A.Ş."));
    // With two arguments, a match of either number is enough, and empty ones match nobody.
    CHECK(KaraListedeMi("111", "") && KaraListedeMi("9", "222") && !KaraListedeMi("9", "9") && !KaraListedeMi("", ""));
}

static void EightUsersAtOnce()
{
    std::mutex guard;
    QStringList numbers, slips;
    AtOnce(8, [&](int) {
        // All eight offer the same slip number, and each has to come away with another one. The
        // second cheque then goes by the number that was really given.
        const TKayitNo first = CekSenetEkle(9, Cheque(100), firstSlip);
        const TKayitNo second = CekSenetEkle(9, Cheque(100, first.BordroNo));
        // Taken only after both saves, so that it guards the lists without putting the saves in a
        // row.
        const std::lock_guard lock(guard);
        numbers += {first.ScNo, second.ScNo};
        slips += first.BordroNo;
    });
    numbers.removeDuplicates();
    slips.removeDuplicates();
    // Eight users with two cheques each: 16 numbers, none twice, in 8 slips.
    CHECK(numbers.size() == 16 && slips.size() == 8);
    Expect("rows", "select count(*)||' '||count(distinct sc_alb_no) from tblmcek", "16 8");
}

// One user changes the amount of a cheque while another one's collection takes it as it is.
static void ACollectionTakesIt()
{
    // The cheques of EightUsersAtOnce are still there, so the numbers are taken from the answer
    // and not assumed.
    const auto [number, slip] = CekSenetEkle(9, Cheque(100), firstSlip);
    BordroTamamlamaIsle(BordroVarsayilanlari(9, slip));
    const TSatirDegerleri shown = Stored(number);
    TSatirDegerleri typed = shown;
    typed["TUTAR"] = 50;
    // The collection is written but not committed until the other user is waiting for it.
    db::Transaction open(Database());
    std::vector<TTahsilatList> ways{{.SozKodu = number, .Tutar = 100, .TahTipi = ttCek}};
    TahsilatKayitlariYaz("K1", "120001", ways);
    bool refused = false;
    TCoreThread other([&] {
        try {
            CekSenetDegistir(9, shown, typed);
        } catch (const EKorvanWarning&) {
            refused = true;
        }
    });
    // Counts the locks that somebody waits for because of this very connection.
    const char* const waiting =
        "select count(*)::text from pg_locks where not granted and pg_backend_pid()=any(pg_blocking_pids(pid))";
    // Committing earlier could let the other thread start after the collection, and the test would
    // not show the race. If that thread ends without waiting, the loop ends too instead of running
    // forever.
    while (Value(waiting) == "0" && !other.Finished()) {
    }
    open.commit();
    // The thread writes refused, so it is read only after the thread has ended.
    other.Wait();
    CHECK(refused);
    Expect("its amount", "select trim_scale(tutar) from tblmcek where sc_no='" + number + "'", "100");
}

int main()
{
    const db::TestDatabase database;
    {
        const db::TestCase nothingStays(database);
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        for (const auto test : {NumbersOfCheques, WhatAnotherUserDidMeanwhile, AProtestedChequeKeepsItsAmount,
                 TheLastChequeGoesWithItsSlip, LastOperations, LockedAndListedCustomers}) {
            test();
            // Each test expects the numbers to begin at A00000000000001 again, so the rows of the
            // one before must go.
            nothingStays.Undo();
        }
    }
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // These two work with several threads and stand outside the TestCase, so their rows stay. The
    // order matters: EightUsersAtOnce counts the whole table and needs it empty.
    EightUsersAtOnce();
    ACollectionTakesIt();
    return failures;
}
