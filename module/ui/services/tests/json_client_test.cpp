#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/ui/services/json_client.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/database/test_database.h"
#include <QJsonObject>
#include <QTemporaryDir>

static THttpReply Answer(const THttpRequest& request)
{
    if (request.Url == "/refuse")
        return {422, {{"Content-Type", "application/json; charset=utf-8"}}, R"({"message":"düş"})"};
    if (request.Url == "/old")
        return {200, {{"Content-Type", "application/json; charset=windows-1254"}}, "\"\xFE\xDD\x80\""};
    return {200, {}, request.Body};
}

static void BodiesAndHeaders()
{
    const TLoopbackHttp own(Answer), other(Answer);
    const auto key = [](const TLoopbackHttp& server) { return server.Requests().back().Headers.Value("Key"); };
    VRestClient client;
    CHECK(client.POST2JSON(own.Url(), R"("ş")", "Key:1") == "ş" && key(own) == "1");
    CHECK(client.POST2JSON(own.Url("/old"), "") == "şİ€");
    CHECK(client.GET2JSON(own.Url(), QStringList(), "[1]")[0] == 1 && key(own) == "1");
    CHECK(own.Requests().back().Method == "GET");
    CHECK(client.DELETE2JSON(own.Url(), "", QStringList()).isUndefined() && key(own).isEmpty());
    client.PATCH2JSON(own.Url(), "", "Key: 2");
    CHECK(own.Requests().back().Headers.Value("Content-Length") == "0");
    client.GET2JSON(other.Url());
    CHECK(key(own) == "2" && key(other).isEmpty());

    TFormData form;
    form.AddFile("file", "a\"b.pdf", "PDF");
    client.POST2JSONFormData(own.Url(), form);
    CHECK(own.Requests().back().Body.contains(
        "filename=\"a%22b.pdf\"\r\nContent-Type: application/octet-stream\r\n\r\nPDF\r\n--"));

    QString message;
    try {
        client.GET2JSON(own.Url("/refuse"));
    } catch (const std::exception& error) {
        const QJsonObject detail = VRestClient::ExceptionDetail(error);
        CHECK(VRestClient::IsRestException(error, message) && detail["ResponseCode"] == 422
            && detail["ResponseData"]["message"] == "düş");
    }
    CHECK(message.contains("düş"));
}

int main()
{
    const db::TestDatabase database;
    const QTemporaryDir settings;
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    BodiesAndHeaders();
    CheckServiceFaults(Answer, [](const TLoopbackHttp& server, TServiceFault) {
        return VRestClient().POST2JSON(server.Url(), "[1]").isUndefined() ? "JSON değil" : "";
    });
    CHECK_RAISES(EKorvanWarning, BuildTrustedKey());
    SetTrustedKey();
    CHECK(QByteArray::fromBase64(BuildTrustedKey().toLatin1()).startsWith("KORVAN|"));
    return failures;
}
