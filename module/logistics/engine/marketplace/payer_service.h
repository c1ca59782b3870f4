// The client of the Payer marketplace's REST service: catalogue, orders and cargo. One for each piece of work, which
// logs in and then calls; all its calls share a connection.
//
// Settings of the group PAZARYERI: PAYERURL, PAYERCLIENTID and PAYERCLIENTSECRET. With PAYERTEST it speaks to the test
// service: PAYERTESTURL, PAYERTESTCLIENTID ("2" unless set) and PAYERTESTCLIENTSECRET.
#pragma once
#include "module/logistics/engine/marketplace/records.h"
#include "module/ui/services/json_client.h"
#include "module/ui/services/service_log.h"

namespace marketplace {
class TPayerService {
public:
    TPayerService();  // EKorvanWarning names a setting that is missing

    // An operation never raises. It answers with the service's reply, also when that is a refusal, whose reason
    // "status" then holds; without a reply with an object that has "status" alone. A request is sent once.
    bool IsSuccessful() const { return fIsSuccessful; }
    // The last one failed, but may have reached the marketplace, which may have acted on it.
    bool OutcomeUnknown() const { return fOutcomeUnknown; }
    const TMarketPlaceLog& Log() const { return mpLog; }

    QJsonValue Login(const QString& userName, const QString& password);  // as it is stored, enciphered

    QJsonValue GetBrands();
    QJsonValue GetCategories();
    QJsonValue GetCargoFirms();
    QJsonValue GetOrders(int page);
    QJsonValue GetProducts(int page);
    QJsonValue GetVariants(int page);
    QJsonValue GetProductByID(const QString& payerID);
    QJsonValue GetVariantByID(const QString& ItemPayerID, const QString& VariantPayerID);
    QJsonValue GetVariantOptions(bool filtered);
    QJsonValue GetCargoStatus(const QString& provider, const QString& trackingNumber);

    QJsonValue DeleteBrand(const QString& payerID);
    QJsonValue DeleteCategory(const QString& payerID);
    QJsonValue DeleteProduct(const QString& payerID);
    QJsonValue DeleteVariantOption(const QString& payerID);
    QJsonValue DeleteVariantOptionValue(const QString& optionPayerID, const QString& optionValueID);

    QJsonValue PostBrand(const TBrand& brand);
    QJsonValue PutBrand(const TBrand& brand);
    QJsonValue PostCategory(const TCategory& category);
    QJsonValue PutCategory(const TCategory& category);
    QJsonValue PostProduct(const TItem& item);
    QJsonValue PutProduct(const TItem& item);
    QJsonValue PostVariant(const TVariant& variant);
    QJsonValue PutVariant(const TVariant& variant);
    QJsonValue PostVariantOption(const TVariantOption& option);
    QJsonValue PutVariantOption(const TVariantOption& option);
    QJsonValue PostVariantOptionValue(const TVariantOptionValue& optionValue);
    QJsonValue PutVariantOptionValue(const TVariantOptionValue& optionValue);
    QJsonValue PutOrder(const TOrder& order);
    QJsonValue PostCargo(const TCargo& cargo);

    TJson ToJson() const;  // its state, as that of the records; the token is left out
private:
    struct TEndpoint {
        enum TVerb : uint8_t { Get, Post, Put, Delete } verb;
        const char* path;
        const char* asking = nullptr;  // names of its lines in the log; null: none
        const char* answered = nullptr;
    };
    QJsonValue Call(const TEndpoint& endpoint, const QString& rest = {}, const QString& body = {});
    QJsonValue Send(TEndpoint::TVerb verb, const QString& url, const QString& body);
    QJsonValue Guarded(const std::function<QJsonValue()>& request);
    QJsonValue ErrorValue(const std::exception& error);

    const bool fIsTest;
    const QString urlBase;
    const TMarketPlaceLog mpLog;
    const THttpConnection line;
    VRestClient restClient{line};
    QString token;
    bool fIsSuccessful = false, fOutcomeUnknown = false;
};
}
