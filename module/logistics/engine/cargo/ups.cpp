/*
 * Makes one shipment for a document in two calls: a login that gives a session, then the shipment
 * sent under that session. Both calls pass through AskUps, which reads the reply by the type
 * table. A refused login, or parameters that give no shipment, come back as an error XML with no
 * result recorded. Once the shipment has been asked for, an answer that cannot be used raises
 * instead, because the carrier may have acted. TakeShipment records the single result and builds
 * the XML that users see.
 */
#include "module/logistics/engine/cargo/ups.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/logistics/engine/cargo/cargo_xml.h"
#include "module/ui/services/service_call.h"
#include <QUrl>

static const TSoapTypes& UpsTypes()
{
    // Each row names a type and its fields. A plus takes in the fields of another row, a colon
    // gives a field's type, and brackets mark an array. The names have to match the strings passed
    // to Set, Add, Text and Whole in this client. The table is built once, at the first call.
    static const TSoapTypes types(R"(
ShipperBlockA = ShipperAccountNumber ShipperName ShipperContactName ShipperAddress ShipperCityCode:int
    ShipperAreaCode:int
ConsigneeBlockA = ConsigneeAccountNumber ConsigneeName ConsigneeContactName ConsigneeAddress ConsigneeCityCode:int
    ConsigneeAreaCode:int
Goods = ServiceLevel:int PaymentType:int PackageType NumberOfPackages:int CustomerReferance CustomerInvoiceNumber
ShipmentInfo_Type1 = +ShipperBlockA ShipperPhoneNumber ShipperEMail ShipperExpenseCode +ConsigneeBlockA
    ConsigneePhoneNumber ConsigneeEMail ConsigneeExpenseCode +Goods DescriptionOfGoods DeliveryNotificationEmail

Parties = +ShipperBlockA ShipperPostalCode ShipperPhoneNumber ShipperPhoneExtension ShipperMobilePhoneNumber
    ShipperEMail ShipperExpenseCode +ConsigneeBlockA ConsigneePostalCode ConsigneePhoneNumber
    ConsigneePhoneExtension ConsigneeMobilePhoneNumber ConsigneeEMail ConsigneeExpenseCode +Goods
Services = DeliveryNotificationEmail IdControlFlag:int PhonePrealertFlag:int SmsToShipper:int SmsToConsignee:int
    InsuranceValue:decimal InsuranceValueCurrency ValueOfGoods:decimal ValueOfGoodsCurrency
    ValueOfGoodsPaymentType:int ThirdPartyAccountNumber ThirdPartyExpenseCode
DimensionInfo = DescriptionOfGoods Length:decimal Height:decimal Width:decimal Weight:decimal
ShipmentInfo_Type2 = +Parties DescriptionOfGoods +Services
ShipmentInfo_Type3 = +Parties +Services PackageDimensions:DimensionInfo[]
ShipmentInfo_TypeAll = +ShipmentInfo_Type2 PackageDimensions:DimensionInfo[] ShipperAccountId:int ShipperCityName
    ShipperAreaName ConsigneeAccountId:int ConsigneeCityName ConsigneeAreaName ThirdPartyAccountId:int
BoxType = BoxTypeCode:int BoxCount:int
OnDemandPickupRequestInfo_Type1 = LabelSource:int PickupRequestDay:datetime RequestedBoxList:BoxType[]
    ShipmentInfo:ShipmentInfo_Type3

ResultLogin_Type1 = SessionID ErrorCode:int ErrorDefinition
ResultCreateShipment_Type1 = ShipmentNo LinkForLabelPrinting BarkodArrayPng:string[] ErrorCode:int ErrorDefinition
ResultCreateShipment_Type1_XML = ShipmentNo ErrorCode:int ErrorDefinition ShipmentInfo:ShipmentInfo_TypeAll
    MinistryofFinanceNumber SlicCode WaybillList:string[]
ResultOnDemandPickupRequest_Type1 = +ResultCreateShipment_Type1_XML BarkodArrayPng:string[]

Login_Type1 = CustomerNumber UserName Password
CreateShipment_Type1 = SessionID ShipmentInfo:ShipmentInfo_Type1 ReturnLabelLink:bool ReturnLabelImage:bool
CreateShipment_Type2 = SessionID ShipmentInfo:ShipmentInfo_Type2 ReturnLabelLink:bool ReturnLabelImage:bool
CreateShipment_Type2TRT = +CreateShipment_Type2
CreateShipment_Type3 = SessionID ShipmentInfo:ShipmentInfo_Type3 ReturnLabelLink:bool ReturnLabelImage:bool
CreateShipment_Type3_XML = SessionID ShipmentInfo:ShipmentInfo_Type3
OnDemandPickupRequest_Type1 = SessionID OnDemandPickupRequestInfo:OnDemandPickupRequestInfo_Type1
)");
    return types;
}

// ---- What is sent

struct TUpsPlace {
    int City = 0, Area = 0;  // 0: the carrier's lists lack it
};

static QString UpsCode(const char* column, const QString& statement)
{
    // FindUpsPlace takes an empty text to mean that the name is not in the table.
    return CachedRows(Database().run(statement.toStdString())).Text(column).trimmed();
}

// A branch may have its city's name where others have its code.
static TUpsPlace FindUpsPlace(const QString& city, const QString& district, bool cityMayBeCode)
{
    // The name is tried first, and the text itself serves as the code only if that fails. A branch
    // with "34" in its city column finds no city of that name and keeps 34.
    QString code = UpsCode("SEHIRKODU", Sql("Select SEHIRKODU From SEHIRSABIT Where SEHIRADI = %1", city.trimmed()));
    if (code.isEmpty() && cityMayBeCode)
        code = city.trimmed();
    // The district is looked up under the city's code, since different cities may have districts
    // of the same name.
    const QString area = UpsCode("ILCEKODU",
        Sql("Select ILCEKODU From ILCESABIT Where SEHIRKODU = %1 And ILCEADI = %2", code, district.trimmed()));
    // Text that is not a number becomes 0, so a branch whose city is an unlisted name ends as 0
    // even after the fallback.
    return {code.toInt(), area.toInt()};
}

std::optional<TSoapRecord> TCargoUPS::BuildShipmentInfo() const
{
    const auto* params = dynamic_cast<const TUPSParamData*>(FInputData.FRuntimeParam.get());
    // Only parameters of the UPS type with a shipment based on the invoice can be sent. For others
    // Execute gets nothing back and stops before a shipment is asked for.
    if (!params || params->FShipmentBasedType != csbtInvoice)
        return {};
    // The sender is the branch of the session; the document has no say in it.
    const CachedRows branch(Database().run(
        Sql("Select UNVAN, ADRES, SEHIRKODU, ILCE From TBLSUBELER Where ISLETME_KODU = %1 And SUBE_KODU = %2",
            NeededSession().Company().IsletmeKodu, NeededSession().Branch())
            .toStdString()));
    const TUpsPlace from = FindUpsPlace(branch.Text("SEHIRKODU"), branch.Text("ILCE"), true);
    const TCariMas& receiver = ReceiverOf(FInputData);
    const TUpsPlace to = FindUpsPlace(receiver.Il, receiver.Ilce, false);

    // These turn positions into the carrier's codes: payment type 2 is sent as 4, not as 3, and
    // service level 0 as 2. A new value in the parameters needs its entry here, at the same
    // position.
    static constexpr int levels[] = {2, 3}, payments[] = {1, 2, 4};
    static constexpr const char* packages[] = {"D", "K"};
    // Names are cut to 40 characters and addresses to 255. A city or area that was not found goes
    // out as 0. Fields of the type that are not named here stay unset.
    return TSoapRecord(UpsTypes(), "ShipmentInfo_Type1")
        .Set("ShipperName", branch.Text("UNVAN").left(40))
        .Set("ShipperAddress", branch.Text("ADRES").left(255))
        .Set("ShipperCityCode", from.City)
        .Set("ShipperAreaCode", from.Area)
        .Set("ConsigneeName", receiver.Isim.left(40))
        .Set("ConsigneeAddress", receiver.Adres.left(255))
        .Set("ConsigneeCityCode", to.City)
        .Set("ConsigneeAreaCode", to.Area)
        .Set("NumberOfPackages", params->FKargoSay)
        .Set("ServiceLevel", levels[params->FUPSServiceLevelType])
        .Set("PaymentType", payments[params->FUPSPaymentType])
        .Set("PackageType", QString(packages[params->FUPSPackageType]));
}

// ---- The conversation

// The result of an operation; none where the answer is empty.
static std::optional<TSoapRecord> AskUps(
    const TSoapClient& service, const char* operation, const TSoapRecord& arguments)
{
    const TSoapAnswer answer = service.Ask({operation, {}, arguments.Elements()});
    // The result stands in an element named after the operation: Login_Type1 is answered in
    // Login_Type1Result.
    const XmlElement result = answer.Response.find(std::string(operation) + "Result");
    if (!result)
        return {};
    // The type's name is put together the other way round, as ResultLogin_Type1. An operation that
    // is new to this client therefore needs a row of that name in the table.
    const std::string type = "Result" + std::string(operation);
    return TSoapRecord(UpsTypes(), type, result);
}

QString TCargoUPS::Execute()
{
    const QString address = CargoServiceAddress("UPS_URL", "/wsCreateShipment/wsCreateShipment.asmx");
    const TCargoLogin& login = FInputData.FLogin;
    // The namespace takes only the host from the address. Its scheme is http and it has no port,
    // even when the service is reached by https on a port of its own.
    const TSoapClient service(address, "http://" + QUrl(address).host() + "/wsCreateShipment",
        {.User = login.CargoUserName, .Password = login.CargoPassword});
    // Null when the parameters are of another kind. The login then goes out with an empty customer
    // number, and BuildShipmentInfo gives nothing afterwards.
    const auto* params = dynamic_cast<const TUPSParamData*>(FInputData.FRuntimeParam.get());

    const auto session = AskUps(service, "Login_Type1",
        TSoapRecord(UpsTypes(), "Login_Type1")
            .Set("CustomerNumber", params ? params->FCustomerNumber : QString())
            .Set("UserName", login.CargoUserName)
            .Set("Password", login.CargoPassword));
    // A missing result and a code other than 0 are treated alike. No shipment has been asked for
    // yet, so asked stays false and the result list stays empty.
    if (!session || session->Whole("ErrorCode")) {
        const QString reason = session ? session->Text("ErrorDefinition").trimmed() : QString();
        return CreateCargoErrorXML(
            reason.isEmpty() ? Msg(3707, "The carrier has given no answer.") : WithoutCargoPassword(reason, login));
    }
    // Built before asked is set, so a failure while reading the branch or the places does not look
    // like a shipment that may exist.
    std::optional<TSoapRecord> shipment = BuildShipmentInfo();
    if (!shipment)
        return CreateCargoErrorXML(Msg(3707, "The carrier has given no answer."));
    // Set before the call and not after it: if the call raises halfway, the carrier may already
    // have made the shipment, and Asked() has to say so.
    asked = true;
    const auto answer = AskUps(service, "CreateShipment_Type1",
        TSoapRecord(UpsTypes(), "CreateShipment_Type1")
            .Set("SessionID", session->Text("SessionID").trimmed())
            .Add("ShipmentInfo", std::move(*shipment))
            .Set("ReturnLabelLink", true)
            .Set("ReturnLabelImage", true));
    // Unlike the failed login, this raises: an error XML would hide that the shipment may have
    // been made.
    if (!answer)
        throw EUnreadableReply(Msg(3707, "The carrier has given no answer."));
    return TakeShipment(*answer);
}

QString TCargoUPS::TakeShipment(const TSoapRecord& answer)
{
    const QString number = answer.Text("ShipmentNo").trimmed(), definition = answer.Text("ErrorDefinition");
    const qint64 code = answer.Whole("ErrorCode");
    // Code 0 without a number is neither a shipment nor a complaint. It raises before anything is
    // recorded.
    if (!code && number.isEmpty())
        throw EUnreadableReply();
    // The shipment's number is the key, and may be empty in a refusal. Code 5 with the definition
    // "Bad" and no number reads " - 5 - Bad".
    FResultDataList.push_back({number, code, number + " - " + QString::number(code) + " - " + definition});

    const std::pair<const char*, QString> elements[] = {{"SHIPMENTNO", number},
        {"LINKFORLABELPRINTING", answer.Text("LinkForLabelPrinting")},
        {"BARKODARRAYPNG", answer.Text("BarkodArrayPng")}, {"ERRORCODE", QString::number(code)},
        {"ERRORDEFINITION", definition}};
    // No encoding is declared, so XML takes it as UTF-8, which is how the bytes are read back
    // below.
    QByteArray xml = R"(<?xml version="1.0"?><UPS><SONUC>)";
    // The names are literals and go in as they are; the values come from the carrier and pass
    // through XmlText.
    for (const auto& [name, text] : elements)
        xml += '<' + QByteArray(name) + '>' + XmlText(text) + "</" + name + '>';
    return QString::fromUtf8(xml + "</SONUC></UPS>");
}
