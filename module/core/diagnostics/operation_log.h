// The operation log of the company: who did what in which program.
#pragma once
#include <QString>

// One row when the company keeps the log. `subject` is the table or kind of document. A failure never stops the caller;
// false: nothing was written.
bool WriteInternalLog(const QString& subject, const QString& text);
