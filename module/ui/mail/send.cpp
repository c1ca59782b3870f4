/*
 * Sends mail and SMS through functions looked up in the "EPosta" and "Sms" libraries, after the
 * consent rules have cut down the recipients. SendEPosta serves the mobile users first, then
 * completes the sender, filters the addresses and calls the library; SendSmsByLibrary filters and
 * calls in the same way. Both open a TMailBatch, whose counter for the thread lets nested batches
 * end in a single report, made when the outermost one is destroyed. The texts of refused SMS wait
 * in a list of the same thread until then.
 */
#include "module/ui/mail/send.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/mail/consent.h"
#include "platform/base/errors.h"
#include "platform/system/error_log.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <QDir>
#include "module/core/settings/switches.h"
#include "module/ui/notify/mobile_notification.h"
#include "module/ui/notify/notification.h"
#include "module/ui/services/service_call.h"

bool IsMailOn() { return NeededSession().State().EPostaSistemiVar == 'E'; }

QString NewAttachmentPath(const QString& name)
{
    const QString folder = GetTempFolder() + NewGuidText();
    if (!QDir().mkpath(folder))
        RaiseWarning("Dizin oluşturulamadı: " + folder);
    // A semicolon parts the paths in TEPosta::Files, so one inside a name would split its path in
    // two. Cutting from the left keeps the extension: a name of 130 characters loses its first 10.
    return folder + '/' + ReplaceFileNameChars(name).replace(';', '_').right(120);
}

void WriteMailLog(const TEPosta& mail, const QString& error)
{
    const TBasisClass& session = NeededSession();
    const QDateTime now = QDateTime::currentDateTime();
    // GONDERIMDURUM becomes 1 for an empty error and 0 otherwise. Both date columns are filled
    // from the same moment, and NullIf stores empty optional texts as NULL.
    TXQuery().Execute(Sql(
        "Insert Into TBLEPOSTALOG (SUBE_KODU, TARIH, KAYITYAPANKUL, KIMDEN, KIME, KOPYA, KONU, MESAJ,"
        " DOSYALAR, MODNO, PRGNO, GONDERIMDURUM, HATA, KAYITTARIHI) Values (%1, %2, %3, NullIf(%4, ''), %5,"
        " NullIf(%6, ''), NullIf(%7, ''), NullIf(%8, ''), NullIf(%9, ''), %10, %11, %12, NullIf(%13, ''), %14)",
        session.Branch(), SqlPiece{DateTimeToLocalStr(now)}, session.State().KorvanUserName, mail.KimdenMail, mail.To,
        mail.CC, mail.Subject, mail.Body, mail.Files, session.Module(), session.Program(), int(error.isEmpty()), error,
        now));
}

static const TSpecialParam consentIsRequired{
    "KVKK", "ILETISIM_IZNI_ZORUNLU", 44216, "People without a recorded consent get no mails and no text"};

// Leaves the permitted addresses in both lists, and answers the others.
static QStringList CheckContactConsent(TKontrolTipi channel, QString& to, QString& cc)
{
    const bool sms = channel == tipSMS;
    TXQuery rules;
    // Without a row of rules, or with the channel's switch not at "E", both lists stay untouched
    // and nobody counts as blocked.
    if (!rules.RecSQL("Select * From KVKKPARAM") || rules.FieldByName(sms ? "SMSIZIN" : "EPOSTAIZIN").AsString() != "E")
        return {};
    TIletisimIzinKontrol check(channel, to, cc, consentIsRequired.IsOn());
    check.GetKontrolSonuc();
    to = check.NewAdressStr;
    cc = check.NewCCAdressStr;
    const QStringList& blocked = check.GlobalInhibitedAdressList;
    // The notice has a switch of its own. With it off, the blocked addresses are still taken out
    // and answered, so the caller can log them.
    if (!blocked.isEmpty() && rules.FieldByName(sms ? "SMSUYARI" : "EPOSTAUYARI").AsString() == "E")
        ShowMessageDialog(
            Msg(-6232, "No %1 is sent to these").arg(sms ? "SMS" : "e-posta") + "\r\n" + blocked.join("\r\n"),
            mkNotice);
    return blocked;
}

static QString WithoutControlCodes(QString text)
{
    // Codes 0 to 9 become spaces, the tab among them. Line feed (10) and carriage return (13)
    // stay, so the text keeps its lines.
    std::ranges::replace_if(
        text, [](QChar c) { return c.unicode() < 10; }, QChar(' '));
    return text;
}

static void FindSender(TEPosta& mail)
{
    // An address set by the caller wins, and then SenderName is not looked up either.
    if (!mail.KimdenMail.isEmpty())
        return;
    const TMailList user = GetUserMailInfo(mail.Kimden == -1 ? NeededSession().User() : mail.Kimden);
    mail.KimdenMail = user.ToAdr;
    mail.SenderName = user.ToName;
    if (mail.KimdenMail.isEmpty() && NeededSession().State().DebugMode)
        mail.KimdenMail = MachineSetting("mail/debugSender");
    if (mail.KimdenMail.isEmpty())
        ShowMessageDialog(Msg(-1906, "The user has no e-mail address."), mkNotice);
}

// The number of TMailBatch objects alive on this thread.
static thread_local int mailBatches = 0;
static thread_local QStringList smsFailures;  // each text once: a service that is down answers all alike

static void ShowSendFailures()
{
    // The list is emptied before the dialog opens, so the next batch does not show these texts
    // again.
    if (const QStringList failures = std::exchange(smsFailures, {}); !failures.isEmpty())
        ShowMessageDialog(Msg(33505, "SMS not sent:") + '\n' + failures.join('\n'), mkWarning);
    if (const auto show = GetModuleDLLProc<void()>("EPosta", "EPostaSonucGoster"))
        show();
}

TMailBatch::TMailBatch(bool show) : showResult(show) { mailBatches++; }

TMailBatch::~TMailBatch()
{
    // Only the outermost batch reports, and its showResult decides. A caller's batch around two
    // SendEPosta calls counts 1, 2, 1, 2, 1, 0 and shows one result.
    if (--mailBatches)
        return;
    // An exception that leaves a destructor ends the program, so it is logged here.
    try {
        std::optional<NoDialogScope> quiet;
        if (!showResult)
            quiet.emplace();
        // This runs under the quiet scope too, because it also empties smsFailures.
        ShowSendFailures();
    } catch (const std::exception& error) {
        LogError("mail", error.what());
    }
}

// A service that is down costs the mail nothing, and is waited for once.
static void SendMobileNotifications(const QString& users, const TEPosta& mail)
{
    try {
        TMobilNotificationMessage message{.DESCRIPTION = mail.Subject,
            .NOTIF_TYPE = TNotificationType::Custom,
            .PDF_FILENAME = MakeMobileNotificationPdf(mail.Body)};
        // The PDF is made once and shared by all these users. The first warning leaves the loop,
        // so the users after it are not tried.
        for (const QString& user : users.split(';', Qt::SkipEmptyParts)) {
            message.SSOUSERID = user;
            message.DoSend();
        }
    } catch (const EKorvanWarning& error) {
        ShowMessageDialog(Msg(33415, "The mobile notification could not be sent.") + '\n' + error.what(), mkNotice);
    }
}

bool SendEPosta(TEPosta mail)
{
    // "A;B¨$~7;9" notifies the users 7 and 9 and leaves "A;B" as To. This comes before the test of
    // IsMailOn, so telephones are served even where mail is off or no address is given. On other
    // systems the part after the separator is just dropped.
    if (mail.To.contains(kMobileSeparator) && IsMobileErpSystem())
        SendMobileNotifications(mail.To.section(kMobileSeparator, 1), mail);
    mail.To = mail.To.section(kMobileSeparator, 0, 0);
    if (!IsMailOn() || mail.To.isEmpty())
        return false;
    // The sender must be known before the consent check, because the log rows of the blocked
    // addresses carry it.
    FindSender(mail);
    // The check runs once, before the first pass, and shortens mail.To and mail.CC in place. Each
    // blocked address gets its own row in the log.
    for (const QString& address : CheckContactConsent(tipEposta, mail.To, mail.CC))
        WriteMailLog({.To = address, .Subject = mail.Subject, .Files = mail.Files, .KimdenMail = mail.KimdenMail},
            Msg(-6233, "The address has no consent"));
    const auto send = GetModuleDLLProc<TEPostaGonder>("EPosta", "EPostaGonder");
    // To is tested again because the consent check may have emptied it. A permitted CC alone sends
    // nothing.
    if (mail.To.isEmpty() || !send)
        return false;

    // Declared before the busy cursor and therefore destroyed after it: the cursor's scope has
    // ended when the results are shown.
    const TMailBatch results;
    const TBusyCursor busy;
    mail.Body = WithoutControlCodes(mail.Body);
    const bool sent = send(NeededSession(), mail);
    SendNotification(sent ? Msg(-6786, "E-mail sent") : Msg(-6787, "E-mail not sent"),
        mail.Subject + "\r\n" + (sent ? mail.To : Msg(-6788, "The reason stands in the e-mail log.")),
        QString::number(GetSSOUserId()), ntMailResult);
    return sent;
}

QString PermittedSmsNumbers(QString numbers)
{
    // SMS has no copies, but the check wants a second list to shorten.
    QString none;
    CheckContactConsent(tipSMS, numbers, none);
    return numbers;
}

bool SendSmsByLibrary(const TSms& sms)
{
    if (!NeededSession().State().SmsAcik || sms.Numbers.isEmpty())
        return false;
    const QString numbers = PermittedSmsNumbers(sms.Numbers);
    if (numbers.isEmpty())
        return false;
    // The batch stands outside the try, so a reason added by the handler below is in the list when
    // the batch ends.
    const TMailBatch results;
    const TBusyCursor busy;
    try {
        // Raised inside the try, so a missing library is logged and shown like a refusal by the
        // service.
        if (!HasSuiteLibrary("Sms"))
            RaiseWarning("Sms dosyası okunamadı");
        const auto send = GetModuleDLLProc<TSendSMS>("Sms", "SendSMS");
        return send
            && send(NeededSession(), sms.Flag, numbers, WithoutControlCodes(sms.Message), sms.Reference,
                sms.AccountCode, sms.PersonName);
    } catch (const EKorvanWarning& refusal) {
        const QString reason = refusal.what();
        LogError("sms", reason);
        if (!smsFailures.contains(reason))
            smsFailures += reason;
        return false;
    }
}
