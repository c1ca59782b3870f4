// The approval that a document needs before it counts.
#pragma once
#include "module/invoice/document/document_part.h"

class TDocumentApproval : public TDocumentPart {
public:
    explicit TDocumentApproval(TGnlFat& whole) : TDocumentPart(whole) {}

    bool OnayUygulanirMi() const;  // documents of this kind may need one
    // Before the transaction of a save; false: he gave up. A save for which he was not asked takes the first path.
    bool AskApprovalPath();
    void WFIslem(TUstBilgiler* Ust, bool YeniMi, int SubeMerkezDon);  // begins it, or lets it follow the document
private:
    QString chosenPath;  // for the next save
};
