/*
 * Reads the settings of outside services, checks their addresses, makes the suite's token and
 * carries out the HTTP calls. CallService sets the time limit and then picks one of two ways. On
 * the desktop's thread the request runs on a second thread while a window may show; elsewhere it
 * runs in place and watches for a stop of the thread or job. Transport failures are raised again
 * in the user's words with their kind kept, and OutcomeIsUnknown reads that kind afterwards.
 */
#include "module/ui/services/service_call.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/special_params.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/framework/modal.h"
#include "platform/base/timer.h"
#include "platform/database/passwords.h"
#include "platform/system/secrets.h"
#include "platform/ui/controls/container.h"
#include <QMessageAuthenticationCode>
#include <QUrl>
#include <future>

using namespace std::chrono_literals;

QString NeededServiceSetting(const QString& group, const QString& key)
{
    const QString value = NeededSession().Settings().Text(group, key).trimmed();
    if (value.isEmpty())
        RaiseWarning(Msg(33400, "The service is off; this setting is missing").arg(group + " / " + key));
    return value;
}

QString NeededServiceSecret(const QString& group, const QString& key)
{
    const QString stored = NeededServiceSetting(group, key);
    // A value that was stored in plain text is returned as it stands, so both forms of a setting
    // work.
    return IsEncipheredSecret(stored) ? DecipherSecret(stored) : stored;
}

void CheckServiceAddress(const QString& address, bool takesPasswords)
{
    const QUrl url(address, QUrl::StrictMode);
    if (!address.isEmpty() && (url.host().isEmpty() || (url.scheme() != "http" && url.scheme() != "https")))
        RaiseWarning(Msg(33406, "The address of the service is not valid").arg(address));
    if (takesPasswords && url.scheme() == "http" && !db::IsThisMachine(url.host().toStdString()))
        RaiseWarning(Msg(33417, "Passwords go to this service; its address must begin with https://").arg(address));
}

QString NeededServiceAddress(const QString& group, const QString& key)
{
    QString address = NeededServiceSetting(group, key);
    // Raises for plain http to another machine. The slashes come off afterwards because callers
    // append a path that has its own.
    CheckServiceAddress(address, true);
    while (address.endsWith('/'))
        address.chop(1);
    return address;
}

QString BuildTrustedKey(const QString& product)
{
    const QByteArray key = NeededServiceSecret("SERVICES", "TRUSTED_KEY").toUtf8();
    // The proof covers exactly these bytes, for instance KORVAN|1700000000, so product, separator
    // and time must be sent unchanged. The proof adds 64 hex digits after another "|" before the
    // whole is put into Base64.
    const QByteArray claim = product.toUtf8() + '|' + QByteArray::number(QDateTime::currentSecsSinceEpoch());
    const QByteArray proof = QMessageAuthenticationCode::hash(claim, key, QCryptographicHash::Sha256).toHex();
    return QString::fromLatin1(QByteArray(claim + '|' + proof).toBase64());
}

int GetSSOUserId()
{
    const auto found = Database().run(
        "select max(ssouserid) from tblkullanp where kullanici_no=$1", {std::to_string(NeededSession().User())});
    // max() yields one row even when no user matches; its null then becomes -1. Of several matches
    // the highest number counts.
    return QString::fromUtf8(found->text(0, 0).value_or("-1")).toInt();
}

namespace {
class TServiceWaitFrm : public TForm {  // closes itself when the work is done
public:
    TServiceWaitFrm(const QString& host, std::function<bool()> isDone)
        : TForm(nullptr, "ServiceWaitFrm"), done(std::move(isDone))
    {
        BorderStyle = bsDialog;
        Position = poScreenCenter;
        SetCaption(Msg(-5412, "Please wait"));
        Message->SetCaption(Msg(33407, "Waiting for the service").arg(host));
        GiveUp->SetCaption(Msg(-365, "&Cancel"));
        MakeCancelButton(*GiveUp);
        auto* watch = new TTimer(this, "Watch");
        // The timer polls every 50 ms, so the window outlasts the reply by about that long.
        watch->SetInterval(50);
        watch->OnTimer = Method(this, &TServiceWaitFrm::Look);
    }
    Ctl<TLabel> Message{this, "Message", {}};
    Ctl<TPanel> Buttons{this, "Buttons", {.align = alBottom}};
    Ctl<TButton> GiveUp{Buttons, "GiveUp", {}};
private:
    void Look(TComponent*)
    {
        // mrOk is how the caller tells a finished request from a window that the user closed.
        if (done())
            Event([this] { ModalResult = mrOk; });
    }
    const std::function<bool()> done;
};

bool UserIsWatching()
{
    // The desktop is tested for null before its thread is read, and the session is asked for its
    // mode only if there is one. Without a session, the desktop's thread still counts as watched.
    return Desktop && Desktop->Thread == std::this_thread::get_id()
        && !(CurrentSession() && NeededSession().State().NoUIMode);
}

THttpReply SendWhileWindowsAnswer(THttpRequest request)
{
    std::atomic<bool> givenUp = false;
    // Replaces the test that CallService set, which asks about the calling thread, whereas
    // SendHttp runs on another one here. The flag is atomic because two threads share it.
    request.Cancelled = [&] { return givenUp.load(); };
    // The task refers to locals of this function. The future is declared after the flag and so
    // destroyed first, and a future from std::async waits for its task; even an exception from the
    // window cannot leave the task with dead references.
    std::future<THttpReply> reply = std::async(std::launch::async, [&] { return SendHttp(request); });
    const auto within = [&](auto time) { return reply.wait_for(time) == std::future_status::ready; };
    // A reply within 700 ms shows no window. Later, any result but mrOk sets the flag that
    // SendHttp looks at.
    if (!within(700ms))
        givenUp = ShowModalForm<TServiceWaitFrm>(QUrl(request.Url).host(), [&] { return within(0ms); }) != mrOk;
    // Waits for the task to end and passes on its reply or its exception, so a reply that came in
    // spite of giving up is still returned.
    return reply.get();
}

// The library's own text is added where the kind alone does not explain the failure: a bad
// address, a certificate, or a broken answer.
QString FailureInWords(const EHttpError& error, const QString& host)
{
    const QString detail = QString(" (%1)").arg(error.what());
    switch (error.Kind) {
    case EHttpError::BadRequest: return Msg(33406, "The address of the service is not valid").arg(host) + detail;
    case EHttpError::Unreachable: return Msg(33401, "The service at %1 cannot be reached.").arg(host);
    case EHttpError::TimedOut: return Msg(33402, "The service at %1 did not answer in time.").arg(host);
    case EHttpError::Untrusted: return Msg(33403, "The certificate of the service at %1").arg(host) + detail;
    case EHttpError::Cancelled: return Msg(33405, "The service at %1 was not waited for.").arg(host);
    default: return Msg(33404, "The answer of the service at %1 did not arrive whole.").arg(host) + detail;
    }
}
}

static const TSpecialParam serviceTimeout{"SERVICES", "TIMEOUT", 1, 973};

THttpReply CallService(THttpRequest request)
{
    const double seconds = serviceTimeout.IsOn() ? serviceTimeout.Amount() : 30;
    const int patience = request.Into ? 20 : 1;  // a file takes its time
    // The limit stays between 10 ms and 10 minutes. The default of 30 s gives a file 30 * 20 = 600
    // s, just the maximum; a setting of 45 gives 45 s, and for a file 900 s cut to 600.
    request.Limit = std::chrono::milliseconds(qint64(std::clamp(seconds * patience, 0.01, 600.) * 1000));
    request.Cancelled = [] { return StopRequested() || TKorBackgroundWorker::JobOfThreadCancelled(); };
    try {
        // The request is passed as a copy, since the handler below still needs its Url.
        return UserIsWatching() ? SendWhileWindowsAnswer(request) : SendHttp(request);
    } catch (const EHttpError& error) {
        const QUrl url(request.Url);
        throw EHttpError(error.Kind, FailureInWords(error, url.adjusted(QUrl::RemoveUserInfo).authority()));
    }
}

// The base class is built first, so the status is read before the reply is moved into the member.
EServiceStatus::EServiceStatus(THttpReply reply)
    : EKorvanWarning(
        (Msg(29006, "The service answered with an error:") + " HTTP " + QString::number(reply.Status)).toStdString()),
      Reply(std::move(reply))
{}

EUnreadableReply::EUnreadableReply()
    : EKorvanWarning(Msg(33409, "The answer of the service could not be read.").toStdString())
{}

bool OutcomeIsUnknown(const std::exception& failure)
{
    // These three kinds mean that the request was not delivered. A timeout, a cancelled wait or a
    // broken answer may come after the service has acted.
    if (const auto* lost = dynamic_cast<const EHttpError*>(&failure))
        return lost->Kind != EHttpError::BadRequest && lost->Kind != EHttpError::Unreachable
            && lost->Kind != EHttpError::Untrusted;
    // A 404 or 409 counts as a plain refusal, while from 500 on the service may have failed
    // halfway.
    if (const auto* refused = dynamic_cast<const EServiceStatus*>(&failure))
        return refused->Reply.Status >= 500;
    // True for a reply that came but made no sense; exceptions of other types give false.
    return dynamic_cast<const EUnreadableReply*>(&failure);
}
