/*
 * Writes the stored XML of each document to a folder and gathers a message for each one that
 * fails. Every document has its own try, so a failure costs only that one file, while a lost
 * connection ends the whole run.
 */
#include "module/edoc/engine/printing/xml_files.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/showing/page_files.h"
#include "module/edoc/engine/showing/attachments.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/system/files.h"
#include <QDir>
#include <QSet>

QStringList SaveXmlFiles(
    const std::vector<TXmlToSave>& documents, const QString& folder, const std::function<bool(int count)>& saved)
{
    QStringList failures;
    QSet<QString> names;  // two senders may have used one UUID
    int count = 0;
    for (const TXmlToSave& document : documents)
        try {
            const QByteArray stored = StoredXml(ebEFatura, document.Key);
            const QByteArray xml = GetDocumentContent(QString::fromUtf8(stored), document.EnvelopeId, document.UUID);
            // Blank content counts as a failure: the warning is caught below and joins the list.
            if (xml.trimmed().isEmpty())
                RaiseWarning(Msg(3772, "is not there any more."));
            const QString name = HarmlessFileName(document.UUID);  // a stranger has chosen it
            // Names are compared in upper case, because a file system may take ab-1 and AB-1 for
            // the same file. The first writes over an old file, the second gets a free name.
            const QString file = names.contains(name.toUpper())
                ? FreeFileName(folder, name, ".xml")
                : QDir(folder).filePath(name + ".xml");
            names << name.toUpper();
            // The three bytes in front are the UTF-8 byte order mark.
            WriteWholeFile(file, "\xEF\xBB\xBF" + xml + "\r\n");
            // The count rises only after a file is written, so failures are not in it.
            if (!saved(++count))
                break;
        } catch (const EConnectionError&) {
            throw;
        } catch (const std::runtime_error& error) {
            failures << document.Number + ": " + QString::fromUtf8(error.what());
        }
    return failures;
}
