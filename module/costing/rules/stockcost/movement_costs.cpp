#include "module/costing/rules/stockcost/movement_costs.h"
#include <algorithm>
#include <deque>
#include <ranges>
#include <utility>

static constexpr double kNothing = 1e-9;  // what sums of fractions leave of no quantity

namespace {
struct TCostSums {
    long double costed = 0, onHand = 0, value = 0, currency = 0;  // costed: the receipts that bear a cost
    double cheapest = HUGE_VAL, dearest = 0;                      // price of a receipt
    double free = 0;                                              // pieces that had none
    TUnitCost last;  // of goods that are sold out: what the last ones cost, as whoever has sold them asks

    explicit TCostSums(TCostMovements movements)
    {
        for (const TCostMovement& m : movements)
            if (m.corrects)
                corrected[m.corrects] = {.since = {-1, 1}};
    }
    bool Averages() const { return costed > kNothing; }
    TUnitCost Unit() const
    {
        const bool known = Averages();
        return {.price = known ? double(value / costed) : last.price,
            .currencyPrice = known ? double(currency / costed) : last.currencyPrice,
            .onHand = double(onHand)};
    }
    void Add(const TCostMovement& m)
    {
        if (m.IsAmount())
            return AddAmount(m);
        onHand += m.receipt ? m.quantity : -m.quantity;
        if (m.receipt && m.BearsCost()) {
            costed += m.quantity;
            value += (long double)m.quantity * m.Price();
            currency += (long double)m.quantity * m.currency;
            if (m.Price() == 0)
                free += m.quantity;
            else
                cheapest = std::min(cheapest, m.Price());
            dearest = std::max(dearest, m.Price());
            if (const auto found = corrected.find(m.key); found != corrected.end())
                found->second = {.since = kept, .goods = m.quantity};
        } else if (!m.receipt && m.IsReturn())
            GiveBack(m);
    }
    // So many are left, at the average that all have now.
    void Leave(long double left)
    {
        last = Unit();
        if (left <= kNothing)
            kept = {kept.time + 1, 1};
        else if (left < costed)
            kept.part *= left / costed;
        costed = std::max(left, 0.0L);
        value = costed * last.price;
        currency = costed * last.currencyPrice;
    }
    void GoBackAtAverage(const TCostMovement& m, long double left)
    {
        if (const auto found = corrected.find(m.corrects); found != corrected.end())
            found->second.back += m.quantity;
        Leave(left);
    }

private:
    // What is billed or given for goods afterwards belongs to all that didn't go back to their supplier: what has left
    // since bears its part. Where nobody says for which, those that are left bear it, unless it is more than they are
    // worth.
    void AddAmount(const TCostMovement& m)
    {
        long double part = m.kind == TMovementKind::Amount || (Averages() && value + m.net > 0);
        if (const auto found = corrected.find(m.corrects); found != corrected.end()) {
            const auto& [since, goods, back] = found->second;
            part = since.time == kept.time && goods > back ? kept.part / since.part * goods / (goods - back) : 0;
        }
        value += part * m.net;
        currency += part * m.currency;
    }
    // What goes back to its supplier has its price, or else the average; so it has where it was averaged with others
    // since: what is left costs no less than the cheapest receipt, and no more than the dearest.
    void GiveBack(const TCostMovement& m)
    {
        const long double left = costed - m.quantity, rest = value - (long double)m.quantity * m.net;
        if (m.awaitsPrice || left <= kNothing || rest < std::max(left - free, 0.0L) * cheapest - kNothing
            || rest > left * dearest + kNothing)
            return GoBackAtAverage(m, left);
        costed = left;
        value = rest;
        currency -= (long double)m.quantity * m.currency;
    }

    struct TKept {
        int time = 0;  // they were sold out so often
        long double part = 1;
    } kept;  // of what was there, at the average that it had with others
    struct TCorrected {
        TKept since;
        long double goods = 0, back = 0;
    };
    std::unordered_map<int, TCorrected> corrected;  // receipts whose price is corrected afterwards, or that went back
};

struct TTelling {  // what such goods cost: the last purchase, or else what came in otherwise; a count tells little
    const TCostMovement* of[3] = {};
    void Note(const TCostMovement& m) { of[int(m.origin)] = &m; }
    const TCostMovement* Known() const { return of[0] ? of[0] : of[1]; }
    const TCostMovement* Found() const { return of[2]; }
};
}

bool PriceWaiting(std::span<TCostMovement> movements)
{
    const auto tells = [](const TCostMovement& m) { return !m.awaitsPrice && m.IsPricedReceipt() && !m.IsReturn(); };
    TTelling first, last;  // the first ones tell where nothing has come before
    std::map<int, TTelling> firstOf, lastOf;
    for (const TCostMovement& m : std::views::reverse(movements))
        if (tells(m)) {
            first.Note(m);
            firstOf[m.variant].Note(m);
        }
    bool known = true;
    for (TCostMovement& m : movements) {
        if (tells(m)) {
            last.Note(m);
            lastOf[m.variant].Note(m);
        }
        if (!m.awaitsPrice || !m.receipt)
            continue;
        const TTelling &own = lastOf[m.variant], &later = firstOf[m.variant];
        const TCostMovement* by = own.Known();
        known = known && (by || m.elsewhere.by);
        if (!m.elsewhere.by)
            for (const TCostMovement* each :
                {last.Known(), own.Found(), last.Found(), later.Known(), first.Known(), later.Found(), first.Found()})
                by = by ? by : each;
        const TSaidCost said = by
            ? TSaidCost{m.extra + m.paid * (by->net - by->extra) / by->paid, m.paid * by->currency / by->paid, by->key}
            : m.elsewhere.by ? m.elsewhere
                             : m.stored;
        m.net = said.net;
        m.currency = said.currency;
        m.pricedBy = said.by;
    }
    return known;
}

const TCostMovement* LastReceipt(TCostMovements movements)
{
    const TCostMovement* back = nullptr;  // what customers gave back had cost what older goods do
    for (auto m = movements.rbegin(); m != movements.rend(); ++m)
        if (m->IsPricedReceipt()) {
            if (!m->IsReturn())
                return &*m;
            back = back ? back : &*m;
        }
    return back;
}

TUnitCost WeightedCost(TCostMovements movements, const QDate& since)
{
    const auto yearOf = [&since](const QDate& day) { return day < since ? day.year() : since.year() + 1; };
    TCostSums sums(movements);
    int year = 0;
    const auto begin = [&](int next) {
        if (std::exchange(year, next) != next && sums.Averages())  // else nobody knows what it cost
            sums.Leave(sums.onHand);
    };
    for (const TCostMovement& m : movements) {
        begin(yearOf(m.day));
        sums.Add(m);
    }
    begin(yearOf(since));
    return sums.Unit();
}

TUnitCost MonthlyCost(TCostMovements movements, const QDate& day)
{
    const auto monthOf = [](const QDate& date) { return date.year() * 12 + date.month(); };
    TCostSums sums(movements);
    int month = 0;
    for (const TCostMovement& m : movements) {
        if (std::exchange(month, monthOf(m.day)) != monthOf(m.day))
            sums.Leave(sums.onHand);
        if (m.receipt && !m.IsAmount() && m.net < 0)  // a correction of quantities, which costs nothing
            sums.onHand += m.quantity;
        else
            sums.Add(m);
    }
    if (month != monthOf(day))
        sums.Leave(sums.onHand);
    return sums.Unit();
}

static void Move(TCostSums& sums, const TCostMovement& m)
{
    if (m.receipt || m.IsAmount()) {
        sums.Add(m);
        if (sums.Averages() && sums.costed > std::max(sums.onHand, 0.0L) + kNothing)
            sums.Leave(sums.onHand);  // some had left before they came
        return;
    }
    sums.onHand -= m.quantity;
    const long double left = sums.onHand <= kNothing ? 0 : sums.costed - m.quantity;  // later ones begin a new average
    m.IsReturn() ? sums.GoBackAtAverage(m, left) : sums.Leave(left);
}

TUnitCost MovingCost(TCostMovements movements)
{
    TCostSums sums(movements);
    for (const TCostMovement& m : movements)
        Move(sums, m);
    return sums.Unit();
}

std::unordered_map<int, TWhenLeft> WhenTheyLeft(TCostMovements movements)
{
    std::unordered_map<int, TWhenLeft> left;
    TCostSums sums(movements);
    int last = -1, back = -1;  // what customers gave back tells where nothing else has come
    for (int i = 0; i < int(movements.size()); i++) {
        const TCostMovement& m = movements[size_t(i)];
        if (!m.receipt && !m.IsAmount() && m.quantity > 0 && sums.onHand > kNothing)
            left[m.key] = {sums.Unit(), last < 0 ? back : last,
                sums.onHand + kNothing < m.quantity ? double(sums.onHand / m.quantity) : 1};
        if (m.IsPricedReceipt())
            (m.IsReturn() ? back : last) = i;
        Move(sums, m);
    }
    return left;
}

namespace {
// Issues by key, and what they have not yet taken from a receipt. Below zero: what came back waits for the next issue.
struct TOwed : std::deque<std::pair<int, double>> {
    void Add(int key, double quantity)
    {
        while (!empty() && front().second * quantity < 0) {
            if (std::abs(front().second) > std::abs(quantity)) {
                front().second += quantity;
                return;
            }
            quantity += front().second;
            pop_front();
        }
        if (quantity != 0)
            emplace_back(key, quantity);
    }
};
}

// Tells of each issue what it takes of which receipt, and gives those that are left.
template <class Taken> static std::deque<TLifoFifoKalem> Issue(TCostMovements movements, bool newestLeave, Taken taken)
{
    std::deque<TLifoFifoKalem> layers;
    TOwed owed;
    for (const TCostMovement& m : movements) {
        if (m.IsAmount())
            continue;
        if (!m.receipt)
            owed.Add(m.key, m.quantity);
        else if (m.quantity > 0)
            layers.push_back({m.day, m.quantity, m.Price(), m.currency, m.BearsCost()});
        while (!owed.empty() && owed.front().second > 0 && !layers.empty()) {
            TLifoFifoKalem& layer = newestLeave ? layers.back() : layers.front();
            auto& [issue, wanted] = owed.front();
            const double quantity = std::min(layer.Miktar, wanted);
            taken(issue, layer, quantity);
            wanted -= quantity;
            layer.Miktar -= quantity;
            if (wanted <= 0)
                owed.pop_front();
            if (layer.Miktar < kNothing)
                newestLeave ? layers.pop_back() : layers.pop_front();
        }
    }
    return layers;
}

std::vector<TLifoFifoKalem> ReceiptsLeft(TCostMovements movements, bool newestLeave)
{
    std::deque<TLifoFifoKalem> left = Issue(movements, newestLeave, [](int, const TLifoFifoKalem&, double) {});
    if (newestLeave)
        std::ranges::reverse(left);
    return {left.begin(), left.end()};
}

std::map<int, TUnitCost> IssueCosts(TCostMovements movements, bool newestLeave)
{
    std::map<int, std::vector<TLifoFifoKalem>> parts;
    Issue(movements, newestLeave, [&](int issue, TLifoFifoKalem layer, double quantity) {
        layer.Miktar = quantity;
        parts[issue].push_back(layer);
    });
    std::map<int, TUnitCost> costs;
    for (const auto& [issue, taken] : parts)
        costs[issue] = LayerCost(taken);
    return costs;
}

TUnitCost LayerCost(std::span<const TLifoFifoKalem> left, double leaving, double before)
{
    long double quantity = 0, value = 0, currency = 0;
    for (const TLifoFifoKalem& layer : left) {
        const double gone = std::min(layer.Miktar, before), taken = std::min(layer.Miktar - gone, leaving);
        before -= gone;
        leaving -= taken;
        if (!layer.costKnown)
            continue;
        quantity += taken;
        value += (long double)taken * layer.Fiyat;
        currency += (long double)taken * layer.DovizFiyat;
    }
    if (quantity <= 0)
        return {};
    return {
        .price = double(value / quantity), .currencyPrice = double(currency / quantity), .onHand = double(quantity)};
}
