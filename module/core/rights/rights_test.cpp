/*
 * Checks the rights of a user, their date limits, lent rights, locked records and customers, and
 * what happens when his account changes while he is logged in. Each function prepares rows with
 * Run and then asks the rights functions, which take no session and go by the one in force. main
 * gives each function its own TestCase and a new login as user 2, kept in the shared session
 * variable. Within a function the steps build on each other: later checks count on rows that
 * earlier ones have left or put back.
 */
#include "module/core/format/dates.h"
#include "module/core/rights/administrator.h"
#include "module/core/rights/data_lock.h"
#include "module/core/rights/program_choice.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// At login the user has the full rights in sales and purchases and none in unknown, which is why
// unknown serves for refusals.
static constexpr TProgramNo sales{1, 1}, purchases{1, 2}, dispatch{1, 3}, unknown{1, 999};
static std::unique_ptr<TBasisClass> session;
// Goes through the connection of the current session, so it can be called only after main has
// logged in.
static void Run(const char* sql) { session->Connection().run(sql); }

static void Rights()
{
    // 1 + 2 + 4 + 8 = 15, the sum that CheckDateLock gives for full rights.
    const int all = prView | prRecord | prChange | prDelete;
    CHECK(CheckDateLock(sales) == all && CheckDateLock(unknown) == 0);
    CHECK(CheckDateLockForDate(sales, poDelete) && HasExcelExportRight(sales) && !HasExcelExportRight(unknown)
        && !CanPrintByUserRight(unknown));
    const Verdict refused = CheckDateLockForDate(unknown, poChange);
    CHECK(!refused
        && refused.reason
            == "İşlem: Düzeltme\nBu işlem için yetkiniz yok.\nYetkiyi yönetici verir: \"Dağıtım Bölgeleri\".");

    // The user's own row counts before the group's, which serves where there is none.
    Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit) values (-2, 0, 1, "
        "999, 'E', 'E'), (-2, 0, 1, 2, 'E', 'E')");
    // Purchases now has a user row without recording and a group row with it. The user's row wins,
    // so 15 loses the 2 and gives 13. Unknown has the group's row alone, which gives looking and
    // recording, 1 + 2 = 3.
    Run("update tblkullanprogp set kayit='H' where kullanici_no=2 and program_no=2");
    CHECK(CheckDateLock(unknown) == (prView | prRecord) && CheckDateLock(purchases) == (all & ~prRecord)
        && !CheckDateLockForDate(purchases, poRecord));
    {
        // The scope ends with this block, and the checks after it run with the user's own rights
        // again. Inside it neither the missing recording right nor a date as old as 1999 counts.
        const AdministratorScope administrator;
        CHECK(CheckDateLock(purchases) == all && CheckDateLockForDate(purchases, poRecord, DateOf(1999, 1, 1))
            && HasExcelExportRight(unknown));
    }
    Run("update tblkullanprogp set yedek3='E' where kullanici_no=2 and program_no=1");
    CHECK(GetUserProgramYedek3Flag(sales) && !GetUserProgramYedek4Flag(sales) && !GetUserProgramYedek3Flag(purchases));
    // ParamDoldur has to follow the update, so that the open session takes up the changed
    // parameter. Purchases, whose yedek3 is not filled, then posts by the company's setting
    // without having the right itself; sales has its own 'E' and passes both questions.
    Run("update tblparam set muhcevrimici=1");  // whoever has no way of his own posts as the company does
    session->ParamDoldur();
    CHECK(GetUserProgramYedek3Flag(purchases) && !GetUserProgramYedek4Flag(purchases)
        && !HasOnlinePostingRight(purchases) && HasOnlinePostingRight(sales));
    // An 'H' is a choice of its own, unlike an empty column: it holds against the company's
    // setting.
    Run("update tblkullanprogp set yedek3='H' where kullanici_no=2 and program_no=2");
    CHECK(!GetUserProgramYedek3Flag(purchases));
}

// The outbox has another number elsewhere. Its own right goes first, also one that was taken away.
static void Outbox()
{
    constexpr TProgramNo outbox{1, 965};
    // Rows of both numbers go first, so that the steps start from no right. A row for 115 then
    // opens the outbox for looking, and an 'H' under 965 closes it although the row for 115 still
    // says 'E'.
    Run("delete from tblkullanprogp where program_no in (115, 965)");
    CHECK(CheckDateLock(outbox) == 0 && OfferedPrograms({outbox}).empty());
    Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (2, 0, 1, 115, 'E')");
    CHECK(CheckDateLock(outbox) == prView && OfferedPrograms({outbox}).size() == 1);
    Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (2, 0, 1, 965, 'H')");
    CHECK(CheckDateLock(outbox) == 0 && OfferedPrograms({outbox}).empty());
}

static void Dates()
{
    // Sales gets both ends and is bound to March. Dispatch gets only the first, so the working
    // period set below decides for it: 28 February 2026 passes although it lies before 1 March,
    // while the days just outside 2026 are refused.
    Run("update tblkullanprogp set yedek5='2026-03-01', yedek6='2026-03-31' where kullanici_no=2 and program_no=1");
    // one end alone does not count
    Run("update tblkullanprogp set yedek5='2026-03-01' where kullanici_no=2 and program_no=3");
    const struct {
        TProgramNo program;
        int year, month, day;
        bool allowed;
    } cases[] = {{sales, 2026, 3, 1, true}, {sales, 2026, 3, 31, true}, {sales, 2026, 2, 28, false},
        {sales, 2026, 4, 1, false}, {dispatch, 2026, 2, 28, true}, {dispatch, 2025, 12, 31, false},
        {dispatch, 2027, 1, 1, false}};
    session->SetWorkingPeriod(DateOf(2026, 1, 1), DateOf(2026, 12, 31));
    // The hour added to each date shows that the last day counts as a whole: 31 March at 01:00 is
    // later than the stored limit and still passes.
    for (const auto& c : cases)
        CHECK(CheckDateLockForDate(c.program, poRecord, DateOf(c.year, c.month, c.day).addSecs(3600)).allowed
            == c.allowed);
    CHECK(CheckDateLockForDate(sales, poRecord, DateOf(1900, 1, 1)));  // no date
    CHECK(CheckDateLockForDate(sales, poRecord, DateOf(2026, 4, 1)).reason
        == "İşlem: Kayıt\nTarih: 01.04.2026\nÇalışılabilecek tarihler: 01.03.2026-31.03.2026\nBu tarihte işlem yapma "
           "yetkiniz yok.");

    // Whoever stands in for another user has his rights, and his group's, while he is away, for the days of that time,
    // and only where the company allows lending.
    const QDateTime today = Today();
    // User 3 belongs to the group row -3 by its name, KASA. He has a row of his own for sales, and
    // the group has one for 998, so lending is tried with both sources of rights.
    Run("insert into tblkullanp (kullanici_no, sube_kodu, kullanici_isim, grupkodu) values (-3, 0, 'KASA', null),"
        " (3, 0, 'VELİ', 'KASA')");
    Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, fis_basim) values"
        " (3, -1, 1, 1, 'E', 'E', 'H'), (-3, -1, 1, 998, 'E', 'E', 'E')");
    // Replaces the lending row, so that one alone is in force. Module 0 and program 0 in it cover
    // both sales and onlyLent in the checks below. The days count from the database's current
    // date, and user 3 is the one who lends.
    const auto away = [](int first, int last) {
        Run(QString("delete from tblkulhakdevirprogp; insert into tblkulhakdevirprogp (kullanici_no, sube_kodu,"
                    " modul_no, program_no, yedek5, yedek6, veren) values (2, -1, 0, 0, current_date + %1,"
                    " current_date + %2, 3)")
                .arg(first)
                .arg(last)
                .toUtf8());
    };
    const TProgramNo onlyLent{1, 998};
    // The lending spans today, but has no effect until the company's switch is on and the session
    // has read it again.
    away(-2, 7);
    CHECK(!CheckDateLockForDate(sales, poRecord, today) && !GetTransferredDateLimits(sales));
    Run("update tblparam set kulhakdevir='E'");
    session->ParamDoldur();
    // The two sources stand side by side: today passes by the lent right, 5 March by the user's
    // own.
    CHECK(CheckDateLockForDate(sales, poRecord, today) && CheckDateLockForDate(sales, poRecord, DateOf(2026, 3, 5)));
    // Day 8 lies one past the end of the lending. Deleting is refused too: user 2 may delete in
    // sales only in March, and the lender has no deleting right, so a right from one source is not
    // joined with the dates of the other.
    CHECK(!CheckDateLockForDate(sales, poRecord, today.addDays(8)) && !CheckDateLockForDate(sales, poDelete, today));
    // Without a right of his own in this program, the user has only the lent days, and 5 March is
    // not made up from elsewhere.
    CHECK(CheckDateLockForDate(onlyLent, poRecord, today)
        && !CheckDateLockForDate(onlyLent, poRecord, DateOf(2026, 3, 5)) && OfferedPrograms({onlyLent}).size() == 1);
    CHECK(GetTransferredDateLimits(sales)->last == today.addDays(7));
    CHECK(CanPrintByUserRight(onlyLent) && !HasExcelExportRight(onlyLent));
    // The lent right falls with the lender's branch or account, although the lending row itself
    // stays. Each change is taken back before the next check, so that one cause is tried at a
    // time.
    Run("update tblkullanp set sube_kodu=7 where kullanici_no=3");  // he works in another branch
    CHECK(CheckDateLock(onlyLent) == 0 && OfferedPrograms({onlyLent}).empty() && !CanPrintByUserRight(onlyLent));
    Run("update tblkullanp set sube_kodu=0 where kullanici_no=3");

    Run("update tblkullanp set aktif='H' where kullanici_no=3");  // he has left the company
    CHECK(CheckDateLock(onlyLent) == 0 && OfferedPrograms({onlyLent}).empty() && !CanPrintByUserRight(onlyLent));
    Run("update tblkullanp set aktif='E' where kullanici_no=3");

    // What the other one may not do any more, as to write in a month that was closed, his deputy may not either.
    Run("update tblkullanprogp set yedek5=current_date, yedek6=current_date + 30 where kullanici_no=3");
    // The new limits stand only in the lender's own row, which is for sales. Yesterday is
    // therefore closed there, but stays open in onlyLent, whose right comes from the group and
    // whose lending began two days ago.
    CHECK(CheckDateLockForDate(sales, poRecord, today) && !CheckDateLockForDate(sales, poRecord, today.addDays(-1))
        && CheckDateLockForDate(onlyLent, poRecord, today.addDays(-1)));
    Run("update tblkullanprogp set kayit='H' where kullanici_no=-3 and program_no=998");
    CHECK(!CheckDateLockForDate(onlyLent, poRecord, today) && CheckDateLockForDate(onlyLent, poView, today));
    // One lending starts tomorrow, the other ended yesterday. The date asked for lies inside the
    // lent days each time and is refused all the same: the lending must be in force today as well.
    for (const auto& [first, last] : {std::pair(1, 7), {-7, -1}}) {
        away(first, last);
        CHECK(CheckDateLock(onlyLent) == 0 && !CheckDateLockForDate(onlyLent, poRecord)
            && !CheckDateLockForDate(onlyLent, poRecord, today.addDays(first)) && OfferedPrograms({onlyLent}).empty());
    }
}

static void Locks()
{
    // The joined key has to equal the keydata of the first row, separator included, or the lock
    // would not be found.
    const QString key = JoinKeyValues({"A00000000000001", "120-01-001"});
    // The number in the last column chooses what is locked: 0 stops changing and deleting, 2 stops
    // deleting only. User 2 is named as an exception for lock 3, so he may change 'mine'; the
    // exception to lock 1 is another user's.
    Run("insert into tbllockeddatamas (inckeyno, modul_no, program_no, keydata, kilitlenecek_islem) values"
        " (1, 1, 1, 'A00000000000001#$$#120-01-001', 0), (2, 1, 1, 'deleted', 2), (3, 1, 1, 'mine', 1)");
    Run("insert into tbllockeddatayetkililer (inckeyno, lockeddatamas_id, yetkili_kullanici_no) values (1, 3, 2), (2, "
        "1, 1)");
    CHECK(!MayChange(sales, key, poChange) && !MayChange(sales, key, poDelete) && MayChange(sales, key, poView)
        && MayChange(dispatch, key, poChange));
    CHECK(MayChange(sales, "deleted", poChange) && !MayChange(sales, "deleted", poDelete)
        && MayChange(sales, "mine", poChange) && MayChange(sales, "", poChange));
    CHECK(MayChange(sales, key, poChange).reason.startsWith("Bu kayıt kilitli."));
    // Removing a lock takes its exceptions along: of the two rows, the one for lock 1 goes and the
    // one for lock 3 stays.
    DeleteLockedData(sales, key);
    CHECK(MayChange(sales, key, poChange) && !MayChange(sales, "deleted", poDelete));
    CHECK(session->Connection().run("select 1 from tbllockeddatayetkililer")->rows() == 1);
}

static void Customers()
{
    // The letter decides how far a customer is locked: 'B' for entry only, 'C' everywhere it is
    // asked here, 'D' in the programs listed in tblkilitdetay, which is why D is locked in sales
    // and free in purchases. An empty letter or an unknown customer locks nothing.
    Run("insert into tblcasabit (sube_kodu, cari_kod, c_yedek1) values (0, 'B', 'B'), (0, 'C', 'C'), (0, 'D', 'D'), "
        "(0, 'X', null)");
    Run("insert into tblkilitdetay values ('D', 1, 1)");
    const struct {
        const char* customer;
        TProgramNo program;
        bool locked, lockedForEntry;
    } cases[] = {{"B", sales, false, true}, {"C", sales, true, true}, {"D", sales, true, true},
        {"D", purchases, false, false}, {"X", sales, false, false}, {"nobody", sales, false, false},
        {"000000000000000", sales, true, true}};
    for (const auto& c : cases)
        CHECK(GetCariKilitKey(c.customer, c.program) == c.locked
            && GetCariKilitKey(c.customer, c.program, true) == c.lockedForEntry);
}

// What an administrator changes counts from the next program or save on, in sessions that are open, too.
static void WhoWasSwitchedOff()
{
    CHECK(CheckDateLockForDate(sales, poRecord) && !IsAdministrator());
    for (const char* change : {"aktif='H'", "sube_kodu=7"}) {  // he works in another branch now
        Run((std::string("update tblkullanp set ") + change + " where kullanici_no=2").c_str());
        // The open session learns of the change by this question, so it stands before the checks,
        // and again after the row is put back. No new login is needed in either direction.
        CHECK(!AskAboutUser().isEmpty());
        CHECK(!CheckDateLockForDate(sales, poRecord) && !CheckDateLockForDate(sales, poView) && !CheckDateLock(sales));
        Run("update tblkullanp set aktif='E', sube_kodu=0 where kullanici_no=2");
        CHECK(AskAboutUser().isEmpty() && CheckDateLockForDate(sales, poRecord).allowed);
    }
    Run("update tblkullanp set adminmi='E' where kullanici_no=2");
    // The administrator's mark is read when a session is made, so promoting the user takes a new
    // login. The new session must then be put in force in place of the one that main had set.
    session = LogInAs(2, 0, session->Login());
    const SessionScope administrator(session.get());
    CHECK(IsAdministrator() && CheckDateLockForDate(unknown, poDelete));
    // Three ways to lose the rank: the mark is withdrawn, the account is switched off, or the
    // branch changes. In the last two the mark is still 'E'. AskAboutUser is not called here: the
    // deleting check comes first and has to notice the change by itself.
    for (const char* change : {"adminmi='H'", "adminmi='E', aktif='H'", "aktif='E', sube_kodu=7"}) {
        Run((std::string("update tblkullanp set ") + change + " where kullanici_no=2").c_str());
        CHECK(!CheckDateLockForDate(unknown, poDelete) && !IsAdministrator());
        // A step that the program takes for itself has the rank even while the user has just lost
        // his.
        const AdministratorScope step;  // the program's own
        CHECK(IsAdministrator());
    }
}

int main()
{
    const db::TestDatabase database;
    // A fresh session for each function keeps a working period or reread parameters from reaching
    // the next. It has to be in force before test() runs.
    for (auto* test : {Rights, Outbox, Dates, Locks, Customers, WhoWasSwitchedOff}) {
        const db::TestCase rolledBack(database);
        session = LogIn({"memur", "memur"}, database.login());
        const SessionScope inForce(session.get());
        test();
    }
    return failures;
}
