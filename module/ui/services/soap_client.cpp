#include "module/ui/services/soap_client.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/services/service_call.h"
#include "platform/system/xml.h"

static void AppendSoapElement(QByteArray& xml, const TSoapElement& element, const QByteArray& attributes = {})
{
    xml += '<' + QByteArray(element.name) + attributes + '>';
    AppendXmlText(xml, element.text);
    for (const TSoapElement& child : element.children)
        AppendSoapElement(xml, child);
    xml += "</" + QByteArray(element.name) + '>';
}

static std::optional<XmlDocument> SoapEnvelopeOf(const THttpReply& reply)
{
    try {
        return XmlDocument(reply.Body);
    } catch (const EXmlError&) {
        return {};
    }
}

QHash<QString, QString> TSoapClient::Call(const TSoapElement& operation) const
{
    QByteArray xml = R"(<?xml version="1.0" encoding="utf-8"?>)"
                     R"(<soap:Envelope xmlns:soap="http://schemas.xmlsoap.org/soap/envelope/"><soap:Body>)";
    AppendSoapElement(xml, operation, " xmlns=\"" + XmlText(space) + '"');
    xml += "</soap:Body></soap:Envelope>";
    const THttpReply reply = CallService({.Method = "POST",
        .Url = url,
        .Headers = {{"Content-Type", "text/xml; charset=utf-8"},
            {"SOAPAction", '"' + space + '/' + operation.name + '"'}},
        .Body = xml,
        .Connection = &line});

    const std::optional<XmlDocument> envelope = SoapEnvelopeOf(reply);
    const XmlElement body = envelope ? envelope->root().find("Body") : XmlElement();
    if (const XmlElement fault = body.find("Fault"))
        RaiseWarning(Msg(29006, "The service answered with an error:") + ' ' + fault.find("faultstring").text());
    if (!reply.Ok())
        throw EServiceStatus(reply);
    const XmlElement response = body.find(std::string(operation.name) + "Response");
    if (!response)
        RaiseWarning(Msg(33409, "The answer of the service could not be read."));
    QHash<QString, QString> values;
    for (const XmlElement& child : response.children())
        values.insert(QString::fromUtf8(child.name()), child.text());
    return values;
}
