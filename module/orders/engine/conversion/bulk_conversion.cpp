#include "module/orders/engine/conversion/bulk_conversion.h"
#include "module/core/sql/one_run.h"
#include "module/core/messages/catalogue.h"
#include "module/orders/engine/conversion/group_conversion.h"
#include "platform/base/errors.h"

namespace bulk_conversion {

const std::vector<TOrder>& TSipToIrsFat::GetSelectedOrder(
    const TOrderList& orders, const TNewDocOptions& options, bool sort)
{
    sortedOrders.clear();
    for (const auto& order : orders)
        if (order->Selected)
            sortedOrders.push_back(*order);
    if (sort)
        SortOrders(sortedOrders, options.TransformType);
    return sortedOrders;
}

void TSipToIrsFat::CreateIrsFat(TNewDocOptions& options, const TSipToIrsFatFilter& filter)
{
    if (options.DocNo.isEmpty())
        RaiseWarning(Msg(5599, "The number of the first document is missing."));
    if (options.TransitDispatch && options.DeliveryCustomerCode.isEmpty())
        RaiseWarning(Msg(5600, "A transit waybill needs a delivery customer."));
    const std::vector<TOrder> orders = std::exchange(sortedOrders, {});
    const TOneRun run;
    for (TOrderGroup rest = orders; !rest.empty() && !(Cancelled && Cancelled());) {
        const TOrderGroup group = FirstGroup(rest, options);
        rest = rest.subspan(group.size());
        TGroupConversion(*this, group, options, filter, rest.empty()).CreateDocumentFromGroup();
    }
}
}
