// Envelopes with what they hold, or e-archive invoices, go to another branch: all of them or none.
#pragma once
#include <vector>

enum class TMoved : unsigned char { SentInvoices, ReceivedInvoices, SentWaybills, ReceivedWaybills, EArchive };

// The keys are those of TBLEFATZARF; of TBLEARSIV for e-archive invoices. With the setting EFATURA / SUBEVERGINO
// received envelopes only go to a branch with the tax number that they are addressed to.
void MoveToBranch(const std::vector<int>& keys, TMoved what, int branch);
