// The quick payment (6/17): cash and the cards of the company. A payment without a document may be refunded here.
#pragma once
#include "module/banking/dialogs/payments/quick_form.h"

class TfrmHizliOdeme : public TQuickCashForm {
public:
    TfrmHizliOdeme(TComponent* owner, const TTahsilatFormInput& input, bool TutarKontrol);
    MenuItem IadeOlustur{pmList, "IadeOlustur", {.text = "İade Oluştur", .click = ON(IadeOlusturClick)}};
    MenuItem IadeIptalEt{pmList, "IadeIptalEt", {.text = "İade İptal Et", .click = ON(IadeIptalEtClick)}};
protected:
    void ShowKind(TTahsilatTipi kind) override;
private:
    void pmOdemePopup(TComponent*);
    void IadeOlusturClick(TComponent*);
    void IadeIptalEtClick(TComponent*);
};
