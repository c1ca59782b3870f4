/*
 * Writes the Delivery of a line for customs, along one of two paths. For an export, address,
 * terms, tariff code, transport mode and packages are gathered in a TExportDelivery, which
 * AddExportDelivery writes unchecked; the weights are then added to the Shipment that it returns.
 * For a sale under a permit, the tariff and permit codes must have exact lengths, and the Shipment
 * carries a customs declaration instead of packages. Both paths can take the tariff code from the
 * line or from the stock cards, which one TLineDeliveries looks up once, and both raise a warning
 * naming the stock when there is none.
 */
#include "module/edoc/engine/ubl/deliveries.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/ubl/line_selection.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/engine/export/export_data.h"
#include "module/invoice/lines/line_list.h"
#include "platform/base/errors.h"

// Pieces

void AddIncotermsDeliveryTerms(UblNode delivery, const QString& code)
{
    delivery.add("DeliveryTerms").setId("ID", code, "INCOTERMS");
}

void AddCustomsGoodsItem(UblNode shipment, const QString& tariffCode)
{
    shipment.add("GoodsItem").set("RequiredCustomsID", tariffCode);
}

void AddTransportModeStage(UblNode shipment, const QString& code)
{
    shipment.add("ShipmentStage").set("TransportModeCode", code);
}

void AddHandlingUnit(UblNode shipment, const std::vector<TUblPackage>& packages)
{
    // The unit is added before the loop, so an empty list still makes one. A caller who wants none
    // leaves Packages unset.
    UblNode unit = shipment.add("TransportHandlingUnit");
    for (const TUblPackage& package : packages)
        unit.add("ActualPackage")
            .set("ID", package.ID)
            .set("Quantity", package.Quantity)
            .setIfAny("PackagingTypeCode", package.TypeCode);
}

QString IncotermsOf(TIhrIthTip type)
{
    // Indexed by the value of TIhrIthTip, so the entries must stand in the order of that enum. The
    // assertion below compares only the count: it catches a missing entry, not two that are
    // swapped.
    static constexpr const char* terms[] = {"ftBosTip", "FOB", "CIF", "ftCf", "FOT", "ftIhrKayit", "DAF", "EXW",
        "ftIhrKurFarki", "CIP", "CPT", "DAT", "DAP", "DDP", "DES", "DEQ", "DDU", "FCA", "FAS", "CFR", "DPU"};
    static_assert(std::size(terms) == ftDPU + 1);
    const QString term = terms[type];
    // The test is case-sensitive: "FOB" and "FOT" pass as terms, while "ftCf" raises.
    if (term.startsWith("ft"))  // the name of a type that has no code
        RaiseWarning("Uyumsuz İhracat Tipi:" + term);
    return term;
}

// A row counts its packages; one that does not counts its goods.
std::vector<TUblPackage> PackagesOfLine(const TIhracatEfatObj& exportData, int lineKey, bool isSalesProforma)
{
    // On a sales proforma a setting decides whether goods may stand in for missing packages, and
    // it is read only then. With KapAdedi 0 and Miktar 250 the quantity is 250, or 0 on a proforma
    // with the setting off. With KapAdedi 4 it is 4 in either case.
    const bool goodsCount = !isSalesProforma || GetCachedParamQuery(PRM_DISTICARET_IHR)->IsOn("KAPSIFIRSAMIKKULLAN");
    std::vector<TUblPackage> packages;
    for (const auto& row : exportData.CekiItemList)
        if (row->KalemInckeyno == lineKey)
            packages.push_back({.ID = row->PaketNo,
                .TypeCode = exportData.GetPaketTypeCode(row->PaketTip),
                .Quantity = row->KapAdedi == 0 && goodsCount ? row->Miktar : row->KapAdedi});
    return packages;
}

QStringList GetPackageBrandNotes(const TIhracatEfatObj& exportData, int lineKey)
{
    QStringList notes;
    for (const auto& row : exportData.CekiItemList)
        if (row->KalemInckeyno == lineKey)
            notes += "Package Brand: " + exportData.GetPaketMarka(row->PaketTip);
    // Rows that share a brand leave one note, at the place of the first, even when their package
    // types differ.
    notes.removeDuplicates();
    return notes;
}

// Sets its fields whatever they hold, unlike the setIfAny used for package types. The permit path
// passes an empty place and so sets each of them to empty text.
static void SetDeliveryAddress(UblNode address, const TExportDelivery& place)
{
    address.set("StreetName", place.Street)
        .set("BuildingName", place.BuildingName)
        .set("BuildingNumber", place.BuildingNumber)
        .set("CitySubdivisionName", "")
        .set("CityName", place.City)
        .set("PostalZone", place.PostalZone)
        .set("Country/Name", place.Country);
}

UblNode AddExportDelivery(UblNode line, const TExportDelivery& delivery)
{
    UblNode node = line.add("Delivery");
    SetDeliveryAddress(node.make("DeliveryAddress"), delivery);
    AddIncotermsDeliveryTerms(node, delivery.Incoterms);
    UblNode shipment = node.make("Shipment").set("ID", "");
    AddCustomsGoodsItem(shipment, delivery.TariffCode);
    AddTransportModeStage(shipment, delivery.TransportMode);
    if (delivery.Packages)
        AddHandlingUnit(shipment, *delivery.Packages);
    // Returned so that the caller can add what TExportDelivery does not carry, such as the
    // weights.
    return shipment;
}

// Lines of a saved document

[[noreturn]] static void RefuseStockOfLine(const TGnlKalem& line, const QString& reason)
{
    RaiseWarning(" Stok Kodu: " + line.STra_KOD + reason);
}

QString TLineDeliveries::GetLineCustomsTariffCode(const TGnlKalem& line)
{
    // The line's own code wins over that of its stock card. An empty answer means that neither has
    // one, and it is left to the callers to raise.
    if (!line.KalemDetay.STHAR_GTIP.isEmpty())
        return line.KalemDetay.STHAR_GTIP;
    // Asked for all stocks of the document at once and kept for the other lines. When each line
    // brings its own code, the cards are not looked up at all.
    if (!tariffCodes)
        tariffCodes = TariffCodesOfStocks(StockCodesOf(document));
    return tariffCodes->value(line.STra_KOD);
}

void TLineDeliveries::BuildExportLineDelivery(UblNode node, const TIhracatEfatObj& exportData, int lineIndex)
{
    const TGnlKalem& line = *document.FGnlKalemler.GetKalem(lineIndex);
    const TDesignValues& design = conversion.Design;
    // Falls back field by field, not address by address: a delivery customer with a street but no
    // postal code is shown with the buyer's postal code. What it finds is only the default for the
    // values of the design.
    const auto ofReceiver = [&](auto field) -> QString {
        return (document.Ust.TesCari.*field).isEmpty() ? document.Ust.Cari.*field : document.Ust.TesCari.*field;
    };
    TExportDelivery delivery{.Street = design.LineOr(2012, lineIndex, ofReceiver(&TCariMas::Adres)),
        .BuildingName = design.Line(2013, lineIndex),
        .BuildingNumber = design.Line(2014, lineIndex),
        .City = design.LineOr(2015, lineIndex, ofReceiver(&TCariMas::Il)),
        .PostalZone = design.LineOr(2016, lineIndex, ofReceiver(&TCariMas::POSTAKODU)),
        .Country = design.LineOr(2017, lineIndex, conversion.Codes.GetCountryName(ofReceiver(&TCariMas::ULKE_KODU))),
        .Incoterms = IncotermsOf(document.Ust.Exporttype),
        .TariffCode = exportData.GetGTip(line.IncKeyNo),
        .TransportMode = exportData.NakliyeTipi};
    // The export data come first, by the key of the line, and only then the line's own code and
    // the stock card. The length is not checked here, as it is for a permit.
    if (delivery.TariffCode.isEmpty())
        delivery.TariffCode = GetLineCustomsTariffCode(line);
    if (delivery.TariffCode.isEmpty())
        RefuseStockOfLine(line,
            " Gümrük Tarife Kodu Bulunamadı! Çeki Listesi kaydını / Stok Kartı bilgilerini kontrol ediniz!"
            " Çeki Listesi Sıra No: "
                + QString::number(lineIndex + 1));
    // Without any packing rows Packages stays unset, and no handling unit is written. When there
    // are rows but none for this line, it is set to an empty list, and the unit is added without
    // packages.
    if (!exportData.CekiItemList.empty())
        delivery.Packages = PackagesOfLine(exportData, line.IncKeyNo, document.Ust.FtIrSip == afSProforma);

    UblNode shipment = AddExportDelivery(node, delivery);
    const auto setWeight = [&](UblPath measure, int weightTag, int unitTag) {
        const QString weight = design.Line(weightTag, lineIndex), unit = design.Line(unitTag, lineIndex);
        // A weight needs both its number and its unit in the design. When either is empty it is
        // left out without a warning.
        if (!weight.isEmpty() && !unit.isEmpty())
            shipment.setQuantity(measure, DesignNumber(weight), unit);
    };
    setWeight("GrossWeightMeasure", 2021, 2022);
    setWeight("NetWeightMeasure", 2023, 2024);
}

// The lines of the permits: the seller's, of which there may be several, and then the buyer's.
static void AddPermitLineCodes(UblNode issuer, const TGnlKalem& line)
{
    static constexpr int kLength = 11;
    const TGnlKalemDetay& detail = line.KalemDetay;
    // The list takes precedence, and the single number counts only when the list is empty. With
    // both empty no seller's code is written and nothing is raised, whereas the buyer's code is
    // required.
    QStringList sellers = detail.DiibNoList;
    if (sellers.isEmpty() && !detail.DIIBNO.isEmpty())
        sellers = {detail.DIIBNO};
    for (const QString& code : sellers) {
        // The length is taken as entered, without trimming: 11 characters and a trailing blank
        // make 12, and the line is refused. An empty entry in the list is refused as well.
        if (code.size() != kLength)
            RefuseStockOfLine(line, " Satır Kodu Bilgisi 11 Karakter Olmalıdır!:" + code);
        issuer.add("PartyIdentification").setId("ID", code, "SATICIDIBSATIRKOD");
    }
    if (detail.AliciDIIBNO.isEmpty())
        RefuseStockOfLine(line, " Alıcı DİİB No Bilgisi Dolu Olmalıdır!:");
    if (detail.AliciDIIBNO.size() != kLength)
        RefuseStockOfLine(line, " Alıcı DİİB No Bilgisi 11 Karakter Olmalıdır!:" + detail.AliciDIIBNO);
    issuer.add("PartyIdentification").setId("ID", detail.AliciDIIBNO, "ALICIDIBSATIRKOD");
}

void TLineDeliveries::BuildDiibLineDelivery(UblNode node, int lineIndex)
{
    const TGnlKalem& line = *document.FGnlKalemler.GetKalem(lineIndex);
    const QString tariffCode = GetLineCustomsTariffCode(line);
    if (tariffCode.isEmpty())
        RefuseStockOfLine(line, " Gümrük Tarife Kodu Bulunamadı!  Stok Kartı bilgilerini kontrol ediniz!");
    // Separators count too: 8471.30.00.00.00 has 16 characters and is refused, while 847130000000
    // has 12 and passes. Both checks on the tariff code come before anything is added to the node.
    if (tariffCode.size() != 12)
        RefuseStockOfLine(line, " Gümrük Tarife Kodu 12 Karakter Olmalıdır!:" + tariffCode);
    UblNode shipment = node.add("Delivery").make("Shipment").set("ID", "");
    AddCustomsGoodsItem(shipment, tariffCode);
    UblNode issuer = shipment.make("TransportHandlingUnit/CustomsDeclaration").set("ID", "").make("IssuerParty");
    // This can still raise when part of the Delivery is already in the tree, so a caller who
    // catches the warning must not go on with this node.
    AddPermitLineCodes(issuer, line);
    SetDeliveryAddress(issuer.make("PostalAddress"), {});
}
