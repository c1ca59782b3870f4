// The operation log of the company: who did what in which program.
#pragma once
#include <QStringList>

// A row for each text when the company keeps the log. `subject` is the table or kind of document. A failure never stops
// the caller; false: nothing was written.
bool WriteInternalLog(const QString& subject, const QStringList& texts);
inline bool WriteInternalLog(const QString& subject, const QString& text)
{
    return WriteInternalLog(subject, QStringList{text});
}
