// One request a call: JSON text in, a parsed value out. Undefined: the reply was empty or no JSON. A status outside 200
// to 299 raises EServiceStatus, anything else that goes wrong EHttpError.
#pragma once
#include "module/ui/services/service_call.h"
#include "platform/system/json.h"
class QIODevice;

class TFormData {  // the body of a "multipart/form-data" request
public:
    TFormData();
    void AddFormField(const QString& name, const QString& value);
    void AddFile(const QString& name, const QString& fileName, const QByteArray& content,
        const QString& type = "application/octet-stream");
    QString ContentType() const { return "multipart/form-data; boundary=" + QString::fromLatin1(boundary); }
    QByteArray Bytes() const { return parts + "--" + boundary + "--\r\n"; }
private:
    void AddPart(const QString& head, const QByteArray& content);
    QByteArray boundary, parts;
};

// Header lines are "Name: value". They stay for the next requests to the same host until others are given; an empty
// line or list gives none, except that an empty list clears them for PATCH, DELETE and GET2PDFStream.
class VRestClient {
public:
    VRestClient() = default;
    // All its requests go over this line, which outlives it. A request whose line breaks is not sent again.
    explicit VRestClient(const THttpConnection& kept) : connection(&kept) {}
    QJsonValue GET2JSON(const QString& url, const QString& header = {}, const QString& body = {});
    QJsonValue GET2JSON(const QString& url, const QStringList& headers, const QString& body = {});
    QJsonValue GET2JSONStrHeader(const QString& url, const QStringList& headers) { return GET2JSON(url, headers); }
    void GET2PDFStream(const QString& url, const std::optional<QStringList>& headers, QIODevice& destination);
    QString PerformGETMethod(const QString& url);  // the reply as text
    QJsonValue POST2JSON(const QString& url, const QString& body, const QString& header = {});
    QJsonValue POST2JSON(const QString& url, const QStringList& headers, const QString& body);
    QJsonValue POST2JSONStrHeader(const QString& url, const QString& body, const QStringList& headers)
    {
        return POST2JSON(url, headers, body);
    }
    QJsonValue POST2JSONFormData(const QString& url, const TFormData& form);
    QJsonValue PUT2JSON(const QString& url, const QString& body, const QString& header = {});
    QJsonValue PATCH2JSON(const QString& url, const QString& body, const QString& header = {});
    QJsonValue PATCH2JSON(const QString& url, const QString& body, const QStringList& headers);
    QJsonValue DELETE2JSON(const QString& url, const QString& body = {}, const QString& header = {});
    QJsonValue DELETE2JSON(const QString& url, const QString& body, const QStringList& headers);

    // True, with the body as the message, when the service refused in JSON.
    static bool IsRestException(const std::exception& error, QString& message);
    // "ResponseCode" (-1: no reply), "ResponseMessage" and, of a refusal in JSON, "ResponseData".
    static QJsonObject ExceptionDetail(const std::exception& error);

    void Init(const QString& url);  // every operation begins with it
    bool DebugFiddler = false;      // the switch of that name: requests go through the proxy at 127.0.0.1:8888
private:
    static std::optional<QStringList> IfAny(const QStringList& lines);
    THttpReply Send(const char* method, const QString& url, const std::optional<QStringList>& lines,
        const QByteArray& body, const QString& type = "application/json; charset=utf-8");
    const THttpConnection* connection = nullptr;
    QString origin;
    QStringList customHeaders;
};
