// The provider's service that hands out the e-archive invoices which other taxpayers issued to the company.
#pragma once
#include "module/ui/services/json_client.h"
#include <QHash>
#include <QSet>

struct TIncomingEArchiveUserInfo {
    QString fUsername, fPassword;
    QString fUserVkn, fUserTckn;  // the company's tax number, and its owner's identity number
};

struct TIncomingEArchiveKey {
    QString fBelgeNo, fMukellefVknTckn;  // the number, and who issued it
    QDateTime fBelgeTarih;               // invalid where the service names none; two dates are still one invoice
    bool operator==(const TIncomingEArchiveKey& other) const
    {
        return fBelgeNo == other.fBelgeNo && fMukellefVknTckn == other.fMukellefVknTckn;
    }
};
inline size_t qHash(const TIncomingEArchiveKey& key, size_t seed = 0)
{
    return qHashMulti(seed, key.fBelgeNo, key.fMukellefVknTckn);
}

struct TIncomingEArchiveServiceError {
    QString fDocNo;  // empty: of signing in, or of a list
    QString fErrorMessage;
};

struct TIncomingEArchiveResult {
    bool fIsSuccessful = false;                                  // false: nobody could sign in
    QHash<TIncomingEArchiveKey, QString> fIncomingEArchiveDict;  // UBL, or a document as the service wrote it
    std::vector<TIncomingEArchiveServiceError> fErrors;          // the other invoices have come all the same
};

class TGelenEArsivService {
public:
    explicit TGelenEArsivService(TIncomingEArchiveUserInfo user);  // EKorvanWarning names a setting that is missing

    // What was issued from the first day to the last, aside from what is stored already. It signs in once, and again
    // when the service has forgotten it. Each step stands in TBLEFATURALOG. EAbort when the job was cancelled.
    TIncomingEArchiveResult FetchEArchiveRecordsFromAPI(
        QDate first, QDate last, const QSet<TIncomingEArchiveKey>& stored = {});

private:
    struct TFetchUrlResponse {
        QString fUrl, fUrlOid;
    };
    void AuthenticateToAPI();
    QJsonValue Ask(const char* method, const char* path, const TJsonObject& body);
    void FetchIssuedEArchiveList(const QString& taxNumber, const char* numberKind);
    QJsonValue ListPage(const QString& taxNumber, int page);
    void ProcessEArchiveList(const QJsonArray& items);
    void FetchContent(const QJsonValue& item, const TIncomingEArchiveKey& key);
    TFetchUrlResponse FetchEArchiveUrl(const QJsonValue& item, const TIncomingEArchiveKey& key);
    void FetchEArchiveXml(const TIncomingEArchiveKey& key);
    void FetchEArchivePdf(const TFetchUrlResponse& place, const TIncomingEArchiveKey& key);
    void Fail(const QString& number, const QString& reason);

    const TIncomingEArchiveUserInfo fIncomingEarchiveUserInfo;
    const QString address, client, clientSecret;
    VRestClient restClient;
    QString ftoken;
    bool tokenServes = false;  // something was answered since it came
    QString start, end;        // of the period, as the service writes days
    QSet<TIncomingEArchiveKey> known;
    TIncomingEArchiveResult result;
};
