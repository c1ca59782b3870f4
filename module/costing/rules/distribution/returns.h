// Goods that came back earned no premium, so its cost is not spread over them.
#pragma once
#include "module/costing/rules/distribution/cost_voucher.h"

// The returned lines that were deducted from the premium which this document pays
std::vector<THizmetSthar> PrimIadeHareketleri(const QString& document, const QString& customer, QChar kind);

// Takes their quantities, or net amounts where the cost goes by amount, off the movements of the cost: from the first
// on, each as far as it has some of that stock. What is more than they have is left over.
void IadeleriDus(TMaliyetFisTra& cost, const std::vector<THizmetSthar>& returns);
