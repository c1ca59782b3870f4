// Messages on their way to the SMS service, and what it answers.
#pragma once
#include <QString>
#include <vector>

enum class TSMSState : uint8_t {
    Waiting,      // not sent yet, or refused
    Unconfirmed,  // it left, and no answer says what became of it
    Accepted
};

struct TSMSBucketElement {
    int Order = 0;
    QString CustomerCode{}, ReceiverName{}, Content{};
    QString CountryCode = "0090", PhoneNumber{};
    QChar UserType{};
    int IncKeyNo = 0;  // of its row in SMSTRA
    TSMSState State = TSMSState::Waiting;
};
using TSMSBucket = std::vector<TSMSBucketElement>;

// "+90 (532) 000 00 01" gives "5320000001". Raises for a number of another country.
QString TurkishSubscriberNumber(const QString& typed);

struct TSMSResponseData {
    static inline const QString Unreadable = "?";  // as the error code
    uint8_t FResponseCode = 0;
    QString FErrorCode{};  // empty: accepted
    QString FResponseText{}, FResponseMsg{};
    int FTraInckeyNo = 0, FQueueId = 0, FContactCount = 0, FMessageCount = 0, FBlacklistCount = 0, FZombieCount = 0;
};

struct TSMSReportData {
    QString FReason{}, FReceiver{};
    int FQueueId = 0;
    QString FDeliveryDate{};
    int FStatus = 0;
};
using TSMSReportDataList = std::vector<TSMSReportData>;

struct TSMSResponseDataFactory {
    static TSMSResponseData GetSMSResponseData(const QString& json);
    static TSMSReportDataList GetSMSReportDataList(const QString& json);  // those that have a queue number
};
