// What a company's books must say, worked out anew from its papers as they stand. Nothing is booked or taken back here,
// so nothing can be forgotten when a paper is corrected or goes. It shares no code with the program.
#pragma once
#include <QString>
#include <algorithm>
#include <climits>
#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

// Prices, rates and discounts are such that nothing is rounded, unless an odd price was typed.
struct TGoods {
    const char* code;
    int vat, box;         // %, pieces
    double sold, bought;  // what the first lists ask for one
    bool dollars, serials;
    double agreed;      // % off, for whoever has a condition
    bool lots = false;  // many pieces may have the same serial
    double piece = 1;   // how much of the main unit a piece is
    int pieces = 1;     // or how many of them are one: they are typed as boxes

    bool OnlyBoxes() const { return pieces > 1; }
    QString Quantity(int count) const { return QString::number(std::round(count * piece * 10'000) / 10'000); }
};
inline constexpr TGoods kGoods[] = {{"STK-001", 20, 12, 120, 60, false, false, 15},
    {"STK-002", 20, 4, 6, 3, true, false, 20}, {"STK-003", 10, 6, 88, 44, false, false, 0},
    {"TKP-001", 20, 1, 600, 300, true, true, 0}, {"TKP-002", 20, 1, 24, 12, false, true, 0, true},
    {"STK-005", 20, 1, 12000, 6000, false, false, 0, false, 0.01},
    {"STK-010", 20, 1, 90, 45, false, false, 0, false, 1 / 3.0, 3}};
inline constexpr int kKinds = int(std::size(kGoods));

struct TParty {
    const char* code;
    bool sale, condition;
    double off;  // % of whatever he buys
};
inline constexpr TParty kParties[] = {
    {"120001", true, false, 0}, {"120002", true, true, 5}, {"320001", false, false, 0}};

enum class TRole { Order, Waybill, Invoice, Transfer, Slip };

using TSerials = std::map<QString, int>;  // how many pieces have them

struct TLine {
    int goods = 0, pieces = 0;
    int free = 0;        // of the pieces: nobody pays for them
    double price = 0;    // of a piece in lira, with VAT where the paper's prices have it
    double dollars = 0;  // the same in dollars; 0: it has none
    double off = 0;      // %
    double general = 0;  // % of the whole paper
    int warehouse = 1, key = 0, source = 0;
    double cost = 0;                                  // of a piece that a customer gives back
    bool boxes = false;                               // that is how it is typed
    enum { Nothing, Price, Discount } own = Nothing;  // what was typed over that of lists and conditions
    TSerials serials{};
    bool IsOdd() const { return std::fabs(price * 100 - std::round(price * 100)) > 1e-6; }
};

struct TPaper {
    TRole role;
    int party, branch, day;
    QString number;
    bool withVat = false, back = false;  // goods come back, or are found
    bool arrived = true;                 // the goods of a transfer
    bool away = false;                   // it goes to the other branch
    bool whole = false;                  // made of a whole waybill: their quantities stay
    double discount = 0;                 // % that was typed for the whole paper
    std::vector<TLine> lines{};

    bool IsSale() const { return kParties[party].sale; }
    bool GoesOut() const { return role == TRole::Transfer || IsSale() != back; }
    QString Text() const
    {
        static const char* const roles[] = {"order", "waybill", "invoice", "transfer", "slip"};
        QString text = QString("%1 %2 %3, branch %4%5%6%7:")
                           .arg(kParties[party].code, roles[int(role)], number)
                           .arg(branch)
                           .arg(withVat ? ", with VAT" : "", back ? ", back" : "", away ? ", to the other one" : "");
        for (const TLine& line : lines)
            text += QString(" [%1]%2 %3%8 %4 at %5 -%6% in %7")
                        .arg(line.key)
                        .arg(line.source ? QString(" of [%1]").arg(line.source) : QString())
                        .arg(kGoods[line.goods].Quantity(line.pieces), kGoods[line.goods].code)
                        .arg(line.price)
                        .arg(line.off)
                        .arg(line.warehouse)
                        .arg(line.free ? QString(" (%1 free)").arg(line.free) : QString());
        return text;
    }
};

struct TCosts {                    // of a piece that is there
    std::vector<double> pieces{};  // the oldest first
    std::vector<double> last{};    // the same, where the last one leaves first
    double moving = 0;             // of the last ones, where none is left
    double value = 0, counted = 0, bought = 0;
    double newest = 0;  // what came last; so much do goods cost that are sold out

    void Come(int number, double price)
    {
        moving = (moving * double(pieces.size()) + price * number) / double(pieces.size() + size_t(number));
        pieces.insert(pieces.end(), size_t(number), price);
        last.insert(last.end(), size_t(number), price);
        value += price * number;
        counted += number;
        newest = price;
    }
    void Leave(int number)
    {
        pieces.erase(pieces.begin(), pieces.begin() + number);
        last.resize(last.size() - size_t(number));
    }
    double Mean(const std::vector<double>& prices) const
    {
        double sum = 0;
        for (const double price : prices)
            sum += price;
        return prices.empty() ? newest : sum / double(prices.size());
    }
};

class TPapers {
public:
    static double RateOn(int day) { return 40 + day % 5 * 0.5; }  // lira for a dollar
    static constexpr int kNewLists = 10;                          // the day from which they count
    static double Listed(const TGoods& goods, bool sale, int day)
    {
        return (sale ? goods.sold : goods.bought) * (day < kNewLists ? 1 : 2);
    }
    static int Receiver(const TPaper& transfer, int warehouse)  // each branch has two
    {
        if (transfer.away)
            return warehouse > 2 ? warehouse - 2 : warehouse + 2;
        return warehouse % 2 ? warehouse + 1 : warehouse - 1;
    }

    std::vector<TPaper> papers;  // by day

    const TPaper* PaperOf(int line) const
    {
        const auto paper = std::ranges::find_if(
            papers, [&](const TPaper& each) { return std::ranges::count(each.lines, line, &TLine::key); });
        return paper == papers.end() ? nullptr : &*paper;
    }
    const TLine* LineOf(int key) const { return &*std::ranges::find(PaperOf(key)->lines, key, &TLine::key); }
    int Taken(int line, int TLine::*what = &TLine::pieces) const  // by later papers
    {
        int pieces = 0;
        for (const TPaper& paper : papers)
            for (const TLine& each : paper.lines)
                pieces += each.source == line ? each.*what : 0;
        return pieces;
    }
    TLine Rest(TLine line) const
    {
        line.pieces -= Taken(line.key);
        line.free -= Taken(line.key, &TLine::free);
        return line;
    }
    int Shown(const TPaper& paper, int before = INT_MAX) const  // lines: a waybill has those that are open
    {
        return int(std::ranges::count_if(paper.lines, [&](const TLine& each) {
            return each.key < before && (paper.role != TRole::Waybill || Taken(each.key) < each.pieces);
        }));
    }
    bool IsLast(const TPaper& paper) const  // nothing was taken of it
    {
        return std::ranges::none_of(paper.lines, [&](const TLine& line) { return Taken(line.key) > 0; });
    }

    // ---- Money

    static double Kurus(double amount) { return std::floor(amount * 100 + 0.5 + 1e-6) / 100; }
    static double Total(const TPaper& paper)  // VAT of a rate is taken from the sum of its lines
    {
        std::map<int, double> sums;
        for (const TLine& line : paper.lines)
            sums[kGoods[line.goods].vat] += Kurus((line.pieces - line.free) * kGoods[line.goods].piece * line.price)
                * (1 - line.off / 100) * (1 - line.general / 100);
        double total = 0;
        for (const auto& [vat, sum] : sums)
            total += paper.withVat ? sum : sum + Kurus(sum * vat / 100);
        return Kurus(total);
    }
    static double Net(const TPaper& paper, const TLine& line)
    {
        const double vat = paper.withVat ? 1 + kGoods[line.goods].vat / 100.0 : 1;
        return line.price * (1 - line.off / 100) * (1 - line.general / 100) / vat * (line.pieces - line.free)
            / line.pieces;
    }
    double Owed(int party) const  // by him
    {
        double sum = 0;
        for (const TPaper& paper : papers)
            if (paper.role == TRole::Invoice && paper.party == party)
                sum += paper.GoesOut() ? Total(paper) : -Total(paper);
        return sum;
    }

    // ---- Goods. They move with the first paper that has them: those of a waybill have gone when its invoice comes.

    using TMove = std::function<void(const TPaper&, const TLine&, int warehouse, int pieces)>;
    void EachMove(const TMove& tell) const
    {
        for (const TPaper& paper : papers)
            for (const TLine& line : paper.lines) {
                const TPaper* source = line.source ? PaperOf(line.source) : nullptr;
                if (paper.role == TRole::Order || (source && source->role == TRole::Waybill))
                    continue;
                tell(paper, line, line.warehouse, paper.GoesOut() ? -line.pieces : line.pieces);
                if (paper.role == TRole::Transfer && paper.arrived)
                    tell(paper, line, Receiver(paper, line.warehouse), line.pieces);
            }
    }
    int Stock(int goods, int warehouse) const
    {
        int there = 0;
        EachMove([&](const TPaper&, const TLine& line, int at, int pieces) {
            there += line.goods == goods && at == warehouse ? pieces : 0;
        });
        return there;
    }
    TSerials Serials(int goods, int warehouse) const
    {
        TSerials there;
        EachMove([&](const TPaper&, const TLine& line, int at, int pieces) {
            for (const auto& [serial, count] : line.serials)
                if (at == warehouse && line.goods == goods)
                    there[serial] += pieces > 0 ? count : -count;
        });
        std::erase_if(there, [](const auto& serial) { return serial.second == 0; });
        return there;
    }
    TSerials OpenSerials(int line) const  // that no later paper took of it
    {
        TSerials open = LineOf(line)->serials;
        for (const TPaper& paper : papers)
            for (const TLine& each : paper.lines)
                if (each.source == line)
                    for (const auto& [serial, count] : each.serials)
                        open[serial] -= count;
        std::erase_if(open, [](const auto& serial) { return serial.second == 0; });
        return open;
    }
    bool WasEverShort() const  // of anything, anywhere
    {
        std::map<std::pair<int, int>, int> there;
        std::map<std::pair<int, QString>, int> serials;
        bool isShort = false;
        EachMove([&](const TPaper&, const TLine& line, int at, int pieces) {
            isShort |= (there[{at, line.goods}] += pieces) < 0;
            for (const auto& [serial, count] : line.serials)
                isShort |= (serials[{at, serial}] += pieces > 0 ? count : -count) < 0;
        });
        return isShort;
    }
    // For costs, goods come and go on the day of their invoice, at its price. None: some left before they came, cost
    // what was rounded, or have changed branches.
    std::optional<TCosts> Costs(int goods, int branch = -1, int day = 999) const  // -1: of the company
    {
        std::multimap<int, std::pair<const TPaper*, TLine>> moves;
        for (const TPaper& paper : papers)
            for (const TLine& line : paper.lines)
                if (line.goods == goods && (line.IsOdd() || (paper.away && branch >= 0)))
                    return {};
        for (const TPaper& paper : papers)
            for (const TLine& line : paper.lines)
                if (line.goods == goods && paper.role != TRole::Order && paper.role != TRole::Transfer
                    && (branch < 0 || paper.branch == branch) && paper.day <= day) {
                    moves.emplace(paper.day, std::pair(&paper, paper.role == TRole::Waybill ? Rest(line) : line));
                }
        TCosts costs;
        for (const auto& [when, move] : moves) {
            const auto& [paper, line] = move;
            if (line.pieces == 0)
                continue;
            const double net = Net(*paper, line);
            if (!paper->GoesOut())
                costs.Come(line.pieces, paper->back ? line.cost : net);
            else if (int(costs.pieces.size()) < line.pieces)
                return {};
            else
                costs.Leave(line.pieces);
            if (!paper->GoesOut() && !paper->back)
                costs.bought = net;
            if (paper->GoesOut() && paper->back) {  // to the supplier: what they cost is given back
                costs.value -= net * line.pieces;
                costs.counted -= line.pieces;
            }
        }
        return costs;
    }
};
