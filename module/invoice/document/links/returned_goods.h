// Lines of a return name the invoice whose goods come back: a purchase of this supplier, or a sale to this customer.
#pragma once
#include "module/invoice/document/document.h"

inline TAltFat KindOfReturnedInvoice(TAltFat returning) { return GoesOut(returning) ? afAFat : afSFat; }

// Raises when more comes back than an invoice holds of a stock, whichever returns bring it. Invoices that are older
// than these books have no limit. Inside a transaction, behind the header: the invoices stay held. A line that is being
// typed stands for the one that it replaces, if there is one.
void CheckReturnedGoods(TGnlFat& document, const TGnlKalem* typed = nullptr, const TGnlKalem* replaced = nullptr);

// Of a saved invoice, by stock: what returns that name it have taken.
std::map<QString, double> ReturnedGoodsOf(const TUstBilgiler& invoice, int branch, const QStringList& stocks);

// Raises when a corrected invoice no longer holds what came back. The document's query holds its stored lines.
void CheckHoldsReturnedGoods(TGnlFat& invoice);
