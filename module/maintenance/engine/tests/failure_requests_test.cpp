// Failure requests: from the report to the maintenance order, what is refused, who hears of it, and many users at once.
#include "module/core/session/login.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/param_rows.h"
#include "module/entry/exports.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/maintenance/engine/notices.h"
#include "module/maintenance/engine/orders.h"
#include "module/maintenance/engine/requests.h"
#include "module/maintenance/rules/numbers.h"
#include "module/ui/mail/operation_kinds.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "suite/mail/tests/smtp_server.h"
#include "suite/sms/tests/sms_server.h"
#include <QCoreApplication>
#include <QTemporaryDir>
#include <list>

// Takes failure requests through TTalepEngine on a database of its own, from the report to the
// order, and compares what is stored afterwards. Report builds a good request, Saved stores it,
// Decide approves or rejects it, and Is checks the state that StateOf reads back. The tests share
// one database and one session and run in the order given in main: the first expects no requests
// at all, and later ones rely on the cards and defaults that earlier ones leave or restore.
// Mismatches are printed and counted, and the count becomes the exit code.
static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// The saw must come with the test database; MakeCards adds the others. The lift and the worker may
// share 9101, as they are in different tables.
static constexpr int saw = 1, lift = 9101, driver = 9102, worker = 9101;
static const QDateTime morning(QDate(2026, 3, 2), QTime(9, 5));
// The answer that main prepares for questions appends each text here. A test that counts them has
// to clear the list first.
static QStringList told;
static QString heldMeanwhile;  // locks, while the user reads

// Besides good cards this makes some that must be refused: the resource SURUCU of type 'P', which
// is no machine, and the failure code ESKI, which is not active.
static void MakeCards()
{
    Run("insert into tblmrpisci (inckeyno, sicilno, isim) values (9101, 'T-1', 'Kemal Usta')");
    Run("insert into tbluretkaynak (inckeyno, kaynak_kodu, kaynak_ismi, kaynaktipi) values (9101, 'LIFT', 'Lift', 'D'),"
        " (9102, 'SURUCU', 'Sürücü', 'P')");
    Run("insert into tbluakarizasabit (arizakodu, aciklama, aktif) values ('TTR', 'Titriyor', 'E'),"
        " ('ESKI', 'Eski', 'H')");
    Run("update tblistasyon set departman = 'Atölye' where istkodu = (select min(istkodu) from tblistasyon)");
    Run("insert into tblbkmdurum (inckeyno, drmkodu, aciklama, isdefault) values (9101, 'YENI', 'Yeni', 'E')");
    // Exactly one default state is left, so the orders made later must all carry 9101.
    Run("update tblbkmdurum set isdefault = 'H' where inckeyno <> 9101");
    Run("insert into tblbkmtip (inckeyno, tipkodu) values (9101, 'BAK')");
    // Templates get the keys 9101 to 9105 for the kinds 1 to 5. The %1 that appears twice in the
    // second insert ties the operation to the template with the same key.
    for (int kind = 1; kind <= 5; kind++) {  // a template of each kind, with one operation
        Run(Sql("insert into tblbkmsb (inckeyno, bkmkodu, bkmtipi) values (%1, %2, %3)", 9100 + kind,
            "S" + QString::number(kind), kind));
        Run(Sql("insert into tblbkmsbis (inckeyno, reftip, refinckeyno, sirano, bkmtipinckeyno) values (%1, 1, %1,"
                " '1', 9101)",
            9100 + kind));
    }
}

// A request in which every field is good, so that a test can spoil a single one. The angle
// brackets in the description are there for the mail, which must escape them.
static TTalep Report(int templateKey = 0)
{
    TTalep talep;
    // The number is not reserved here. Two threads can get the same one, and saving has to sort
    // that out.
    talep.CODE = YeniArizaTalepNo();
    talep.OWNER = QString::number(NeededSession().User());
    talep.PREQDATE = morning;
    talep.MAKINCKEYNO = saw;
    talep.PERINCKEYNO = worker;
    talep.ARIZAKODU = "TTR";
    talep.DESCRIPTION = "Ses <yapıyor>";
    talep.IYEDEK2 = templateKey;
    return talep;
}

// Each save uses a fresh engine, so no list is carried over. The record that comes back has its
// stored number and key.
static TTalep Saved(int templateKey = 0)
{
    TTalep talep = Report(templateKey);
    TTalepEngine().Kaydet(talep);
    return talep;
}

static void Decide(bool approve, std::initializer_list<QString> codes, const QString& note = "Tamam")
{
    // A new engine reads its list anew, so it sees requests saved by others. Each code must be
    // visible to the current user, because the result of TalepGetir is used without asking for
    // null.
    TTalepEngine engine;
    for (const QString& code : codes)
        engine.TalepGetir(code)->SELECTED = true;
    engine.Onay_Red(approve, note);
}

// For example, "1 1 1 1" is a request that has an order, is approved, and whose one order has one
// operation; "0 2 0 0" is a rejected one without an order. A request without a decision shows 0 in
// second place.
static QString StateOf(const TTalep& talep)  // status, decision, orders, operations of orders
{
    return Value(Sql("select concat_ws(' ', r.status, coalesce(r.onay_durum, 0),"
                     " (select count(*) from tblbkmtalep where reftip = 7 and refinckeyno = r.inckeyno),"
                     " (select count(*) from emirislem_ekr where emir_id in (select inckeyno from tblbkmtalep"
                     " where reftip = 7 and refinckeyno = r.inckeyno))) from failureprequisitionekr r where code = %1",
        talep.CODE));
}

// A mismatch is counted and the test goes on, so that one run shows all of them.
static void Is(const char* what, const TTalep& talep, const char* state)
{
    if (StateOf(talep) != state)
        std::printf("%s: \"%s\" instead of \"%s\"\n", what, qPrintable(StateOf(talep)), state), failures++;
}

// Where the release of a lock was made to fail, the connection still holds it.
static void ReleaseLocks() { Run("select pg_advisory_unlock_all()"); }

// ---- One user

static void WhatIsRefused()
{
    // Each case spoils one field and names a part of the message and the column that must be
    // reported. The driver exists as a resource but is no machine, 77 exists nowhere, and the
    // apostrophe in O'Hara must not break the statement.
    const struct {
        const char *text, *column;
        std::function<void(TTalep&)> fault;
    } cases[] = {{"Talep numarası", "CODE", [](TTalep& t) { t.CODE.clear(); }},
        {"Makine seçilmedi", "MAKINCKEYNO", [](TTalep& t) { t.MAKINCKEYNO = 0; }},
        {"Personel seçilmedi", "PERINCKEYNO", [](TTalep& t) { t.PERINCKEYNO = 0; }},
        {"Makine bulunamadı", "MAKINCKEYNO", [](TTalep& t) { t.MAKINCKEYNO = 77; }},
        {"Makine bulunamadı", "MAKINCKEYNO", [](TTalep& t) { t.MAKTIP = mtKaynak, t.MAKINCKEYNO = driver; }},
        {"Personel bulunamadı", "PERINCKEYNO", [](TTalep& t) { t.PERINCKEYNO = 77; }},
        {"Departman bulunamadı", "DEPARTMAN", [](TTalep& t) { t.DEPARTMAN = "O'Hara"; }},
        {"Arıza kodu bulunamadı", "ARIZAKODU", [](TTalep& t) { t.ARIZAKODU = "ESKI"; }}};
    for (const auto& c : cases) {
        TTalep talep = Report();
        c.fault(talep);
        try {
            TTalepEngine().Kaydet(talep);
            std::printf("%s: not refused\n", c.text), failures++;
        } catch (const ETalepEngineError& error) {
            if (!QString(error.what()).contains(c.text) || QString(error.Column) != c.column)
                std::printf("%s: %s, %s\n", c.text, error.what(), error.Column), failures++;
        }
    }
    // This holds only while no test has saved a request, so WhatIsRefused has to run first.
    Expect("nothing is written", "select count(*) from tblfailureprequisition", "0");
}

static void TheList()
{
    TTalepEngine engine;
    TTalep first = Report(), second = Report();
    // Both ask for the number ending in 5. The first keeps it, and the second must come back with
    // 6.
    first.CODE = second.CODE = "000000000000005";
    first.MAKTIP = mtKaynak;
    first.MAKINCKEYNO = lift;
    first.DEPARTMAN = "Atölye";
    engine.Kaydet(first);
    // Asking for the list here has it read before the second save, so the next check shows that a
    // save also updates a list already in memory.
    CHECK(engine.TalepList().size() == 1);
    engine.Kaydet(second);  // its number is taken
    // The newest request has index 0. With two in the list, index 2 must give null.
    CHECK(second.CODE == "000000000000006" && engine.TalepGetir(0)->CODE == second.CODE && !engine.TalepGetir(2));
    CHECK(first.CLC_DEMIR_KODU == "LIFT" && first.CLC_OWNERNAME == "DEMO" && second.CLC_ARIZA_ACIKLAMA == "Titriyor");

    // The order writes the status; an older copy of the request does not take it back.
    Run("update tblfailureprequisition set status = '2'");
    // The copy in memory still has the status from before the update. Saving it must keep the
    // stored "2" and yet write the new description.
    second.DESCRIPTION = "Duruyor";
    engine.Kaydet(second);
    CHECK(second.STATUS == "2" && engine.TalepGetir("000000000000006")->DESCRIPTION == "Duruyor");
    CHECK(engine.TalepList().size() == 2);

    const auto clerk = LogIn({"memur", "memur"}, NeededSession().Login());
    {
        const SessionScope inForce(clerk.get());
        // KontrolYetkisi is fixed when the engine is made, so the clerk's engine has to be created
        // inside his session.
        TTalepEngine his;
        CHECK(!his.KontrolYetkisi && his.TalepList().empty());
        CHECK_RAISES(ETalepEngineError, his.Kaydet(second));  // another user's
        TTalep own = Report();
        his.Kaydet(own);
        CHECK(his.TalepList().size() == 1);
        his.TalepGetir(0)->SELECTED = true;
        // A missing right raises for the whole call, unlike a single request that fails, which is
        // only told to the user.
        CHECK_RAISES(ETalepEngineError, his.Onay_Red(true, ""));
        Is("a clerk does not approve", own, "0 0 0 0");
    }
    // The next tests start without requests. The engine above still has its old list and must not
    // be used after this.
    Run("delete from tblfailureprequisition");
}

static void Decisions()
{
    for (int kind = 1; kind <= 5; kind++) {
        const TTalep talep = Saved(9100 + kind);
        Decide(true, {talep.CODE});
        Is("approved", talep, "1 1 1 1");
        // Odd kinds of template, 1, 3 and 5, stop the machine and give 'E'; 2 and 4 give 'H'. The
        // rest are the default state, the failure code and the worker, which the order takes over.
        Expect("does the machine stand still?",
            Sql("select duruslu||' '||drminckeyno||' '||arizakodu||' '||perinckeyno from tblbkmtalep"
                " where refinckeyno = %1",
                talep.INCKEYNO),
            kind % 2 ? "E 9101 TTR 9101" : "H 9101 TTR 9101");
        // Approving twice must not make a second order.
        Decide(true, {talep.CODE});
        Is("approved once more", talep, "1 1 1 1");
        CHECK_RAISES(ETalepEngineError, Decide(false, {talep.CODE}));
        Is("an order with operations stays", talep, "1 1 1 1");
        if (kind == 1) {
            TBakimEmriKayitEngine orders;
            orders.PrepareBakimEmriList({Sql("BE.REFTIP = 7 AND BE.REFINCKEYNO = %1", talep.INCKEYNO)});
            TBakimEmri order = orders.BakimEmriList.at(0);
            CHECK(order.FTalepNo == talep.CODE);
            // The order can be closed because the template gave it an operation; the end is one
            // hour after the beginning, as closing demands both dates in that order.
            order.FBakimEmriDurumu = bedrmKapandi;
            order.FBakimBasTar = morning;
            order.FBakimBitTar = morning.addSecs(3600);
            CHECK(orders.BakimEmriKaydet(order));
            Is("the work is done", talep, "2 1 1 1");
            CHECK(orders.BakimEmriSil(order));
            // Deleting the order sets the status back to 0 but leaves the decision at 1. The
            // request can be approved again all the same, and then gets a new order.
            Is("its order is gone", talep, "0 1 0 0");
            Decide(true, {talep.CODE});
            Is("another order", talep, "1 1 1 1");
        }
    }
    // Without a template the order has no operations, which is what allows the rejection below to
    // take it back.
    const TTalep plain = Saved(), other = Saved();
    Decide(true, {plain.CODE, other.CODE});
    Is("without a template", plain, "1 1 1 0");
    Decide(false, {plain.CODE}, "Gerek yok");
    Is("rejected", plain, "0 2 0 0");
    Is("the other one", other, "1 1 1 0");
    TTalepEngine engine;
    CHECK(engine.TalepGetir(plain.CODE)->KONTROL_ACIKLAMA == "Gerek yok");
    // The request has no order any more, but it has been decided on, and that alone keeps it from
    // being deleted.
    CHECK_RAISES(ETalepDeleteError, engine.Sil(plain.CODE));
    Decide(true, {plain.CODE});
    Is("approved after all", plain, "1 1 1 0");
    {  // whoever decides takes the order back, too, without a right to delete any
        // User 2 gets the rights to query, record and change, but not to delete. The row is
        // removed at the end of the block, so that later tests find the clerk without it.
        Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme)"
            " values (2, -1, 43, 24, 'E', 'E', 'E', 'H')");
        const auto clerk = LogIn({"memur", "memur"}, NeededSession().Login());
        const SessionScope inForce(clerk.get());
        Decide(false, {plain.CODE});
        Is("rejected by a clerk", plain, "0 2 0 0");
        Run("delete from tblkullanprogp where modul_no = 43");
    }
    Decide(true, {plain.CODE});

    const TTalep wrong = Saved();
    // Deleting works on the engine's list, which was read before this request was saved, so it has
    // to be read again.
    engine.ListeyiDoldur({});
    engine.Sil(wrong.CODE);
    CHECK(!engine.TalepGetir(wrong.CODE));
    Expect("deleted", Sql("select count(*) from tblfailureprequisition where code = %1", wrong.CODE), "0");
}

// One request that fails stops no other.
static void WithoutUsualState()
{
    const TTalep first = Saved(), second = Saved();
    Run("update tblbkmdurum set isdefault = 'H'");
    told.clear();
    Decide(true, {first.CODE, second.CODE});
    // Two requests give two messages: the failure of the first did not keep the second from being
    // tried.
    CHECK(told.size() == 2 && told[0].contains("Varsayılan bakım durumu"));
    Is("no order, no decision", first, "0 0 0 0");
    // The default state comes back, since the tests that follow approve requests, too.
    Run("update tblbkmdurum set isdefault = 'E' where inckeyno = 9101");
}

// ---- Who hears of it

static void Notices()
{
    // Local servers take the place of the SMS service and the mail server, so the test can count
    // and read what was sent.
    const TLoopbackHttp sms(SmsServiceAnswer);
    UseSmsService(sms);
    TTestSmtpServer server;
    Run("update tblkullanp set email = 'usta@demo.example', ceptel = '05000000001', ssouserid = 7 where kullanici_no = "
        "1");
    // User 1 is entered for mail, SMS and notification in each of the four kinds of event.
    for (const TIcIslemTipi kind : {icitBkmTalepKayit, icitBkmTalepOnayRed, icitBkmTalepSilindi, icitBkmEmirAcildi})
        Run(Sql("insert into tblkulemail (sube_kodu, islemtipi, emailkulid, smskulid, notif_sso_userid)"
                " values (0, %1, '1', '1', '7')",
            CodeOf(kind)));
    // The rows were written past the engine; what was read of them before has to be forgotten.
    ForgetParamQueries();

    const TTalep talep = Saved();
    auto mails = server.Take();
    // Unless exactly one mail came, the page is empty and each of the words below is reported as
    // missing.
    const QString page = mails.size() == 1 ? QString(mails[0].Parts().value(0)) : QString();
    for (const char* words : {"Yeni arıza talebi", "TESTERE", "Titriyor", "Ses &lt;yapıyor&gt;", "02.03.2026  09:05"})
        if (!page.contains(words))
            std::printf("the mail does not say %s\n", words), failures++;
    // The text is in the second of the three calls, between login and logout, hence index 1.
    CHECK(SmsCalls(sms) == "Login sendSMS Logout" && QString(sms.Requests().at(1).Body).contains(talep.CODE));
    Expect("notification",
        "select count(*)||' '||bool_and(message like '%Titriyor%') from tblnotifications where title like 'Yeni "
        "arıza%'",
        "1 true");

    // The reporter hears of the order, too, also where others are told on their telephones.
    Run(Sql("update tblkulemail set mobil_sso_userid = '8' where islemtipi = %1", CodeOf(icitBkmEmirAcildi)));
    ForgetParamQueries();
    WriteSetting("INTERNAL_MOBILE", "MOBILE_ERP_SYSTEM", "E");
    Decide(true, {talep.CODE});
    RemoveSetting("INTERNAL_MOBILE", "MOBILE_ERP_SYSTEM");
    mails = server.Take();
    CHECK(mails.size() == 2 && mails[0].To.size() == 2 && mails[1].To.size() == 1);

    // A server that fails is told, and undoes nothing.
    server.Mood = TTestSmtpServer::CutsOff;
    told.clear();
    const TTalep failing = Saved();
    // The user has been told of the failure, and the state is not empty, which shows that the
    // request was stored nevertheless.
    CHECK(!told.isEmpty() && !StateOf(failing).isEmpty());
    // The prepared answer counts the advisory locks of its own connection while the message is
    // open. A lock still held there would keep other users waiting until somebody presses OK.
    CHECK(heldMeanwhile == "0");  // others go on reporting
    server.Mood = TTestSmtpServer::Working;
    server.Take();

    // The switch stops mail and SMS alone.
    WriteSetting("MAKBKM", "EPOSTA_GONDERILMESIN", "E");
    // The requests counted so far are the yardstick, as the server keeps those of the earlier
    // steps.
    const size_t calls = sms.Requests().size();
    const QString before = Value("select count(*) from tblnotifications");
    Saved();
    CHECK(server.Take().empty() && sms.Requests().size() == calls);
    CHECK(Value("select count(*) from tblnotifications") != before);
    RemoveSetting("MAKBKM", "EPOSTA_GONDERILMESIN");
    Run("delete from tblkulemail");
    ForgetParamQueries();
}

// ---- Without a screen

static void FromATerminal()
{
    const auto report = [](const TYeniTalep& request) {
        return InvoiceModule()->YeniTalepAc(NeededSession(), request);
    };
    // Success is "AA-" followed by the number, which mid(3) cuts out below; a refusal is the
    // message itself.
    const QString answer = report({.owner = 1, .machine = saw, .worker = worker, .category = 1, .date = morning});
    CHECK(answer.startsWith("AA-"));
    // "101 1" reads as owner 1, status 0, category 1, then machine 1.
    Expect("request",
        Sql("select owner||status||kategori||' '||makinckeyno from tblfailureprequisition where code = %1",
            answer.mid(3)),
        "101 1");
    const QString count = Value("select count(*) from tblfailureprequisition");
    CHECK(report({.owner = 1, .machine = saw, .date = morning}).startsWith("Personel seçilmedi"));
    CHECK(report({.owner = 1, .machine = driver, .machineType = 1, .worker = worker}).startsWith("Makine bulunamadı"));
    // Round n makes the nth call to the server fail. The loop ends with the first round that needs
    // fewer calls than that, so each step of the way has failed once, and none may leave a request
    // behind.
    for (int call = 1;; call++) {  // whatever breaks, it answers
        const db::ServerCalls fails(call);
        if (report({.owner = 1, .machine = saw, .worker = worker}).startsWith("AA-"))
            break;
        CHECK(Value("select count(*) from tblfailureprequisition") == count);
    }
    ReleaseLocks();
}

// ---- Whatever breaks, and whoever comes at the same time

static void AllOrNothing()
{
    const TTalep talep = Saved(9101);
    // Each round breaks the approval one call later and then looks whether the request is still
    // untouched. The limit of 300 keeps an approval that never succeeds from looping for ever.
    for (int call = 1; call < 300 && StateOf(talep) != "1 1 1 1"; call++) {
        Is("half an approval", talep, "0 0 0 0");
        TTalepEngine engine;
        // The list is read before the fault is set, so the calls that are counted belong to
        // Onay_Red alone.
        engine.TalepGetir(talep.CODE)->SELECTED = true;
        const db::ServerCalls fails(call);
        engine.Onay_Red(true, "");
    }
    Is("a whole approval", talep, "1 1 1 1");
    ReleaseLocks();
}

static void AtOnce(int users, const std::function<void()>& deed)
{
    // A list builds each thread in place and never moves it, so the threads need not be movable.
    std::list<TCoreThread> threads;
    for (int i = 0; i < users; i++)
        threads.emplace_back(deed);
    // All are waited for before returning, so a deed may refer to the caller's local variables.
    for (TCoreThread& thread : threads)
        thread.Wait();
}

static void ManyUsers()
{
    Run("delete from tblfailureprequisition");
    // The eight may work out the same number at the same time, as Report reserves none. Eight
    // different codes show that saving gave each its own.
    AtOnce(8, [] { Saved(); });
    Expect("eight codes", "select count(distinct code) from tblfailureprequisition", "8");
    const TTalep talep = Saved();
    // Each of the four may have read the request while it was still undecided, yet only one order
    // may come of it. There is no template, so it has no operations.
    AtOnce(4, [&] { Decide(true, {talep.CODE}); });
    Is("one order", talep, "1 1 1 0");
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    // The session is declared after the database and so ends before it. The settings directory has
    // to be in the environment before the login.
    const db::TestDatabase database;
    const QTemporaryDir settings;
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(MakBkmModulu, ArizaTalepProgrami);
    // Stands in for the message window: it notes the text and the locks held at that moment, and
    // answers OK at once, so that no test waits for a user.
    const TPreparedAnswers answers({.Question = [](const QString& text, int) {
        told += text;
        heldMeanwhile = Value("select count(*) from pg_locks where locktype = 'advisory' and pid = pg_backend_pid()");
        return int(mrOk);
    }});
    MakeCards();
    for (const auto test :
        {WhatIsRefused, TheList, Decisions, WithoutUsualState, Notices, FromATerminal, AllOrNothing, ManyUsers})
        test();
    return failures;
}
