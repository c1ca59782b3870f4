// Accounts with carriers and marketplaces. No window stores them, but a command line: "shell --account NAME [BRANCH]".
// It logs a user in, asks for his account, and hands it to the subject that reads it, which registers here:
//     static const TServiceAccounts carriers{{"yurtici", "Yurtiçi Kargo", StoreYurticiAccount}};
#pragma once
#include "platform/database/connection.h"
#include <QStringList>
#include <functional>

struct TServiceAccount {
    QString UserName, Password;  // as they were typed
};

struct TServiceAccountKind {
    const char* name;   // on the command line
    const char* title;  // as people call the service
    // Enciphers the password (platform/system/secrets.h), and stores it for the session's user or branch.
    void (*store)(const TServiceAccount&);
};

struct TServiceAccounts {
    TServiceAccounts(std::initializer_list<TServiceAccountKind> kinds);
};

// `ask` reads a line; what is typed to a hidden question is not shown. Raises EKorvanWarning with the reason.
using TAskLine = std::function<QString(const QString& question, bool hidden)>;
void StoreServiceAccount(const db::Login& company, const QStringList& arguments, const TAskLine& ask);
