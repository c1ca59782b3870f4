// Stored notifications. The tables are common to all companies, each of which counts its users from 1: every statement
// asks for the company, too. What other programs of the suite announce may name none.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/ui/notify/notification.h"
#include "platform/base/errors.h"
#include "platform/database/sql_text.h"
#include "platform/system/code_page.h"
#include "platform/system/secrets.h"

// The time comes from the database server, so stamps made on different computers follow one clock.
static const SqlText kServerTime({.mssql = "GETDATE()", .oracle = "SYSDATE", .pg = "now()"});

// The column's name becomes part of the statement itself, not a value, so it has to be a constant
// of the program, as in the two calls below.
static void StampRecipient(int row, const char* column)
{
    // A recipient that has no row yet carries no positive number, and there is nothing to stamp.
    if (row > 0)
        Database().run(Sql("Update KORVAN.TBLRECIPIENTS Set %1 = %2 Where ID = %3", SqlPiece{column},
            SqlPiece{kServerTime.For(Database().kind())}, row)
                           .toStdString());
}
void TNotificationRecipient::UpdateRecipientDate() const { StampRecipient(Id, "RECIPIENTDATE"); }
void TNotificationRecipient::UpdateRecipientReadDate() const { StampRecipient(Id, "READDATE"); }

// The other product stores its texts enciphered, and those of its announcements as UTF-8, a character for each byte.
static QString OtherProductsText(const QString& stored, uint8_t type)
{
    // Deciphering comes first, because the bytes can be judged only in the plain text.
    const QString text = IsEncipheredSecret(stored) ? DecipherSecret(stored) : stored;
    const QByteArray bytes = ToAnsi(text);
    // The text is read as UTF-8 if its bytes are valid UTF-8 and lead back to exactly the same
    // text, which shows that ToAnsi lost no character. In a Western or Turkish code page "Ã¼"
    // gives the bytes C3 BC and so becomes "ü"; a lone "ü" is no valid UTF-8 and stays.
    return type == ntOtherProduct && bytes.isValidUtf8() && FromAnsi(bytes) == text ? QString::fromUtf8(bytes) : text;
}

TNotificationMessage TNotificationMessage::GetNotificationMessageById(int id, int parts)
{
    // The head is repeated on a row for each recipient. The outer join keeps a notification
    // without recipients: it gives one row whose RID is null. A null COMPANY counts as the
    // session's own company.
    const CachedRows rows(Database().run(
        "Select N.SSOUSERID NSSOUSERID, TITLE, MESSAGE, TYPE, RELEASEDATE, VUMONOTIFICATIONID, COMPANY, MESSAGEGUID,"
        " R.ID RID, BRANCHCODE, R.SSOUSERID RSSOUSERID, RECIPIENTDATE, READDATE From KORVAN.TBLNOTIFICATIONS N"
        " Left Outer Join KORVAN.TBLRECIPIENTS R On R.NOTIFICATIONID = N.ID"
        " Where N.ID = $1 And Coalesce(N.COMPANY, $2) = $2 Order By R.ID",
        {WholeCell(id), TextCell(NotificationCompany())}));
    // A notification of another company ends here too, with the same words.
    if (!rows.Found())
        RaiseWarning(::Msg(33413, "The notification has been deleted."));
    TNotificationMessage message{.ID = id,
        .Company = rows.Text("COMPANY"),
        .RealeseDate = rows.Date("RELEASEDATE"),
        .Msg = rows.Text("MESSAGE"),
        .Title = rows.Text("TITLE"),
        .VumoNotificationID = rows.Integer("VUMONOTIFICATIONID"),
        .NotifyTYPE = uint8_t(rows.Integer("TYPE")),
        .SsoUserID = rows.Integer("NSSOUSERID"),
        .MsgGuid = rows.Text("MESSAGEGUID")};
    // npAll is compared as a whole, the other parts are tested as bits that can be combined.
    if (parts == npAll || parts & npAttachments)
        message.GetAttacments();
    // Without the test for null, a notification that has no recipients would get one made of empty
    // values.
    if ((parts == npAll || parts & npRecipients) && !rows.IsNull("RID"))
        for (int i = 0; i < rows.RowCount(); i++)
            message.RecipentList.push_back({rows.Integer("RSSOUSERID", i), rows.Integer("BRANCHCODE", i),
                rows.Date("RECIPIENTDATE", i), rows.Integer("RID", i), id, rows.Date("READDATE", i)});
    // Other notifications keep their texts exactly as stored.
    if (message.VumoNotificationID > 0 || message.NotifyTYPE == ntOtherProduct) {
        message.Msg = OtherProductsText(message.Msg, message.NotifyTYPE);
        message.Title = OtherProductsText(message.Title, message.NotifyTYPE);
    }
    return message;
}

// The statement has to yield a column ID; its other columns are not read. Each notification is
// then loaded by itself, so 50 rows cost at least 50 further statements.
std::vector<TNotificationMessage> TNotificationMessage::GetNotificationList(const QString& sql, int parts)
{
    const CachedRows rows(Database().run(sql.toStdString()));
    std::vector<TNotificationMessage> messages;
    for (int i = 0; i < rows.RowCount(); i++)
        messages.push_back(GetNotificationMessageById(rows.Integer("ID", i), parts));
    return messages;
}

void TNotificationMessage::GetAttacments()
{
    const CachedRows rows(Database().run(
        "Select * From KORVAN.TBLNOTIFYATTACHMENT Where NOTIFICATIONID = $1 Order By ID", {WholeCell(ID)}));
    // Cleared, so that a second call does not double the list.
    AttachmentList.clear();
    for (int i = 0; i < rows.RowCount(); i++)
        AttachmentList.push_back({.AttachmentType = TNotificationAttachmentType(rows.Integer("TYPE", i)),
            .Id = rows.Integer("ID", i),
            .NotificationId = ID,
            .Data = rows.Text("DATA", i),
            .Description = rows.Text("DESCRIPTION", i),
            .AttacmentExtension = rows.Text("FILETYPE", i)});
}

void TNotificationMessage::Delete() const
{
    // Opened if the caller has no transaction, and committed at the end just in that case. A
    // caller's transaction stays open, and he decides about it.
    std::optional<db::Transaction> own;
    if (!Database().inTransaction())
        own.emplace(Database());
    GetNotificationMessageById(ID, npHeadOnly);  // or it is another company's
    // Locked, so that no shell receives it meanwhile.
    const CachedRows recipients(Database().run(
        "Select RECIPIENTDATE From KORVAN.TBLRECIPIENTS Where NOTIFICATIONID = $1 Order By ID For Update",
        {WholeCell(ID)}));
    // A single recipient with a date is enough to refuse the deletion.
    for (int i = 0; i < recipients.RowCount(); i++)
        if (!recipients.IsNull("RECIPIENTDATE", i))
            RaiseWarning(::Msg(-6132, "A notification that somebody has received"));
    // The dependent rows go first and the head last, so no attachment or recipient points to a
    // notification that is gone.
    const std::string deletions[] = {
        Sql("Delete From KORVAN.TBLNOTIFYATTACHMENT Where NOTIFICATIONID = %1", ID).toStdString(),
        Sql("Delete From KORVAN.TBLRECIPIENTS Where NOTIFICATIONID = %1", ID).toStdString(),
        Sql("Delete From KORVAN.TBLNOTIFICATIONS Where ID = %1", ID).toStdString()};
    Database().runMany(deletions);
    if (own)
        own->commit();
}
