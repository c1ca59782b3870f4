#include "module/ui/services/sign_on.h"
#include "platform/system/registry.h"

TSsoCtrl::TSsoCtrl(int id, std::unique_ptr<IUserService> given) : service(std::move(given))
{
    SetApplicationId(id);
    const TSsoResult open = CheckOpenSession();
    fLogedUserId = open.UserId;
    FLoggedUserName = open.UserName;
    if (fLogedUserId > -1)
        GetUserType(FLoggedUserName);
}

void TSsoCtrl::SetApplicationId(int id)
{
    service->SelectApplication(id);
    application = id;
}

TSsoResult TSsoCtrl::CheckOpenSession()
try {
    if (NeedsNoLogin())
        return {};
    const TSsoResult open = service->GetOpenSession();
    return open.Status == ssoOk && open.UserId > 0 ? open : TSsoResult{open.Status};
} catch (const std::runtime_error&) {
    return {ssoNoSession};
}

bool TSsoCtrl::CheckLoginToProgram()
{
    if (NeedsNoLogin())
        return true;
    const TSsoResult login = service->GetProgramLogin();
    return login.Status == ssoOk && login.UserId > 0;
}

TSsoUserType TSsoCtrl::GetUserType(const QString& user, const QString& id)
{
    return FSSOUserType = service->UserTypeOf(user, id);
}

uint8_t TSsoCtrl::SaveUser(const QString& user, const QString& password, const QString& fullName, int id, int branch)
{
    return service->StoreUser(user, password, fullName, branch, id).Status;
}

// ---- Logging in and off

std::optional<QString> TSsoCtrl::AppOfUser() const
{
    return FSSOUserType == SsoUserforApp ? std::optional(QString()) : std::nullopt;
}

TSsoResult TSsoCtrl::AttemptSession(const std::function<TSsoResult()>& login)
{
    FLoggedUserName.clear();
    FSSOToken.clear();
    const TSsoResult result = login();
    if (result.Ok()) {
        FLoggedUserName = result.UserName;
        FSSOToken = result.Token;
    }
    return result;
}

// Of a failure the caller learns the status, and only for some the user or the message.
TSsoResult TSsoCtrl::Attempt(const std::function<TSsoResult()>& login, std::initializer_list<uint8_t> withMessage)
{
    TSsoResult result = AttemptSession(login);
    if (!result.Ok())
        return {.Status = result.Status,
            .UserId = result.Status == ssoMustChangePassword ? result.UserId : -1,
            .Message = std::ranges::count(withMessage, result.Status) ? result.Message : QString()};
    result.Status = ssoOk;
    return result;
}

TSsoResult TSsoCtrl::Login(const QString& user, const QString& password)
{
    return Attempt([&] { return service->UserLogin(user, password, AppOfUser()); },
        {ssoRefused, ssoIdmUnavailable, ssoIdmRefused});
}

TSsoResult TSsoCtrl::IDMNewLogin(const QString& user, const QString& password)
{
    return Attempt([&] { return service->IDMLogin(user, password); }, {ssoIdmUnavailable, ssoIdmRefused});
}

TSsoResult TSsoCtrl::AddVumoAppLogin(const QString& user, const QString& password, const QString& app)
{
    GetUserType(user);
    return Attempt([&] { return service->UserLogin(user, password, app); }, {});
}

static QString DomainUserName() { return ComputerName().trimmed() + '\\' + SystemLoginName().trimmed(); }
TSsoResult TSsoCtrl::LoginWithDomainName() { return Login(DomainUserName(), {}); }
bool TSsoCtrl::CheckDomainUser(QString& user) { return service->FindDomainUser(user = DomainUserName()) > 0; }

TSsoResult TSsoCtrl::LoginWithCurrentSession(const QString& token)
{
    return AttemptSession([&] { return service->SessionLogin(token, AppOfUser()); });
}

TSsoResult TSsoCtrl::IDMLoginCurrentSession(const QString& token)
{
    return AttemptSession([&] { return service->IDMLogin(token, {}); });
}

TSsoResult TSsoCtrl::AddDorbexLogin(const QString& token, const QString& user, const QString& password, bool useToken)
{
    return useToken && !token.isEmpty() ? service->SessionLogin(token, {}) : service->UserLogin(user, password, {});
}

TSsoResult TSsoCtrl::IDMAddDorbexLogin(
    const QString& token, const QString& user, const QString& password, bool useToken)
{
    return useToken && !token.isEmpty() ? service->IDMLogin(token, {}) : service->IDMLogin(user, password);
}

void TSsoCtrl::Logoff()
{
    if (AppOfUser())
        service->RemoveAppLogin({});
    else
        service->SignOff();
}

void TSsoCtrl::Logoff(const QString& token, int id)
{
    if (AppOfUser())
        service->RemoveAppLogin({});
    else
        service->SessionSignOff(token, id);
}
