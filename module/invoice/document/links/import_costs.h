// Import invoices keep their costs in the header, so that they can be opened and corrected: the supplier gets no part
// of them.
#pragma once
#include "module/invoice/document/document.h"

bool HoldsImportCosts(const QString& externalRefId);
// Stored lines hold their shares: their foreign prices are so many times what the supplier got. 1: no import.
double ImportCostFactor(const QString& externalRefId);

void IthalatGetir(TGnlFat& Fat);   // after its lines were read: they lose their shares of the costs
void IthalatYenile(TGnlFat& Fat);  // after its totals: the costs are spread again
