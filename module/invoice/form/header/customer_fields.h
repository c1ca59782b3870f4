// The customer or supplier of the document, as his code was typed. His card shows beside it; a walk-in customer has
// none, and is typed there.
#pragma once
#include "module/invoice/form/form_part.h"

class TCustomerFields : public TFormPart {
public:
    explicit TCustomerFields(TGnlFatFrm& entry);
    void TakeTyped();     // with his contract, and what a new document takes of his card
    void TakeAccount();   // of a slip, which names one in the place of a customer
    void TakePassedBy();  // the focus has passed him: what comes with him does so before anything else is typed
    void TakeContract();  // a stored document keeps the one that it was made under
    void Show();          // that of the document
    void Clear();

    bool IsWalkIn() const;
    bool AskForWalkIn();  // all of his data, in a window that may also make his card; false: the user gave up
    bool IsFree(const QString& code);  // false: locked for documents of this kind, and told
    bool TakesEInvoices() const;       // on the document's date
private:
    void CariKodExit(TComponent*);
    void CariKodChange(TComponent*);
    void TakeDefaults();
    void ShowFollowedDefaults();
};
