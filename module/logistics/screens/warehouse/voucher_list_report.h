// The vouchers that a posting of a period has written, with their sums and a way to each.
#pragma once
#include "module/logistics/engine/warehouse/period_posting.h"

void ShowVoucherList(std::vector<TEntFisRec> FisList, int AktarimRefNo = 0);
