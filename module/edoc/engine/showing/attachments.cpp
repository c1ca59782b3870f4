/*
 * Pulls the enclosed files out of an e-document's XML and names each through HarmlessFileName.
 */
#include "module/edoc/engine/showing/attachments.h"
#include "module/edoc/rules/model/style_sheet.h"
#include <QRegularExpression>

QString HarmlessFileName(const QString& name)
{
    static const QRegularExpression folders(R"(^.*[/\\])", QRegularExpression::DotMatchesEverythingOption),
        odd(R"([\p{C}:*?"<>|;]|^[.\s-]+)");
    // The last 100 characters are kept, so the extension survives the cut. ":.x" loses only its
    // colon, since ^ matches nowhere but at the start of the text before the removal, and the
    // remaining ".x" becomes "ek.x".
    const QString harmless = QString(name).remove(folders).right(100).remove(odd).trimmed();
    return harmless.isEmpty() || harmless.startsWith('.') ? "ek" + harmless : harmless;
}

std::vector<TEDocAttachment> AttachmentsOf(const QByteArray& xml)
{
    std::vector<TEDocAttachment> attachments;
    for (const UblNode& reference : UblNode::FromXml(xml).all("AdditionalDocumentReference"))
        if (const UblNode file = reference.find("Attachment/EmbeddedDocumentBinaryObject");
            file && !IsStyleSheetReference(reference))
            attachments.push_back({HarmlessFileName(file.attribute({}, "filename")), file.binary()});
    return attachments;
}
