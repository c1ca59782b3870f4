/*
 * Turns a refusal from CheckDateLockForDate into a raised warning, for callers that cannot go on.
 */
#include "module/core/rights/demand_right.h"
#include "platform/base/errors.h"

void DemandRight(TProgramNo program, TProgramOperation operation)
{
    if (const Verdict right = CheckDateLockForDate(program, operation); !right)
        RaiseWarning(right.reason);
}
