// What was delivered of an order line, or ordered of the line of an offer. Where the company counts transfers apart
// (DAT_TESAYRI), goods that moved to another warehouse can still be delivered: transfers and slips see what they took
// themselves, and everybody else the rest.
#pragma once
#include "module/core/format/numbers.h"
#include "module/invoice/document/kinds.h"
#include "module/invoice/params/param_record.h"

enum class TDeliveries { All, ByTransfers, ByOthers };

inline TDeliveries DeliveriesSeenBy(TAltFat target, TAltFat source, const PARAM& prm)
{
    return !IsOrder(source) || prm.DAT_TESAYRI != 'E' ? TDeliveries::All
        : IsTransfer(target) || IsSlip(target)
        ? TDeliveries::ByTransfers
        : TDeliveries::ByOthers;
}

// Of the columns of a row, and for statements. "goods" have the free goods in them.
struct TDelivered {
    double goods = 0, free = 0;
};
inline TDelivered DeliveredOf(TDeliveries seen, const TDelivered& all, const TDelivered& byTransfers)
{
    return seen == TDeliveries::All ? all
        : seen == TDeliveries::ByTransfers
        ? byTransfers
        : TDelivered{
            RoundToDecimals(all.goods - byTransfers.goods, 8), RoundToDecimals(all.free - byTransfers.free, 8)};
}
TDelivered DeliveredOf(TDeliveries seen, auto& row)
{
    const auto number = [&](const char* column) { return row.FieldByName(column).AsFloat(); };
    const TDelivered all{number("FIRMA_DOVTUT"), number("FIRMA_DOVMAL")};
    return seen == TDeliveries::All ? all : DeliveredOf(seen, all, {number("F_YEDEK3"), number("F_YEDEK4")});
}

struct TDeliveredColumns {
    QString goods, free;
};
inline TDeliveredColumns DeliveredColumns(TDeliveries seen, const QString& table = "L")
{
    const QString text = seen == TDeliveries::All ? "Coalesce(%1.%2,0)"
        : seen == TDeliveries::ByTransfers
        ? "Coalesce(%1.%3,0)"
        : "(Coalesce(%1.%2,0)-Coalesce(%1.%3,0))";
    const auto column = [&](const char* all, const char* byTransfers) {
        return QString(text).replace("%1", table).replace("%2", all).replace("%3", byTransfers);
    };
    return {column("FIRMA_DOVTUT", "F_YEDEK3"), column("FIRMA_DOVMAL", "F_YEDEK4")};
}
