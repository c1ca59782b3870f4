// How the postings of the branch reach the ledger. It may change at any time: corrections take back what the former way
// posted.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/list.h"

class TMuhasebeAktarimFrm : public TFormChild {
public:
    explicit TMuhasebeAktarimFrm(TComponent* owner);
    enum TWay { Rows, RowsForLedger, AtOnce };  // items of Yontem
    Ctl<TComboBox> Yontem{this, "Yontem", {.label = 9971, .chars = 52, .change = ON(YontemChange)}};
    Ctl<TCheckBox> TersKayit{this, "TersKayit", {.msg = 9975}};
    Ctl<TCheckBox> FisBas{this, "FisBas", {.msg = 9976}};
    Ctl<TKorBitButton> btnTamam{this, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = 1029, .click = ON(btnIptalClick)}};
protected:
    void FormCreate(TComponent* sender) override;
private:
    void YontemChange(TComponent*);
    void btnTamamClick(TComponent*);
    void btnIptalClick(TComponent*) { Close(); }
};
