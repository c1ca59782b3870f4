/*
 * Asks the sign-on server for the address of the mobile service, and notes it together with a
 * switch once that service has answered a version request.
 */
#include "module/ui/services/mobile_check.h"
#include "module/core/session/session.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/found_services.h"
#include "module/ui/services/json_client.h"

void CheckMobileErpSystem(int signOnPort)
try {
    VRestClient client;
    // Just the host of the sign-on address is used; the port is the parameter's, 9007 by default.
    const QString signOn = QString("http://%1:%2").arg(HostOfAddress(SignOnServer())).arg(signOnPort);
    const QString address = JsonAsText(client.GET2JSON(signOn + "/api/SSOServis/GetERPMobileServiceAddress"));
    // Undefined means that the reply was empty or no JSON; then neither entry is written.
    if (address.isEmpty() || client.GET2JSON(address + "/api/v1.0/version").isUndefined())
        return;
    // The address first: whoever sees the switch may use it at once.
    AddPrgItem("INTERNAL_MOBILE", "MOBILE_ERP_SERVICE_ADDRESS", address);
    AddPrgItem("INTERNAL_MOBILE", "MOBILE_ERP_SYSTEM", "1");
} catch (const EKorvanWarning&) {
}

void MobileErpSystemCheckThreadBaslat()
{
    if (!HostOfAddress(SignOnServer()).isEmpty())
        NeededSession().RegisterInternalObject(
            "MobileErpSystemCheck", std::make_shared<TCoreThread>([] { CheckMobileErpSystem(); }));
}
