// The terminal of "shell --account".
#include "module/core/messages/catalogue.h"
#include "module/logistics/engine/accounts/service_accounts.h"
#include "platform/system/error_log.h"
#include "platform/system/suite_libraries.h"
#include <QScopeGuard>
#include <cstdio>
#include <iostream>
#include <termios.h>
#include <unistd.h>

static QString AskInTerminal(const QString& question, bool hidden)
{
    std::fprintf(stderr, "%s ", qUtf8Printable(question));
    termios shown{};
    const bool silent = hidden && tcgetattr(STDIN_FILENO, &shown) == 0;  // a file or a pipe shows nothing anyway
    const auto again = qScopeGuard([&] {
        if (silent)
            tcsetattr(STDIN_FILENO, TCSANOW, &shown);
    });
    if (silent) {
        termios quiet = shown;
        quiet.c_lflag &= ~tcflag_t(ECHO);
        tcsetattr(STDIN_FILENO, TCSANOW, &quiet);
    }
    std::string line;
    std::getline(std::cin, line);
    if (silent)
        std::fputc('\n', stderr);
    return QString::fromStdString(line);
}

static int StoreAccountFromTerminal(const db::Login& company, const QStringList& arguments)
{
    try {
        StoreServiceAccount(company, arguments, AskInTerminal);
        std::fprintf(stderr, "%s\n", qUtf8Printable(Msg(37406, "The account is stored.")));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", qUtf8Printable(WithoutSecrets(QString::fromUtf8(error.what()))));
        return 1;
    }
}

[[maybe_unused]] static const bool accountsOffered = [] {
    RegisterExport("ServisHesaplari", "HesapSakla", StoreAccountFromTerminal);
    return true;
}();
