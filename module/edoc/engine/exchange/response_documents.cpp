/*
 * Builds the answers to received envelopes, invoices and waybills as UBL documents, stores
 * response rows and reads receipt advices back into lines. Each document starts in NewResponse;
 * the parties of the answered document then change sides, so that its addressee becomes the sender
 * and signer. For waybills, the lines are prepared as fully accepted, may be changed by the
 * caller, and are then written by ReceiptAdviceTo. Reading goes the other way and matches each
 * answer to a line of the waybill. Both directions rely on the lines having the same order as in
 * the waybill.
 */
#include "module/edoc/engine/exchange/response_documents.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/transport/party_facts.h"

// ---- Rows

void InsertResponseRow(const TResponseRow& row)
{
    // Taken once, so that both date columns hold the same moment.
    const QDateTime now = QDateTime::currentDateTime();
    edoc::Block block("tblefatyanit");
    // A carrier key of 0 means none and is stored as null.
    block.Add({{"yanitid", row.Id}, {"zarfid", row.EnvelopeId}, {"refzarfid", row.Reference}, {"durum", row.Status},
        {"yedek1", row.Letter}, {"yedek3", row.CarrierKey ? edoc::Value(row.CarrierKey) : nullptr},
        {"xmlveri", row.Xml}, {"yedek8", row.Exported}, {"yedek9", row.Number}, {"yedek10", row.Mark}, {"tarih", now},
        {"kayittarihi", now}, {"kayityapankul", edoc::UserName()}});
    block.Insert();
}

// R gives 1 for both kinds. An invoice with any other letter gives 0; a waybill gives 0 only for K
// and 3 for the rest. ReceiptLineState uses the same three numbers for a single line.
int ResponseStatusOf(const QString& letter, bool waybill)
{
    return letter == "R" ? 1 : !waybill || letter == "K" ? 0 : 3;
}

// Everything counts as received until the user says otherwise: the received quantity equals the
// despatched one, so ReceiptLineState gives 0 for such a line.
std::vector<TEIrsaliyeYanitKalemObj> WaybillLinesAsAccepted(int documentKey)
{
    const CachedRows rows = edoc::Read(
        "select k.stok_kodu, k.stok_adi, k.stra_gcmik, k.olcubr from tbleirsmas m "
        "join tbleirskalem k on k.eirsmasinc = m.inckeyno where m.efatinckeyno = $1 order by k.sira, k.inckeyno",
        {documentKey});
    std::vector<TEIrsaliyeYanitKalemObj> lines(rows.RowCount());
    for (int row = 0; TEIrsaliyeYanitKalemObj & line : lines) {
        line.FStokKod = rows.Text("stok_kodu", row).left(35);
        line.FStokAdi = rows.Text("stok_adi", row).left(255);
        line.FIrsaliyeMiktar = line.FReceivedQuantity = rows.Float("stra_gcmik", row);
        line.FIrsaliyeOlcuBr = line.FReceivedQuantityOlcuBr = line.FRejectedQuantityOlcuBr = line.FShortQuantityOlcuBr =
            line.FOverSupplayQuantityOlcuBr = rows.Text("olcubr", row);
        line.FSiraNo = ++row;
    }
    return lines;
}

// Fills the form from the stored waybill that has FUUID. Without a match it empties the line list
// and returns false, and the header fields are still overwritten.
bool TEIrsaliyeYanitObj::ObjeDoldur()
{
    const CachedRows header = edoc::Read(
        "select m.*, e.gib_fatirs_no from tblefatura e join tbleirsmas m on m.efatinckeyno = e.inckeyno "
        "where e.uuid = $1 and e.ftirsip = '4'",
        {FUUID});
    ProfileId = header.Integer("profileid");
    FIrsaliyeNo = header.Text("gib_fatirs_no");
    FIrsaliyeTarih = header.Date("tarih");
    // The document is parsed only for a partial answer, which saves reading the XML for the
    // others.
    if (FRed == fgParcali && header.Found())  // its form shows the time as well, which the header does not keep
        FIrsaliyeTarih.setTime(
            UblNode::FromXml(edoc::ReadXml("select xmlveri from tblefatura where uuid = $1 and ftirsip = '4'", {FUUID}))
                .time("IssueTime"));
    FGonderenVKN = header.Text("supp_cari_verginumarasi");
    FGonderenTCKN = header.Text("supp_cari_tckimlikno");
    FGonderenUnvan = header.Text("supp_cari_isim");
    FAlanVKN = header.Text("cust_cari_verginumarasi");
    FAlanTCKN = header.Text("cust_cari_tckimlikno");
    FAlanCariIsim = header.Text("cust_cari_isim");
    FKalemList = header.Found() ? WaybillLinesAsAccepted(header.Integer("efatinckeyno")) : decltype(FKalemList)();
    return header.Found();
}

// The received quantity is tested first. With 10 despatched, 10 received gives 0, 10 rejected with
// none received gives 1, and 6 received with 4 rejected gives 3.
int ReceiptLineState(const TEIrsaliyeYanitKalemObj& line)
{
    return line.FReceivedQuantity == line.FIrsaliyeMiktar ? 0 : line.FRejectedQuantity == line.FIrsaliyeMiktar ? 1 : 3;
}

// ---- Documents

static UblNode NewResponse(UblKind kind, const char* customization, const QString& profile, const QDateTime& time)
{
    UblNode response = UblNode::Document(kind);
    response.set("UBLVersionID", "2.1").set("CustomizationID", customization).set("ProfileID", profile);
    // The UUID serves as the ID until a caller sets a number of its own, as ReceiptAdviceTo does.
    response.set("ID", response.text("UUID")).set("IssueDate", time).set("IssueTime", time);
    return response;
}

static void AddResponseSignature(UblNode response, const TPartyFacts& signer)
{
    UblNode signature = response.add("Signature");
    signature.setId("ID", signer.TaxNumber, "VKN_TCKN");
    // The reference is built from the ID, so the final ID has to be set before this is called.
    signature.set("DigitalSignatureAttachment/ExternalReference/URI", "#Signature_" + response.text("ID"));
    signer.WriteTo(signature.make("SignatoryParty"));
}

static void AddDocumentResponse(
    UblNode response, const QString& id, QDate date, const char* type, const char* code, const QString& text)
{
    UblNode body = response.add("DocumentResponse");
    body.make("Response").set("ReferenceID", NewUuid()).set("ResponseCode", code).setIfAny("Description", text);
    body.make("DocumentReference")
        .set("ID", id)
        .set("IssueDate", date)
        .set("DocumentTypeCode", type)
        .set("DocumentType", type);
}

UblNode SystemResponseTo(const TEnvelopeHeader& envelope, int code, const QString& text)
{
    const QDateTime now = QDateTime::currentDateTime();
    UblNode response = NewResponse(UblKind::ApplicationResponse, "TR1.2", "UBL-TR-PROFILE-1", now);
    for (const auto& [path, party] :
        {std::pair{"SenderParty", envelope.Receiver}, {"ReceiverParty", envelope.Sender}}) {
        // An envelope header knows no more of a party than its number and title, so only these are
        // filled in.
        TPartyFacts facts;
        facts.TaxNumber = party.TaxNumber;
        facts.Name = party.Title;
        facts.WriteTo(response.make(path));
    }
    // A header built from a bare envelope id has no creation time; today's date stands in, as the
    // reference needs one.
    const QDate created = (envelope.Created.isValid() ? envelope.Created : now).date();
    // The code for the envelope as a whole is fixed. The actual result goes into the line response
    // below, so a refusal also shows there and not here.
    AddDocumentResponse(
        response, envelope.Id, created, EnvelopeTypeCode(envelope.Type), "S_APR", "APPLICATIONRESPONSE");
    UblNode line = response.add("DocumentResponse/LineResponse");
    line.set("LineReference/LineID", "0");
    line.make("Response")
        .set("ReferenceID", NewUuid())
        .set("ResponseCode", QString::number(code))
        .set("Description", text);
    return response;
}

UblNode ApplicationResponseTo(const UblNode& invoice, TYanitFlag flag, const QString& reason)
{
    UblNode response = NewResponse(UblKind::ApplicationResponse, "TR1.2", "TICARIFATURA", QDateTime::currentDateTime());
    const TPartyFacts we = AddresseeFacts(invoice);
    // The reason is written twice, as a note and as the description of the response; an empty one
    // is left out of both.
    response.setIfAny("Note", reason);
    AddResponseSignature(response, we);
    we.WriteTo(response.make("SenderParty"));
    IssuerFacts(invoice).WriteTo(response.make("ReceiverParty"));
    // Any flag other than acceptance and rejection is sent as a return.
    const char* const code = flag == fgKabul ? "KABUL" : flag == fgRed ? "RED" : "IADE";
    AddDocumentResponse(response, invoice.text("UUID"), invoice.date("IssueDate"), "FATURA", code, reason);
    return response;
}

static void AddReceiptLine(UblNode advice, const UblNode& despatched, const TEIrsaliyeYanitKalemObj& answer)
{
    // The unit comes from the waybill's own line, so the unit fields of the answer have no
    // influence on the document.
    const QString unit = despatched.attribute("DeliveredQuantity", "unitCode");
    UblNode line = advice.add("ReceiptLine");
    line.set("ID", QString::number(answer.FSiraNo)).set("DespatchLineReference/LineID", despatched.text("ID"));
    line.setQuantity("ReceivedQuantity", answer.FReceivedQuantity, unit);
    // These three are written only when they are not zero, while the received quantity is written
    // even as zero.
    for (const auto& [path, quantity] : {std::pair{"ShortQuantity", answer.FShortQuantity},
             {"RejectedQuantity", answer.FRejectedQuantity}, {"OversupplyQuantity", answer.FOverSupplyQuantity}})
        if (quantity != 0)
            line.setQuantity(path, quantity, unit);
    // The one remark of the line is a reason for rejection if anything was rejected, and a note
    // otherwise.
    line.setIfAny(answer.FRejectedQuantity != 0 ? "RejectReason" : "Note", answer.FKalemAciklama);
    line.set("Item/Name", despatched.text("Item/Name"));
    line.setIfAny("Item/SellersItemIdentification/ID", despatched.text("Item/SellersItemIdentification/ID"));
}

UblNode ReceiptAdviceTo(const UblNode& waybill, const TEIrsaliyeYanitObj& answer)
{
    const bool market = waybill.text("ProfileID") == "HKSIRSALIYE";
    UblNode advice = NewResponse(
        UblKind::ReceiptAdvice, "TR1.2.1", market ? "HKSIRSALIYE" : "TEMELIRSALIYE", answer.FYanitTarih);
    const TPartyFacts we = AddresseeFacts(waybill);
    const QDate issued = waybill.date("IssueDate");
    advice.set("ID", answer.FYanitNo)
        .set("ReceiptAdviceTypeCode", "SEVK")
        .setIfAny("Note", answer.FUstAciklama.trimmed());
    advice.set("LineCountNumeric", QString::number(answer.FKalemList.size()));
    // The waybill is named twice: here by its UUID, and in the additional reference by its number.
    advice.make("DespatchDocumentReference").set("ID", waybill.text("UUID")).set("IssueDate", issued);
    advice.add("AdditionalDocumentReference")
        .set("ID", waybill.text("ID"))
        .set("IssueDate", issued)
        .set("DocumentTypeCode", "DespatchAdviceID");
    AddResponseSignature(advice, we);
    we.WriteTo(advice.make("DeliveryCustomerParty/Party"));
    IssuerFacts(waybill).WriteTo(advice.make("DespatchSupplierParty/Party"));
    advice.set("Shipment/ID", answer.FYanitNo).set("Shipment/Delivery/ActualDeliveryDate", answer.FYanitTarih);

    const std::vector<UblNode> despatched = waybill.all("DespatchLine");
    for (const TEIrsaliyeYanitKalemObj& line : answer.FKalemList)
        AddReceiptLine(advice, despatched.at(line.FSiraNo - 1), line);
    return advice;
}

// The lines must already be filled in the waybill's order, as their despatched quantities are used
// here. A line that the advice does not name keeps its values, and a warning halfway leaves the
// earlier lines changed.
void ReadReceiptLines(const UblNode& advice, const UblNode& waybill, std::vector<TEIrsaliyeYanitKalemObj>& lines)
{
    QHash<QString, size_t> unanswered;  // the waybill's ids of its lines, with their places
    for (size_t place = 0; const UblNode& id : waybill.all("DespatchLine/ID"))
        unanswered.insert(id.text(), place++);
    for (const UblNode& received : advice.all("ReceiptLine")) {
        // An advice without a line reference is matched by the line's own ID.
        const QString named = received.text("DespatchLineReference/LineID"),
                      id = named.isEmpty() ? received.text("ID") : named;
        // An unknown id yields the size of lines as its place. With three lines that is 3, which
        // fails the test just like a place beyond the list.
        if (unanswered.value(id, lines.size()) >= lines.size())
            RaiseWarning(
                Msg(31352, "The answer names the line %1 twice, or the e-waybill has no such line.").arg(id.left(20)));
        // take() removes the id, so a second answer to the same line fails the test above.
        TEIrsaliyeYanitKalemObj& line = lines[unanswered.take(id)];
        line.FRejectedQuantity = received.number("RejectedQuantity");
        line.FShortQuantity = received.number("ShortQuantity");
        line.FOverSupplyQuantity = received.number("OversupplyQuantity");
        // Without a stated quantity it is worked out: 10 despatched, 2 rejected and 1 short leave
        // 7 received. A stated zero is kept as zero.
        line.FReceivedQuantity = received.find("ReceivedQuantity")
            ? received.number("ReceivedQuantity")
            : line.FIrsaliyeMiktar - line.FRejectedQuantity - line.FShortQuantity;
        line.FKalemAciklama = (received.text("RejectReason") + ' ' + received.text("Note")).trimmed().left(255);
        // This has to come last, because it compares the quantities set above.
        line.FDurum = ReceiptLineState(line);
    }
}
