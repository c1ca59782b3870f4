// Where VAT is part of the cost, a stored invoice has it in its prices, and the rate 0. The rate that was put into the
// price of a line stands in a spare column: its free goods bear VAT, too.
#pragma once
#include "module/invoice/lines/line_record.h"

inline double VatInPrice(const TGnlKalem& line) { return line.KalemDetay.VatInPrice; }
inline void PutVatIntoPrice(TGnlKalem& line)
{
    if (line.STra_KDV != 0)
        line.KalemDetay.VatInPrice = line.STra_KDV;
    line.STra_KDV = 0;
}

// An invoice that is corrected says its prices without that VAT again, as they were typed: whatever is typed now counts
// like the first time. Saving puts it into them anew.
void TakeVatOutOfPrices(TGnlFat& document);
