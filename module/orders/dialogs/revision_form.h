// Asks for the number of a revised order or offer, and makes it (engine/revision).
#pragma once
#include "module/invoice/document/document.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"

class TGnlSipRevizyon : public TKorForm {
public:
    TGnlSipRevizyon(TComponent* owner, TGnlFat& document);  // after mrOk it stands for the new document

    // clang-format off
    Ctl<TKorEdit> Numara{this, "Numara", {.label = 32802, .chars = 17, .max = 15, .exit = ON(NumaraExit),
        .change = ON(NumaraChange)}};
    Ctl<TKorMaskEdit> BaslangicTarihi{this, "BaslangicTarihi", {.label = 32803, .chars = 12}};
    Ctl<TCheckBox> chbKapaliKalemleriAktar{this, "chbKapaliKalemleriAktar", {.msg = 32804}};
    Ctl<TButton> TamamBtn{this, "TamamBtn", {.msg = -44, .click = ON(TamamBtnClick)}};
    Ctl<TButton> IptalBtn{this, "IptalBtn", {.msg = -25}};
    // clang-format on
private:
    void NumaraChange(TComponent*);
    void NumaraExit(TComponent*);
    void TamamBtnClick(TComponent*);
    QDateTime FirstLoading() const;
    TGnlFat& document;
};
