// The VAT of an invoice by rate, as it was saved: a JSON array in FATUIRS.KDVORANLARI. Each entry has the rate (oran),
// what VAT was taken from (matrah), the VAT (kdv), and what of it nobody owes or deducts (haric): that of exports whose
// VAT is deferred, and of expenses that count only in part. Reports add it up; nothing else tells what the lines bore
// by then.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"

QString VatByRate(const TGnlFat& document, const TKalemListesi& calculated);
