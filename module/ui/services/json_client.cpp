/*
 * Turns one call into one HTTP request and hands back the parsed reply. The public operations
 * differ in method, header handling and decoding, and meet in Send, which settles the headers,
 * goes through CallService and raises EServiceStatus for a refusal. The client keeps its origin
 * and header lines between calls, so the order of calls matters: lines given once also serve later
 * requests to that origin. TFormData builds the multipart bodies that POST2JSONFormData sends.
 */
#include "module/ui/services/json_client.h"
#include "platform/system/files.h"
#include "platform/system/registry.h"
#include <QIODevice>
#include <QJsonObject>
#include <QRegularExpression>
#include <QUrl>
#include <QUuid>
#include "platform/system/code_page.h"
#include <QStringDecoder>

// A random UUID, written as 32 hex digits, makes it practically impossible for a content to hold
// the boundary; nothing searches the parts for it.
TFormData::TFormData() : boundary(QUuid::createUuid().toByteArray(QUuid::Id128)) {}

static QString QuotedPartName(QString name)
{
    // A quote or line break would end the quoted name or the header line early: a"b is sent as
    // "a%22b".
    return '"' + name.replace('"', "%22").replace('\r', "%0D").replace('\n', "%0A") + '"';
}

void TFormData::AddPart(const QString& head, const QByteArray& content)
{
    // A blank line must part the headers from the content. With boundary B, field a and value x
    // this gives --B, the disposition with name="a", an empty line, then x. Bytes() adds the
    // closing --B--, so parts can still be added after it was called.
    parts += "--" + boundary + "\r\nContent-Disposition: form-data; name=" + head.toUtf8() + "\r\n\r\n" + content
        + "\r\n";
}

void TFormData::AddFormField(const QString& name, const QString& value)
{
    AddPart(QuotedPartName(name), value.toUtf8());
}

void TFormData::AddFile(const QString& name, const QString& fileName, const QByteArray& content, const QString& type)
{
    // simplified() also turns line breaks into spaces, which keeps the type on its one header
    // line.
    AddPart(QuotedPartName(name) + "; filename=" + QuotedPartName(fileName) + "\r\nContent-Type: " + type.simplified(),
        content);
}

// Init and Send both use this, so the origin remembered and the address called agree on
// "localhost" when none is named.
static QUrl WithHost(const QString& address)
{
    QUrl url(address);
    if (url.host().isEmpty())
        url.setHost("localhost");
    return url;
}

void VRestClient::Init(const QString& url)
{
    DebugFiddler = HasCommandLineSwitch("DEBUGFIDDLER");
    const QString now = WithHost(url).toString(QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
    if (std::exchange(origin, now) != now)
        customHeaders.clear();  // one host's token is not for another
}

// Nothing at all means "keep the lines in force". Both {} and {""} come to that, while {"", "A:
// b"} replaces them.
std::optional<QStringList> VRestClient::IfAny(const QStringList& lines)
{
    return lines.join(QString()).isEmpty() ? std::nullopt : std::optional(lines);
}

THttpReply VRestClient::Send(const char* method, const QString& url, const std::optional<QStringList>& lines,
    const QByteArray& body, const QString& type)
{
    // Must come before the new lines are stored, or a change of host would clear the very lines
    // given for this request.
    Init(url);
    if (lines)
        customHeaders = *lines;
    THttpRequest request{.Method = method,
        .Url = WithHost(url).toString(QUrl::FullyEncoded),
        .Body = body,
        .Proxy = DebugFiddler ? "127.0.0.1:8888" : "",
        .Connection = connection};
    // Splits at the first colon, so a value may hold more of them: "X-Time: 10:30" gives the name
    // X-Time and the value 10:30.
    for (const QString& line : customHeaders)
        if (!line.isEmpty())
            request.Headers.emplace_back(line.section(':', 0, 0).trimmed(), line.section(':', 1).trimmed());
    // Fills in what the lines left out or left empty. A Content-Type among them wins over the one
    // passed as type.
    for (const auto& usual :
        THttpHeaders{{"Content-Type", type}, {"Accept", "application/json, application/octet-stream"}})
        if (request.Headers.Value(usual.first).isEmpty())
            request.Headers.push_back(usual);
    THttpReply reply = CallService(request);
    if (!reply.Ok())
        throw EServiceStatus(std::move(reply));
    return reply;
}

// The answer to a POST or PUT may declare a single-byte character set; without one JSON is UTF-8.
static QJsonValue InDeclaredCharset(const THttpReply& reply)
{
    static const QRegularExpression declared(R"(charset="?([\w-]+))", QRegularExpression::CaseInsensitiveOption);
    // Content-Type: application/json; charset="ISO-8859-9" gives iso-8859-9 here, with the quotes
    // left out and in lower case for the comparison below.
    const QString charset = declared.match(reply.Headers.Value("Content-Type")).captured(1).toLower();
    if (charset == "windows-1254" || charset == "iso-8859-9")
        return ParseJson(FromAnsi(reply.Body));
    // A character set the decoder does not know leaves it invalid, and the raw bytes go to
    // ParseJson below.
    if (QStringDecoder decoder(qPrintable(charset)); decoder.isValid())
        return ParseJson(QString(decoder(reply.Body)));
    return ParseJson(reply.Body);
}

QJsonValue VRestClient::GET2JSON(const QString& url, const QString& header, const QString& body)
{
    return GET2JSON(url, QStringList(header), body);
}

QJsonValue VRestClient::GET2JSON(const QString& url, const QStringList& headers, const QString& body)
{
    return ParseJson(Send("GET", url, IfAny(headers), body.toUtf8()).Body);
}

void VRestClient::GET2PDFStream(const QString& url, const std::optional<QStringList>& headers, QIODevice& destination)
{
    // The whole reply is in memory before the first write, so a failed request leaves the
    // destination untouched. A short write counts as a failure too.
    const QByteArray bytes = Send("GET", url, headers, {}).Body;
    if (destination.write(bytes) != bytes.size())
        RaiseWarning(WhyNotWritten(destination.errorString()));
}

QString VRestClient::PerformGETMethod(const QString& url) { return QString::fromUtf8(Send("GET", url, {}, {}).Body); }

QJsonValue VRestClient::POST2JSON(const QString& url, const QString& body, const QString& header)
{
    return POST2JSON(url, QStringList(header), body);
}

QJsonValue VRestClient::POST2JSON(const QString& url, const QStringList& headers, const QString& body)
{
    return InDeclaredCharset(Send("POST", url, IfAny(headers), body.toUtf8()));
}

QJsonValue VRestClient::POST2JSONFormData(const QString& url, const TFormData& form)
{
    return InDeclaredCharset(Send("POST", url, {}, form.Bytes(), form.ContentType()));
}

QJsonValue VRestClient::PUT2JSON(const QString& url, const QString& body, const QString& header)
{
    return InDeclaredCharset(Send("PUT", url, IfAny({header}), body.toUtf8()));
}

QJsonValue VRestClient::PATCH2JSON(const QString& url, const QString& body, const QString& header)
{
    return ParseJson(Send("PATCH", url, IfAny({header}), body.toUtf8()).Body);
}

QJsonValue VRestClient::PATCH2JSON(const QString& url, const QString& body, const QStringList& headers)
{
    // The list is passed without IfAny, so even an empty one replaces the kept lines; the overload
    // with a single header keeps them when it is empty.
    return ParseJson(Send("PATCH", url, headers, body.toUtf8()).Body);
}

QJsonValue VRestClient::DELETE2JSON(const QString& url, const QString& body, const QString& header)
{
    return ParseJson(Send("DELETE", url, IfAny({header}), body.toUtf8()).Body);
}

QJsonValue VRestClient::DELETE2JSON(const QString& url, const QString& body, const QStringList& headers)
{
    return ParseJson(Send("DELETE", url, headers, body.toUtf8()).Body);
}

bool VRestClient::IsRestException(const std::exception& error, QString& message)
{
    const auto* refusal = dynamic_cast<const EServiceStatus*>(&error);
    // Compares the bare media type, so "application/json; charset=utf-8" passes and
    // "application/problem+json" does not. On false, message is left as it was.
    if (!refusal
        || refusal->Reply.Headers.Value("Content-Type").section(';', 0, 0).trimmed().toLower() != "application/json")
        return false;
    message = QString::fromUtf8(refusal->Reply.Body);
    return true;
}

QJsonObject VRestClient::ExceptionDetail(const std::exception& error)
{
    const auto* refusal = dynamic_cast<const EServiceStatus*>(&error);
    // Any exception other than EServiceStatus gets -1, because it carries no reply to take a
    // status from.
    QJsonObject detail{{"ResponseCode", refusal ? refusal->Reply.Status : -1}, {"ResponseMessage", error.what()}};
    if (QString body; IsRestException(error, body))
        detail["ResponseData"] = ParseJson(body);
    return detail;
}
