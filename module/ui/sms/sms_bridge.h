// The connection to the SMS service, from logging in to logging out. Its address and namespace are the settings
// SMS / ENDPOINT and SMS / NAMESPACE.
#pragma once
#include "module/ui/services/soap_client.h"
#include "module/ui/sms/sms_data.h"
#include <QDateTime>

struct TSMSAccount {  // the branch's stands in TBLPRGPRM, program 0
    QString UserName{}, Password{}, VendorCode{};
    QString Originator{};  // the name that receivers see
    QString MSISDN{};
    qint64 PackageID = -1;
    static TSMSAccount OfBranch();
};

class SMS3Bridge {
public:
    explicit SMS3Bridge(const TSMSAccount& account);  // logs in; raises when the service refuses
    ~SMS3Bridge();                                    // logs out, unless the service has stopped answering
    SMS3Bridge(const SMS3Bridge&) = delete;
    const QString& SessionID() const { return sessionID; }

    // One request. However it ends, the message's state says whether it may be sent again. No date: at once.
    TSMSResponseData WriteMessage(TSMSBucketElement& message, const QDateTime& sendDate);
    int GetCredit();
    TSMSReportDataList GetReportEx(const QDateTime& first, const QDateTime& last);
private:
    QHash<QString, QString> Call(const char* operation, std::vector<TSoapElement> arguments);
    const TSMSAccount account;
    const TSoapClient service;
    QString sessionID;
    bool broken = false;
};

// "text" below the reason of the failure, with a line for a service that could not be reached.
QString BuildServiceError(const QString& text, const std::exception& error);
