// How much of a stock the master schedule can promise, and when. From a line of a customer's order it answers the
// deliveries that the line is to become; from the menu it only shows them.
#pragma once
#include "module/invoice/document/links/line_proposals.h"
#include "module/mrp/engine/schedule/order_placement.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/variant_code.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"
#include "platform/ui/controls/picture.h"

class TPromiseGrid : public TStrGrid {  // a column for each period; what is underlined opens its orders
public:
    using TStrGrid::TStrGrid;
    void UserClick(int col, int row) override;
    TCursor CursorAt(int x, int y) const override;
    TEvent<int> OnOrdersAsked;  // index of the period
};

class TfrmMPSSiparis : public TKorForm {
public:
    // Without a stock the user chooses one.
    explicit TfrmMPSSiparis(TComponent* owner, const mps::TMPSSiparisSorgusu& line = {});
    bool NeedsFormNavigator() const override { return false; }

    std::vector<TPlannedDelivery> OrderList;  // after mrOk

    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.at = {0, 0, 0, 68}, .align = alTop}};
    Ctl<TKorEdit> edtStok_Kodu{pnlUst, "edtStok_Kodu", {.label = 65, .chars = 18, .max = 35, .button = "Stok_Kodu_Reh",
        .exit = ON(edtStok_KoduExit)}};
    Ctl<TKorEdit> edtStokAdi{pnlUst, "edtStokAdi", {.label = 363, .chars = 30}};
    Ctl<TKorEdit> edtMiktar{pnlUst, "edtMiktar", {.label = 508, .chars = 15, .max = 15, .nds = ndstMiktar,
        .exit = ON(edtMiktarExit)}};
    Ctl<TKorMaskEdit> dedtTeslimTarihi{pnlUst, "dedtTeslimTarihi", {.label = 153, .chars = 12,
        .exit = ON(dedtTeslimTarihiExit)}};
    Ctl<TEsnekYap> EsnekYap1{this, "EsnekYap1", {.at = {0, 0, 0, 44}, .align = alTop}};
    Ctl<TPanel> pnlBaslik{this, "pnlBaslik", {.align = alTop}};
    Ctl<TLabel> lblStokDurumu{pnlBaslik, "lblStokDurumu", {.msg = 3792}};
    Ctl<TPromiseGrid> grdMPS{this, "grdMPS", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.at = {0, 0, 0, 38}, .align = alBottom}};
    Ctl<TImage> imgMessageError{pnlAlt, "imgMessageError", {.at = {12, 7, 24, 24}}};
    Ctl<TLabel> lblMessageError{pnlAlt, "lblMessageError", {.msg = 3875, .at = {44, 10, 580, 18}}};
    Ctl<TKorBitButton> btnOnay{pnlAlt, "btnOnay", {.msg = 1373, .at = {690, 5, 158, 28}, .click = ON(btnOnayClick)}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void DoClose(TCloseAction& action) override;

private:
    void LoadSchedule();
    double BookedIn(int period) const;
    void FillScheduleGrid();
    void ShowOrders(int period);
    void CellLook(int col, int row, TCellLook& look);
    void RefuseDate(const QString& why);
    void edtStok_KoduExit(TComponent*);
    void edtMiktarExit(TComponent*);
    void dedtTeslimTarihiExit(TComponent*);
    void EsnekYap1Exit(TComponent*);
    void btnOnayClick(TComponent*);

    const bool ofOrder;
    bool fHasAmount = false;                    // the user gave a quantity; else as much as can be promised is offered
    bool slow = true;                           // a window of steps that goes at once would only flicker
    QString shownQuantity;                      // what stands in its box before he types; leaving it lays out the text
    bool isLoaded = false;                      // the schedule of this stock was looked for
    mps::TMPSSiparisSorgusu asked;              // for which the schedule is shown
    std::optional<mps::TMPSSiparisPlani> plan;  // none: there is no schedule
};
