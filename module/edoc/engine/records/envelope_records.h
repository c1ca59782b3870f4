// Stored envelopes, drafts and answers: what their states allow, and their deletion.
#pragma once
#include <QString>
#include <vector>

enum TEnvelopeBox : int { boxSent = 1, boxReceived = 2 };  // TBLEFATZARF.TIP

bool IsResendableStatus(int status);  // the same envelope may be sent again
bool IsRejectedStatus(int status);    // it cannot succeed: it may be deleted, and its documents made anew

bool CanResendEnvelope(const QString& envelopeId);                // only in its own branch
bool IsEnvelopeRejected(const QString& envelopeId, int& status);  // without such an envelope, status stays
bool SetEnvelopeStatus(const QString& envelopeId, int status);    // by hand; false when there is none
void DeleteEnvelope(const QString& envelopeId, bool isWaybill);   // with its documents and their answers
bool CanDeleteResponse(const QString& responseId);
bool CanResendResponse(const QString& responseId);

struct TEfatKeyData {
    QString Fatirs_No, GibFatirs_no, ZarfId;
    int EfatInckeyno = -1;
    bool IsApi = false;  // its header was handed in by another program, and waits again afterwards
    QString CariKodu;
    QString ToJson() const;
};
struct TEArsivKeyData {
    QString Fatirs_No, GibFatirs_no;
    int EArsivInckeyno = -1;
    QString CariKodu;
    QString ToJson() const;
};

// All or none: one that has been sent meanwhile raises EKorvanWarning. `bothWaybillKinds`: those of waybills that are
// invoiced, as a whole or in parts, whatever `kindCode` is; a draft keeps the letter that its waybill had.
void DeleteEDocumentDrafts(
    const std::vector<TEfatKeyData>& keys, QChar kindCode, bool isWaybill, bool bothWaybillKinds);
void DeleteEArchiveDrafts(const std::vector<TEArsivKeyData>& keys, bool resetSourceRows, QChar kindCode);
inline const char* GetSourceLinkTable(bool isWaybill) { return isWaybill ? "TBLEIRSMAS" : "TBLEFATMAS"; }

bool IsResendDraft(int eInvoiceKey);
bool IsEInvoicePrinted(int eInvoiceKey);
void MarkEInvoicePrinted(int eInvoiceKey);

// The mailbox chosen on the second customer's card, on the customer's, or the first that the taxpayer has registered.
QString GetCustomerAlias(
    const QString& taxNumber, const QString& customerCode, const QString& secondCustomerCode, bool isEWaybill);
