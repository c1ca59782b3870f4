// The two carriers as tests play them. They check what they are sent as strictly as the real ones.
#pragma once
#include "module/core/settings/special_params.h"
#include "platform/system/loopback_server.h"
#include "platform/system/xml.h"

// YurticiAnswer demands this namespace on the operation and declares it on its reply. Its host is
// the one UseCarriers writes as YURTICI_DOMAIN, so change the two together.
inline const QString kYurticiSpace = "http://yurtici.example/ShippingOrderDispatcherServices";
// Serves twice in UpsAnswer: as the namespace of the reply, and as the start of the expected
// SOAPAction, which is this text, a slash and the operation's name, all in quotes.
inline const QString kUpsSpace = "http://127.0.0.1/wsCreateShipment";

// Points both carriers at one server, so CarrierAnswer has to tell them apart by the path. Call it
// before the code under test reads these settings.
inline void UseCarriers(const TLoopbackHttp& server)
{
    WriteSetting("KARGO", "YURTICI_URL", server.Url());
    WriteSetting("KARGO", "YURTICI_DOMAIN", "yurtici.example");
    WriteSetting("KARGO", "UPS_URL", server.Url(""));
}

// The body goes in as it is, unescaped, so it must already be well-formed XML.
inline THttpReply SoapReply(const QByteArray& body, int status = 200)
{
    return {status, {{"Content-Type", "text/xml"}},
        R"(<S:Envelope xmlns:S="http://schemas.xmlsoap.org/soap/envelope/"><S:Body>)" + body
            + "</S:Body></S:Envelope>"};
}

// A fault travels with HTTP status 500, as SOAP 1.1 asks. The reason is not escaped and must hold
// no markup.
inline THttpReply SoapRefusal(const QByteArray& reason)
{
    return SoapReply(
        "<S:Fault><faultcode>S:Server</faultcode><faultstring>" + reason + "</faultstring></S:Fault>", 500);
}

// "name=value" of every element that holds a text, in order.
inline QStringList FilledElements(const XmlElement& element)
{
    // Depth first, a parent before its children. Blank texts are dropped, but a kept text is not
    // trimmed: siblings b, c and d holding 1, a space and 2 give "b=1", "d=2".
    QStringList all;
    if (const QString text = element.text(); !text.trimmed().isEmpty())
        all += QString::fromUtf8(element.name()) + '=' + text;
    for (const XmlElement& child : element.children())
        all += FilledElements(child);
    return all;
}

struct TCarrierCall {  // one request, taken apart
    explicit TCarrierCall(const THttpRequest& request)
        : document(request.Body), login(request.Headers.Value("Authorization"))
    {
        // The operation is the first element inside Body, so a request without one cannot be taken
        // apart.
        operation = document.root().find("Body").children().at(0);
    }
    XmlDocument document;
    XmlElement operation;
    QString login;
    // The path starts below the operation, as in "ShippingOrderVO/cargoKey".
    QString Text(const char* path) const { return operation.find(path).text(); }
};

// Create and cancel bear a prefix, a query none.
inline THttpReply YurticiAnswer(const THttpRequest& request)
{
    const TCarrierCall call(request);
    const QByteArray name(call.operation.name().data());
    const bool asks = name == "queryShipment";
    // SOAPAction must be present as an empty quoted string. The raw body is searched because the
    // prefix has to be seen as written. A query must pass its namespace on to wsUserName; in the
    // prefixed operations wsUserName must have none.
    const bool asShould = request.Url.endsWith("/KOPSWebServices/ShippingOrderDispatcherServices")
        && request.Headers.Value("SOAPAction") == "\"\"" && request.Headers.Value("Content-Type").contains("utf-8")
        && call.operation.namespaceUri() == kYurticiSpace.toStdString()
        && request.Body.contains((asks ? "<" : "<ship:") + name)
        && call.operation.find("wsUserName").namespaceUri().empty() == !asks
        && !request.Body.contains("ShippingOrderVOList");
    if (!asShould)
        return SoapRefusal("bozuk istek");
    // The login is checked twice, in the Authorization header and in wsPassword, and either one
    // wrong is refused.
    if (call.login != "Basic " + QByteArray("ws:gizli").toBase64() || call.Text("wsPassword") != "gizli")
        return SoapRefusal("Kullanici hatali: " + call.Text("wsPassword").toUtf8());

    const bool creates = name == "createShipment";
    // A new order carries its key one level down, the other operations directly in cargoKeys. The
    // reply repeats it as both cargoKey and invoiceKey.
    const QByteArray key = call.Text(creates ? "ShippingOrderVO/cargoKey" : "cargoKeys").toUtf8();
    const QByteArray detail = creates ? "shippingOrderDetailVO" : "shippingCancelDetailVO";
    return SoapReply("<ns1:" + name + "Response xmlns:ns1=\"" + kYurticiSpace.toUtf8()
        + "\"><ShippingOrderResultVO><outFlag>0</outFlag><count>1</count><jobId>77</jobId><" + detail + "><cargoKey>"
        + key + "</cargoKey><invoiceKey>" + key + "</invoiceKey></" + detail + "></ShippingOrderResultVO></ns1:" + name
        + "Response>");
}

inline THttpReply UpsAnswer(const THttpRequest& request)
{
    const TCarrierCall call(request);
    const QByteArray name(call.operation.name().data());
    // Wraps the fields in two elements named after the operation: Login_Type1 is answered by
    // Login_Type1Response around Login_Type1Result.
    const auto result = [&](const QByteArray& fields) {
        return SoapReply('<' + name + "Response xmlns=\"" + kUpsSpace.toUtf8() + "\"><" + name + "Result>" + fields
            + "</" + name + "Result></" + name + "Response>");
    };
    if (request.Url != "/wsCreateShipment/wsCreateShipment.asmx"
        || request.Headers.Value("SOAPAction") != '"' + kUpsSpace + '/' + name + '"')
        return SoapRefusal("bozuk istek");
    // A refused login still comes with status 200, so the caller has to read ErrorCode. The
    // session number is sent with a blank on either side.
    if (name == "Login_Type1")
        return call.Text("Password") == "gizli"
            ? result("<SessionID> S1 </SessionID><ErrorCode>0</ErrorCode>")
            : result("<ErrorCode>5</ErrorCode><ErrorDefinition>Kullanici hatali</ErrorDefinition>");
    const QByteArray dot =
        "<string>iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5E"
        "rkJggg==</string>";
    // Any operation but the login gets this answer, with the same label image twice.
    return result("<ShipmentNo>1Z9</ShipmentNo><LinkForLabelPrinting>https://ups.example/1</LinkForLabelPrinting>"
                  "<BarkodArrayPng>"
        + dot + dot + "</BarkodArrayPng><ErrorCode>0</ErrorCode>");
}

// Paths that fit neither test go to YurticiAnswer, which refuses an address it does not know.
inline THttpReply CarrierAnswer(const THttpRequest& request)
{
    return request.Url.contains("UPS") || request.Url.contains("wsCreate")
        ? UpsAnswer(request)
        : YurticiAnswer(request);
}
