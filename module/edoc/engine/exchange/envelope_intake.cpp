/*
 * Files what an outside envelope holds: documents become rows of tblefatura, system responses
 * update the envelope they answer, and other answers mark the document they answer. Store settles
 * type, profile and branch, then inserts the envelope and its contents in one atomic step.
 * StoredKey belongs before it, because it takes the lock under which the test for a known envelope
 * holds. Faults in the content leave as EEnvelopeRefused with a code, while other database errors
 * go on unchanged.
 */
#include "module/edoc/engine/exchange/envelope_intake.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/exchange/response_documents.h"
#include "module/edoc/engine/records/profiles.h"
#include "module/edoc/engine/transport/party_facts.h"
#include "platform/database/errors.h"

edoc::Fields EDocumentFields(const TStoredEDocument& stored, const QByteArray& xml, const QString& envelopeId)
{
    const UblNode& document = stored.Document;
    const TPartyFacts issuer = IssuerFacts(document);
    // Later statements rely on three of these values: yedek4 is 3 for waybills, durum is 1 for a
    // draft and 2 otherwise, and responsecode 0 means unanswered until TakeAnsweredDocument sets
    // it to 1. The caller adds inckeyno.
    return {{"sube_kodu", stored.Branch}, {"ftirsip", stored.Kind}, {"fatirs_no", stored.Number},
        {"cari_kodu", stored.Customer}, {"gib_fatirs_no", document.text("ID")}, {"uuid", document.text("UUID")},
        {"tarih", document.date("IssueDate")}, {"profileid", ProfileNumber(document.text("ProfileID"))},
        {"yedek4", document.kind() == UblKind::DespatchAdvice ? 3 : 0}, {"durum", stored.Draft ? 1 : 2},
        {"zarfid", envelopeId}, {"sendervno", issuer.TaxNumber}, {"sendername", issuer.Name},
        {"alicivno", AddresseeFacts(document).TaxNumber}, {"responsecode", 0}, {"xmlveri", xml},
        {"kaynakzamani", stored.SourceSaved}, {"kayittarihi", QDateTime::currentDateTime()},
        {"kayityapankul", edoc::UserName()}};
}

void TEnvelopeIntake::CheckIsOurs(const TEnvelopeHeader& header, TEnvelopeBox box) const
{
    // Our number must be the receiver's in a received envelope, and the sender's in one of our
    // own.
    const QString named = (box == boxReceived ? header.Receiver : header.Sender).TaxNumber;
    if (named != own.TaxNumber)
        throw EEnvelopeRefused(ecNoAddress, Msg(31360, "It belongs to another taxpayer: %1.").arg(named));
}

int TEnvelopeIntake::StoredKey(const QString& id, TEnvelopeBox box)
{
    // The lock comes before the read. In the other order two sessions could both find no envelope
    // and both store it.
    edoc::LockName("envelopes from outside");
    return edoc::Read("select inckeyno from tblefatzarf where zarfid = $1 and tip = $2", {id, box}).Integer("inckeyno");
}

int TEnvelopeIntake::Store(TEnvelopeRow row, const std::vector<TEnvelopedDocument>& documents)
{
    // The first document decides family and profile for the whole envelope. An empty list makes
    // at() raise std::out_of_range here, before anything is written.
    const UblNode& first = documents.at(0).Document;
    if (row.Header.Type != etSystem) {
        row.Waybills = first.kind() == UblKind::DespatchAdvice || first.kind() == UblKind::ReceiptAdvice;
        row.Profile = ProfileNumber(first.text("ProfileID"));
    }
    if (first.kind() == UblKind::ReceiptAdvice)  // some send them in an envelope for documents
        row.Header.Type = etAnswers;
    row.Branch = branch;

    int key = 0;
    const auto store = [&] {
        // The envelope goes in first, since the responses below store its key as their CarrierKey.
        key = InsertEnvelope(row);
        if (row.Header.Type == etDocuments)
            return AddDocuments(row, documents);
        for (const TEnvelopedDocument& document : documents)
            if (row.Header.Type == etSystem)
                AddSystemResponse(key, row.Header, document);
            else if (row.Waybills)
                AddReceiptAdvice(key, row.Header, document);
            else
                AddApplicationResponse(key, row.Header, document);
    };
    try {
        edoc::Atomically(store);
    } catch (const EEnvelopeRefused&) {
        // A refusal from inside already has its own code, such as ecRepeated, and must not become
        // ecAgainstSchema in the handlers below.
        throw;
    } catch (const EKorvanWarning& error) {
        throw EEnvelopeRefused(ecAgainstSchema, error.what());
    } catch (const EKorDataBaseError& error) {
        // 22 is the SQLSTATE class of data exceptions, for instance 22001 for text too long for
        // its column. Other states, such as 40P01 for a deadlock, say nothing about the envelope
        // and pass unchanged.
        if (!error.state.starts_with("22"))  // a value that no column takes will not fit the next time either
            throw;
        throw EEnvelopeRefused(ecAgainstSchema, error.what());
    }
    return key;
}

// ---- Documents

static void RefuseKnownDocuments(const std::vector<TStoredEDocument>& documents, const QString& sender)
{
    QStringList uuids, numbers;
    for (const TStoredEDocument& stored : documents) {
        const QString uuid = stored.Document.text("UUID");
        // Upper case, lower case and the spelling as received are all searched, so a difference in
        // case between the stored and the new UUID does not hide a repeat.
        uuids << uuid.toUpper() << uuid.toLower() << uuid;
        numbers << stored.Document.text("ID");
    }
    const bool waybills = documents[0].Document.kind() == UblKind::DespatchAdvice;
    // AND binds before OR: a UUID is enough by itself, but a number counts only with the same
    // sender and the same family, since two taxpayers can use equal numbers. The first condition
    // keeps to one direction, so our own copy of a document we sent ourselves is no repeat.
    const CachedRows known = edoc::Read(
        Sql("select gib_fatirs_no from tblefatura where (ftirsip in ('2', '4')) = (%1 = 1) and (uuid in %2 "
            "or gib_fatirs_no in %3 and sendervno = %4 and (coalesce(yedek4, 0) = 3) = (%5 = 1)) limit 1",
            int(documents[0].Received()), uuids, numbers, sender, int(waybills)));
    if (known.Found())
        throw EEnvelopeRefused(
            ecRepeated, Msg(31316, "The document %1 has been sent before.").arg(known.Text("gib_fatirs_no")));
}

void TEnvelopeIntake::AddDocuments(const TEnvelopeRow& row, const std::vector<TEnvelopedDocument>& documents)
{
    const bool waybills = documents[0].Document.kind() == UblKind::DespatchAdvice;
    // Box 2 gives kind 2 for invoices and 4 for waybills, the two letters that other statements
    // take as received; box 1 gives 1 and 3.
    const QString kind = QString::number(row.Box + (waybills ? 2 : 0));
    std::vector<TStoredEDocument> stored;
    edoc::Block block("tblefatura");
    for (const int key : edoc::NewKeys("tblefatura", documents.size())) {
        // The size of stored is the index of the next document, so this must be read before the
        // push_back.
        const TEnvelopedDocument& document = documents[stored.size()];
        stored.push_back({.Key = key, .Branch = branch, .Kind = kind, .Document = document.Document});
        edoc::Fields fields = EDocumentFields(stored.back(), document.Xml, row.Header.Id);
        fields.push_back({"inckeyno", key});
        block.Add(std::move(fields));
    }
    // This has to come before the rows are written, or the check would find the very documents it
    // is asked about.
    RefuseKnownDocuments(stored, row.Header.Sender.TaxNumber);
    if (!intermediate)
        intermediate.emplace();
    Notes += intermediate->Write(stored, false, &block);
}

// ---- Responses. Each must come from the one whom we sent the thing that it answers.

[[noreturn]] static void RefuseStranger(const QString& id)
{
    // The id is text from outside and can be of any length, so the message takes 50 characters of
    // it.
    throw EEnvelopeRefused(ecAgainstRules, Msg(31321, "%1 was not sent to the one who answers it.").arg(id.left(50)));
}

// A company that writes to itself has the response already, as its own.
static bool IsOwnResponse(const TEnvelopeHeader& header, const UblNode& response)
{
    const QString id = response.text("UUID");
    if (!edoc::Read("select 1 from tblefatyanit where yanitid = $1", {id}).Found())
        return false;
    // A response that is known already is accepted only when sender and receiver are the same
    // taxpayer; from others it is a repeat. The caller then skips its insert on true.
    if (header.Sender.TaxNumber != header.Receiver.TaxNumber)
        throw EEnvelopeRefused(ecRepeated, Msg(31316, "The document %1 has been sent before.").arg(id));
    return true;
}

void TEnvelopeIntake::AddSystemResponse(int key, const TEnvelopeHeader& header, const TEnvelopedDocument& response)
{
    const UblNode body = response.Document.find("DocumentResponse"), verdict = body.find("LineResponse/Response");
    const QString id = body.text("DocumentReference/ID");
    // Only an envelope of ours (tip 1) that went to this sender can be answered. The row stays
    // locked while its state is changed.
    const CachedRows answered = edoc::Read(
        "select inckeyno from tblefatzarf where zarfid = $1 and tip = 1 and alicivno = $2 for update",
        {id, header.Sender.TaxNumber});
    if (!answered.Found())
        RefuseStranger(id);
    const int code = verdict.text("ResponseCode").toInt();
    // toInt answers 0 for an empty or non-numeric code, so these are turned away here as well.
    if (code < 1000)
        RaiseWarning(Msg(31361, "The response has an unknown code."));
    const TTransportState state = StateAfterSystemResponse(code, verdict.text("Description"));
    if (NoteEnvelopeState(answered.Integer("inckeyno"), state) && state.Code != ecCompleted)
        Notes << RefusalSentence(id, state);
    // This test comes after the state was noted: an envelope to ourselves still gets its new
    // state, and only the second copy of the response is left out.
    if (!IsOwnResponse(header, response.Document))
        InsertResponseRow({.Id = response.Document.text("UUID"),
            .EnvelopeId = header.Id,
            .Reference = id,
            .Status = code,
            .CarrierKey = key,
            .Xml = response.Xml});
}

// Our document of this UUID or number, now marked as answered.
static CachedRows TakeAnsweredDocument(const TEnvelopeHeader& header, const QString& id, bool waybill)
{
    // Looks among documents of ours that are in an envelope and were addressed to this sender.
    // Because of the row lock, a second answer arriving at the same time waits, then reads
    // responsecode 1 and is refused.
    CachedRows document = edoc::Read(
        "select inckeyno, uuid, profileid, responsecode from tblefatura "
        "where (uuid = upper($1) or uuid = $1 or gib_fatirs_no = $1) and ftirsip not in "
        "('2', '4') and zarfid is not null "
        "and (coalesce(yedek4, 0) = 3) = $2 and alicivno = $3 for update",
        {id, waybill, header.Sender.TaxNumber});
    if (!document.Found())
        RefuseStranger(id);
    if (document.Integer("responsecode") == 1)
        throw EEnvelopeRefused(ecRepeated, Msg(31362, "%1 has been answered before.").arg(id));
    edoc::Run("update tblefatura set responsecode = 1 where inckeyno = $1", {document.Integer("inckeyno")});
    return document;
}

void TEnvelopeIntake::AddApplicationResponse(
    int key, const TEnvelopeHeader& header, const TEnvelopedDocument& response) const
{
    static const QHash<QString, TYanitFlag> flags = {
        {"KABUL", fgKabul}, {"GUMRUKONAY", fgKabul}, {"RED", fgRed}, {"IADE", fgParcali}};
    const UblNode body = response.Document.find("DocumentResponse");
    const QString id = body.text("DocumentReference/ID"), code = body.text("Response/ResponseCode");
    // The invoice is marked as answered before the profile and the code are checked. A refusal
    // further down takes the mark back, as Store runs all this atomically.
    const CachedRows invoice = TakeAnsweredDocument(header, id, false);
    if (const int profile = invoice.Integer("profileid"); profile != epCommercial && profile != epExport)
        throw EEnvelopeRefused(ecAgainstRules, Msg(31354, "%1 is no commercial invoice. It takes no answer.").arg(id));
    // The hash is const, so flags[code] would give a default flag for an unknown code instead of
    // failing; this test has to come first.
    if (!flags.contains(code))
        RaiseWarning(Msg(31361, "The response has an unknown code."));
    if (IsOwnResponse(header, response.Document))
        return;

    QHash<QString, QString> customs;  // what they add to their answer to an export invoice
    // Each identification is kept under its schemeID. Those that an ordinary answer lacks read as
    // empty text below, and the empty date becomes an invalid QDate.
    for (const UblNode& identification : response.Document.all("SenderParty/PartyIdentification/ID"))
        customs[identification.attribute({}, "schemeID")] = identification.text();
    const QString letter = ResponseLetter(flags[code]);
    InsertResponseRow({.Id = response.Document.text("UUID"),
        .EnvelopeId = header.Id,
        .Reference = invoice.Text("uuid"),
        .Status = ResponseStatusOf(letter, false),
        .Letter = letter,
        .CarrierKey = key,
        .Xml = response.Xml,
        .Number = customs["GTB_REFNO"],
        .Mark = customs["GTB_GCB_TESCILNO"],
        .Exported = QDate::fromString(customs["GTB_FIILI_IHRACAT_TARIHI"], Qt::ISODate)});
}

void TEnvelopeIntake::AddReceiptAdvice(int key, const TEnvelopeHeader& header, const TEnvelopedDocument& advice) const
{
    const CachedRows waybill = TakeAnsweredDocument(header, advice.Document.text("DespatchDocumentReference/ID"), true);
    if (IsOwnResponse(header, advice.Document))
        return;
    const int waybillKey = waybill.Integer("inckeyno");
    // The lines begin as fully accepted and are then adjusted from the advice, which is read
    // against the XML of our own waybill. The order matters, as ReadReceiptLines works on this
    // list.
    std::vector<TEIrsaliyeYanitKalemObj> lines = WaybillLinesAsAccepted(waybillKey);
    ReadReceiptLines(advice.Document,
        UblNode::FromXml(edoc::ReadXml("select xmlveri from tblefatura where inckeyno = $1", {waybillKey})), lines);

    const auto all = [&](int state) {
        return std::ranges::all_of(lines, [&](const auto& line) { return line.FDurum == state; });
    };
    // States 0 and 0 give fgKabul, 1 and 1 give fgRed, and a mixture such as 0 and 1 gives
    // fgParcali. With no lines all_of is true, so the result is fgKabul.
    const QString id = advice.Document.text("UUID"),
                  letter = ResponseLetter(all(0) ? fgKabul
                          : all(1)               ? fgRed
                                                 : fgParcali);
    InsertResponseRow({.Id = id,
        .EnvelopeId = header.Id,
        .Reference = waybill.Text("uuid"),
        .Status = ResponseStatusOf(letter, true),
        .Letter = letter,
        .CarrierKey = key,
        .Xml = advice.Xml,
        .Number = advice.Document.text("ID"),
        .Mark = "E"});
    InsertEIrsYanitKalem(id, lines);
}
