// Goods that only move, or leave for an expense, are worth what they have cost, and so are offers where the company
// wants it.
#pragma once
#include <optional>
class TGnlFat;
struct TGnlKalem;
struct TListPrice;
class TStocksRead;

bool GoesByCost(const TGnlFat& document);
bool OnlyMoves(const TGnlFat& document);  // a slip or a transfer: nobody is asked a price, and gets discounts
// Of a slip or a transfer: what their order asks, and takes off, says nothing of what the goods are worth.
bool LeavesPricesOfOrders(const TGnlFat& document);
// What the line costs there, where it costs "offered" otherwise: in its currency, if that way of costing has one. None:
// nobody knows. Then offers keep their price; what slips and transfers move has none, as a sales price would change
// what the stock is worth.
std::optional<TListPrice> PriceAtCost(
    TGnlFat& document, const TGnlKalem& line, double quantity, const TListPrice& offered, TStocksRead* read = nullptr);
void ValueAtCost(TGnlFat& document, TGnlKalem& line, TStocksRead* read = nullptr);
// What slips and transfers move keeps beside its price the cost that this was (STra_IAF; in its row that is the net
// price, which is posted), and follows when the goods turn out to cost something else (links/moved_costs.h). Whoever
// types a price has it stay: such lines keep none. Without a price nobody has said anything.
bool IsMovedAtCost(const TGnlFat& document, const TGnlKalem& line);
