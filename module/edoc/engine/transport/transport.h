// The way to the tax authority, or to whoever stands for it. Every call may be repeated after a failure or a kill, and
// raises EKorvanWarning with the reason when the other side cannot be reached.
#pragma once
#include "module/edoc/engine/transport/envelope.h"
#include <optional>

// Where e-waybills go whose receivers aren't registered for them: the authority keeps them for him.
inline constexpr char kMailboxOfOthers[] = "urn:mail:irsaliyepk@gib.gov.tr";

struct TTransportState {
    int Code = 0;  // of an envelope TEnvelopeCode, of an e-archive invoice TArchiveCode
    QString Text{};
    QString Number{};  // that the authority's portal gave an e-archive invoice
};

// What becomes of an envelope whose receiver answers it with this code.
inline TTransportState StateAfterSystemResponse(int code, const QString& reason)
{
    if (code == ecDelivered || code == ecCompleted)
        return {ecCompleted};
    return {ecRefusedByReceiver, reason};
}

enum TArchiveCode : int { acRefused = -4, acTaken = 20, acReported = 30, acSignedAtPortal = 40 };
enum TArchiveNotice : int { anInvoice, anCancellation, anObjection };  // TBLEARSIV.TIP

struct THeldDocument {  // an e-invoice that was delivered to a taxpayer
    QString EnvelopeId, Uuid;
    QDate Issued, Delivered;
};

struct TIssuedArchiveInvoice {  // as the tax office lists it for its receiver
    QString Number, SenderTaxNumber, SenderTitle, Currency;
    QDateTime Issued;
    bool Electronic = false;  // not on paper
    double TaxInclusive = 0, Tax = 0, Payable = 0;
};

class EDocTransport {
public:
    virtual ~EDocTransport() = default;

    // Envelopes. One that was delivered before is not delivered again.
    virtual TTransportState Send(const QString& id, const QByteArray& zip) = 0;
    virtual std::optional<TTransportState> State(const QString& id) = 0;  // none: it never arrived
    virtual QStringList Waiting(const TEnvelopeParty& mailbox) = 0;       // ids, the oldest first
    virtual std::optional<QByteArray> Download(const TEnvelopeParty& mailbox, const QString& id) = 0;  // none: taken
    virtual void Acknowledge(const TEnvelopeParty& mailbox, const QString& id) = 0;  // it waits no longer
    virtual std::vector<THeldDocument> InvoicesHeldFor(const QString& taxNumber) = 0;
    virtual QString UserListFolder() = 0;  // holds GIBUserList_EFat.txt and GIBUserList_EIrs.txt

    // E-archive invoices, by their UUID. With a verification code an invoice goes through the authority's portal; a
    // wrong or late code raises, and nothing is sent.
    virtual void SendVerificationCode(const QString& taxNumber) = 0;
    virtual TTransportState SendArchiveInvoice(const QByteArray& xml, const std::optional<QString>& code) = 0;
    virtual TTransportState SendArchiveNotice(const QString& uuid, TArchiveNotice notice, const QString& text) = 0;
    virtual void TakeBackCancellation(const QString& uuid) = 0;
    virtual std::optional<TTransportState> ArchiveState(const QString& uuid, TArchiveNotice notice) = 0;
    virtual std::vector<TIssuedArchiveInvoice> ArchiveInvoicesIssuedTo(const QString& taxNumber) = 0;
};
