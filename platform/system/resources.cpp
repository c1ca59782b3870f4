/*
 * Finds a resource by its bare name, first in the suite's "res", then in the one beside the
 * program.
 */
#include "platform/system/resources.h"
#include "platform/system/paths.h"
#include <QFileInfo>

QString ResourceFile(const QString& name)
{
    if (name.contains('/'))
        return {};
    for (const QString& folder : {SuiteFolder(), GetProgramDir()})
        if (const QFileInfo file(folder + "res/" + name); file.isFile())
            return file.filePath();
    return {};
}
