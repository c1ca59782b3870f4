// What a record has posted is told by the rows that carry its key, never by the settings of today: a company may have
// turned its ledger integration off since.
#pragma once
#include "module/core/sql/literals.h"
#include "module/core/sql/questions.h"

// Lines of the record stand in the ledger or wait for it. A key that is not exact is the beginning of keys.
TQuestion<bool> PostedQuestion(const QString& key, bool exact = true);
QDateTime PostedDay(const QString& key);  // of a voucher; invalid: there is none
// A correction or a cancellation has to go to the ledger: the company posts, or had posted the record.
bool MustTakeBack(const QString& key, bool exact = true);

// Cards may have got other accounts since: whoever confirms the record posts it to these.
TQuestion<bool> PostedElsewhereQuestion(const QString& key, const QStringList& accounts);

// In statements. A ledger that reverses keeps what was corrected, and the reversal beside it: only lines that stand
// have the record as it is. "line" is an alias of TBLMUHFIS or of the rows that wait for it (TBLMUHAGEC), "key" a
// value.
SqlPiece StandsInLedger(const char* line);
SqlPiece StandsAmongWaiting(const char* line);
SqlPiece ReversalWaits(const char* line);  // of a line of TBLMUHFIS
SqlPiece IsPosted(const char* key, bool exact = true);
