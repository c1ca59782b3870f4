// Stand-ins of posting. Delete a line when its real body stands elsewhere.
#include "module/invoice/posting/accounts.h"
#include "module/invoice/posting/integration_forms.h"
#include "platform/base/errors.h"

UNTIL_BUILT bool FormatAccountCode(QString&) { NotBuilt(); }
UNTIL_BUILT bool CheckAccountCode(QString&, QString&, TXQuery*, bool) { NotBuilt(); }
UNTIL_BUILT bool GetAccountName(QString&, QString&) { NotBuilt(); }
UNTIL_BUILT bool StokHesDegVar(const QString&, TXQuery&) { NotBuilt(); }
UNTIL_BUILT void OpenIntegrationVoucher(TForm*) { NotBuilt(); }
