/*
 * Keeps a register of services and stores a user's account with one of them. Static
 * TServiceAccounts objects add their kinds at program start. StoreServiceAccount then finds the
 * kind by name, logs the user in, asks for the account and hands it to that kind's store function.
 */
#include "module/logistics/engine/accounts/service_accounts.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "platform/base/errors.h"

// The list is a local static, made on first use: the objects that register are static in other
// files, and their order of initialisation is not fixed.
static std::vector<TServiceAccountKind>& AccountKinds()
{
    static std::vector<TServiceAccountKind> kinds;
    return kinds;
}

TServiceAccounts::TServiceAccounts(std::initializer_list<TServiceAccountKind> kinds)
{
    AccountKinds().insert(AccountKinds().end(), kinds);
}

[[noreturn]] static void TellAccountUsage()
{
    QString usage = Msg(37400, "Usage: shell --account SERVICE [BRANCH]");
    for (const TServiceAccountKind& kind : AccountKinds())
        usage += QString("\n  %1  %2").arg(kind.name, -10).arg(kind.title);
    RaiseWarning(usage);
}

void StoreServiceAccount(const db::Login& company, const QStringList& arguments, const TAskLine& ask)
{
    const auto kind = std::ranges::find(AccountKinds(), arguments.value(0), &TServiceAccountKind::name);
    bool isBranch = false;
    // A missing branch counts as 0, while a word such as "abc" clears isBranch and ends in the
    // usage text.
    const int branch = arguments.value(1, "0").toInt(&isBranch);
    // TellAccountUsage does not return, so kind can be dereferenced from here on.
    if (kind == AccountKinds().end() || !isBranch || arguments.size() > 2)
        TellAccountUsage();

    const QString user = ask(Msg(37401, "Your user name in this program:"), false);
    const QString password = ask(Msg(37402, "Your password:"), true);
    const auto session = LogIn({.user = user, .password = password, .branch = branch}, company);
    // The store functions write for the session's user and branch, so the session must be in force
    // until the end.
    const SessionScope inForce(session.get());

    const QString service = QString::fromUtf8(kind->title);
    TServiceAccount account;
    // Blanks around the name are dropped; the password stays exactly as typed.
    account.UserName = ask(Msg(37403, "User name at %1:").arg(service), false).trimmed();
    account.Password = ask(Msg(37404, "Password at %1:").arg(service), true);
    if (account.UserName.isEmpty() || account.Password.isEmpty())
        RaiseWarning(Msg(37405, "The account is not stored: user name and password are needed."));
    kind->store(account);
}
