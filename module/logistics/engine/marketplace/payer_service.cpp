/*
 * Talks to the marketplace over HTTP with JSON. Login fetches a token that later requests carry;
 * the operations below only name an endpoint and a body and pass through Call, which logs, sends
 * and records the outcome. Guarded turns exceptions into a JSON value, so callers do not catch
 * anything for a failed request but ask IsSuccessful and OutcomeUnknown. Those flags belong to the
 * latest request and must be read before the next one. One object serves one user at a time, and
 * another Login changes the user.
 */
#include "module/logistics/engine/marketplace/payer_service.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/logistics/engine/marketplace/payer_bodies.h"
#include "platform/system/secrets.h"
#include <QJsonObject>
#include <QUrl>

namespace marketplace {
static const QString kSettings = "PAZARYERI";

static const TSpecialParam payerIsTest{"PAZARYERI", "PAYERTEST", 44505, "The marketplace's test server is used."};

// Test or live is settled once, when the object is made, and the address follows from it. Members
// are initialised in the order of their declaration, so fIsTest has to be declared before urlBase.
TPayerService::TPayerService()
    : fIsTest(payerIsTest.IsOn()), urlBase(NeededServiceAddress(kSettings, fIsTest ? "PAYERTESTURL" : "PAYERURL")),
      mpLog("PayerLog", GetCachedParamQuery(PRM_PAZARYERI)->Text("LOGATILSIN"))
{}

// ---- Requests

static QJsonValue NeededJson(const QJsonValue& reply)
{
    // Undefined stands for an answer that could not be read. The exception is caught in Guarded,
    // so the caller sees a failed request.
    if (reply.isUndefined())
        throw EUnreadableReply(Msg(37501, "The marketplace's answer is no JSON."));
    return reply;
}

static const TSpecialParam payerTestClient{"PAZARYERI", "PAYERTESTCLIENTID", 44506,
    "Client number on the marketplace's test server; without it 2.", TSpecialParam::Text};

QJsonValue TPayerService::Login(const QString& userName, const QString& password)
{
    restClient = VRestClient(line);  // the last user's token stays behind
    return Guarded([&] {
        // Secrets are read and the password is deciphered inside Guarded, so a missing setting
        // that throws also comes back as an error value. Login does not pass through Call, so the
        // form is not handed to mpLog.
        const QString testClient = payerTestClient.Value();
        TFormData form;
        form.AddFormField("client_id",
            !fIsTest                   ? NeededServiceSecret(kSettings, "PAYERCLIENTID")
                : testClient.isEmpty() ? "2"
                                       : testClient);
        form.AddFormField(
            "client_secret", NeededServiceSecret(kSettings, fIsTest ? "PAYERTESTCLIENTSECRET" : "PAYERCLIENTSECRET"));
        form.AddFormField("grant_type", "password");
        form.AddFormField("username", userName);
        form.AddFormField("password", DecipherSecret(password));
        const QJsonValue reply = NeededJson(restClient.POST2JSONFormData(urlBase + "/api/v2/oauth/token", form));
        const QString given = JsonAsText(reply["access_token"]);
        // Only an access token makes the login a success. An answer without one is returned as it
        // came, so that LogInForBranch can look for the reason in it.
        fIsSuccessful = !given.isEmpty();
        if (fIsSuccessful)
            token = given;
        return reply;
    });
}

QJsonValue TPayerService::Call(const TEndpoint& endpoint, const QString& rest, const QString& body)
{
    const QString url = urlBase + endpoint.path + rest;
    // The names in the endpoint switch logging on: without asking the request is not logged,
    // without answered the reply is not. DeleteVariantOptionValue, for example, logs only its
    // request.
    if (endpoint.asking)
        mpLog.RequestLog(endpoint.asking, url, body);
    const QJsonValue reply = Guarded([&] {
        const QJsonValue answer = Send(endpoint.verb, url, body);
        // Reached only if Send did not throw. It says that the request went through, not that the
        // marketplace agreed: PostCargo's answer has a success member of its own.
        fIsSuccessful = true;
        return answer;
    });
    // Guarded returns a value for failures too, so these are logged like any other reply.
    if (endpoint.answered)
        mpLog.ResponseLog(endpoint.answered, url, JsonText(reply));
    return reply;
}

QJsonValue TPayerService::Send(TEndpoint::TVerb verb, const QString& url, const QString& body)
{
    const QString authorization = "Authorization: Bearer " + token;
    switch (verb) {
    // GET takes the authorization before the body, the other three after it. Both are strings, so
    // the compiler would not notice a swap. GET and POST insist on JSON in the answer; PUT and
    // DELETE also accept one without.
    case TEndpoint::Get: return NeededJson(restClient.GET2JSON(url, authorization, body));
    case TEndpoint::Post: return NeededJson(restClient.POST2JSON(url, body, authorization));
    case TEndpoint::Put: return restClient.PUT2JSON(url, body, authorization);
    case TEndpoint::Delete: return restClient.DELETE2JSON(url, body, authorization);
    }
    return {};
}

QJsonValue TPayerService::Guarded(const std::function<QJsonValue()>& request)
{
    // Both flags are cleared first, so nothing of an earlier request shows through when this one
    // fails.
    fIsSuccessful = fOutcomeUnknown = false;
    try {
        return request();
    } catch (const std::exception& error) {
        return ErrorValue(error);
    }
}

QJsonValue TPayerService::ErrorValue(const std::exception& error)
{
    fOutcomeUnknown = OutcomeIsUnknown(error);
    const QString reason = QString::fromUtf8(error.what());
    QString refusal;
    // If the server answered with an error, its body is parsed, otherwise the exception's text.
    // What is no JSON object becomes an empty one, so the result can always take a status. A body
    // {"error":"invalid_grant"} keeps its error member and gains status beside it, replacing a
    // status the server may have sent.
    QJsonObject value = ParseJson(VRestClient::IsRestException(error, refusal) ? refusal : reason).toObject();
    value["status"] = reason;
    return value;
}

TJson TPayerService::ToJson() const
{
    // The token and the client are written empty, so the login does not get out with the object's
    // state.
    return TJsonObject{{"restClient", TJsonObject()}, {"fIsSuccessful", fIsSuccessful}, {"fIsTest", fIsTest},
        {"token", ""}, {"urlBase", urlBase}, {"mpLog", TJsonObject{{"fLogFile", mpLog.LogFile()}}}};
}

// ---- Operations

static QString Id(const QString& id) { return '/' + QUrl::toPercentEncoding(id); }
// Joined to the path by Call: page 2 of the products is asked for as /api/v2/products?page=2.
static QString Page(int page) { return "?page=" + QString::number(page); }

QJsonValue TPayerService::GetBrands()
{
    // The filter travels in the body of a GET, here and in other queries. PostBrand and PutBrand
    // send is_transferred as 1, the opposite of what is asked for here.
    return Call({TEndpoint::Get, "/api/v2/definitions/brands"}, {}, FilterBody({kNotTransferred}));
}

QJsonValue TPayerService::GetCategories()
{
    return Call({TEndpoint::Get, "/api/v2/definitions/categories"}, {}, FilterBody({kNotTransferred}));
}

QJsonValue TPayerService::GetCargoFirms()
{
    return Call({TEndpoint::Get, "/api/v3/cargo/providers", "GetCargoFirms", "GetCargoFirmsResponse"});
}

QJsonValue TPayerService::GetOrders(int page)
{
    // Both conditions must be given: orders not yet taken over, and of these none that is
    // cancelled or returned. PutOrder sets the flag, even for an order without an invoice.
    return Call({TEndpoint::Post, "/api/v2/orderFiltered", "GetOrder", "GetOrdersResponse"}, Page(page),
        FilterBody({kNotTransferred, {"status", 14, "cancelled,return"}}));
}

QJsonValue TPayerService::GetProducts(int page)
{
    // Products are told apart by is_entegrated, not by is_transferred as brands, orders and
    // variants are; the item's body sets it to 1.
    return Call({TEndpoint::Get, "/api/v2/products", "GetProducts", "GetProductsResponse"}, Page(page),
        FilterBody({{"is_entegrated", 1, 0}}));
}

QJsonValue TPayerService::GetVariants(int page)
{
    return Call({TEndpoint::Get, "/api/v2/productVariants"}, Page(page), FilterBody({kNotTransferred}));
}

QJsonValue TPayerService::GetProductByID(const QString& payerID)
{
    // Id puts a slash before the number and encodes it, so a/b becomes /a%2Fb and stays one part
    // of the path.
    return Call({TEndpoint::Get, "/api/v2/products"}, Id(payerID));
}

QJsonValue TPayerService::GetVariantByID(const QString& ItemPayerID, const QString& VariantPayerID)
{
    // The path names the product and the filter picks the variant. PutVariant uses the same path
    // with the variant's own number.
    return Call({TEndpoint::Get, "/api/v2/productVariant"}, Id(ItemPayerID), FilterBody({{"id", 1, VariantPayerID}}));
}

QJsonValue TPayerService::GetVariantOptions(bool filtered)
{
    // Without the filter the body is empty, which asks for all options, including those already
    // taken over.
    return Call({TEndpoint::Post, "/api/v2/definitions/customfieldsFiltered"}, {},
        filtered ? FilterBody({kNotTransferred}) : QString());
}

QJsonValue TPayerService::GetCargoStatus(const QString& provider, const QString& trackingNumber)
{
    // Both values are encoded, since an & or a space in them would break the query apart.
    return Call({TEndpoint::Get, "/api/v3/cargo/packageinfo", "GetCargoStatus", "GetCargoStatusResponse"},
        "?provider=" + QUrl::toPercentEncoding(provider)
            + "&trackingNumber=" + QUrl::toPercentEncoding(trackingNumber));
}

QJsonValue TPayerService::DeleteBrand(const QString& payerID)
{
    return Call({TEndpoint::Delete, "/api/v2/definitions/brands"}, Id(payerID));
}

QJsonValue TPayerService::DeleteCategory(const QString& payerID)
{
    return Call({TEndpoint::Delete, "/api/v2/definitions/categories"}, Id(payerID));
}

QJsonValue TPayerService::DeleteProduct(const QString& payerID)
{
    return Call({TEndpoint::Delete, "/api/v2/products"}, Id(payerID));
}

QJsonValue TPayerService::DeleteVariantOption(const QString& payerID)
{
    return Call({TEndpoint::Delete, "/api/v2/definitions/customfields"}, Id(payerID));
}

QJsonValue TPayerService::DeleteVariantOptionValue(const QString& optionPayerID, const QString& optionValueID)
{
    // The option is in the path and the value to delete is in the body, so this DELETE cannot do
    // without one.
    return Call({TEndpoint::Delete, "/api/v2/definitions/productVariant", "DeleteVariantOptionValue"},
        Id(optionPayerID), OptionValueBody(optionValueID));
}

QJsonValue TPayerService::PostBrand(const TBrand& brand)
{
    return Call({TEndpoint::Post, "/api/v2/definitions/brands"}, {}, BodyOf(brand));
}

QJsonValue TPayerService::PutBrand(const TBrand& brand)
{
    return Call({TEndpoint::Put, "/api/v2/definitions/brands"}, Id(brand.PayerID), BodyOf(brand));
}

QJsonValue TPayerService::PostCategory(const TCategory& category)
{
    return Call({TEndpoint::Post, "/api/v2/definitions/categories"}, {}, BodyOf(category, TSending::New));
}

QJsonValue TPayerService::PutCategory(const TCategory& category)
{
    return Call({TEndpoint::Put, "/api/v2/definitions/categories", "PutCategory"}, Id(category.PayerID),
        BodyOf(category, TSending::Change));
}

QJsonValue TPayerService::PostProduct(const TItem& item)
{
    return Call({TEndpoint::Post, "/api/v2/products", "PostProduct"}, {}, BodyOf(item, TSending::New));
}

QJsonValue TPayerService::PutProduct(const TItem& item)
{
    return Call({TEndpoint::Put, "/api/v2/products", "PutProduct"}, Id(item.PayerID), BodyOf(item, TSending::Change));
}

QJsonValue TPayerService::PostVariant(const TVariant& variant)
{
    return Call({TEndpoint::Post, "/api/v2/productVariant", "PostVariant"}, {}, BodyOf(variant, TSending::New));
}

QJsonValue TPayerService::PutVariant(const TVariant& variant)
{
    return Call({TEndpoint::Put, "/api/v2/productVariant", "PutVariant"}, Id(variant.PayerID),
        BodyOf(variant, TSending::Change));
}

QJsonValue TPayerService::PostVariantOption(const TVariantOption& option)
{
    return Call({TEndpoint::Post, "/api/v2/definitions/customfields", "PostVariantOption"}, {}, BodyOf(option));
}

QJsonValue TPayerService::PutVariantOption(const TVariantOption& option)
{
    return Call({TEndpoint::Put, "/api/v2/definitions/customfields"}, Id(option.PayerID), BodyOf(option));
}

QJsonValue TPayerService::PostVariantOptionValue(const TVariantOptionValue& optionValue)
{
    return Call({TEndpoint::Post, "/api/v2/definitions/customfieldsvalue", "PostVariantOptionValue"},
        Id(optionValue.VariantOptionID), BodyOf(optionValue, TSending::New));
}

QJsonValue TPayerService::PutVariantOptionValue(const TVariantOptionValue& optionValue)
{
    // Goes to the address of the option, not to customfieldsvalue, where a new value is posted;
    // the body says which value is meant.
    return Call({TEndpoint::Put, "/api/v2/definitions/customfields"}, Id(optionValue.VariantOptionID),
        BodyOf(optionValue, TSending::Change));
}

QJsonValue TPayerService::PutOrder(const TOrder& order)
{
    return Call({TEndpoint::Put, "/api/v2/orders", "PutOrder"}, Id(order.PayerID), BodyOf(order));
}

QJsonValue TPayerService::PostCargo(const TCargo& cargo)
{
    // On failure OutcomeUnknown matters here: the shipment may have been taken although no answer
    // came, and TShipment tells the user so.
    return Call({TEndpoint::Post, "/api/v3/cargo/prepare", "PostCargo", "PostCargoResponse"}, {}, BodyOf(cargo));
}
}
