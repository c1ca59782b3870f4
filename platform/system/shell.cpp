#include "platform/system/shell.h"
#include "platform/base/errors.h"
#include <QProcess>

void OpenWithShell(const QString& target)
{
    const QString argument = target.startsWith('-') ? "./" + target : target;  // never an option
    if (!QProcess::startDetached("xdg-open", {argument}))
        RaiseWarning("xdg-open: " + target.section('?', 0, 0));  // after it may stand what nobody else should read
}
