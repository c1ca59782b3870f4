// The last used numbers of the document kinds that the module numbers itself. The next document takes the number after
// the one shown.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/picker.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/edit.h"

class TFaturaNumaraDuzenleme : public TFormChild {
public:
    explicit TFaturaNumaraDuzenleme(TComponent* owner);
    Ctl<TEdit> Sat_Fatura{this, "Sat_Fatura", {.label = 18, .chars = 18, .max = 15, .exit = ON(NumberExit)}};
    Ctl<TEdit> Sat_irsaliye{this, "Sat_irsaliye", {.label = 22, .chars = 18, .max = 15, .exit = ON(NumberExit)}};
    Ctl<TEdit> mus_sip{this, "mus_sip", {.label = 30, .chars = 18, .max = 15, .exit = ON(NumberExit)}};
    Ctl<TEdit> Sat_sip{this, "Sat_sip", {.label = 32, .chars = 18, .max = 15, .exit = ON(NumberExit)}};
    Ctl<TEdit> Depo_Trans{this, "Depo_Trans", {.label = 34, .chars = 18, .max = 15, .exit = ON(NumberExit)}};
    Ctl<TEdit> ambar_giris{this, "ambar_giris", {.label = 1176, .chars = 18, .max = 15, .exit = ON(NumberExit)}};
    Ctl<TEdit> ambar_cikis{this, "ambar_cikis", {.label = 1177, .chars = 18, .max = 15, .exit = ON(NumberExit)}};
    Ctl<TKorBitButton> btnTamam{this, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = 1029, .click = ON(btnIptalClick)}};
protected:
    void FormCreate(TComponent* sender) override;
private:
    void NumberExit(TComponent* sender);
    void btnTamamClick(TComponent*);
    void btnIptalClick(TComponent*) { Close(); }
    Own<TXQuery> QNumara{this, "QNumara"};
    QHash<TEdit*, QString> read;  // as they were shown: only a changed number is written
    TTypedFields* const typed = new TTypedFields(*this);
    bool SatTakip = false;  // a letter in front is a series of its own
};
