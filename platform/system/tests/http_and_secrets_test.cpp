#include "platform/base/check.h"
#include "platform/system/loopback_server.h"
#include "platform/system/registry.h"
#include "platform/system/secrets.h"
#include <QTemporaryDir>
#include "platform/system/json.h"

static std::optional<EHttpError::TKind> FailureOf(const THttpRequest& request)
{
    try {
        SendHttp(request);
        return {};
    } catch (const EHttpError& error) {
        return error.Kind;
    }
}

static void Http()
{
    const TLoopbackHttp other([](const THttpRequest&) { return THttpReply{200, {}, "elsewhere"}; });
    const TLoopbackHttp own([&](const THttpRequest& request) -> THttpReply {
        if (request.Url == "/near" || request.Url == "/far")
            return {307, {{"Location", request.Url == "/far" ? other.Url() : "/"}}};
        if (request.Url == "/silent")
            return {};
        return {
            422, {{"X-Seen", request.Headers.Value("x-key") + request.Headers.Value("Authorization")}}, request.Body};
    });
    THttpRequest request{
        .Url = own.Url("/near"), .Headers = {{"X-Key", "k"}}, .Body = "ş", .User = "a", .Password = "b"};
    const THttpReply reply = SendHttp(request);
    CHECK(reply.Status == 422 && reply.Body == "ş" && reply.Headers.Value("x-seen") == "kBasic YTpi");

    request.Url = own.Url("/far");
    CHECK(SendHttp(request).Status == 307 && other.Requests().empty());  // the body stays here
    request.Body.clear();
    CHECK(SendHttp(request).Body == "elsewhere");
    const THttpHeaders seen = other.Requests().at(0).Headers;
    CHECK(seen.Value("X-Key").isEmpty() && seen.Value("Authorization").isEmpty());

    CHECK(FailureOf({.Url = own.Url("/silent"), .Limit = std::chrono::milliseconds(50)}) == EHttpError::TimedOut);
    CHECK(FailureOf({.Url = own.Url("/silent"), .Cancelled = [] { return true; }}) == EHttpError::Cancelled);
    CHECK(FailureOf({.Url = own.Url(), .Body = QByteArray(2000, 'x'), .MaxReplySize = 1000}) == EHttpError::TooLarge);
    CHECK(FailureOf({.Url = own.Url(), .Headers = {{"A", "b\r\nC: d"}}}) == EHttpError::BadRequest);
    CHECK(FailureOf({.Url = "file:///etc/hostname"}) == EHttpError::BadRequest);
    CHECK(FailureOf({.Url = "http://127.0.0.1:1/"}) == EHttpError::Unreachable);
}

static void KeptConnection()
{
    const TLoopbackHttp server([](const THttpRequest& request) -> THttpReply {
        return {request.Body == "last" ? TLoopbackHttp::kHangUp : 200, {}, request.Body};
    });
    const THttpConnection line;
    for (const QByteArray& body : {QByteArray("one"), QByteArray(200'000, 'x')})
        CHECK(SendHttp({.Method = "POST", .Url = server.Url(), .Body = body, .Connection = &line}).Body == body);
    CHECK(server.Connections() == 1);
    CHECK(
        FailureOf({.Method = "POST", .Url = server.Url(), .Body = "last", .Connection = &line}) == EHttpError::Broken);
    CHECK(server.Requests().size() == 3);  // not sent a second time

    const TLoopbackHttp impostor({}, TServiceFault::WrongCertificate);
    CHECK(FailureOf({.Url = impostor.Url()}) == EHttpError::Untrusted);
}

static void Json()
{
    const TJsonObject object{{"z", "ş/\"\n"}, {"a", TJsonArray::Of(QList{1, 2})}, {"m", TJsonObject{}}, {"n", {}}};
    CHECK(object.Text() == R"({"z":"\u015f\/\"\n","a":[1,2],"m":{},"n":null})");
    const std::pair<QString, QString> cases[] = {{R"( {"a":"}\""} rest)", R"({"a":"}\""})"}, {"true\n", "true"},
        {R"("x y",1)", "x y"}, {"\uFEFF[1]", "[1]"}, {"12.5", "12.5"}};
    for (const auto& [text, value] : cases)
        CHECK(JsonAsText(ParseJson(text)) == value);
    for (const char* none : {"", "<html>", R"({"a":[1)"})
        CHECK(ParseJson(QString(none)).isUndefined());
    CHECK(IsoDateText(DateOfIsoText("2025-03-01T12:30:00+03:00")) == "2025-03-01T09:30:00.000Z");
}

static void Secrets()
{
    const QString stored = EncipherSecret("şifre");
    CHECK(DecipherSecret(stored) == "şifre" && stored != EncipherSecret("şifre") && EncipherSecret("").isEmpty());
    CHECK_RAISES(EKorvanWarning, DecipherSecret(stored.chopped(4)));
    CHECK_RAISES(EKorvanWarning, DecipherSecret("şifre"));
    SetMachineSetting("secrets/key", QString(64, 'a'));
    CHECK_RAISES(EKorvanWarning, DecipherSecret(stored));

    // the first example of NIST SP 800-38A, F.2.1
    const auto bytes = [](const char* hex) { return QByteArray::fromHex(hex); };
    const QString code = EncipherText(bytes("6bc1bee22e409f96e93d7e117393172a"),
        bytes("2b7e151628aed2a6abf7158809cf4f3c"), bytes("000102030405060708090a0b0c0d0e0f"));
    CHECK(QByteArray::fromBase64(code.toLatin1()).left(16) == bytes("7649abac8119b246cee98e9b12e9197d"));
    CHECK_RAISES(EKorvanWarning, EncipherText("x", "short", "short"));
}

int main()
{
    const QTemporaryDir folder;
    qputenv("KORVAN_DATA", folder.path().toUtf8());
    Http();
    KeptConnection();
    Json();
    Secrets();
    return failures;
}
