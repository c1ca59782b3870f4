// What the lines of a voucher need before it is saved.
#pragma once
#include "module/edoc/engine/booking/proposal.h"

// Must it name a reference code? Ledger accounts say so by their block in the chart, others where the company wants it.
bool TurIcinReferansZorunlu(const TDekotraItem& line);

// Raises EKorvanWarning for the first line that lacks an account, or a code that the company uses. Then fills in what
// follows from the other lines: for whom a line stands in the B form.
void CompleteVoucherLines(std::vector<TFaturaDekoTraItem>& lines);
