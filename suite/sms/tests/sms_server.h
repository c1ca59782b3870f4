// The SMS service for tests. It refuses numbers that end in 9, answers nothing readable to those in 8, and hangs up on
// those in 7.
#pragma once
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "platform/system/loopback_server.h"
#include "platform/system/secrets.h"
#include "platform/system/xml.h"

// Plays the SMS service on a loopback server, so that tests can run the whole way of a message.
// SmsServiceAnswer keeps no state: it checks the envelope, then chooses the result by the name of
// the call and the last digit of the number. UseSmsService needs a running server, as it stores
// that server's address along with the account. SmsCalls afterwards reads from the recorded
// requests which calls were made, in their order.
inline THttpReply SmsServiceAnswer(const THttpRequest& request)
{
    const XmlDocument xml(request.Body);
    const XmlElement call = xml.root().find("Body").children().at(0);
    const QString name = QString::fromUtf8(call.name()), number = call.find("GSMNumber").text();
    // Login comes before there is a session; the other calls must carry the S1 that each answer
    // hands out.
    if (call.namespaceUri() != "urn:postbox" || request.Headers.Value("SOAPAction") != "\"urn:postbox/" + name + '"'
        || (name != "Login" && call.find("sessionID").text() != "S1"))
        return {400};
    QString result = "true";
    if (name == "Login" && call.find("login/passWord").text() != "gizli<ş>")
        result = "false";
    if (name == "getSMSCredit")
        result = "250";
    // Mixes the forms a report can take: a queue number as number and as text, a status without a
    // date, and an entry without a queue number.
    if (name == "getSMSResult")
        result = R"([{"queueId":1001,"status":1,"deliveryDate":"2026-03-01 10:30:00"},{"queueId":"1002","status":-10},)"
                 R"({"queueId":1003,"status":2},{"status":-1}])";
    // The queue number is 1 and the last three digits: 5000000002 gets 1002, which getSMSResult
    // reports as -10.
    if (name == "sendSMS")
        result = number.endsWith('9') ? R"({"error":300,"message":"Kara liste"})"
            : number.endsWith('8')    ? ""
                                      : R"({"error":"","queueId":1)" + number.right(3) + R"(,"messageCount":1})";
    if (number.endsWith('7'))
        return {TLoopbackHttp::kHangUp};
    return {200, {},
        QString(
            "<s:Envelope xmlns:s='http://schemas.xmlsoap.org/soap/envelope/'><s:Body><%1Response xmlns='urn:postbox'>"
            "<%1Result>%2</%1Result><sessionID>S1</sessionID></%1Response></s:Body></s:Envelope>")
            .arg(name, result)
            .toUtf8()};
}

inline void UseSmsService(const TLoopbackHttp& server, const QString& password = "gizli<ş>")  // and switches SMS on
{
    // Clears the parameters of program 0 first, so the plain inserts below meet no existing key
    // even when a test calls this twice.
    Database().run("update tblparam set smsacik='E'; delete from tblprgprm where prgid=0");
    Database().run("insert into tblprgprm (prgid, sube_kodu, anahtar, deger) values (0, 0, 'SMSUSERNAME', 'demo'),"
                   " (0, 0, 'DEFAULTORIGINATOR', 'DEMO AS'), (0, 0, 'PASSWORD', $1)",
        {EncipherSecret(password).toStdString()});
    WriteSetting("SMS", "NAMESPACE", "urn:postbox");
    WriteSetting("SMS", "ENDPOINT", server.Url("/earchive/PostboxService.asmx"));
}

inline QString SmsCalls(const TLoopbackHttp& server)  // "Login sendSMS Logout"
{
    QStringList names;
    for (const THttpRequest& request : server.Requests())
        names += request.Headers.Value("SOAPAction").section('/', -1).chopped(1);
    return names.join(' ');
}
