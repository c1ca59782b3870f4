// One mail to one server, once.
#pragma once
#include "module/ui/mail/send.h"
#include <QStringList>

enum class TSmtpSecurity : uint8_t { StartTls, Tls, None };  // as TBLPARAM.SMTPGUVENLIK counts them

struct TSmtpServer {
    QString Host;
    int Port = 0;  // 0: the usual one
    TSmtpSecurity Security = TSmtpSecurity::StartTls;
    QString User, Password;
};

struct TSmtpResult {
    QString Failure;                                   // empty: the server took it, for all but the refused
    std::vector<std::pair<QString, QString>> Refused;  // address and reason
};
TSmtpResult SendBySmtp(const TSmtpServer& server, const TEPosta& mail);
QStringList AddressesOf(const QString& list);
