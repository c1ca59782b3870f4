// GetCariKilitKey (data_lock.h) for many customers, by one statement.
#pragma once
#include "module/core/sql/questions.h"

// empty: none
TQuestion<QString> LockedCustomerQuestion(const QStringList& customers, TProgramNo program, bool entry = false);
QString FirstLockedCustomer(const QStringList& customers, TProgramNo program, bool entry = false);
