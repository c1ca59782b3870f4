#include "module/edoc/rules/model/style_sheet.h"
#include "platform/system/files.h"
#include <QFileInfo>
#include <mutex>

namespace {
constexpr UblPath SheetContent = "Attachment/EmbeddedDocumentBinaryObject";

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
        sheet = {now.lastModified(), now.size(), QString::fromLatin1(ReadWholeFile(file).toBase64())};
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
