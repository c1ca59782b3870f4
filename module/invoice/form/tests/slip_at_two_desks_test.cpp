// Two users with one order or waybill before them: one changes, deletes or closes it while the other does the same,
// delivers or invoices it. Their steps mix at random. It ends as if one had come after the other, or as if only one had
// been there; and nobody is refused before the other has stored something.
//
//     slip_at_two_desks_test [SEED [ROUNDS]]
#include "module/entry/exports.h"
#include "module/invoice/form/tests/agreeing_user.h"
#include "module/invoice/form/tests/form_clerk.h"
#include "module/invoice/posting/tests/conversion_roads.h"
#include "module/orders/engine/states/order_states.h"
#include "module/ui/framework/message_numbers.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include <map>
#include <random>

static constexpr int kSlip = 71;
static const QString kSlipNumber = QString::number(kSlip).rightJustified(15, '0');
static QStringList told;  // by boxes

using TStep = std::function<void()>;

struct TDesk {
    TBasisClass* session;
    QString number;  // of what is made here
};

struct TWork {
    QString name;
    std::function<std::vector<TStep>(const TDesk&)> steps;
};

// ---- At the entry form

static void Less(TFormClerk& clerk)  // of the first line
{
    clerk.Turn(clerk.form->KalemTS);
    clerk.form->Event([&] { clerk.form->KalemGetir(0, true); });
    Settle();
    clerk.Into("Miktar", "4\t");
    clerk.Into("Kod");
}

static TWork AtForm(TAltFat kind, const char* name, const std::function<void(TFormClerk&)>& change, Step end)
{
    return {name, [=](const TDesk& desk) -> std::vector<TStep> {
                const auto clerk = std::make_shared<TFormClerk>(*desk.session, kSlip, kind);
                std::vector<TStep> steps{[=] { clerk->Do(Step::Open); }, [=] { clerk->Do(end); }};
                if (change)
                    steps.insert(steps.begin() + 1, [=] {
                        const SessionScope inForce(desk.session);
                        if (clerk->form)
                            change(*clerk);
                    });
                return steps;
            }};
}

// A line of a new waybill names the order.
static TWork Delivers(const char* name, const char* pieces)
{
    return {name, [=](const TDesk& desk) -> std::vector<TStep> {
                const auto clerk = std::make_shared<TFormClerk>(*desk.session, desk.number.toInt(), afSIrs);
                const auto line = [=] {
                    const SessionScope inForce(desk.session);
                    clerk->Into("Kod", "STK-001\n");
                    clerk->Into("SiparisNo", qPrintable(QString::number(kSlip) + '\t'));
                    clerk->Into("Miktar", pieces);
                    clerk->Into("Kod");
                };
                return {[=] { clerk->Do(Step::Open); }, line, [=] { clerk->Do(Step::Confirm); }};
            }};
}

// ---- Elsewhere

static TWork OnPage(TAltFat from, TAltFat to, const char* name, double pieces)
{
    return {name, [=](const TDesk& desk) -> std::vector<TStep> {
                const auto page = std::make_shared<std::unique_ptr<TOrderPage>>();
                const TTaking taking{.sources = {kSlipNumber}, .quantity = pieces, .number = desk.number};
                const auto at = [=](const TStep& work) {
                    return [=] {
                        const SessionScope inForce(desk.session);
                        const ProgramScope program(KindProgram(to));
                        work();
                    };
                };
                return {at([=] {
                            *page = std::make_unique<TOrderPage>(from, to);
                            if (!(*page)->List(taking))
                                page->reset();
                        }),
                    at([=] {
                        if (*page && !(*page)->Make(taking))
                            page->reset();
                    }),
                    at([=] {
                        if (*page)
                            Confirm(to, desk.number);
                        page->reset();
                    })};
            }};
}

static TWork Closes()
{
    return {"closes it", [](const TDesk& desk) -> std::vector<TStep> {
                const auto lines = std::make_shared<std::vector<int>>();
                return {[=] {
                            const SessionScope inForce(desk.session);
                            for (const auto& line : ReadOrderLineStates(afSSip, OfOrder(kSlipNumber)))
                                lines->push_back(line->IncKeyNo);
                        },
                    [=] {
                        const SessionScope inForce(desk.session);
                        if (!lines->empty())
                            SetOrderLinesState(afSSip, *lines, TStateChange::Close);
                    }};
            }};
}

static TWork Bills()
{
    return {"invoices it", [](const TDesk& desk) -> std::vector<TStep> {
                const auto slip = std::make_shared<std::unique_ptr<TSampleDocument>>();
                return {[=] {
                            const SessionScope inForce(desk.session);
                            *slip = std::make_unique<TSampleDocument>(afSIrs);
                            if (!(*slip)->Load(qPrintable(kSlipNumber)))
                                slip->reset();
                        },
                    [=] {
                        const SessionScope inForce(desk.session);
                        const ProgramScope program(KindProgram(afSIrs));
                        if (!*slip)
                            return;
                        TFaturaDocNumber next(&(*slip)->errors);
                        TGnlFatNo number = desk.number;
                        if (!(*slip)->fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0))
                            told += (*slip)->errors.HataMesajiGetir();
                        slip->reset();
                    }};
            }};
}

static std::vector<TWork> WorksWith(TAltFat kind)
{
    const auto step = [](Step one) { return [one](TFormClerk& clerk) { clerk.Do(one); }; };
    std::vector<TWork> works{AtForm(kind, "adds a line", step(Step::AddLine), Step::Confirm),
        AtForm(kind, "drops a line", step(Step::DeleteLine), Step::Confirm),
        AtForm(kind, "wants less", Less, Step::Confirm), AtForm(kind, "deletes it", {}, Step::Delete)};
    const std::vector<TWork> others = kind == afSSip
        ? std::vector{Delivers("delivers six", "6\t"), OnPage(afSSip, afSIrs, "delivers all by the page", 0),
            OnPage(afSSip, afSIrs, "delivers six of each by the page", 6), Closes()}
        : std::vector{Bills(), OnPage(afSIrs, afSFat, "invoices six of each", 6)};
    works.insert(works.end(), others.begin(), others.end());
    return works;
}

// ---- Both

static void Begin(TAltFat kind)
{
    CloseAll();
    Forget();
    const ProgramScope program(KindProgram(kind));
    TSampleDocument slip(kind);
    slip.Head(qPrintable(kSlipNumber));
    slip.fat.Ust.Siparis_Test = slip.fat.Ust.FiiliTarih = slip.fat.Ust.Tarih;
    slip.Line("STK-001", 10, 100);
    slip.Line("STK-003", 10, 50);
    for (const TGnlKalemPtr& line : slip.fat.FGnlKalemler.KlmList())
        line->STra_testar = slip.fat.Ust.Tarih;
    CHECK(slip.Save() || slip.Tell());
}

static void Take(const TStep& step)
{
    try {
        step();
    } catch (const std::exception& error) {  // on the screen a box shows it
        told += error.what();
    }
    Settle();
}

static QString InTurn(TAltFat kind, const std::vector<std::pair<const TWork*, const TDesk*>>& users)
{
    Begin(kind);
    for (const auto& [work, desk] : users)
        for (const TStep& step : work->steps(*desk))
            Take(step);
    return BooksOfSlips();
}

int main(int argc, char** argv)
{
    std::setbuf(stdout, nullptr);
    std::mt19937 random(argc > 1 ? unsigned(std::atoi(argv[1])) : 7);
    const int rounds = argc > 2 ? std::atoi(argv[2]) : 12;
    const db::TestDatabase database;
    const TDesk desks[] = {
        {InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login()), "000000000000801"},
        {InvoiceModule()->OpenSession({.user = "memur", .password = "memur"}, &database.login()), "000000000000901"}};
    const TPreparedAnswers answers(Agreeing(told));
    for (const TDesk& desk : desks) {
        const SessionScope inForce(desk.session);
        WriteSetting("FATURA", "ENTERHEPSI", "");  // Enter stops in every field
        Database().run("update tblsfatuprm set fat_siparis_takibi = 'E', ssipmaz = 'E', irssaklansin = 'E',"
                       " irsaliyeparcalama = 'E'");
        RefreshFatParams();
    }
    {
        const SessionScope inForce(desks[0].session);
        std::map<QString, std::vector<QString>> allowed;
        for (int round = 0; round < rounds; round++) {
            const TAltFat kind = random() % 2 ? afSSip : afSIrs;
            const std::vector<TWork> works = WorksWith(kind);
            const TWork* const chosen[] = {&works[random() % works.size()], &works[random() % works.size()]};
            QString story = QString("%1: A %2, B %3:").arg(kind).arg(chosen[0]->name, chosen[1]->name);
            auto& right = allowed[story];
            const std::pair a(chosen[0], &desks[0]), b(chosen[1], &desks[1]);
            if (right.empty())
                right = {InTurn(kind, {a}), InTurn(kind, {b}), InTurn(kind, {a, b}), InTurn(kind, {b, a})};
            Begin(kind);
            const QString before = BooksOfSlips();
            if (right[0] == before || right[1] == before)
                std::printf("%s nothing was done\n%s\n", qPrintable(story), qPrintable(told.join('\n'))), failures++;
            told.clear();
            std::vector<TStep> steps[] = {chosen[0]->steps(desks[0]), chosen[1]->steps(desks[1])};
            while (!steps[0].empty() || !steps[1].empty()) {
                const int who = steps[0].empty() || (!steps[1].empty() && random() % 2);
                story += who ? " B" : " A";
                Take(steps[who].front());
                steps[who].erase(steps[who].begin());
            }
            const QString books = BooksOfSlips();
            if (books != before && std::ranges::find(right, books) != right.end())
                continue;
            std::printf("%s\n    %s\n", qPrintable(story), qPrintable(books));
            for (const QString& one : right)
                std::printf("    not %s\n", qPrintable(one));
            std::printf("    told: %s\n", qPrintable(told.join(" | ")));
            failures++;
        }
        CloseAll();
    }
    for (const TDesk& desk : desks)
        InvoiceModule()->ModulKapat(desk.session);
    return failures;
}
