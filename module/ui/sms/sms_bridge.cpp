/*
 * Carries text messages over a SOAP session that lasts as long as one SMS3Bridge object. The
 * constructor picks the service address and logs in. The session number it receives then goes with
 * every later request, up to the logout in the destructor. All requests pass through Call, which
 * remembers a failed connection so that the destructor does not try again. WriteMessage also keeps
 * the message's state in step with what is known about its delivery.
 */
#include "module/ui/sms/sms_bridge.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/version.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/bound_values.h"
#include "module/ui/services/service_call.h"
#include "platform/system/error_log.h"
#include "platform/system/secrets.h"

TSMSAccount TSMSAccount::OfBranch()
{
    // The account is stored as one row per setting, so the rows are first gathered into a table
    // from key to value.
    const CachedRows rows(Database().run("Select ANAHTAR, DEGER From TBLPRGPRM Where PRGID = 0 And SUBE_KODU = $1",
        {WholeCell(NeededSession().Branch())}));
    QHash<QString, QString> values;
    for (int i = 0; i < rows.RowCount(); i++)
        values.insert(rows.Text("ANAHTAR", i), rows.Text("DEGER", i));
    // A setting without a row reads as empty text. An empty DEFAULTPACKAGE becomes -1, the same as
    // the struct's default.
    return {.UserName = values["SMSUSERNAME"],
        .Password = DecipherSecret(values["PASSWORD"]),
        .VendorCode = values["VENDORCODE"],
        .Originator = values["DEFAULTORIGINATOR"],
        .MSISDN = values["MSISDN"],
        .PackageID = values["DEFAULTPACKAGE"].isEmpty() ? -1 : values["DEFAULTPACKAGE"].toLongLong()};
}

// The maker's own installation marks its messages, and inside his network it talks to the test service.
static bool IsMakersInstallation() { return NeededSession().State().MusteriNumarasi == "17547"; }

static TSoapClient PostboxService()
{
    // Both conditions must hold for the test service; the customer number alone still leads to the
    // normal endpoint.
    const bool test = IsMakersInstallation() && qEnvironmentVariable("USERDOMAIN").toUpper() == "VUMOMERKEZ";
    const QString address = NeededServiceSetting("SMS", test ? "TEST_ENDPOINT" : "ENDPOINT");
    CheckServiceAddress(address, true);
    return {address, NeededServiceSetting("SMS", "NAMESPACE")};
}

// The account is copied before the login uses it. If the login raises, the object was never
// completed, so the destructor does not run and no logout is sent.
SMS3Bridge::SMS3Bridge(const TSMSAccount& own) : account(own), service(PostboxService())
{
    const auto answer = Call("Login",
        {{"login", {},
            {{"userName", account.UserName}, {"passWord", account.Password}, {"version", FormatVersion()}}}});
    // XML allows a boolean to be written as "true" or as "1", so both count as success.
    if (const QString result = answer["LoginResult"].trimmed(); result != "true" && result != "1")
        RaiseWarning(Msg(33501, "The SMS service refused the user name or the password"));
    sessionID = answer["sessionID"];
}

// What was sent stays sent: a failure here changes nothing for the user.
SMS3Bridge::~SMS3Bridge()
{
    // An exception that left a destructor would end the program, so a failed logout is only
    // logged.
    try {
        if (!broken)
            Call("Logout", {{"sessionID", sessionID}});
    } catch (const std::exception& error) {
        LogError("SMS logout", error.what());
    }
}

QHash<QString, QString> SMS3Bridge::Call(const char* operation, std::vector<TSoapElement> arguments)
{
    try {
        return service.Call({operation, {}, std::move(arguments)});
    } catch (const EHttpError&) {
        // Set for connection errors alone; other exceptions leave the flag as it is, and the
        // logout is still attempted.
        broken = true;
        throw;
    }
}

static const TSpecialParam smsAsNotice{
    "GENEL", "SMS_BILDIRIM_TIPLI_GONDER", 44222, "Text messages are sent as notices, not as commercial ones."};

TSMSResponseData SMS3Bridge::WriteMessage(TSMSBucketElement& message, const QDateTime& sendDate)
{
    const bool maker = IsMakersInstallation();
    // "N" is a notice, "C" a commercial message.
    const bool notice = maker || (account.Originator != "E VUMO" && smsAsNotice.IsOn());
    const QString mark = maker ? '[' + NeededSession().State().ComputerName + "] " : QString();
    // Set before the request, so that an exception of any kind leaves the message unconfirmed
    // unless something below proves otherwise. Unconfirmed messages are not sent again, which
    // avoids a second copy at the receiver.
    message.State = TSMSState::Unconfirmed;
    try {
        const auto answer = Call("sendSMS",
            {{"sessionID", sessionID}, {"originator", account.Originator}, {"msisdn", account.MSISDN},
                {"GSMNumber", message.PhoneNumber}, {"Message", mark + message.Content},
                {"date", sendDate.toString("yyyy-MM-dd HH:mm")}, {"MessageType", notice ? "N" : "C"},
                {"RecipientType", "B"}});
        TSMSResponseData reply = TSMSResponseDataFactory::GetSMSResponseData(answer["sendSMSResult"]);
        reply.FTraInckeyNo = message.IncKeyNo;
        // An empty error code gives Accepted and a code such as "5" gives Waiting, so it may be
        // retried. An unreadable answer proves neither, and the state stays Unconfirmed.
        if (reply.FErrorCode != TSMSResponseData::Unreadable)
            message.State = reply.FErrorCode.isEmpty() ? TSMSState::Accepted : TSMSState::Waiting;
        return reply;
    } catch (const EHttpError& error) {
        if (error.Kind == EHttpError::Untrusted)  // only then is it certain that nothing has left
            message.State = TSMSState::Waiting;
        throw;
    }
}

int SMS3Bridge::GetCredit()
{
    const auto answer = Call(
        "getSMSCredit", {{"sessionID", sessionID}, {"originator", account.Originator}, {"msisdn", account.MSISDN}});
    // Without this flag an empty or non-numeric answer would pass for a credit of 0.
    bool isNumber = false;
    const int credit = answer["getSMSCreditResult"].toInt(&isNumber);
    if (!isNumber)
        RaiseWarning(Msg(33409, "The answer of the service could not be read."));
    return credit;
}

TSMSReportDataList SMS3Bridge::GetReportEx(const QDateTime& first, const QDateTime& last)
{
    const auto answer = Call("getSMSResult",
        {{"sessionID", sessionID}, {"originator", account.Originator}, {"msisdn", account.MSISDN}, {"receiver"},
            {"queueId"}, {"startDate", first.toString("yyyy-MM-dd")}, {"endDate", last.toString("yyyy-MM-dd")}});
    return TSMSResponseDataFactory::GetSMSReportDataList(answer["getSMSResultResult"]);
}

QString BuildServiceError(const QString& text, const std::exception& error)
{
    // The extra line is chosen by the exception's real type, so callers may catch a base class and
    // still get it.
    const bool transport = dynamic_cast<const EHttpError*>(&error) || dynamic_cast<const EServiceStatus*>(&error);
    return QString::fromUtf8(error.what()) + (transport ? "\r\ne-Vumo Web Servisi ile bağlantı kurulamadı." : "")
        + "\r\n" + text;
}
