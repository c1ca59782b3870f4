// The online collection service: it sends customers links by which they pay, or gives a page on which they pay at once.
// Its address and credential are the settings ETAHSILAT / URL and ETAHSILAT / CREDENTIAL.
#pragma once
#include "module/ui/services/json_client.h"
#include "module/ui/services/service_log.h"

enum TLinkSendType : uint8_t { lstPhone = 1, lstMail = 2, lstBoth = 3, lstWhatsApp = 5 };

struct TCollectionObject {
    QString CustomerName{}, CustomerCode{}, CustomerTaxID{}, CustomerTaxOffice{}, CustomerPhone{}, CustomerEMail{};
    QString CustomerCity{}, CustomerCountry{}, CustomerAddress{}, CustomerZipCode{};
    double Amount = 0;
    int PaymentProviderID = 0;    // a virtual POS; 0: none chosen
    bool IsCustomAmount = false;  // the payer may change it
    QString Description{};
    bool ApplyComission = true;
    int LinkSendType = lstBoth;
    int LinkExpireDate = 4;  // 1, 2, 3: one, six, twelve hours; 4: a day; 6: a week

    // From his card and his first contact; the amount is what he owes. Nothing: there is no such customer.
    static std::optional<TCollectionObject> OfCustomer(const QString& code);
};

struct TVirtualPos {
    int Id = 0;
    QString Name;
};

// A request is sent once, in any thread that has a session, and never raises: fErrorMessage is then not empty.
class TECollectionService {
public:
    TECollectionService();  // EKorvanWarning names a setting that is missing
    std::vector<TVirtualPos> GetCollectionFramework();
    void SendPaymentLink(const TCollectionObject& aParams);
    void SendInstantCollection(const TCollectionObject& aParams);

    bool fIsSuccessful = false;
    QString fErrorMessage;
    QString fReturnUrl;  // of the last link or page that was given; always http or https
private:
    struct TOperation {
        const char *path, *asking, *answered;  // the last two as the log says it
    };
    void Call(const TOperation& operation, const QString& body, const std::function<void(const QJsonValue&)>& take);
    void TakeAddress(const QJsonValue& address);
    void Failed(const std::exception& error);

    const QString fUrlBase, fAuthorization;
    const TMarketPlaceLog fLog;
    VRestClient restClient;
};
