// Slips of cheques, completed one by one and by eight users at once, beside the same rows as plain statements; and with
// 200,000 cheques on record, a slip that is opened and the first page of the picker, beside their plain queries.
// An argument makes that a hundredth of so many percent, for a quick look.
#include "bench/bench_database.h"
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/banking/engine/cheques/completion.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/session/worker_thread.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/controls/table_search.h"
#include <atomic>

// Enters slips of cheques straight into the table and measures what is then done with them.
// Completing a slip is compared with TPlainCompletion, which replays the rows of a slip completed
// earlier under another number, first one by one and then on eight threads. After that many more
// cheques are entered, and the picker's first page and the opening of a slip are timed against
// their queries. lastSlip and lastPaper carry the numbering from one part to the next.
static std::atomic<int> lastSlip = 0;
static int lastPaper = 0;

// B and 14 digits, the same form that Enter builds in SQL with Lpad; the two must stay alike or
// slips aren't found.
static QString SlipNo(int slip) { return QString("B%1").arg(slip, 14, 10, QChar('0')); }

// Slips that wait for their completion, numbered from the one that is answered.
static int Enter(int slips, int papersEach)
{
    const int first = lastSlip + 1;
    // Consecutive cheques fill a slip, and the customer changes from slip to slip. With Enter(2,
    // 10) on an empty count, i = 13 becomes cheque 14 on slip 2, for 120002, over 100 + 13 % 7 =
    // 106. The array is read from 1, hence the 1 in its index.
    Database().run(Sql(
        "Insert Into TBLMCEK (SUBE_KODU, SC_NO, SC_ALB_NO, SC_GIRTRH, SC_VERENK, VADETRH, SC_YERI, SC_SONDUR, TUTAR,"
        " CEKSERI, GIRILDIGIYER) Select 0, 'B'||Lpad((%1 + i)::text, 14, '0'), 'B'||Lpad((%2 + i / %3)::text, 14, '0'),"
        " Current_Date, (Array['120001', '120002'])[1 + (i / %3) % 2], Current_Date + 10 + i % 90, 'P', 'B', 100 + i % "
        "7, i::text, 2"
        " From Generate_Series(0, %4) i",
        lastPaper + 1, first, papersEach, slips * papersEach - 1)
                       .toStdString());
    lastPaper += slips * papersEach;
    lastSlip += slips;
    return first;
}

static void Complete(const QString& slip)
{
    TBordroParametreleri params = BordroVarsayilanlari(9, slip);
    params.carid = params.muhd = 'E';
    BordroTamamlamaIsle(params);
}

struct TPlainCompletion {  // header, movements, ledger lines and marks, in one transaction
    const QString sample;
    const QString statements[4];

    // The sample must already be completed, since its rows are read here and kept as insert
    // statements. sample is declared before statements because members are initialized in that
    // order and the statements use it.
    explicit TPlainCompletion(const QString& completed)
        : sample(completed),
          statements{RowsAsStatement("tblbordromas", Sql("BORDRONO = %1", sample)),
              RowsAsStatement("tblcahar", Sql("ENT_REF_KEY Like %1", "09A" + sample + '%')),
              RowsAsStatement("tblmuhagec", Sql("ENTEGREFKEY Like %1", "09A" + sample + '%')),
              Sql("Update TBLMCEK Set YEDEK6 = 'E', GIRIS_BORDRO = 'E', YEDEK10 = Current_Date"
                  " Where SUBE_KODU = 0 And SC_ALB_NO = %1",
                  sample)}
    {}
    void Write(const QString& slip) const
    {
        db::Transaction whole(Database());
        // Replacing the sample's number also changes the keys that contain it, so the copied rows
        // belong to the new slip. It is done on a copy, which leaves the statements ready for the
        // next slip.
        for (const QString& statement : statements)
            Database().run(QString(statement).replace(sample, slip).toStdString());
        whole.commit();
    }
};

static size_t RoundTrips(int papers)
{
    const QString slip = SlipNo(Enter(1, papers));
    const db::ServerCalls calls;
    Complete(slip);
    return calls.texts.size();
}

static int CompleteLargeSlips()
{
    constexpr int rounds = 5;
    // One slip for each pass of Compare, which makes 2 x 5 + 2 = 12 with the untimed first pair.
    int next = Enter(2 * rounds + 2, 500);
    const size_t few = RoundTrips(5), many = RoundTrips(500);
    std::printf("round trips: %zu for 5 cheques, %zu for 500\n", few, many);
    // lastSlip is now the slip of 500 cheques that RoundTrips has just completed, so it has rows
    // to copy.
    const TPlainCompletion plain(SlipNo(lastSlip));
    // More round trips for 500 cheques than for 5 count as a miss of their own.
    return (many > few)
        + Compare(
            "a slip of 500 cheques", 2, rounds, [&] { plain.Write(SlipNo(next++)); },
            [&] { Complete(SlipNo(next++)); });
}

static int CompleteOnEightConnections()
{
    constexpr int rounds = 3, slips = 200;
    std::atomic<int> next = Enter((2 * rounds + 2) * slips, 10);
    const auto together = [&](const std::function<void(const QString&)>& complete) {
        std::atomic<int> left = slips;
        std::vector<std::unique_ptr<TCoreThread>> users;
        for (int user = 0; user < 8; user++)
            users.push_back(std::make_unique<TCoreThread>([&] {
                // The old value is compared, so exactly 200 slips are handed out in a pass, to
                // whichever thread is free. next goes on through the passes, and no slip is
                // completed twice.
                while (left-- > 0)
                    complete(SlipNo(next++));
            }));
        for (const auto& user : users)
            user->Wait();
    };
    const QString sample = SlipNo(Enter(1, 10));
    Complete(sample);
    const TPlainCompletion plain(sample);
    const int missed = Compare(
        "200 slips of 10 cheques, eight connections", 3, rounds,
        [&] { together([&](const QString& slip) { plain.Write(slip); }); }, [&] { together(Complete); });
    // Holds because the slips entered so far have been used up by one side or the other. It has to
    // run before FindAmongMany, whose cheques stay open.
    Expect("not completed", "select count(*) from tblmcek where coalesce(yedek6,'H')<>'E'", "0");
    Expect("deadlocks", "select deadlocks from pg_stat_database where datname=current_database()", "0");
    return missed;
}

static int FindAmongMany(int papers)
{
    const int first = Enter(papers / 10, 10);
    RunAsProgram("analyze tblmcek");
    const auto ask = [](const QString& sql) { return CachedRows(Database().run(sql.toStdString())).RowCount(); };
    const QString condition = "1 = 1 and tutar <= 999999999999999 and sc_sondur = 'B' and sc_verenk = '120001'";
    int missed = Compare(
        "first page of the picker", 2, 15,
        [&] {
            // Asks for one row more than the 200 that the search on the other side is given.
            ask("Select SC_NO, SC_VERENK, SC_VERILENK, VADETRH, TUTAR From MCEK Where " + condition
                + " Order By SC_NO Limit 201");
        },
        [&] {
            TTableSearch search("MCEK", {"SC_NO", "SC_VERENK", "SC_VERILENK", "VADETRH", "TUTAR"}, {condition, {}});
            search.Find({}, 200);
        });
    int slip = first;
    TMusGiris* form = TMusGiris::GirisCreate(nullptr, 9);
    form->Show();
    ProcessMessages();
    {
        const db::ServerCalls calls;
        // The second argument is the number of the slip's first cheque: lastPaper - papers cheques
        // came before this batch, and each slip has 10. The third slip of the batch starts at its
        // 21st cheque.
        form->BordroAc(SlipNo(slip), SlipNo((slip - first) * 10 + lastPaper - papers + 1));
        std::printf("round trips of a slip that is opened: %zu\n", calls.texts.size());
    }
    // Both sides advance the same slip counter, so neither gets a slip that the other has just
    // read.
    missed += Compare(
        "a slip is opened", 2, 15,
        [&] { ask(Sql("Select * From MCEKEKR Where SC_ALB_NO = %1 Order By SC_NO", SlipNo(slip++))); },
        [&] {
            // slip is used in both arguments, so it is advanced in a statement of its own; the
            // order in which arguments are evaluated isn't fixed.
            form->BordroAc(SlipNo(slip), SlipNo((slip - first) * 10 + lastPaper - papers + 1));
            slip++;
        });
    form->Free();
    return missed;
}

int main(int argc, char** argv)
{
    const int percent = argc > 1 ? std::atoi(argv[1]) : 100;
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(9, 3);
    failures += CompleteLargeSlips();
    failures += CompleteOnEightConnections();
    failures += FindAmongMany(2000 * percent);
    return failures;
}
