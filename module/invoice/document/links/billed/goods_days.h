// Goods that an invoice bills moved on the days of their waybills. Costs and lots go by that (k_goods_day).
#pragma once
#include "module/invoice/document/document.h"

// After all changes to what is set aside, or to the lines.
void DateByWaybills(const TGnlFat& invoice);
void DateInvoicesOf(const TGnlFat& waybill);  // of those that have some of its goods: it has another day
