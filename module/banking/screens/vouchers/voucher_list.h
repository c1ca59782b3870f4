// The general vouchers of the branch, the newest of each series first. One is picked, or named, and shown.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/container.h"

class TDekontListesiFrm : public TFormChild {
public:
    explicit TDekontListesiFrm(TComponent* owner);
    // clang-format off
    Ctl<TKorEdit> SERI_NO{this, "SERI_NO", {.label = 34704, .chars = 6, .max = 2}};
    Ctl<TKorEdit> SIRA_NO{this, "SIRA_NO", {.label = 34705, .chars = 12, .max = 9}};  // as links name the number
    Ctl<TKorvanGrid2> Dekontlar{this, "Dekontlar"};
    Ctl<TKorBitButton> btnGoster{this, "btnGoster", {.msg = 34702, .click = ON(ShowNamed)}};
    // clang-format on
    bool NeedsFormNavigator() const override { return false; }
    bool DialogKey(uint16_t key, unsigned shift) override;
protected:
    void ApplyLinkValues(const std::vector<TControlValue>&) override;
private:
    void TakeChosen(TComponent*);
    void DekontlarDblClick(TComponent*, int, TGridCol*);
    void ShowNamed(TComponent*);
};
