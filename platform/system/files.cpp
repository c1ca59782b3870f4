#include "platform/system/files.h"
#include "platform/base/errors.h"
#include <QSaveFile>
#include <QFile>

QByteArray ReadWholeFile(const QString& file)
{
    QFile in(file);
    if (!in.open(QIODevice::ReadOnly))
        RaiseWarning(file + ": " + in.errorString());
    return in.readAll();
}

void WriteWholeFile(const QString& file, const QByteArray& content)
{
    QSaveFile out(file);
    if (!out.open(QIODevice::WriteOnly) || out.write(content) != content.size() || !out.commit())
        RaiseWarning(file + ": " + out.errorString());
}
