// Random documents that move one stock: bought, sold, given back by waybill and by invoice, moved to another warehouse,
// waiting there for approval, approved, given up, invoiced, opened and confirmed again. What is there and what it costs
// is compared with a model that counts piece by piece. An argument chooses other documents.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/logistics/engine/warehouse/transfer_approval.h"
#include "platform/database/test_database.h"
#include <random>

static constexpr char kStock[] = "MOD-001";

// ---- The model: pieces with their prices, the oldest first

struct TModel {
    // Both lists grow at the back. FIFO gives away from the front, LIFO from the back. After 2
    // pieces at 10 and 1 at 40, one that leaves turns fifo into {10, 40} with a mean of 25, and
    // lifo into {10, 10} with a mean of 10.
    std::vector<double> fifo, lifo;
    double average = 0, pieces = 0;            // moving; of the last ones, where none is left
    double value = 0, counted = 0;             // weighted
    double newest = 0;                         // what was bought last: the cost of goods that are sold out
    std::map<int, int> there{{1, 0}, {2, 0}};  // by warehouse
    void Come(int quantity, double price, int depot, bool bought = true)
    {
        fifo.insert(fifo.end(), size_t(quantity), price);
        lifo.insert(lifo.end(), size_t(quantity), price);
        // Two pieces at 10 and then three at 20 give (20 + 60) / 5 = 16. With no pieces left the
        // old average weighs nothing, and the new price stands alone. The quantity must be
        // positive, or the division has no divisor.
        average = (average * pieces + price * quantity) / (pieces + quantity);
        pieces += quantity;
        value += quantity * price;
        counted += quantity;
        // A customer's return has a cost but is no purchase, so it sets this price only while
        // there is none.
        if (bought || newest == 0)
            newest = price;
        there[depot] += quantity;
    }
    // The lists must hold at least this many pieces, since erasing past their end is undefined.
    // They do: pieces is the stock of both warehouses plus what waits for approval, and Step draws
    // no more than one warehouse has. Value and counted stay, because a sale does not change the
    // weighted average.
    void Leave(int quantity, int depot)
    {
        fifo.erase(fifo.begin(), fifo.begin() + quantity);
        lifo.resize(lifo.size() - size_t(quantity));
        pieces -= quantity;
        there[depot] -= quantity;
    }
    void ToSupplier(int quantity, double price, int depot)  // what it cost is given back
    {
        Leave(quantity, depot);
        value -= quantity * price;
        counted -= quantity;
    }
    double Mean(const std::vector<double>& prices) const
    {
        double sum = 0;
        for (const double price : prices)
            sum += price;
        return prices.empty() ? newest : sum / double(prices.size());
    }
};

// ---- The documents

class TClerk {
public:
    explicit TClerk(unsigned seed) : random(seed) {}
    void Work(int steps);
private:
    struct TWaiting {  // a transfer
        QString number;
        int quantity, from, to;
    };
    struct TWaybill {
        TAltFat kind;
        QString number;
        QDateTime day;
    };
    // Both ends are included. The standard leaves the algorithm of the distribution open, so a
    // seed repeats its documents only with the same library.
    int Any(int from, int to) { return std::uniform_int_distribution(from, to)(random); }
    // One counter serves all kinds of documents, so numbers do not repeat: K00000000000001, then
    // K00000000000002.
    QString Next() { return QString("K%1").arg(++last, 14, 10, QChar('0')); }
    void Save(TSampleDocument& d, bool fresh = true);
    void Trade(TAltFat kind, TFatTip type, int quantity, double price, int depot, double cost = 0);
    void Transfer(int quantity, int from, bool waits);
    void Approve(const TWaiting& transfer, bool approve);
    void GiveUp(const TWaiting& transfer);
    void Bill(const TWaybill& waybill);
    void ConfirmAgain(TAltFat kind, const QString& number);
    void Step();
    void Compare();

    std::mt19937 random;
    int last = 0;
    // Step adds a day before each document, so 120 steps end 580 days ago. More than 700 steps
    // would pass today, the day for which Compare asks the costs.
    QDateTime day = Today().addDays(-700);  // each document has its own
    TModel model;
    std::vector<TWaiting> waiting;
    std::vector<TWaybill> open;
    // What ConfirmAgain may draw from. Transfers that wait are not entered, and Bill takes an
    // invoiced waybill out.
    std::vector<std::pair<TAltFat, QString>> all;
    QString doing;
};

void TClerk::Save(TSampleDocument& d, bool fresh)
{
    const ProgramScope program(KindProgram(d.fat.FAltFat));
    if (!d.Save())
        std::printf("%s: ", qPrintable(doing)), failures++, d.Tell();
    else if (fresh)
        all.emplace_back(d.fat.FAltFat, QString(d.fat.Ust.FatIrs_No));
}

void TClerk::Trade(TAltFat kind, TFatTip type, int quantity, double price, int depot, double cost)
{
    TSampleDocument d(kind);
    // A return turns the parties round: a purchase document of type ftIade comes from a customer
    // (120001), a sales document of that type goes to a supplier (320001).
    const bool supplier = (kind == afAFat || kind == afAIrs) != (type == ftIade);
    d.fat.Ust.Tarih = d.fat.Ust.Entegre_Trh = day;
    const QString number = Next();
    d.Head(qPrintable(number), supplier ? "320001" : "120001");
    d.fat.Ust.Tipi = type;
    d.Line(kStock, quantity, price);
    d.fat.FGnlKalemler.IlkKalem()->DEPO_KODU = int16_t(depot);
    d.fat.FGnlKalemler.IlkKalem()->STra_IAF = cost;
    Save(d);
    if (kind == afAIrs || kind == afSIrs)
        open.push_back({kind, number, day});
}

void TClerk::Transfer(int quantity, int from, bool waits)
{
    // The setting decides whether the next transfer waits, so it is written before each one, and
    // the parameters are read again before the document is made.
    Database().run(Sql("update tblsfatuprm set iskonto3_oranlansin=%1", waits ? 'E' : 'H').toStdString());
    RefreshFatParams();
    TSampleDocument d(afLokalDepo);
    d.fat.Ust.Tarih = d.fat.Ust.FiiliTarih = day;
    const QString number = Next();
    d.Head(qPrintable(number));
    d.fat.Ust.Cari = {};
    // A part of the goods may go as free ones: of 6 pieces with 2 free the line says 4 and
    // STra_MALFISK 2. All 6 change the warehouse, and the model's costs do not change, whatever
    // price is typed.
    const int free = Any(0, quantity);
    d.Line(kStock, quantity - free, Any(1, 999));  // whatever somebody types as its price
    if (Any(0, 1))                                 // or what the goods cost, which purchases change
        d.fat.FGnlKalemler.IlkKalem()->STra_IAF = d.fat.FGnlKalemler.IlkKalem()->STra_BF;
    d.fat.FGnlKalemler.IlkKalem()->STra_MALFISK = free;
    d.fat.FGnlKalemler.IlkKalem()->DEPO_KODU = int16_t(from);
    d.fat.FGnlKalemler.IlkKalem()->Gir_Depo_Kodu = int16_t(3 - from);
    Save(d, !waits);
    // The goods leave at once in either case. If the transfer waits, they are in neither warehouse
    // until Approve or GiveUp.
    model.there[from] -= quantity;
    if (waits)
        waiting.push_back({number, quantity, from, 3 - from});
    else
        model.there[3 - from] += quantity;
}

void TClerk::Approve(const TWaiting& transfer, bool approve)
{
    const ProgramScope program(1, 46);
    SetTransferApproval({.local = true, .number = transfer.number, .account = {}}, approve);
}

void TClerk::GiveUp(const TWaiting& transfer)
{
    TSampleDocument d(afLokalDepo);
    const ProgramScope program(KindProgram(afLokalDepo));
    if (!d.Load(qPrintable(transfer.number)) || !d.fat.Iptal(nullptr, true, false, true, fiDefault))
        std::printf("%s: ", qPrintable(doing)), failures++, d.Tell();
    // The other warehouse had not received them yet, so only the first one changes.
    model.there[transfer.from] += transfer.quantity;
}

// The model is left alone: the waybill has moved the goods already, and its invoice must change
// neither stock nor cost.
void TClerk::Bill(const TWaybill& waybill)
{
    TSampleDocument d(waybill.kind);
    TFaturaDocNumber numbers(&d.errors);
    TGnlFatNo number = Next();
    const ProgramScope program(1, 5);
    if (!d.Load(qPrintable(waybill.number))
        || !d.fat.Irs_Fat(
            number, waybill.kind == afSIrs ? afSFat : afAFat, &numbers, waybill.day, waybill.day, false, 0))
        std::printf("%s: ", qPrintable(doing)), failures++, d.Tell();
    std::erase(all, std::pair(waybill.kind, waybill.number));
}

void TClerk::ConfirmAgain(TAltFat kind, const QString& number)
{
    const bool bought = OneOf(kind, {afAFat, afAIrs});
    // Purchase documents are saved at twice the price and then at half of that, as 40, 80, 40. The
    // price ends where it began, so the model needs no change, and any cost that did not follow
    // back shows in Compare.
    for (const double factor : bought ? std::vector{2, 0.5} : std::vector{1.0}) {  // transfers at cost follow the price
        TSampleDocument d(kind);
        if (!d.Load(qPrintable(number)))
            std::printf("%s: ", qPrintable(doing)), failures++, d.Tell();
        TGnlKalem& line = *d.fat.FGnlKalemler.IlkKalem();
        line.STra_BF = line.Yed_Bf = factor * line.STra_BF;
        Save(d, false);
    }
}

template <class T> static T Take(std::vector<T>& from, int index)
{
    T taken = from[size_t(index)];
    from.erase(from.begin() + index);
    return taken;
}

void TClerk::Step()
{
    day = day.addDays(1);
    const int depot = Any(1, 2), there = model.there[depot], price = Any(10, 99), quantity = Any(1, 9);
    const int some = there ? Any(1, there) : 0;
    const auto act = [&](const char* what) { doing = QString("%1 %2, %3").arg(last + 1).arg(what).arg(quantity); };
    // A choice that cannot be carried out, such as a sale from an empty warehouse, returns without
    // a document. The day has passed all the same, and Compare still runs.
    switch (Any(0, 11)) {
    case 0:
    case 1:
    case 2:
        act("bought");
        Trade(Any(0, 1) ? afAFat : afAIrs, ftAcik, quantity, price, depot);
        return model.Come(quantity, price, depot);
    case 3:
    case 4:
        if (!some)
            return;
        act("sold");
        Trade(Any(0, 1) ? afSFat : afSIrs, ftAcik, some, 2 * price, depot);
        return model.Leave(some, depot);
    case 5:
        act("given back by a customer");
        // The document says three times the price, but the line carries its own cost, and the
        // model expects that cost to count.
        Trade(Any(0, 1) ? afAFat : afAIrs, ftIade, quantity, 3 * price, depot, price);
        return model.Come(quantity, price, depot, false);
    case 6:
        // Keeps counted above zero, so that the weighted average still has pieces to divide by.
        if (!some || some >= model.counted)
            return;
        act("given back to a supplier");
        Trade(Any(0, 1) ? afSFat : afSIrs, ftIade, some, price, depot);
        return model.ToSupplier(some, price, depot);
    case 7:
        if (!some)
            return;
        act("moved");
        return Transfer(some, depot, Any(0, 1));
    case 8:
        if (waiting.empty())
            return;
        act("approved");
        // The if only gives the variable a scope of its own; without one the later case labels
        // would jump over its initialization, which C++ forbids.
        if (const TWaiting transfer = Take(waiting, Any(0, int(waiting.size()) - 1)); true) {
            // Approved, taken back and approved again, the goods must arrive just once.
            for (const bool approve : {true, false, true})
                Approve(transfer, approve);
            model.there[transfer.to] += transfer.quantity;
        }
        return;
    case 9:
        if (waiting.empty())
            return;
        act("given up");
        return GiveUp(Take(waiting, Any(0, int(waiting.size()) - 1)));
    case 10:
        if (open.empty())
            return;
        act("invoiced");
        return Bill(Take(open, Any(0, int(open.size()) - 1)));
    default:
        if (all.empty())
            return;
        act("confirmed again");
        const auto [kind, number] = all[size_t(Any(0, int(all.size()) - 1))];
        return ConfirmAgain(kind, number);
    }
}

void TClerk::Compare()
{
    const auto near = [&](const char* what, double found, double expected) {
        if (std::abs(found - expected) > 1e-6)
            std::printf("%s: %s is %.10g instead of %.10g\n", qPrintable(doing), what, found, expected), failures++;
    };
    for (const auto& [depot, pieces] : model.there)
        near(depot == 1 ? "warehouse 1" : "warehouse 2",
            Value(Sql("select coalesce(sum(top_giris_mik - top_cikis_mik), 0)::float from tblstokph where stok_kodu=%1"
                      " and depo_kodu=%2",
                      kStock, depot))
                .toDouble(),
            pieces);
    const QDate today = Today().date();
    for (const TCostScope scope : {TCostScope::Branch, TCostScope::Company}) {
        // Either choice of EkMaliyetVar must give the same costs here. The draw comes from the
        // same generator as the documents, so another call of Any in Compare changes all that
        // follow for a seed.
        const TStockCosts costs({.stock = kStock, .scope = scope, .EkMaliyetVar = Any(0, 1) ? emvYes : emvNo});
        const auto cost = [&](TCostMethod method) {
            // The range begins 800 days ago, before the first document.
            return costs.Cost(method, today, HUGE_VAL, today.addDays(-800)).price;
        };
        near("FIFO", cost(TCostMethod::Fifo), model.Mean(model.fifo));
        near("LIFO", cost(TCostMethod::Lifo), model.Mean(model.lifo));
        near("the moving average", cost(TCostMethod::Moving), model.average);
        near("the weighted average", cost(TCostMethod::Weighted), model.counted > 0 ? model.value / model.counted : 0);
    }
}

void TClerk::Work(int steps)
{
    // A wrong figure tends to stay wrong in later steps, so the run stops once five failures are
    // counted.
    for (int step = 0; step < steps && failures < 5; step++) {
        Step();
        Compare();
    }
}

int main(int argc, char** argv)
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // The new stock is a copy of STK-001 in which only the code differs: jsonb_populate_record
    // keeps the columns that the JSON does not name.
    for (const char* table : {"tblstsabit", "tblstsabitek"})
        Database().run(
            Sql("insert into %1 select (jsonb_populate_record(t, '{\"stok_kodu\": \"MOD-001\"}')).* from %1 t"
                " where stok_kodu = 'STK-001'",
                SqlPiece{table})
                .toStdString());
    Database().run("insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye) values"
                   " (0, 2, 'İkinci', 'H', 'E') on conflict do nothing");
    // The first argument is the seed, the second the number of steps: "7 300" makes 300 steps with
    // seed 7. The exit code is the number of failures, 0 if all agreed.
    TClerk(argc > 1 ? unsigned(std::atoi(argv[1])) : 9).Work(argc > 2 ? std::atoi(argv[2]) : 120);
    return failures;
}
