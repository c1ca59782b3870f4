#include "module/ui/services/soap_client.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/services/service_call.h"

static void AppendSoapElement(QByteArray& xml, const TSoapElement& element)
{
    xml += '<' + QByteArray(element.name) + '>';
    AppendXmlText(xml, element.text);
    for (const TSoapElement& child : element.children)
        AppendSoapElement(xml, child);
    xml += "</" + QByteArray(element.name) + '>';
}

QByteArray TSoapClient::Envelope(const TSoapElement& operation) const
{
    const QByteArray prefix = manner.Prefix, colon = prefix.isEmpty() ? "" : ":";
    const QByteArray name = prefix + colon + operation.name;
    QByteArray xml = R"(<?xml version="1.0" encoding="utf-8"?>)"
                     R"(<soap:Envelope xmlns:soap="http://schemas.xmlsoap.org/soap/envelope/"><soap:Body>)";
    xml += '<' + name + " xmlns" + colon + prefix + "=\"" + XmlText(space) + "\">";
    AppendXmlText(xml, operation.text);
    for (const TSoapElement& argument : operation.children)
        AppendSoapElement(xml, argument);
    return xml + "</" + name + "></soap:Body></soap:Envelope>";
}

static std::optional<XmlDocument> SoapEnvelopeOf(const THttpReply& reply)
{
    try {
        return XmlDocument(reply.Body);
    } catch (const EXmlError&) {
        return {};
    }
}

ESoapFault::ESoapFault(const XmlDocument& envelope, const XmlElement& fault)
    : EKorvanWarning(
        (Msg(29006, "The service answered with an error:") + ' ' + fault.find("faultstring").text()).toStdString()),
      Envelope(envelope), Detail(fault.find("detail"))
{}

TSoapAnswer TSoapClient::Ask(const TSoapElement& operation) const
{
    const QByteArray xml = Envelope(operation);
    const QString action = manner.NamesAction ? space + '/' + operation.name : QString();
    const THttpReply reply = CallService({.Method = "POST",
        .Url = url,
        .Headers = {{"Content-Type", "text/xml; charset=utf-8"}, {"SOAPAction", '"' + action + '"'}},
        .Body = xml,
        .User = manner.User,
        .Password = manner.Password,
        .Connection = &line});

    const std::optional<XmlDocument> envelope = SoapEnvelopeOf(reply);
    const XmlElement body = envelope ? envelope->root().find("Body") : XmlElement();
    if (const XmlElement fault = body.find("Fault"))
        throw ESoapFault(*envelope, fault);
    if (!reply.Ok())
        throw EServiceStatus(reply);
    const XmlElement response = body.find(std::string(operation.name) + "Response");
    if (!response)
        throw EUnreadableReply();
    return {xml, *envelope, response};
}

QHash<QString, QString> TSoapClient::Call(const TSoapElement& operation) const
{
    const TSoapAnswer answer = Ask(operation);
    QHash<QString, QString> values;
    for (const XmlElement& child : answer.Response.children())
        values.insert(QString::fromUtf8(child.name()), child.text());
    return values;
}
