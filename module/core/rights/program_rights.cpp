#include "module/core/rights/program_rights.h"
#include "platform/base/errors.h"

Verdict CheckDateLockForDate(TProgramNo, TProgramOperation, const QDateTime&) { NotBuilt(); }
int CheckDateLock(TProgramNo) { NotBuilt(); }
TDateLimits GetDateLockRange(TProgramNo) { NotBuilt(); }
std::optional<TDateLimits> GetTransferredDateLimits(TProgramNo) { NotBuilt(); }
bool HasExcelExportRight(TProgramNo) { NotBuilt(); }
bool CanPrintByUserRight(TProgramNo) { NotBuilt(); }
bool GetUserProgramYedek3Flag(TProgramNo) { NotBuilt(); }
bool GetUserProgramYedek4Flag(TProgramNo) { NotBuilt(); }
