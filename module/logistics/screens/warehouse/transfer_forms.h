// Two small programs for transfers: the receiving branch approves one, and one between depots of a branch is reversed.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/list.h"

// The check box and the radio group together decide which transfers are searched, so the
// completion of the number, the picker and the account lookup pass both on.
class TDeptransonay : public TFormChild {
public:
    explicit TDeptransonay(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TPanel> pnlbody{this, "pnlbody", {.align = alClient}};
    // Checked means transfers between depots of one branch, otherwise between branches. A number
    // from one list means nothing in the other, so a click empties the fields.
    Ctl<TCheckBox> TransDepoSube{pnlbody, "TransDepoSube", {.msg = 1582, .click = ON(TransDepoSubeClick)}};
    Ctl<TKorEdit> irsno{pnlbody, "irsno", {.label = 1761, .chars = 17, .max = 15, .exit = ON(irsnoExit)}};
    Ctl<TRehberBtn> RehberBtn1{pnlbody, "RehberBtn1", {.click = ON(RehberBtn1Click)}};
    // Filled from the transfer when the number is left, but open to typing, since a number alone
    // may not settle which transfer is meant.
    Ctl<TKorEdit> carikod{pnlbody, "carikod", {.label = 943, .chars = 17, .max = 15, .button = "CariKoduReh",
        .lookup = &Customers}};
    Ctl<TRadioGroup> rdgOnay{pnlbody, "rdgOnay"};
    Ctl<TKorBitButton> tamambtn{pnlbody, "tamambtn", {.msg = 1015, .click = ON(tamambtnClick)}};
    Ctl<TKorBitButton> iptalbtn{pnlbody, "iptalbtn", {.msg = 1029, .click = ON(iptalbtnClick)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;

private:
    static const TPickerDef Customers;
    // Index 0 is the first item that FormCreate adds; any other index counts as taking back.
    bool Approving() const { return rdgOnay->ItemIndex() == 0; }
    void ClearDocument();
    void TransDepoSubeClick(TComponent*) { ClearDocument(); }
    void irsnoExit(TComponent*);
    void RehberBtn1Click(TComponent*);
    void tamambtnClick(TComponent*);
    void iptalbtnClick(TComponent*) { Close(); }
};

// The transfer named in Numara is not edited: the engine makes a new one and returns its number.
// NeedTransfer guards both the leaving of the field and the OK button.
class TFrmDepTransOlustur : public TFormChild {
public:
    explicit TFrmDepTransOlustur(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TPanel> Panel1{this, "Panel1", {.align = alClient}};
    Ctl<TKorEdit> Numara{Panel1, "Numara", {.label = 1580, .chars = 17, .max = 15, .exit = ON(NumaraExit)}};
    Ctl<TRehberBtn> RehberBtn1{Panel1, "RehberBtn1", {.click = ON(RehberBtn1Click)}};
    // The date of the new transfer, not of the one being reversed. It starts as today.
    Ctl<TKorMaskEdit> dTarih{Panel1, "dTarih", {.label = 2595, .chars = 12, .documentDay = true}};
    Ctl<TKorBitButton> TamamBtn{Panel1, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    Ctl<TKorBitButton> BitBtn2{Panel1, "BitBtn2", {.msg = 1029, .click = ON(BitBtn2Click)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;

private:
    bool NeedTransfer();  // false: there is no such one, and the user has been told
    void NumaraExit(TComponent*);
    void RehberBtn1Click(TComponent*);
    void TamamBtnClick(TComponent*);
    void BitBtn2Click(TComponent*) { Close(); }
};
