#include "platform/system/office.h"
#include <QDir>
#include <QProcess>
#include <QStandardPaths>

static QString OfficeProgram() { return QStandardPaths::findExecutable("soffice"); }

bool HasOffice() { return !OfficeProgram().isEmpty(); }

QString ConvertWithOffice(const QString& file, const QString& format, const QString& folder)
{
    if (!HasOffice())
        return {};
    const QFileInfo source(file);
    QProcess converter;
    converter.start(OfficeProgram(),
        {"-env:UserInstallation=file://" + folder, "--headless", "--convert-to", format, "--outdir", folder,
            source.absoluteFilePath()});
    const QString converted = QDir(folder).filePath(source.completeBaseName() + '.' + format);
    return converter.waitForFinished(120'000) && QFile::exists(converted) ? converted : QString();
}
