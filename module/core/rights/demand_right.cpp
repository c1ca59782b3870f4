#include "module/core/rights/demand_right.h"
#include "module/core/rights/administrator.h"
#include "platform/base/errors.h"

void DemandRight(TProgramNo program, TProgramOperation operation)
{
    AskAboutUser();
    if (const Verdict right = CheckDateLockForDate(program, operation); !right)
        RaiseWarning(right.reason);
}
