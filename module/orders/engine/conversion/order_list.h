// The open orders that a bulk conversion offers, and how the ticked ones fall into documents.
#pragma once
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/extension_records.h"
#include <span>

namespace bulk_conversion {
enum TOrderType : uint8_t { otAll, otDomestic, otInternational };
enum TTransformType : uint8_t {  // what the ticked orders are sorted by; only neighbours merge
    ttOrderNo,
    ttDeliveryCustomerCode,
    ttDescription,
    ttCustomerCode,
    ttConditionCode,
    ttProjectCode
};
enum TFxUpdateType : uint8_t { futDontUpdate, futBuy, futSell, futEfectifBuy, futEfectifSell };  // the kinds of rates

struct TSipToIrsFatFilter {  // a code may be a list of codes (FilterValues); what is empty does not count
    TAltFat SourceDocType = afSSip;
    QString CustomerCode{};
    QDateTime OrderDateBegin{}, OrderDateEnd{};
    TGnlFatNo OrderNoBegin{}, OrderNoEnd{};
    TOrderType OrderType = otAll;
    QString ConditionCode{}, SalePersonCode{}, ProjectCode{}, SpecialCode1{}, SpecialCode2{}, Description{};
    QString BranchCode{};            // at the head office
    bool OnlyEDocCustomers = false;  // else only the others
    Numbered<QString, 16> AdditionalDescriptions{};
    QString AdvancedFilter{}, AdvancedOrder{};  // SQL of the restriction builder, over the alias MAS
};

struct TNewDocOptions {
    TAltFat DestinationDocType = afSFat;
    QString DocNo{};  // of the next document, as the official number is: the run moves both on
    QDateTime DocDate{}, DocIntegrationDate{};
    TFatTip DocType = ftAcik;  // export orders make export documents
    TOfficialNumber GIBDocNo{};
    QString ExceptionCode{};  // why lines of an e-document bear no VAT
    TTransformType TransformType = ttOrderNo;
    TTevkifatCalculationType TevkifatCalculationType = tctDontCalc;
    bool KeepsWithheld = false;  // what the orders withhold stays, though none is calculated
    bool VatOfCards = false;     // else that of the orders
    QString InvoiceSafeCode{};   // cash register of closed invoices
    bool NotInvoicable = false, BForm = false, EDispatch = false;
    bool TransitDispatch = false;  // bought goods go straight on to the delivery customer
    QString DocDescription{};
    bool Print = false;
    bool ApproveDocs = false;  // the user confirms each; the run switches it on when an exemption code is missing
    TFxUpdateType FXUpdateType = futDontUpdate;
    bool NotAskDesignCode = false;  // one print job for the run, which sends the mails too
    bool MergeOrders = false, MergeDifferentDeliveryCustomer = false, MergeDifferentCondition = false,
         MergeDifferentProjectCode = false, MergeDifferentSalesPerson = false;
    bool MergeDifferentDescription = false;  // descriptions never part a group
    TEIrsEkBilgiler EDispatchAdditionalInfo{};
    QString DeliveryCustomerCode{};
    double TransitRaiseRate = 0;
    bool EHODBS = false, YatirimTesvik = false;  // direct debit; investment incentive
};

struct TOrder {
    bool Selected = false;
    QString CustomerCode{}, CustomerName{}, OrderNo{};
    QDateTime OrderDate{};
    TFatTip OrderType = ftAcik;
    QString OrderTypeName{};
    TIhrIthTip ExportType = ftBosTip;
    QString ExportTypeName{};
    double TotalQuantity = 0, GrandTotal = 0;
    int ItemCount = 0;
    QString Description{};
    bool TaxIncluded = false;
    QString TaxIncludedStr{};
    int ConnectionNo = 0;  // contract
    QString SpecialCode1{}, SpecialCode2{}, PaymentCode{};
    int GenDisType1 = 0, GenDisType2 = 0, GenDisType3 = 0;
    QString DeliveryCustomerCode{}, ConditionCode{}, SalePersonCode{}, ProjectCode{};
    int BranchCode = 0;
    QChar SipIrsFat{};
};
using TOrderList = std::vector<std::unique_ptr<TOrder>>;
using TOrderGroup = std::span<const TOrder>;

QString OrderListStatement(const PARAM& prm, const TSipToIrsFatFilter& filter, const TNewDocOptions& options);
TOrderList ReadOpenOrders(const PARAM& prm, const TSipToIrsFatFilter& filter, const TNewDocOptions& options);

void SortOrders(std::vector<TOrder>& orders, TTransformType by);
TOrderGroup FirstGroup(TOrderGroup orders, const TNewDocOptions& options);  // those that make the next document
}
