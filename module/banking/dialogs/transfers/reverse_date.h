// Asks for the day of a reverse record.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"

class TFrmTersKayTar : public TKorForm {
public:
    // The picker offers the days of the transfers that fit the restriction.
    TFrmTersKayTar(TComponent* owner, const QDateTime& proposed, const QString& restriction);
    // clang-format off
    Ctl<TKorMaskEdit> Tarih{this, "Tarih", {.label = 34041, .chars = 12, .button = "NRTarih", .documentDay = true}};
    Ctl<TButton> BtnTamam{this, "BtnTamam", {.msg = 1015, .click = ON(BtnTamamClick)}};
    Ctl<TButton> BtnIptal{this, "BtnIptal", {.msg = 1029}};
    // clang-format on
    QDateTime FRetTarih;
private:
    void NRTarihClick(TComponent*);
    void BtnTamamClick(TComponent*);
    const QString FRehKisit;
};
