// Stand-ins of posting. Delete a line when its real body stands elsewhere.
#include "module/invoice/posting/integration_forms.h"
#include "platform/base/errors.h"

UNTIL_BUILT void OpenIntegrationVoucher(TForm*) { NotBuilt(); }
