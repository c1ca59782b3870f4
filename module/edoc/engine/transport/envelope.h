// The envelope that e-documents travel in: a header with sender and receiver, and documents of one kind, as one XML
// file in a zip file. Both bear the envelope's id as their name. Whatever is read here is taken as hostile.
#pragma once
#include "module/edoc/rules/model/ubl_node.h"
#include "platform/base/errors.h"

// The authority's states of an envelope that the program itself gives or asks for; all have a text (records/texts.h).
enum TEnvelopeCode : int {
    ecCreated = 0,
    ecProcessing = 1100,
    ecNoZip = 1110,
    ecBadIdLength = 1111,
    ecZipUnreadable = 1130,
    ecNotOneFile = 1131,
    ecNoXml = 1132,
    ecXmlNameDiffers = 1133,
    ecUnparsable = 1140,
    ecNoId = 1141,
    ecZipNameDiffers = 1142,
    ecBadVersion = 1143,
    ecAgainstRules = 1150,
    ecAgainstSchema = 1160,
    ecRepeated = 1163,
    ecNoAddress = 1181,
    ecAnsweredLate = 1195,
    ecDelivered = 1200,
    ecRefusedByReceiver = 1230,
    ecCompleted = 1300
};

struct EEnvelopeRefused : EKorvanWarning {
    EEnvelopeRefused(int code, const QString& reason) : EKorvanWarning(reason.toStdString()), Code(code) {}
    int Code;
};

enum TEnvelopeType : int { etDocuments = 1, etAnswers = 2, etSystem = 3 };  // ZARFTIP

struct TEnvelopeParty {
    QString TaxNumber, Alias, Title;
};

struct TEnvelopeHeader {
    QString Id;
    TEnvelopeType Type = etDocuments;
    TEnvelopeParty Sender, Receiver;
    QDateTime Created;
};

struct TEnvelopedDocument {
    QByteArray Xml;  // byte for byte as it stands in the envelope, since it may be signed
    UblNode Document;
};

int MostDocumentsInEnvelope(UblKind kind);
bool IsUuid(const QString& text);  // only such ids become names of files

QByteArray EnvelopeXml(const TEnvelopeHeader& header, UblKind kind, const std::vector<QByteArray>& documents);
QByteArray ZippedEnvelope(const QString& id, const QByteArray& xml);
const char* EnvelopeTypeCode(TEnvelopeType type);  // "SENDERENVELOPE"

// A taxpayer's two aliases differ in the letters before the "@": pk receives documents, gb sends them. Trims, too.
QString SwapAliasKind(const QString& alias, bool swap = true);

// These raise EEnvelopeRefused.
QByteArray UnzippedXml(const QByteArray& zip, QString* name = nullptr);  // its one file, and its name without ".xml"
TEnvelopedDocument ReadSingleDocument(const QByteArray& xml);  // with a number, a UUID, a date and both tax numbers
class TOpenedEnvelope {
public:
    // Reads the header alone, so that a refusal of the documents can be answered. `id`: what it must be called.
    explicit TOpenedEnvelope(const QByteArray& zip, const QString& id = {});
    QByteArray Xml;
    TEnvelopeHeader Header;
    // At least one, all of a kind that its type may hold, none twice, each from the envelope's sender to its receiver.
    std::vector<TEnvelopedDocument> Documents() const;
private:
    std::shared_ptr<const class XmlDocument> parsed;
};
