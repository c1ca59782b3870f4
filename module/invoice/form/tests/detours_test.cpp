// Documents of all kinds are typed twice: once straight through, and once by detours, with wrong customers, dates,
// goods and quantities that are put right later, lines that go again, looks at other pages, and saves between. Whatever
// key ended a field, the books are the same in the end.
//
//     detours_test           some documents
//     detours_test 7 500     500 seeds from 7 on: each fault is told by the shortest way to it; from 1000000 on all
//                            documents are typed under the first of Features(), from 2000000 on under the second, ...
//     detours_test plan.txt  a document as it was told by one of these; of several files only what differs
//     ALOUD=1 detours_test 7 1   says after each step where the clerk stands
//     SHOW="select ..." detours_test plan.txt    and what stands there after each of its two ways
//     SETTINGS="update ..." detours_test 7 500   in a company that has these as well
//
// Whatever else may be typed is a row of HeaderEntries, LineEntries or kTotalsEntries, and what goods and customers may
// have one of Features(); a command that changes many lines, one of TDetourClerk::Command; another deed, a TDeed. Every
// table that a document writes is compared.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/entry/exports.h"
#include "module/invoice/form/tests/detour_commands.h"
#include "module/invoice/form/tests/detour_features.h"
#include "module/invoice/form/tests/known_detours.h"
#include "module/invoice/posting/tests/books.h"
#include "platform/database/test_database.h"
#include <QFile>
#include <random>
#include <ranges>

namespace {
struct TDocumentKind {
    const char* name;
    TAltFat kind;
    QStringList parties;
    QStringList types = {};
    bool IsReturn() const { return types.value(0) == "İade"; }
};

struct TNext {  // what is made of a document, by its number in each line; without a field as a whole alone
    const char *of, *kind, *field = nullptr;
    bool isBeside = false;  // it is typed by itself, and has the same goods: its clerk is asked for the first one
};

struct TPlan {
    std::vector<const TDocumentKind*> papers;
    std::vector<TStep> steps;
    int detours = 0;
    const TFeature* feature = nullptr;
    QString settings = {};  // of the company, if it has no feature

    std::vector<TStep> Straight() const;
    QString Told() const;
    const QString& Settings() const { return feature ? feature->settings : settings; }
    QString Shape() const;  // its detours and keys, without what was typed
};
}

static QString Day(int ago) { return Today().addDays(-ago).toString("dd.MM.yyyy"); }

static const QStringList kCustomers{"120001", "120002", "120003", "120004"}, kSuppliers{"320001", "320002"};
static const TDocumentKind kKinds[] = {{"sale", afSFat, kCustomers, {"Açık", "Kapalı"}},
    {"purchase", afAFat, kSuppliers, {"Açık", "Kapalı"}}, {"sales waybill", afSIrs, kCustomers},
    {"purchase waybill", afAIrs, kSuppliers}, {"customer's order", afSSip, kCustomers},
    {"order to a supplier", afASip, kSuppliers}, {"offer", afSatTeklif, kCustomers},
    {"supplier's offer", afAlTeklif, kSuppliers}, {"return to a supplier", afSFat, kSuppliers, {"İade"}},
    {"return of a customer", afAFat, kCustomers, {"İade"}}, {"issue slip", afAmbarC, {"OFIS", "TANITIM"}},
    {"receipt slip", afAmbarG, {"OFIS", "TANITIM"}}, {"customer's request", afSatTalep, kCustomers},
    {"request to a supplier", afAlTalep, kSuppliers}, {"transfer", afLokalDepo, {}}};

static const TNext kNext[] = {{"customer's order", "sales waybill", "SiparisNo"},
    {"customer's order", "sale", "SiparisNo"}, {"order to a supplier", "purchase waybill", "SiparisNo"},
    {"order to a supplier", "purchase", "SiparisNo"}, {"sales waybill", "sale", "IrsaliyeNo"},
    {"purchase waybill", "purchase", "IrsaliyeNo"}, {"sale", "return of a customer", "IadeFatNo"},
    {"purchase", "return to a supplier", "IadeFatNo"}, {"offer", "customer's order"},
    {"supplier's offer", "order to a supplier"}, {"purchase waybill", "purchase", nullptr, true},
    {"purchase", "purchase waybill", nullptr, true}};

static std::vector<TEntry> HeaderEntries(const TDocumentKind& kind)
{
    return {{"Numara", {"71", "72", "75"}}, {"CariKod", kind.parties, kind.parties.isEmpty() ? 0 : 4},
        {"Tarih", {Day(0), Day(1), Day(10), Day(40)}, 2},
        {"Tipi", kind.types,
            kind.IsReturn()            ? 4
                : kind.types.isEmpty() ? 0
                                       : 2},
        {"fiilitarihi", {Day(0), Day(2), Day(5)}, 1}, {"KDVDahil", {"", "x"}, 2}, {"Aciklama", {"acele", "yarın"}, 1}};
}
// A typed rate is offered to the next line: all have theirs, or none. No list asks one of these prices: who types what
// stands there has agreed to it, and it goes with the customer.
// Some goods come back on the invoice of others.
static std::vector<TEntry> LineEntries(bool dollars, bool rates, bool back, bool below)
{
    return {{"Kod", dollars ? QStringList{"STK-002", "STK-005"} : QStringList{"STK-001", "STK-003"}},
        {"Miktar", below ? QStringList{"3", "12", "-2", "-4"} : QStringList{"1", "3", "10", "12"}},
        {"Fiyat", {"101", "80,5", "12,34"}, dollars ? 0 : 3}, {"IadeMlyt", {"40", "50"}, back ? 4 : 0},
        {"Iskonto1", {"10", "7,5"}, 1}, {"DovFiyat", {"5", "7,25"}, dollars ? 2 : 0},
        {"DovKur", {"41", "39,5"}, dollars && rates ? 4 : 0}, {"Malfazlasi", {"1", "2"}, !below},
        {"SatKDV", {"1", "10", "20"}, 1}};
}
static const std::vector<TEntry> kTotalsEntries{
    {"GenIsk1__2", {"10", "3"}, 1}, {"altm1", {"50", "12,34"}, 1}, {"altm2", {"-1"}, 1}, {"Vadegun", {"10", "50"}, 1}};

// ---- Documents at random

namespace {
class TDice {
public:
    explicit TDice(unsigned seed) : dice(seed) {}
    int Roll(int sides) { return int(dice() % unsigned(sides)); }
    bool Toss(int of, int sides) { return Roll(sides) < of; }
    template <class T> const T& Any(const T* begin, size_t count) { return begin[Roll(int(count))]; }
    const QString& Any(const QStringList& texts) { return texts[Roll(int(texts.size()))]; }

private:
    std::mt19937 dice;
};

class TPlanner {
public:
    explicit TPlanner(unsigned seed) : dice(seed)
    {
        if (const size_t million = seed / 1000000)
            plan.feature = &Features().at(million - 1);
    }
    TPlan Plan();

private:
    struct TPaper {
        std::vector<TEntry> header, line, totals;
        bool ofWaybill = false, ofInvoice = false, whole = false;  // how it was made of the one before
        bool takesAll = false;                                     // nothing is left for another line
        bool isBeside = false, isSavedOnce = false;
        std::map<int, QString> goods{};  // by line
    };
    void Add(int part, const std::vector<TEntry>& entries);
    void AddTotals(std::vector<TEntry>& entries);
    void Begin(const TDocumentKind& kind, bool isSource);
    bool Continue();
    bool IsBesideContract() const  // what was offered is of none; his number names what is of the customer's
    {
        return plan.feature == FeatureNamed("contracts") && IsRequestOrOffer(plan.papers[0]->kind);
    }
    void Detour();
    void SaveOnceBilled();
    void Err();
    bool ErrAndCorrectLater(TStep& step, const TStep& right);
    void AddLine();
    void TypeTermAgain(size_t at, int paper);
    void Exchange();
    void Rename();
    void Command();
    void GiveAll();
    void EndWithCommand();
    void TieLater();
    void Deed(TDeed deed, int part);
    void Insert(size_t after, TStep step);
    size_t FirstOf(int paper) const
    {
        return size_t(std::ranges::find(plan.steps, paper, &TStep::paper) - plan.steps.begin());
    }
    size_t Boundary(size_t from) const;
    size_t Later(size_t from);  // a place in the same paper
    size_t AmongLines(int paper);
    int Last() const { return int(plan.papers.size()) - 1; }
    // A line that names its source is typed: what was in a list first is not of it.
    TKey AnyKey(const TStep& step)
    {
        const TKey key = TKey(dice.Roll(step.part == kTotals ? 7 : 6));
        if (step.part <= 0 || dice.Toss(9, 10))
            return key;
        if (step.field != "Kod")
            return dice.Toss(1, 2) ? TKey::Table : TKey::Grid;
        return step.paper ? key : TKey(int(TKey::List) + dice.Roll(3));
    }
    const std::vector<TEntry>& Entries(const TStep& step) const
    {
        const TPaper& paper = papers[size_t(step.paper)];
        return step.part == kHeader ? paper.header : step.part == kTotals ? paper.totals : paper.line;
    }

    TDice dice;
    TPlan plan;
    std::vector<TPaper> papers;
    std::vector<TStep> corrections;  // of papers, after the last one was typed
    int lines = 0;
};
}

void TPlanner::Add(int part, const std::vector<TEntry>& entries)
{
    for (const TEntry& entry : entries)
        if (dice.Toss(entry.often, 4)) {
            plan.steps.push_back({.part = part, .field = entry.field, .text = dice.Any(entry.texts), .paper = Last()});
            plan.steps.back().key = AnyKey(plan.steps.back());
        }
}

// A term is typed in days, or as the day on which it ends.
void TPlanner::AddTotals(std::vector<TEntry>& entries)
{
    if (dice.Toss(1, 4))
        for (TEntry& entry : entries)
            if (!qstrcmp(entry.field, "Vadegun"))
                entry = {"VadeTarih", {Day(-20), Day(-45)}, entry.often};
    Add(kTotals, entries);
}

// The next place from there on where no line is half typed.
size_t TPlanner::Boundary(size_t from) const
{
    while (from > 0 && from < plan.steps.size() && plan.steps[from].part > 0
        && plan.steps[from].part == plan.steps[from - 1].part && plan.steps[from].paper == plan.steps[from - 1].paper)
        from++;
    return from;
}

size_t TPlanner::Later(size_t from)
{
    size_t end = from;
    while (end < plan.steps.size() && plan.steps[end].paper == plan.steps[from].paper)
        end++;
    return Boundary(from + size_t(dice.Roll(int(end - from) + 1)));
}

// Somewhere after it has got its first line.
size_t TPlanner::AmongLines(int paper)
{
    const auto brings = [&](const TStep& step) {
        return step.paper == paper && (step.part > 0 || step.deed == TDeed::Make);
    };
    const size_t first = size_t(std::ranges::find_if(plan.steps, brings) - plan.steps.begin()), at = Later(first);
    return at > first ? at : Boundary(first + 1);
}

void TPlanner::Insert(size_t at, TStep step)
{
    step.detour = plan.detours;
    step.key = AnyKey(step);
    plan.steps.insert(plan.steps.begin() + long(at), std::move(step));
}

// What comes with the customer, and with the date, is typed again after these: a term is kept in days.
static const QStringList kOfCustomer{"Vadegun", "VadeTarih", "PlasKod", "ProjeUst", "Kosul_Kodu"},
    kOfDate{"VadeTarih", "FiyatTarihi", "DovBTar", "fiyattar"};

// Something else is typed first, and what belongs there later. Other goods have other prices: the line is typed anew.
void TPlanner::Err()
{
    const size_t place = size_t(dice.Roll(int(plan.steps.size())));
    TStep& step = plan.steps[place];
    if (step.deed != TDeed::Type || step.detour || step.field == "Numara")
        return;
    const auto entry = std::ranges::find_if(
        Entries(step), [&](const TEntry& each) { return step.field == each.field; });
    const bool isTurned = step.field == "Tipi" && entry->texts.size() > 1 && dice.Toss(1, 3);
    const QString wrong = isTurned ? QString("İade") : dice.Any(entry->texts);
    if (wrong == step.text || wrong == kParcel || (step.field == "Kod" && papers[size_t(step.paper)].takesAll)
        || (step.field == kSize && step.paper > 0))  // its source has none of that size
        return;
    const auto isPaid = [&](const TStep& each) {  // with the terms of him who paid, until it is opened again
        return each.paper == step.paper && each.field == "Tipi" && (each.text + each.wrong).contains("Kapalı");
    };
    if (step.field == "CariKod" && std::ranges::any_of(plan.steps, isPaid))
        return;
    // The lines of a saved document keep their condition; those of a new one follow it with all that was typed.
    const auto isCondition = [&](const TStep& each) { return each.paper == step.paper && each.field == "Kosul_Kodu"; };
    if ((step.field == "CariKod" || isCondition(step)) && std::ranges::any_of(plan.steps, isCondition))
        return;
    step.detour = ++plan.detours;
    step.wrong = wrong.isEmpty() ? " " : wrong;
    const TStep right{.part = step.part, .field = step.field, .text = step.text, .paper = step.paper};
    if (!isTurned && step.paper < Last() && dice.Toss(1, 2) && ErrAndCorrectLater(step, right))
        return;
    std::vector<TStep> again{right};
    const bool ofUnit = step.field == "FarkliBirim";  // a stored line shows its quantity in the new one
    if (step.field == "Kod" || ofUnit)
        for (const TStep& each : plan.steps)
            if (each.part == right.part && each.paper == right.paper && each.deed == TDeed::Type
                && (ofUnit ? QStringList{"Miktar", "Malfazlasi"}.contains(each.field) : each.field != "Kod")
                && (!each.detour || !each.wrong.isEmpty()))
                again.push_back({.part = each.part, .field = each.field, .text = each.text, .paper = each.paper});
    const QStringList& following = step.field == "CariKod" ? kOfCustomer
        : step.field == "Tarih"                            ? kOfDate
                                                           : QStringList();
    for (const TStep& each : plan.steps)
        if (each.paper == right.paper && (!each.detour || !each.wrong.isEmpty()) && following.contains(each.field))
            again.push_back({.part = each.part, .field = each.field, .text = each.text, .paper = each.paper});
    size_t at = dice.Toss(1, 3) && right.field != "Kod" ? place + 1 : Later(place + 1);
    for (const TStep& each : again) {
        if (each.part == kTotals && right.part == kHeader)  // which only a document with lines has
            at = std::max(at, AmongLines(right.paper));
        Insert(at++, each);
    }
}

// When others were made of it. What they took from there is typed anew.
bool TPlanner::ErrAndCorrectLater(TStep& step, const TStep& right)
{
    const auto followsDate = [&](const TStep& each) {
        return each.paper == step.paper && kOfDate.contains(each.field);
    };
    if (papers[size_t(step.paper)].isSavedOnce
        || QStringList{"Kod", "CariKod", "FarkliBirim", kSize}.contains(step.field)
        || (step.field == "Tarih" && std::ranges::any_of(plan.steps, followsDate)))
        return false;
    std::vector<TStep> changes{right};
    const int first = step.paper + 1;
    const TPaper& next = papers[size_t(first)];
    const bool hasCosts = std::ranges::any_of(plan.steps, [&](const TStep& each) {
        return each.paper == step.paper && each.field.startsWith("altm");  // what was delivered bore its share by then
    });
    const bool ofOrder = !next.ofWaybill && !next.ofInvoice && !next.isBeside && !hasCosts,
               counts = QStringList{"Miktar", "Malfazlasi"}.contains(step.field);
    if (next.whole || (step.field != "Aciklama" && !(step.field == "Miktar" && ofOrder))) {
        // A waybill shows what is open, and no invoice may say less than its returns: these go first. What is billed
        // whole is closed.
        if (next.whole || next.ofInvoice || next.isBeside || (next.ofWaybill && (counts || next.takesAll))
            || dice.Toss(1, 2))
            changes.clear();
        for (int paper = Last(); paper >= first; paper--)
            changes.push_back({.deed = TDeed::Discard, .paper = paper});
        if (changes.front().deed == TDeed::Discard)
            changes.push_back(right);
        for (const TStep& each : plan.steps)
            if (each.paper >= first && (!each.detour || !each.wrong.isEmpty()))
                changes.push_back({.deed = each.deed,
                    .part = each.part,
                    .field = each.field,
                    .text = each.text,
                    .paper = each.paper});
    }
    for (TStep& each : changes) {
        each.detour = plan.detours;
        each.key = AnyKey(each);
        corrections.push_back(each);
    }
    return true;
}

// Two fields of a line the other way round.
void TPlanner::Exchange()
{
    const size_t at = size_t(dice.Roll(int(plan.steps.size()) - 1));
    TStep &first = plan.steps[at], &second = plan.steps[at + 1];
    const auto fits = [](const TStep& step) {
        return step.deed == TDeed::Type && !step.detour && !step.early && step.field != "Kod" && step.field != kSize
            && step.field != "GDKod" && !step.field.endsWith("No");  // which brings goods and prices of its own
    };
    if (first.part <= 0 || first.field == "Miktar" || first.part != second.part || first.paper != second.paper
        || !fits(first) || !fits(second))
        return;
    std::swap(first, second);
    first.early = ++plan.detours;
    first.key = dice.Toss(1, 4) ? TKey::Click : TKey(dice.Roll(3));  // he stays on the line
}

// One that nobody wants.
void TPlanner::AddLine()
{
    const int paper = dice.Roll(Last() + 1);
    if (papers[size_t(paper)].takesAll || (paper && std::ranges::any_of(plan.steps, [&](const TStep& step) {
            return step.paper == paper && step.deed == TDeed::Delete;  // its source may not have enough for another
        })))
        return;
    plan.detours++;
    size_t at = AmongLines(paper);
    const int unwanted = ++lines;
    for (const TEntry& entry : papers[size_t(paper)].line)
        if (dice.Toss(entry.often, 4))
            Insert(at++, {.part = unwanted, .field = entry.field, .text = dice.Any(entry.texts), .paper = paper});
    at = Later(at - 1);
    Insert(at, {.deed = TDeed::Delete, .part = unwanted, .paper = paper});
    TypeTermAgain(at + 1, paper);
}

// A new line takes back what was typed.
void TPlanner::TypeTermAgain(size_t at, int paper)
{
    const auto term = std::ranges::find_if(plan.steps, [&](const TStep& step) {
        return step.paper == paper && (step.field == "Vadegun" || step.field == "VadeTarih")
            && (!step.detour || !step.wrong.isEmpty());
    });
    if (term != plan.steps.end()) {
        const TStep again{.part = kTotals, .field = term->field, .text = term->text, .paper = paper};
        Insert(at, again);
    }
}

void TPlanner::Deed(TDeed deed, int part)
{
    const int paper = dice.Roll(Last() + 1);
    const bool archived = plan.papers[size_t(paper)]->kind <= afAIrs && !papers[size_t(paper)].ofWaybill;
    if (deed == TDeed::Restore && !archived)  // of a waybill: that is open again
        return;
    plan.detours++;
    Insert(AmongLines(paper), {.deed = deed, .part = part, .paper = paper});
}

// Typed under another number, and saved.
void TPlanner::Rename()
{
    TStep& number = plan.steps[FirstOf(Last())];
    if (number.detour || papers.back().isSavedOnce || IsTransfer(plan.papers.back()->kind))  // whose number stays
        return;
    const QString right = number.text;
    number.detour = ++plan.detours;
    number.wrong = "79";
    // A copy is made of nothing, and has goods of its own. What a receipt has brought costs something from then on.
    const bool copies = Last() == 0 && plan.papers[0]->kind != afAmbarG && dice.Toss(1, 2);
    TStep again{.deed = copies ? TDeed::Copy : TDeed::Renumber, .text = right, .paper = Last()};
    const auto isTerm = [](const TStep& step) { return kOfCustomer.contains(step.field); };
    if (TStep& customer = plan.steps[1]; copies && customer.field == "CariKod" && !customer.detour && dice.Toss(1, 2)
        && std::ranges::none_of(plan.steps, isTerm))
        if (const QString& wrong = dice.Any(papers[0].header[1].texts); wrong != customer.text) {
            again.field = customer.text;
            customer.detour = plan.detours;
            customer.wrong = wrong;
        }
    Insert(plan.steps.size(), again);
}

// What changes many lines, and leaves them as they were.
void TPlanner::Command()
{
    static const QStringList commands{"copied", "moved", "doubled", "rates", "dates", "abroad"};
    const QString command = plan.feature == FeatureNamed("groups") && dice.Toss(1, 2) ? "groups" : dice.Any(commands);
    const auto hasOwnRate = [](const TStep& step) { return step.field == "DovKur"; };
    if (command == "rates" && std::ranges::any_of(plan.steps, hasOwnRate))
        return;
    plan.detours++;  // what is made of another document can hold no more than that
    const size_t at = AmongLines(0);
    Insert(at, {.deed = TDeed::Menu, .text = command});
    if (command == "copied")
        TypeTermAgain(at + 1, 0);
}

// All get the same, and then what each of them had.
void TPlanner::GiveAll()
{
    const QString field = dice.Any({"Miktar", "Fiyat", "Iskonto1", "SatKDV", "DepoKod"});
    const int paper = dice.Roll(Last() + 1);
    size_t at = AmongLines(paper);
    std::map<int, QString> own;
    for (size_t i = 0; i < at; i++)
        if (const TStep& step = plan.steps[i]; step.deed == TDeed::Delete)
            own.erase(step.part);
        else if (step.paper == paper && step.part > 0)
            if (QString& text = own[step.part]; step.field == field)
                text = step.wrong.isEmpty() ? step.text : step.wrong.trimmed();
    const auto hasNone = [](const auto& line) { return line.second.isEmpty(); };
    if (own.empty() || papers[size_t(paper)].whole || std::ranges::any_of(own, hasNone))
        return;
    plan.detours++;
    Insert(at++, {.deed = TDeed::Menu, .text = field + "=1", .paper = paper});
    for (const auto& [line, text] : own)
        Insert(at++, {.part = line, .field = field, .text = text, .paper = paper});
}

// All that was said of it before counts no more.
void TPlanner::EndWithCommand()
{
    static const QStringList commands{
        "list=1", "list=2", "rates", "Fiyat=33", "DovFiyat=6", "Iskonto1=5", "SatKDV=10", "Miktar=4"};
    const auto isLater = [](const TStep& step) { return step.paper > 0; };
    const QString& command = dice.Any(commands);
    if (Last() == 0 || command != "Miktar=4")
        plan.steps.insert(std::ranges::find_if(plan.steps, isLater), {.deed = TDeed::Menu, .text = command});
}

// To the order or the other paper that he has not named.
void TPlanner::TieLater()
{
    const int paper = Last();
    if (papers.back().isBeside) {
        if (std::ranges::any_of(plan.steps, [&](const TStep& step) { return step.paper == paper && step.detour; }))
            return;
        plan.detours++;
        return Insert(plan.steps.size(), {.deed = TDeed::Menu, .text = "paper", .paper = paper});
    }
    const auto namesOrder = [&](const TStep& step) {
        return step.paper == paper && step.field == "SiparisNo" && !step.detour;
    };
    if (std::ranges::none_of(plan.steps, namesOrder))
        return;
    plan.detours++;
    const bool all = dice.Toss(1, 2);
    for (TStep& step : plan.steps)
        if (namesOrder(step) && (all || dice.Toss(1, 2)))
            step.detour = plan.detours, step.wrong = " ";
    Insert(plan.steps.size(), {.deed = TDeed::Menu, .text = "tied", .paper = paper});
}

// Others may be made of it: then it has enough of each of its goods, and these are different.
void TPlanner::Begin(const TDocumentKind& kind, bool isSource)
{
    plan.papers.push_back(&kind);
    const bool dollars = dice.Toss(1, 3) && !OneOf(kind.kind, {afAmbarC, afAmbarG, afLokalDepo});  // these go by cost
    const bool rates = dice.Toss(1, 3),
               below = IsInvoice(kind.kind) && !kind.IsReturn() && !isSource && dice.Toss(1, 6);
    TPaper paper{HeaderEntries(kind), LineEntries(dollars, rates, kind.kind == afAFat && kind.IsReturn(), below)};
    paper.totals = kTotalsEntries;
    if (plan.feature) {
        if (paper.line[0].texts[0] == "STK-001")  // not those in dollars
            paper.line[0].texts = plan.feature->goods;
        paper.header.insert(paper.header.end(), plan.feature->header.begin(), plan.feature->header.end());
    }
    const QStringList goods = paper.line[0].texts;
    if (isSource) {
        std::erase_if(paper.line, [](const TEntry& entry) { return !qstrcmp(entry.field, "Malfazlasi"); });
        paper.header[2] = {"Tarih", {Day(40), Day(10)}};
        paper.line[1].texts = {"10", "12"};
    }
    if (plan.feature)
        paper.line.insert(paper.line.begin() + 1, plan.feature->line.begin(), plan.feature->line.end());
    if (IsTransfer(kind.kind)) {  // from the first to the second
        for (auto* entries : {&paper.header, &paper.line})
            std::erase_if(*entries,
                [](const TEntry& entry) { return QString(entry.field).contains("depokod", Qt::CaseInsensitive); });
        paper.line.insert(paper.line.begin() + 1, {"GDKod", {"2"}});
    }
    const auto isProject = [](const TEntry& entry) { return !qstrcmp(entry.field, "ProjeUst"); };
    if (const auto project = std::ranges::find_if(paper.header, isProject); project != paper.header.end())
        std::rotate(paper.header.begin() + 2, project, project + 1);  // without one nobody leaves its field
    Add(kHeader, paper.header);
    for (const int last = 1 + dice.Roll(isSource ? 2 : 3); lines < last;) {
        if (isSource)
            paper.line[0].texts = {goods[lines]};
        Add(++lines, paper.line);
        paper.goods[lines] = paper.line[0].texts[0];
    }
    paper.line[0].texts = goods;
    papers.push_back(paper);
    AddTotals(papers.back().totals);
}

// All goes into a document that is made of this one, or a part of each line.
bool TPlanner::Continue()
{
    std::vector<const TNext*> ways;
    for (const TNext& each : kNext)
        if (!qstrcmp(each.of, plan.papers.back()->name)
            && std::ranges::none_of(plan.papers, [&](const TDocumentKind* paper) {
                   return !qstrcmp(each.kind, paper->name);  // it would have the same numbers
               }))
            ways.push_back(&each);
    if (ways.empty())
        return false;
    const TNext& next = *dice.Any(ways.data(), ways.size());
    const auto kind = std::ranges::find_if(kKinds, [&](const auto& each) { return !qstrcmp(each.name, next.kind); });
    const int source = Last();
    QString number, customer;
    for (const TStep& step : plan.steps)
        if (step.paper == source && (step.field == "Numara" || step.deed == TDeed::Make))
            number = step.text;
        else if (step.field == "CariKod")
            customer = step.text;
    plan.steps.push_back({.deed = TDeed::Save, .paper = source});
    plan.papers.push_back(&*kind);
    const bool ofInvoice = next.field && !qstrcmp(next.field, "IadeFatNo");
    TPaper paper{.header = HeaderEntries(*kind),
        .totals = kTotalsEntries,
        .ofWaybill = IsWaybill(plan.papers[size_t(source)]->kind),
        .ofInvoice = ofInvoice,
        .whole = !next.isBeside && (!next.field || (!ofInvoice && (dice.Toss(1, 3) || IsBesideContract()))),
        .takesAll = source > (ofInvoice ? 0 : 1),
        .isBeside = next.isBeside,
        .isSavedOnce = next.isBeside && IsWaybill(kind->kind)};
    paper.totals[1].texts = {"70", "9,5"};  // what is its source's would follow it as its share
    if (paper.ofInvoice)                    // which says the rest
        paper.totals = {{"Vadegun", {"10", "50"}, 1}};
    paper.header[1].texts = {customer};
    paper.header[2] = {"Tarih", source ? QStringList{Day(0)} : QStringList{Day(0), Day(1)}, source ? 0 : 4};
    if (paper.whole) {
        plan.steps.push_back({.deed = TDeed::Make, .text = dice.Any(paper.header[0].texts), .paper = Last()});
        paper.header = {paper.header[3], paper.header[5], paper.header[6]};
        paper.goods = papers[size_t(source)].goods;
        paper.line = {{"Kod", {"STK-001", "STK-003"}}, {"Miktar", {"1", "3"}}, {"Iskonto1", {"10", "7,5"}, 1}};
    }
    Add(kHeader, paper.header);
    for (const auto& [part, stock] : papers[size_t(source)].goods)
        if (paper.whole)
            Add(part, {paper.line[2]});
        else {
            paper.line = {
                {"Kod", {stock}}, {next.field, {number}}, {"Miktar", {source ? "1" : "2", source ? "1" : "3"}}};
            if (next.isBeside) {
                paper.line = {{"Kod", {stock}}, {"Miktar", {"10", "12"}}};
                if (plan.feature)
                    paper.line.insert(paper.line.begin() + 1, plan.feature->line.begin(), plan.feature->line.end());
            }
            for (const TStep& step : plan.steps)  // in the size that its source has
                if (step.paper == source && step.part == part && step.field == kSize && !next.isBeside)
                    paper.line.insert(paper.line.begin() + 1, {kSize, {step.text}});
            Add(++lines, paper.line);
            paper.goods[lines] = stock;
        }
    papers.push_back(paper);
    AddTotals(papers.back().totals);
    return true;
}

void TPlanner::Detour()
{
    switch (dice.Roll(18)) {
    case 12:
    case 13: return Exchange();
    case 14:
    case 15: return Command();
    case 16:
    case 17: return GiveAll();
    case 0: return AddLine();
    case 1:
    case 2: return Deed(TDeed::Look, dice.Roll(2) - 1);
    case 3: return Deed(TDeed::Save, kHeader);
    case 4: return Deed(TDeed::SetAside, kHeader);
    case 5: return dice.Toss(1, 2) ? Rename() : Deed(TDeed::Restore, kHeader);
    default: return Err();
    }
}

// A waybill whose goods its supplier has billed already is closed as soon as it is saved.
void TPlanner::SaveOnceBilled()
{
    const auto isSavedOnce = [&](const TStep& step) { return papers[size_t(step.paper)].isSavedOnce; };
    std::erase_if(plan.steps, [&](const TStep& step) {
        return step.detour && isSavedOnce(step) && (step.deed == TDeed::Save || step.deed == TDeed::Restore);
    });
    for (TStep& step : plan.steps)
        if (step.part == kTotals && isSavedOnce(step) && (step.key == TKey::F5 || step.key == TKey::Letter))
            step.key = TKey::Enter;
}

TPlan TPlanner::Plan()
{
    const bool continues = dice.Toss(1, 2);
    Begin(dice.Any(kKinds, std::size(kKinds)), continues);
    while (continues && papers.size() < 4 && (papers.size() < 2 || dice.Toss(1, 2)) && Continue()) {
    }
    for (int wanted = 1 + dice.Roll(5); wanted > 0; wanted--)
        Detour();
    if (dice.Toss(1, 4))
        TieLater();
    if (dice.Toss(1, 4))
        EndWithCommand();
    plan.steps.insert(plan.steps.end(), corrections.begin(), corrections.end());
    SaveOnceBilled();
    if (dice.Toss(1, 4) && !plan.feature)  // the first changes nothing that is typed
        plan.feature = Features().data();
    return plan;
}

std::vector<TStep> TPlan::Straight() const
{
    std::vector<TStep> straight;
    bool early = false;
    for (const TStep& step : steps) {
        if (step.detour && step.wrong.isEmpty())
            continue;
        const bool before = early && step.part == straight.back().part && step.paper == straight.back().paper;
        straight.insert(straight.end() - before,
            {.deed = step.deed, .part = step.part, .field = step.field, .text = step.text, .paper = step.paper});
        early = step.early;
    }
    return straight;
}

QString TPlan::Told() const
{
    QStringList told;
    for (const TDocumentKind* each : papers)
        told += each->name;
    told = {(feature ? QString("with %1: ").arg(feature->name) : QString()) + told.join(", ")};
    for (const TStep& step : steps)
        told += "  " + step.Told() + (step.wrong.isEmpty() ? "" : ", first '" + step.wrong.trimmed() + '\'')
            + (step.early ? ", before the next" : "");
    return told.join('\n');
}

// As it was told.
static TPlan PlanOf(QString text)
{
    text.replace("'bugün'", '\'' + Day(0) + '\'').replace("'dün'", '\'' + Day(1) + '\'');
    text.replace("'on gün önce'", '\'' + Day(10) + '\'');
    const QStringList told = text.split('\n', Qt::SkipEmptyParts);
    TPlan plan;
    if (const qsizetype with = told[0].indexOf("with "); with >= 0)
        plan.feature = FeatureNamed(told[0].mid(with + 5).section(": ", 0, 0));
    for (const QString& name : told[0].section(": ", -1).split(", "))
        plan.papers.push_back(&*std::ranges::find_if(kKinds, [&](const auto& kind) { return name == kind.name; }));
    static const QRegularExpression typed(
        "^(header|totals|line (\\d+)) ([\\w.]+) '(.*?)' (\\S+?)(, first '(.*)')?(, before the next)?$");
    for (QString line : told.mid(1)) {
        if (!line.startsWith("  ") || line.startsWith("   "))
            continue;
        TStep step;
        line = line.trimmed();
        if (const qsizetype at = line.indexOf(": "); at == 1) {
            step.paper = line.left(1).toInt() - 1;
            line = line.mid(3);
        }
        const auto is = [&](TDeed deed) {
            TStep other = step;
            other.deed = deed;
            other.detour = deed == TDeed::Menu && !line.endsWith(" at last");
            other.text = line.section(' ', 2, 2);
            if (line.section(' ', 3, 3) == "for")
                other.field = line.section(' ', 4, 4);
            for (other.part = kTotals; other.part < 20; other.part++)
                if (TStep bare = other; bare.paper = 0, bare.Told() == line)
                    return step = other, true;
            return false;
        };
        const auto field = typed.match(line);
        if (line.startsWith("made") && line.contains(", first '")) {
            step.wrong = line.section('\'', 1, 1);
            step.detour = 1;
            line = line.section(", first", 0, 0);
        }
        if (field.hasMatch()) {
            step.part = line.startsWith("header") ? kHeader
                : line.startsWith("totals")
                ? kTotals
                : field.captured(2).toInt();
            step.field = field.captured(3);
            step.text = field.captured(4);
            const auto key = std::ranges::find(kKeys, field.captured(5));
            step.key = TKey(key - std::begin(kKeys));
            step.early = field.hasCaptured(8);
            if (field.hasCaptured(6))
                step.wrong = field.captured(7).isEmpty() ? " " : field.captured(7), step.detour = 1;
            else if (std::ranges::any_of(plan.steps, [&](const TStep& each) {
                         return each.paper == step.paper && each.part == step.part && each.field == step.field;
                     }))
                step.detour = 1;
        } else if (std::ranges::none_of(kDeeds, is))
            RaiseWarning("What is this: " + line);
        else if (step.deed == TDeed::Make || step.deed == TDeed::Menu)
            ;
        else if (step.deed != TDeed::Save || step.paper == int(plan.papers.size()) - 1)
            step.detour = 1;
        plan.steps.push_back(step);
    }
    for (const TStep& gone : plan.steps)
        for (TStep& step : plan.steps)
            if (gone.deed == TDeed::Delete && std::tie(step.paper, step.part) == std::tie(gone.paper, gone.part))
                step.detour = 1;
    return plan;
}

QString TPlan::Shape() const
{
    QStringList shape;
    for (const TStep& step : steps)
        if (step.detour || step.early || step.key != TKey::Enter)
            shape += QString("%1 %2 %3").arg(int(step.deed)).arg(step.field).arg(int(step.key));
    return shape.join(',');
}

// ---- Twice the same document

namespace {
class TComparison {
public:
    explicit TComparison(const db::TestCase& company) : company(company) {}
    QString Difference(const TPlan& plan);  // nothing: the books are the same
    TPlan Shortest(TPlan plan, const QString& difference);
    TDetourClerk clerk;

private:
    TBooks Typed(const TPlan& plan, const std::vector<TStep>& steps);

    const db::TestCase& company;
    std::pair<QString, TBooks> last;  // what was typed straight
    QStringList tables;
};
}

// Those that a document has written so far, but for logs, and for books that keep what was corrected.
static QStringList WrittenTables()
{
    QStringList tables;
    TXQuery q;
    for (q.RecSQL(
             "select relname from pg_stat_xact_user_tables where n_tup_ins + n_tup_upd + n_tup_del > 0 and relname"
             " !~ 'log$|^korvanregistry$|^tbl(fatuno|muhagec|muhfis|muhmas|kasa|stokph|fatuvade|silinenkayitlar)$' "
             "order by 1");
         !q.Eof(); q.Next())
        tables += q.Fields(0).AsString();
    return tables;
}

// All that they say, but for keys, places, times and who said a price, and how. NULL, blank and 0 say nothing.
static TBooks ReadAll(const QStringList& tables)
{
    static const QString line =
        "select (select string_agg(key || ' ' || case when value ~ '^-?\\d+\\.\\d+$' then"
        " trim_scale(round(value::numeric, 4))::text else value end, ', ' order by key)"
        " from jsonb_each_text(to_jsonb(t) - '{%2}'::text[]) where value is not null and value !~ '^[ 0.]*$' and not"
        " (key in ('l_yedek9', 'yedek13') and value > '0') and"  // a parcel is -1, what it holds names its row
        " key !~ 'inc_?key|geniskoran|iadesirano|^(surum|fiyatesasi|esaskuru|kolipayi|soyleyen|sira|malsirasi|"
        "stra_(sip|irs)kont|kayittarihi|duzeltme.*)$')"
        " from "
        "%1 t"
        " where %3 order by 1";
    // What stands beside the line of a waybill is as its last save wrote it, whatever invoices have taken of it since.
    static const QString ofInvoices =
        "not exists (select from tblsthar l where l.inckeyno = t.refinckeyno and "
        "t.tablotipi = 1 and l.sthar_ftirsip not"
        " in ('1', '2'))";
    const TBooks all = ReadBooks();
    TBooks books;
    for (const char* name : {"ledger", "cash", "stock"})
        if (const auto book = all.find(name); book != all.end())
            books.insert(*book);
    TXQuery rows;
    // what falls due on the day of its document is said by that
    for (rows.RecSQL(
             "select concat_ws(' ', fkod, fatirsno, ckod, odemegunu, trim_scale(sum(tutar))) from tblfatuvade v"
             " where exists (select from tblfatuvade o where (o.fkod, o.fatirsno, o.ckod) = (v.fkod, v.fatirsno,"
             " v.ckod) and o.odemegunu <> v.odemegunu) group by fkod, fatirsno, ckod, odemegunu order by 1");
         !rows.Eof(); rows.Next())
        books["due"] += rows.Fields(0).AsString();
    for (rows.RecSQL("select concat_ws(' ', trim_scale(sum(masrafpayi1)), trim_scale(sum(masrafpayi2)),"
                     " trim_scale(sum(masrafpayi3))) from tblsthar");
         !rows.Eof(); rows.Next())
        books["costs of lines"] += rows.Fields(0).AsString();
    // At home says nothing, or X. Lines are due with all. Those of an order name their places in the offer; and an
    // order that was made of one has the day of the offer's prices until somebody passes its date.
    for (const QString& table : tables)
        for (rows.RecSQL(line.arg(table,
                 table.startsWith("tblsipa")                             ? "vade_tarihi,i_yedek8,fiyattarihi,c_yedek6"
                     : table == "tblteklifmas"                           ? "c_yedek6"
                     : table.contains(QRegularExpression("tra$|sthar$")) ? "vade_tarihi"
                                                                         : "",
                 table == "tblkalemdetay" ? ofInvoices : "true"));
             !rows.Eof(); rows.Next())
            books[table] += rows.Fields(0).AsString();
    return books;
}

TBooks TComparison::Typed(const TPlan& plan, const std::vector<TStep>& steps)
{
    company.Undo();
    if (!plan.Settings().isEmpty())
        Database().run(plan.Settings().toStdString());
    RefreshFatParams(), ForgetParamQueries(), NeededSession().ParamDoldur();
    const TPreparedAnswers answers(clerk.Answers());
    std::vector<TAltFat> kinds;
    for (const TDocumentKind* each : plan.papers)
        kinds.push_back(each->kind);
    const QString why = clerk.Type(kinds, steps);
    if (const char* show = getenv("SHOW")) {
        TXQuery q;
        for (q.RecSQL(show); !q.Eof(); q.Next())
            std::printf("      | %s\n", qPrintable(q.Fields(0).AsString()));
    }
    if (!why.isEmpty())
        return {{" clerk", {why + ": " + clerk.told.join(" | ").simplified()}}};
    tables += WrittenTables();
    tables.removeDuplicates();
    return ReadAll(tables);
}

// That a term or a discount was typed is no difference in itself: who types another one first, and then what had stood
// there, has typed it. Nor is it what sources had agreed of a cost that somebody typed since, that somebody else had
// paid, or that an order has its goods back. What follows from it shows in the figures.
static void DropTypedMarks(TBooks& books)
{
    static const QRegularExpression mark(R"x("((Typed\w+|AgreedCost\w+|PaidOnTermsOf)":[^,}]*|GivenUp":\{[^}]*\}),?)x"),
        comma(",}"), nothing(R"(externalrefid \{\}(, )?)");
    for (auto& [name, lines] : books)
        lines.replaceInStrings(mark, {}).replaceInStrings(comma, "}").replaceInStrings(nothing, {});
}

// A waybill that invoices take goods of shares its costs and rounded discounts among what is left. So a kuruş may stand
// with another part of the same line; and the first line takes what rounding leaves of a discount, whichever that is.
static bool SameToTheKurus(const QString& one, const QString& other)
{
    static const QRegularExpression shared("^(sthar_[bn]f|masrafpayi\\d|(?:gen|sat)(?:dov)?isk\\d) (\\S+)$");
    const QStringList parts = one.split(", "), others = other.split(", ");
    return std::ranges::equal(parts, others, [](const QString& a, const QString& b) {
        const auto x = shared.match(a), y = shared.match(b);
        return a == b
            || (x.hasMatch() && x.captured(1) == y.captured(1)
                && std::abs(x.captured(2).toDouble() - y.captured(2).toDouble()) < 0.0101);
    });
}
static void TakeSameToTheKurus(const QStringList& straight, QStringList& found)
{
    QStringList others = straight;
    for (const QString& line : found)
        others.removeOne(line);
    for (QString& line : found)
        if (!straight.contains(line))
            if (const auto same = std::ranges::find_if(
                    others, [&](const QString& other) { return SameToTheKurus(line, other); });
                same != others.end()) {
                line = *same;
                others.erase(same);
            }
}

QString TComparison::Difference(const TPlan& plan)
{
    std::vector<TStep> detoured = plan.steps;
    for (TStep& step : detoured)
        if (!step.wrong.isEmpty())
            step.text = step.wrong.trimmed();
    TPlan straight{.papers = plan.papers, .steps = plan.Straight(), .feature = plan.feature, .settings = plan.settings};
    TBooks found;
    for (QStringList before{"none"}; before != tables; found = Typed(plan, detoured)) {  // each reads the same tables
        if (const QString told = straight.Told() + plan.Settings() + tables.join(' '); last.first != told)
            last = {told, Typed(plan, straight.steps)};
        before = tables;
    }
    for (const TBooks* stopped : std::initializer_list<const TBooks*>{&last.second, &found})
        if (stopped->contains(" clerk"))
            return (stopped == &found ? "detoured: " : "straight: ") + stopped->at(" clerk")[0];
    for (TBooks* books : {&last.second, &found}) {
        DropTypedMarks(*books);
        if (plan.feature)  // it counts as on the day on which the first line was typed
            for (auto& [name, lines] : *books)
                lines.replaceInStrings(QRegularExpression("(kosul|fiyat)tarihi [^,]*(, )?"), {});
    }
    for (const char* table : {"tblsthar", "tblkalemdetay", "tblsipatra", "tbltekliftra"})
        TakeSameToTheKurus(last.second[table], found[table]);
    return ::Difference(last.second, found);
}

// The table and the columns of the first difference: a shorter way must lead to the same.
static QString FaultOf(const QString& difference)
{
    QStringList parts;
    const QString line = difference.section('\n', 0, 0).trimmed();
    if (!line.contains("' instead of '"))
        return line;
    for (const QString& side : line.section(": ", 1).split("' instead of '"))
        for (const QString& value : side.split(", "))
            parts += QString(value).remove('\'').section(' ', 0, 0);
    parts.removeAll(QString());
    parts.sort();
    parts.removeDuplicates();
    return line.section(": ", 0, 0) + ": " + parts.join(' ');
}

// Without each detour, field and line that the fault does not need, and with Enter wherever it will do.
TPlan TComparison::Shortest(TPlan plan, const QString& difference)
{
    const QString fault = FaultOf(difference);
    const auto attempt = [&](const std::function<void(TPlan&)>& change) {
        TPlan shorter = plan;
        change(shorter);
        if (shorter.steps.size() == plan.steps.size() && shorter.Told() == plan.Told())
            return;
        for (const QString& line : Difference(shorter).split('\n', Qt::SkipEmptyParts))
            if (FaultOf(line) == fault)
                return void(plan = shorter);
    };
    for (int detour = plan.detours; detour > 0; detour--)
        attempt([&](TPlan& shorter) {
            std::erase_if(
                shorter.steps, [&](const TStep& step) { return step.detour == detour && step.wrong.isEmpty(); });
            for (size_t i = 0; i < shorter.steps.size(); i++) {
                if (TStep& step = shorter.steps[i]; step.detour == detour)
                    step.detour = 0, step.wrong.clear();
                if (shorter.steps[i].early == detour && i + 1 < shorter.steps.size()) {
                    shorter.steps[i].early = 0;
                    std::swap(shorter.steps[i], shorter.steps[i + 1]);
                }
            }
        });
    for (int paper = int(plan.papers.size()) - 1; paper > 0; paper--)
        attempt([&](TPlan& shorter) {
            std::erase_if(shorter.steps, [&](const TStep& step) { return step.paper >= paper; });
        });
    std::set<std::pair<int, int>> parts;
    for (const TStep& step : plan.steps)
        parts.emplace(step.paper, step.part);
    for (const auto& [paper, part] : parts)
        if (part != kHeader)
            attempt([&, paper = paper, part = part](TPlan& shorter) {
                std::erase_if(shorter.steps, [&](const TStep& step) {
                    return step.paper == paper && step.part == part && step.deed != TDeed::Look;
                });
            });
    std::set<std::tuple<int, int, QString>> fields;
    for (const TStep& step : plan.steps)
        if (step.deed == TDeed::Type)
            fields.emplace(step.paper, step.part, step.field);
    for (const auto& [paper, part, field] : fields)
        if (!QStringList{"Numara", "CariKod", "Kod", "Miktar"}.contains(field))
            attempt([&, paper = paper, part = part, field = field](TPlan& shorter) {
                std::erase_if(shorter.steps, [&](const TStep& step) {
                    const bool isGiven = step.deed == TDeed::Menu && step.text.startsWith(field + '=');
                    return step.paper == paper && (isGiven || (step.part == part && step.field == field));
                });
            });
    for (size_t i = 0; i < plan.steps.size(); i++)
        attempt([&](TPlan& shorter) { shorter.steps[i].key = TKey::Enter; });
    return plan;
}

// ---- The company

// Customers and suppliers differ in their terms; the dollar is worth something else each day.
static void Prepare()
{
    const auto run = [](const QString& sql) { Database().run(sql.toStdString()); };
    const auto copy = [&](const char* code, const char* of, const char* terms) {
        for (const char* table : {"tblcasabit", "tblcasabitek"})
            run(QString("delete from %1 where cari_kod = '%2'; insert into %1 select (jsonb_populate_record(t,"
                        " '{\"cari_kod\": \"%2\"}')).* from %1 t where cari_kod = '%3'")
                    .arg(table, code, of));
        run(QString("update tblcasabit set %1 where cari_kod = '%2'").arg(terms, code));
    };
    copy("120003", "120001", "vade_gunu = 0");
    copy("120004", "120001", "vade_gunu = 60, iskonto_orani = 10, liste_fiati = 2");
    copy("320002", "320001", "vade_gunu = 15, iskonto_orani = 2");
    for (const char* table : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
        run(QString("update %1 set kdv_sorulsun = 'E', doviz_takip = 'E', doviz_takip_hangisi = 1, aciklama = 'E',"
                    " fat_altm1_varmi = 'E', fat_altm1_tanim = 'NAKLİYE', fat_altm2_varmi = 'E',"
                    " fat_altm2_tanim = 'TEVKİFAT', mal_fazlasi_iskonto = 'E', kdvdegis = 'E', fiat_degisim = 'E'")
                .arg(table));
    run("update tblparam set doviz_takibi = 'E', seri_takibi = 'H'");  // with them nobody changes many quantities
    // what is sold for lira is bought for two thirds of it; chairs and flour are in dollars
    run("update tblstokfiat set fiyat1 = 12, fiyatdoviztipi = 1 where stokkodu in ('STK-002', 'STK-005');"
        "update tblstsabit set sat_dov_tip = 1, alis_dov_tip = 1 where stok_kodu in ('STK-002', 'STK-005');"
        "insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr) select stokkodu,"
        " 'A', bastar, sube_kodu, round(fiyat1 * 2 / 3, 2), fiyatdoviztipi, olcubr from tblstokfiat where a_s = 'S';"
        "update tblstokfiat set fiyat2 = round(fiyat1 * 0.9, 2); update tblstsabit set satis_fiat1 = 110, satis_fiat2 "
        "= 95");
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        run(QString("update %1 set fat_siparis_takibi = 'E', irssaklansin = 'E', irsaliyeparcalama = 'E', irskn = 'H',"
                    " ssipmaz = 'E', asipmaz = 'E', sipkn = 'H'")
                .arg(table));
    TArchiveSettings archive = ReadArchiveSettings();
    for (auto& kind : archive.kinds)
        kind->Aktif = true, kind->GunLimiti = 365;
    SaveArchiveSettings(archive);
    run("delete from doviz; insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) select"
        " current_date - day, 1, rate, rate, rate, rate from (select day, 40 - day / 8.0 rate from"
        " generate_series(0, 60) day) r");
    if (const char* settings = getenv("SETTINGS"))
        run(settings);
    RefreshFatParams();
    TSampleDocument offer(afSatTeklif);  // whose lines are fetched into others
    offer.Head("990", "120003");
    for (const char* stock : {"STK-001", "STK-002", "STK-003", "STK-005"})
        offer.Line(stock, 7, 55);
    CHECK(offer.Save() || offer.Tell());
}

static void CompareKnown(TComparison& comparison)
{
    static const TDocumentKind slip{"issue slip", afAmbarC, {}};
    std::vector<TPlan> plans;
    for (const TKnownDetour& known : KnownDetours()) {
        const auto* kind = std::ranges::find_if(
            kKinds, [&](const TDocumentKind& each) { return !qstrcmp(each.name, known.kind); });
        plans.push_back({.papers = {kind == std::end(kKinds) ? &slip : kind},
            .steps = known.steps,
            .detours = 1,
            .settings = known.settings});
    }
    for (const char* told : kToldDetours)
        plans.push_back(PlanOf(told));
    for (const TPlan& plan : plans) {
        const QString difference = comparison.Difference(plan);
        failures += !difference.isEmpty();
        if (!difference.isEmpty())
            std::printf("%s\n%s\n", qPrintable(plan.Told()), qPrintable(difference));
    }
}

static void Compare(TComparison& comparison, unsigned seed)
{
    const TPlan plan = TPlanner(seed).Plan();
    const QString difference = comparison.Difference(plan);
    if (difference.isEmpty())
        return;
    failures++;
    if (comparison.clerk.aloud)
        std::printf("%s\n%s\n", qPrintable(plan.Told()), qPrintable(difference));
    static std::map<QString, unsigned> known;
    const TPlan shortest = comparison.Shortest(plan, difference);
    const auto [same, isNew] = known.emplace(shortest.Shape(), seed);
    if (!isNew)
        return void(std::printf("%u: as %u\n", seed, same->second));
    std::printf("%u: %s\n%s\n", seed, qPrintable(shortest.Told()), qPrintable(comparison.Difference(shortest)));
}

int main(int count, char** arguments)
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    {
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        Prepare();
    }
    const db::TestCase company(database);
    TBasisClass* const session = InvoiceModule()->OpenSession({"demo", "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    if (count > 1 && QString(arguments[1]).contains('.')) {
        const SessionScope inForce(session);
        TComparison comparison(company);
        comparison.clerk.aloud = count == 2;
        for (int i = 1; i < count; i++) {
            QFile file(arguments[i]);
            CHECK(file.open(QFile::ReadOnly));
            std::printf(
                "%s\n%s", arguments[i], qPrintable(comparison.Difference(PlanOf(QString::fromUtf8(file.readAll())))));
        }
        comparison.clerk.Close();
    } else {
        const SessionScope inForce(session);
        const std::vector<std::string> numbers(arguments + 1, arguments + count);
        const unsigned first = numbers.empty() ? 1 : unsigned(std::stoi(numbers[0])),
                       seeds = numbers.size() < 2 ? 28 : unsigned(std::stoi(numbers[1]));
        TComparison comparison(company);
        comparison.clerk.aloud = getenv("ALOUD");
        if (numbers.empty()) {
            CompareKnown(comparison);
            for (unsigned feature = 1; feature <= Features().size(); feature++)
                for (unsigned seed = 1; seed <= 2; seed++)
                    Compare(comparison, feature * 1000000 + seed);
        }
        for (unsigned seed = first; seed < first + seeds; seed++) {
            Compare(comparison, seed);
            if (const unsigned done = seed - first + 1; done % 100 == 0)
                std::printf("%u documents\n", done);
        }
        comparison.clerk.Close();
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
