#include "module/banking/dialogs/cheques/slip_output.h"
#include "module/banking/dialogs/cheques/split_print.h"
#include "platform/base/errors.h"

UNTIL_BUILT bool BordroDizayniVarMi() { return false; }
UNTIL_BUILT void BordroBasimDLL(int, const QString&) { NotBuilt(); }
UNTIL_BUILT void BordroDokumuAc(int, const QString&, bool) { NotBuilt(); }
UNTIL_BUILT void BordroBildirimleri(int, const QString&) {}
UNTIL_BUILT void ParcalamaBas(int, const QString&, const TParcalamaList&) { NotBuilt(); }
