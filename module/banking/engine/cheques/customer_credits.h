// The credits that a slip brings to its customers' accounts.
#pragma once
#include "module/banking/engine/cheques/locked_slip.h"
#include "module/invoice/posting/accounts/customer_movement.h"

// A movement for each cheque, or one for each project and currency of the slip. EKorvanWarning: a currency does not fit
// the account.
std::vector<TCariHareketRecord> BordroCariHareketleri(const TBordroIsi& Is);
