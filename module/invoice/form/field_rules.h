// Small rules that several fields of the entry form share.
#pragma once
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/invoice/lines/customer_prices.h"

// Invoices, waybills, transfers, orders, requests and offers: kinds that trade goods at a price.
inline bool IsTradeKind(TAltFat kind) { return kind < afAmbarG || (kind >= afAlTalep && kind <= afSatTeklif); }

// Columns of the six discounts of a line, and of their kinds.
inline const char* DiscountColumn(int n)
{
    static constexpr const char* columns[] = {
        "STHAR_SATISK", "STHAR_SATISK2", "STRA_SATISK3", "STRA_SATISK4", "STRA_SATISK5", "STRA_SATISK6"};
    return columns[n - 1];
}
inline const char* DiscountKindColumn(int n)
{
    static constexpr const char* columns[] = {
        "SATISK1TIP", "SATISK2TIP", "SATISK3TIP", "SATISK4TIP", "SATISK5TIP", "SATISK6TIP"};
    return columns[n - 1];
}

inline bool IsAmount(const QString& text) { return text.trimmed().isEmpty() || IsFloatText(text); }  // empty is 0
