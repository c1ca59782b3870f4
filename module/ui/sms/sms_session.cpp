/*
 * Collects messages in a bucket, sends them through an SMS3Bridge and records both the messages
 * and the answers in the database. Each message carries a state, and that state decides whether a
 * later call sends it again. Rows are written after the login and before the first message leaves,
 * so each logged answer can point to its row. Inside a database transaction a copy of the session
 * does the sending after the commit. The query methods open a short connection of their own for
 * the same account.
 */
#include "module/ui/sms/sms_session.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/core/text/text.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/services/after_commit.h"
#include "platform/database/errors.h"
#include "platform/system/json.h"

SMSKopru::SMSKopru(int module, int program, const QString& code)
{
    ReferansEkle("MODULNO", QString::number(module));
    ReferansEkle("PROGNO", QString::number(program));
    ReferansEkle("REFKOD", code);
}

// Starts an empty bucket under a new identifier, but keeps the reference tags gathered so far. A
// date that is invalid or not later than Today() is stored as no date, which the bridge sends as
// empty text.
void SMSKopru::yeniMesajOturumu(const QDateTime& date, const std::optional<TSMSAccount>& given)
{
    MesajOturumuAyarla(NewGuidText().toUpper(), given ? *given : TSMSAccount::OfBranch());
    sendDate = date.isValid() && date > Today() ? date : QDateTime();
    bucket.clear();
}

void SMSKopru::MesajOturumuAyarla(const QString& id, const std::optional<TSMSAccount>& given)
{
    sessionID = id;
    // Without an account the present one stays; the branch's is looked up only in
    // yeniMesajOturumu.
    if (given)
        account = *given;
}

void SMSKopru::ReferansEkle(const QString& key, const QString& value)
{
    // The call with two arguments fills all places in one pass, so a "%1" inside the value stays
    // as it is. MODULNO with 5 gives "<MODULNO>5</MODULNO>".
    reference += QString("<%1>%2</%1>").arg(key, value);
}

void SMSKopru::MesajEkle(const QString& content, const QString& destination, int orderNo, const QString& code,
    const QString& person, QChar userType)
{
    // The number is converted while the element is being built, so a number that raises leaves the
    // bucket unchanged.
    if (!content.isEmpty() && !destination.trimmed().isEmpty())
        bucket.push_back({.Order = orderNo,
            .CustomerCode = code.left(50),
            .ReceiverName = person.left(50),
            .Content = content,
            .PhoneNumber = TurkishSubscriberNumber(destination),
            .UserType = userType});
}

// ---- Sending

static db::Cell SmsTimeCell(const QDateTime& time) { return TextCell(time.toString("yyyy-MM-dd HH:mm:ss")); }

// The sending and those of its messages that have no row yet, all or nothing.
void SMSKopru::WriteRows(const QString& serviceSession)
{
    // These pointers into the bucket hold only as long as nothing is added to it or removed from
    // it in this method.
    std::vector<TSMSBucketElement*> fresh;
    TJsonArray list;
    for (TSMSBucketElement& message : bucket)
        if (!message.IncKeyNo) {
            fresh.push_back(&message);
            list.Add(TJsonObject{{"text", message.Content}, {"code", message.CustomerCode},
                {"name", message.ReceiverName}, {"phone", QString(message.CountryCode + message.PhoneNumber)},
                {"order", message.Order}, {"kind", message.UserType.isNull() ? QString() : QString(message.UserType)}});
        }
    if (fresh.empty())
        return;
    // One statement writes the parent row and its messages, so a failure leaves neither. The
    // messages are inserted in list order and their keys come back ascending, which lets the loop
    // below pair the first key with the first fresh message, and so on.
    const CachedRows keys(Database().run(R"(
        with sending as (
            insert into smsmas (sube_kodu, korsessionid, durum, gonderilecektarih, sontarih, gonderen, packageusername,
                referans, gonderildigitarih, yedek9)
            values ($1, $2, 0, $3, $3, $4, $5, $6, $7, $8) returning inckeyno, sube_kodu),
        messages as (
            insert into smstra (sube_kodu, masinckeyno, mesaj, kod, isim, telno, durum, sirano, c_yedek1)
            select sube_kodu, inckeyno, m->>'text', nullif(m->>'code', ''), nullif(m->>'name', ''), m->>'phone', 0,
                (m->>'order')::int, nullif(m->>'kind', '')
            from sending, json_array_elements($9::json) with ordinality list (m, place) order by place
            returning inckeyno)
        select inckeyno from messages order by inckeyno)",
        {WholeCell(NeededSession().Branch()), TextCell(sessionID), SmsTimeCell(sendDate), TextCell(account.Originator),
            TextCell(account.UserName), TextCell(reference), SmsTimeCell(QDateTime::currentDateTime()),
            TextCell(serviceSession), TextCell(list.Text())}));
    for (int i = 0; TSMSBucketElement * message : fresh)
        message->IncKeyNo = keys.Integer("INCKEYNO", i++);
}

static void OnSMSResponseReceived(const TSMSResponseData& reply)
{
    // The row's state becomes 1 only if the error code arrives as null, while the log row is
    // written for either outcome. PostgreSQL runs the update although the insert never refers to
    // it.
    Database().run(R"(
        with accepted as (update smstra set durum = 1 where inckeyno = $1 and $2::text is null)
        insert into smslog (trainckeyno, errorcode, respmessage, queueid, contactcount, messagecount, blacklistcount,
            zombiecount, response)
        values ($1, $2, $3, $4, $5, $6, $7, $8, $9))",
        {WholeCell(reply.FTraInckeyNo), TextCell(reply.FErrorCode), TextCell(reply.FResponseMsg),
            WholeCell(reply.FQueueId), WholeCell(reply.FContactCount), WholeCell(reply.FMessageCount),
            WholeCell(reply.FBlacklistCount), WholeCell(reply.FZombieCount), TextCell(reply.FResponseText)});
}

static QString RefusalText(const TSMSBucketElement& message, const TSMSResponseData& reply)
{
    // An unreadable answer has no message or useful code of its own, so a general text stands in
    // for them.
    return message.PhoneNumber + ": "
        + (message.State == TSMSState::Unconfirmed ? Msg(33409, "The answer of the service could not be read.")
                                                   : reply.FResponseMsg + " (" + reply.FErrorCode + ')');
}

void SMSKopru::Send(TSMSSending how)
{
    // Counted once, before sending changes the states, so the total in the window stays fixed.
    const auto total = std::ranges::count(bucket, TSMSState::Waiting, &TSMSBucketElement::State);
    const auto progress = [total](int sent) {
        return QString("Mesaj(lar) gönderiliyor...  %1/%2").arg(sent).arg(total);
    };
    std::optional<TWaitDialog> window;
    if (how.ShowFrm)
        window.emplace(progress(0));
    // Logging in comes first: a refused login then leaves no rows behind, and WriteRows needs the
    // session number. The logout follows on every way out of this method.
    SMS3Bridge bridge(account);
    try {
        if (how.VTKaydet)
            WriteRows(bridge.SessionID());
    } catch (const EKorDataBaseError& error) {
        // Nothing has been sent at this point, so the whole bucket still waits and can be tried
        // again.
        RaiseWarning(QString("Hata oluştu ") + error.what());
    }
    QStringList failures;
    try {
        for (int sent = 0; TSMSBucketElement & message : bucket) {
            if (message.State != TSMSState::Waiting)
                continue;
            if (window)
                window->SetWaitMessage(progress(++sent));
            const TSMSResponseData reply = bridge.WriteMessage(message, sendDate);
            // Logged before the next message goes out, so a later failure cannot lose this answer.
            OnSMSResponseReceived(reply);
            if (message.State != TSMSState::Accepted)
                failures += RefusalText(message, reply);
        }
    } catch (const std::runtime_error& error) {  // the rest waits
        // Put first so that the cause of the stop survives the cut to 15 lines below.
        failures.prepend(error.what());
    }
    if (!failures.isEmpty())
        RaiseWarning("Mesajlar Vumo Servise'e iletilemedi. " + failures.mid(0, 15).join("\r\n"));
}

void SMSKopru::MesajlariGonder(TSMSSending how)
{
    // Accepted messages go, and so do unconfirmed ones, since they may have arrived. Only those
    // that surely did not leave, or were refused, remain.
    std::erase_if(bucket, [](const TSMSBucketElement& message) { return message.State != TSMSState::Waiting; });
    if (bucket.empty())
        return;
    if (!Database().inTransaction())
        return Send(how);
    // The copy keeps the messages alive until the commit, even if this object is gone by then. Its
    // results do not come back here: what is refused after the commit stays in the copy.
    AfterCommit([later = std::make_shared<SMSKopru>(*this), how] { later->Send(how); });
    // Otherwise another call before the commit would hand on the same messages a second time.
    bucket.clear();
}

// ---- Questions

static QDateTime DeliveryTime(const QString& text)
{
    // ISO text is tried first. For the other form only the first 16 characters are read, so
    // seconds after the minutes do no harm.
    const QDateTime iso = QDateTime::fromString(text.trimmed(), Qt::ISODate);
    return iso.isValid() ? iso.toLocalTime() : QDateTime::fromString(text.trimmed().left(16), "dd.MM.yyyy HH:mm");
}

int SMSKopru::MesajDurumSorgulaEx(const QDateTime& first, const QDateTime& last) const
{
    // If no sending of this account falls into the period, the login to the service is spared.
    const auto sent = Database().run("Select 1 From SMSMAS Where GONDERILDIGITARIH Between $1 And $2"
                                     " And YEDEK9 Is Not Null And PACKAGEUSERNAME = $3 Limit 1",
        {SmsTimeCell(first), SmsTimeCell(last), TextCell(account.UserName)});
    if (!sent->rows())
        return 0;
    const QString update = "Update SMSTRA Set DURUM = %1, ILETILMETARIHI = %2"
                           " Where INCKEYNO In (Select TRAINCKEYNO From SMSLOG Where QUEUEID = %3)";
    std::vector<std::string> updates;
    // Reports with queue number 0 or a status outside the four listed are passed over. The result
    // counts the updates issued, not the rows they changed.
    for (const TSMSReportData& report : SMS3Bridge(account).GetReportEx(first, last))
        if (report.FQueueId && QList{-10, -1, 0, 1}.contains(report.FStatus))
            updates.push_back(Sql(update, report.FStatus,
                SqlPiece{DateTimeToLocalStr(DeliveryTime(report.FDeliveryDate))}, report.FQueueId)
                                  .toStdString());
    if (!updates.empty())
        Database().runMany(updates);
    return int(updates.size());
}

int SMSKopru::KontorSayisiAl() const
{
    try {
        // The temporary bridge logs in, asks and logs out within this one line.
        return SMS3Bridge(account).GetCredit();
    } catch (const EKorvanWarning& error) {
        RaiseWarning(BuildServiceError("Kredi bilgileri sorgulama sırasında hata oluştu.", error));
    }
}
