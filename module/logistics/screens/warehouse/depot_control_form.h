// The depot control: waybills are chosen on the first page, their goods are counted on the second.
#pragma once
#include "module/data/cards/official_number.h"
#include "module/logistics/engine/warehouse/depot_control.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/marking_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

// Keeps both steps of the depot control in one form, so the waybills taken on the first page are
// still at hand when their goods are counted on the second. Kind() turns the choice in rgTip into
// the document kind, while the fields and buttons report to private handlers. These share three
// members that last as long as the form: the waybills, the control and the series query. Closing
// passes through CloseQuery, and BitBtn2 goes through GiveUp.
class TfrmDepokabul : public TFormChild {
public:
    explicit TfrmDepokabul(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;  // gives the waybills back

    // clang-format off
    Ctl<TPageControl> pgKontrol{this, "pgKontrol", {.align = alClient}};
    // Members are built in the order of their declaration, so a container must stand above the
    // controls that name it as their parent.
    Ctl<TTabSheet> tsonsorgu{pgKontrol, "tsonsorgu", {.msg = 1330}};
    Ctl<TGroupBox> gbEvrak{tsonsorgu, "gbEvrak", {.msg = 2153, .align = alTop}};
    Ctl<TRadioGroup> rgTip{gbEvrak, "rgTip", {.click = ON(rgTipClick)}};
    Ctl<TKorEdit> neBelgeNo{gbEvrak, "neBelgeNo", {.label = 1114, .chars = 17, .max = OfficialNumberLength, .exit = ON(neBelgeNoExit),
        .change = ON(neBelgeNoChange)}};
    Ctl<TRehberBtn> rbBelgeNo{gbEvrak, "rbBelgeNo", {.click = ON(rbBelgeNoClick)}};
    Ctl<TKorEdit> neCariKod{gbEvrak, "neCariKod", {.label = 943, .chars = 17, .max = 35, .exit = ON(neCariKodExit)}};
    Ctl<TRehberBtn> rbCariKod{gbEvrak, "rbCariKod", {.click = ON(rbCariKodClick)}};
    Ctl<TEdit> CariIsim{gbEvrak, "CariIsim", {.label = 1122, .chars = 34}};
    Ctl<TMarkingGrid> IrsList{tsonsorgu, "IrsList", {.align = alClient}};
    Ctl<TPanel> pnlSorgu{tsonsorgu, "pnlSorgu", {.align = alBottom}};
    Ctl<TKorBitButton> btnKalemler{pnlSorgu, "btnKalemler", {.msg = 2151, .click = ON(btnKalemlerClick)}};
    Ctl<TKorBitButton> btnDigerSayfa{pnlSorgu, "btnDigerSayfa", {.msg = 2152, .click = ON(btnDigerSayfaClick)}};

    Ctl<TTabSheet> tsKontrol{pgKontrol, "tsKontrol", {.msg = 2154}};
    Ctl<TPanel> Panel1{tsKontrol, "Panel1", {.align = alTop}};
    Ctl<TKorEdit> Miktar{Panel1, "Miktar", {.label = 501, .chars = 8, .max = 7}};
    // Only the stock code has an exit handler; Miktar above it reports nothing by itself.
    Ctl<TKorEdit> neStokKodu{Panel1, "neStokKodu", {.label = 500, .chars = 35, .max = 35, .exit = ON(neStokKoduExit)}};
    Ctl<TKorvanCxGrid> IrsKalem{tsKontrol, "IrsKalem", {.align = alClient}};
    Ctl<TPanel> pnlKontrol{tsKontrol, "pnlKontrol", {.align = alBottom}};
    Ctl<TKorBitButton> BitBtn1{pnlKontrol, "BitBtn1", {.msg = 1015, .click = ON(BitBtn1Click)}};
    Ctl<TKorBitButton> BitBtn2{pnlKontrol, "BitBtn2", {.msg = 1029, .click = ON(BitBtn2Click)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;

private:
    // Asks the radio group at each call and keeps no copy. Index 1 gives afAIrs; everything else
    // gives afSIrs, also -1, when nothing is chosen.
    TAltFat Kind() const { return rgTip->ItemIndex() == 1 ? afAIrs : afSIrs; }
    void ShowPage(TTabSheet& page);
    void Reset();
    void Release();
    void GiveUp();  // unless the user would rather keep what he has counted
    void CountedLook(int row, const TGridCol*, TCellLook& look);
    void rgTipClick(TComponent*);
    void rbCariKodClick(TComponent*);
    void rbBelgeNoClick(TComponent*);
    void neBelgeNoChange(TComponent*);
    void neBelgeNoExit(TComponent*);
    void neCariKodExit(TComponent*);
    void btnKalemlerClick(TComponent*);
    void btnDigerSayfaClick(TComponent*);
    void neStokKoduExit(TComponent*);
    void BitBtn1Click(TComponent*);
    // Goes through GiveUp and not straight to Close, so that the user can still keep his counts.
    void BitBtn2Click(TComponent*) { GiveUp(); }
    // The form owns the waybills. Each sits behind its own pointer, so its address stays the same
    // when the vector grows. Members are destroyed in reverse order, so series and control go
    // before the waybills do.
    std::vector<std::unique_ptr<TOpenWaybill>> waybills;
    TDepotControl control;
    TXQuery series;
};
