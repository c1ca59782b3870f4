/*
 * Builds messages for users of the suite, turns them into JSON and back, and sends them by one of
 * two roads. BuildNotificationMessage and SendNotification both go through Notify, which reads the
 * recipients, adds the link and calls DoSend. DoSend gives a copy to AfterCommit, and Protocol
 * decides whether that copy goes to the "Bildirim" export or as JSON to the web service. The
 * reading functions use the same keys as the writing ones, so a key must be changed on both sides.
 */
#include "module/ui/notify/notification.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/switches.h"
#include "module/core/text/text.h"
#include "module/data/cards/users_directory.h"
#include "module/ui/links/form_link.h"
#include "module/ui/mail/recipients.h"
#include "module/ui/notify/session_info.h"
#include "module/ui/services/after_commit.h"
#include "module/ui/services/json_client.h"
#include "platform/system/suite_libraries.h"
#include <QJsonArray>

QString TNotificationMessage::NewMsgGuid() { return NewGuidText(); }
TNotificationMessage TNotificationMessage::NewMessage()
{
    return {.Company = NotificationCompany(), .SsoUserID = GetSSOUserId()};
}
QString NotificationCompany() { return NeededSession().State().DatabaseName; }

TNotificationRecipient& TNotificationMessage::AddNewRecipient(int ssoUserId)
{
    // The reference points into the vector, and the next recipient added may make it invalid.
    // NotificationId takes the ID of this moment, which is 0 for a message that is not stored yet.
    return RecipentList.emplace_back(TNotificationRecipient{.SSOUserId = ssoUserId, .NotificationId = ID});
}

TNotificationAttachment& TNotificationMessage::AddNewAttacment()
{
    // As with recipients, the reference holds only until the next attachment is added.
    return AttachmentList.emplace_back(TNotificationAttachment{.NotificationId = ID});
}

QString TNotificationMessage::NotifyTypeStr() const
{
    switch (NotifyTYPE) {
    case 100:
    case 101:
    case 102:
    // The leading colons are needed: inside this class Msg is the text of the message and hides
    // the function.
    case 103: return ::Msg(-6171, "Scheduled task");
    case 104: return ::Msg(-6173, "Task error");
    case ntMessage: return ::Msg(-6147, "Message");
    case ntOtherProduct: return ::Msg(-6145, "Announcement");
    case 202: return ::Msg(-6159, "Warning");
    case ntApproval: return ::Msg(-6299, "Approval");
    case ntOperation: return ::Msg(-6350, "Operation");
    case ntMailResult: return ::Msg(-6785, "E-mail result");
    default: return {};
    }
}

QString TNotificationMessage::UserName() const
{
    // An ID from the other product goes before any sender number.
    if (VumoNotificationID > 0)
        return "Vumo";
    const TKullanPEngine users({.everyBranch = true});
    const TKullanP* sender = SsoUserID > 0 ? users.FindUserBySSOUserId(SsoUserID) : nullptr;
    return sender ? sender->KULLANICI_ISIM : QString();
}

// ---- JSON

TJson TNotificationRecipient::ToJson() const
{
    TJsonObject json{
        {"ID", Id}, {"NOTIFICATIONID", NotificationId}, {"SSOUSERID", SSOUserId}, {"BRANCHCODE", BranchCode}};
    // A date that is not set is left out, so a recipient without RECIPIENTDATE has not received
    // the message yet.
    if (RecipientDate.isValid())
        json.Add("RECIPIENTDATE", RecordDateText(RecipientDate));
    if (ReadDate.isValid())
        json.Add("READDATE", RecordDateText(ReadDate));
    return json;
}

TNotificationRecipient TNotificationRecipient::FromJson(const QJsonValue& json)
{
    // A missing key reads as 0 or as an empty text and raises nothing.
    return {.SSOUserId = json["SSOUSERID"].toInt(),
        .BranchCode = json["BRANCHCODE"].toInt(),
        .RecipientDate = DateOfIsoText(json["RECIPIENTDATE"].toString()),
        .Id = json["ID"].toInt(),
        .NotificationId = json["NOTIFICATIONID"].toInt(),
        .ReadDate = DateOfIsoText(json["READDATE"].toString())};
}

TJson TNotificationAttachment::ToJson() const
{
    // Data is written as it stands: for a hyperlink, "Base64Data" holds the plain address.
    return TJsonObject{{"ID", Id}, {"NOTIFICATIONID", NotificationId}, {"Base64Data", Data},
        {"DESCRIPTION", Description}, {"TYPE", int(AttachmentType)}, {"FILETYPE", AttacmentExtension},
        {"FILENAME", FileName}};
}

TNotificationAttachment TNotificationAttachment::FromJson(const QJsonValue& json)
{
    return {.AttachmentType = TNotificationAttachmentType(json["TYPE"].toInt()),
        .Id = json["ID"].toInt(),
        .NotificationId = json["NOTIFICATIONID"].toInt(),
        .Data = json["Base64Data"].toString(),
        .Description = json["DESCRIPTION"].toString(),
        .FileName = json["FILENAME"].toString(),
        .AttacmentExtension = json["FILETYPE"].toString()};
}

QString TNotificationMessage::Serialize()
{
    // This changes the object itself, so a const message has to be copied before it can be
    // serialized.
    if (Title.isEmpty())
        Title = ::Msg(-6119, "Notification");
    return TJsonObject{{"ID", ID}, {"TITLE", Title}, {"MESSAGE", Msg}, {"TYPE", NotifyTYPE},
        {"RELEASEDATE", RecordDateText(RealeseDate)}, {"SSOUSERID", SsoUserID}, {"COMPANY", Company},
        {"VUMONOTIFICATIONID", VumoNotificationID}, {"MESSAGEGUID", MsgGuid}, {"EXTERNALID", ExternalId},
        {"SILENT", SILENT}, {"RECIPENTS", TJsonArray::Of(RecipentList, &TNotificationRecipient::ToJson)},
        {"ATTACMENTS", TJsonArray::Of(AttachmentList, &TNotificationAttachment::ToJson)},
        {"EXTERNALOBJECT", ExternalObject}}
        .Text();
}

TNotificationMessage TNotificationMessage::Deserialize(const QString& text)
{
    const QJsonValue json = ParseJson(text);
    // Protocol is not part of the JSON, so a message read back has the default, useWebSocket. The
    // cast of the type keeps the low 8 bits: 456 would become 200.
    TNotificationMessage message{.ID = json["ID"].toInt(),
        .Company = json["COMPANY"].toString(),
        .RealeseDate = DateOfIsoText(json["RELEASEDATE"].toString()),
        .Msg = json["MESSAGE"].toString(),
        .Title = json["TITLE"].toString(),
        .VumoNotificationID = json["VUMONOTIFICATIONID"].toInt(),
        .NotifyTYPE = uint8_t(json["TYPE"].toInt()),
        .SsoUserID = json["SSOUSERID"].toInt(),
        .MsgGuid = json["MESSAGEGUID"].toString(),
        .ExternalId = json["EXTERNALID"].toInt(),
        .ExternalObject = json["EXTERNALOBJECT"],
        .SILENT = json["SILENT"].toBool()};
    // The number of the message replaces whatever NOTIFICATIONID the entry carried, so children
    // always point to their own message.
    for (const QJsonValue each : json["RECIPENTS"].toArray())
        message.RecipentList.emplace_back(TNotificationRecipient::FromJson(each)).NotificationId = message.ID;
    for (const QJsonValue each : json["ATTACMENTS"].toArray())
        message.AttachmentList.emplace_back(TNotificationAttachment::FromJson(each)).NotificationId = message.ID;
    return message;
}

// ---- Sending

static void PostToNotificationService(TNotificationMessage message)
{
    QString host = GetNotificationHost();
    if (host.isEmpty())
        host = NeededServiceSetting("NOTIFICATION", "HOST");
    // The service listens one port above the configured one: 8000 gives 8001.
    const QString address = QString("http://%1:%2/api/Notification/Post").arg(host).arg(GetNotificationPort() + 1);
    // Serialize may fill in the title, which is why this function takes the message by value: the
    // copy held for the commit is const.
    VRestClient().POST2JSON(address, message.Serialize(), "Trustedkey:" + BuildTrustedKey());
}

void TNotificationMessage::DoSend()
{
    // Filled before the copy is made, so this object and the message that goes out bear the same
    // GUID.
    if (MsgGuid.isEmpty())
        MsgGuid = NewMsgGuid();
    // Needed here as well as in Serialize, because the road through the "Bildirim" export passes
    // the object on without serializing it.
    if (Title.isEmpty())
        Title = ::Msg(-6119, "Notification");
    // A copy is captured because the call may come only after the commit, when the original, such
    // as the local one in Notify, is gone.
    AfterCommit([message = *this] {
        if (message.Protocol == useWebApi)
            PostToNotificationService(message);
        else if (const auto receive = GetModuleDLLProc<TBildirimAl>("Bildirim", "BildirimAl"))
            receive(NeededSession(), message);
    });
}

static void Notify(
    const QString& title, const QString& text, const QString& users, uint8_t type, const TKorFormLink* link)
{
    TNotificationMessage message{.Company = NotificationCompany(), .Msg = text, .Title = title, .NotifyTYPE = type};
    // "12; 15;-1" gives the recipients 12 and 15: parts are trimmed, and numbers not above 0 are
    // skipped. A part that is no number raises before anything is sent, so the valid ones get
    // nothing either.
    for (const QString& user : users.split(';', Qt::SkipEmptyParts)) {
        bool isNumber = false;
        const int number = user.trimmed().toInt(&isNumber);
        if (!isNumber)
            RaiseWarning(Msg(33410, "Not the number of a user").arg(user));
        if (number > 0)
            message.AddNewRecipient(number);
    }
    // A message without recipients goes to everybody, so a list that came out empty must stop
    // here.
    if (message.RecipentList.empty())
        return;
    message.SsoUserID = GetSSOUserId();
    // A null or invalid link is left out, and the message still goes.
    if (link && link->isValid())
        message.AttachmentList.push_back(AttachmentOfLink(*link));
    message.DoSend();
}

void BuildNotificationMessage(
    const QString& title, const QString& text, TIcIslemTipi kind, uint8_t notifyType, const TKorFormLink* link)
{
    const QString mark = "[ " + NotificationCompany() + " ]";
    // For the company "DEMO", "Order" becomes "Order [ DEMO ]". A title that already has the mark
    // keeps it once.
    Notify(title.contains(mark) ? title : title + ' ' + mark, text, GetNotifiedUsers(kind), notifyType, link);
}

void SendNotification(const QString& title, const QString& text, const QString& ssoUserIdText, uint8_t notifyType,
    const TKorFormLink* link)
{
    // The title goes out unmarked here. The text may also name several users parted by ";", since
    // Notify splits it.
    Notify(title, text, ssoUserIdText, notifyType, link);
}
