/*
 * Stores notifications, delivers them to a user and lists them, with the work of each step done
 * inside a single SQL statement. A message has one row of its own, one row for each recipient and
 * one for each attachment; the recipient's row carries the stamps for arrival and reading, from
 * which the counts are taken. Storing and marking as read also send a wake-up on
 * kNotificationChannel, which PostgreSQL delivers at commit. Whether a message is due is judged by
 * the caller's time, while the stamps are the server's now().
 */
#include "suite/notifications/inbox.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/ui/notify/notification.h"
#include "module/ui/notify/session_info.h"
#include "platform/system/secrets.h"
#include "platform/system/suite_libraries.h"

static db::Cell MomentCell(const QDateTime& time) { return TextCell(RecordDateText(time)); }

// The new id passes from the first insert to the other two, so the three tables are filled
// together or not at all. PostgreSQL runs the attachments part to its end although the final
// select does not read it. A person named twice gets one row: branches 3 and 1 become branch 1.
// With an empty list the second half of the union takes every user whose number is above 0, with
// branch 0.
static void InsertNotification(const TNotificationMessage& message)
{
    // Both lists travel as one JSON parameter each, so the statement stays the same for any number
    // of entries.
    const TJsonArray recipients = TJsonArray::Of(message.RecipentList, &TNotificationRecipient::ToJson);
    const TJsonArray attachments = TJsonArray::Of(message.AttachmentList, &TNotificationAttachment::ToJson);
    // The wake-up names up to 500 recipients; from 501 on it is empty, which means everybody. 500
    // numbers of ten digits with their commas take 5501 bytes, below PostgreSQL's limit of 8000
    // for a payload. An attachment's data is stored as the bytes of its Base64 text, not decoded.
    Database().run(R"(
        with message as (
            insert into korvan.tblnotifications (ssouserid, title, message, type, releasedate, vumonotificationid,
                company, messageguid)
            values ($1, $2, $3, $4, $5, $6, $7, $8) returning id),
        recipients as (
            insert into korvan.tblrecipients (notificationid, ssouserid, branchcode)
            select id, person, min(branch) from message, (
                select (r->>'SSOUSERID')::int person, (r->>'BRANCHCODE')::int branch from json_array_elements($9::json) r
                union all
                select ssouserid, 0 from tblkullanp where json_array_length($9::json) = 0 and ssouserid > 0) chosen
            group by id, person returning ssouserid),
        attachments as (
            insert into korvan.tblnotifyattachment (notificationid, description, type, filetype, data)
            select id, nullif(a->>'DESCRIPTION', ''), (a->>'TYPE')::int, nullif(a->>'FILETYPE', ''),
                convert_to(a->>'Base64Data', 'UTF8')
            from message, json_array_elements($10::json) with ordinality list (a, place) order by place)
        select pg_notify($11, case when count(*) > 500 then '' else ',' || string_agg(ssouserid::text, ',') || ',' end)
        from recipients)",
        {WholeCell(message.SsoUserID), TextCell(message.Title), TextCell(message.Msg), WholeCell(message.NotifyTYPE),
            MomentCell(message.RealeseDate), WholeCell(message.VumoNotificationID),
            TextCell(message.Company.isEmpty() ? NotificationCompany() : message.Company), TextCell(message.MsgGuid),
            TextCell(recipients.Text()), TextCell(attachments.Text()), kNotificationChannel});
}

void StoreNotification(const TNotificationMessage& message)
{
    if (!message.ID)
        return InsertNotification(message);
    // If the insert fails, the old message stays. The insert names no id, so the replacement gets
    // a new one and an id kept from before no longer finds it.
    db::Transaction transaction(Database());
    message.Delete();
    InsertNotification(message);
    transaction.commit();
}

static QString ReadableTitle(const QString& stored) { return IsEncipheredSecret(stored) ? QString("…") : stored; }

// All three answers come from the rows as they stood before the update. Say it is 11:00 and unread
// messages were released at 9:00 and 10:00, the first already stamped, with another due at 12:00:
// unread is 2, newest is the title of the 10:00 one and due is 12:00. A second call still counts 2
// but has no newest title. A message without a company belongs to every company.
TInboxNews ReceiveNotifications(int user, const QDateTime& now)
{
    const CachedRows row(Database().run(R"(
        with unread as (
            select r.id, r.recipientdate, n.releasedate, n.title from korvan.tblrecipients r
            join korvan.tblnotifications n on n.id = r.notificationid
            where r.ssouserid = $1 and r.readdate is null and coalesce(n.company, $3) = $3),
        arrived as (
            update korvan.tblrecipients r set recipientdate = now() from unread u
            where r.id = u.id and r.recipientdate is null and u.releasedate <= $2 returning r.id, u.title)
        select (select count(*) from unread where releasedate <= $2) unread,
            (select title from arrived order by id desc limit 1) newest,
            (select min(releasedate) from unread where releasedate > $2) due)",
        {WholeCell(user), MomentCell(now), TextCell(NotificationCompany())}));
    return {row.Integer("UNREAD"), ReadableTitle(row.Text("NEWEST")), row.Date("DUE")};
}

// Reading also fills a missing arrival stamp, so nothing is ever read but not received. The final
// select takes one row of those marked: several messages cause one wake-up, and a call that marks
// nothing causes none. The limit does not cut the update short.
void MarkNotificationsRead(int user, const QDateTime& now, int notification)
{
    Database().run(R"(
        with marked as (
            update korvan.tblrecipients r set readdate = now(), recipientdate = coalesce(recipientdate, now())
            from korvan.tblnotifications n
            where n.id = r.notificationid and r.ssouserid = $1 and r.readdate is null and n.releasedate <= $2
                and $3 in (0, n.id) and coalesce(n.company, $5) = $5
            returning 1)
        select pg_notify($4, ',' || $1::int || ',') from marked limit 1)",
        {WholeCell(user), MomentCell(now), WholeCell(notification), kNotificationChannel,
            TextCell(NotificationCompany())});
}

// Yields the same column names as kSentRows, so ListNotifications can wrap either. A received
// message counts as one recipient who has it, and seen is 1 or 0.
static const char* const kReceivedRows = R"(
    select n.*, 1 recipients, 1 received, (r.readdate is not null)::int seen,
        (select min(kullanici_isim) from tblkullanp u where u.ssouserid = n.ssouserid) party
    from korvan.tblrecipients r join korvan.tblnotifications n on n.id = r.notificationid
    where r.ssouserid = %1 and n.releasedate <= %2 and coalesce(n.company, %4) = %4
    order by r.notificationid desc limit %3)";

// What the program sends in a user's name is not among his own.
static const char* const kSentRows = R"(
    select n.*, r.* from (
        select * from korvan.tblnotifications where ssouserid = %1 and type = %2 and coalesce(company, %4) = %4
        order by id desc limit %3) n,
    lateral (
        select count(*) recipients, count(recipientdate) received, count(readdate) seen,
            string_agg((select min(kullanici_isim) from tblkullanp u where u.ssouserid = r.ssouserid), ', ') party
        from korvan.tblrecipients r where r.notificationid = n.id) r)";

std::vector<TInboxRow> ListNotifications(int user, TInboxFolder folder, const QDateTime& now, int most)
{
    // Only the received folder is held to the release date; a sender also sees what is still
    // waiting.
    const QString found = folder == TInboxFolder::Received
        ? Sql(kReceivedRows, user, RecordDateText(now), most, NotificationCompany())
        : Sql(kSentRows, user, int(ntMessage), most, NotificationCompany());
    // The limit already applies inside the wrapped query, so attachments are counted for the
    // listed rows only. The order is given again because an outer select does not promise to keep
    // the inner one.
    const CachedRows rows(Database().run(
        Sql("select id, releasedate, party, type, title, company, recipients, received, seen, (select count(*) from"
            " korvan.tblnotifyattachment a where a.notificationid = m.id) files from (%1) m order by id desc",
            SqlPiece{found})
            .toStdString()));
    std::vector<TInboxRow> list;
    for (int i = 0; i < rows.RowCount(); i++)
        list.push_back({rows.Integer("ID", i), rows.Date("RELEASEDATE", i), rows.Text("PARTY", i),
            TNotificationMessage{.NotifyTYPE = uint8_t(rows.Integer("TYPE", i))}.NotifyTypeStr(),
            ReadableTitle(rows.Text("TITLE", i)), rows.Text("COMPANY", i), rows.Integer("FILES", i),
            rows.Integer("RECIPIENTS", i), rows.Integer("RECEIVED", i), rows.Integer("SEEN", i)});
    return list;
}

// Nothing reads the value; its initialiser is there to run the registration when the library is
// loaded.
[[maybe_unused]] static const bool inboxRegistered = [] {
    RegisterExport<TBildirimAl>("Bildirim", "BildirimAl",
        [](TBasisClass&, const TNotificationMessage& message) { StoreNotification(message); });
    return true;
}();
