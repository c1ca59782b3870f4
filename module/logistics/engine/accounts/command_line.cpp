// The terminal of "shell --account".
#include "module/core/messages/catalogue.h"
#include "module/logistics/engine/accounts/service_accounts.h"
#include "platform/system/error_log.h"
#include "platform/system/suite_libraries.h"
#include "platform/system/terminal.h"
#include <cstdio>

// Turns the outcome into an exit code, 0 or 1, so no standard exception leaves it. Messages go to
// stderr, and the text of an error passes through WithoutSecrets first.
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

// Registers the function while static objects are initialised, so no other code here has to call
// it; the variable exists just for that effect.
[[maybe_unused]] static const bool accountsOffered = [] {
    RegisterExport("ServisHesaplari", "HesapSakla", StoreAccountFromTerminal);
    return true;
}();
