#include "module/banking/dialogs/contracts/contract_choice.h"

// Customers have no contracts until there is a picker for them.
bool BaglantiSec(TGnlFat*, const QString&, bool, TBaglantiYapi&) { return false; }
