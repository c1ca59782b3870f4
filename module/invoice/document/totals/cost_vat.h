// VAT of the extra costs. What is withheld of that of the freight may have a code of its own.
#pragma once
#include <vector>
class TGnlFat;
struct TUstBilgiler;

// Of extra cost 1, 2 or 3. An invoice keeps the rates that it was saved with, whatever the parameters say by now.
int CostVatRate(const TGnlFat& document, int cost);
int CostVatRateAtHome(
    const TGnlFat& document, int cost);  // as if the goods were not sold abroad; 0: it is no part of the price
// Prices begin or cease to hold VAT, and so do the costs that were typed beside them.
void FollowPricesWithCosts(TGnlFat& document);
void KeepCostVatRates(TGnlFat& document);  // before its header is written
long double FreightVat(const TGnlFat& document);
long double FreightVatApart(const TGnlFat& document);  // the same where it is withheld by a code of its own; else 0
double WithheldOfGoods(const TUstBilgiler& header);    // the withheld VAT, above 0, without that of such freight
// Each with that of its share of the extra costs, without such freight.
std::vector<long double> VatOfLines(const TGnlFat& document);
