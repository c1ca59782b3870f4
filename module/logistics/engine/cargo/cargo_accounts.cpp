/*
 * Keeps a user's sign-in for each carrier in TBLKARGOKULLANICI, one row for a branch, user and
 * carrier. The password is enciphered on its way in and deciphered on its way out. The carriers
 * are also registered as service accounts, so the command line can store them.
 */
#include "module/logistics/engine/cargo/cargo_accounts.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/logistics/engine/accounts/service_accounts.h"
#include "platform/system/secrets.h"

TCargoLogin LoadCargoAccount(TCargoCompany company)
{
    const CachedRows account(Database().run("Select WS_KULLANICI_AD, WS_KULLANICI_SIFRE From TBLKARGOKULLANICI"
                                            " Where SUBE_KODU = $1 And KULLANICI_NO = $2 And KARGOSIRKET = $3",
        {WholeCell(NeededSession().Branch()), WholeCell(NeededSession().User()), WholeCell(company)}));
    return {account.Text("WS_KULLANICI_AD"), DecipherSecret(account.Text("WS_KULLANICI_SIFRE"))};
}

void StoreCargoAccount(TCargoCompany company, const TCargoLogin& login)
{
    // One statement both inserts and replaces: storing an account a second time overwrites name
    // and password in the same row. The conflict columns must match a unique key of the table.
    Database().run("Insert Into TBLKARGOKULLANICI (SUBE_KODU, KULLANICI_NO, KARGOSIRKET, WS_KULLANICI_AD,"
                   " WS_KULLANICI_SIFRE) Values ($1, $2, $3, $4, $5) On Conflict (SUBE_KODU, KULLANICI_NO, KARGOSIRKET)"
                   " Do Update Set WS_KULLANICI_AD = Excluded.WS_KULLANICI_AD,"
                   " WS_KULLANICI_SIFRE = Excluded.WS_KULLANICI_SIFRE",
        {WholeCell(NeededSession().Branch()), WholeCell(NeededSession().User()), WholeCell(company),
            TextCell(login.CargoUserName), TextCell(EncipherSecret(login.CargoPassword))});
}

// The register takes a plain function pointer, which cannot carry a carrier along. The template
// makes a separate function for each one instead.
template <TCargoCompany company> static void StoreTypedCargoAccount(const TServiceAccount& account)
{
    StoreCargoAccount(company, {account.UserName, account.Password});
}

static const TServiceAccounts carrierAccounts{
    {"yurtici", "Yurtiçi Kargo", StoreTypedCargoAccount<ccYurtici>}, {"ups", "UPS", StoreTypedCargoAccount<ccUPS>}};
