#include "module/edoc/engine/records/waybills_in_notes.h"
#include "module/core/text/text.h"
#include <QRegularExpression>

std::vector<TNamedWaybill> WaybillsInNotes(const UblNode& invoice)
{
    if (invoice.find("DespatchDocumentReference")
        || !invoice.all("InvoiceLine/DespatchLineReference/DocumentReference").empty())
        return {};
    QStringList texts;
    for (const UblNode& note : invoice.all("Note"))
        texts += note.text();
    for (const UblNode& reference : invoice.all("AdditionalDocumentReference"))
        if (const QString kind = reference.text("DocumentTypeCode") + ' ' + reference.text("DocumentType");
            TurkishToAscii(kind).contains("IRSALIYE", Qt::CaseInsensitive))
            texts += reference.text("ID");
    static const QRegularExpression official("\\b[A-Z0-9]{3}20\\d{11}\\b");
    QStringList numbers;
    for (const QRegularExpressionMatch& match : official.globalMatch(texts.join('\n')))
        numbers += match.captured();
    numbers.removeAll(invoice.text("ID"));
    numbers.removeDuplicates();
    std::vector<TNamedWaybill> named;
    for (const QString& number : numbers)
        named.push_back({number, {}});
    return named;
}
