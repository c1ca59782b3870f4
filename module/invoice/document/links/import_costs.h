// Import invoices keep their costs in the header, so that they can be opened and corrected: the supplier gets no part
// of them.
#pragma once
#include "module/invoice/document/document.h"

bool HoldsImportCosts(const QString& externalRefId);
// Stored lines hold their shares: their foreign prices are so many times what the supplier got. 1: no import.
double ImportCostFactor(const QString& externalRefId);

// What its supplier gets for a waybill, in his currency: with his discounts and his freight, without VAT.
double ImportedValue(const TGnlFat& Fat);
// An invoice whose totals stand becomes an import at the rate of its header. What the supplier gets is the price from
// now on, without discounts and charges. The costs are spread next.
void BeginImport(TGnlFat& Fat);
// Somebody has corrected their sum, and the first account that can takes the difference. False: there is none.
bool CorrectImportCosts(TGnlFat& Fat, double sum);
bool ReadImport(TGnlFat& Fat);     // of a text, whose prices have no costs in them; false: it is no import
void IthalatGetir(TGnlFat& Fat);   // after its lines were read: they lose their shares of the costs
void IthalatYenile(TGnlFat& Fat);  // after its totals: the costs are spread again
