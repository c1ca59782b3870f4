#include "module/invoice/engine/details/tracking_file.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"
#include "platform/system/xml.h"
#include <QIODevice>
#include <QXmlStreamReader>

QStringList TProduct::Values() const
{
    return {GTIN, LotNumber, DateText(ProductionDate), DateText(ExpirationDate), SerialNumber};
}

namespace {
class TTrackingReader {
public:
    explicit TTrackingReader(const QByteArray& text) : xml(text) {}
    std::vector<QStringList> Read();
private:
    static constexpr int Deepest = 64;
    void ReadCarrier(int depth);
    void ReadProductList();
    QString Text(const QString& value);
    QDateTime Date(const char* attribute);
    QXmlStreamReader xml;
    std::vector<QStringList> products;
};

std::vector<QStringList> TTrackingReader::Read()
{
    if (!xml.readNextStartElement())
        RaiseWarning("Geçersiz XML: Root element not found.");
    while (xml.readNextStartElement())
        xml.name() == u"carrier" ? ReadCarrier(1) : xml.skipCurrentElement();
    while (!xml.atEnd())
        xml.readNext();
    if (xml.hasError())
        RaiseWarning(Msg(23603, "Invalid XML, line %1: %2").arg(xml.lineNumber()).arg(xml.errorString()));
    return std::move(products);
}

void TTrackingReader::ReadCarrier(int depth)
{
    if (depth > Deepest)
        return xml.raiseError(Msg(23604, "the carriers are nested too deeply."));
    while (xml.readNextStartElement())
        if (xml.name() == u"carrier")
            ReadCarrier(depth + 1);
        else if (xml.name() == u"productList")
            ReadProductList();
        else
            xml.skipCurrentElement();
}

void TTrackingReader::ReadProductList()
{
    const QXmlStreamAttributes attributes = xml.attributes();
    QStringList product = TProduct{Text(attributes.value("GTIN").toString()),
        Text(attributes.value("lotNumber").toString()), Date("productionDate"), Date("expirationDate"),
        {}}.Values();
    while (xml.readNextStartElement()) {
        if (xml.name() != u"serialNumber") {
            xml.skipCurrentElement();
            continue;
        }
        product.last() = Text(xml.readElementText());
        products.push_back(product);
    }
}

QString TTrackingReader::Text(const QString& value)
{
    const QString text = value.trimmed();
    if (text.size() > LongestTrackingText)
        xml.raiseError(Msg(23605, "a value is longer than %1 characters.").arg(LongestTrackingText));
    return text;
}

// YYYY-MM-DD; a time or a zone may follow.
QDateTime TTrackingReader::Date(const char* attribute)
{
    const QString text = xml.attributes().value(attribute).toString();
    if (text.isEmpty())
        return {};
    const QDate day = QDate::fromString(text.left(10), Qt::ISODate);
    if (!day.isValid())
        xml.raiseError(Msg(23606, "%1 is no date.").arg(text.left(LongestTrackingText)));
    return DateOf(day.year(), day.month(), day.day());
}
}

std::vector<QStringList> ReadTrackingFile(QIODevice& file)
{
    constexpr int mostMegabytes = 32;  // some 600,000 serial numbers
    if (file.size() > qint64(mostMegabytes) << 20)
        RaiseWarning(Msg(23607, "The file is larger than %1 MB.").arg(mostMegabytes));
    try {
        return TTrackingReader(PlainXml(file.readAll())).Read();
    } catch (const EXmlError& error) {
        RaiseWarning(Msg(23603, "Invalid XML, line %1: %2").arg(1).arg(error.what()));
    }
}
