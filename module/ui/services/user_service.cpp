#include "module/ui/services/user_service.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/version.h"
#include "module/core/rights/administrator.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/found_services.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/core/text/text.h"
#include "module/ui/services/service_call.h"
#include <mutex>

namespace {
struct TSsoLogin {
    TSsoResult user;
    QString company;
    int application;
    std::optional<QString> app;
};

class TSsoLogins {  // of the process
public:
    void Add(const TSsoLogin& login)
    {
        const std::lock_guard lock(guard);
        logins.push_back(login);
    }
    TSsoResult Last(const std::function<bool(const TSsoLogin&)>& fits)
    {
        const std::lock_guard lock(guard);
        const auto found = std::find_if(logins.rbegin(), logins.rend(), InCompany(fits));
        return found == logins.rend() ? TSsoResult{ssoNoSession} : found->user;
    }
    bool Drop(const std::function<bool(const TSsoLogin&)>& fits)
    {
        const std::lock_guard lock(guard);
        return std::erase_if(logins, InCompany(fits)) > 0;
    }
private:
    static std::function<bool(const TSsoLogin&)> InCompany(const std::function<bool(const TSsoLogin&)>& fits)
    {
        return [&](const TSsoLogin& login) {
            return login.company == NeededSession().State().DatabaseName && fits(login);
        };
    }
    std::mutex guard;
    std::vector<TSsoLogin> logins;
} ssoLogins;

CachedRows SsoUserNamed(const QString& name) { return UserNamed(Database(), name, NeededSession().Branch()); }

class TLocalUserService : public IUserService {
public:
    void SelectApplication(int id) override { application = id; }

    TSsoResult GetOpenSession() override
    {
        return CurrentSession() ? TSsoResult{ssoOk, GetSSOUserId(), NeededSession().State().KorvanUserName}
                                : TSsoResult{ssoNoSession};
    }

    TSsoResult GetProgramLogin() override
    {
        return ssoLogins.Last([&](const TSsoLogin& login) { return login.application == application; });
    }

    TSsoResult UserLogin(const QString& name, const QString& password, const std::optional<QString>& app) override
    {
        const CachedRows user = SsoUserNamed(name);
        if (!PasswordFits(password, user.Text("SIFRE").toStdString()) || user.Integer("SSOUSERID") <= 0
            || user.Flag("AKTIF", 'E') == 'H')
            return {.Status = ssoRefused, .Message = Msg(33600, "The user name or the password is wrong.")};
        return LetIn({ssoOk, user.Integer("SSOUSERID"), user.Text("KULLANICI_ISIM")}, app);
    }

    TSsoResult SessionLogin(const QString& token, const std::optional<QString>& app) override
    {
        const TSsoResult user = GetTokenUser(token);
        return user.Ok() ? LetIn(user, app) : user;
    }

    TSsoResult IDMLogin(const QString&, const QString&) override
    {
        return {.Status = ssoIdmUnavailable, .Message = Msg(33601, "No identity manager is installed.")};
    }

    TSsoResult GetTokenUser(const QString& token) override
    {
        return ssoLogins.Last([&](const TSsoLogin& login) { return login.user.Token == token; });
    }

    void SignOff() override
    {
        ssoLogins.Drop([&](const TSsoLogin& login) { return tokens.contains(login.user.Token); });
    }

    void SessionSignOff(const QString& token, int id) override
    {
        ssoLogins.Drop([&](const TSsoLogin& login) { return login.user.Token == token && login.application == id; });
    }

    bool RemoveAppLogin(const QString& app) override
    {
        return ssoLogins.Drop([&](const TSsoLogin& login) { return login.app == app; });
    }

    bool DropOldLogins(const QString& user) override
    {
        return ssoLogins.Drop([&](const TSsoLogin& login) { return SameCode(login.user.UserName, user); });
    }

    TSsoResult StoreUser(
        const QString& name, const QString& password, const QString& fullName, int branch, int id) override
    {
        if (!IsStillAdministrator())
            return {.Status = ssoRefused, .Message = Msg(33602, "Only an administrator may do this.")};
        db::Transaction transaction(Database());
        Database().run("lock table tblkullanp in share row exclusive mode");
        if (name.trimmed().isEmpty() || SsoUserNamed(name).Found() || !UserNameOf(id).isEmpty())
            return {.Status = ssoRefused, .Message = Msg(33603, "The name or the number is taken.")};
        const CachedRows stored(Database().run(
            "insert into tblkullanp (kullanici_no, sube_kodu, kullanici_isim, isim_soyad, adminmi, sifre, ssouserid)"
            " select greatest(max(kullanici_no), 0) + 1, $1::int, $2, $3, 'H', $4,"
            " coalesce(nullif($5::int, 0), greatest(max(ssouserid), 0) + 1) from tblkullanp returning *",
            {WholeCell(branch), TextCell(UpperCaseForDB(name.trimmed())), TextCell(fullName),
                TextCell(PasswordHash(password)), WholeCell(id)}));
        transaction.commit();
        return {ssoOk, stored.Integer("SSOUSERID"), stored.Text("KULLANICI_ISIM")};
    }

    QString SetPassword(int id, const QString& password) override
    {
        if (!IsStillAdministrator() && id != GetSSOUserId())
            return Msg(33602, "Only an administrator may do this.");
        const auto changed = Database().run(
            "update tblkullanp set sifre = $1 where ssouserid = $2", {TextCell(PasswordHash(password)), WholeCell(id)});
        ssoLogins.Drop([&](const TSsoLogin& login) { return login.user.UserId == id; });
        return changed->affected() ? QString() : Msg(33604, "There is no such user.");
    }

    int FindDomainUser(const QString&) override { return 0; }  // no domain vouches for anybody here

    int CountUsers() override
    {
        return CachedRows(Database().run("select count(distinct ssouserid) n from tblkullanp")).Integer("N");
    }

    TSsoUserType UserTypeOf(const QString&, const QString&) override { return SsoUserForStandard; }

    int UserIdOf(const QString& name) override
    {
        const int id = SsoUserNamed(name).Integer("SSOUSERID");
        return id > 0 ? id : -1;
    }

    QString UserNameOf(int id) override
    {
        return CachedRows(Database().run("select kullanici_isim from tblkullanp where ssouserid = $1", {WholeCell(id)}))
            .Text("KULLANICI_ISIM");
    }

    QString RestAddress() override { return SignOnServer(); }
    QString ComponentVersion() override { return FormatVersion(); }
    std::optional<TRegInfo> RegistrationInfo() override { return {}; }
    std::optional<TIdmSettings> IDMSettings() override { return TIdmSettings(); }
private:
    TSsoResult LetIn(TSsoResult user, const std::optional<QString>& app)
    {
        user.Token = tokens.emplace_back(NewGuidText());
        ssoLogins.Add({user, NeededSession().State().DatabaseName, application, app});
        return user;
    }
    int application = 0;
    QStringList tokens;
};
}

std::unique_ptr<IUserService> CoUserService() { return std::make_unique<TLocalUserService>(); }
