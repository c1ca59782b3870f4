// "Bağlantı Rehberi": the active contracts of a customer, of which the user picks one.
#pragma once
#include "module/banking/engine/contracts/contracts.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"
#include "platform/ui/controls/container.h"

class TBaglantiFrm : public TBasisKorForm {
public:
    // The terms of the contracts are shown only where sales conditions apply.
    TBaglantiFrm(const std::vector<TContract>& offered, bool withConditions);
    bool NeedsFormNavigator() const override { return false; }
    const TContract& Chosen() const { return contracts.at(size_t(BaglantiListesi->Row() - 1)); }  // after mrOk

    Ctl<TStrGrid> BaglantiListesi{this, "BaglantiListesi", {.align = alClient, .dblclick = ON(TamamClick)}};
    Ctl<TPanel> pnlDugmeler{this, "pnlDugmeler", {.align = alBottom}};
    Ctl<TKorBitButton> Tamam{pnlDugmeler, "Tamam", {.msg = -44, .click = ON(TamamClick)}};
    Ctl<TKorBitButton> Iptal{pnlDugmeler, "Iptal", {.msg = 33129}};
private:
    void TamamClick(TComponent*);
    const std::vector<TContract> contracts;
};
