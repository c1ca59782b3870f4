#pragma once
#include "module/edoc/rules/model/ubl_node.h"

// The authority has no type for invoices that bill no goods, but what others cost more or less than they were billed
// for: words alone tell it. Many invoices say as well that such a one may follow.
inline constexpr const char* PriceDifferenceNote = "Fiyat farkı faturasıdır.";
bool SaysPriceDifference(const UblNode& invoice);
