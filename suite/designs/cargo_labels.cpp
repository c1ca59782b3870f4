// The neighbour "KargoDizayn": it reads what was handed to a carrier, and the engine of this folder prints the labels.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/designs/design_kinds.h"
#include "module/ui/designs/design_library.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"
#include "platform/system/xml.h"
#include <QRegularExpression>

namespace {
// Turns the stored record of a shipment into the data of a label design. CargoLabels does the main
// work: it reads the record with its customer, takes the carrier's codes out of the stored answer
// and adds a "Koliler" row for each parcel. It is reached from KargoBasim, which prints the
// result, and from NewestCargoLabels, which supplies the latest record to the design kinds.
// KargoBasim is registered by name while static objects are initialised.
CachedRows ReadShipment(QChar kind, const QString& customer, const QString& number)
{
    return CachedRows(Database().run(
        Sql("Select K.*, C.CARI_ISIM, C.CARI_ADRES, C.CARI_ILCE, C.CARI_IL, C.CARI_TEL From TBLKARGOISLEM K"
            " Left Join TBLCASABIT C On C.CARI_KOD = K.CARI_KODU"
            " Where K.SUBE_KODU = %1 And K.FTIRSIP = %2 And K.FATIRS_NO = %3 And K.CARI_KODU = %4",
            NeededSession().Branch(), kind, number, customer)
            .toStdString()));
}

struct TCarrierCodes {
    QString shipment;      // by which the carrier knows it
    QStringList barcodes;  // pictures in Base64, where he draws them himself
};

// Each carrier answers in its own form. What cannot be read leaves the document's number, which every carrier is given.
TCarrierCodes CodesOfAnswer(const QString& answer, const QString& number)
{
    try {
        const XmlDocument document(answer.toUtf8());
        if (const XmlElement result = document.root().find("SONUC")) {
            // Lines that do not start like a PNG are dropped, so a blank line left by the split
            // takes no parcel's place. Two pictures with an empty line between them give a list of
            // two.
            static const QRegularExpression pngInBase64("^iVBORw0KGgo");
            return {
                result.find("SHIPMENTNO").text(), result.find("BARKODARRAYPNG").text().split('\n').filter(pngInBase64)};
        }
        // An empty key counts as no answer and falls through to the document's number.
        if (const QString key = document.root().find("shippingOrderDetailVO/cargoKey").text(); !key.isEmpty())
            return {key, {}};
    } catch (const EXmlError&) {
    }
    return {number, {}};
}

TDesignData CargoLabels(QChar kind, const QString& customer, const QString& number)
{
    const CachedRows shipment = ReadShipment(kind, customer, number);
    // Stands before the first field is read, so that no label is made from an empty result.
    if (!shipment.Found())
        RaiseWarning(Msg(5616, "The document has no cargo record.") + ' ' + number);
    const TCarrierCodes codes = CodesOfAnswer(shipment.Text("RESPONSE_XML"), number);
    const QString carrier = shipment.Integer("KARGOSIRKET") ? Msg(3938, "UPS") : Msg(3706, "Yurtiçi Kargo");
    // A count of 0 still gives one label.
    const int parcels = std::max(shipment.Integer("KARGOSAY"), 1);

    TDesignData data{.Title = carrier + ' ' + number,
        .Values = {{"Kargo", carrier}, {"No", number}, {"Tarih", shipment.Date("GONDERIM_TARIHI")},
            {"GonderiNo", codes.shipment}, {"KoliSayisi", TDesignNumber{double(parcels), 0}}, {"Cari.Kod", customer},
            {"Cari.Unvan", shipment.Text("CARI_ISIM")}, {"Cari.Adres", shipment.Text("CARI_ADRES")},
            {"Cari.Ilce", shipment.Text("CARI_ILCE")}, {"Cari.Il", shipment.Text("CARI_IL")},
            {"Cari.Tel", shipment.Text("CARI_TEL")}}};
    AddCompanyFields(data.Values, NeededSession().Branch());
    // Parcels are numbered from 1, pictures from 0. With three parcels and two pictures the third
    // row gets Koli 3 and an empty BarkodResmi, because value() returns an empty string past the
    // end.
    for (int parcel = 0; parcel < parcels; parcel++)
        data.Lists["Koliler"].push_back(
            {{"Koli", TDesignNumber{double(parcel + 1), 0}}, {"BarkodResmi", codes.barcodes.value(parcel)}});
    return data;
}

bool KargoBasim(TBasisClass&, int module, QChar kind, const QString& customer, const QString& number)
{
    return PrintWithDesign(module, CargoLabels(kind, customer, number));
}

std::optional<TDesignData> NewestCargoLabels(int)
{
    const CachedRows row(Database().run("Select * From KARGOISLEM Order By INCKEYNO Desc Limit 1"));
    // The newest row gives just the key; CargoLabels then reads the shipment itself. An empty
    // table gives no data instead of a warning.
    return row.Found()
        ? std::optional(CargoLabels(row.Text("FTIRSIP").at(0), row.Text("CARI_KODU"), row.Text("FATIRS_NO")))
        : std::nullopt;
}
const TDesignKinds cargoDesignKinds{{kCargoDesigns, 26083, NewestCargoLabels}};

// Nobody reads the bool; it exists so that its initialiser runs the registration.
[[maybe_unused]] const bool cargoLabelsRegistered = [] {
    RegisterExport(kCargoDesignLibrary, "KargoBasim", KargoBasim);
    return true;
}();
}
