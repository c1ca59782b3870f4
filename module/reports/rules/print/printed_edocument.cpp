#include "module/reports/rules/print/printed_edocument.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/edoc/rules/model/ubl_node.h"
#include "module/edoc/rules/routines/on_paper.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/params/param_record.h"

// An e-waybill comes before the e-invoice of the same export waybill.
static CachedRows StoredEDocument(const TUstBilgiler& u)
{
    return CachedRows(Database().run(
        Sql("Select * From (Select 1 KIND, INCKEYNO, GIB_FATIRS_NO, UUID, XMLVERI, EARSIVID Is Null DRAFT,"
            " Exists (Select 1 From TBLEARSIV C Where C.UUID = A.UUID And C.TIP = '1') CANCELLED From TBLEARSIV A"
            " Where SUBE_KODU = %1 And FTIRSIP = %2 And FATIRS_NO = %3 And TIP Not In ('1', '2')"
            " Union All Select Case When YEDEK4 = 3 Then 0 Else 2 End, INCKEYNO, GIB_FATIRS_NO, UUID, XMLVERI,"
            " Coalesce(ZARFID, '') = '', YEDEK7 Is Not Null From TBLEFATURA"
            " Where SUBE_KODU = %1 And FTIRSIP = %2 And FATIRS_NO = %3) E Order By KIND, INCKEYNO Desc Limit 1",
            int(u.Sube), QChar(AltFatKod[u.FtIrSip]), QString(u.FatIrs_No))
            .toStdString()));
}

// By its number; the tax authority does not know it yet.
static bool BecomesEDocument(const TGnlFat& document)
{
    const TGnlFatNo& number = document.Ust.FatIrs_No;
    switch (GetEBelge(document)) {
    case ebEFatura: return IsEfatSeri(document.Prm, number, nullptr, false, false, false, false);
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
    for (const UblNode& driver : shipment.all("ShipmentStage/DriverPerson"))
        drivers += driver.text("FirstName") + ' ' + driver.text("FamilyName");
    printed.Drivers = drivers.join(", ");
    const UblNode left = shipment.find("Delivery/Despatch");
    printed.Departure = {left.date("ActualDespatchDate"), left.time("ActualDespatchTime")};
}

TPrintedEDocument EDocumentOf(const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    if (!OneOf(u.FtIrSip, {afSFat, afSIrs, afDepo, afLokalDepo, afAmbarC}) || u.FatIrs_No.isEmpty())
        return {};
    const QString notSent = Msg(26109, "The e-document has not been sent");
    const CachedRows stored = StoredEDocument(u);
    if (!stored.Found())
        return {.Warning = BecomesEDocument(document) ? notSent : QString()};
    const int kind = stored.Integer("KIND");
    const bool draft = stored.Text("DRAFT") == "t" && !(kind == 1 ? ArchiveDraftsUnmarked : DraftsUnmarked).IsOn();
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
        if (sent.kind() == UblKind::DespatchAdvice)
            ReadShipment(sent.find("Shipment"), printed);
    }
    return printed;
}
