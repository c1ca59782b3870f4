/*
 * Converts documents by running soffice without a window and waiting for the file it writes.
 * Before each conversion it checks that the program and the part for the format are there.
 */
#include "platform/system/office.h"
#include <QDir>
#include <QProcess>
#include <QStandardPaths>

static QString OfficeProgram() { return QStandardPaths::findExecutable("soffice"); }

bool OfficeWrites(const QString& format)
{
    const QString program = OfficeProgram();
    if (program.isEmpty())
        return false;
    // One library may be missing beside the program. Neither is there where a script starts it from elsewhere.
    const QDir folder(QFileInfo(program).canonicalPath());
    const bool calc = folder.exists("libsclo.so"), writer = folder.exists("libswlo.so");
    // With both libraries or neither, the folder rules nothing out. With one, "xlsx" needs Calc
    // and "pdf" Writer.
    return calc == writer || (format.startsWith("xl") ? calc : writer);
}

QString ConvertWithOffice(const QString& file, const QString& format, const QString& folder)
{
    if (!OfficeWrites(format))
        return {};
    const QFileInfo source(file);
    QProcess converter;
    // A profile in the target folder keeps this run apart from an office that the user has open.
    converter.start(OfficeProgram(),
        {"-env:UserInstallation=file://" + folder, "--headless", "--convert-to", format, "--outdir", folder,
            source.absoluteFilePath()});
    const QString converted = QDir(folder).filePath(source.completeBaseName() + '.' + format);
    return converter.waitForFinished(120'000) && QFile::exists(converted) ? converted : QString();
}
