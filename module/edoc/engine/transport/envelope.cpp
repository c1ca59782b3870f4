/*
 * Builds an envelope as text around documents that are already XML, and takes one apart again in
 * two stages. The constructor of TOpenedEnvelope unzips, parses and checks the header; Documents()
 * then checks the contents against that header, working on the same bytes and the same parsed
 * tree. Nothing is handed over in part: the first broken rule raises EEnvelopeRefused with the
 * state code for it. The type codes, the version and the file name that the writing half puts in
 * are those that the reading half asks for.
 */
#include "module/edoc/engine/transport/envelope.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/transport/party_facts.h"
#include "module/edoc/engine/transport/xml_slices.h"
#include "platform/system/xml.h"
#include "platform/system/zip_bytes.h"
#include <QRegularExpression>
#include <QSet>

static constexpr char kHeaderNamespace[] = "http://www.unece.org/cefact/namespaces/StandardBusinessDocumentHeader";
static constexpr qsizetype kMostUnzippedBytes = 100'000'000;

int MostDocumentsInEnvelope(UblKind kind) { return kind == UblKind::Invoice ? 100 : 1000; }

bool IsUuid(const QString& text)
{
    // \z matches at the very end alone, whereas $ would also accept a line feed after the id,
    // which would then get into a file name.
    static const QRegularExpression uuid(R"(^[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}\z)");
    return uuid.match(text).hasMatch();
}

// EnvelopeTypeOf reads codes back by comparing them with these, so each type needs a code of its
// own.
const char* EnvelopeTypeCode(TEnvelopeType type)
{
    return type == etDocuments ? "SENDERENVELOPE" : type == etAnswers ? "POSTBOXENVELOPE" : "SYSTEMENVELOPE";
}

QString SwapAliasKind(const QString& alias, bool swap)
{
    QString result = alias;
    // The marker is the two characters before the "@", or the last two where there is none:
    // urn:mail:defaultpk has 18 characters, so the marker starts at 16 and the result ends in gb.
    // With fewer than two characters there the position is negative and nothing is swapped.
    const qsizetype at = (alias.contains('@') ? alias.indexOf('@') : alias.size()) - 2;
    if (const QString marker = at < 0 ? QString() : alias.mid(at, 2); swap && (marker == "pk" || marker == "gb"))
        result.replace(at, 2, marker == "pk" ? "gb" : "pk");
    return result.trimmed();
}

// ---- Writing

static const char* ElementTypeOf(UblKind kind)
{
    switch (kind) {
    case UblKind::Invoice: return "INVOICE";
    case UblKind::DespatchAdvice: return "DESPATCHADVICE";
    case UblKind::ReceiptAdvice: return "RECEIPTADVICE";
    case UblKind::ApplicationResponse: return "APPLICATIONRESPONSE";
    default: return "CREDITNOTE";
    }
}

// The content goes in unescaped, since it is often markup itself; free text must pass through
// XmlText first.
static QByteArray Tagged(const QByteArray& name, const QByteArray& content)
{
    return '<' + name + '>' + content + "</" + name + '>';
}

static QByteArray EnvelopePartyXml(const TEnvelopeParty& party)
{
    const auto contact = [](const QString& text, const char* type) {
        return Tagged(
            "sh:ContactInformation", Tagged("sh:Contact", XmlText(text)) + Tagged("sh:ContactTypeIdentifier", type));
    };
    // Only the title may be missing. The tax number's contact is written even when it is empty,
    // and EnvelopePartyOf refuses such a party.
    return Tagged("sh:Identifier", XmlText(party.Alias)) + (party.Title.isEmpty() ? "" : contact(party.Title, "UNVAN"))
        + contact(party.TaxNumber, "VKN_TCKN");
}

static QByteArray EnvelopeHeaderXml(const TEnvelopeHeader& header)
{
    const QByteArray identification = Tagged("sh:Standard", "UBLTR") + Tagged("sh:TypeVersion", "1.2")
        + Tagged("sh:InstanceIdentifier", XmlText(header.Id)) + Tagged("sh:Type", EnvelopeTypeCode(header.Type))
        + Tagged("sh:CreationDateAndTime", header.Created.toString(Qt::ISODate).toLatin1());
    return Tagged("sh:StandardBusinessDocumentHeader",
        Tagged("sh:HeaderVersion", "1.0") + Tagged("sh:Sender", EnvelopePartyXml(header.Sender))
            + Tagged("sh:Receiver", EnvelopePartyXml(header.Receiver))
            + Tagged("sh:DocumentIdentification", identification));
}

// The caller must pass documents of the one kind: a single ElementType speaks for the whole list,
// and nothing here compares it with them.
QByteArray EnvelopeXml(const TEnvelopeHeader& header, UblKind kind, const std::vector<QByteArray>& documents)
{
    QByteArray xml = R"(<?xml version="1.0" encoding="UTF-8"?><sh:StandardBusinessDocument xmlns:sh=")";
    xml += kHeaderNamespace;
    xml += R"(" xmlns:ef="http://www.efatura.gov.tr/package-namespace")";
    xml += R"( xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance" xsi:schemaLocation=")";
    xml += kHeaderNamespace;
    xml += " PackageProxy_1_2.xsd\">" + EnvelopeHeaderXml(header) + "<ef:Package><Elements>";
    xml += Tagged("ElementType", ElementTypeOf(kind))
        + Tagged("ElementCount", QByteArray::number(qlonglong(documents.size())));
    xml += "<ElementList>";
    // Documents are pasted in as bytes, not parsed and written anew, so that signatures over them
    // still hold. Their XML declarations must go, because XML allows one only at the very start;
    // the text therefore has to be in the UTF-8 that the envelope declares.
    for (const QByteArray& document : documents)
        xml += WithoutXmlDeclaration(document);
    return xml += "</ElementList></Elements></ef:Package></sh:StandardBusinessDocument>";
}

QByteArray ZippedEnvelope(const QString& id, const QByteArray& xml) { return ZipOf({id + ".xml", xml}); }

// ---- Reading

QByteArray UnzippedXml(const QByteArray& zip, QString* name)
{
    TZipMember member;
    try {
        // The limit bounds what a small zip file can swell to. Passing it ends in ecZipUnreadable,
        // as damage does.
        member = OnlyMemberOf(zip, kMostUnzippedBytes);
    } catch (const EZipError& error) {
        if (error.reason == EZipError::NoZip)
            throw EEnvelopeRefused(ecNoZip, Msg(31300, "The file is no zip file."));
        if (error.reason == EZipError::NotOneFile)
            throw EEnvelopeRefused(ecNotOneFile, Msg(31301, "The zip file must hold exactly one file."));
        throw EEnvelopeRefused(
            ecZipUnreadable, Msg(31302, "The zip file is damaged, or too large when it is unpacked."));
    }
    if (!member.name.endsWith(".xml", Qt::CaseInsensitive))
        throw EEnvelopeRefused(ecNoXml, Msg(31303, "The zip file holds no XML file."));
    // The ending has been tested above, so cutting four characters leaves the bare name: "X.XML"
    // gives "X".
    if (name)
        *name = member.name.chopped(4);
    return member.content;
}

// Texts are stored as they came, so they must be in the encoding that the tables have.
static std::shared_ptr<const XmlDocument> ParsedUtf8(const QByteArray& xml)
{
    try {
        if (!IsUtf8Xml(xml))
            throw EEnvelopeRefused(ecUnparsable, Msg(31304, "The XML is not in UTF-8."));
        return std::make_shared<XmlDocument>(xml);
    } catch (const EXmlError& error) {
        throw EEnvelopeRefused(ecUnparsable, Msg(31305, "The XML cannot be read: %1").arg(error.what()));
    }
}

// Content that cannot be made into a document is refused as against the schema; a document that
// lacks a usable field, as against the rules.
static UblNode IdentifiedDocument(const XmlElement& element)
{
    UblNode document;
    try {
        document = UblNode::FromXml(element);
    } catch (const EKorvanWarning& error) {
        throw EEnvelopeRefused(ecAgainstSchema, error.what());
    }
    const QString number = document.text("ID");
    // ABC2026000000007 just fits into 16 characters: 3 of series, 4 of year and 9 of count. The
    // refusal below quotes no more than 50 characters, as a number that is too long may be of any
    // length.
    const int longestNumber = document.kind() == UblKind::ApplicationResponse ? 50 : 16;
    if (number.isEmpty() || number.size() > longestNumber || !IsUuid(document.text("UUID"))
        || !document.date("IssueDate").isValid() || !IsTaxNumber(IssuerFacts(document).TaxNumber)
        || !IsTaxNumber(AddresseeFacts(document).TaxNumber))
        throw EEnvelopeRefused(ecAgainstRules,
            Msg(31306, "The document %1 lacks a proper number, UUID, date or tax number.").arg(number.left(50)));
    return document;
}

TEnvelopedDocument ReadSingleDocument(const QByteArray& xml)
{
    return {xml, IdentifiedDocument(ParsedUtf8(xml)->root())};
}

static TEnvelopeParty EnvelopePartyOf(const XmlElement& element)
{
    TEnvelopeParty party{.Alias = element.find("Identifier").text().trimmed()};
    // Children without a contact type, such as the Identifier, match neither name and are passed
    // over. If a type occurs twice, the later contact wins.
    for (const XmlElement& contact : element.children()) {
        const QString type = contact.find("ContactTypeIdentifier").text().trimmed();
        if (type == "VKN_TCKN" || type == "UNVAN")
            (type == "UNVAN" ? party.Title : party.TaxNumber) = contact.find("Contact").text().trimmed();
    }
    if (party.Alias.isEmpty() || party.Alias.size() > 200 || !IsTaxNumber(party.TaxNumber))
        throw EEnvelopeRefused(ecAgainstRules, Msg(31307, "The envelope does not name its sender and its receiver."));
    return party;
}

static TEnvelopeType EnvelopeTypeOf(const QString& code)
{
    for (const TEnvelopeType type : {etDocuments, etAnswers, etSystem})
        if (code == EnvelopeTypeCode(type))
            return type;
    throw EEnvelopeRefused(ecAgainstRules, Msg(31308, "The envelope is of an unknown type."));
}

// A refusal raised here leaves the caller with no object and so no Header. One raised by
// Documents() leaves Header readable, with the sender who is to be answered.
TOpenedEnvelope::TOpenedEnvelope(const QByteArray& zip, const QString& id)
{
    QString name;
    // Xml and parsed must come from the same bytes, because Documents() pairs the texts of the one
    // with the elements of the other by position.
    Xml = UnzippedXml(zip, &name);
    parsed = ParsedUtf8(Xml);
    const XmlElement root = parsed->root(), header = root.find("StandardBusinessDocumentHeader");
    const auto identification = [&](const char* field) {
        return header.find("DocumentIdentification").find(field).text().trimmed();
    };
    Header.Id = identification("InstanceIdentifier");
    if (root.name() != "StandardBusinessDocument" || root.namespaceUri() != kHeaderNamespace || Header.Id.isEmpty())
        throw EEnvelopeRefused(ecNoId, Msg(31309, "The file is no envelope."));
    if (!IsUuid(Header.Id))
        throw EEnvelopeRefused(ecBadIdLength, Msg(31310, "The envelope's id is no UUID."));
    // An empty id means that the caller has no name of the zip file to compare. If both names are
    // wrong, the zip file's decides the code: with A in the header, B for the zip file and C
    // inside it, that is ecZipNameDiffers.
    const bool zipDiffers = !id.isEmpty() && id.compare(Header.Id, Qt::CaseInsensitive) != 0;
    if (zipDiffers || name.compare(Header.Id, Qt::CaseInsensitive) != 0)
        throw EEnvelopeRefused(zipDiffers ? ecZipNameDiffers : ecXmlNameDiffers,
            Msg(31311, "The envelope's files do not bear its id as their name."));
    if (identification("TypeVersion") != "1.2")
        throw EEnvelopeRefused(ecBadVersion, Msg(31312, "The envelope is of an unknown version."));
    Header.Type = EnvelopeTypeOf(identification("Type"));
    // The first 19 characters hold date and time to the second, as in 2026-02-05T10:15:30.
    // Fractions and a zone after them are cut off, so the time is taken as local. A text that is
    // no date is not refused but leaves Created invalid.
    Header.Created = QDateTime::fromString(identification("CreationDateAndTime").left(19), Qt::ISODate);
    Header.Sender = EnvelopePartyOf(header.find("Sender"));
    Header.Receiver = EnvelopePartyOf(header.find("Receiver"));
}

static bool MayHold(TEnvelopeType type, const UblNode& document)
{
    switch (document.kind()) {
    case UblKind::Invoice:
    case UblKind::DespatchAdvice: return type == etDocuments;
    case UblKind::ReceiptAdvice: return type != etSystem;
    case UblKind::ApplicationResponse:
        // The response code decides: S_APR belongs in a system envelope alone, and other responses
        // in an envelope of answers.
        return type == (document.text("DocumentResponse/Response/ResponseCode") == "S_APR" ? etSystem : etAnswers);
    default: return false;
    }
}

// The elements of the package's lists, each of which must count them rightly.
static std::vector<XmlElement> ListedElements(const XmlElement& root)
{
    std::vector<XmlElement> all;
    for (const XmlElement& elements : root.find("Package").children()) {
        const std::vector<XmlElement> listed = elements.find("ElementList").children();
        // One wrong count voids all lists, and Documents() refuses the empty result: a count of 3
        // over 2 elements yields nothing. A count that is missing or no number reads as 0, so it
        // fits only an empty list.
        if (elements.find("ElementCount").text().trimmed().toULongLong() != listed.size())
            return {};
        all.insert(all.end(), listed.begin(), listed.end());
    }
    return all;
}

std::vector<TEnvelopedDocument> TOpenedEnvelope::Documents() const
{
    const std::vector<XmlElement> elements = ListedElements(parsed->root());
    // The lists are read twice, from the tree for the fields and from the raw text for the exact
    // bytes. If the two differed in number, a document could be paired with the text of another.
    const std::vector<QByteArray> texts = XmlSlices(Xml, {"Package", "Elements", "ElementList"});
    if (elements.empty() || elements.size() != texts.size() || elements.size() > 1000)
        throw EEnvelopeRefused(
            ecAgainstRules, Msg(31313, "The envelope holds no documents, too many, or not as many as it says."));

    std::vector<TEnvelopedDocument> documents;
    QSet<QString> seen;
    for (const XmlElement& element : elements) {
        const UblNode document = IdentifiedDocument(element);
        // UUIDs are compared in capitals, so that the same one in small letters counts as a
        // repetition. Either a repeated UUID or a repeated number is enough for a refusal.
        const QString number = document.text("ID"), uuid = document.text("UUID").toUpper();
        // The first document sets the kind for the rest; the ElementType that the envelope states
        // is not consulted.
        if (!MayHold(Header.Type, document) || (!documents.empty() && document.kind() != documents[0].Document.kind()))
            throw EEnvelopeRefused(
                ecAgainstRules, Msg(31314, "The document %1 does not belong in this kind of envelope.").arg(number));
        if (IssuerFacts(document).TaxNumber != Header.Sender.TaxNumber
            || AddresseeFacts(document).TaxNumber != Header.Receiver.TaxNumber)
            throw EEnvelopeRefused(ecAgainstRules,
                Msg(31315, "The document %1 is not from the envelope's sender to its receiver.").arg(number));
        if (seen.contains(uuid) || seen.contains(number))
            throw EEnvelopeRefused(ecRepeated, Msg(31316, "The document %1 has been sent before.").arg(number));
        seen << uuid << number;
        // The size is still the index of this element, since each earlier pass has added exactly
        // one document or thrown.
        documents.push_back({texts[documents.size()], document});
    }
    return documents;
}
