// The notifications of one user, known by his single sign-on number. The time is the caller's.
#pragma once
#include "module/ui/notify/notification.h"

inline constexpr char kNotificationChannel[] = "korvan_bildirim";  // carries ",3,7,", or nothing for everybody

// A message that is stored already and not yet released is replaced. Without recipients every user gets it.
void StoreNotification(const TNotificationMessage& message);

struct TInboxNews {
    int unread = 0;
    QString newest;         // title of the last one that has arrived just now
    QDateTime nextRelease;  // of those that are not due yet
};
TInboxNews ReceiveNotifications(int user, const QDateTime& now);  // stamps what is due as received; one statement
void MarkNotificationsRead(int user, const QDateTime& now, int notification = 0);  // 0: all that are due

struct TInboxRow {
    int id = 0;
    QDateTime date;
    QString party;  // the sender; of one that was sent, its recipients
    QString kind, title, company;
    int attachments = 0;
    int recipients = 0, received = 0, read = 0;
};
enum class TInboxFolder : uint8_t { Received, Sent };
// The newest first.
std::vector<TInboxRow> ListNotifications(int user, TInboxFolder folder, const QDateTime& now, int most);
