// "shell --account payer [BRANCH]": the marketplace's user of a branch.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/logistics/engine/accounts/service_accounts.h"
#include "platform/system/secrets.h"

// Updates the row of the session's branch, and inserts one only when the update touched none. The
// first account of a branch is thus added and a later one replaces it.
static void StorePayerAccount(const TServiceAccount& account)
{
    // Both statements store the enciphered text.
    const QString password = EncipherSecret(account.Password);
    const int branch = NeededSession().Branch();
    const auto changed = Database().run(
        Sql("Update TBLPAZARYERIPARAM Set KULLANICI_ADI = %1, SIFRE = %2 Where SUBE_KODU = %3", account.UserName,
            password, branch)
            .toStdString());
    if (!changed->affected())
        Database().run(Sql("Insert Into TBLPAZARYERIPARAM (SUBE_KODU, KULLANICI_ADI, SIFRE) Values (%1, %2, %3)",
            branch, account.UserName, password)
                           .toStdString());
    // Without this, cached parameters could still give the former account.
    RefreshParamQuery(PRM_PAZARYERI);
}

static const TServiceAccounts payerAccount{{"payer", "Payer pazaryeri", StorePayerAccount}};
