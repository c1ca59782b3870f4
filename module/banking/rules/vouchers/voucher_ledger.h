// The ledger lines of one voucher line: its own account, the advance of its order, its taxes. Debit is positive.
#pragma once
#include "module/banking/rules/vouchers/voucher_cards.h"

std::vector<Enteg_rec> VoucherLedgerLines(const TGenelDekont& line, const TVoucherCards& cards, uint8_t KayitTipi);
bool NamesOrder(const TDekotraItem& line);
bool IsValueOnly(const TGenelDekont& stockLine);  // it changes what the stock is worth, not how much there is
