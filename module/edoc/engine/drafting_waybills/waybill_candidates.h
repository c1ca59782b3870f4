// The statements of bulk e-waybills, with the columns of `engine/drafting/candidates.h` and ACIK9, the loading's
// number.
//
// An invoiced waybill is kept under a letter of its own: A whole, E the parts that invoices took. Only those are found
// with FaturalanmisIrsaliyeler, and not before nothing of the waybill is left to invoice: its e-waybill has all goods.
#pragma once
#include "module/edoc/engine/drafting/batch_params.h"

QString WaybillCandidatesSql(const TBatchEDocParams& params);
QString WaybillDraftsSql(const TBatchEDocParams& params);
bool HasWaybillDraftsOfOtherDates(const TBatchEDocParams& params);

bool CollectsWaybillParts();  // the company lets parts of a waybill be invoiced, and sends it as one e-waybill
inline bool IsOfSalesWaybills(const TBatchEDocParams& params)
{
    return params.EIrsBelgeTip == eiIrs || params.EIrsBelgeTip == eiIhracKayitli || params.EIrsBelgeTip == eiIhracat;
}
bool ShowsLoadingNumber();
