/*
 * Cuts one group after another off the front of the sorted waybills and makes an invoice of each,
 * until none is left or the run is stopped.
 */
#include "module/bulk/engine/invoicing/invoicing_run.h"
#include "module/bulk/engine/invoicing/group_invoice.h"

namespace bulk_invoicing {

TInvoicingRun::TInvoicingRun(
    const PARAM& prm, TInvoicingOptions& options, THataForm& errors, std::vector<TIrsaliyeBilgi> chosen)
    : prm(prm), options(options), errors(errors), waybills(std::move(chosen)), rest(waybills)
{
    SortWaybills(waybills, options);
}

bool TInvoicingRun::TopluFatOlustur()
{
    if (rest.empty() || !FatDevam)
        return false;
    const bool lastOne = rest.size() == 1;
    const TWaybillGroup group = FirstGroup(rest, options);
    // Taken off before the invoice is made, so a group that fails isn't tried again.
    rest = rest.subspan(group.size());
    const bool goesOn = TGroupInvoice(*this, group, lastOne).Make();
    errors.Kontrol();
    return goesOn && FatDevam;
}
}
