// "Depolar Arası Transfer Muhasebeleştirme" (1/54): the month whose depot transfers go to the ledger, and how.
#pragma once
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/logistics/engine/warehouse/transfer_posting.h"
#include "module/core/format/numbers.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"

// Being an IIntegration lets the shared integration code ask this form for its key and lock or
// free its controls. The controls hold all the input; nothing is copied out of them before
// Settings is called.
class TDepTransFrm : public TFormChild, public IIntegration {
public:
    explicit TDepTransFrm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    bool isSchedulerForm() const override;

    static const TPickerDef Accounts;
    // clang-format off
    Ctl<TGroupBox> pnlUst{this, "pnlUst", {.msg = 37210, .align = alTop}};
    Ctl<TKorEdit> yilKod{pnlUst, "yilKod", {.label = 304, .chars = 5, .max = 4, .exit = ON(yilKodExit)}};
    // Two digits are wanted, and a single one gets a leading zero when the field is left.
    Ctl<TKorEdit> Ay{pnlUst, "Ay", {.label = 303, .chars = 3, .max = 2, .exit = ON(AyExit)}};
    // Part of the integration key, so leaving it may lock or free the other controls.
    Ctl<TRadioGroup> rgTurKisitlamasi{this, "rgTurKisitlamasi", {.msg = 2600, .align = alTop, .exit = ON(rgTurKisitlamasiExit)}};
    Ctl<TRadioGroup> Kumule{this, "Kumule", {.msg = 37213, .align = alTop}};
    Ctl<TGroupBox> HesapGrp{this, "HesapGrp", {.msg = 37214, .align = alTop}};
    // This choice becomes FCikisHesapTipi of the posting, and cmbGirisTipi becomes
    // FGirisHesapTipi. Both offer the same captions.
    Ctl<TComboBox> hesaptipi{HesapGrp, "hesaptipi", {.label = 2301, .chars = 24}};
    Ctl<TComboBox> cmbGirisTipi{HesapGrp, "cmbGirisTipi", {.label = 3241, .chars = 24}};
    // Optional. What is typed must be an account that the picker would offer too.
    Ctl<TKorEdit> Muh{HesapGrp, "Muh", {.label = 2597, .chars = 24, .max = 35, .button = "MuhRehBtn",
        .lookup = &Accounts, .exit = ON(MuhExit)}};
    Ctl<TCheckBox> depolar{HesapGrp, "depolar", {.msg = 2535}};
    // Shown only when the company is the head office.
    Ctl<TCheckBox> merkezde{HesapGrp, "merkezde", {.msg = 2302}};
    Ctl<TKorBitButton> OKBtn{this, "OKBtn", {.msg = 1015, .click = ON(OkBtnClick)}};
    Ctl<TKorBitButton> btnGorev{this, "btnGorev", {.msg = -6302, .click = ON(ZamanGorevEkleClick)}};
    Ctl<TKorBitButton> CikBtn{this, "CikBtn", {.msg = 1029, .click = ON(CikBtnClick)}};
    // Must be declared before its item, because members are constructed in the order of
    // declaration and the item is given the menu. The panels above come before their fields for
    // the same reason.
    Own<TPopupMenu> PopupMenu1{this, "PopupMenu1"};
    MenuItem ZamanGorevEkle{PopupMenu1, "ZamanGorevEkle", {.msg = -6302, .click = ON(ZamanGorevEkleClick)}};
    // clang-format on

    void SetChangeLocked(bool Kilitli) override;  // year, month and kind stay open: another period may be free
    QString IntegrationKey() const override;
    bool IsIntegrated() const override { return true; }
    bool PostsPeriods() const override { return true; }
protected:
    void FormCreate(TComponent* sender) override;
private:
    void yilKodExit(TComponent*) { LocalStrToInt(yilKod->Text()); }
    void AyExit(TComponent*);
    void rgTurKisitlamasiExit(TComponent*) { SetIntegrationChangeState(this); }
    void MuhExit(TComponent*);
    void OkBtnClick(TComponent*);
    void ZamanGorevEkleClick(TComponent*);
    void CikBtnClick(TComponent*) { Close(); }
    void CompleteMonth();
    // Reads the controls as they stand and checks nothing. The argument tells a posting that runs
    // at once from one meant for the scheduler.
    TKorXDepTransMuh Settings(TOrtam Ortam) const;
};
