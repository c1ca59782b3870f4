/*
 * Tests the payment prediction and the service settings form on a test database, with a local HTTP
 * server in place of the service. A prepared answer in main catches each question's text and keeps
 * it in one variable, from which the prediction checks take their result. The prediction part runs
 * first, because it sets the trusted key that the settings part expects to find unchanged.
 */
#include "module/core/session/login.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/programs.h"
#include "module/ui/services/service_call.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/database/test_database.h"
#include "platform/system/json.h"
#include "platform/ui/controls/web_view.h"
#include "platform/ui/screen.h"
#include <QTemporaryDir>

static QString told;

// Decodes what it was sent: the input follows the first = of the address, as Base64 within
// percent-encoding. A + or = left in it shows that the encoding was left out, and gives 400. The
// refusal carries a result of 1, which proves that a result without success is ignored.
static THttpReply PredictionService(const THttpRequest& request)
{
    if (request.Url == "/api/AI/HealthCheck")
        return {200, {}, "true"};
    const QByteArray sent = request.Url.section('=', 1).toLatin1();
    const QJsonValue input = ParseJson(QByteArray::fromBase64(QByteArray::fromPercentEncoding(sent)));
    const QJsonValue asker = ParseJson(QByteArray::fromBase64(request.Headers.Value("KorContextInfo").toLatin1()));
    if (sent.contains('+') || sent.contains('=') || asker["UserName"] != "DEMO"
        || !asker["KorKey"].toString().endsWith("\\0") || request.Headers.Value("Trustedkey").isEmpty())
        return {400};
    return {200, {},
        input["fCariKodu"] == "120001" && input["fBorc"] == 2584 && input["fHareketTuru"] == "B"
            ? R"({"fIsSuccess":true,"fResultObject":45})"
            : R"({"fIsSuccess":false,"fErrorMessage":"Geçmişi yok","fResultObject":1})"};
}

// EAbort is how an unhealthy service ends the call, after its message was shown, so the text is
// returned then too. Warnings pass through to the check.
static QString Predicted(TGnlFat& document, int port)
try {
    WriteSetting("AISERVICE", "PORT", QString::number(port));
    OpenScreen(TDocScreen::DuePrediction, {nullptr, document});
    return told;
} catch (const EAbort&) {
    return told;
}

static void Prediction()
{
    TSampleDocument d;
    d.fat.Ust.Cari.Kod = "120001";
    d.fat.Ust.GenelToplam = 2584;
    d.fat.Ust.Tarih = QDate(2026, 1, 20).startOfDay();
    // Has to stand before the server is stored, while no source names a host.
    CHECK_RAISES(EKorvanWarning, Predicted(d.fat, 9009));  // names the missing setting
    WriteSetting("AISERVICE", "SERVER", "127.0.0.1");
    SetTrustedKey();
    const TLoopbackHttp server(PredictionService);
    // 20 January and 45 days: 11 to the end of January, 28 in February and 6 in March.
    CHECK(Predicted(d.fat, server.Port()).contains(" 45\r\n") && told.endsWith("06.03.2026"));
    // The low six bits of ~ are 111110, or 62, which Base64 writes as +. Of three in a row one
    // always ends a group of three bytes, wherever the JSON puts them.
    d.fat.Ust.Cari.Kod = "~~~>>>Ş";  // gives "+" in Base64
    CHECK(Predicted(d.fat, server.Port()) == "Geçmişi yok");
    CheckServiceFaults(PredictionService, [&](const TLoopbackHttp& failing, TServiceFault fault) {
        // The service speaks plain HTTP: one that wants TLS merely breaks off.
        return Predicted(d.fat, failing.Port()) + (fault == TServiceFault::WrongCertificate ? "sertifika" : "");
    });
}

static void SettingsAndTheirHelp()
{
    const ProgramScope program(1, 973);
    TComponent& owner = *new TComponent(nullptr);
    TForm& form = *std::ranges::find(ProgramTable(), 973, &TProgramRow::program)->open(owner);
    form.Key(VK_F1);
    // Lets the help window open before the active form is asked for.
    ProcessMessages();
    TForm& help = *Screen().ActiveForm();
    const QString page = TextOfHtml(dynamic_cast<TKorWebBrowser&>(*help.FindComponent("Sayfa")).Given());
    help.Close();
    for (const char* words : {"Servis Ayarları (1/973)", "Web Rapor Adresi", "RAPOR / WEBNAVIGATORURL", "Ctrl+F2"})
        CHECK(page.contains(words));

    const auto part = [&](const char* name) -> TWinControl& {
        return dynamic_cast<TWinControl&>(*form.FindComponent(name));
    };
    part("RaporAdresi").SetText("file:///etc");
    CHECK_RAISES(EKorvanWarning, part("Kaydet").Click());
    part("RaporAdresi").SetText("https://rapor.example/");
    part("RaporAnahtari").SetText("gizli");
    part("Kaydet").Click();
    // The first reading gives the plain text and the second what lies in storage, so the second
    // must differ.
    CHECK(NeededServiceSecret("RAPOR", "WEBNAVIGATORAPIKEY") == "gizli"
        && NeededSession().Settings().Text("RAPOR", "WEBNAVIGATORAPIKEY") != "gizli");
    // The form had only a placeholder for this key; saving other fields must not write that over
    // it.
    CHECK(NeededServiceSecret("SERVICES", "TRUSTED_KEY") == "test key");
    owner.Free();
}

int main()
{
    const db::TestDatabase database;
    const QTemporaryDir settings;
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // The comma keeps the text in told first and then gives mrOk as the answer.
    const TPreparedAnswers answers({.Question = [](const QString& text, int) { return told = text, mrOk; }});
    Prediction();
    SettingsAndTheirHelp();
    return failures;
}
