// Approving an order, and taking that back.
#pragma once
#include "module/orders/engine/states/order_states.h"

// Why this cannot be done to the order now; empty: it can. The risk is not asked.
QString ApprovalRefusal(const std::optional<TOrderHeader>& order, const TOrderLineStates& lines, bool approve);
// One transaction, which asks the same again under a lock, and the customer's risk. A refusal is raised.
void SetOrderApproved(TAltFat kind, const QString& number, bool approve);
void TellOfApproval(TAltFat kind, const QString& number, bool approved);  // after the commit; raises for a failed mail
