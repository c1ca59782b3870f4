// What the entry form answers while its rarer functions are not built: they do not apply. Delete a line when its real
// body stands elsewhere.
#include "module/invoice/form/entry_form.h"
#include "platform/base/errors.h"

UNTIL_BUILT bool TGnlFatFrm::PriceDueNotFixedPerLine(const QString&) const { return false; }
UNTIL_BUILT bool TGnlFatFrm::NoDispatchOrderLine(int, const QString&, const QString&) { return true; }
UNTIL_BUILT void TGnlFatFrm::QuantityFromDimensions() {}
UNTIL_BUILT void TGnlFatFrm::ApplyQuantityNetting() {}
UNTIL_BUILT bool TGnlFatFrm::LineQuantitySignValid(bool) { return true; }
UNTIL_BUILT bool TGnlFatFrm::DynamicWarehouseAllowed(bool, bool) { return false; }
UNTIL_BUILT void TGnlFatFrm::TakePackagingAmounts() {}
UNTIL_BUILT bool TGnlFatFrm::AskFinancialGroup() { return true; }
UNTIL_BUILT bool TGnlFatFrm::SplitOverOrders() { return false; }
UNTIL_BUILT void TGnlFatFrm::TalepKontExit(TComponent*) {}
