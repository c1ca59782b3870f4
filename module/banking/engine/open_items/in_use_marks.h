// Who is closing a customer's items just now. A mark lives no longer than the connection that set it.
#pragma once
#include <QDateTime>
#include <QStringList>
#include <optional>

struct TInUseMark {
    bool Own = false;  // of the session's user, in whichever window
    QString UserName{}, FullName{};
    QDateTime Since{};

    static std::optional<TInUseMark> Of(const QString& customer);
    QString FlagSahibiMetni() const;  // tells who holds it
};

// The customers are those of one screen: one, or two whose rows close each other.
void FlagAt(const QStringList& customers);  // one that is held stays with its holder
void FlagOff(const QStringList& customers, bool ofEverybody = false);
bool IsInUse(const QStringList& customers);  // the user's own mark is still there
