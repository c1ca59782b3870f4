// GetCariKilitKey (data_lock.h) for many customers, by one statement.
#pragma once
#include "module/core/session/session_state.h"

QString FirstLockedCustomer(const QStringList& customers, TProgramNo program, bool entry = false);  // empty: none
