// What the groups of a document's lines have earned (conditions/group_conditions.h). The user says which free goods he
// takes and whether the discounts go into the lines; the entry form then does both at once.
#pragma once
#include "module/conditions/group_conditions.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"

struct TGroupRow {
    QString Kosul, Grup;
    double HakMiktar = 0, Alinan = 0, IskOran = 0;
};
GRID_FIELDS(TGroupRow, GRID_FIELD(Kosul, .msg = 3037, .width = 110), GRID_FIELD(Grup, .msg = 23322, .width = 170),
    GRID_FIELD(HakMiktar, .msg = 3038, .width = 150, .nds = ndstMiktar),
    GRID_FIELD(Alinan, .msg = 23323, .width = 120, .nds = ndstMiktar),
    GRID_FIELD(IskOran, .msg = 23324, .width = 120, .nds = ndstOran))

struct TMalFazlasiInfo {
    size_t group = 0;
    QString Kosul, StokKodu, StokAdi;
    double Bakiye = 0, Miktar = 0;
};
GRID_FIELDS(TMalFazlasiInfo, GRID_FIELD(Kosul, .msg = 3037, .width = 110),
    GRID_FIELD(StokKodu, .msg = 3046, .width = 120), GRID_FIELD(StokAdi, .msg = 3047, .width = 220),
    GRID_FIELD(Bakiye, .msg = 1626, .width = 140, .nds = ndstMiktar),
    GRID_FIELD(Miktar, .msg = 3048, .width = 110, .editable = true, .nds = ndstMiktar))

class TfrmKosGrp : public TKorForm {
public:
    TfrmKosGrp(TComponent* owner, const TGnlFat& document, const TGroupConditions& groups, bool discountsWritten);

    std::vector<std::unique_ptr<TMalFazlasiInfo>> Offered;  // after OK: with the quantities that he takes now
    bool WantsDiscounts = false;

    // clang-format off
    Ctl<TPageControl> pcKosGrp{this, "pcKosGrp", {.align = alClient}};
    Ctl<TTabSheet> tsMalFazlasi{pcKosGrp, "tsMalFazlasi", {.msg = 3051}};
    Ctl<TKorvanCxGrid> Kosullar{tsMalFazlasi, "Kosullar", {.at = {0, 0, 0, 130}, .align = alTop}};
    Ctl<TLabel> Aciklama{tsMalFazlasi, "Aciklama", {.msg = 23325, .at = {0, 130, 0, 26}, .align = alTop}};
    Ctl<TKorvanCxGrid> Stoklar{tsMalFazlasi, "Stoklar", {.align = alClient}};
    Ctl<TTabSheet> tsDetay{pcKosGrp, "tsDetay", {.msg = 3045}};
    Ctl<TKorvanCxGrid> sgDetay{tsDetay, "sgDetay", {.align = alClient}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TButton> tbTumKaydet{AltPnl, "tbTumKaydet", {.msg = 3050, .click = ON(tbTumKaydetClick)}};
    Ctl<TButton> btnTamam{AltPnl, "btnTamam", {.text = "&Tamam", .click = ON(btnTamamClick)}};
    Ctl<TButton> btnIptal{AltPnl, "btnIptal", {.text = "İ&ptal"}};
    // clang-format on
private:
    double Left(size_t group) const;  // of what it has earned; below 0: the lines hold too much
    void ShowTaken();
    void StockChosen(TComponent*, int record, TGridCol*);
    void StockKey(TComponent*, uint16_t& key, unsigned shift);
    void QuantityValidate(TComponent*, int record, TGridCol*, QVariant& value);
    void QuantityEdited(TComponent*, int, TGridCol*) { ShowTaken(); }
    void tbTumKaydetClick(TComponent*);
    void btnTamamClick(TComponent*);

    const TGroupConditions& groups;
    const bool discountsWritten;
    std::vector<std::unique_ptr<TGroupRow>> rows;
    std::vector<std::unique_ptr<TMalFazlasiInfo>> entered;
};
