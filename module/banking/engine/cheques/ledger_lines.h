// What a slip posts to the ledger: its cheques enter the portfolio account, and its customers are credited.
#pragma once
#include "module/banking/engine/cheques/locked_slip.h"
#include "module/invoice/posting/ledger/posting_record.h"

bool BordroMuhasebelesirMi(int mdl);  // the company posts cheques or notes of that kind
// The sum is 0. EKorvanWarning: an account is missing.
std::vector<Enteg_rec> BordroMuhasebeSatirlari(const TBordroIsi& Is);
