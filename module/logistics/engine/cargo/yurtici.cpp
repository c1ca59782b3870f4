/*
 * Creates, cancels or queries shipments, each in a single call that carries the user and password
 * itself, so there is no login before it. BuildCall makes the arguments, and Execute sends them
 * and keeps the request with its password masked. A query's answer goes back whole. The answer to
 * a change is first checked for its namespace and then passed to TakeItems, which matches it with
 * the keys that were asked for and fills the result list.
 */
#include "module/logistics/engine/cargo/yurtici.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/logistics/engine/cargo/cargo_xml.h"
#include "module/ui/services/service_call.h"
#include <QRegularExpression>

// The service wants every field. In an operation that changes something its orders stand without a list around them.
static const TSoapTypes& YurticiTypes()
{
    // The rows createShipment, cancelShipment and queryShipment have to bear the names of the
    // operations, because BuildCall looks its type up by them. A star marks a field that may
    // repeat. The rows ending in VO, other than the order itself, describe answers.
    static const TSoapTypes types(R"(
ShippingOrderVO = cargoKey invoiceKey receiverCustName receiverAddress cityName townName receiverPhone1
    receiverPhone2 receiverPhone3 emailAddress taxOfficeId:long taxNumber taxOfficeName desi:double kg:double
    cargoCount:int waybillNo specialField1 specialField2 specialField3 ttInvoiceAmount:double ttDocumentId:long
    ttCollectionType ttDocumentSaveType dcSelectedCredit:long dcCreditRule:long description orgGeoCode
    privilegeOrder custProdId orgReceiverCustId
createShipment = wsUserName wsPassword userLanguage ShippingOrderVO:ShippingOrderVO*
cancelShipment = wsUserName wsPassword userLanguage cargoKeys
queryShipment = wsUserName wsPassword wsLanguage keys keyType:int addHistoricalData:bool onlyTracking:bool

baseResultVO = outFlag outResult
extendedBaseResultVO = +baseResultVO errCode
shippingOrderDetailVO = cargoKey errCode:int errMessage invoiceKey
shippingOrderResultVO = +extendedBaseResultVO count:long jobId:long shippingOrderDetailVO:shippingOrderDetailVO*
shippingCancelDetailVO = cargoKey docId:long errCode:int errMessage invoiceKey jobId:long operationCode:int
    operationMessage operationStatus
shippingCancelResultVO = +extendedBaseResultVO count:long senderCustId:long
    shippingCancelDetailVO:shippingCancelDetailVO*
YurticikargoWSException = errorCode:int errText

InvDocFieldVO = docId fieldName fieldNameExplanation fieldValue
InvDocCargoVO = unitId unitName eventId eventName reasonId reasonName eventDate eventTime cityName townName
ShippingDeliveryItemDetailVO = cargoKey docId invoiceNumber docNumber waybillNo documentDebitId senderCustId
    senderCustName senderAddressTxt receiverCustId receiverCustName receiverAddressTxt documentDate documentTime
    documentDelFlag receiverInfo docType docTypeExplanation contractId trackingUrl cargoType cargoTypeExplanation
    pickupType pickupTypeExplanation deliveryType deliveryTypeExplanation deliveryDate deliveryTime totalPrice
    totalVat totalAmount product totalDesi totalKg totalDesiKg totalCargo arrivalUnitId arrivalUnitName
    departureUnitId departureUnitName arrivalTrCenterUnitId arrivalTrCenterName departureTrCenterUnitId
    departureTrCenterName deliveryUnitId deliveryUnitName deliveryUnitType deliveryUnitTypeExplanation cargoEventId
    cargoEventExplanation cargoReasonId cargoReasonExplanation documentEventId documentReasonId
    documentEventExplanation documentReasonExplanation delInfoDeliveryFlag delInfoDelUnitId delEmpName delEmpId
    rejectStatus rejectStatusExplanation rejectDescription rejectReasonExplanation returnDocId returnDocumentDate
    returnDeliveryDate returnStatus returnStatusExplanation invDocFieldVOArray:InvDocFieldVO*
    invDocCargoVOArray:InvDocCargoVO*
shippingDeliveryDetailVO = cargoKey errCode:int errMessage invoiceKey jobId:long operationCode:int operationMessage
    operationStatus shippingDeliveryItemDetailVO:ShippingDeliveryItemDetailVO*
shippingDeliveryResultVO = +extendedBaseResultVO count:long senderCustId:long
    shippingDeliveryDetailVO:shippingDeliveryDetailVO*
)",
        TSoapTypes::SentEmpty);
    return types;
}

// Indexed by FOprType, so the order has to be that of its values: create, cancel, query. The same
// name picks the argument type and the element that is sent.
static constexpr const char* yurticiOperations[] = {"createShipment", "cancelShipment", "queryShipment"};

// One order for the document, or one for each of its lines.
std::vector<TSoapRecord> TCargoYurtici::BuildShippingOrders() const
{
    const TCargoParamData* params = FInputData.FRuntimeParam.get();
    const TGnlFat& document = *FInputData.FCargoData;
    // The document's number serves as both keys. The carrier gives cargoKey back, and TakeItems
    // compares it.
    const auto order = [](const QString& key) {
        return TSoapRecord(YurticiTypes(), "ShippingOrderVO").Set("cargoKey", key).Set("invoiceKey", key);
    };
    std::vector<TSoapRecord> orders;
    // Only a shipment based on the invoice has a receiver and a parcel count. Missing parameters
    // lead to the other branch.
    if (params && params->FShipmentBasedType == csbtInvoice) {
        const TCariMas& receiver = ReceiverOf(FInputData);
        orders.push_back(order(document.Ust.FatIrs_No)
                             .Set("receiverCustName", receiver.Isim)
                             .Set("receiverAddress", receiver.Adres)
                             .Set("receiverPhone1", receiver.Tel)
                             .Set("cargoCount", params->FKargoSay));
    } else {
        // These orders carry their keys and nothing else, and a document without lines gives none.
        // TakeItems compares a successful answer with the number in the header, so the numbers of
        // the lines have to be the same.
        for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
            orders.push_back(order(line->STra_FATIRSNO));
    }
    return orders;
}

TSoapRecord TCargoYurtici::BuildCall() const
{
    TSoapRecord call(YurticiTypes(), yurticiOperations[FInputData.FOprType]);
    call.Set("wsUserName", FInputData.FLogin.CargoUserName).Set("wsPassword", FInputData.FLogin.CargoPassword);
    switch (FInputData.FOprType) {
    case scfCreateShipment:
        call.Set("userLanguage", "TR");
        // Each order is added under the same name, which gives repeated elements side by side.
        for (TSoapRecord& order : BuildShippingOrders())
            call.Add("ShippingOrderVO", std::move(order));
        break;
    // FInputXML holds the keys here, separated by commas, and no XML. TakeItems splits the same
    // text to check the answer.
    case scfCancelShipment: call.Set("userLanguage", "TR").Set("cargoKeys", FInputData.FInputXML); break;
    // The query calls its language wsLanguage where the other two say userLanguage. A wrong name
    // would not be found in its row of the table.
    case scfQueryShipment: call.Set("wsLanguage", "TR").Set("keys", FInputData.FInputXML); break;
    }
    return call;
}

// What the carrier adds to a refusal stands in a message of its own.
[[noreturn]] static void TellYurticiFault(const ESoapFault& fault)
{
    const TSoapRecord detail(YurticiTypes(), "YurticikargoWSException", fault.Detail.find("YurticikargoWSException"));
    // The detail may have no text of its own; trimming then removes the space that was put between
    // the two.
    RaiseWarning((QString::fromUtf8(fault.what()) + ' ' + detail.Text("errText")).trimmed());
}

QString TCargoYurtici::Execute()
{
    // Serves twice: as the namespace of the request, and below as the one that the answer to a
    // change must have.
    const QString space = "http://" + NeededServiceSetting("KARGO", "YURTICI_DOMAIN")
        + "/ShippingOrderDispatcherServices";
    // The test service differs in its host only; path and namespace stay the same.
    const QString address = CargoServiceAddress(
        FUseTestWS ? "YURTICI_TEST_URL" : "YURTICI_URL", "/KOPSWebServices/ShippingOrderDispatcherServices");
    const bool changes = FInputData.FOprType != scfQueryShipment;
    const TSoapClient service(address, space,
        {.User = FInputData.FLogin.CargoUserName,
            .Password = FInputData.FLogin.CargoPassword,
            .Prefix = changes ? "ship" : "",
            .NamesAction = false});

    // The call is complete before asked is set, so an error while building it does not count as a
    // shipment that may exist.
    const TSoapElement call{yurticiOperations[FInputData.FOprType], {}, BuildCall().Elements()};
    // A query changes nothing at the carrier, so it leaves the flag false even if it fails. For
    // the others the flag must be set before the call, which may raise after the carrier has
    // acted.
    asked = changes;
    // The lambda lets the answer be const although a fault is caught on the way. TellYurticiFault
    // does not return, so no value is needed after it; other exceptions pass through.
    const TSoapAnswer answer = [&] {
        try {
            return service.Ask(call);
        } catch (const ESoapFault& fault) {
            TellYurticiFault(fault);
        }
    }();
    static const QRegularExpression password("<wsPassword>[^<]*</wsPassword>");
    // Kept before the answer is checked, so the request can still be read when one of the checks
    // below raises. When the call itself raises, it stays empty.
    FSendingXML =
        QString::fromUtf8(answer.Request).replace(password, "<wsPassword>" + QString(8, '*') + "</wsPassword>");
    // A query ends here: its answer is not checked for the namespace, and the result list stays
    // empty.
    if (!changes)
        return QString::fromUtf8(answer.Envelope.root().source());

    const std::vector<XmlElement> payload = answer.Response.children();
    if (QString::fromUtf8(answer.Response.namespaceUri()) != space)
        throw EUnreadableReply();
    // The answer has the right namespace but nothing in it. Users get an error XML, no result is
    // recorded, and asked remains true.
    if (payload.empty())
        return CreateCargoErrorXML(Msg(3707, "The carrier has given no answer."));
    // Queries have returned above, so the other case is a cancellation. Only the first child of
    // the response is read.
    if (FInputData.FOprType == scfCreateShipment)
        TakeItems({YurticiTypes(), "shippingOrderResultVO", payload[0]}, "shippingOrderDetailVO");
    else
        TakeItems({YurticiTypes(), "shippingCancelResultVO", payload[0]}, "shippingCancelDetailVO");
    return QString::fromUtf8(payload[0].source());
}

// Only an answer to what was asked counts.
void TCargoYurtici::TakeItems(const TSoapRecord& answer, const char* list)
{
    // This list of keys hides the member flag of the same name. "A1,A2" gives two keys; spaces are
    // not removed here, so the text must have none around its commas.
    QStringList asked = FInputData.FInputXML.split(',');
    if (FInputData.FOprType == scfCreateShipment)
        asked = {FInputData.FCargoData->Ust.FatIrs_No};
    for (const TSoapRecord& detail : answer.Records(list)) {
        const QString key = detail.Text("cargoKey");
        const qint64 code = detail.Whole("errCode");
        // Only a success has to match a key that was asked for. A complaint is recorded under
        // whatever key it names, so that the user still gets to read it.
        if (!code && !asked.contains(key.trimmed()))
            throw EUnreadableReply(Msg(37412, "The carrier has answered for another shipment:") + ' ' + key);
        FResultDataList.push_back(
            {key, code, key + " - " + detail.Text("errMessage") + " - " + detail.Text("invoiceKey")});
    }
}
