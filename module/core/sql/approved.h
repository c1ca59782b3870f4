// Where a company works with approvals, what waits for one or was refused goes nowhere: no list offers it as a source,
// no document is made of it, nothing of it is sent.
#pragma once
#include "module/core/sql/literals.h"

SqlPiece Approved(const char* row = nullptr);  // a condition on headers or lines, with their alias in the statement
bool IsApproved(QChar approval);               // ONAYTIPI of a document that was read
