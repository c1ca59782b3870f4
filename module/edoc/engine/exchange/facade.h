// The one door to stored e-documents and to the transport. It works on the session's connection. What only writes rows
// does so inside the caller's transaction, where one is open; what talks to the transport commits its own steps and
// must be called outside of one. Failures raise EKorvanWarning.
//
// Showing a document, its style sheet and its attachments need no facade: see engine/showing.
#pragma once
#include "module/edoc/engine/transport/transport.h"
#include <QStringList>

enum TEDocService : int { esInvoices = 85, esArchive = 97, esWaybills = 112, esAny = 123, esUserList = 999 };

struct TExchangeResult {
    int Sent = 0, Received = 0;  // envelopes, system responses aside; e-archive invoices
    int ForHeadOffice = 0;       // of those received: the lists of the branch that fetched them don't have them
    QStringList Problems;        // one bad envelope does not stop the others
    QString Counts() const;      // as the user reads them
    void operator+=(const TExchangeResult& more);
};

struct TListedArchiveInvoice {  // as the service lists it
    QString Number, SenderTaxNumber;
    QDate Issued;
};

class TEFaturaFacade {
public:
    explicit TEFaturaFacade(TEDocService service);  // for the session's branch
    TEDocService Service;
    int Branch;
    QString CompanyKey;

    // ---- Stored texts; empty where there is none.
    QByteArray DocumentXml(const QString& envelopeId, const QString& uuid) const;
    QByteArray ResponseXml(int envelopeKey, const QString& responseId) const;
    QByteArray AppResponseXml(const QString& envelopeId, const QString& referenceId) const;
    QByteArray EnvelopeXml(const QString& envelopeId) const;
    QByteArray EnvelopeXml(int envelopeKey) const;
    QString ResponseNote(const QString& documentUuid) const;  // the reason given with the answer to it

    // ---- Files. Each answers the path of what it wrote; the name is the number or the id, made harmless.
    QString ZipXml(const QString& xmlFile, const QString& zipFile) const;
    QString ExportEnvelope(int key, const QString& folder) const;  // zipped
    QString ExportDocument(int key, const QString& folder) const;
    QString ExportEArchive(int key, const QString& folder) const;
    QString ExportProducerReceipt(int key, const QString& folder) const;

    // ---- The mailbox: that of e-waybills for esWaybills, else that of e-invoices.
    TTransportState Send(int envelopeKey);  // the state may be a refusal; raises when it could not be handed over
    void Resend(int envelopeKey);           // raises for a refusal too, and when its state forbids it
    // Of envelopes that are not finished. Those whose sending was cut short are sent, lacking system responses made.
    TExchangeResult QueryStates(
        int boxType, const QDateTime& from, const QDateTime& to, bool allBranches, bool onlyResponses = false);
    TExchangeResult Download();
    TExchangeResult TransferData() const;  // all of that for both mailboxes, and the e-archive invoices
    void SendSystemResponse(int envelopeKey);
    // For an envelope that we do not have; answers a sentence for the user.
    QString SendSystemResponse(const QString& ownTaxNumber, const QString& receiverTaxNumber,
        const QString& receiverAlias, const QString& envelopeId, int code);
    // From files, which the transport never hears of. The first two answer the envelope's id.
    QString LoadReceivedEnvelope(const QString& zipFile);
    QString LoadOwnEnvelope(const QString& zipFile);
    void LoadDocumentFile(const QString& zipFile, const QString& envelopeId);  // a received invoice or waybill alone
    void CompareWithIntegrator(const QDateTime& from, const QDateTime& to, bool byInvoiceDate, int user);
    QString UserListFolder();

    // ---- E-archive invoices, by the key of TBLEARSIV.
    void SendVerificationCode();
    void LeaveEArchiveToService(int key);  // "Servis - Beklemede": the next status check sends it
    void SendEArchive(int key, const QString& verificationCode = {});  // raises for a refusal too
    void QueryEArchive(int key);                                       // sends it, if it waits for the service
    int CancelEArchive(int key, const QString& user);                  // answers the key of the new row
    void RestoreEArchive(int key);                                     // of the invoice or of its cancellation
    int CreateEArchiveObjection(int key, const QString& method, const QString& description, const QString& user);
    // False when it is stored already. From the service comes UBL or a PDF, and it must be the invoice that was asked
    // for.
    bool SaveIncomingEArchive(const QByteArray& xml);
    bool SaveIncomingEArchive(const QByteArray& content, const TListedArchiveInvoice& asked);
    void FetchIVDIncomingEArchives(const QDateTime& from, const QDateTime& to);

    // ---- Tables
    // Headers, lines and taxes of its documents, made anew in one transaction; what users added to the headers stays.
    // Answers what went wrong, and then nothing has changed.
    QString RebuildEnvelopeIntermediateRecords(int envelopeKey);
    bool SealUsed() const { return false; }  // nothing is sealed here
    bool BatchesEnvelopes() const;           // documents for one receiver share an envelope

private:
    TTransportState Send(EDocTransport& transport, int envelopeKey);
    void Receive(EDocTransport& transport, const TEnvelopeParty& mailbox, const QString& id,
        class TEnvelopeIntake& intake, TExchangeResult& result);
    int AddEArchiveNotice(int key, TArchiveNotice notice, const QString& text, const QString& user);
    bool Waybills() const { return Service == esWaybills; }
};

QString GetFacadeCompanyKey();
inline TEFaturaFacade GetEFaturaFacade() { return TEFaturaFacade(esInvoices); }
inline TEFaturaFacade GetEIrsaliyeFacade() { return TEFaturaFacade(esWaybills); }
inline TEFaturaFacade GetEArsivFacade() { return TEFaturaFacade(esArchive); }
inline TEFaturaFacade GetEBelgeFacade() { return TEFaturaFacade(esAny); }
inline TEFaturaFacade GetUserListFacade() { return TEFaturaFacade(esUserList); }

// The content that a list has read, or the stored one when that is blank.
QByteArray GetDocumentContent(const QString& content, const QString& envelopeId, const QString& documentUuid);
QByteArray GetResponseContent(const QString& content, int responseNo, const QString& responseId);
QByteArray GetAppResponseContent(const QString& content, const QString& envelopeId, const QString& refEnvelopeId);
QByteArray GetEnvelopeContent(const QString& content, const QString& envelopeId);
QByteArray GetEnvelopeXml(const QString& content, int envelopeKey);

void ResendEnvelope(int envelopeKey);
TExchangeResult RunEDocumentDataTransfer();
inline int GetSealUsage() { return GetEFaturaFacade().SealUsed(); }
inline bool IsEnvelopeBatchingOn() { return GetEFaturaFacade().BatchesEnvelopes(); }
bool UseNewStatusQuery();

struct TArsivKisit;
void CheckEArchiveStatuses(const TArsivKisit& filter);  // goes on after a failure, and raises all of them at the end
void CreateEArchiveCancellation(int key);
void RestoreEArchiveCancellation(int key);
