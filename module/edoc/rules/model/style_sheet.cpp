#include "module/edoc/rules/model/style_sheet.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include <QFileInfo>
#include <QXmlStreamReader>
#include <mutex>

namespace {
constexpr UblPath SheetContent = "Attachment/EmbeddedDocumentBinaryObject";

// A design or a row of another program names the file, and strangers get it: its writer could have any file of this
// machine sent to him. Companies' own sheets may begin with a DTD, for the names of letters.
QByteArray ReadStyleSheet(const QString& file)
{
    const QByteArray content = QFileInfo::exists(file) && !QFileInfo(file).isFile() ? "" : ReadWholeFile(file);
    QXmlStreamReader reader(content);
    if (!reader.readNextStartElement() || reader.namespaceUri() != u"http://www.w3.org/1999/XSL/Transform"
        || (reader.name() != u"stylesheet" && reader.name() != u"transform"))
        RaiseWarning(Msg(31601, "%1 is no style sheet.").arg(file));
    return content;
}

QString EncodedSheet(const QString& file)
{
    struct Encoded {
        QDateTime changed;
        qint64 size = -1;
        QString text;
    };
    static std::mutex mutex;
    static QHash<QString, Encoded> sheets;

    const QFileInfo now(file);
    const std::lock_guard lock(mutex);
    Encoded& sheet = sheets[file];
    if (sheet.size != now.size() || sheet.changed != now.lastModified())
        sheet = {now.lastModified(), now.size(), QString::fromLatin1(ReadStyleSheet(file).toBase64())};
    return sheet.text;
}
}

void EmbedStyleSheet(UblNode document, const QString& file)
{
    const QString encoded = EncodedSheet(file);
    for (const UblNode& reference : document.all("AdditionalDocumentReference"))
        if (IsStyleSheetReference(reference))
            document.remove(reference);

    UblNode reference = document.add("AdditionalDocumentReference");
    reference.set("ID", document.text("UUID")).set("IssueDate", document.text("IssueDate")).set("DocumentType", "XSLT");
    reference.setBinary(SheetContent, {}, "application/xml", document.text("ID") + ".xslt");
    reference.set(SheetContent, encoded).setAttribute(SheetContent, "characterSetCode", "UTF-8");
}

// Senders mark it by the type or only by the file's name.
bool IsStyleSheetReference(const UblNode& reference)
{
    const QString name = reference.attribute(SheetContent, "filename").toLower();
    const bool marked = reference.text("DocumentType").toUpper() == "XSLT" || name.endsWith(".xslt")
        || name.endsWith(".xsl");
    return marked && reference.find(SheetContent);
}

QByteArray EmbeddedStyleSheet(const UblNode& document)
{
    if (!document || document.kind() == UblKind::ApplicationResponse)
        return {};
    for (const UblNode& reference : document.all("AdditionalDocumentReference"))
        if (IsStyleSheetReference(reference))
            return reference.binary(SheetContent);
    return {};
}
