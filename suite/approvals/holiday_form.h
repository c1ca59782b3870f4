// "Tatil Günleri": the days on which the time of an approval step does not end.
#pragma once
#include "module/ui/definitions/definition_form.h"

class TTatilGunleriFrm : public TTanimFrm {
public:
    explicit TTatilGunleriFrm(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> grpGun{UstPnl, "grpGun"};
    Ctl<TKorMaskEdit> Tarih{grpGun, "Tarih", {.label = 33089, .chars = 12, .exit = ON(TarihExit)}};
    Ctl<TDBKEdit> Aciklama{grpGun, "Aciklama", {.label = 33027, .chars = 40, .source = TanimDS, .field = "ACIKLAMA"}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return Tarih; }
    void ShowRecord() override;
    void Check() override;
private:
    void TarihExit(TComponent*);
};
