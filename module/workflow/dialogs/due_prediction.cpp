/*
 * Predicts from an invoice's header when its customer will pay, by asking an HTTP service, and
 * shows the number of days and the resulting date. A document screen entry starts it: the header
 * is turned into an input record, the health of the service is asked first, and only then is the
 * input sent, as Base64 in the address of a POST. The reply is parsed into a result record, which
 * the screen code turns into a message. The address is worked out anew for each request from
 * parameters and session state, so a session must be in force.
 */
#include "module/workflow/dialogs/due_prediction.h"
#include "module/ui/framework/neighbours.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/found_services.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/ui/notify/session_info.h"
#include "module/ui/services/json_client.h"
#include "module/ui/services/sign_on.h"
#include "platform/system/code_page.h"
#include "platform/ui/questions.h"
#include <QCoreApplication>
#include <QUrl>
#include "module/core/rights/program_rights.h"
#include "module/invoice/document/header_record.h"

QString TPythonFaturaVadeGunuTahminInput::Serialize() const
{
    return TJsonObject{{"fMerkezIsletme", fMerkezIsletme}, {"fMerkezSube", fMerkezSube},
        {"fSubelerDahil", fSubelerDahil}, {"fCariKodu", fCariKodu}, {"fBorc", fBorc}, {"fPlasiyer", fPlasiyer},
        {"fProje", fProje}, {"fDovizTipi", fDovizTipi}, {"fHareketTuru", fHareketTuru},
        {"fBelgeVadeGun", fBelgeVadeGun}}
        .Text();
}

// A result counts only when the service reports success. Otherwise fResultObject stays null
// whatever was sent, so an answer with success false and a result of 1 leads to its error message
// and not to one day.
TFaturaVadeResult TFaturaVadeResult::DeSerialize(const QString& text)
{
    const QJsonValue json = ParseJson(text);
    const bool success = json["fIsSuccess"].toBool();
    return {success, int(JsonAsInteger(json["fErrorCode"])), JsonAsText(json["fErrorMessage"]),
        success ? json["fResultObject"] : QJsonValue()};
}

// 1 and 973 are the numbers under which the service settings form is registered, where both values
// are typed.
static const TSpecialParam predictionServer{"AISERVICE", "SERVER", 1, 973}, predictionPort{"AISERVICE", "PORT", 1, 973};

// Takes the first source that names a host: the parameter, the address of the sign-on service, the
// server name of the session, and last the required setting, which raises. Without a port
// parameter it is 9009, so a server ALFA gives ALFA:9009.
QString GetAIServiceAddress()
{
    QString host = predictionServer.Value();
    if (host.isEmpty())
        host = HostOfAddress(TSsoCtrl(0).GetRestAddress()).toUpper();
    if (const QString server = NeededSession().State().KorvanSunucuAdi; host.isEmpty() && !server.startsWith('/'))
        host = HostOfAddress(server);  // a database that is reached through a folder is on no named server
    if (host.isEmpty())
        host = NeededServiceSetting("AISERVICE", "SERVER");
    return host + ':' + (predictionPort.IsOn() ? predictionPort.Value() : "9009");
}

static QString AIServiceUrl(const QString& resource) { return "http://" + GetAIServiceAddress() + "/api/" + resource; }

// The program id is the kind of product, 0 for this one; its shell has no window handle to give.
static QStringList BuildAIServiceHeaders()
{
    const TBasisClass& session = NeededSession();
    const TSessionState& state = session.State();
    const TNotificationKorvanSessionInfo info{.UserId = GetSSOUserId(),
        .KorvanUserId = session.User(),
        .BranchId = session.Branch(),
        .UserName = state.KorvanUserName,
        .Dbname = state.DatabaseName,
        .PID = int(QCoreApplication::applicationPid()),
        .IsletmeKodu = session.Company().IsletmeKodu,
        .MuhKulTip = session.Company().MuhYedek4,
        .Log_Tutulacak = state.LogSystemActive,
        .CariKulTipi = session.Company().CariCYedek1 & 0x7F,
        .Korvan_UserGrp = state.KorvanGroupId,
        .EsnekYapVarMi = session.Company().EsnekYap,
        .Merkezmi = session.Company().MerkezMi,
        .DeskhubVarMi = state.DeskhubVarmi,
        .LanguageId = state.AktifKorvanDilNo & 0xFF,
        .IleriGuvenlikSistemi = state.IleriGuvenlikSistemi,
        .KorKey = SessionKeyText()};
    // Base64 keeps letters outside ASCII, which a user or company name may have, out of the header
    // line.
    return {"Trustedkey:" + BuildTrustedKey(), "KorContextInfo:" + ToAnsi(info.Serialize()).toBase64()};
}

// A warning from the request becomes the reason of the verdict, so a dead service is reported and
// not thrown. A plain false has no reason, which is why the caller trims the line break off its
// message.
static Verdict AIServiceHealthCheck(const QString& url)
try {
    const QJsonValue answer = VRestClient().GET2JSON(url);
    return {answer.toBool(), answer.isUndefined() ? Msg(29007, "The answer of the service is no JSON.") : QString()};
} catch (const EKorvanWarning& error) {
    return {false, error.what()};
}

std::optional<TFaturaVadeResult> PredictInvoicePaymentDay(const TPythonFaturaVadeGunuTahminInput& input)
{
    if (const Verdict well = AIServiceHealthCheck(AIServiceUrl("AI/HealthCheck")); !well) {
        ShowMessageDialog(
            QString(Msg(14, 6498, "The prediction service is not available.") + '\n' + well.reason).trimmed(),
            mkNotice);
        throw EAbort();
    }
    // Base64 may contain +, / and =, which have a meaning of their own in a query, so it is
    // percent-encoded: + travels as %2B.
    const QString url = AIServiceUrl("AI/FaturaVadeGunuTahmini?pInvoicePaymentDayPredictionInputData="
        + ToAnsi(input.Serialize()).toBase64().toPercentEncoding());
    try {
        // A warning in here, also one from building the headers, is shown and ends in an empty
        // result. One raised while the address is worked out above goes on to the caller.
        const QJsonValue reply = VRestClient().POST2JSONStrHeader(url, {}, BuildAIServiceHeaders());
        if (reply.isUndefined())
            RaiseWarning(Msg(29007, "The answer of the service is no JSON."));
        return TFaturaVadeResult::DeSerialize(JsonAsText(reply));  // the service may wrap its object in a text
    } catch (const EKorvanWarning& error) {
        ShowMessageDialog(error.what(), mkError);
        return {};
    }
}

static TPythonFaturaVadeGunuTahminInput FiguresOf(const TUstBilgiler& header)
{
    const TBasisClass& session = NeededSession();
    const TG_VClass& company = session.Company();
    return {.fMerkezIsletme = company.IsletmeKodu == 0,
        .fMerkezSube = true,
        .fSubelerDahil = company.MerkezMi,  // a branch knows its own payments
        .fCariKodu = header.Cari.Kod,
        .fBorc = header.GenelToplam,
        .fPlasiyer = company.PlasiyerVar == 'E' ? QString(header.Pla_Kodu) : "BOS",
        .fProje = session.State().ProjeUygulamasiVar == 'E' ? QString(header.Proje_Kodu) : "BOS",
        .fDovizTipi = header.DovizTip,
        .fHareketTuru = "B",
        .fBelgeVadeGun = header.OdemeGunu};
}

static bool ShowDuePrediction(const TScreenCall& call)
{
    const TUstBilgiler& header = call.document.Ust;
    const std::optional<TFaturaVadeResult> result = PredictInvoicePaymentDay(FiguresOf(header));
    if (!result)
        return false;
    bool known = false;
    const double days = JsonAsText(result->fResultObject).toDouble(&known);
    if (known && std::abs(days) < 100'000)
        ShowMessageDialog(Msg(14, 6496, "Predicted days until payment:") + ' ' + QString::number(qRound(days)) + "\r\n"
                + Msg(14, 6497, "Predicted day of payment:") + ' ' + DateText(header.Tarih.addDays(qRound(days))),
            mkNotice);
    else
        ShowMessageDialog(result->fErrorMessage.isEmpty() ? Msg(33409, "The answer of the service could not be read.")
                                                          : result->fErrorMessage,
            mkNotice);
    return false;
}

static const TScreenEntry duePrediction{TDocScreen::DuePrediction, ShowDuePrediction};
