/*
 * Builds the Shipment part of a DespatchAdvice. TShipmentWriter knows how each piece is written
 * and whether the typed values or the design's supply it. The two builders, for saved and for API
 * waybills, call its steps on one shared shipment node and decide which pieces may be missing and
 * which source of the departure goes first. HasDriver looks at what has been written, so it counts
 * only after Drivers. The last functions make the smaller Shipment of a single line, for its price
 * and package.
 */
#include "module/edoc/engine/despatch/shipment.h"
#include "module/core/format/dates.h"
#include "module/edoc/engine/despatch/api_waybill.h"
#include "module/edoc/engine/ubl/deliveries.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "platform/base/errors.h"

namespace {
// Vehicle, drivers, carrier and trailers are those typed with the waybill; where there are none, those of the design.
class TShipmentWriter {
public:
    TShipmentWriter(TEDocConversion& conversion, const TEIrsEkBilgiler& typed)
        : conversion(conversion), design(conversion.Design), typed(typed)
    {
        shipment.set("ID", "").make("ShipmentStage");
    }

    void GoodsValue(double total)
    {
        shipment.setAmount(
            "GoodsItem/ValueAmount", RoundAmount(conversion.NDSVal[ndstTutar], total), conversion.Currency());
    }

    bool Plate()  // false: there is none
    {
        const QString plate = typed.LICENSEPLATEID.isEmpty() ? design.Header(1072) : QString(typed.LICENSEPLATEID);
        if (!plate.isEmpty())
            shipment.setId("ShipmentStage/TransportMeans/RoadTransport/LicensePlateID", plate, "PLAKA");
        return !plate.isEmpty();
    }

    QList<int> DriverGroups() const { return design.Groups({1073, 1074, 1075, 1076}); }
    bool HasDriver() const { return bool(shipment.find("ShipmentStage/DriverPerson")); }

    // Typed drivers without a first name are skipped. One that remains is enough to leave the
    // design aside: with only the second place filled, one driver is sent and the design's groups
    // are not read.
    void Drivers()
    {
        AddDriver(typed.DPERSON1FIRSTNAME, typed.DPERSON1FAMILYNAME, typed.DPERSON1TITLE, typed.DPERSON1NID);
        AddDriver(typed.DPERSON2FIRSTNAME, typed.DPERSON2FAMILYNAME, typed.DPERSON2TITLE, typed.DPERSON2NID);
        AddDriver(typed.DPERSON3FIRSTNAME, typed.DPERSON3FAMILYNAME, typed.DPERSON3TITLE, typed.DPERSON3NID);
        if (HasDriver())
            return;
        for (int group : DriverGroups())
            AddDriver(design.Header(1073, group), design.Header(1074, group), design.Header(1075, group),
                design.Header(1076, group));
    }

    // The identity number alone decides: a typed carrier name without it is ignored and the design
    // is tried. The length of a typed number tells its scheme: 11 characters make it a TCKN, 10 or
    // any other length a VKN.
    bool Carrier()  // false: there is none
    {
        if (!typed.CARRIERVKN.isEmpty()) {
            const UblNode address = SetCarrier(
                typed.CARRIERVKN, typed.CARRIERVKN.size() == 11 ? "TCKN" : "VKN", typed.CARRIERNAME);
            SetPlace(address, typed.CARRIERSUBCITY, typed.CARRIERCITY, typed.CARRIERCOUNTRY);
        } else if (!design.Header(1077).isEmpty()) {
            const UblNode address = SetCarrier(design.Header(1077), design.HeaderOr(1078, "VKN"), design.Header(1079));
            SetPlace(address, design.Header(1080), design.Header(1081), design.Header(1082));
        }
        return bool(shipment.find("Delivery/CarrierParty"));
    }

    void DeliveryAddress(const TPartyCard& receiver)  // here the design goes first
    {
        // Each field is chosen by itself, so a design that gives only the city leaves postal code,
        // district and country to the receiver's card.
        UblNode address = shipment.make("Delivery/DeliveryAddress");
        address.set("PostalZone", design.HeaderOr(2043, receiver.PostaKodu));
        SetPlace(address, design.HeaderOr(2044, receiver.Ilce), design.HeaderOr(2045, receiver.Il),
            design.HeaderOr(2046, conversion.Codes.GetCountryName(receiver.UlkeKodu)));
    }

    std::optional<QDateTime> TypedDeparture() const
    {
        return IsZeroDate(typed.SEVKTAR) ? std::nullopt : std::optional(typed.SEVKTAR);
    }

    std::optional<QDateTime> DesignedDeparture() const
    {
        // A time without a date is ignored; a date without a time gets the present time of day.
        const QString date = design.Header(1085), time = design.Header(1086);
        if (date.isEmpty())
            return {};
        return QDateTime(DesignDate(date).date(), time.isEmpty() ? QTime::currentTime() : DesignDateTime(time).time());
    }

    void Departure(const std::optional<QDateTime>& given)
    {
        // The moment is taken once, so that date and time belong together even when midnight
        // passes between the two settings. With no departure given it is now.
        const QDateTime moment = given.value_or(QDateTime::currentDateTime());
        shipment.make("Delivery/Despatch").set("ActualDespatchDate", moment).set("ActualDespatchTime", moment);
    }

    void Trailers()
    {
        // Empty plates add nothing, so the search below tells whether a typed one was written;
        // only if none was does the design count.
        for (const QString& plate : {typed.DORSEPLAKA1, typed.DORSEPLAKA2, typed.DORSEPLAKA3})
            AddTrailer(plate, "DORSEPLAKA");
        if (shipment.find("TransportHandlingUnit"))
            return;
        for (int group : design.Groups({1083, 1084}))
            AddTrailer(design.Header(1084, group), design.Header(1083, group));
    }

    UblNode shipment = UblNode::Part("Shipment");

private:
    // The node is passed by value and yet written to: a copy of a UblNode refers to the same place
    // in the document.
    static void SetPlace(UblNode address, const QString& district, const QString& city, const QString& country)
    {
        address.set("CitySubdivisionName", district).set("CityName", city).set("Country/Name", country);
    }

    UblNode SetCarrier(const QString& id, const QString& scheme, const QString& name)  // answers his address
    {
        UblNode carrier = shipment.make("Delivery/CarrierParty");
        return carrier.setId("PartyIdentification/ID", id, scheme).set("PartyName/Name", name).make("PostalAddress");
    }

    void AddDriver(const QString& firstName, const QString& familyName, const QString& title, const QString& identity)
    {
        if (firstName.isEmpty())
            return;
        UblNode driver = shipment.add("ShipmentStage/DriverPerson");
        driver.set("FirstName", firstName).set("FamilyName", familyName).set("Title", title);
        driver.setId("NationalityID", identity, "TCKN");
    }

    void AddTrailer(const QString& plate, const QString& scheme)
    {
        if (!plate.isEmpty())
            shipment.add("TransportHandlingUnit").setId("TransportEquipment/ID", plate, scheme);
    }

    TEDocConversion& conversion;
    const TDesignValues& design;
    const TEIrsEkBilgiler& typed;
};
}

UblNode BuildDespatchShipment(TEDocConversion& conversion, const TGnlFat& waybill)
{
    const TUstBilgiler& header = waybill.Ust;
    TShipmentWriter writer(conversion, waybill.EIrsEkBilgiler);
    // The total must fit conversion.Currency(), in which GoodsValue writes it, hence the choice
    // between the two totals.
    if (conversion.Options.IrsaliyeFiyatBas)
        writer.GoodsValue(conversion.InForeignCurrency() ? header.DovizTut : header.GenelToplam);
    writer.Plate();
    writer.Drivers();
    // Either a carrier or a driver is enough, and the plate may be missing. Carrier() also writes
    // the carrier, so it has to stay on the left: behind HasDriver() it would be skipped for each
    // waybill that has a driver.
    if (!writer.Carrier() && !writer.HasDriver())
        RaiseWarning("Taşıyıcı Bilgisi veya Şoför Bilgisinin Girilmiş Olması Gereklidir!"
                     "(Delivery-CarrierParty-PartyIdentification-ID,ShipmentStageItem-DriverPerson)");
    writer.DeliveryAddress(PartyCardOf(header.TesCari.Kod.isEmpty() ? header.Cari : header.TesCari));
    // The design's departure goes before the typed one here, and after it for API waybills. The
    // despatch builder later compares the result with the issue date.
    const std::optional<QDateTime> designed = writer.DesignedDeparture();
    writer.Departure(designed ? designed : writer.TypedDeparture());
    writer.Trailers();
    return writer.shipment;
}

UblNode BuildApiDespatchShipment(TEDocConversion& conversion, const TEIrsaliyeUst& header)
{
    TShipmentWriter writer(conversion, header.Ship);
    if (header.GenelToplam > 0)
        writer.GoodsValue(header.GenelToplam);
    // Stricter than for saved waybills: plate, driver and carrier are each asked for, in this
    // order, and the first that is missing ends the work.
    if (!writer.Plate())
        RaiseWarning("Taşıyıcı Bilgileri Boş Olamaz!(ShipmentStageItem-TransportMeans-RoadTransport-LicensePlateID)");
    writer.Drivers();
    if (!writer.HasDriver() && writer.DriverGroups().isEmpty())
        RaiseWarning("Sürücü Bilgileri Boş Olamaz!(ShipmentStageItem-DriverPerson)");
    if (!writer.Carrier())
        RaiseWarning("Taşıyıcı Bilgisi Boş Geçilemez!(Delivery-CarrierParty-PartyIdentification-ID)");
    writer.DeliveryAddress(header.Cust.Vergi_Numarasi.isEmpty() ? TPartyCard() : header.Cust);
    const std::optional<QDateTime> typed = writer.TypedDeparture();
    writer.Departure(typed ? typed : writer.DesignedDeparture());
    writer.Trailers();
    return writer.shipment;
}

bool DesignNamesPackage(const TDesignValues& design, int lineIndex)
{
    // Both the package's ID and its quantity are needed; the quantity is later turned into a
    // number.
    return !design.Line(2035, lineIndex).isEmpty() && !design.Line(2036, lineIndex).isEmpty();
}

UblNode BuildDespatchLineShipment(
    TEDocConversion& conversion, int lineIndex, std::optional<double> price, double quantity)
{
    UblNode shipment = UblNode::Part("Shipment").set("ID", "");
    if (price) {  // a waybill has no place for a price but an invoice line, of which the rest stays empty
        UblNode line = shipment.make("GoodsItem/InvoiceLine");
        line.set("ID", "").set("InvoicedQuantity", 0).set("Item/Name", "");
        line.setAmount("Price/PriceAmount", *price, conversion.Currency());
        // The amount rests on the price as passed in, which the callers have already rounded: 12.5
        // for a quantity of 3 gives 37.5.
        line.setAmount("LineExtensionAmount", static_cast<long double>(*price) * quantity, conversion.Currency());
    }
    if (DesignNamesPackage(conversion.Design, lineIndex)) {
        const auto given = [&](int tag) { return conversion.Design.Line(tag, lineIndex); };
        // Replaces the empty ID set at the start; price and package can stand in the same
        // Shipment.
        shipment.set("ID", given(2032)).set("Delivery/ID", given(2033)).set("Delivery/Shipment/ID", given(2034));
        AddHandlingUnit(shipment.make("Delivery/Shipment"),
            {{.ID = given(2035), .TypeCode = given(2037), .Quantity = DesignNumber(given(2036))}});
    }
    return shipment;
}
