// What the entry form answers while its rarer functions are not built: they do not apply. Delete a line when its real
// body stands elsewhere.
#include "module/invoice/form/entry_form.h"
#include "platform/base/errors.h"

UNTIL_BUILT bool TGnlFatFrm::LineQuantitySignValid(bool) { return true; }
UNTIL_BUILT bool TGnlFatFrm::DynamicWarehouseAllowed(bool, bool) { return false; }
UNTIL_BUILT bool TGnlFatFrm::AskFinancialGroup() { return true; }
