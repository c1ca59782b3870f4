// Reads from the database what the costs of a stock are made of.
#pragma once
#include "module/costing/rules/stockcost/cost_source.h"

struct TStockRead {
    std::vector<TCostMovement> movements;  // oldest first
    double cardPrice = 0;                  // the purchase price on its card
};
TStockRead ReadStock(const TCostSource& source);
