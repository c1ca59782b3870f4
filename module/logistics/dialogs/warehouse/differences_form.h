// Before waybills take what was counted, the user sees what is missing.
#pragma once
#include "module/logistics/engine/warehouse/depot_control.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/container.h"

GRID_FIELDS(TCountedLine, GRID_FIELD(BelgeNo, .msg = 2065, .width = 160),
    GRID_FIELD(CariKodu, .msg = 943, .width = 100), GRID_FIELD(StokKodu, .msg = 500, .width = 120),
    GRID_FIELD(StokAdi, .msg = 923, .width = 240), GRID_FIELD(Birim, .msg = 522, .width = 60),
    GRID_FIELD(Miktar, .msg = 501, .width = 90, .nds = ndstMiktar),
    GRID_FIELD(Sayilan, .msg = 37308, .width = 90, .nds = ndstMiktar),
    GRID_FIELD(Kalan, .msg = 2036, .width = 90, .nds = ndstMiktar))

class TfrmFarkVerenler : public TKorForm {
public:
    TfrmFarkVerenler(TComponent* owner, std::vector<TCountedLine*> missing);
    bool NeedsFormNavigator() const override { return false; }

    Ctl<TKorvanCxGrid> FarkIrskalem{this, "FarkIrskalem", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> BitBtn1{pnlAlt, "BitBtn1", {.msg = 1015}};
    Ctl<TKorBitButton> BitBtn2{pnlAlt, "BitBtn2", {.msg = 1029}};
private:
    std::vector<TCountedLine*> missing;
};

// False: the user goes back to the count. Without anything missing he is not asked.
bool AcceptDifferences(TComponent* owner, const std::vector<std::unique_ptr<TCountedLine>>& lines);
