// Documents of all kinds are typed twice: once straight through, and once by detours, with wrong customers, dates,
// goods and quantities that are put right later, lines that go again, looks at other pages, and saves between. Whatever
// key ended a field, the books are the same in the end.
//
//     detours_test           some documents
//     detours_test 7 500     500 seeds from 7 on: each fault is told by the shortest way to it
//     ALOUD=1 detours_test 7 1   says after each step where the clerk stands
//
// Whatever else may be typed is a row of HeaderEntries, LineEntries or kTotalsEntries; another deed is a TDeed of the
// clerk. Every table that a document writes is compared.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/entry/exports.h"
#include "module/invoice/form/tests/known_detours.h"
#include "module/invoice/posting/tests/books.h"
#include "platform/database/test_database.h"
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

struct TEntry {  // what may be typed into a field
    const char* field;
    QStringList texts;
    int often = 4;  // of 4 documents or lines
};

struct TPlan {
    const TDocumentKind* kind = nullptr;
    std::vector<TStep> steps;
    int detours = 0;
    QString settings = {};  // of the company

    std::vector<TStep> Straight() const;
    QString Told() const;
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
    {"return of a customer", afAFat, kCustomers, {"İade"}}};

static std::vector<TEntry> HeaderEntries(const TDocumentKind& kind)
{
    return {{"Numara", {"71", "72", "75"}}, {"CariKod", kind.parties}, {"Tarih", {Day(0), Day(1), Day(10), Day(40)}, 2},
        {"Tipi", kind.types,
            kind.IsReturn()            ? 4
                : kind.types.isEmpty() ? 0
                                       : 2},
        {"fiilitarihi", {Day(0), Day(2), Day(5)}, 1}, {"KDVDahil", {"", "x"}, 2}, {"Aciklama", {"acele", "yarın"}, 1}};
}
// A typed rate is offered to the next line: all have theirs, or none.
static std::vector<TEntry> LineEntries(bool dollars, bool rates, bool back)
{
    return {{"Kod", dollars ? QStringList{"STK-002", "STK-005"} : QStringList{"STK-001", "STK-003"}},
        {"Miktar", {"1", "3", "10", "12"}}, {"Fiyat", {"100", "80,5", "12,34"}, dollars ? 0 : 3},
        {"IadeMlyt", {"40", "50"}, back ? 4 : 0}, {"Iskonto1", {"10", "7,5"}, 1},
        {"DovFiyat", {"5", "7,25"}, dollars ? 2 : 0}, {"DovKur", {"41", "39,5"}, dollars && rates ? 4 : 0},
        {"Malfazlasi", {"1", "2"}, 1}, {"SatKDV", {"1", "10", "20"}, 1}};
}
static const std::vector<TEntry> kTotalsEntries{
    {"GenIsk1__2", {"10", "3"}, 1}, {"altm1", {"50", "12,34"}, 1}, {"altm2", {"-1"}, 1}, {"Vadegun", {"10", "45"}, 1}};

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
    explicit TPlanner(unsigned seed) : dice(seed) {}
    TPlan Plan();

private:
    void Add(int part, const std::vector<TEntry>& entries);
    void Err();
    void AddLine();
    void SaveLater();
    void Insert(size_t after, TStep step);
    size_t Boundary(size_t from);
    TKey AnyKey(int part) { return TKey(dice.Roll(part == kTotals ? 7 : 6)); }
    const std::vector<TEntry>& Entries(int part) const
    {
        return part == kHeader ? header : part == kTotals ? kTotalsEntries : line;
    }

    TDice dice;
    TPlan plan;
    std::vector<TEntry> header, line;
    int lines = 0;
};
}

void TPlanner::Add(int part, const std::vector<TEntry>& entries)
{
    for (const TEntry& entry : entries)
        if (dice.Toss(entry.often, 4))
            plan.steps.push_back(
                {.part = part, .field = entry.field, .text = dice.Any(entry.texts), .key = AnyKey(part)});
}

// The next place from there on where no line is half typed.
size_t TPlanner::Boundary(size_t from)
{
    while (from < plan.steps.size() && plan.steps[from].part > 0 && plan.steps[from].part == plan.steps[from - 1].part)
        from++;
    return from;
}

void TPlanner::Insert(size_t at, TStep step)
{
    step.detour = plan.detours;
    step.key = AnyKey(step.part);
    plan.steps.insert(plan.steps.begin() + long(at), std::move(step));
}

// Something else is typed first, and what belongs there later. Other goods have other prices: the line is typed anew.
void TPlanner::Err()
{
    const size_t place = size_t(dice.Roll(int(plan.steps.size())));
    TStep& step = plan.steps[place];
    if (step.deed != TDeed::Type || step.detour || step.field == "Numara")
        return;
    const auto entry = std::ranges::find_if(
        Entries(step.part), [&](const TEntry& each) { return step.field == each.field; });
    const QString& wrong = dice.Any(entry->texts);
    if (wrong == step.text)
        return;
    step.detour = ++plan.detours;
    step.wrong = wrong.isEmpty() ? " " : wrong;
    const TStep right{.part = step.part, .field = step.field, .text = step.text};
    std::vector<TStep> again{right};
    if (step.field == "Kod")
        for (const TStep& each : plan.steps)
            if (each.part == right.part && each.deed == TDeed::Type && each.field != "Kod"
                && (!each.detour || !each.wrong.isEmpty()))
                again.push_back({.part = each.part, .field = each.field, .text = each.text});
    size_t at = dice.Toss(1, 3) && right.field != "Kod"
        ? place + 1
        : Boundary(place + 1 + size_t(dice.Roll(int(plan.steps.size() - place))));
    for (const TStep& each : again)
        Insert(at++, each);
}

// One that nobody wants.
void TPlanner::AddLine()
{
    plan.detours++;
    size_t at = Boundary(size_t(dice.Roll(int(plan.steps.size()))));
    const auto first = std::ranges::find_if(plan.steps, [](const TStep& step) { return step.part > 0; });
    at = std::max(at, size_t(first - plan.steps.begin()));
    const int unwanted = ++lines;
    for (const TEntry& entry : line)
        if (dice.Toss(entry.often, 4))
            Insert(at++, {.part = unwanted, .field = entry.field, .text = dice.Any(entry.texts)});
    Insert(
        Boundary(at + size_t(dice.Roll(int(plan.steps.size() - at + 1)))), {.deed = TDeed::Delete, .part = unwanted});
}

// The customer of a saved document is no field any more, and a new date brings it new prices.
void TPlanner::SaveLater()
{
    bool corrected = false;
    for (TStep& step : plan.steps | std::views::reverse) {
        corrected |= step.field == "CariKod";
        if (corrected && step.deed == TDeed::Save)
            step.deed = TDeed::Look;
        if (corrected && step.part == kTotals)
            step.key = TKey::Enter;
    }
}

TPlan TPlanner::Plan()
{
    plan.kind = &dice.Any(kKinds, std::size(kKinds));
    header = HeaderEntries(*plan.kind);
    line = LineEntries(dice.Toss(1, 3), dice.Toss(1, 3), plan.kind->kind == afAFat && plan.kind->IsReturn());
    Add(kHeader, header);
    for (const int wanted = 1 + dice.Roll(3); lines < wanted;)
        Add(++lines, line);
    Add(kTotals, kTotalsEntries);
    const int wanted = 1 + dice.Roll(5);
    for (int i = 0; i < wanted; i++)
        switch (dice.Roll(8)) {
        case 0: AddLine(); break;
        case 1:
        case 2: {
            static constexpr TDeed deeds[] = {TDeed::Look, TDeed::Look, TDeed::Save, TDeed::SetAside};
            const TDeed deed = dice.Any(deeds, std::size(deeds));
            const auto first = std::ranges::find_if(plan.steps, [](const TStep& step) { return step.part > 1; });
            const size_t from = size_t(first - plan.steps.begin()), left = plan.steps.size() - from;
            plan.detours++;
            Insert(Boundary(from + size_t(dice.Roll(int(left) + 1))),
                {.deed = deed, .part = deed == TDeed::Look ? dice.Roll(2) - 1 : kHeader});
            break;
        }
        default: Err();
        }
    SaveLater();
    return plan;
}

std::vector<TStep> TPlan::Straight() const
{
    std::vector<TStep> straight;
    for (const TStep& step : steps)
        if (!step.detour || !step.wrong.isEmpty())
            straight.push_back({.part = step.part, .field = step.field, .text = step.text});
    return straight;
}

QString TPlan::Told() const
{
    QStringList told{kind->name};
    for (const TStep& step : steps)
        told += "  " + step.Told() + (step.wrong.isEmpty() ? "" : ", first '" + step.wrong.trimmed() + '\'');
    return told.join('\n');
}

QString TPlan::Shape() const
{
    QStringList shape;
    for (const TStep& step : steps)
        if (step.detour || step.key != TKey::Enter)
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
    for (q.RecSQL("select relname from pg_stat_xact_user_tables where n_tup_ins + n_tup_upd + n_tup_del > 0 and relname"
                  " !~ 'log$|^korvanregistry$|^tbl(fatuno|muhagec|muhfis|muhmas|kasa|stokph)$' order by 1");
         !q.Eof(); q.Next())
        tables += q.Fields(0).AsString();
    return tables;
}

// All that they say, but for keys, places and times. NULL, blank and 0 say nothing.
static TBooks ReadAll(const QStringList& tables)
{
    static const QString line =
        "select (select string_agg(key || ' ' || case when value ~ '^-?\\d+\\.\\d+$' then"
        " trim_scale(round(value::numeric, 4))::text else value end, ', ' order by key)"
        " from jsonb_each_text(to_jsonb(t)) where value is not null and value !~ '^[ 0.]*$' and"
        " key !~ 'inc_?key|^(surum|sira|stra_(sip|irs)kont|kayittarihi|duzeltme.*)$') from %1 t"
        " order by 1";
    const TBooks all = ReadBooks();
    TBooks books;
    for (const char* name : {"ledger", "cash", "stock"})
        if (const auto book = all.find(name); book != all.end())
            books.insert(*book);
    TXQuery rows;
    for (const QString& table : tables)
        for (rows.RecSQL(line.arg(table)); !rows.Eof(); rows.Next())
            books[table] += rows.Fields(0).AsString();
    return books;
}

TBooks TComparison::Typed(const TPlan& plan, const std::vector<TStep>& steps)
{
    company.Undo();
    if (!plan.settings.isEmpty())
        Database().run(plan.settings.toStdString());
    RefreshFatParams(), ForgetParamQueries();
    const TPreparedAnswers answers(clerk.Answers());
    const QString why = clerk.Type(plan.kind->kind, steps);
    if (!why.isEmpty())
        return {{" clerk", {why + ": " + clerk.told.join(" | ").simplified()}}};
    tables += WrittenTables();
    tables.removeDuplicates();
    return ReadAll(tables);
}

QString TComparison::Difference(const TPlan& plan)
{
    std::vector<TStep> detoured = plan.steps;
    for (TStep& step : detoured)
        if (!step.wrong.isEmpty())
            step.text = step.wrong.trimmed();
    TPlan straight{.kind = plan.kind, .steps = plan.Straight(), .settings = plan.settings};
    TBooks found;
    for (QStringList before{"none"}; before != tables; found = Typed(plan, detoured)) {  // each reads the same tables
        if (const QString told = straight.Told() + plan.settings + tables.join(' '); last.first != told)
            last = {told, Typed(plan, straight.steps)};
        before = tables;
    }
    for (const TBooks* stopped : std::initializer_list<const TBooks*>{&last.second, &found})
        if (stopped->contains(" clerk"))
            return (stopped == &found ? "detoured: " : "straight: ") + stopped->at(" clerk")[0];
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
            for (TStep& step : shorter.steps)
                if (step.detour == detour)
                    step.detour = 0, step.wrong.clear();
        });
    std::set<int> parts;
    for (const TStep& step : plan.steps)
        parts.insert(step.part);
    for (const int part : parts)
        if (part != kHeader)
            attempt([&](TPlan& shorter) {
                std::erase_if(
                    shorter.steps, [&](const TStep& step) { return step.part == part && step.deed != TDeed::Look; });
            });
    std::set<std::pair<int, QString>> fields;
    for (const TStep& step : plan.steps)
        if (step.deed == TDeed::Type)
            fields.emplace(step.part, step.field);
    for (const auto& [part, field] : fields)
        if (!QStringList{"Numara", "CariKod", "Kod", "Miktar"}.contains(field))
            attempt([&, part = part, field = field](TPlan& shorter) {
                std::erase_if(
                    shorter.steps, [&](const TStep& step) { return step.part == part && step.field == field; });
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
    copy("120004", "120001", "vade_gunu = 60, iskonto_orani = 10");
    copy("320002", "320001", "vade_gunu = 15, iskonto_orani = 2");
    for (const char* table : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
        run(QString("update %1 set kdv_sorulsun = 'E', doviz_takip = 'E', doviz_takip_hangisi = 1, aciklama = 'E',"
                    " fat_altm1_varmi = 'E', fat_altm1_tanim = 'NAKLİYE', fat_altm2_varmi = 'E',"
                    " fat_altm2_tanim = 'TEVKİFAT', mal_fazlasi_iskonto = 'E', kdvdegis = 'E'")
                .arg(table));
    run("update tblparam set doviz_takibi = 'E'");
    // what is sold for lira is bought for two thirds of it; chairs and flour are in dollars
    run("update tblstokfiat set fiyat1 = 12, fiyatdoviztipi = 1 where stokkodu in ('STK-002', 'STK-005');"
        "update tblstsabit set sat_dov_tip = 1, alis_dov_tip = 1 where stok_kodu in ('STK-002', 'STK-005');"
        "insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr) select stokkodu,"
        " 'A', bastar, sube_kodu, round(fiyat1 * 2 / 3, 2), fiyatdoviztipi, olcubr from tblstokfiat where a_s = 'S'");
    run("delete from doviz; insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) select"
        " current_date - day, 1, rate, rate, rate, rate from (select day, 40 - day / 8.0 rate from"
        " generate_series(0, 60) day) r");
}

static void CompareKnown(TComparison& comparison)
{
    static const TDocumentKind slip{"issue slip", afAmbarC, {}};
    for (const TKnownDetour& known : KnownDetours()) {
        const auto* named = std::ranges::find_if(
            kKinds, [&](const TDocumentKind& each) { return !qstrcmp(each.name, known.kind); });
        const TDocumentKind* const kind = named == std::end(kKinds) ? &slip : named;
        const TPlan plan{.kind = kind, .steps = known.steps, .detours = 1, .settings = known.settings};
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
    {
        const SessionScope inForce(session);
        const std::vector<std::string> numbers(arguments + 1, arguments + count);
        const unsigned first = numbers.empty() ? 1 : unsigned(std::stoi(numbers[0])),
                       seeds = numbers.size() < 2 ? 40 : unsigned(std::stoi(numbers[1]));
        TComparison comparison(company);
        comparison.clerk.aloud = getenv("ALOUD");
        if (numbers.empty())
            CompareKnown(comparison);
        for (unsigned seed = first; seed < first + seeds; seed++)
            Compare(comparison, seed);
        comparison.clerk.Close();
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
