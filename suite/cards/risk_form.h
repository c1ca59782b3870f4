// Where a customer stands against his limit, by the figures that the check of a document uses.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"

class TRiskBilgiFrm : public TKorForm {
public:
    explicit TRiskBilgiFrm(const QString& customer);  // raises when there is no such one
    // clang-format off
    Ctl<TKorEdit> Cari{this, "Cari", {.label = 30107, .chars = 44}};
    Ctl<TKorEdit> Borc{this, "Borc", {.label = 30164, .chars = 18, .nds = ndstTutar}};
    Ctl<TKorEdit> Alacak{this, "Alacak", {.label = 30165, .chars = 18, .nds = ndstTutar}};
    Ctl<TKorEdit> Bakiye{this, "Bakiye", {.label = 30191, .chars = 18, .nds = ndstTutar}};
    Ctl<TKorEdit> Belgeler{this, "Belgeler", {.label = 30192, .chars = 18, .nds = ndstTutar}};
    Ctl<TKorEdit> Risk{this, "Risk", {.label = 30193, .chars = 18, .nds = ndstTutar}};
    Ctl<TKorEdit> Limit{this, "Limit", {.label = 30194, .chars = 18, .nds = ndstTutar}};
    Ctl<TKorEdit> Kalan{this, "Kalan", {.label = 30195, .chars = 18, .nds = ndstTutar}};
    Ctl<TKorEdit> Teminat{this, "Teminat", {.label = 30157, .chars = 18, .nds = ndstTutar}};
    Ctl<TLabel> lblNot{this, "lblNot"};
    Ctl<TKorBitButton> btnKapat{this, "btnKapat", {.msg = 9712}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
private:
    const QString code;
};
