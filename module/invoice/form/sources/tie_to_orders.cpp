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

// What was typed of it stays as it is, its price above all.
bool TLineSources::TieToOrders()
{
    return form.Edit->Change([this] {
        TWaitingOrders ordered(*GnlFat);
        std::vector<TGnlKalem> others;  // where several orders have the goods of a line
        for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList()) {
            std::vector<TGnlKalem> pieces = ordered.Divide(*line);
            *line = pieces.front();
            for (size_t i = 1; i < pieces.size(); i++) {
                pieces[i].IncKeyNo = 0;
                others.push_back(pieces[i]);
            }
        }
        return form.Feed->AddComplete(others);
    });
}
