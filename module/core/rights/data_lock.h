// Locks on single records and on customers. The answer is that of the moment: a save asks again inside its transaction.
#pragma once
#include "module/core/rights/program_rights.h"
#include "module/core/sql/literals.h"
#include "platform/database/connection.h"

// May the user change or delete the record with this key (JoinKeyValues)? A lock covers all operations or one of them,
// and names the users whom it does not stop. Viewing is always allowed.
Verdict MayChange(TProgramNo program, const QString& key, TProgramOperation operation);
// The condition that he may not, for a statement on many records.
SqlPiece IsLocked(int module, const SqlPiece& program, const SqlPiece& key, TProgramOperation operation);
void DeleteLockedData(TProgramNo program, const QString& key);     // with the record itself
db::Bound LockedDataGone(TProgramNo program, const QString& key);  // the same, to be sent with others

// Is the customer locked for this program? With "entry" also when only new entries are refused. Unknown customers are
// free, the code of fifteen zeros is always locked.
bool GetCariKilitKey(const QString& customer, TProgramNo program, bool entry = false);
