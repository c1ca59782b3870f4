/*
 * Reads the movements of a stock once, gives waiting goods a price, leaves out the rows that are
 * being typed, and answers every question about cost from that list. Questions for a day look at
 * the movements up to it; questions about goods that have left look at the point in the list where
 * they left. A price of 0 means that nothing was found, and hands the question on to the next
 * source. What takes a further query or a walk through the whole list is kept in mutable members,
 * so the order of the list must not change once a question has been asked.
 */
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/document_lines.h"
#include "module/costing/rules/stockcost/read_movements.h"
#include <ranges>

TCostScope ScopeOfCosts(TCostMethod method, TCostScope wanted)
{
    // The wanted scope gives way only if all three hold: the monthly method, the switch, and a
    // session at the head office or in business 0. A branch with the switch on still gets the
    // scope it asked for.
    const bool together = method == TCostMethod::Monthly && CostingSwitch("SUBE_DAHIL_MALIYET")
        && (NeededSession().Company().MerkezMi || NeededSession().Company().IsletmeKodu == 0);
    return together ? TCostScope::Company : wanted;
}

static const TSpecialParam costsByBranch{
    "MALIYET", "SUBE_BAZINDA_MALIYET", 43714, "Costs of stocks are worked out for each branch by itself."};

bool SubeBazindaMaliyetMi()
{
    // One failed condition settles it. Any text in YEDEK1 rules out costs by branch, whatever the
    // parameter says.
    return NeededSession().State().KorvanUrunNumarasi == 0 && HasBranches() && !CostingSwitch("SUBE_DAHIL_MALIYET")
        && GetCachedParamQueryBySQL("MALIYETPARAM")->Text("YEDEK1").isEmpty() && costsByBranch.IsOn();
}

// Ten pieces came here with a waybill that says no price, and such goods had never been here: they cost what other
// branches had paid by then. These are asked once for a stock, and only where it matters.
class TPricesOfOtherBranches {
public:
    // Only stock and view of extra costs are taken over. Warehouse, variant and typed rows stay
    // behind, so the list is that of the whole company.
    explicit TPricesOfOtherBranches(const TCostSource& here)
        : company{.stock = here.stock, .scope = TCostScope::Company, .EkMaliyetVar = here.EkMaliyetVar}
    {}
    TSaidCost Of(int movement)  // nothing, if they had paid nothing either
    {
        // An optional tells "not read yet" from "read, and nothing found": an empty map alone
        // would be read again for each movement.
        if (!prices)
            prices = Read();
        const auto found = prices->find(movement);
        return found == prices->end() ? TSaidCost() : found->second;
    }

private:
    using TPrices = std::unordered_map<int, TSaidCost>;  // by movement
    TPrices Read() const
    {
        std::vector<TCostMovement> movements = ReadStock(company).movements;
        PriceWaiting(movements);
        TPrices said;
        // The net price includes the extra costs. A waiting movement with a net of 3 and an extra
        // of 3 has found no price of its own, and is left out.
        for (const TCostMovement& m : movements)
            if (m.awaitsPrice && m.net > m.extra)
                said[m.key] = {m.net, m.currency, m.pricedBy};
        return said;
    }
    const TCostSource company;
    std::optional<TPrices> prices;
};

TStockCosts::TStockCosts(const TCostSource& source)
    : source(source), elsewhere(std::make_shared<TPricesOfOtherBranches>(source))
{
    TStockRead read = ReadStock(source);
    movements = std::move(read.movements);
    cardPrice = read.cardPrice;
    // Priced while the typed rows are still in the list; if any of them is then taken out,
    // LeaveOutTyped prices the rest again.
    PriceWaitingGoods();
    LeaveOutTyped();
}

// Starts from the list as the other object holds it: what was left out there is missing here too.
// Sharing "elsewhere" saves a second read of the company; the other caches start empty, since they
// depend on the rows that remain.
TStockCosts::TStockCosts(const TStockCosts& read, const TTypedGoods& typed)
    : source{read.source.stock, read.source.scope, read.source.EkMaliyetVar, read.source.warehouse, read.source.variant,
        typed},
      movements(read.movements), cardPrice(read.cardPrice), elsewhere(read.elsewhere)
{
    LeaveOutTyped();
}

void TStockCosts::PriceWaitingGoods()
{
    // The other branches are asked only if the stock's own movements leave something open. A list
    // of the whole company holds their movements already.
    if (PriceWaiting(movements) || source.scope == TCostScope::Company || !HasBranches())
        return;
    for (TCostMovement& m : movements)
        if (m.awaitsPrice)
            m.elsewhere = elsewhere->Of(m.key);
    PriceWaiting(movements);
}

void TStockCosts::LeaveOutTyped()
{
    const auto isTyped = [&](const TCostMovement& m) { return source.typed.rows.contains(m.key); };
    const auto first = std::ranges::find_if(movements, isTyped);
    if (first == movements.end())
        return;
    // Day and position are taken before anything is erased. Erasing begins at this row, so the
    // number of movements before it stays right.
    typedOn = first->day;
    beforeTyped = size_t(first - movements.begin());
    // This too must be asked before the rows are gone. Returns don't count, for FirstPrice uses
    // them only where no purchase has come.
    typedBringPrice = std::any_of(first, movements.end(),
        [&](const TCostMovement& m) { return isTyped(m) && m.IsPricedReceipt() && !m.IsReturn(); });
    movements.erase(std::remove_if(first, movements.end(), isTyped), movements.end());
    PriceWaitingGoods();  // the others may have had their price of these
}

// The result is a view into the list, not a copy, and relies on its order by day. The day itself
// is included, except on the day of the first typed row, which ends before that row.
TCostMovements TStockCosts::Until(const QDate& day) const
{
    if (day == typedOn)
        return TCostMovements(movements).first(beforeTyped);
    return {movements.begin(), std::ranges::upper_bound(movements, day, {}, &TCostMovement::day)};
}

void TStockCosts::ChangeCost(int movement, double by)
{
    if (const auto found = std::ranges::find(movements, movement, &TCostMovement::key); found != movements.end())
        found->cost += by;
    // Both were worked out from the old cost. The gross prices can stay: they are read from
    // documents, and PriceOf never asks them for a return.
    issued.clear();
    left.reset();
}

QDate TStockCosts::DayOfGoods(int key, const QDate& otherwise) const
{
    const auto movement = std::ranges::find(movements, key, &TCostMovement::key);
    return movement == movements.end() ? otherwise : movement->day;
}

std::vector<TLifoFifoKalem> TStockCosts::ReceiptsLeft(TCostMethod method, const QDate& day) const
{
    return ::ReceiptsLeft(Until(day), method == TCostMethod::Lifo);
}

// Of the last receipts alone: whether a price holds VAT takes a look at its document.
double TStockCosts::PriceOf(const TCostMovement& receipt, bool gross) const
{
    // A return counts at what the goods had cost, so gross and net are the same for it.
    if (!gross || receipt.IsReturn())
        return receipt.Price();
    // Goods that waited for a price have that of another movement, and it is the document of that
    // one which knows the VAT. All that share it need one query.
    const int said = receipt.awaitsPrice ? receipt.pricedBy : receipt.key;
    const auto [known, isNew] = grossPrices.try_emplace(said);
    if (isNew)
        known->second =
            CachedRows(ReadAbout(QString::number(said),
                           Sql("select %1 price from tblsthar m where inckeyno = %2", GrossPriceOf("m"), kAsked)))
                .Float("PRICE");
    return known->second;
}

TUnitCost TStockCosts::CostOfReceipt(const TCostMovement* receipt, TCostMethod method) const
{
    if (!receipt)
        return {};
    return {.price = PriceOf(*receipt, method == TCostMethod::LastGross), .paymentDays = receipt->paymentDays};
}

static bool IsLastPrice(TCostMethod method)
{
    return method == TCostMethod::LastNet || method == TCostMethod::LastGross;
}

TUnitCost TStockCosts::Cost(TCostMethod method, const QDate& day, double leaving, const QDate& since) const
{
    const TCostMovements all = Until(day);
    TUnitCost cost;
    switch (method) {
    case TCostMethod::LastNet:
    case TCostMethod::LastGross: return CostOfReceipt(LastReceipt(all), method);
    case TCostMethod::Purchase: cost.price = cardPrice; break;
    // Without a valid start the average begins on 1 January of the year of the day asked for.
    case TCostMethod::Weighted: cost = WeightedCost(all, since.isValid() ? since : QDate(day.year(), 1, 1)); break;
    case TCostMethod::Moving: cost = MovingCost(all); break;
    case TCostMethod::Lifo:
    case TCostMethod::Fifo: cost = LayerCost(ReceiptsLeft(method, day), leaving, source.typed.before); break;
    case TCostMethod::Monthly: cost = MonthlyCost(all, day); break;
    }
    // Only the price is replaced; payment days and the second currency stay as the method left
    // them. LastNet has returned above, so this goes one step deep.
    if (cost.price == 0)  // nothing is there any more, or the card has no price
        cost.price = Cost(TCostMethod::LastNet, day).price;
    return cost;
}

// Few stocks need it, and then for each variant. What the session's own branch remembers comes last, and counts.
TStockCosts::TLastPrices TStockCosts::Remembered(const QString& variant) const
{
    if (!remembered) {
        remembered.emplace();
        const CachedRows rows(ReadAbout(source.stock,
            Sql("select yapkod, son_gir_net_fiat, son_gir_br_fiat from tblsongiris"
                " where stok_kodu = %1 and %2 order by sube_kodu = %3",
                kAsked, IsInBranches(source.scope), NeededSession().Branch())));
        for (int row = 0; row < rows.RowCount(); row++)
            (*remembered)[rows.Text("YAPKOD", row)] = {
                rows.Float("SON_GIR_NET_FIAT", row), rows.Float("SON_GIR_BR_FIAT", row)};
    }
    // A variant without a row gives 0 for both prices.
    return remembered->value(variant);
}

static const TSpecialParam cardPriceIsNoCost{
    "FATURA", "KARLILIK_ALIS_FIYAT1_KULLANILMASIN", 43715, "A stock without a cost counts at its last purchase"};

// What customers gave back had cost what older goods do: it counts where nothing else has come. If the document that is
// typed anew brought those, it would be valued by itself.
double TStockCosts::FirstPrice(bool gross) const
{
    // Goes through the whole list whatever the day, as it serves goods that left before any came.
    // The first purchase with a price ends the search; a return is only kept in mind, the earliest
    // one.
    const TCostMovement* back = nullptr;
    for (const TCostMovement& m : movements)
        if (m.IsPricedReceipt()) {
            if (!m.IsReturn())
                return PriceOf(m, gross);
            back = back ? back : &m;
        }
    return back && !typedBringPrice ? back->Price() : 0;
}

TUnitCost TStockCosts::MaliyetFiyatiBul(TCostMethod method, const QDate& day, const QString& variant) const
{
    // The first receipt in the list, or else what the table of last receipts remembers.
    const auto first = [&](bool gross) {
        const double came = FirstPrice(gross);
        return came != 0 ? came : gross ? Remembered(variant).gross : Remembered(variant).net;
    };
    TUnitCost cost = Cost(method, day);
    if (cost.price == 0 && IsLastPrice(method))
        cost.price = first(method == TCostMethod::LastGross);
    // With no cost by the day, a card price of 12 and a first receipt at 10, Moving gives 12 and
    // LastNet 10. If the parameter keeps the card out, Moving gives 10 as well.
    if (cost.price == 0 && !cardPriceIsNoCost.IsOn())
        cost.price = cardPrice;
    if (cost.price == 0)
        cost.price = first(false);
    return cost;
}

TUnitCost TStockCosts::CostOfIssue(TCostMethod method, int key, const QDate& day, const QString& variant) const
{
    // The answer for the day is handed over as a function, so it is worked out only if the goods
    // themselves don't settle the cost.
    return CostWhenItLeft(method, key, [&] { return MaliyetFiyatiBul(method, day, variant); });
}

TWhenLeft TStockCosts::WhenItLeft(int key) const
{
    if (!left)
        left = WhenTheyLeft(movements);
    const auto found = left->find(key);
    return found == left->end() ? TWhenLeft() : found->second;
}

TUnitCost TStockCosts::CostOfTaken(TCostMethod method, int key) const
{
    const auto [known, isNew] = issued.try_emplace(method);
    // One walk gives the costs of all issues. Whatever is not Lifo is worked out as FIFO, so
    // callers must pass one of these two.
    if (isNew)
        known->second = IssueCosts(movements, method == TCostMethod::Lifo);
    const auto found = known->second.find(key);
    return found == known->second.end() ? TUnitCost() : found->second;
}

TUnitCost TStockCosts::CostWhenItLeft(TCostMethod method, int key, const std::function<TUnitCost()>& ofDay) const
{
    TUnitCost cost;
    double there = 1;  // 0.8 where 2 of 10 were sold before they were entered: the day says what these cost
    if (method == TCostMethod::Lifo || method == TCostMethod::Fifo)
        cost = CostOfTaken(method, key);
    else if (method == TCostMethod::Moving || IsLastPrice(method)) {
        // The receipt is an index into the list, not a key; below 0 there was none.
        const TWhenLeft when = WhenItLeft(key);
        there = when.there;
        cost = method == TCostMethod::Moving ? when.moving
            : when.receipt < 0               ? TUnitCost()
                                             : CostOfReceipt(&movements[size_t(when.receipt)], method);
    }
    // Weighted, Purchase and Monthly reach this with 0, as neither branch above takes them.
    if (cost.price == 0)
        return ofDay();
    // 8 of 10 pieces were there at 20 and the day says 30: 0.8 * 20 + 0.2 * 30 = 22. Only the
    // price is mixed.
    if (there < 1)
        cost.price = there * cost.price + (1 - there) * ofDay().price;
    return cost;
}

double TStockCosts::LastPurchase(const QDate& day, int issue) const
{
    const int before = issue ? WhenItLeft(issue).receipt : -1;
    // The receipt found for the issue is itself included, hence the + 1. Without an issue, or if
    // nothing had come before it, the day decides.
    const TCostMovements all = before < 0 ? Until(day) : TCostMovements(movements).first(size_t(before) + 1);
    const auto latest = std::views::reverse(all);
    const auto last = std::ranges::find_if(latest, &TCostMovement::IsPurchase);
    // A net of 23.4 that holds 3.4 of spread costs gives 20.
    return last == latest.end() ? 0 : last->net - last->extra;
}
