// Two users at one slip: while one takes it further, changes or deletes it, the other does something else with it. It
// ends as if one had come after the other, or as if only one had been there; never in between.
//
//     same_slip_test [SEED [ROUNDS]]
#include "module/core/session/login.h"
#include "module/core/session/worker_thread.h"
#include "module/invoice/posting/tests/conversion_roads.h"
#include "platform/database/test_database.h"
#include <map>
#include <random>

static const QString kSlip = "S00000000000001";

struct TDeed {
    QString name;
    std::function<bool(const QString& number)> run;  // false: it was refused
};

static bool Change(TAltFat kind, double pieces)
{
    const ProgramScope program(KindProgram(kind));
    TSampleDocument slip(kind);
    if (!slip.Load(qPrintable(kSlip)) || !slip.fat.FGnlKalemler.KlmList().size())
        return false;
    slip.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = pieces;
    return slip.Save();
}

static bool Delete(TAltFat kind)
{
    const ProgramScope program(KindProgram(kind));
    TSampleDocument slip(kind);
    return slip.Load(qPrintable(kSlip)) && slip.fat.Iptal(nullptr, false, false, true, fiDefault);
}

static std::vector<TDeed> DeedsWith(TAltFat kind)
{
    std::vector<TDeed> deeds{{"more", [=](const QString&) { return Change(kind, 15); }},
        {"less", [=](const QString&) { return Change(kind, 5); }},
        {"deleted", [=](const QString&) { return Delete(kind); }}};
    for (const TRoad& road : kRoads)
        if (road.from == kind && road.keepsWithheld) {  // loadings take several deeds
            deeds.push_back({road.name, [&road](const QString& number) { return road.take({{kSlip}, 0, number}); }});
            if (road.inParts)
                deeds.push_back({QString("part by ") + road.name, [&road](const QString& number) {
                                     return road.take({{kSlip}, 4, number});
                                 }});
        }
    return deeds;
}

static void Begin(TAltFat kind)
{
    Forget();
    Database().run("delete from tblsevkmas");
    SaveSource(kind, kSlip, false);
}

// ---- One comes in between

static std::function<void()> comes;
static std::unique_ptr<TCoreThread> other;
static std::unique_ptr<TKorvanBaseDbConnection> watcher;

static void ComeIn()  // until he is done, or waits for the first
{
    other = std::make_unique<TCoreThread>(comes);
    while (!other->Finished() && !watcher->run("select 1 from pg_locks where not granted limit 1")->rows())
        ;
}

static const QString kOf[] = {"F00000000000001", "F00000000000501"};  // the numbers of what they make

struct TOutcome {
    bool done[2] = {};
    QString books;
};

static bool Tried(const TDeed& deed, const QString& number)
{
    try {
        return deed.run(number);
    } catch (const std::runtime_error& error) {
        std::printf("   %s: %s\n", qPrintable(deed.name), error.what());
        return false;
    }
}

static TOutcome InTurn(TAltFat kind, const TDeed& first, int as, const TDeed* second)
{
    Begin(kind);
    TOutcome outcome;
    outcome.done[0] = Tried(first, kOf[as]);
    outcome.done[1] = second && Tried(*second, kOf[1 - as]);
    outcome.books = BooksOfSlips();
    return outcome;
}

static QString Name(const TDeed& a, const TDeed& b) { return a.name + " / " + b.name; }

static int CallsOf(TAltFat kind, const TDeed& deed)
{
    Begin(kind);
    const db::ServerCalls calls;
    Tried(deed, kOf[0]);
    return int(calls.texts.size());
}

int main(int argc, char** argv)
{
    std::setbuf(stdout, nullptr);
    std::mt19937 random(argc > 1 ? unsigned(std::atoi(argv[1])) : 7);
    const int rounds = argc > 2 ? std::atoi(argv[2]) : 25;
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    watcher = db::Connect(database.login());
    NameCosts(false);
    NameAccounts(*session);

    std::map<QString, std::vector<QString>> allowed;
    std::map<QString, int> calls;
    for (int round = 0; round < rounds; round++) {
        const TAltFat kind = std::array{afSSip, afSIrs, afSatTeklif}[random() % 3];
        const std::vector<TDeed> deeds = DeedsWith(kind);
        const TDeed &a = deeds[random() % deeds.size()], &b = deeds[random() % deeds.size()];
        const QString pair = QString::number(kind) + ' ' + Name(a, b), alone = QString::number(kind) + a.name;
        if (!allowed.contains(pair)) {
            allowed[pair] = {InTurn(kind, a, 0, nullptr).books, InTurn(kind, b, 1, nullptr).books,
                InTurn(kind, a, 0, &b).books, InTurn(kind, b, 1, &a).books};
            calls[alone] = CallsOf(kind, a);
        }
        Begin(kind);
        const int at = 1 + int(random() % unsigned(std::max(calls[alone], 1)));
        bool done[2] = {};
        comes = [&] { done[1] = Tried(b, kOf[1]); };
        {
            const db::ServerCalls hearing(at, ComeIn);
            done[0] = Tried(a, kOf[0]);
        }
        if (other)
            other->Wait();
        other.reset();
        const QString books = BooksOfSlips();
        const auto& right = allowed[pair];
        if (std::ranges::find(right, books) == right.end()) {
            std::printf("%s, who comes in at call %d (%d %d):\n    %s\n", qPrintable(pair), at, done[0], done[1],
                qPrintable(books));
            for (const QString& one : right)
                std::printf("    not %s\n", qPrintable(one));
            failures++;
        }
    }
    return failures;
}
