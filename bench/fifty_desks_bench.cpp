// Fifty users share a server with the settings of its installation: they log in at the same moment, sit idle, and then
// type invoices, read reports and bill waybills together. It tells how many of the hundred connections they take, how
// long they wait and who is refused. "fifty_desks_bench 10" does the same with ten.
#include "bench/sample_invoices.h"
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/reports/screens/invoice_summary_form.h"
#include "module/reports/screens/tests/report_run.h"
#include "platform/database/server.h"
#include "platform/system/paths.h"
#include "suite/shell/login_form.h"
#include "suite/shell/shell.h"
#include <QElapsedTimer>
#include <QProcess>
#include <iostream>

// Plays many users of one server, each in a process of its own. The program starts itself once for
// every user with this word as first argument; such a desk logs in through the login form, looks
// at its main window until a line arrives on its input, then works its rounds and prints a line
// for each deed. The parent gathers those lines in TOffice, samples the server's connections
// meanwhile, and reports on three phases: login, idling and work.
constexpr char kDesk[] = "--desk";
// With fifty desks this makes 200 invoices, 200 reports and 200 bills, less those refused.
constexpr int kRounds = 4;

// ---- One of them, in a program of its own

static void Tell(const char* deed, const std::function<void()>& work)
{
    QElapsedTimer time;
    time.start();
    try {
        work();
        std::printf("%s %lld\n", deed, time.elapsed());
    } catch (const std::exception& error) {
        // The parent takes each line of output as one result, so line breaks within a message are
        // folded into spaces.
        std::printf("refused %s: %s\n", deed, QString::fromUtf8(error.what()).simplified().toUtf8().data());
    }
}

static void Work(TBasisClass& session, int desk)
{
    // The deeds of a round are told one by one, so a refused one does not keep the desk from the
    // next.
    const SessionScope inForce(&session);
    TTypingUser user{session};
    const TPreparedAnswers answers(user.Answers());
    const QString customer = "D" + QString::number(desk);
    for (int round = 0; round < kRounds; round++) {
        const auto number = [&](const char* series) {
            // Four digits for the desk and ten for the round give 15 characters: desk 7 in round 2
            // types T00070000000002. No two desks share a number up to desk 9999.
            return QString("%1%2%3").arg(series).arg(desk, 4, 10, QChar('0')).arg(round, 10, 10, QChar('0'));
        };
        Tell("invoice", [&] {
            user.Open(1);
            user.Header(qPrintable(number("T")), qPrintable(customer));
            user.Line("STK-001", "10", "100");
            user.Line("STK-003", "5", "80");
            user.Totals();
            user.Confirm();
            // Only a header found in the table counts as an invoice; otherwise what the user was
            // told becomes the text of the refusal.
            if (Value("select count(*) from tblfatuirs where ftirsip = '1' and fatirs_no = '" + number("T") + '\'')
                != "1")
                RaiseWarning("not saved: " + user.told.join(' '));
        });
        Tell("report", [&] {
            auto& form = OpenReport<TFatura_irsaliye_icmali>(25);
            RunReport(form).Free();
            form.Close();
            ProcessMessages();
        });
        Tell("bill", [&] {
            SaveWaybill(number("W"), {{"STK-001", 1, 100}}, qPrintable(customer));
            TSampleInvoicing run;
            // The filter runs from the desk's new waybill to the same one, so exactly one is
            // expected to be billed.
            run.filter.Numbers = {number("W"), number("W")};
            run.options.FatNo = number("B");
            if (run.All() != 1)
                RaiseWarning(run.errors.HataMesajiGetir());
        });
    }
}

static int Desk(const db::Login& server, int desk)
{
    const TPreparedAnswers answers({.Form = [](TForm& form) {
        auto& login = dynamic_cast<TLoginForm&>(form);
        // The form accepts no login while its caption speaks of preparing the database.
        // WaitMessage keeps the loop from spinning when no message is there.
        while (login.Durum->Caption().startsWith("Veritabanı hazırlanıyor"))
            if (!ProcessMessages())
                WaitMessage(1);
        login.Kullanici->SetText("DEMO");
        login.Parola->SetText("demo");
        login.Giris->Click();
        if (login.ModalResult == mrNone) {
            std::printf("refused login: %s\n", qUtf8Printable(login.Durum->Caption()));
            login.Cikis->Click();
        }
        return true;
    }});
    auto* shell = new TShell(*InvoiceModule(), [&] {
        db::BringUpToDate(server);
        return server;
    });
    bool in = false;
    Tell("login", [&] { in = shell->Start(); });
    std::atomic<bool> called = false;
    // Reading the line blocks, so it has a thread of its own while this one serves the window. The
    // thread is joined when Desk returns: even a desk that did not get in stays until the line
    // comes or its input is closed.
    std::jthread call([&] {
        std::string line;
        std::getline(std::cin, line);
        called = true;
    });
    while (in && !called)  // he looks at his main window
        if (!ProcessMessages())
            WaitMessage(100);
    if (in)
        Work(*shell->Session(), desk);
    shell->Free();
    return 0;
}

// ---- All of them

struct TOffice {
    std::vector<std::unique_ptr<QProcess>> desks;
    std::unique_ptr<TKorvanBaseDbConnection> watch;
    std::map<QString, std::vector<int>> times;
    // Until sets most, looks and waiting back for each phase; refused adds up over the whole run,
    // and now is the latest sample.
    int refused = 0, most = 0, now = 0, looks = 0, waiting = 0;  // for a lock of somebody else

    void Look()
    {
        // The watcher leaves out its own connection, and the server's background processes are no
        // client backends.
        const auto row = watch->run(
            "select count(*), count(*) filter (where wait_event_type = 'Lock') from"
            " pg_stat_activity where backend_type = 'client backend' and pid <>"
            " pg_backend_pid()");
        now = std::stoi(std::string(*row->text(0, 0)));
        looks++, waiting += std::stoi(std::string(*row->text(0, 1)));
        most = std::max(most, now);
        for (const auto& desk : desks)
            while (desk->canReadLine()) {
                const QString line = QString::fromUtf8(desk->readLine()).trimmed(), deed = line.section(' ', 0, 0);
                // "bill 850" adds 850 to the times of "bill". A line that starts with "refused" is
                // counted and printed; what fits neither is just printed.
                if (const int time = line.section(' ', 1).toInt(); deed != "refused" && time > 0)
                    times[deed].push_back(time);
                else
                    refused += deed == "refused", std::puts(qUtf8Printable(line));
            }
    }
    void Until(const std::function<bool()>& done)
    {
        most = looks = waiting = 0;
        while (!done()) {
            // No event loop runs here, so this wait is what lets QProcess take in output, send
            // what was written and notice that a desk has ended. Fifty silent desks make a pass of
            // about 50 ms.
            for (const auto& desk : desks)
                desk->waitForReadyRead(1);
            Look();
        }
        // Fetches the lines that came with the last change, and makes sure of at least one look,
        // by which main divides.
        Look();
    }
};

static void Show(const char* deed, std::vector<int> times)
{
    // The vector is a copy, so sorting it leaves the office's own order alone. Of 10, 20, 30 and
    // 40 ms the third, 30, is shown as the half.
    std::ranges::sort(times);
    if (!times.empty())
        std::printf("  %-8s %4zu, half of them within %5d ms, the longest %5d ms\n", deed, times.size(),
            times[times.size() / 2], times.back());
}

// Each user has one of his own, and all sell the same goods.
static void MakeCustomers(TKorvanBaseDbConnection& company, size_t count)
{
    company.set("k.sube", "0");
    for (const std::string table : {"tblcasabit", "tblcasabitek"})
        company.run("insert into " + table
                + " select (jsonb_populate_record(c, jsonb_build_object('cari_kod', 'D' || n))).* from " + table
                + " c, generate_series(1, $1::int) n where cari_kod = '120001'",
            {std::to_string(count)});
}

int main(int argc, char** argv)
{
    // Holds for the desks too. Output to a pipe would otherwise stay in the buffer, and the parent
    // would wait for a login line while the desk waits for its call.
    std::setbuf(stdout, nullptr);
    if (argc > 4 && std::string_view(argv[1]) == kDesk)
        return Desk(
            {.host = argv[2], .database = argv[3], .user = "korvan", .company = "demo", .key = ""}, std::atoi(argv[4]));
    const size_t count = argc > 1 ? size_t(std::atoi(argv[1])) : 50;
    const QString folder = GetProgramDir() + "fiftydb";
    db::StartServer(folder, {"-c", "max_connections=100"});
    {
        const db::TestDatabase database(db::Companies::Demo, folder);
        db::Login administrator = database.login();
        // PostgreSQL shows what the sessions of other roles wait for only to a privileged one.
        administrator.user = "postgres";
        MakeCustomers(*db::Connect(database.login()), count);
        TOffice office{.watch = db::Connect(administrator)};
        for (size_t i = 1; i <= count; i++) {
            auto& desk = office.desks.emplace_back(std::make_unique<QProcess>());
            desk->setProcessChannelMode(QProcess::ForwardedErrorChannel);
            desk->start(GetProgramDir() + "fifty_desks_bench",
                {kDesk, QString::fromStdString(database.login().host),
                    QString::fromStdString(database.login().database), QString::number(i)});
        }
        office.Until([&] { return office.times["login"].size() + size_t(office.refused) >= count; });
        std::printf("%zu users log in at once: %d connections\n", count, office.most);
        Show("login", office.times["login"]);
        QElapsedTimer idle;
        idle.start();
        office.Until([&] { return idle.elapsed() > 3000; });
        // The last sample counts here and not the peak, so connections that were closed in these
        // three seconds do no harm.
        const int idling = office.now;
        std::printf("they are idle: %d connections\n", idling);
        for (const auto& desk : office.desks)
            desk->write("\n");
        office.Until([&] {
            return std::ranges::all_of(
                office.desks, [](const auto& desk) { return desk->state() == QProcess::NotRunning; });
        });
        std::printf("they type, report and bill: %d connections, %.1f of them wait for another on the average\n",
            office.most, double(office.waiting) / office.looks);
        for (const char* deed : {"invoice", "report", "bill"})
            Show(deed, office.times[deed]);
        std::printf("%d refused\n", office.refused);
        // An idle user may hold one connection: with fifty users 50 pass and 51 add a failure.
        failures += office.refused + (idling > int(count));
    }
    // Comes after the block, when the watcher's connection and the database object are gone.
    QProcess::execute(SuiteFolder() + "schema/server.sh", {"stop", folder});
    return failures;
}
