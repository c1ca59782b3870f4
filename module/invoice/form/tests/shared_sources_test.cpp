// Two programs draw on one order line, or on one turnover budget. The second writes while the first has not committed:
// it waits, and then it is told.
#include "module/invoice/form/tests/source_roads.h"
#include "platform/database/test_database.h"
#include <QProcess>

// Plays two users against each other as two processes on one test database. The program starts
// itself again as the second user, who prepares his form, reports that he is ready and waits for a
// newline. The first user then stores his document in an open transaction and lets the second one
// write, who must block on that transaction and, once it is committed, read a refusal. The index
// into races, passed as the last argument, ties each call of Race to the second user's part in it.
static void Waybill(TTypingUser& user, const char* number, const char* order, const char* quantity)
{
    Begin(user, 3, number);
    Draw(user, "STK-002", "SiparisNo", order, quantity);
}

static void Premium(TTypingUser& user, const char* number)  // ten of the fifteen free pieces
{
    Begin(user, 1, number);
    user.Enter("Kosul_Kodu", "CIRO\n");
    user.Enter("Kod", "STK-003\n");
    user.Enter("Miktar", "100\n");
    user.Enter("Fiyat", "\n");
}

// What the second user does. The last step writes, and must be refused with these words.
struct TRace {
    std::function<void(TTypingUser&)> prepare, write;
    const char* told;
};

static void Confirm(TTypingUser& user)
{
    user.Totals();
    user.Confirm();
}

static void DeleteOrder(TTypingUser& user)
{
    const ProgramScope program(KindProgram(afSSip));
    TSampleDocument order(afSSip);
    // The refusal is what is wanted: Iptal must return false. No form shows its message here, so
    // it is put into told by hand, where SecondUser looks for it.
    CHECK(order.Load("000000000000014") && !order.fat.Iptal(nullptr, true, false, true, fiFromDorbex));
    user.told += order.errors.HataMesajiGetir();
}

// The races build on each other. In the first, 6 of 10 pieces are taken and 7 more are wanted, so
// the refusal must name the 4 that are left; the second race reopens waybill 21, which the first
// one stored.
static const TRace races[] = {
    {[](TTypingUser& user) { Waybill(user, "31", "11", "7"); }, Store, "4"},
    {[](TTypingUser& user) {
         Reopen(user, 3, "21");
         Draw(user, "STK-002", "SiparisNo", "12", "7");
         user.Enter("Kod");
     },
        Confirm, "000000000000012"},
    {[](TTypingUser& user) {
         Reopen(user, 7, "13");
         user.Form()->KalemGetir(0, true);
         user.Enter("Miktar", "5\n");
         user.Enter("Kod");
     },
        Confirm, "STK-002"},
    {[](TTypingUser&) {}, DeleteOrder, "teslim edilmiş"},
    {[](TTypingUser& user) { Premium(user, "32"); }, Store, "Ciro bütçesini"},
};

static void SecondUser(TTypingUser& user, const TRace& race)
{
    race.prepare(user);
    std::puts("ready");
    std::getchar();
    // Only what the write itself brings counts; a message from the preparation could otherwise
    // satisfy the check.
    user.told.clear();
    race.write(user);
    if (!user.told.join(' ').contains(race.told))
        std::fprintf(stderr, "the second user read '%s'\n", qPrintable(user.told.join('|'))), failures++;
}

// The line in the first user's editor is stored while the second one writes.
static void Race(TTypingUser& user, const db::Login& login, int race)
{
    QProcess second;
    second.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    second.start("/proc/self/exe",
        {login.host.c_str(), login.database.c_str(), login.user.c_str(), login.company.c_str(), QString::number(race)});
    // The second user must have prepared his form before anything is stored here, or he would
    // start from the new figures and have nothing to collide with.
    second.waitForReadyRead(-1);
    db::Transaction open(NeededSession().Connection());
    Store(user);
    second.write("\n");
    second.waitForBytesWritten(-1);
    const char* const waiting =
        "select count(*)::text from pg_locks where not granted and pg_backend_pid()=any(pg_blocking_pids(pid))";
    // Ends when some backend waits for a lock that this one holds, or when the second process is
    // gone. The check after it tells the two apart: whoever was not held back has already
    // finished.
    while (Value(waiting) == "0" && !second.waitForFinished(10) && second.state() != QProcess::NotRunning) {
    }
    CHECK(second.state() == QProcess::Running);
    open.commit();
    second.waitForFinished(-1);
    if (second.exitStatus() != QProcess::NormalExit || second.exitCode())
        std::printf("race %d: %s\n", race, second.readAll().constData()), failures++;
    Finish(user);
}

static void FirstUser(TTypingUser& user, const db::Login& login)
{
    Parameter("fat_siparis_takibi='E', ssipmaz='E'");
    for (const char* order : {"11", "12", "13"})
        Order(user, order, "STK-002", {{"10", "80"}});
    Waybill(user, "21", "11", "6");
    Race(user, login, 0);
    Delivered("two typed lines", "11", "6");
    Waybill(user, "22", "12", "6");
    Race(user, login, 1);
    Delivered("a correction comes too late", "12", "6");
    Waybill(user, "23", "13", "6");
    Race(user, login, 2);
    Expect("the order is not lowered below its delivery",
        "select trim_scale(sthar_gcmik)::text from sipatra where fisno like '%013'", "10");

    Order(user, "14", "STK-002", {{"10", "80"}});
    Waybill(user, "25", "14", "6");
    Race(user, login, 3);
    Delivered("an order stays while its goods go out", "14", "6");

    Parameter("c_yedek16='E', mal_fazlasi_iskonto='E'");
    Premium(user, "24");
    Race(user, login, 4);
    Expect("the budget", "select trim_scale(sum(sthar_malfisk))::text from sthar", "10");
}

int main(int argc, char** argv)
{
    // Unbuffered, because "ready" goes into a pipe: it would stay in the buffer while the second
    // process sits in getchar, and the first would wait for it without end.
    std::setbuf(stdout, nullptr);
    const bool isSecond = argc == 6;
    std::optional<db::TestDatabase> database;
    const db::Login login = isSecond
        ? db::Login{.host = argv[1], .database = argv[2], .user = argv[3], .company = argv[4]}
        : database.emplace().login();
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &login);
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        TTypingUser user{*session};
        const TPreparedAnswers answers(user.Answers());
        if (isSecond) {
            SecondUser(user, races[std::atoi(argv[5])]);
            std::_Exit(failures);  // with his form open
        }
        FirstUser(user, login);
        if (failures)
            std::puts(qPrintable(user.told.join('\n')));
        user.Open(1);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
