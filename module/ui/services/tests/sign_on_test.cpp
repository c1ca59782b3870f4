#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/switches.h"
#include "module/ui/services/mobile_check.h"
#include "module/ui/services/sign_on.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/database/test_database.h"
#include "platform/system/registry.h"
#include <QTemporaryDir>

static void Logins()
{
    TSsoCtrl sso(0);
    CHECK(sso.LogedUserId() == 1 && sso.LoggedUserName() == "DEMO" && !sso.CheckLoginToProgram());
    CHECK(TSsoCtrl(9).LogedUserId() == -1 && TSsoCtrl(23).CheckLoginToProgram());

    CHECK(sso.Login("memur", "memur").UserId == 2 && sso.LoggedUserName() == "MEMUR" && sso.CheckLoginToProgram());
    const QString token = sso.SSOToken();
    CHECK(TSsoCtrl(1).AddDorbexLogin(token, "demo", "", true).UserName == "MEMUR");
    const std::function<TSsoResult()> refused[] = {[&] { return sso.Login("memur", "demo"); },
        [&] { return sso.Login("kimse", ""); }, [&] { return sso.LoginWithDomainName(); },
        [&] { return sso.LoginWithCurrentSession("guess"); }, [&] { return sso.IDMNewLogin("memur", "memur"); },
        [&] { return sso.IDMLoginCurrentSession(token); }};
    for (const auto& login : refused) {
        CHECK(sso.LoginWithCurrentSession(token).Ok());
        const TSsoResult result = login();
        CHECK(!result.Ok() && result.UserId == -1 && sso.LoggedUserName().isEmpty() && sso.SSOToken().isEmpty());
    }
    sso.Logoff();
    CHECK(!sso.LoginWithCurrentSession(token).Ok());

    CHECK(sso.SaveUser("yeni", "bir", "Yeni Kişi", 0, 0) == ssoOk && sso.SaveUser("YENİ", "x", "", 0, 0) == ssoRefused);
    CHECK(sso.ChangePassWord(sso.GetUserId("yeni"), "iki").isEmpty() && !sso.Login("yeni", "bir").Ok());
    CHECK(sso.AddVumoAppLogin("yeni", "iki", "cep").Ok() && sso.RemoveVumoAppLogin("cep")
        && !sso.RemoveVumoAppLogin("cep"));
}

static void WithoutTheRight()
{
    TSsoCtrl sso(0);
    CHECK(!sso.ChangePassWord(1, "benim").isEmpty() && sso.SaveUser("baska", "x", "", 0, 0) == ssoRefused);
    CHECK(sso.Login("demo", "demo").Ok());
}

static void MobileService()
{
    SetMachineSetting("sso/server", "127.0.0.1:8000");
    CHECK(GetNotificationHost() == "127.0.0.1");
    WriteSetting("SERVICES", "TIMEOUT", "0.2");
    const auto check = [](TServiceFault fault) {
        const TLoopbackHttp mobile(
            [](const THttpRequest& request) {
                return THttpReply{request.Url == "/api/v1.0/version" ? 200 : 404, {}, "\"1.0\""};
            },
            fault);
        const TLoopbackHttp signOn([&](const THttpRequest&) {
            return THttpReply{200, {}, '"' + mobile.Url("").toUtf8() + '"'};
        });
        CheckMobileErpSystem(signOn.Port());
        return IsMobileErpSystem() && GetMobileServiceAddress() == mobile.Url("");
    };
    for (const TServiceFault fault : kServiceFaults)
        CHECK(!check(fault) && !IsMobileErpSystem());
    RemoveSetting("SERVICES", "TIMEOUT");
    CHECK(check(TServiceFault::None));
}

int main()
{
    const db::TestDatabase database;
    const QTemporaryDir settings;
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    for (const auto& [user, test] :
        {std::pair<QString, void (*)()>{"demo", Logins}, {"memur", WithoutTheRight}, {"demo", MobileService}}) {
        const auto session = LogIn({user, user}, database.login());
        const SessionScope inForce(session.get());
        test();
    }
    return failures;
}
