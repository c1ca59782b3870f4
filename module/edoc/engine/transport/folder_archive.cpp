// E-archive invoices in the folder. They go to no mailbox: the authority only takes note of them.
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/transport/folder_transport.h"
#include "module/edoc/engine/transport/party_facts.h"
#include "module/edoc/rules/model/validation.h"
#include "platform/system/files.h"
#include <QFileInfo>
#include <QRandomGenerator>

static constexpr int kSecondsOfVerificationCode = 180;

// Whatever is not a cancellation counts as an objection, so a caller that may hold anInvoice must
// deal with it first, as ArchiveState does.
static const char* NoticeKey(TArchiveNotice notice) { return notice == anCancellation ? "cancellation" : "objection"; }

static TTransportState ArchiveStateOf(int code)
{
    return {code,
        code == acTaken          ? Msg(31330, "Taken; it is not reported yet.")
            : code == acReported ? Msg(31331, "Reported.")
                                 : Msg(31332, "Signed at the authority's portal.")};
}

// Adds the number to the state, because the sender of an invoice without one learns it only from
// this answer.
static TTransportState PortalStateOf(const QJsonObject& record)
{
    TTransportState state = ArchiveStateOf(record["code"].toInt());
    state.Number = record["number"].toString();
    return state;
}

// The file stands for the taxpayer's telephone.
void TFolderTransport::SendVerificationCode(const QString& taxNumber)
{
    // The tax number becomes part of a file name, so it is checked before the path is built.
    if (!IsTaxNumber(taxNumber))
        RaiseWarning(Msg(31333, "The verification code is wrong or no longer valid."));
    // The upper bound is exclusive, so codes run from 100000 to 999999 and have six digits. A new
    // code overwrites the last one, which ends that one's validity and starts the time afresh.
    WriteWholeFile(Folder("sms") + taxNumber + ".txt",
        QByteArray::number(QRandomGenerator::system()->bounded(100'000, 1'000'000)));
}

void TFolderTransport::CheckVerificationCode(const QString& taxNumber, const QString& code) const
{
    const QFileInfo sent(Folder("sms") + taxNumber + ".txt");
    // The age is taken from the file's time of writing: a code sent at 10:00:00 still passes at
    // 10:03:00 but not a second later. A missing, late or wrong code gives the same message.
    if (!sent.exists() || sent.lastModified().secsTo(QDateTime::currentDateTime()) > kSecondsOfVerificationCode
        || ReadWholeFile(sent.filePath()) != code.trimmed().toUtf8())
        RaiseWarning(Msg(31333, "The verification code is wrong or no longer valid."));
}

// Keeps what later questions need, so that they are answered without parsing the invoice again.
// The keys must match those that ArchiveInvoicesIssuedTo, WithPortalNumber and the state functions
// read.
static QJsonObject ArchiveRecordOf(const UblNode& invoice, int code)
{
    const TPartyFacts sender = IssuerFacts(invoice);
    const bool electronic = std::ranges::any_of(
        invoice.all("AdditionalDocumentReference"), [](const UblNode& reference) {
            return reference.text("DocumentType") == "ELEKTRONIK" || reference.text("ID") == "ELEKTRONIK";
        });
    const UblNode totals = invoice.find("LegalMonetaryTotal");
    return {{"code", code}, {"number", invoice.text("ID")}, {"sender", sender.TaxNumber}, {"title", sender.Name},
        {"receiver", AddresseeFacts(invoice).TaxNumber}, {"issued", invoice.text("IssueDate").left(10)},
        {"electronic", electronic}, {"currency", invoice.text("DocumentCurrencyCode")},
        {"taxInclusive", totals.number("TaxInclusiveAmount")}, {"tax", invoice.number("TaxTotal/TaxAmount")},
        {"payable", totals.number("PayableAmount")}};
}

// An invoice that is signed a second time keeps the number that it got.
QByteArray TFolderTransport::WithPortalNumber(const QByteArray& xml)
{
    // An invoice with a number comes back byte for byte; only one without is written anew.
    // SendArchiveInvoice calls this under its lock, as the counter is read and then written.
    UblNode invoice = UblNode::FromXml(xml);
    if (!invoice.text("ID").isEmpty())
        return xml;
    QString number = ReadRecord("archive", invoice.text("UUID"))["number"].toString();
    if (number.isEmpty()) {
        const QString last = Folder("portal") + "last.txt";
        // With 41 in last.txt the next number in 2026 is GIB2026000000042; without the file the
        // count starts at 1. It does not start again with a new year, and an invoice that is
        // refused afterwards has used up its number.
        const int next = (QFileInfo::exists(last) ? ReadWholeFile(last).toInt() : 0) + 1;
        WriteWholeFile(last, QByteArray::number(next));
        number = QString("GIB%1%2").arg(QDate::currentDate().year()).arg(next, 9, 10, QChar('0'));
    }
    return invoice.set("ID", number).toXml();
}

// A code means signing at the portal, and no code an invoice that comes with its own number. A
// wrong code raises a warning, while a faulty invoice is answered with acRefused.
TTransportState TFolderTransport::SendArchiveInvoice(const QByteArray& sent, const std::optional<QString>& code)
{
    const TLock lock(*this);
    if (code)
        CheckVerificationCode(IssuerFacts(UblNode::FromXml(sent)).TaxNumber, *code);
    // The number must be in place before ReadSingleDocument, which refuses a document without one.
    const QByteArray xml = code ? WithPortalNumber(sent) : sent;
    UblNode invoice;
    try {
        invoice = ReadSingleDocument(xml).Document;
    } catch (const EEnvelopeRefused& refusal) {
        return {acRefused, refusal.what()};
    }
    const QString uuid = invoice.text("UUID"), number = invoice.text("ID"), sender = IssuerFacts(invoice).TaxNumber;
    // Sending the same UUID again changes nothing and is answered from the record. This has to
    // come before the claim is tested, or the invoice would be refused for its own number.
    if (const QJsonObject known = ReadRecord("archive", uuid); !known.isEmpty())
        return code ? PortalStateOf(known) : ArchiveStateOf(known["code"].toInt());
    if (const QStringList findings = UblFindings(invoice); !findings.isEmpty())
        return {acRefused, findings[0]};

    if (!code) {  // the portal has numbers of its own
        const QString claim = sender + " archive " + number;
        // A claim refuses the number only if its claimant also has a record. One left by a sending
        // that broke off before WriteRecord does not block it here.
        if (!ReadRecord("archive", Claimant(claim)).isEmpty())
            return {acRefused, Msg(31316, "The document %1 has been sent before.").arg(number)};
        Claim(claim, uuid);
    }
    // The record is what makes an invoice known, so it is written last, when the file is already
    // there.
    WriteWholeFile(Folder("archive") + uuid.toUpper() + ".xml", xml);
    const QJsonObject record = ArchiveRecordOf(invoice, code ? acSignedAtPortal : acReported);
    WriteRecord("archive", uuid, record);
    // The first answer is acTaken although the record already says acReported, so the sender sees
    // the change when he asks again.
    return code ? PortalStateOf(record) : ArchiveStateOf(acTaken);
}

TTransportState TFolderTransport::SendArchiveNotice(const QString& uuid, TArchiveNotice notice, const QString& text)
{
    const TLock lock(*this);
    QJsonObject record = ReadRecord("archive", uuid);
    if (record.isEmpty())
        return {acRefused, Msg(31334, "The e-archive service does not know this invoice.")};
    // The notice is kept beside the code, which stays as it was. A second notice of the same kind
    // replaces the text of the first.
    record[NoticeKey(notice)] = text;
    WriteRecord("archive", uuid, record);
    return ArchiveStateOf(record["code"].toInt());
}

void TFolderTransport::TakeBackCancellation(const QString& uuid)
{
    const TLock lock(*this);
    // take() gives an undefined value when the key is absent, so an unknown invoice, or one that
    // is not cancelled, is not written. A cancellation with an empty text still counts as one.
    if (QJsonObject record = ReadRecord("archive", uuid); !record.take(NoticeKey(anCancellation)).isUndefined())
        WriteRecord("archive", uuid, record);
}

std::optional<TTransportState> TFolderTransport::ArchiveState(const QString& uuid, TArchiveNotice notice)
{
    const QJsonObject record = ReadRecord("archive", uuid);
    // An unknown invoice has an empty record, so it gives no state, just as a notice that was not
    // sent does. For a notice that was sent, the state is that of the invoice.
    if (!record.contains(notice == anInvoice ? "code" : NoticeKey(notice)))
        return std::nullopt;
    return ArchiveStateOf(record["code"].toInt());
}

// Cancelled invoices are left out and come back after TakeBackCancellation; an objection does not
// hide one. Only the day of issue is kept, so Issued is the start of that day.
std::vector<TIssuedArchiveInvoice> TFolderTransport::ArchiveInvoicesIssuedTo(const QString& taxNumber)
{
    std::vector<TIssuedArchiveInvoice> invoices;
    for (const QJsonObject& record : RecordsFor("archive", taxNumber))
        if (!record.contains(NoticeKey(anCancellation)))
            invoices.push_back({.Number = record["number"].toString(),
                .SenderTaxNumber = record["sender"].toString(),
                .SenderTitle = record["title"].toString(),
                .Currency = record["currency"].toString(),
                .Issued = QDate::fromString(record["issued"].toString(), Qt::ISODate).startOfDay(),
                .Electronic = record["electronic"].toBool(),
                .TaxInclusive = record["taxInclusive"].toDouble(),
                .Tax = record["tax"].toDouble(),
                .Payable = record["payable"].toDouble()});
    return invoices;
}
