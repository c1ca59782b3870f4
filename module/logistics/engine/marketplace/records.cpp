/*
 * Turns each record into a JSON object. Each ToJson lists its members through FIELD, which makes
 * the key from the member's name and hands the value to InJson. The overload chosen by type then
 * passes plain values on, writes a date as ISO text and calls ToJson for a nested record, so an
 * order carries its lines and a line its variant. The records are only read and no state is kept.
 */
#include "module/logistics/engine/marketplace/records.h"

namespace marketplace {
// Taken for a type without a closer match below, such as text, numbers and flags. A member of a
// type that TJson can't be made from needs an overload of its own.
static TJson InJson(const auto& value) { return value; }
// A date that was never set, like the UpdateDate of a new record, gives an empty TJson and not the
// text of an invalid date.
static TJson InJson(const QDateTime& date) { return date.isValid() ? TJson(IsoDateText(date)) : TJson(); }
static TJson InJson(TAltFat kind) { return int(kind); }
static TJson InJson(const TPackageInfo& package) { return package.ToJson(); }
static TJson InJson(const TVariantOptionValue& value) { return value.ToJson(); }
static TJson InJson(const TVariant& variant) { return variant.ToJson(); }
static TJson InJson(const TOrderItem& item) { return item.ToJson(); }
// The pointer must hold an object, as it is followed without a test. A list of pointers thus comes
// out like a list of the objects themselves.
template <class T> static TJson InJson(const std::unique_ptr<T>& object) { return InJson(*object); }
template <class T> static TJson InJson(const std::vector<T>& list)
{
    return TJsonArray::Of(list, [](const T& each) { return InJson(each); });
}
// Without a value the result is an empty TJson, while an optional that holds an empty list gives
// an empty array. Packages never edited and packages all removed so stay distinct.
template <class T> static TJson InJson(const std::optional<T>& value) { return value ? InJson(*value) : TJson(); }

// The key is spelled exactly as the member: FIELD(PayerID) becomes {"fPayerID", InJson(PayerID)}.
// Renaming a member therefore changes the JSON.
#define FIELD(name) \
    { \
        "f" #name, InJson(name) \
    }

TJson TBrand::ToJson() const
{
    return TJsonObject{FIELD(BrandName), FIELD(Description), FIELD(UpdateDate), FIELD(IntegrationDate), FIELD(PayerID),
        FIELD(InckeyNo)};
}

TJson TCategory::ToJson() const
{
    return TJsonObject{FIELD(CategoryName), FIELD(Description), FIELD(PriceIncreaseRate), FIELD(ConstantPrice),
        FIELD(UpdateDate), FIELD(IntegrationDate), FIELD(PayerID), FIELD(InckeyNo), FIELD(ParentInckeyNo),
        FIELD(ParentPayerID)};
}

TJson TItem::ToJson() const
{
    return TJsonObject{FIELD(ItemCode), FIELD(ItemName), FIELD(TaxRate), FIELD(ItemTitle), FIELD(InvoiceDescription),
        FIELD(Barcode), FIELD(UnitCode), FIELD(ItemDescription), FIELD(ItemDescriptionDisplayed), FIELD(Brand),
        FIELD(BrandID), FIELD(Category), FIELD(CategoryID), FIELD(WarehouseBalance), FIELD(OrderAmount),
        FIELD(TransactionAmount), FIELD(Currency), FIELD(PayerCurrency), FIELD(KorvanCurrency), FIELD(Price),
        FIELD(PurchasePrice), FIELD(MaxSaleAmount), FIELD(ReductionAmount), FIELD(Width), FIELD(Size), FIELD(Height),
        FIELD(Weight), FIELD(Deci), FIELD(UpdateDate), FIELD(IntegrationDate), FIELD(PayerID), FIELD(InckeyNo),
        FIELD(ItemAmount), FIELD(ItemRemainingAmount), FIELD(DiscountOption), FIELD(DiscountValue), FIELD(SKU),
        FIELD(IsVariant)};
}

TJson TVariantOption::ToJson() const
{
    return TJsonObject{FIELD(VariantOptionCode), FIELD(VariantOptionName), FIELD(UpdateDate), FIELD(IntegrationDate),
        FIELD(PayerID), FIELD(InckeyNo)};
}

TJson TVariantOptionValue::ToJson() const
{
    return TJsonObject{FIELD(VariantOptionCode), FIELD(VariantOptionID), FIELD(VariantOptionValueCode),
        FIELD(VariantOptionValueName), FIELD(UpdateDate), FIELD(IntegrationDate), FIELD(PayerID), FIELD(InckeyNo)};
}

TJson TVariant::ToJson() const
{
    return TJsonObject{FIELD(ItemCode), FIELD(ItemName), FIELD(ItemPayerID), FIELD(VariantCode), FIELD(VariantName),
        FIELD(Price), FIELD(WarehouseBalance), FIELD(OrderAmount), FIELD(TransactionAmount), FIELD(Barcode),
        FIELD(UpdateDate), FIELD(IntegrationDate), FIELD(PayerID), FIELD(InckeyNo), FIELD(VariantOptions),
        FIELD(StockAmount), FIELD(SKU)};
}

TJson TOrderItem::ToJson() const
{
    return TJsonObject{FIELD(PayerID), FIELD(ItemCode), FIELD(ItemName), FIELD(Quantity), FIELD(Price), FIELD(TaxRate),
        FIELD(InvoiceDescription), FIELD(IsVariant), FIELD(Variant)};
}

TJson TOrder::ToJson() const
{
    // GibInvoiceNo is written out by hand because its key has GIB in capitals; FIELD would make it
    // fGibInvoiceNo.
    return TJsonObject{FIELD(OrderNo), FIELD(Date), FIELD(CustomerName), FIELD(CustomerAddress), FIELD(CustomerCity),
        FIELD(CustomerDistrict), FIELD(CustomerCountry), FIELD(CustomerEMail), FIELD(CustomerPhone), FIELD(TaxOffice),
        FIELD(TaxNumber), FIELD(MarketPlace), FIELD(CargoProvider), FIELD(CargoTrackingNumber),
        FIELD(DeliveryCustomerName), FIELD(DeliveryAdress), FIELD(DeliveryPhone), FIELD(OrderTotal), FIELD(Discount),
        FIELD(CargoTotal), FIELD(PaymentTotal), FIELD(ItemList), FIELD(InckeyNo), FIELD(PayerID), FIELD(UpdateDate),
        FIELD(IntegrationDate), FIELD(KorvanOrderNo), FIELD(InvoiceSendDate), FIELD(EInvoiceSendDate),
        FIELD(HasEInvoiceOrEArchive), FIELD(InvoiceNo), {"fGIBInvoiceNo", GibInvoiceNo}, FIELD(CustomerCode),
        FIELD(InvoiceDate), FIELD(EDocPDFBase64), FIELD(EDocPDFLink), FIELD(InvoiceDescription), FIELD(Micro)};
}

TJson TPackageInfo::ToJson() const
{
    return TJsonObject{FIELD(PackageNo), FIELD(Weight), FIELD(Deci), FIELD(Barcode), FIELD(ProductID),
        FIELD(Description), FIELD(FromDB)};
}

TJson TCargo::ToJson() const
{
    // PackageInfoList passes through the overloads for the optional, the list and the pointer
    // before a package's own ToJson is reached.
    return TJsonObject{FIELD(Selected), FIELD(DocType), FIELD(DocTypeName), FIELD(DATType), FIELD(DocNo), FIELD(Date),
        FIELD(CustomerCode), FIELD(CustomerName), FIELD(TaxTCKNID), FIELD(Address), FIELD(PostalCode), FIELD(Distcrict),
        FIELD(City), FIELD(Country), FIELD(PhoneNumber), FIELD(EMail), FIELD(PackageInfoList), FIELD(PackageInfoName),
        FIELD(CargoCount), FIELD(CargoProvider), FIELD(CargoKey), FIELD(InckeyNo)};
}

#undef FIELD
}
