#include "platform/system/paths.h"
#include <QCoreApplication>
#include <QDir>
#include <QStandardPaths>

QString GetProgramDir()
{
    static const QString folder = QFileInfo(QFile::symLinkTarget("/proc/self/exe")).absolutePath() + '/';
    return folder;
}

QString SuiteFolder()
{
    for (QDir folder(GetProgramDir()); ; )
        if (folder.exists("suite/messages"))
            return folder.filePath("suite/");
        else if (!folder.cdUp())
            throw std::runtime_error("the folder \"suite\" with the program's texts is missing");
}

QString DataFolder()
{
    const QString given = qEnvironmentVariable("KORVAN_DATA");
    return (given.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/korvan" : given) + '/';
}
