// Saving and posting invoices of 20 and 100 lines, against the same rows written with one statement of many rows a
// table; purchases against sales. Calls to the server for 10 and 400 lines.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/core/session/login.h"

// Times the program's saving of invoices against ready-made statements that write the same rows.
// Saves() posts one sample, reads its rows back as text, and prepares renamed texts and unsaved
// copies before the clock starts, so that each timed call takes the last one from its vector.
// Purchases() sets purchases against sales in the same way. main first checks that 10 and 400
// lines need the same number of calls, then adds up the missed limits as the exit code.
static int Saves(int lines, double limitOfNew, std::optional<double> limitOfTyped, const db::Login& login)
{
    enum { Rounds = 25 };
    const auto source = Invoice(lines);
    auto sample = CopyOf(*source);
    Post(*sample);
    const QString known = sample->fat.Ust.FatIrs_No;
    const QString statements = Statements(known);
    // The statements name their tables without a schema, so this connection needs a search_path
    // that leads to them.
    PGconn* plain = PQconnectdb(("host=" + login.host + " user=" + login.user + " dbname=" + login.database
        + " options='-c search_path=demo,korvan,public -c k.sube=0'")
                                    .c_str());
    std::vector<std::string> texts;
    std::vector<std::unique_ptr<TSampleDocument>> documents, incomplete;
    // Two comparisons share the texts, each with Rounds + 1 calls, which makes 52. Odd steps add a
    // text alone, so there are 26 documents of each sort.
    for (int i = 0; i < 2 * (Rounds + 1); i++) {
        texts.push_back(Renamed(statements, known));
        if (i % 2)
            continue;
        documents.push_back(CopyOf(*source));
        if (!limitOfTyped)
            continue;
        incomplete.push_back(CopyOf(*source));  // as typing leaves it
        // Set before the first Post, so the timed one completes an invoice whose rows are already
        // in the database.
        incomplete.back()->fat.Save.StaysUnfinished = true;
        Post(*incomplete.back());
        incomplete.back()->fat.Ust.Gen_Isk[1].Oran = 5;  // changes the net price of each line
        // The totals must follow the new discount before the document is posted again.
        incomplete.back()->fat.ToplamOlustur();
    }
    const auto write = [&] {
        PGresult* result = PQexec(plain, texts.back().c_str());
        // The text ends with commit, whose result carries no rows; a failure before it shows here
        // as another status.
        if (PQresultStatus(result) != PGRES_COMMAND_OK)
            std::printf("%s\n", PQresultErrorMessage(result)), std::exit(3);
        PQclear(result);
        // An invoice number can be inserted once, so a used text has to go.
        texts.pop_back();
    };
    const auto post = [](auto& from) {
        Post(*from.back());
        from.pop_back();
    };
    const auto name = [&](const char* what) { return what + std::to_string(lines) + " lines"; };
    int slow = Compare(
        name("save and post a new invoice of ").c_str(), limitOfNew, Rounds, write, [&] { post(documents); });
    if (limitOfTyped)
        slow += Compare(
            name("complete a typed invoice of ").c_str(), *limitOfTyped, Rounds, write, [&] { post(incomplete); });
    PQfinish(plain);
    return slow;
}

// What has moved at the cost of its goods since is asked for each purchase.
static int Purchases()
{
    enum { Rounds = 25 };
    std::vector<std::unique_ptr<TSampleDocument>> sales, purchases;
    // One more than Rounds of each kind, as each call uses a document up.
    for (int i = 0; i <= Rounds; i++)
        for (const auto& [kind, customer, to] :
            {std::tuple(afSFat, "120001", &sales), {afAFat, "320001", &purchases}}) {
            TSampleDocument& made = *to->emplace_back(std::make_unique<TSampleDocument>(kind));
            made.Head(NextName().toLatin1(), customer);
            for (int line = 1; line <= 20; line++)
                made.Line(line % 2 ? "STK-001" : "STK-003", line, 100 + line);
            made.fat.ToplamOlustur();
        }
    const auto post = [](auto& from) {
        Post(*from.back());
        from.pop_back();
    };
    return Compare(
        "a purchase of 20 lines, against a sale", 3, Rounds, [&] { post(sales); }, [&] { post(purchases); });
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    int failed = 0;

    Post(*CopyOf(*Invoice(1)));  // reads what the program keeps
    size_t calls[2] = {};
    for (int i = 0; i < 2; i++) {
        const auto d = CopyOf(*Invoice(i ? 400 : 10));
        // Starts after the copy is made, so that only the posting is counted.
        const db::ServerCalls heard;
        Post(*d);
        calls[i] = heard.texts.size();
    }
    std::printf("calls to the server: %zu for 10 lines, %zu for 400\n", calls[0], calls[1]);
    // Any difference fails, as lines are to be written many at a time and not one by one.
    failed += calls[0] != calls[1];

    // No second limit is given for 20 lines, so the completion of typed invoices is measured for
    // 100 lines alone.
    failed += Saves(20, 1.25, {}, database.login());
    failed += Saves(100, 1, 1.4, database.login());
    failed += Purchases();
    return failed;
}
