/*
 * Finds the folders of the program, its texts, its data and the user, and makes temporary ones.
 * Folders are given with a trailing slash, so that callers can append a name directly. The
 * program's folder and the temporary one are determined once and kept for the run.
 */
#include "platform/system/paths.h"
#include <QDir>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <atomic>

QString GetProgramDir()
{
    // A " (deleted)" at the end of the link's target falls away with the file name.
    static const QString folder = QFileInfo(QFile::symLinkTarget("/proc/self/exe")).absolutePath() + '/';
    return folder;
}

// Linux adds this ending to the link when the file that the process runs from has been removed
// from its place.
bool IsReplaced() { return QFile::symLinkTarget("/proc/self/exe").endsWith(" (deleted)"); }

QString SuiteFolder()
{
    // Climbs from the program's folder to the root: started in /a/b/c, it finds /a/suite/messages
    // and returns "/a/suite/".
    for (QDir folder(GetProgramDir());;)
        if (folder.exists("suite/messages"))
            return folder.filePath("suite/");
        else if (!folder.cdUp())
            throw std::runtime_error("the folder \"suite\" with the program's texts is missing");
}

QString DataFolder()
{
    const QString given = qEnvironmentVariable("KORVAN_DATA");
    return (given.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/korvan" : given)
        + '/';
}

QString AddTrailingBackslash(const QString& folder)
{
    return folder.isEmpty() || folder.endsWith('/') ? folder : folder + '/';
}

QString GetSpecialFolder(SpecialFolder folder)
{
    switch (folder) {
    case SpecialFolder::Desktop:
        return AddTrailingBackslash(QStandardPaths::writableLocation(QStandardPaths::DesktopLocation));
    case SpecialFolder::Documents:
        return AddTrailingBackslash(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    case SpecialFolder::LocalData:
        return AddTrailingBackslash(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
    }
    throw std::invalid_argument("unknown folder");
}

QString GetTempFolder()
{
    // Being static, it is removed at a normal exit, with all that lies in it.
    static const QTemporaryDir own(QDir::tempPath() + "/korvan-XXXXXX");  // nobody else may read it
    if (!own.isValid())
        throw std::runtime_error(("\"" + QDir::tempPath() + "\" klasörüne yazılamıyor.").toStdString());
    return own.path() + '/';
}

QString NewTempFile(const QString& name)
{
    static std::atomic<int> count = 0;
    QString plain = name;
    for (QChar& c : plain)
        if (c < ' ' || QStringView(u":/*\\?><|&\"").contains(c))
            c = '_';
    // A numbered folder for each call lets two files named "a.pdf" exist side by side; the atomic
    // count keeps threads apart.
    const QDir folder(GetTempFolder() + QString::number(++count));  // the name itself stays: people see it
    folder.mkpath(".");
    // An underscore in front keeps ".." from naming the parent folder: it becomes "_..".
    return folder.filePath(plain.isEmpty() || plain.startsWith('.') ? '_' + plain : plain);
}
