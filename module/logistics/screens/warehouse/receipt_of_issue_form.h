// Makes a warehouse receipt slip of an issue slip.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/container.h"

// Holds a dialog whose controls are members and report to its private handlers. The slip entered
// in numara or picked with RehberBtn1 leads to a proposal in the fields below, and tamambtn turns
// that into the receipt. The handlers share shown, which ties the proposal to its slip, and
// Leaving(), which keeps a wrong entry from holding back a user who wants to cancel.
class TAmbarGFisiOlusturma : public TFormChild {
public:
    explicit TAmbarGFisiOlusturma(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TKorEdit> numara{this, "numara", {.label = 1580, .chars = 17, .max = 15, .exit = ON(numaraExit)}};
    Ctl<TRehberBtn> RehberBtn1{this, "RehberBtn1", {.click = ON(RehberBtn1Click)}};
    Ctl<TKorMaskEdit> Tarih__1{this, "Tarih__1", {.label = 503, .chars = 12}};
    Ctl<TKorEdit> AmbarG_No{this, "AmbarG_No", {.label = 1942, .chars = 17, .max = 15, .exit = ON(AmbarG_NoExit)}};
    Ctl<TKorMaskEdit> AmbarG_Tarih{this, "AmbarG_Tarih", {.label = 1943, .chars = 12, .documentDay = true}};
    // The button's name is also the one by which FormCreate finds and disables it.
    Ctl<TKorEdit> Proje_kodu{this, "Proje_kodu", {.label = 1588, .chars = 17, .max = 15, .button = "ProjeUstRehBtn",
        .lookup = &cards::Projects, .exit = ON(Proje_koduExit)}};
    Ctl<TKorEdit> depo_kodu{this, "depo_kodu", {.label = 508, .chars = 7, .max = 5, .button = "DepoKodRehBtn",
        .lookup = &Depots, .exit = ON(depo_koduExit)}};
    Ctl<TKorBitButton> tamambtn{this, "tamambtn", {.msg = 1015, .click = ON(tamambtnClick)}};
    Ctl<TKorBitButton> iptalbtn{this, "iptalbtn", {.msg = 1029, .click = ON(iptalbtnClick)}};
    Ctl<TStatusBar> Bord{this, "Bord"};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;

private:
    // One definition serves all instances; depo_kodu takes its address.
    static const TPickerDef Depots;
    void RehberBtn1Click(TComponent*);
    void numaraExit(TComponent*);
    void AmbarG_NoExit(TComponent*);
    void Proje_koduExit(TComponent*);
    void depo_koduExit(TComponent*);
    void tamambtnClick(TComponent*);
    void iptalbtnClick(TComponent*) { Close(); }
    bool ProjectExists() const;  // or there is none, and the lines keep theirs
    bool DepotIsOpen() const;    // likewise
    // Tells whether the focus has reached iptalbtn. The exit handlers of numara, project and depot
    // then do nothing.
    bool Leaving() const { return ActiveControl() == iptalbtn; }
    // Empty at first, after a number that was not found and after a finished receipt.
    QString shown;  // the issue slip that the fields propose a receipt for
};
