/*
 * Turns the marketplace records into the JSON texts that the client sends. Each BodyOf builds one
 * object, and TSending decides where a new record and a changed one differ in their members or
 * sources. Most bodies set is_transferred to 1, the flag that kNotTransferred asks for with 0, so
 * sending a record also marks it as taken over. Nothing is checked here; the callers must have
 * filled the records.
 */
#include "module/logistics/engine/marketplace/payer_bodies.h"

namespace marketplace {
QString FilterBody(std::initializer_list<TServiceFilter> filters)
{
    const auto asObject = [](const TServiceFilter& filter) {
        return TJsonObject{{"field", filter.field}, {"operator", filter.op}, {"value", filter.value}};
    };
    // kNotTransferred alone gives {"filters":[{"field":"is_transferred","operator":1,"value":0}]}.
    return TJsonObject{{"filters", TJsonArray::Of(filters, asObject)}}.Text();
}

QString BodyOf(const TBrand& brand)
{
    return TJsonObject{{"name", brand.BrandName}, {"description", brand.Description}, {"is_transferred", 1}}.Text();
}

// A category that is changed keeps its parent unless another one is named.
QString BodyOf(const TCategory& category, TSending sending)
{
    TJsonObject body{{"name", category.CategoryName}, {"description", category.Description},
        {"price_percent", category.PriceIncreaseRate}, {"price", category.ConstantPrice}};
    // A new category sends parent_id even when it is empty; a changed one leaves the member out
    // then.
    if (sending == TSending::New || !category.ParentPayerID.isEmpty())
        body.Add("parent_id", category.ParentPayerID);
    return body.Add("is_transferred", 1).Text();
}

QString BodyOf(const TItem& item, TSending sending)
{
    const bool isNew = sending == TSending::New;
    const bool byPercent = item.DiscountOption == doPercent, fixed = item.DiscountOption == doFixedPrice;
    // A percentage is taken off the price: 200 with a discount of 15 gives 200 - 200 * 15 / 100 =
    // 170. A fixed price replaces it, and any other option leaves it as it is.
    const double price = fixed ? item.DiscountValue
        : byPercent            ? item.Price - item.Price * item.DiscountValue / 100
                               : item.Price;
    // A new item is never sent as a variant; its stock is TransactionAmount and its remaining
    // amount 0. A changed one sends its own flag and both amounts as the record has them.
    TJsonObject body{{"status", 1}, {"is_variant", !isNew && item.IsVariant}, {"name", item.ItemName},
        {"subtitle", item.ItemTitle}, {"description", item.ItemDescription}, {"barcode", item.Barcode},
        {"sku", item.SKU}, {"unit_code", item.UnitCode},
        {"stock_amount", isNew ? item.TransactionAmount : item.ItemAmount},
        {"remining_amount", isNew ? 0. : item.ItemRemainingAmount},  // the service spells it so
        {"name_on_invoice", item.InvoiceDescription}, {"market_price", fixed ? item.DiscountValue : item.Price},
        {"purchase_price", item.PurchasePrice}, {"price", price}, {"currency", item.PayerCurrency},
        {"max_sales_amount", double(item.MaxSaleAmount)}, {"stock_reduction_amount", double(item.ReductionAmount)},
        {"category_id", item.CategoryID}, {"brand_id", item.BrandID}, {"tax", item.TaxRate}, {"width", item.Width},
        {"height", item.Height}, {"weight", item.Weight}, {"length", item.Size}, {"mpn", "MPN-99999999"}, {"pdf", ""}};
    if (isNew)
        body.Add("pdflink", "");
    body.Add("is_entegrated", 1).Add("discount_option", item.DiscountOption);
    // discount_option goes out in any case, the percentage only where it applies.
    if (byPercent)
        body.Add("discount_percent", item.DiscountValue);
    return body.Text();
}

QString BodyOf(const TVariant& variant, TSending sending)
{
    const bool isNew = sending == TSending::New;
    const auto valueId = [](const TVariantOptionValue& value) {
        return TJsonObject{{"customfieldvalueid", value.PayerID}};
    };
    // A new variant goes out under VariantCode and VariantName, a changed one under SKU and
    // ItemName. Option values are named by PayerID alone, so they need their marketplace numbers
    // first. The amounts are spelled stockAmount and remainingAmount here, unlike in the item's
    // body.
    return TJsonObject{{"status", 1}, {"sku", isNew ? variant.VariantCode : variant.SKU},
        {"stockAmount", variant.StockAmount}, {"product_id", variant.ItemPayerID}, {"price", variant.Price},
        {"name", isNew ? variant.VariantName : variant.ItemName}, {"barcode", variant.Barcode}, {"remainingAmount", 0.},
        {"is_transferred", 1}, {"customfieldvalues", TJsonArray::Of(variant.VariantOptions, valueId)}}
        .Text();
}

QString BodyOf(const TVariantOption& option)
{
    return TJsonObject{{"name", option.VariantOptionName}, {"is_transferred", 1}}.Text();
}

// The marketplace takes option values as a list, so even a single one is wrapped:
// {"values":[{"id":"5"}]}.
static QString ValuesBody(const TJsonObject& value) { return TJsonObject{{"values", TJsonArray().Add(value)}}.Text(); }

QString BodyOf(const TVariantOptionValue& value, TSending sending)
{
    TJsonObject body;
    // The address of a change names the option, so the value's own id has to be in the body. A new
    // value has none yet.
    if (sending == TSending::Change)
        body.Add("id", value.PayerID);
    return ValuesBody(body.Add("name", value.VariantOptionValueName).Add("is_transferred", 1));
}

QString OptionValueBody(const QString& id) { return ValuesBody({{"id", id}}); }

// An order that has no invoice yet is only marked as taken over.
QString BodyOf(const TOrder& order)
{
    TJsonObject body{{"is_transferred", 1}};
    if (order.InvoiceNo.isEmpty())
        return body.Text();
    // The integration id joins invoice number and customer without a separator: A15 and C20 give
    // A15C20. The number shown as invoice_number is GibInvoiceNo, a different field.
    body.Add("invoice_integration", "Korvan")
        .Add("invoice_integration_id", order.InvoiceNo + order.CustomerCode)
        .Add("invoice_number", order.GibInvoiceNo)
        .Add("invoice_date", order.InvoiceDate.toString("yyyy-MM-dd HH:mm:ss"));
    if (!order.EDocPDFBase64.isEmpty())
        body.Add("pdf", order.EDocPDFBase64);
    if (!order.EDocPDFLink.isEmpty())
        body.Add("pdflink", order.EDocPDFLink);
    return body.Text();
}

QString BodyOf(const TCargo& cargo)
{
    // One key fills three members, and TShipment looks for the answer under it. Provider and key
    // must therefore be in the cargo before this is called; Send and EnsureCargoRecord put them
    // there.
    TJsonObject body{{"provider", cargo.CargoProvider}, {"cargo_key", cargo.CargoKey}, {"invoice_key", cargo.CargoKey},
        {"integration_code", cargo.CargoKey}, {"receiver_name", cargo.CustomerName},
        {"receiver_identification_no", cargo.TaxTCKNID}, {"receiver_address", cargo.Address},
        {"receiver_postalcode", cargo.PostalCode}, {"receiver_district", cargo.Distcrict},
        {"receiver_city", cargo.City}, {"receiver_country", cargo.Country}, {"receiver_phone", cargo.PhoneNumber},
        {"receiver_email", cargo.EMail}, {"package_description", cargo.DocNo + " belgesi için kargo gönderimi."}};
    const auto piece = [](const std::unique_ptr<TPackageInfo>& package) {
        return TJsonObject{{"volumetricweight", package->Deci}, {"weight", package->Weight},
            {"barcodenumber", package->Barcode}, {"productnumber", package->ProductID},
            {"description", package->Description}};
    };
    // A null list leaves piece_details out, while an empty one sends an empty array.
    if (cargo.PackageInfoList)
        body.Add("piece_details", TJsonArray::Of(*cargo.PackageInfoList, piece));
    return body.Text();
}
}
