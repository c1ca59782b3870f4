// Deducts what customers gave back from the movements that earned a premium, before its cost is spread over them.
#pragma once
#include "module/costing/rules/distribution/cost_voucher.h"

// The returns of the premium's document, for the user to confirm; true: he did. Their quantities, or with dtTutar their
// net amounts, are then taken off the movements of the cost, in their order, and the cost has IadeLIFO.
bool PrimeEsasIadeGoster(const QString& faturaNo, const QString& cariKodu, QChar faturaTipi, TMaliyetFisTra& cost);
