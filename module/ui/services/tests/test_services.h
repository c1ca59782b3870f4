// For tests of a service's client: the suite's key, and the table of the ways in which a service fails.
#pragma once
#include "module/core/settings/special_params.h"
#include "platform/base/check.h"
#include "platform/system/loopback_server.h"
#include "platform/system/secrets.h"

inline void SetTrustedKey() { WriteSetting("SERVICES", "TRUSTED_KEY", EncipherSecret("test key")); }

// Runs the client once against each fault. It answers the reason that the user reads, which must name the fault.
inline void CheckServiceFaults(const std::function<THttpReply(const THttpRequest&)>& service,
    const std::function<QString(const TLoopbackHttp&, TServiceFault)>& reasonOf, const QString& noJson = "JSON değil")
{
    const QString expected[] = {
        "", "ulaşılamıyor", "zamanında", "HTTP 500", noJson, "tam alınamadı", "sertifika", "tam alınamadı", noJson};
    for (const TServiceFault fault : kServiceFaults) {
        const TLoopbackHttp server(service, fault);
        WriteSetting("SERVICES", "TIMEOUT", fault == TServiceFault::Silent ? "0.2" : "60");
        QString reason;
        try {
            reason = reasonOf(server, fault);
        } catch (const EKorvanWarning& error) {
            reason = error.what();
        }
        if (!reason.contains(expected[int(fault)]))
            std::printf("fault %d: \"%s\"\n", int(fault), qPrintable(reason));
        CHECK(reason.contains(expected[int(fault)]));
    }
    RemoveSetting("SERVICES", "TIMEOUT");
}
