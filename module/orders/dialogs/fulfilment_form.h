// How the open customer orders of one stock can be met (stock/order_fulfilment.h). The window stays open beside others.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/variant_code.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/container.h"

// What the result window has to know. Depot 0 stands for all depots together, and dueBy becomes
// the limit date of the planning report.
struct TFulfilmentQuestion {
    QString stock, variant;
    int depot = 0;
    QDateTime dueBy;
};
// The edits below keep the addresses of these two, so they have to live as long as the forms do.
extern const TPickerDef FulfilmentStocks, FulfilmentDepots;

class TFrmSipKarDur : public TKorForm {
public:
    TFrmSipKarDur(TComponent* owner, const TFulfilmentQuestion& question);
    static TFrmSipKarDur* FrmSipKarDurCreate(TComponent* owner, const TFulfilmentQuestion& question);  // and shows it
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TPanel> pnlDepo{this, "pnlDepo", {.align = alTop}};
    // Members are built in the order they are declared, so a panel has to stand above the controls
    // that name it as their parent. The same holds for the group boxes of the other form.
    Ctl<TKorEdit> Depo__1{pnlDepo, "Depo__1", {.label = 508, .chars = 7, .max = 7, .button = "DepoReh1",
        .lookup = &FulfilmentDepots}};
    Ctl<TKorEdit> Depo__2{pnlDepo, "Depo__2", {.chars = 7, .max = 7, .button = "DepoReh2", .lookup = &FulfilmentDepots}};
    Ctl<TKorvanCxGrid> SevkIcmalGrid{this, "SevkIcmalGrid", {.at = {0, 60, 1200, 100}, .align = alTop}};
    // Takes the room left over by the summary grid and the two panels, so it grows with the
    // window.
    Ctl<TKorvanCxGrid> SevkDetayGrid{this, "SevkDetayGrid", {.align = alClient}};
    Ctl<TPanel> pnlTus{this, "pnlTus", {.align = alBottom}};
    Ctl<TButton> BitBtn1{pnlTus, "BitBtn1", {.text = "&Listele", .click = ON(BitBtn1Click)}};
    Ctl<TButton> BitBtn2{pnlTus, "BitBtn2", {.msg = 32796, .click = ON(BitBtn2Click)}};
    // clang-format on
private:
    void BitBtn1Click(TComponent*);
    void BitBtn2Click(TComponent*) { Close(); }
    void DoClose(TCloseAction& action) override;
    // A copy, since the asking form is gone while this window is still open. Its depot only fills
    // the two edits at the start; each listing reads the edits.
    const TFulfilmentQuestion question;
};

// Asks for the stock, from the menu.
class TSipKarDurSorgulama : public TKorForm {
public:
    explicit TSipKarDurSorgulama(TComponent* owner);
    static TForm* FormOlustur(TComponent& owner);  // shown, with the stock on whose code the user stood
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TGroupBox> grpStok{this, "grpStok", {.msg = 32036}};
    Ctl<TKorEdit> editStokKodu{grpStok, "editStokKodu", {.label = 500, .chars = 24, .max = 35, .button = "rehStokKodu",
        .lookup = &FulfilmentStocks}};
    Ctl<TKorEdit> editDepoKodu{grpStok, "editDepoKodu", {.label = 508, .chars = 7, .max = 5, .button = "rehDepoKodu",
        .lookup = &FulfilmentDepots}};
    Ctl<TKorMaskEdit> sipTeslimTarih{grpStok, "sipTeslimTarih", {.label = 32800, .chars = 12}};
    // The variant has a group of its own so that frame and control can both be hidden for
    // companies that don't use variants.
    Ctl<TGroupBox> grpYap{this, "grpYap", {.msg = 32827}};
    Ctl<TDBEsnekYap> dbEsnekYapilandirma{grpYap, "dbEsnekYapilandirma"};
    Ctl<TButton> btnTamam{this, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    // clang-format on
private:
    void btnTamamClick(TComponent*);
    void DoClose(TCloseAction& action) override;
};
