/*
 * Fills a payment request from a customer's card and exchanges JSON with the online collection
 * service. The constructor reads address, credential and log switch once, so an object keeps the
 * branch of the session in which it was made. The public requests go through Call, which wipes the
 * last result, sends, logs and hands the answer to a lambda of the request. What is thrown on the
 * way ends in Failed and becomes fErrorMessage. Callers look at fIsSuccessful first, for
 * fReturnUrl keeps its old value after a failure.
 */
#include "module/banking/engine/online/collection_service.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/literals.h"
#include <QJsonArray>

static QString CollectionAddress() { return NeededServiceAddress("ETAHSILAT", "URL"); }

// The service knows the branch by its tax number, after the credential.
static QString CollectionAuthorization()
{
    const TBasisClass& session = NeededSession();
    const CachedRows branch(
        Database().run(Sql("Select VNO, TCNO From TBLSUBELER Where SUBE_KODU = %1 And ISLETME_KODU = %2",
            session.Branch(), session.Company().IsletmeKodu)
                           .toStdString()));
    // A branch without a VNO is known by its TCNO instead.
    const QString number = branch.Text("VNO").isEmpty() ? branch.Text("TCNO") : branch.Text("VNO");
    const QString credential = NeededServiceSecret("ETAHSILAT", "CREDENTIAL") + ':' + number;
    return "Authorization: Basic " + QString::fromLatin1(credential.toUtf8().toBase64());
}

// In kuruş: 0.07 is "007".
static QString CollectionAmount(double amount)
{
    // The two fixed decimals make dropping the point the same as multiplying by 100: 12.5 becomes
    // "12.50" and then "1250". Without them it would go out as "125".
    return QString::number(RoundToDecimals(amount, 2), 'f', 2).remove('.');
}

std::optional<TCollectionObject> TCollectionObject::OfCustomer(const QString& code)
{
    // The left join gives one row for each active contact, and a customer without contacts still
    // has his row. Contacts with a TAHSILATEMAIL come first, then the lowest INCKEYNO, so the
    // first row has the contact that is wanted.
    const CachedRows card(Database().run(
        "Select CA.CARI_KOD, CARI_ISIM, VERGI_DAIRESI, VERGI_NUMARASI, TCKIMLIKNO, CARI_ADRES, CA.CARI_IL, UL.ULKEADI,"
        " CA.POSTAKODU, CE.CEPTEL, CE.CEPTEL2, CE.TAHSILATEMAIL, CA.CM_BORCT, CA.CM_ALACT From CASABIT CA"
        " Join CASABITEK EK On CA.CARI_KOD = EK.CARI_KOD"
        " Left Join TBLCARIEMAIL CE On CE.CARI_KOD = CA.CARI_KOD And CE.AKTIF = 1"
        " Left Join ULKESABIT UL On UL.ULKEKODU = CA.ULKE_KODU Where CA.CARI_KOD = $1"
        " Order By Case When CE.TAHSILATEMAIL Is Null Then 1 Else 0 End, CE.INCKEYNO",
        {code.toStdString()}));
    if (!card.Found())
        return {};
    // Picks the name of the column first and then reads it: with an empty VERGI_NUMARASI the
    // TCKIMLIKNO is taken. If both are empty, so is the result.
    const auto either = [&](const char* first, const char* second) {
        return card.Text(card.Text(first).isEmpty() ? second : first);
    };
    // Fields that are not named here keep their defaults, such as a link by both ways that lasts a
    // day. Debits of 150.25 and credits of 100 ask for 50.25; a customer with more credit than
    // debit gets 0, not a negative amount.
    return TCollectionObject{.CustomerName = card.Text("CARI_ISIM"),
        .CustomerCode = card.Text("CARI_KOD"),
        .CustomerTaxID = either("VERGI_NUMARASI", "TCKIMLIKNO"),
        .CustomerTaxOffice = card.Text("VERGI_DAIRESI"),
        .CustomerPhone = either("CEPTEL", "CEPTEL2"),
        .CustomerEMail = card.Text("TAHSILATEMAIL"),
        .CustomerCity = card.Text("CARI_IL"),
        .CustomerCountry = card.Text("ULKEADI"),
        .CustomerAddress = card.Text("CARI_ADRES"),
        .CustomerZipCode = card.Text("POSTAKODU"),
        .Amount = std::max(RoundToDecimals(card.Float("CM_BORCT") - card.Float("CM_ALACT"), 2), 0.)};
}

static const TSpecialParam collectionServiceLog{
    "CARI", "ETAHSILATLOG", 44014, "What the service of e-collections is asked and answers goes"};

// What is thrown here reaches the caller, unlike errors of the requests, which Call catches. The
// log switch is read here too, so a change counts from the next object on.
TECollectionService::TECollectionService()
    : fUrlBase(CollectionAddress()), fAuthorization(CollectionAuthorization()),
      fLog("E-Tahsilat", collectionServiceLog.IsOn() ? "INFO;ERROR;REQUEST;RESPONSE" : "")
{}

// Call runs the lambda before it returns, so the list is filled by then. An empty list may mean a
// failure or a service without any POS; fIsSuccessful tells which.
std::vector<TVirtualPos> TECollectionService::GetCollectionFramework()
{
    std::vector<TVirtualPos> all;
    Call({"/posintegration/all", "Pos bilgileri alınıyor", "Pos bilgileri alındı"}, {}, [&](const QJsonValue& answer) {
        // Raised inside Call, so it ends as fErrorMessage and not as an exception of this method.
        if (!answer.isArray())
            RaiseWarning(Msg(34601, "The answer of the collection service is no list."));
        for (const QJsonValue pos : answer.toArray())
            all.push_back({int(JsonAsInteger(pos["paymentProviderId"])), JsonAsText(pos["posDisplayName"])});
    });
    return all;
}

// Members are spelt as the service spells them.
void TECollectionService::SendPaymentLink(const TCollectionObject& aParams)
{
    // PaymentProviderID, CustomerCity and CustomerCountry have no place in this body, so setting
    // them changes nothing about a link.
    const TJsonObject body{{"amount", CollectionAmount(aParams.Amount)}, {"isEditAmount", aParams.IsCustomAmount},
        {"customerName", aParams.CustomerName}, {"customerCode", aParams.CustomerCode},
        {"customerTaxCode", aParams.CustomerTaxID}, {"customerTaxOffice", aParams.CustomerTaxOffice},
        {"customerZipCode", aParams.CustomerZipCode}, {"customerAddress", aParams.CustomerAddress},
        {"customerEmail", aParams.CustomerEMail}, {"customerPhone", aParams.CustomerPhone},
        {"isApplyComission", aParams.ApplyComission}, {"linkDescription", aParams.Description},
        {"linkSendType", aParams.LinkSendType}, {"linkExpireDate", aParams.LinkExpireDate}};
    Call({"/PaymentLink", "Ödeme linki gönderiliyor", "Ödeme linki gönderildi"}, body.Text(),
        [this](const QJsonValue& answer) { TakeAddress(answer["paymentPageUrl"]); });
}

// The payer is not let choose the POS here, so the caller sets PaymentProviderID beforehand; a 0
// is sent as it is. The fields about the link, the commission and the tax office are not sent.
void TECollectionService::SendInstantCollection(const TCollectionObject& aParams)
{
    // The contact comes by value, so each address is completed on its own copy with the same four
    // members.
    const auto withAddress = [&](TJsonObject contact) {
        contact.Add("city", aParams.CustomerCity).Add("country", aParams.CustomerCountry);
        return contact.Add("address", aParams.CustomerAddress).Add("zipCode", aParams.CustomerZipCode);
    };
    TJsonObject body{{"amount", CollectionAmount(aParams.Amount)}, {"paymentProvider", aParams.PaymentProviderID},
        {"isEditAmount", aParams.IsCustomAmount}, {"isClientSelectPaymentProvider", false},
        {"paymentDescriptionInputVisible", !aParams.Description.isEmpty()}};
    // The text is sent only along with a visible field: an empty description hides the field and
    // leaves this member out.
    if (!aParams.Description.isEmpty())
        body.Add("PaymentDescriptionInitialValue", aParams.Description);
    body.Add("paymentDescriptionInputRequired", false).Add("isSendEmail", true).Add("callbackUrl", "");
    body.Add("customer",
        TJsonObject{{"nameSurname", aParams.CustomerName}, {"code", aParams.CustomerCode},
            {"taxCode", aParams.CustomerTaxID}, {"email", aParams.CustomerEMail},
            {"gsmNumber", aParams.CustomerPhone}});
    body.Add("shippingAdress",
        withAddress(TJsonObject{{"contactName", aParams.CustomerName}, {"code", aParams.CustomerCode}}));
    body.Add("billingAdress", withAddress(TJsonObject().Add("contactName", aParams.CustomerName)));
    Call({"/paymentform", "Anlık tahsilat gönderiliyor", "Anlık tahsilat gönderildi"}, body.Text(),
        [this](const QJsonValue& answer) {
            // The style of the desktop chooses between two addresses in the answer. Only the
            // chosen one is checked, so the other may be missing.
            TakeAddress(answer[IsWebStyleDesktop() ? "paymentPageUrl" : "iframeUrl"]);
        });
}

// Without a body it asks, with one it posts.
void TECollectionService::Call(
    const TOperation& operation, const QString& body, const std::function<void(const QJsonValue&)>& take)
{
    const QString address = fUrlBase + operation.path;
    // Wiped before anything can fail, so that an old success or message is never read as the
    // result of this request.
    fIsSuccessful = false;
    fErrorMessage.clear();
    try {
        fLog.RequestLog(operation.asking, address, body);
        const QJsonValue answer = body.isEmpty()
            ? restClient.GET2JSON(address, fAuthorization)
            : restClient.POST2JSON(address, body, fAuthorization);
        // Undefined stands for text that could not be parsed. A JSON null is a value and goes on
        // to take, which judges the shape of the answer.
        if (answer.isUndefined())
            RaiseWarning(Msg(34602, "The answer of the collection service is no JSON."));
        fLog.ResponseLog(operation.answered, address, JsonText(answer));
        // The answer is logged before take sees it, so one that take refuses can still be found in
        // the log. Success is set last, because take may raise.
        take(answer);
        fIsSuccessful = true;
    } catch (const std::exception& error) {
        Failed(error);
    }
}

void TECollectionService::TakeAddress(const QJsonValue& address)
{
    // toString gives an empty text for a missing member, a null or a number alike, so they all end
    // here.
    if (address.toString().isEmpty())
        RaiseWarning(Msg(34603, "The collection service has not answered with an address."));
    // Checked before it is stored, so an address that is refused never gets into fReturnUrl.
    CheckServiceAddress(address.toString());
    fReturnUrl = address.toString();
}

// A refusal in JSON has its reason in "Message", or is shown whole.
void TECollectionService::Failed(const std::exception& error)
{
    // Set at once, as this text stays when the error is no refusal by the service or its body is
    // no JSON.
    fErrorMessage = QString::fromUtf8(error.what());
    fLog.ErrorLog("Son işlemde hata alındı", fErrorMessage);
    QString refusal;
    if (!VRestClient::IsRestException(error, refusal))
        return;
    const QJsonValue answer = ParseJson(refusal);
    if (answer.isUndefined())
        return;
    // A body {"Message":"X"} gives X, while {"code":7} has no such member and is shown whole.
    const QString message = JsonAsText(answer["Message"]);
    fErrorMessage = message.isEmpty() ? UnescapeTurkishChars(JsonText(answer)) : message;
    fLog.ErrorLog("Son işlemde hata açıklaması", fErrorMessage);
}
