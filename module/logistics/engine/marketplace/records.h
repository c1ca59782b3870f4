// What passes between the module and the marketplace. The client (payer_service.h) builds its requests from these; the
// cargo forms show, edit and send TCargo. An Inckey is a key of the module, a PayerID one of the marketplace.
#pragma once
#include "module/invoice/document/kinds.h"
#include "platform/system/json.h"
#include <memory>

namespace marketplace {
// Every record has ToJson: an object with one member a field, whose name begins with "f".
struct TBrand {
    QString BrandName{}, Description{};
    QDateTime UpdateDate{}, IntegrationDate{};
    QString PayerID{};
    int InckeyNo = 0;
    TJson ToJson() const;
};

struct TCategory {
    QString CategoryName{}, Description{};
    double PriceIncreaseRate = 0;  // percent added to prices
    double ConstantPrice = 0;
    QDateTime UpdateDate{}, IntegrationDate{};
    QString PayerID{};
    int InckeyNo = 0, ParentInckeyNo = 0;
    QString ParentPayerID{};
    TJson ToJson() const;
};

enum TDiscountOption { doNone, doPercent, doFixedPrice };  // what DiscountValue is

struct TItem {
    QString ItemCode{}, ItemName{};
    double TaxRate = 0;
    QString ItemTitle{}, InvoiceDescription{}, Barcode{}, UnitCode{}, ItemDescription{}, ItemDescriptionDisplayed{};
    QString Brand{}, BrandID{}, Category{}, CategoryID{};
    double WarehouseBalance = 0, OrderAmount = 0, TransactionAmount = 0;
    QString Currency{}, PayerCurrency{};
    int KorvanCurrency = 0;
    double Price = 0, PurchasePrice = 0;
    int MaxSaleAmount = 0, ReductionAmount = 0;
    double Width = 0, Size = 0, Height = 0, Weight = 0, Deci = 0;  // Size is the length
    QDateTime UpdateDate{}, IntegrationDate{};
    QString PayerID{};
    int InckeyNo = 0;
    double ItemAmount = 0, ItemRemainingAmount = 0;
    int DiscountOption = doNone;
    double DiscountValue = 0;
    QString SKU{};
    bool IsVariant = false;
    TJson ToJson() const;
};

struct TVariantOption {  // the marketplace calls it a custom field
    QString VariantOptionCode{}, VariantOptionName{};
    QDateTime UpdateDate{}, IntegrationDate{};
    QString PayerID{};
    int InckeyNo = 0;
    TJson ToJson() const;
};

struct TVariantOptionValue {
    QString VariantOptionCode{};
    QString VariantOptionID{};  // the marketplace's id of the option
    QString VariantOptionValueCode{}, VariantOptionValueName{};
    QDateTime UpdateDate{}, IntegrationDate{};
    QString PayerID{};
    int InckeyNo = 0;
    TJson ToJson() const;
};

struct TVariant {
    QString ItemCode{}, ItemName{}, ItemPayerID{}, VariantCode{}, VariantName{};
    double Price = 0, WarehouseBalance = 0, OrderAmount = 0, TransactionAmount = 0;
    QString Barcode{};
    QDateTime UpdateDate{}, IntegrationDate{};
    QString PayerID{};
    int InckeyNo = 0;
    std::vector<TVariantOptionValue> VariantOptions{};
    double StockAmount = 0;
    QString SKU{};
    TJson ToJson() const;
};

struct TOrderItem {
    QString PayerID{}, ItemCode{}, ItemName{};
    double Quantity = 0, Price = 0, TaxRate = 0;
    QString InvoiceDescription{};
    bool IsVariant = false;
    std::optional<TVariant> Variant{};
    TJson ToJson() const;
};

struct TOrder {
    QString OrderNo{};
    QDateTime Date{};
    QString CustomerName{}, CustomerAddress{}, CustomerCity{}, CustomerDistrict{}, CustomerCountry{};
    QString CustomerEMail{}, CustomerPhone{}, TaxOffice{}, TaxNumber{}, MarketPlace{};
    QString CargoProvider{}, CargoTrackingNumber{}, DeliveryCustomerName{}, DeliveryAdress{}, DeliveryPhone{};
    double OrderTotal = 0, Discount = 0, CargoTotal = 0, PaymentTotal = 0;
    std::vector<TOrderItem> ItemList{};
    int InckeyNo = 0;
    QString PayerID{};
    QDateTime UpdateDate{}, IntegrationDate{};
    QString KorvanOrderNo{};
    QDateTime InvoiceSendDate{}, EInvoiceSendDate{};
    bool HasEInvoiceOrEArchive = false;
    QString InvoiceNo{}, GibInvoiceNo{}, CustomerCode{};
    QDateTime InvoiceDate{};
    QString EDocPDFBase64{}, EDocPDFLink{}, InvoiceDescription{};
    bool Micro = false;
    TJson ToJson() const;
};

struct TPackageInfo {
    int PackageNo = 0;  // within the shipment, from 1
    double Weight = 0;  // kilograms
    double Deci = 0;    // volumetric weight
    QString Barcode{}, ProductID{}, Description{};
    bool FromDB = false;  // it has gone out already
    TJson ToJson() const;
};
using TPackageInfoList = std::vector<std::unique_ptr<TPackageInfo>>;

struct TCargo {  // a document that can be shipped, and its next shipment
    bool Selected = false;
    TAltFat DocType = afSFat;
    QString DocTypeName{};
    QString DATType{};  // the document's mark (YEDEK)
    QString DocNo{};
    QDateTime Date{};
    QString CustomerCode{}, CustomerName{};  // who receives it
    QString TaxTCKNID{};                     // tax number, else identity number
    QString Address{}, PostalCode{}, Distcrict{}, City{}, Country{}, PhoneNumber{}, EMail{};
    std::optional<TPackageInfoList> PackageInfoList{};  // none until they are first edited
    QString PackageInfoName{};                          // text of the link that edits them
    int CargoCount = 0;                                 // shipments that have a tracking number
    QString CargoProvider{}, CargoKey{};
    int InckeyNo = 0;  // of the open row in TBLPAZARYERIKARGODURUM
    TJson ToJson() const;
};
}
