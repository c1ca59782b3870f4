// The last step of every builder: its document gets its attachments, is checked, and is stored as a draft.
#pragma once
#include "module/edoc/engine/records/intermediate_rows.h"
#include "module/edoc/engine/ubl/conversion.h"

class TXmlManager {
public:
    // Answers the XML. `apiKey`: the header in the API tables that it was built from. All or nothing, within the
    // caller's transaction if he has one. Raises EKorvanWarning, too, when the document has a draft already, or has
    // been changed since it was loaded. A draft counts as a change: whoever holds the document must load it again.
    QByteArray PrepareXml(TBuiltDocument& built, const TEDocOptions& options, int apiKey = 0);
    int LastKey = 0;  // of the row just stored: in TBLEFATURA, TBLEARSIV or TBLEMUSTAHSIL

private:
    void StoreEDocument(const TStoredEDocument& draft, const QByteArray& xml, int apiKey);
    std::optional<TIntermediateRows> intermediate;
};
