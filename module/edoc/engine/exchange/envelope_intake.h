// Stores an envelope that comes from outside, with what it holds. Call it within a transaction.
#pragma once
#include "module/edoc/engine/exchange/stored_envelopes.h"
#include "module/edoc/engine/records/intermediate_rows.h"

class TEnvelopeIntake {
public:
    explicit TEnvelopeIntake(int branch) : branch(branch), own(OwnTaxpayer(branch)) {}

    void CheckIsOurs(const TEnvelopeHeader& header, TEnvelopeBox box) const;  // raises EEnvelopeRefused
    // The key of the envelope, or 0. From here to the end of the transaction nobody else takes one in.
    static int StoredKey(const QString& id, TEnvelopeBox box);
    // All or nothing; answers the envelope's key, and raises EEnvelopeRefused.
    int Store(TEnvelopeRow row, const std::vector<TEnvelopedDocument>& documents);
    void AddDocuments(const TEnvelopeRow& row, const std::vector<TEnvelopedDocument>& documents);  // to a stored one

    // On documents that are stored, but whose intermediate rows could not be made; on envelopes of ours that failed.
    QStringList Notes;
private:
    void AddSystemResponse(int key, const TEnvelopeHeader& header, const TEnvelopedDocument& response);
    void AddApplicationResponse(int key, const TEnvelopeHeader& header, const TEnvelopedDocument& response) const;
    void AddReceiptAdvice(int key, const TEnvelopeHeader& header, const TEnvelopedDocument& advice) const;

    const int branch;
    const TEnvelopeParty own;
    std::optional<TIntermediateRows> intermediate;
};

// A row of TBLEFATURA, without its key.
edoc::Fields EDocumentFields(const TStoredEDocument& stored, const QByteArray& xml, const QString& envelopeId);
