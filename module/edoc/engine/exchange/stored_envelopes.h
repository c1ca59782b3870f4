// What the parts of this folder share: the transport, our own address, and the rows of envelopes.
#pragma once
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/transport/transport.h"

// The folder that the setting EFATURA / TASIMAKLASORU names, else one beside the program's data. A session that has an
// internal object "EDocTransport" uses that.
std::shared_ptr<EDocTransport> OpenEDocTransport();

TEnvelopeParty OwnTaxpayer(int branch);               // without an alias; raises when the branch has no tax number
QString OwnSenderAlias(int branch, bool waybills);    // empty when none is set
TEnvelopeParty OwnSender(int branch, bool waybills);  // raises for either

struct TEnvelopeRow {
    TEnvelopeHeader Header;
    QByteArray Xml;
    TEnvelopeBox Box = boxSent;
    bool Waybills = false;
    int Branch = 0, Status = ecCreated, Profile = 0;
    QString Customer, Remark;
};
int InsertEnvelope(const TEnvelopeRow& row);  // answers its key

// A new envelope of ours around the documents; `row` lacks only the id, the time and the text.
struct TPackedEnvelope {
    int Key = 0;
    QString Id;
};
TPackedEnvelope PackEnvelope(TEnvelopeRow row, UblKind kind, const std::vector<QByteArray>& documents);

// Packs the system response to a received envelope, unless it has one. Answers the key of the response's envelope.
int PackSystemResponse(int envelopeKey);
int PackSystemResponse(const TEnvelopeRow& answered);  // by its header, status and remark

// Of an envelope of ours, and so of the answer in it or of the envelope that it answers. An end stays an end. False:
// it is no news.
bool NoteEnvelopeState(int key, const TTransportState& state);
QString RefusalSentence(const QString& envelopeId, const TTransportState& state);
inline bool IsFailureStatus(int status) { return IsRejectedStatus(status) || IsResendableStatus(status); }

void KeepEnvelopeFile(int branch, const QString& id, const QByteArray& zip);  // where the parameters ask for it
inline edoc::LogKind LogKindOf(bool waybills) { return waybills ? edoc::lkWaybill : edoc::lkInvoice; }
