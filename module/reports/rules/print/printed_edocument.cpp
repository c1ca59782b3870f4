/*
 * Finds the e-document that was stored for a trade document and gathers what the paper shows of
 * it. EDocumentOf reads one row from the database; where there is none, the series of the number
 * decides whether the paper must warn that sending is still due. Otherwise the stored XML is
 * parsed once, and the readers copy their parts of it into one TPrintedEDocument. Parties and
 * goods are taken over only after sending, while the square code and the shipment are read from a
 * draft too.
 */
#include "module/reports/rules/print/printed_edocument.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/edoc/rules/model/ubl_node.h"
#include "module/edoc/rules/routines/on_paper.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/params/param_record.h"

// An e-waybill comes before the e-invoice of the same export waybill. The invoice was sent as that e-invoice.
static CachedRows StoredEDocument(const TUstBilgiler& u)
{
    // KIND is 0 for an e-waybill, 1 for an e-archive invoice and 2 for an e-invoice. The lowest
    // kind wins, and within it the highest INCKEYNO, so one row comes back at most. A cancellation
    // in TBLEARSIV is a row of its own with TIP '1' and the same UUID, which is why such rows are
    // kept out of the first part and are asked for by Exists. An invoice ('1') also finds an
    // e-invoice stored under '3', but not an e-waybill.
    return CachedRows(Database().run(Bind(
        "Select * From (Select 1 KIND, INCKEYNO, GIB_FATIRS_NO, UUID, XMLVERI, EARSIVID Is Null DRAFT,"
        " Exists (Select 1 From TBLEARSIV C Where C.UUID = A.UUID And C.TIP = '1') CANCELLED From TBLEARSIV A"
        " Where SUBE_KODU = %1 And FTIRSIP = %2 And FATIRS_NO = %3 And TIP Not In ('1', '2')"
        " Union All Select Case When YEDEK4 = 3 Then 0 Else 2 End, INCKEYNO, GIB_FATIRS_NO, UUID, XMLVERI,"
        " Coalesce(ZARFID, '') = '', YEDEK7 Is Not Null From TBLEFATURA"
        " Where SUBE_KODU = %1 And (FTIRSIP = %2 Or %2 = '1' And FTIRSIP = '3' And Coalesce(YEDEK4, 0) <> 3)"
        " And FATIRS_NO = %3) E Order By KIND, INCKEYNO Desc Limit 1",
        u.Sube, AltFatKod[u.FtIrSip], u.FatIrs_No)));
}

// By its number; the tax authority does not know it yet.
static bool BecomesEDocument(const TGnlFat& document)
{
    const TGnlFatNo& number = document.Ust.FatIrs_No;
    // Each sort of e-document has its own test of the series. For a document that becomes none of
    // them the answer is false, and the paper bears no warning.
    switch (GetEBelge(document)) {
    case ebEFatura: return IsEfatSeri(document.Prm, number, nullptr, false, false, false, false);
    // The first three characters of the number are its series.
    case ebEArsiv: return CheckEArchiveSeries(number.left(3));
    case ebEIrsaliye: return IsEIrsSeri(number, nullptr);
    default: return false;
    }
}

// It may come from the customer's template, which the document itself does not know.
static void ReadShipment(const UblNode& shipment, TPrintedEDocument& printed)
{
    printed.Plate = shipment.text("ShipmentStage/TransportMeans/RoadTransport/LicensePlateID");
    printed.Carrier = shipment.text("Delivery/CarrierParty/PartyName/Name");
    QStringList drivers;
    // A shipment can have several drivers; they end up in one text, such as "Ali Kaya, Can Ak".
    for (const UblNode& driver : shipment.all("ShipmentStage/DriverPerson"))
        drivers += driver.text("FirstName") + ' ' + driver.text("FamilyName");
    printed.Drivers = drivers.join(", ");
    const UblNode left = shipment.find("Delivery/Despatch");
    // The XML keeps date and time in two elements, which become one moment here.
    printed.Departure = {left.date("ActualDespatchDate"), left.time("ActualDespatchTime")};
}

// The role is the front part of the field names: "Cari." gives "Cari.Unvan", "Cari.Adres" and so
// on.
static void ReadParty(const UblNode& party, const std::string& role, std::map<std::string, QString>& fields)
{
    const QString name = party.text("PartyName/Name"),
                  person = party.text("Person/FirstName") + ' ' + party.text("Person/FamilyName");
    // A party without any name adds no fields at all, so a design can tell a missing party from
    // one with empty parts. The person's name holds the joining blank even when both parts are
    // empty, hence the trimming.
    if (name.isEmpty() && person.trimmed().isEmpty())
        return;
    const UblNode address = party.find("PostalAddress");
    const QStringList street{address.text("StreetName"), address.text("BuildingName"), address.text("BuildingNumber")};
    fields[role + "Unvan"] = name.isEmpty() ? person.trimmed() : name;
    // Absent parts leave double blanks, which simplified closes: a street "Lale", no building name
    // and the number "5" give "Lale 5".
    fields[role + "Adres"] = street.join(' ').simplified();
    fields[role + "Ilce"] = address.text("CitySubdivisionName");
    fields[role + "Il"] = address.text("CityName");
    fields[role + "PostaKodu"] = address.text("PostalZone");
    fields[role + "VergiDairesi"] = party.text("PartyTaxScheme/TaxScheme/Name");
    // Other identifications are passed over. The scheme becomes the end of the field name, as in
    // "Cari.VKN" or "Cari.TCKN".
    for (const UblNode& id : party.all("PartyIdentification/ID"))
        if (const QString scheme = id.attribute({}, "schemeID"); scheme == u"VKN" || scheme == u"TCKN")
            fields[role + scheme.toStdString()] = id.text();
}

// Waybills and invoices name the same roles by different elements, so the kind of the XML chooses
// the path for seller, customer and lines.
static void ReadPartiesAndGoods(const UblNode& sent, TPrintedEDocument& printed)
{
    const bool waybill = sent.kind() == UblKind::DespatchAdvice;
    const UblNode abroad = sent.find("BuyerCustomerParty/Party"),  // an export is addressed to the customs
        customer = sent.find(waybill ? "DeliveryCustomerParty/Party" : "AccountingCustomerParty/Party");
    const auto ids = abroad.all("PartyIdentification/ID");
    // The scheme PARTYTYPE among its identifications tells that this party is the real buyer of an
    // export. Otherwise the usual customer is taken.
    const bool isAbroad = std::ranges::any_of(
        ids, [](const UblNode& id) { return id.attribute({}, "schemeID") == u"PARTYTYPE"; });
    const UblNode& buyer = isAbroad ? abroad : customer;
    ReadParty(sent.find(waybill ? "DespatchSupplierParty/Party" : "AccountingSupplierParty/Party"), "Firma.",
        printed.Parties);
    ReadParty(buyer, "Cari.", printed.Parties);
    ReadParty(buyer.find("AgentParty"), "Teslim.", printed.Parties);
    // Names are appended under the code of the goods. If a code stands on two lines, its list has
    // two names, the first for the earlier line; changing the order would give lines the wrong
    // name.
    for (const UblNode& line : sent.all(waybill ? "DespatchLine" : "InvoiceLine"))
        printed.Goods[line.text("Item/SellersItemIdentification/ID")] += line.text("Item/Name");
}

TPrintedEDocument EDocumentOf(const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    // Kinds that the company does not send out, and documents without a number, get an empty
    // result without a query.
    if (!OneOf(u.FtIrSip, {afSFat, afSIrs, afDepo, afLokalDepo, afAmbarC}) || u.FatIrs_No.isEmpty())
        return {};
    const QString notSent = Msg(26109, "The e-document has not been sent");
    const CachedRows stored = StoredEDocument(u);
    if (!stored.Found())
        return {.Warning = BecomesEDocument(document) ? notSent : QString()};
    const int kind = stored.Integer("KIND");
    // The database gives a true boolean as "t". A parameter can switch off the mark on drafts, one
    // for e-archive invoices and another for the other two kinds.
    const bool draft = stored.Text("DRAFT") == "t" && !(kind == 1 ? ArchiveDraftsUnmarked : DraftsUnmarked).IsOn();
    // A cancellation goes before the draft mark, as only one warning fits on the paper.
    TPrintedEDocument printed{.Title = kind == 0 ? Msg(5176, "E-waybill")
            : kind == 1                          ? Msg(3816, "E-archive invoice")
                                                 : Msg(3817, "E-invoice"),
        .Number = stored.Text("GIB_FATIRS_NO"),
        .Ettn = stored.Text("UUID"),
        .Warning = stored.Text("CANCELLED") == "t" ? Msg(26110, "Cancelled")
            : draft                                ? notSent
                                                   : QString()};
    if (const QByteArray xml = stored.Text("XMLVERI").toUtf8(); !xml.isEmpty()) {
        const UblNode sent = UblNode::FromXml(xml);
        printed.SquareCode = SquareCodeOf(sent);
        // Asks the column and not the variable draft: the parameter may hide the warning, but the
        // data of an unsent document are still not final.
        if (stored.Text("DRAFT") != "t")
            ReadPartiesAndGoods(sent, printed);
        if (sent.kind() == UblKind::DespatchAdvice)
            ReadShipment(sent.find("Shipment"), printed);
    }
    return printed;
}
