// One general voucher with its totals and lines, to be read.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/container.h"

bool DekontDetayGoster(int branch, const QString& series, int number);  // true: it was closed with OK

class TDekontDetayFrm : public TBasisKorForm {
public:
    TDekontDetayFrm(TComponent* owner, int branch, const QString& series, int number);
    // clang-format off
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> OKBtn{pnlAlt, "OKBtn", {.msg = 1015}};
    Ctl<TKorBitButton> IptalBtn{pnlAlt, "IptalBtn", {.msg = 1029}};
    Ctl<TPageControl> pcDetay{this, "pcDetay", {.align = alClient}};
    Ctl<TTabSheet> tsDetay{pcDetay, "tsDetay", {.msg = 34702}};
    Ctl<TPanel> pnlUst{tsDetay, "pnlUst", {.at = {0, 0, 0, 178}, .align = alTop}};
    Ctl<TGroupBox> gbUst{pnlUst, "gbUst", {.msg = 34703}};
    Ctl<TKorEdit> SeriNo{gbUst, "SeriNo", {.label = 34704, .chars = 8, .max = 8}};
    Ctl<TKorEdit> SeriAciklama{gbUst, "SeriAciklama", {.label = -201, .chars = 22}};
    Ctl<TKorEdit> DekontNo{gbUst, "DekontNo", {.label = 34705, .chars = 12, .max = 15}};
    Ctl<TKorEdit> Tarih{gbUst, "Tarih", {.label = 34706, .chars = 12}};
    Ctl<TGroupBox> gbToplamlar{pnlUst, "gbToplamlar", {.msg = 34707}};
    Ctl<TKorEdit> Borc{gbToplamlar, "Borc", {.label = 34708, .chars = 16, .nds = ndstTutar}};
    Ctl<TKorEdit> Alacak{gbToplamlar, "Alacak", {.label = 34709, .chars = 16, .nds = ndstTutar}};
    Ctl<TKorEdit> Bakiye{gbToplamlar, "Bakiye", {.label = 34710, .chars = 16, .nds = ndstTutar}};
    Ctl<TKorEdit> BorcKdv{gbToplamlar, "BorcKdv", {.label = 34711, .chars = 16, .nds = ndstTutar}};
    Ctl<TKorEdit> AlacakKdv{gbToplamlar, "AlacakKdv", {.label = 34712, .chars = 16, .nds = ndstTutar}};
    Ctl<TKorEdit> DovizBorc{gbToplamlar, "DovizBorc", {.label = 34713, .chars = 16, .nds = ndstDovTutar}};
    Ctl<TKorEdit> DovizAlacak{gbToplamlar, "DovizAlacak", {.label = 34714, .chars = 16, .nds = ndstDovTutar}};
    Ctl<TKorEdit> DovizBakiye{gbToplamlar, "DovizBakiye", {.label = 34715, .chars = 16, .nds = ndstDovTutar}};
    Ctl<TGroupBox> gbKalemler{tsDetay, "gbKalemler", {.msg = 34716, .align = alClient}};
    Ctl<TKorvanGrid2> cxKalemler{gbKalemler, "cxKalemler", {.align = alClient}};
    // clang-format on
    bool NeedsFormNavigator() const override { return false; }
private:
    void FormCreate(TComponent* sender) override;
    void PrepareHeader(const QString& series, int number);
    void PrepareTotalInputs();
    void PrepareItemGrid();
    const QString lines;  // condition on TBLDEKOTRA T
};
