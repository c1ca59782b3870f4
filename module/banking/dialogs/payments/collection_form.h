// The quick collection (6/15): cash, customers' cards under a contract with a bank, and the cheques, notes and
// transfers that came in.
#pragma once
#include "module/banking/dialogs/payments/quick_form.h"

class TfrmHizliTahsilat : public TQuickCashForm {
public:
    MenuItem KarlkszekSenetdemesi1{pmList, "KarlkszekSenetdemesi1",
        {.text = "Karşılıksız Çek/Senet Ödemesi", .click = ON(KarlkszekSenetdemesi1Click)}};
    TfrmHizliTahsilat(TComponent* owner, const TTahsilatFormInput& input, bool TutarKontrol);
protected:
    void ShowKind(TTahsilatTipi kind) override;
private:
    void PickPaper(TComponent*);
    void btnCekSenClick(TComponent*);
    void pmTahsilatPopup(TComponent*);
    void KarlkszekSenetdemesi1Click(TComponent*);
};
