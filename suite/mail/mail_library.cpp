/*
 * Sends a mail through the server set for the session's branch and keeps account of it.
 * EPostaGonder reads the server, hands the mail to SendBySmtp and logs the outcome; failures also
 * gather in a list until EPostaSonucGoster shows them. Both are registered as exports of "EPosta"
 * when the library loads.
 */
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"
#include "platform/system/secrets.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"
#include "suite/mail/smtp.h"

namespace {
// One list per thread: failures are shown only if EPostaSonucGoster runs on the thread that sent.
thread_local QStringList unshownFailures;

TSmtpResult SendThroughBranchServer(TEPosta& mail)
{
    TXQuery q;
    if (!q.RecSQL(
            Sql("Select SMTPSNAME, SMTPPORT, SMTPGUVENLIK, SMTPUNAME, SMTPSIFRE From TBLPARAM Where SUBE_KODU = %1",
                NeededSession().Branch()))
        || q.Fields(0).AsString().isEmpty())
        RaiseWarning(Msg(26013, "No mail server is set."));
    // The clamp keeps a stored number within the enumeration: 7 becomes 2, None.
    const TSmtpServer server{q.Fields(0).AsString(), q.Fields(1).AsInteger(),
        TSmtpSecurity(std::clamp(q.Fields(2).AsInteger(), 0, 2)), q.Fields(3).AsString(),
        DecipherSecret(q.Fields(4).AsString())};
    // Written into the caller's copy, so the log has this sender too.
    if (mail.KimdenMail.isEmpty())
        mail.KimdenMail = server.User;
    return SendBySmtp(server, mail);
}

// The log has a row for each refused address, and one for all the others.
bool EPostaGonder(TBasisClass&, const TEPosta& given)
{
    TEPosta mail = given;
    TSmtpResult result;
    try {
        result = SendThroughBranchServer(mail);
    } catch (const EKorvanWarning& error) {
        // A warning leaves Refused empty, so all addresses are logged together with this reason.
        result.Failure = error.what();
    }
    const auto note = [&](const QStringList& to, const QStringList& cc, const QString& failure) {
        mail.To = to.join(';');
        mail.CC = cc.join(';');
        if (mail.WriteToLog)
            WriteMailLog(mail, failure);
        if (!failure.isEmpty())
            unshownFailures += (to + cc).join(';') + ": " + failure;
    };
    // Both lists must be taken before the first note, which overwrites To and CC.
    QStringList to = AddressesOf(mail.To), cc = AddressesOf(mail.CC);
    for (const auto& [address, reason] : result.Refused) {
        note({address}, {}, reason);
        to.removeAll(address);
        cc.removeAll(address);
    }
    if (!to.isEmpty() || !cc.isEmpty())
        note(to, cc, result.Failure);
    return result.Failure.isEmpty() && result.Refused.empty();
}

void EPostaSonucGoster()
{
    constexpr int most = 15;
    // Emptied before showing, so no failure is told twice. Of 20, the box lists 15 and ends with
    // "… (20)".
    const QStringList failures = std::exchange(unshownFailures, {});
    if (!failures.isEmpty())
        ShowMessageDialog(Msg(-6787, "E-mail not sent") + ":\n" + failures.mid(0, most).join('\n')
                + (failures.size() > most ? QString("\n… (%1)").arg(failures.size()) : QString()),
            mkWarning);
}

[[maybe_unused]] const bool mailRegistered = [] {
    RegisterExport<TEPostaGonder>("EPosta", "EPostaGonder", EPostaGonder);
    RegisterExport("EPosta", "EPostaSonucGoster", EPostaSonucGoster);
    return true;
}();
}
