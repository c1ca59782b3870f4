// The quick collection (6/15): cash, customers' cards under a contract with a bank, and transfers that came in.
#pragma once
#include "module/banking/dialogs/payments/quick_form.h"

class TfrmHizliTahsilat : public TQuickCashForm {
public:
    TfrmHizliTahsilat(TComponent* owner, const TTahsilatFormInput& input, bool TutarKontrol);
protected:
    void ShowKind(TTahsilatTipi kind) override;
private:
    void btnCekSenClick(TComponent*);
};
