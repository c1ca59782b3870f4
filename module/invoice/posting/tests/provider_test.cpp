// Ledger rows of the demo company: written, taken back, written again; what the ledger holds already is reversed.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/invoice/posting/ledger/ledger_period.h"
#include "module/invoice/posting/ledger/online_provider.h"
#include "module/invoice/posting/ledger/staged_provider.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

// Posts ledger lines through the provider that the settings choose and compares the rows of
// tblmuhagec with the expected text. Lines given no other key share this one, so that a later Post
// can name it and take the earlier posting back before it writes its own. Rows of type 1 are newly
// written, and type 3 marks those taken back. Further tests cover months that are handed in, the
// choice of provider and the form of account codes. They share one session, so parameters loaded
// by one test stay loaded for the next.
static const QString key = "011000000000000001120001";

static Enteg_rec Line(const char* account, double amount, const char* integrationKey = nullptr)
{
    Enteg_rec line;
    line.MGecDK = "CB";
    line.Kod = account;
    line.Tutar = amount;
    line.Tarih = line.EvrakTarihi = DateOf(2026, 3, 5);
    line.EntegrefKey = integrationKey ? QString(integrationKey) : key;
    line.KayitTipi = 1;
    line.Aciklama = "Müşteri'nin faturası";
    return line;
}

// The earlier posting is taken back first, then the new lines are collected and written. With an
// empty key it is a first posting; with a key and no lines it only takes back.
static void Post(std::initializer_list<Enteg_rec> lines, const QString& replaced = {})
{
    const auto provider = createARProvider();
    if (!replaced.isEmpty())
        provider->ProcessOldRecord(replaced);
    for (const Enteg_rec& line : lines)
        provider->AddToAccList(line);
    provider->ProcessNewRecord("0");
}

static void Rows(
    const char* expected, const char* columns = "kayittipi||' '||mgecdk||' '||coalesce(heskod,aciklama)||' '||tutar")
{
    TXQuery q;
    // An aggregate over distinct values may be ordered only by its own arguments in PostgreSQL, so
    // the order by sira is left off there.
    const bool each = !QString(columns).startsWith("distinct ");
    q.RecSQL(QString("select string_agg(%1, ', '%2) from tblmuhagec").arg(columns, each ? " order by sira" : ""));
    if (const QString rows = q.Fields(0).AsString(); rows != expected)
        std::printf("rows     %s\nexpected %s\n", qPrintable(rows), expected), failures++;
}

static void WrittenAndTakenBack()
{
    // Four lines make three rows: the one with amount 0 is not written, and 20.004 is stored as
    // 20.
    Post({Line("600-01-001", 100), Line("391-01-020", 20.004), Line("600-01-001", 0), Line("120-01-001", -120)});
    Rows("1 CB 600-01-001 100, 1 CB 391-01-020 20, 1 CB 120-01-001 -120");
    Rows("Müşteri'nin faturası 2026-03-05 demo", "distinct aciklama||' '||tarih::date||' '||lower(kayityapankul)");

    // The key of another customer begins alike: its posting stays.
    Post({Line("600-01-001", 5, "0110000000000000011200019"), Line("120-01-001", -5, "0110000000000000011200019")});
    Post({Line("600-01-001", 200), Line("120-01-001", -200)}, key);
    Rows("3 CB 600-01-001 100, 3 CB 391-01-020 20, 3 CB 120-01-001 -120, 1 CB 600-01-001 5, 1 CB 120-01-001 -5, 1 CB "
         "600-01-001 200, 1 CB 120-01-001 -200");
    const auto provider = createARProvider();
    provider->ProcessOldRecord("nothing");
    CHECK(!provider->GetOldRecFound());

    // Beginnings of keys: "_" is no wildcard.
    const auto beginning = createARProvider({.ExactSearchForEnRefKey = false});
    // As a pattern this would match the common key, where a 0 stands at the place of the "_" and a
    // 1 follows.
    beginning->ProcessOldRecord("0110000000000000_1");
    CHECK(!beginning->GetOldRecFound());
    // Both customers' keys begin with these 23 characters, so both postings are taken back and no
    // row of another type remains.
    beginning->ProcessOldRecord("01100000000000000112000");
    CHECK(beginning->GetOldRecFound());
    Rows("3", "distinct kayittipi::text");
}

// Rows of a record that the ledger has already are replaced like any other.
static void KnownToTheLedger()
{
    Enteg_rec line = Line("600-01-001", 100);
    line.KayitTipi = 4;
    Post({line});
    Post({Line("600-01-001", 200)}, key);
    Rows("3 CB 600-01-001 100, 1 CB 600-01-001 200");
}

static void Log()
{
    const auto provider = createARProvider();
    provider->AddToAccList(Line("600-01-001", 100));
    // The line added before is not written: the text alone becomes a row, of type 5.
    provider->ProcessLogRecord("0", "T:1 N:5 CK:120001 FT.HATA");
    Rows("5 DD T:1 N:5 CK:120001 FT.HATA", "kayittipi||' '||mgecdk||' '||aciklama");

    // The database learns who wrote the rows, where the company logs them.
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    for (const char* logs : {"0", "1"}) {
        database.run("update tbllogparam set logtutulsun=$1", {logs});
        CurrentSession()->ParamDoldur();
        Post({Line("600-01-001", 1)});
        // With its second argument true, current_setting gives null for an unknown name instead of
        // an error. The query then has no row, as is expected while logging is off.
        CHECK(database.run("select 1 where current_setting('k.qinfo', true) like '%<KorQInfo>%'")->rows()
            == (*logs == '1'));
    }
}

static void ClosedMonth()
{
    Post({Line("600-01-001", 100), Line("120-01-001", -100)});
    TXQuery q;
    q.Execute("insert into tblbformmas (sira, edefterbelgekontrol) values (1, 'E')");
    // April is handed in, and that closes March too, the month of the lines.
    q.Execute("insert into korvan.tbledefter (sirket, isletme_kodu, sube_kodu, yil_kodu, ay_kodu) values ("
        + QString("'%1'").arg(CurrentSession()->State().DatabaseName) + ", 1, 0, 2026, 4)");
    ForgetParamQueries();
    // Both a new posting and the replacement of an earlier one must be refused, with the month in
    // the message.
    for (const QString& replaced : {QString(), key})
        try {
            Post({Line("600-01-001", 1)}, replaced);
            // Reached only if nothing was thrown: a text negated is false, so the check fails.
            CHECK(!"refused");
        } catch (const EKorvanWarning& refusal) {
            CHECK(QString(refusal.what()).contains("03.2026"));
        }
    // The refused replacement did not take the earlier rows back either.
    Rows("1 CB 600-01-001 100, 1 CB 120-01-001 -100");
    // With February handed in instead, March is open again, and taking back without new lines
    // succeeds.
    q.Execute("update korvan.tbledefter set yil_kodu=2026, ay_kodu=2");
    Post({}, key);
    Rows("3", "distinct kayittipi::text");
    q.Execute("delete from tblbformmas");
    ForgetParamQueries();
}

// The ledger holds the earlier posting: lines of its own take it back there.
static void Reversed()
{
    TXQuery q;
    q.Execute("update tblparam set muhenteg=1, muhterskayit=1");
    CurrentSession()->ParamDoldur();
    Post({Line("600-01-001", 100), Line("120-01-001", -100)});
    // Plays the ledger taking over the waiting rows, with their key, order and guid. The sign
    // becomes a side: 100 gives ba '2' and -100 gives ba '1', both with amount 100.
    q.Execute("insert into tblmuhfis (yil_kodu, ay_kodu, fisno, sira, sube_kodu, hes_kod, tarih, ba, tutar, "
              "entegrefkey, islemsirano, guid, kayitsekli, mgecdk)"
              " select 2026, 3, '000000000000001', sira, 0, heskod, tarih, case when tutar>0 then '2' else '1' end, "
              "abs(tutar), entegrefkey, islemsirano, guid, 'D', mgecdk from tblmuhagec");
    Post({Line("600-01-001", 80), Line("120-01-001", -80)}, key);
    // The guid has 36 characters, and all six rows share it, the reversal and the new posting
    // included.
    Rows("1 1", "distinct length(guid)/36||' '||(select count(distinct guid) from tblmuhagec)");
    // The first posting is marked 3; rows 'T' repeat its amounts with the sign turned, and rows
    // 'D' bring the new 80. Reversal and new posting have the operation number 2.
    Rows("3D1 100, 3D1 -100, 2T2 -100, 2T2 100, 2D2 80, 2D2 -80", "kayittipi||kayitsekli||islemsirano||' '||tutar");
}

// The company chooses, and a user's own way in a program goes before what it does for all.
static void Choice()
{
    TXQuery q;
    const ProgramScope program(1, 1);
    q.Execute("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no) values (1, 0, 1, 1)");
    const struct {
        // yedek3 is the user's own choice: 'E' gives vouchers though the company stages its rows,
        // 'H' the opposite, and null leaves it to the company. Without integration, 'E' changes
        // nothing.
        int integration, atOnce;
        const char *own, *expected;
    } cases[] = {{0, 1, "'E'", "rows"}, {1, 0, "null", "rows for a ledger"}, {1, 0, "'E'", "vouchers"},
        {1, 1, "null", "vouchers"}, {1, 1, "'H'", "rows for a ledger"}};
    for (const auto& c : cases) {
        q.Execute(QString("update tblparam set muhenteg=%1, muhcevrimici=%2").arg(c.integration).arg(c.atOnce));
        q.Execute(QString("update tblkullanprogp set yedek3=%1 where kullanici_no=1").arg(c.own));
        CurrentSession()->ParamDoldur();
        const auto provider = createARProvider();
        const char* chosen = dynamic_cast<TOnlineARProvider*>(provider.get()) ? "vouchers"
            : dynamic_cast<TOfflineARProvider*>(provider.get())
            ? "rows for a ledger"
            : "rows";
        CHECK(QString(chosen) == c.expected || !std::printf("%d %d %s: %s\n", c.integration, c.atOnce, c.own, chosen));
    }
}

static void HandedInMonths()
{
    TXQuery q;
    q.Execute("insert into tblbformmas (sira, edefterbelgekontrol) values (1, 'E')");
    ForgetParamQueries();
    const QString company = CurrentSession()->State().DatabaseName;
    // company, unit, branch, year, month, with all branches
    const struct {
        const char* closed;
        bool open;
    } cases[] = {{"'%1',1,0,2026,3,null", false}, {"'%1',1,0,2026,2,null", true}, {"'%1',1,0,2026,4,1", false},
        {"'%1',1,0,2027,2,1", true}, {"'%1',1,0,2027,3,1", false}, {"'%1',1,0,2025,12,1", true},
        {"'%1',1,0,2026,3,0", false}, {"'%1',1,5,2026,3,0", true}, {"'%1',1,5,2026,3,1", false},
        {"'%1',2,0,2026,3,1", true}, {"'OTHER',1,0,2026,3,1", true}};
    for (const auto& c : cases) {
        RunAsProgram(
            "insert into korvan.tbledefter (sirket, isletme_kodu, sube_kodu, yil_kodu, ay_kodu, subelerdahil) values ("
            + QString(c.closed).replace("%1", company) + ')');
        // printf returns the number of characters written, so a wrong case is printed and the
        // check still fails.
        CHECK(IsLedgerPeriodOpen(DateOf(2026, 3, 5)) == c.open || !std::printf("%s\n", c.closed));
        RunAsProgram("delete from korvan.tbledefter");
    }
    q.Execute("delete from tblbformmas");
    ForgetParamQueries();
}

static void Accounts()
{
    // Digits are grouped as 3, 2 and 3, so lengths of 3, 5 and 8 are accepted and 2, 4 and 9 are
    // not. A code that has its dashes stays as it is, provided that its groups fit.
    const std::pair<QString, QString> forms[] = {{"12001001", "120-01-001"}, {"12001", "120-01"}, {"120", "120"},
        {"1200", ""}, {"12", ""}, {"120010011", ""}, {"", ""}, {"120-01-001", "120-01-001"}, {"12-01", ""},
        {"120-01-001-1", ""}};
    for (const auto& [typed, expected] : forms) {
        QString code = typed;
        CHECK((FormatAccountCode(code) ? code : QString()) == expected
            || !std::printf("%s: %s\n", qPrintable(typed), qPrintable(code)));
    }
    QString code = "60001001", name;
    // The code is rewritten with dashes and the name filled in. For an unknown account the name,
    // still filled from this call, must be emptied.
    CHECK(CheckAccountCode(code, name, nullptr, true) && code == "600-01-001" && !name.isEmpty());
    code = "600-01-999";
    CHECK(!CheckAccountCode(code, name, nullptr, false) && name.isEmpty());
    // A missing account is listed once however often it is asked for, and an empty code counts as
    // missing.
    CHECK(MissingAccounts({"600-01-001", "600-01-999", "600-01-999", ""}) == QStringList({"600-01-999", ""}));
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Reversed and Choice come last, since they leave changed parameters loaded in the shared
    // session.
    for (const auto& test :
        {WrittenAndTakenBack, KnownToTheLedger, Log, ClosedMonth, HandedInMonths, Accounts, Reversed, Choice}) {
        const db::TestCase undone(database);
        test();
    }
    return failures;
}
