// A folder that plays the tax authority for all companies that name it. See README.md for what lies in it.
#pragma once
#include "module/edoc/engine/transport/transport.h"
#include <QJsonObject>

class TFolderTransport : public EDocTransport {
public:
    explicit TFolderTransport(const QString& folder);  // which somebody has made: it is never made here

    TTransportState Send(const QString& id, const QByteArray& zip) override;
    std::optional<TTransportState> State(const QString& id) override;
    QStringList Waiting(const TEnvelopeParty& mailbox) override;
    std::optional<QByteArray> Download(const TEnvelopeParty& mailbox, const QString& id) override;
    void Acknowledge(const TEnvelopeParty& mailbox, const QString& id) override;
    std::vector<THeldDocument> InvoicesHeldFor(const QString& taxNumber) override;
    QString UserListFolder() override;

    void SendVerificationCode(const QString& taxNumber) override;
    TTransportState SendArchiveInvoice(const QByteArray& xml, const std::optional<QString>& code) override;
    TTransportState SendArchiveNotice(const QString& uuid, TArchiveNotice notice, const QString& text) override;
    void TakeBackCancellation(const QString& uuid) override;
    std::optional<TTransportState> ArchiveState(const QString& uuid, TArchiveNotice notice) override;
    std::vector<TIssuedArchiveInvoice> ArchiveInvoicesIssuedTo(const QString& taxNumber) override;

    // A new folder knows nobody. The lists are in the form of the authority's files.
    bool HasUserLists() const;
    void WriteUserLists(const QByteArray& invoiceUsers, const QByteArray& waybillUsers);
    void AddUsers(const QByteArray& invoiceUsers, const QByteArray& waybillUsers);  // who is there already stays

private:
    class TLock;
    QString Folder(const QString& name) const;  // made when it is missing, with a trailing separator
    QString MailboxFolder(const TEnvelopeParty& mailbox) const;
    bool IsAddressable(const TEnvelopeParty& mailbox) const;
    QString RecordFile(const char* folder, const QString& id) const;
    QJsonObject ReadRecord(const char* folder, const QString& id) const;  // empty when there is none
    void WriteRecord(const char* folder, const QString& id, const QJsonObject& record) const;
    std::vector<QJsonObject> RecordsFor(const char* folder, const QString& receiver) const;

    // Each number and UUID is claimed by the envelope, or the e-archive invoice, that brought it first.
    QString Claimant(const QString& claim) const;
    void Claim(const QString& claim, const QString& claimant) const;
    bool IsClaimedByAnother(const QString& claim, const QString& envelopeId) const;

    void Judge(const TEnvelopeHeader& header, const std::vector<TEnvelopedDocument>& documents) const;
    void JudgeResponse(const TEnvelopeHeader& header, const UblNode& response) const;
    void NoteSystemResponse(const UblNode& response);
    void Deliver(const QString& id, const QByteArray& zip, QJsonObject& record);
    void CheckVerificationCode(const QString& taxNumber, const QString& code) const;
    QByteArray WithPortalNumber(const QByteArray& xml);

    const QString root;
};

class TFolderTransport::TLock {  // of the whole folder; it ends with its process
public:
    explicit TLock(const TFolderTransport& transport);
    ~TLock();
    TLock(const TLock&) = delete;
private:
    const int file;
};
