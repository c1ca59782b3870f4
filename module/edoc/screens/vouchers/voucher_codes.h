// The codes that a voucher line may name.
#pragma once
#include "module/edoc/engine/booking/proposal.h"

// The name of the line's account, whose code may get the form of the chart. Nothing: there is none, or it takes no
// vouchers, which the user was told.
std::optional<QString> LineAccountName(TDekotraItem& line);

enum class TVoucherCode : uint8_t { Project, Salesperson, Customer, Reference, Currency };
bool IsVoucherCode(TVoucherCode kind, const QString& code);
