// The single-sign-on service. Here it lives in the process, over the user table of the session's company.
#pragma once
#include <QDateTime>
#include <memory>

enum TSsoUserType : uint8_t {
    SsoUserForStandard,
    SsoUserForWeb,
    SsoUserforApp,  // a program: it logs in and off through the application logins
    SsoUserForStandardWeb,
    SsoUserForMobile,
    SsoUserForStandardMobile,
    SsoUserForWebMobile,
    SsoUserForStandardWebMobile
};

enum TSsoStatus : uint8_t {
    ssoOk = 0,
    ssoOkWithNotice = 1,
    ssoNoSession = 2,
    ssoRefused = 4,
    ssoMustChangePassword = 17,  // the result still names the user
    ssoIdmUnavailable = 20,
    ssoIdmRefused = 22
};

struct TSsoResult {
    uint8_t Status = ssoOk;
    int UserId = -1;
    QString UserName{}, Token{}, Message{};
    bool Ok() const { return Status <= ssoOkWithNotice; }
};

struct TRegInfo {
    QString UName, PWord;
};

struct TIdmSettings {  // of the identity manager
    bool Enabled = false, Mandatory = false, Warning = false;
    QString Address{}, TenantId{};
    QDateTime MandatoryFrom{};
};

struct IUserService {
    virtual ~IUserService() = default;
    virtual void SelectApplication(int application) = 0;
    virtual TSsoResult GetOpenSession() = 0;
    virtual TSsoResult GetProgramLogin() = 0;  // the last login for the selected application

    // A login gives a token, which lets the same user in again until he signs off. "app" names an application login.
    virtual TSsoResult UserLogin(const QString& user, const QString& password, const std::optional<QString>& app) = 0;
    virtual TSsoResult SessionLogin(const QString& token, const std::optional<QString>& app) = 0;
    virtual TSsoResult IDMLogin(const QString& userOrToken, const QString& password) = 0;
    virtual TSsoResult GetTokenUser(const QString& token) = 0;
    virtual void SignOff() = 0;  // the logins made through this object
    virtual void SessionSignOff(const QString& token, int application) = 0;
    virtual bool RemoveAppLogin(const QString& app) = 0;
    virtual bool DropOldLogins(const QString& user) = 0;

    virtual TSsoResult StoreUser(const QString& user, const QString& password, const QString& fullName, int branch,
        int id) = 0;                                                   // an id of 0: the next free one
    virtual QString SetPassword(int id, const QString& password) = 0;  // empty, or why not
    virtual int FindDomainUser(const QString& user) = 0;
    virtual int CountUsers() = 0;
    virtual TSsoUserType UserTypeOf(const QString& user, const QString& id) = 0;
    virtual int UserIdOf(const QString& user) = 0;  // -1: nobody
    virtual QString UserNameOf(int id) = 0;

    virtual QString RestAddress() = 0;
    virtual QString ComponentVersion() = 0;
    virtual std::optional<TRegInfo> RegistrationInfo() = 0;
    virtual std::optional<TIdmSettings> IDMSettings() = 0;
};
std::unique_ptr<IUserService> CoUserService();
