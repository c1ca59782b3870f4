// What a record has posted is told by the rows that carry its key, never by the settings of today: a company may have
// turned its ledger integration off since.
#pragma once
#include "module/core/sql/questions.h"

// Lines of the record stand in the ledger or wait for it. A key that is not exact is the beginning of keys.
TQuestion<bool> PostedQuestion(const QString& key, bool exact = true);
// A correction or a cancellation has to go to the ledger: the company posts, or had posted the record.
bool MustTakeBack(const QString& key, bool exact = true);
