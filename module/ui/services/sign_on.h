// The module's side of single sign-on, for one application and one use. A login that fails is no error: its result says
// why, and the controller then has neither a name nor a token.
#pragma once
#include "module/ui/services/user_service.h"

class TSsoCtrl {
public:
    explicit TSsoCtrl(int application, std::unique_ptr<IUserService> service = CoUserService());
    void SetApplicationId(int id);
    const QString& LoggedUserName() const { return FLoggedUserName; }  // of the open session, or of the last login
    const QString& SSOToken() const { return FSSOToken; }
    int LogedUserId() const { return fLogedUserId; }  // of the open session; -1 without one

    TSsoResult Login(const QString& user, const QString& password);
    TSsoResult IDMNewLogin(const QString& user, const QString& password);
    TSsoResult LoginWithDomainName();
    TSsoResult LoginWithCurrentSession(const QString& token);
    TSsoResult IDMLoginCurrentSession(const QString& token);
    TSsoResult AddVumoAppLogin(const QString& user, const QString& password, const QString& app);  // of the mobile app
    // For the automation API; these leave the controller as it is. With "useToken" a token that is given counts alone.
    TSsoResult AddDorbexLogin(const QString& token, const QString& user, const QString& password, bool useToken);
    TSsoResult IDMAddDorbexLogin(const QString& token, const QString& user, const QString& password, bool useToken);
    void Logoff();
    void Logoff(const QString& token, int application);
    bool RemoveVumoAppLogin(const QString& app) { return service->RemoveAppLogin(app); }
    bool RemoveUserOldLogins(const QString& user) { return service->DropOldLogins(user); }

    TSsoResult CheckOpenSession();  // never raises
    bool CheckLoginToProgram();
    bool CheckDomainUser(QString& user);  // gives the system's user as "DOMAIN\name"
    uint8_t SaveUser(const QString& user, const QString& password, const QString& fullName, int id, int branch);
    QString ChangePassWord(int id, const QString& password) { return service->SetPassword(id, password); }
    TSsoUserType GetUserType(const QString& user, const QString& id = {});  // it chooses the logins that follow
    int GetUserCount() { return service->CountUsers(); }
    int GetUserId(const QString& user) { return service->UserIdOf(user); }
    QString GetUserName(int id) { return service->UserNameOf(id); }
    QString GetRestAddress() { return service->RestAddress(); }
    QString GetFileVersion() { return service->ComponentVersion(); }
    TRegInfo GetRegInfo() { return service->RegistrationInfo().value_or(TRegInfo()); }
    std::optional<TIdmSettings> GetIDMSettings() { return service->IDMSettings(); }
private:
    bool NeedsNoLogin() const { return application == 9 || application == 23; }
    std::optional<QString> AppOfUser() const;
    TSsoResult Attempt(const std::function<TSsoResult()>& login, std::initializer_list<uint8_t> withMessage);
    TSsoResult AttemptSession(const std::function<TSsoResult()>& login);
    const std::unique_ptr<IUserService> service;
    QString FSSOToken, FLoggedUserName;
    TSsoUserType FSSOUserType = SsoUserForStandard;
    int fLogedUserId = -1, application = 0;
};
