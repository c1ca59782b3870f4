// A message to users of the suite, with files and links.
#pragma once
#include "module/ui/mail/operation_kinds.h"
#include "platform/system/json.h"
#include <QJsonObject>
class TBasisClass;
struct TKorFormLink;

enum TNotifyType : uint8_t {
    ntMessage = 200,
    ntOtherProduct = 201,
    ntApproval = 203,
    ntOperation = 204,
    ntMailResult = 205
};
enum TNotificationMsgSendProtocol : uint8_t { useWebSocket, useWebApi };  // through the shell, through the service
enum class TNotificationAttachmentType : uint8_t { HyperLink, KorvanLink, Binaryfile, ClibBoardData };
enum TNotificationParts : uint8_t { npAll = 0, npHeadOnly = 1, npRecipients = 2, npAttachments = 4 };

struct TNotificationRecipient {
    int SSOUserId = 0, BranchCode = 0;
    QDateTime RecipientDate{};  // when his shell got it
    int Id = 0, NotificationId = 0;
    QDateTime ReadDate{};

    TJson ToJson() const;
    static TNotificationRecipient FromJson(const QJsonValue& json);
    // These stamp the stored row, and leave the object as it is.
    void UpdateRecipientDate() const;
    void UpdateRecipientReadDate() const;
};

struct TNotificationAttachment {
    TNotificationAttachmentType AttachmentType = TNotificationAttachmentType::HyperLink;
    int Id = 0, NotificationId = 0;
    QString Data{};  // the address of a hyperlink, else the file in Base64
    QString Description{}, FileName{}, AttacmentExtension{};

    TJson ToJson() const;
    static TNotificationAttachment FromJson(const QJsonValue& json);
    void InsertFile(const QString& file, TNotificationAttachmentType kind);  // raises above 5 MB
    QString DecodeToFile() const;                                            // a new temporary file
    // Opens a web address, a program of the suite or a document. Any other file might run, and is only offered for
    // saving.
    void Execute() const;
};

TNotificationAttachment AttachmentOfLink(const TKorFormLink& link);  // described by its first value

struct TNotificationMessage {
    int ID = 0;  // 0 until it is stored
    QString Company{};
    QDateTime RealeseDate = QDateTime::currentDateTime();  // nobody gets it earlier
    QString Msg{}, Title{};
    int VumoNotificationID = 0;  // above 0: it came from the other product
    uint8_t NotifyTYPE = ntMessage;
    int SsoUserID = 0;                                   // of the sender
    std::vector<TNotificationRecipient> RecipentList{};  // none: everybody
    std::vector<TNotificationAttachment> AttachmentList{};
    QString MsgGuid = NewMsgGuid();
    int ExternalId = 0;
    QJsonValue ExternalObject{};
    bool SILENT = false;
    TNotificationMsgSendProtocol Protocol = useWebSocket;

    static TNotificationMessage NewMessage();  // from the session's user and company
    TNotificationRecipient& AddNewRecipient(int ssoUserId = 0);
    TNotificationAttachment& AddNewAttacment();
    QString NotifyTypeStr() const;
    QString UserName() const;  // of the sender

    QString Serialize();  // an empty title becomes the usual one
    static TNotificationMessage Deserialize(const QString& text);
    void DoSend();               // after the commit, where a transaction is open
    bool ShowUI(bool readOnly);  // true: the user sent it

    // Stored messages (notification_tables.cpp)
    static TNotificationMessage GetNotificationMessageById(int id, int parts = npAll);  // raises when it is gone
    static std::vector<TNotificationMessage> GetNotificationList(const QString& sql, int parts = npAll);  // gives "ID"
    void GetAttacments();
    void Delete() const;  // with recipients and attachments; raises once somebody has received it
private:
    static QString NewMsgGuid();
};

// To the users who asked to hear of that kind of deed. The title names the company.
void BuildNotificationMessage(const QString& title, const QString& text, TIcIslemTipi kind,
    uint8_t notifyType = ntOperation, const TKorFormLink* link = nullptr);
// To one user; nothing for an empty text, or for the -1 of a user without a number.
void SendNotification(const QString& title, const QString& text, const QString& ssoUserIdText,
    uint8_t notifyType = ntOperation, const TKorFormLink* link = nullptr);
QString NotificationCompany();  // as messages name the session's

using TBildirimAl = void(TBasisClass&, const TNotificationMessage&);  // export of the receiving side, "Bildirim"
