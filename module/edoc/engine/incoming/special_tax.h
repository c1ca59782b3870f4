// Special consumption tax (ÖTV) as the supplier has worked it out, whatever the cards of the goods say. He tells an
// amount; the line bears that share of its price, which also holds when its goods are counted or named otherwise later.
#pragma once
#include "module/edoc/rules/model/ubl_node.h"
#include <optional>
class TGnlFat;
struct TGnlKalem;

struct TSentTax {
    QString list;
    double amount = 0;
};
// Of each line. Nothing: the invoice doesn't say which of them bear it, so their cards have to.
std::optional<std::vector<TSentTax>> SpecialTaxOfLines(const UblNode& invoice);
void TakeSpecialTax(const TSentTax& tax, const UblNode& invoiceLine, TGnlKalem& line);  // which has its price
void BearTaxOfParcels(TGnlFat& purchase);  // what they hold, now that it has lines of its own
// Once the totals know what the goods cost without it; then they have to be worked out again. False: there is none.
bool BearSpecialTax(TGnlFat& purchase);
