/*
 * Turns a page of HTML into a PDF file under a name that is still free: HtmlToPdf writes a file of
 * its own first, which is then moved to the wanted folder.
 */
#include "module/edoc/engine/showing/page_files.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/showing/attachments.h"
#include "module/edoc/engine/showing/rendering.h"
#include "module/edoc/rules/model/ubl_node.h"
#include "platform/base/errors.h"
#include "platform/system/paths.h"
#include <QDir>

QString MakePdfPath()
{
    const QString folder = GetTempFolder() + NewUuid();
    if (!QDir().mkpath(folder))
        RaiseWarning(folder + ' ' + Msg(-7271, "The PDF file could not be saved."));
    return folder;
}

// The caller cleans the name. With "a.pdf" and "a_1.pdf" there, the answer is "a_2.pdf".
QString FreeFileName(const QString& folder, const QString& name, const QString& extension)
{
    QString file = QDir(folder).filePath(name + extension);
    for (int n = 1; QFile::exists(file); n++)
        file = QDir(folder).filePath(name + '_' + QString::number(n) + extension);
    return file;
}

QString SaveEDocumentAsPdf(const QString& html, const QString& folder, const QString& name)
{
    const QString file = FreeFileName(folder, name.isEmpty() ? NewUuid() : HarmlessFileName(name), ".pdf");
    // QFile::rename does not overwrite: a file that took the name meanwhile stays, and the warning
    // follows.
    if (!QFile::rename(HtmlToPdf(html), file))
        RaiseWarning(file + ' ' + Msg(-7271, "The PDF file could not be saved."));
    return file;
}
