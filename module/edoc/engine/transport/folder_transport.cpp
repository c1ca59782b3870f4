// Envelopes in the folder. Every step can be done twice, and the record is written last: so a sender who was killed
// half-way finishes his work by sending again.
#include "module/edoc/engine/transport/folder_transport.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/rules/model/validation.h"
#include "platform/system/files.h"
#include <QCryptographicHash>
#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

// The order counts: index 0 is the list of invoice users, index 1 that of waybill users, and the
// writers and HasUserLists pick their file by it.
static constexpr const char* kUserLists[] = {"GIBUserList_EFat.txt", "GIBUserList_EIrs.txt"};
static constexpr int kDaysToAnswer = 8;

[[noreturn]] static void RaiseUnreachable(const QString& path)
{
    RaiseWarning(Msg(31320, "The folder for e-documents cannot be reached: %1").arg(path));
}

// The first 32 hex digits of a SHA-256, so text of any length and with any characters becomes a
// short file name of 0-9 and a-f.
static QString FolderDigest(const QByteArray& bytes)
{
    return QCryptographicHash::hash(bytes, QCryptographicHash::Sha256).toHex().first(32);
}

TFolderTransport::TFolderTransport(const QString& folder) : root(QDir(folder).absolutePath() + '/') {}

// Waits until no other holder is left. The lock belongs to this one opening of the file, so a
// second TLock in the same process would wait for the first for ever: what runs under Send or
// AddUsers must not take it again.
TFolderTransport::TLock::TLock(const TFolderTransport& transport)
    : file(open(QFile::encodeName(transport.root + "lock"), O_RDWR | O_CREAT | O_CLOEXEC, 0666))
{
    if (file >= 0 && flock(file, LOCK_EX) == 0)
        return;
    // A constructor that throws gets no destructor call, so the descriptor is closed here.
    close(file);
    RaiseUnreachable(transport.root);
}

// Closing the only descriptor gives up the flock; the file itself stays for the next one.
TFolderTransport::TLock::~TLock() { close(file); }

// ---- Files

QString TFolderTransport::Folder(const QString& name) const
{
    // The root is checked before mkpath, which would otherwise make it too: a share that is not
    // mounted must raise, not turn into a new empty folder.
    const QString folder = root + name + '/';
    if (!QFileInfo::exists(folder) && !(QFileInfo(root).isDir() && QDir().mkpath(folder)))
        RaiseUnreachable(root);
    return folder;
}

// An alias is anybody's text, so it never is a name.
static QString MailboxName(const TEnvelopeParty& mailbox)
{
    // Number and alias are hashed together, byte for byte, so an alias in another case is another
    // mailbox.
    return "mailboxes/" + FolderDigest((mailbox.TaxNumber + ' ' + mailbox.Alias).toUtf8());
}

QString TFolderTransport::MailboxFolder(const TEnvelopeParty& mailbox) const { return Folder(MailboxName(mailbox)); }

static QString NameOfId(const QString& id)
{
    // Only a UUID gets into a file name, and in upper case, so that either spelling of an id leads
    // to the same file.
    if (!IsUuid(id))
        throw EEnvelopeRefused(ecBadIdLength, Msg(31310, "The envelope's id is no UUID."));
    return id.toUpper();
}

QString TFolderTransport::RecordFile(const char* folder, const QString& id) const
{
    return Folder(folder) + NameOfId(id) + ".json";
}

QJsonObject TFolderTransport::ReadRecord(const char* folder, const QString& id) const
{
    // Callers pass what a document quotes, or Claimant's empty answer. Such text means "no record"
    // here, where RecordFile would throw.
    if (!IsUuid(id))
        return {};
    const QString file = RecordFile(folder, id);
    return QFileInfo::exists(file) ? QJsonDocument::fromJson(ReadWholeFile(file)).object() : QJsonObject();
}

void TFolderTransport::WriteRecord(const char* folder, const QString& id, const QJsonObject& record) const
{
    WriteWholeFile(RecordFile(folder, id), QJsonDocument(record).toJson());
}

std::vector<QJsonObject> TFolderTransport::RecordsFor(const char* folder, const QString& receiver) const
{
    std::vector<QJsonObject> records;
    // Reads every record in the folder. Those of refused envelopes hold only a code and a text, so
    // they match no receiver.
    for (const QString& file : QDir(Folder(folder)).entryList({"*.json"}, QDir::Files))
        if (const QJsonObject record = ReadRecord(folder, file.chopped(5)); record["receiver"] == receiver)
            records.push_back(record);
    return records;
}

// A claim is a link whose target is only read: it comes into being whole, and costs no block of the disk.
QString TFolderTransport::Claimant(const QString& claim) const
{
    // readlink writes no closing zero, hence the size in the result. Without a link the answer is
    // empty.
    char target[64];
    const ssize_t size = readlink(
        QFile::encodeName(root + "claims/" + FolderDigest(claim.toUtf8())), target, sizeof target);
    return size < 0 ? QString() : QString::fromLatin1(target, size);
}

void TFolderTransport::Claim(const QString& claim, const QString& claimant) const
{
    const QByteArray link = QFile::encodeName(Folder("claims") + FolderDigest(claim.toUtf8()));
    // symlink fails where something exists, so the old link goes first; that there was none is no
    // error. This lets an envelope repeat its own claim, or take over that of a refused one.
    // Deliver calls this under Send's lock, so no other sender meets the moment without a claim.
    unlink(link);
    if (symlink(NameOfId(claimant).toLatin1(), link) != 0)
        RaiseUnreachable(link);
}

// The states that a system response may still change. ecProcessing is among them because a killed
// sender may have put the zip into the mailbox before his last record.
static bool IsUnderWay(int code) { return code == ecProcessing || code == ecDelivered; }
// ecProcessing is missing on purpose: an envelope left in that state is delivered again when it is
// sent again.
static bool HasArrived(int code) { return code == ecDelivered || code == ecCompleted || code == ecRefusedByReceiver; }

// What its receiver refused may be sent anew.
bool TFolderTransport::IsClaimedByAnother(const QString& claim, const QString& envelopeId) const
{
    // A repeated envelope meets its own claims, and these don't count. If envelope A brought an
    // invoice and its receiver refused it, envelope B may bring the same number; while A is
    // delivered or completed, B may not.
    const QString other = Claimant(claim);
    if (other.isEmpty() || other == envelopeId.toUpper())
        return false;
    const int code = ReadRecord("envelopes", other)["code"].toInt();
    return IsUnderWay(code) || code == ecCompleted;
}

// ---- Registered users

bool TFolderTransport::HasUserLists() const { return QFileInfo::exists(root + "users/" + kUserLists[0]); }

void TFolderTransport::WriteUserLists(const QByteArray& invoiceUsers, const QByteArray& waybillUsers)
{
    // The invoice list is written last because HasUserLists looks for it alone: after a kill
    // between the two writes the folder still counts as having no lists.
    WriteWholeFile(Folder("users") + kUserLists[1], waybillUsers);
    WriteWholeFile(Folder("users") + kUserLists[0], invoiceUsers);
}

void TFolderTransport::AddUsers(const QByteArray& invoiceUsers, const QByteArray& waybillUsers)
{
    // Reading, comparing and writing back must be one step, or two callers would lose each other's
    // users.
    const TLock lock(*this);
    for (const auto& [name, users] : {std::pair(kUserLists[0], invoiceUsers), {kUserLists[1], waybillUsers}}) {
        const QByteArray stored = ReadWholeFile(Folder("users") + name);
        QByteArray missing;
        // The key is the first two fields with both separators: of "123-|@@|-abc-|@@|-Title" it is
        // "123-|@@|-abc-|@@|-". The closing separator keeps abc from being found in abcd, and a
        // stored user stays even if his later fields differ.
        for (const QByteArray& user : users.split('\n'))
            if (const QByteArray mailbox = user.left(user.indexOf("-|@@|-", user.indexOf("-|@@|-") + 1) + 6);
                !user.isEmpty() && !stored.contains(mailbox))
                missing += user + '\n';
        if (!missing.isEmpty())
            WriteWholeFile(Folder("users") + name, stored + missing);
    }
}

QString TFolderTransport::UserListFolder() { return Folder("users"); }

// He has used the mailbox before, or a list names it.
bool TFolderTransport::IsAddressable(const TEnvelopeParty& mailbox) const
{
    if (mailbox.Alias == kMailboxOfOthers)
        return true;
    // MailboxFolder would make the folder, and with it any address would become a known one; so
    // the bare name is tested.
    if (QFileInfo::exists(root + MailboxName(mailbox)))
        return true;
    const QByteArray start = (mailbox.TaxNumber + "-|@@|-" + mailbox.Alias + "-|@@|-").toUtf8();
    for (const char* list : kUserLists) {
        QFile file(root + "users/" + list);
        // A list that cannot be opened is passed over. The first line that names the mailbox
        // decides, and an H as its last field makes the mailbox unaddressable.
        for (file.open(QIODevice::ReadOnly); file.isOpen() && !file.atEnd();)
            if (const QByteArray line = file.readLine(); line.startsWith(start))
                return !line.trimmed().endsWith("-|@@|-H");
    }
    return false;
}

// ---- Sending

static QStringList ClaimsOf(const TEnvelopeHeader& header, const UblNode& document)
{
    if (header.Type == etSystem)
        return {};
    // The number is claimed together with the sender and the kind, so two senders, or an invoice
    // and a waybill of one sender, may bear the same number. The UUID is claimed alone, in upper
    // case, as JudgeResponse looks it up.
    return {document.text("UUID").toUpper(),
        header.Sender.TaxNumber + ' ' + QString::number(int(document.kind())) + ' ' + document.text("ID")};
}

static QString AnsweredId(const UblNode& response) { return response.text("DocumentResponse/DocumentReference/ID"); }

void TFolderTransport::JudgeResponse(const TEnvelopeHeader& header, const UblNode& response) const
{
    const QString id = AnsweredId(response);
    // A system response names the envelope itself. Any other answer names a document by its UUID,
    // whose claim leads to the envelope that brought it.
    const QJsonObject answered = ReadRecord("envelopes", header.Type == etSystem ? id : Claimant(id.toUpper()));
    if (answered.isEmpty() && header.Type == etAnswers)  // the invoice came another way; its sender will know
        return;
    // An answer has to run the opposite way to what it answers. A system response to an unknown
    // envelope is refused here as well, for an empty record has no receiver.
    if (answered["receiver"] != header.Sender.TaxNumber || answered["sender"] != header.Receiver.TaxNumber)
        throw EEnvelopeRefused(
            ecAgainstRules, Msg(31321, "%1 was not sent to the one who answers it.").arg(id.left(50)));
    // Deliver noted this day. What came on the 1st can be answered up to the 9th, 8 days later; on
    // the 10th it is refused.
    const QDate delivered = QDate::fromString(answered["day"].toString(), Qt::ISODate);
    if (header.Type == etAnswers && delivered.daysTo(QDate::currentDate()) > kDaysToAnswer)
        throw EEnvelopeRefused(ecAnsweredLate, Msg(31322, "The invoice arrived more than 8 days ago."));
}

// Refuses by throwing and writes neither records nor claims. Deliver calls it before its first
// write, so a refused envelope claims nothing.
void TFolderTransport::Judge(const TEnvelopeHeader& header, const std::vector<TEnvelopedDocument>& documents) const
{
    if (std::ssize(documents) > MostDocumentsInEnvelope(documents[0].Document.kind()))
        throw EEnvelopeRefused(
            ecAgainstRules, Msg(31313, "The envelope holds no documents, too many, or not as many as it says."));
    for (const auto& [xml, document] : documents) {
        const QString number = document.text("ID");
        if (const QStringList findings = UblFindings(document); !findings.isEmpty())
            throw EEnvelopeRefused(ecAgainstSchema, number + ": " + findings[0]);
        for (const QString& claim : ClaimsOf(header, document))
            if (IsClaimedByAnother(claim, header.Id))
                throw EEnvelopeRefused(ecRepeated, Msg(31316, "The document %1 has been sent before.").arg(number));
        if (document.kind() == UblKind::ApplicationResponse)
            JudgeResponse(header, document);
    }
    if (!IsAddressable(header.Receiver))
        throw EEnvelopeRefused(ecNoAddress,
            Msg(31323, "The taxpayer %1 has no mailbox %2.").arg(header.Receiver.TaxNumber, header.Receiver.Alias));
}

void TFolderTransport::NoteSystemResponse(const UblNode& response)
{
    const QString id = AnsweredId(response);
    QJsonObject answered = ReadRecord("envelopes", id);
    // A repeated response finds the final code already there and changes nothing.
    if (!IsUnderWay(answered["code"].toInt()))
        return;
    const UblNode verdict = response.find("DocumentResponse/LineResponse/Response");
    const TTransportState state = StateAfterSystemResponse(
        verdict.text("ResponseCode").toInt(), verdict.text("Description"));
    // It may not have been downloaded.
    Acknowledge({answered["receiver"].toString(), answered["alias"].toString()}, id);
    // The record follows the move out of the mailbox. After a kill between them it still says that
    // the envelope is under way, so the repeated response does both again, and Acknowledge doesn't
    // mind a zip that is gone.
    answered["code"] = state.Code;
    answered["text"] = state.Text;
    WriteRecord("envelopes", id, answered);
}

void TFolderTransport::Deliver(const QString& id, const QByteArray& zip, QJsonObject& record)
{
    const TOpenedEnvelope envelope(zip, id);
    const TEnvelopeHeader& header = envelope.Header;
    const std::vector<TEnvelopedDocument> documents = envelope.Documents();
    Judge(header, documents);

    QJsonArray invoices;
    for (const auto& [xml, document] : documents)
        if (document.kind() == UblKind::Invoice)
            invoices.append(
                QJsonObject{{"uuid", document.text("UUID")}, {"issued", document.text("IssueDate").left(10)}});
    // The digest is that of the XML, not of the zip, so the same envelope packed anew is still
    // recognized by Send. The record comes before the claims because IsClaimedByAnother judges a
    // claim by the code in its claimant's record.
    record = {{"id", header.Id}, {"digest", FolderDigest(envelope.Xml)}, {"code", ecProcessing},
        {"sender", header.Sender.TaxNumber}, {"receiver", header.Receiver.TaxNumber}, {"alias", header.Receiver.Alias},
        {"invoices", invoices}, {"day", QDate::currentDate().toString(Qt::ISODate)}};
    WriteRecord("envelopes", id, record);  // the receiver may answer it as soon as he has it

    for (const auto& [xml, document] : documents) {
        for (const QString& claim : ClaimsOf(header, document))
            Claim(claim, id);
        if (header.Type == etSystem)
            NoteSystemResponse(document);
    }
    // The folder's mere existence makes the sender addressable, even if no list names him.
    MailboxFolder(header.Sender);  // for what comes back
    const bool isKept = header.Receiver.Alias == kMailboxOfOthers;
    if (!isKept)
        WriteWholeFile(MailboxFolder(header.Receiver) + NameOfId(id) + ".zip", zip);  // it appears there by a rename
    // This code is only in memory; Send writes it as the last step. Until then the stored one is
    // ecProcessing, which makes a new Send run through Deliver again.
    record["code"] = header.Type == etSystem || isKept ? ecCompleted : ecDelivered;   // nobody answers
}

static TTransportState StateIn(const QJsonObject& record)
{
    return {record["code"].toInt(), record["text"].toString()};
}

// A refusal is returned and recorded as a state. Other errors, such as an unreachable folder, pass
// through to the caller and leave the record as far as it got, so that the call can be repeated.
TTransportState TFolderTransport::Send(const QString& id, const QByteArray& zip)
{
    const TLock lock(*this);
    QJsonObject record = ReadRecord("envelopes", id);
    const bool arrived = HasArrived(record["code"].toInt());
    try {
        // The same id with the same XML is a harmless repetition and gets the stored state. With
        // other XML it is refused, but the record of the envelope that did arrive stays untouched.
        if (arrived && record["digest"] != FolderDigest(UnzippedXml(zip)))
            throw EEnvelopeRefused(ecRepeated, Msg(31324, "Another envelope with this id has been sent before."));
        if (arrived)
            return StateIn(record);
        Deliver(id, zip, record);
    } catch (const EEnvelopeRefused& refusal) {
        // This replaces the whole record, so a corrected envelope can be sent under the same id.
        record = {{"code", refusal.Code}, {"text", refusal.what()}};
        // Without a UUID there is no file name to record the refusal under.
        if (arrived || !IsUuid(id))
            return StateIn(record);
    }
    WriteRecord("envelopes", id, record);
    return StateIn(record);
}

std::optional<TTransportState> TFolderTransport::State(const QString& id)
{
    const QJsonObject record = ReadRecord("envelopes", id);
    return record.isEmpty() ? std::nullopt : std::optional(StateIn(record));
}

// ---- Receiving

QStringList TFolderTransport::Waiting(const TEnvelopeParty& mailbox)
{
    QStringList ids;
    // Time sorts the newest first, so it is reversed. Names not in upper case are passed over,
    // since Download and Acknowledge look for upper case only.
    for (const QString& file :
        QDir(MailboxFolder(mailbox)).entryList({"*.zip"}, QDir::Files | QDir::NoSymLinks, QDir::Time | QDir::Reversed))
        if (const QString id = file.chopped(4); IsUuid(id) && id == id.toUpper())
            ids << id;
    return ids;
}

std::optional<QByteArray> TFolderTransport::Download(const TEnvelopeParty& mailbox, const QString& id)
{
    constexpr qint64 kMostBytes = 100'000'000;  // a longer one is cut, and so refused
    QFile file(MailboxFolder(mailbox) + NameOfId(id) + ".zip");
    if (file.open(QIODevice::ReadOnly))
        return file.read(std::min(file.size(), kMostBytes));
    // Only a missing file means "taken". One that exists but won't open raises, or the caller
    // would take the envelope for done.
    if (file.exists())
        RaiseUnreachable(file.fileName());
    return std::nullopt;
}

void TFolderTransport::Acknowledge(const TEnvelopeParty& mailbox, const QString& id)
{
    const QString name = NameOfId(id) + ".zip", file = MailboxFolder(mailbox) + name;
    // A zip that isn't there was moved before, or never came; either way it no longer waits.
    if (rename(QFile::encodeName(file), QFile::encodeName(Folder("taken") + name)) != 0 && errno != ENOENT)
        RaiseUnreachable(file);
}

std::vector<THeldDocument> TFolderTransport::InvoicesHeldFor(const QString& taxNumber)
{
    std::vector<THeldDocument> held;
    const auto day = [](const QJsonValue& text) { return QDate::fromString(text.toString(), Qt::ISODate); };
    // The records are asked, not the mailboxes, so invoices that were already downloaded and
    // acknowledged are listed too.
    for (const QJsonObject& record : RecordsFor("envelopes", taxNumber))
        if (record["code"] != ecRefusedByReceiver)
            for (const QJsonValue invoice : record["invoices"].toArray())
                held.push_back(
                    {record["id"].toString(), invoice["uuid"].toString(), day(invoice["issued"]), day(record["day"])});
    return held;
}
