// A short message for a user of the suite's mobile application.
#pragma once
#include <QDateTime>
#include <optional>

enum class TNotificationPriorty : uint8_t { Low, Normal, High, Urgent };
enum class TNotificationStatus : uint8_t { UnRead, Read };
enum class TNotificationType : uint8_t { Customer, Stock, Order, Info, Workflow, Custom };

struct TNotificationDocument {
    QString DOCUMENT_ID, DOCUMENT_NO, DOCUMENT_TYPE;
};

struct TMobilNotificationMessage {
    QString ID{}, SSOUSERID{};  // the second: of the recipient
    QString COMPANY{};          // empty: the session's
    QDateTime DATE = QDateTime::currentDateTime();
    QString DESCRIPTION{};
    TNotificationPriorty PRIORITY = TNotificationPriorty::Normal;
    TNotificationStatus STATUS = TNotificationStatus::UnRead;
    TNotificationType NOTIF_TYPE = TNotificationType::Customer;
    QString PDF_FILENAME{};  // as MakeMobileNotificationPdf names it
    std::optional<TNotificationDocument> DOCUMENT{};

    QString Serialize() const;
    void DoSend() const;  // after the commit, where a transaction is open; raises when the service does not take it
};

// The page as a PDF in the folder "MobilBildirim", where the service fetches it. Answers its name without ".pdf";
// empty when it could not be made.
QString MakeMobileNotificationPdf(const QString& html);
