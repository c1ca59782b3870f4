// Where each piece of some orders is, and what it costs there. It shares no code with the program.
#pragma once
#include "platform/base/check.h"
#include <QString>
#include <functional>
#include <random>
#include <set>

struct TOrder {
    QString number;
    struct {
        const char* stock;
        double price, pieces, free;
    } lines[2];    // lamps and chairs
    double costs;  // freight and insurance
};
struct TGoods {  // pieces of a line of an order that are in the same papers
    int order, line;
    double pieces, free;
    QString waybill, invoice;
    bool IsOpen() const { return invoice.isEmpty(); }
    auto Place() const { return std::tie(order, line, waybill, invoice); }
};

class TOrderModel {
public:
    explicit TOrderModel(int seed) : dice(unsigned(seed)) {}
protected:
    int Roll(int sides) { return int(dice() % unsigned(sides)); }
    bool Toss(int sides = 2) { return Roll(sides) == 0; }
    template <class T> T Any(const std::set<T>& of) { return *std::next(of.begin(), Roll(int(of.size()))); }
    std::set<QString> Some(const std::set<QString>& of)
    {
        std::set<QString> some;
        for (const QString& each : of)
            if (Toss())
                some.insert(each);
        return some.empty() ? std::set{Any(of)} : some;
    }

    double VatOf(int line) const  // what is paid of it
    {
        return (line && twoRates ? 0.1 : 0.2) / (withheld && !(byLine && line) ? 2 : 1);
    }
    double TotalOf(const TGoods& g) const  // with its part of the order's costs
    {
        const TOrder& order = orders[size_t(g.order)];
        double whole = 0;
        for (const auto& line : order.lines)
            whole += line.price * line.pieces;
        const double gross = order.lines[g.line].price * g.pieces;
        return gross * (1 - discount / 100 + levy / 100) * (1 + VatOf(g.line)) + order.costs * gross / whole;
    }
    double Sum(const std::function<bool(const TGoods&)>& chosen) const
    {
        double sum = 0;
        for (const TGoods& g : goods)
            sum += chosen(g) ? TotalOf(g) : 0;
        return sum;
    }
    std::set<QString> Numbers(QString TGoods::*paper, const std::function<bool(const TGoods&)>& chosen = {}) const
    {
        std::set<QString> numbers;
        for (const TGoods& g : goods)
            if (!(g.*paper).isEmpty() && (!chosen || chosen(g)))
                numbers.insert(g.*paper);
        return numbers;
    }
    std::pair<double, double> Open(int order, int line) const
    {
        const auto& ordered = orders[size_t(order)].lines[line];
        std::pair open{ordered.pieces, ordered.free};
        for (const TGoods& g : goods)
            if (g.order == order && g.line == line)
                open.first -= g.pieces, open.second -= g.free;
        return open;
    }
    // Free goods come with the last pieces, or some of them before. Of the first line something is taken.
    std::pair<double, double> Taken(double pieces, double free, bool all, bool first)
    {
        const double taken = all ? pieces : first ? 1 + Roll(int(pieces)) : Roll(int(pieces) + 1);
        return {taken, taken == pieces ? free : taken > 0 ? Roll(int(free) + 1) : 0};
    }
    void Settle()  // what is in no paper any more is open again; what is in the same is together
    {
        std::vector<TGoods> all;
        for (const TGoods& g : std::exchange(goods, {})) {
            const auto same = std::ranges::find_if(
                all, [&](const TGoods& other) { return g.Place() == other.Place(); });
            if (same != all.end())
                same->pieces += g.pieces, same->free += g.free;
            else if (!g.waybill.isEmpty() || !g.invoice.isEmpty())
                all.push_back(g);
        }
        std::erase_if(all, [](const TGoods& g) { return g.pieces <= 0; });
        goods = all;
    }

    std::mt19937 dice;
    const bool sale = Toss(), dollars = Toss(4), gifts = Toss(3);
    const bool withheld = Toss(), byLine = withheld && Toss();  // half of all VAT, or of that of lamps
    const bool twoRates = Toss();                               // of VAT: a lower one of chairs
    const double discount = Toss() ? 10 : 0;
    const double levy = !gifts && !byLine && Toss() ? 6 : 0;  // of 100; it bears VAT itself
    std::vector<TOrder> orders;
    std::vector<TGoods> goods;
};
