// Who has typed what was ordered, without the order, ties his lines to it in the end.
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/waiting_orders.h"

QStringList TLineSources::OrdersToTie() const
{
    if (GnlFat->Onaylandimi() || form.IsBulkDocument() || DeliversOldestOrders(false))
        return {};
    return TWaitingOrders(*GnlFat).Numbers();
}

bool TLineSources::TieToOrders()
{
    return form.Edit->Change([this] { return form.Feed->AddComplete(TWaitingOrders(*GnlFat).Tie(*GnlFat)); });
}
