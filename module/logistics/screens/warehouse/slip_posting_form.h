// "Ambar Fişi Muhasebeleştirme" (1/21): which warehouse slips go to the ledger, and how. What was written is listed.
#pragma once
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/logistics/engine/warehouse/slip_posting.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"

// Combines a dialog with the IIntegration interface, through which the posting state of a period
// reaches the form. The key is made from the year, month and day fields, and SetChangeLocked
// answers by opening or closing tamam. The remaining fields narrow the slips down or say how they
// are posted, and Settings() collects them. tamam runs the posting itself, while btnGorev and the
// menu entry pass the same settings to the scheduler.
class Tambar_muh : public TFormChild, public IIntegration {
public:
    explicit Tambar_muh(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    bool isSchedulerForm() const override;

    // Shared by all instances; neFisNo takes its address for both ends of the range.
    static const TPickerDef Slips;
    // clang-format off
    Ctl<TGroupBox> pnlTemel{this, "pnlTemel", {.msg = 37210, .align = alTop}};
    Ctl<TMaskEdit> AYKODU{pnlTemel, "AYKODU", {.label = 303, .chars = 3, .exit = ON(aykoduExit)}};
    Ctl<TMaskEdit> yilkodu{pnlTemel, "yilkodu", {.label = 304, .chars = 5, .exit = ON(yilkoduExit)}};
    Ctl<TKorEdit> Gun{pnlTemel, "Gun", {.label = 935, .chars = 3, .max = 3, .exit = ON(GunExit)}};
    Ctl<TKorEdit> acik{pnlTemel, "acik", {.label = 731, .chars = 40, .max = 100}};
    TCodeRangeFields grupkod{pnlTemel, "grupkod", {.label = 862, .max = 8, .lookup = &cards::StockGroups, .copied = true}};
    TCodeRangeFields neFisNo{pnlTemel, "neFisNo", {.label = 3281, .lookup = &Slips, .checked = true, .padded = true}};
    Ctl<TGroupBox> pnlEk1{this, "pnlEk1", {.msg = 37211, .align = alTop}};
    Ctl<TCheckBox> fisno_kiril{pnlEk1, "fisno_kiril", {.msg = 1914, .click = ON(fisno_kirilClick)}};
    Ctl<TCheckBox> ChbMamulParcalamaDahil{pnlEk1, "ChbMamulParcalamaDahil", {.msg = 4294}};
    Ctl<TCheckBox> SubeDahil{pnlEk1, "SubeDahil", {.msg = 2331}};
    Ctl<TComboBox> hesaptipi{pnlEk1, "hesaptipi", {.label = 2295, .chars = 24}};
    Ctl<TRadioGroup> rgTurKisitlamasi{this, "rgTurKisitlamasi", {.msg = 2600, .align = alTop}};
    Ctl<TKorBitButton> tamam{this, "tamam", {.msg = 1015, .click = ON(tamamClick)}};
    Ctl<TKorBitButton> btnGorev{this, "btnGorev", {.msg = -6302, .click = ON(ZamanGorevEkleClick)}};
    Ctl<TKorBitButton> iptal{this, "iptal", {.msg = 1029, .click = ON(iptalClick)}};
    Own<TPopupMenu> PopupMenu1{this, "PopupMenu1"};
    // Has the same handler as btnGorev, so both lead to the same task.
    MenuItem ZamanGorevEkle{PopupMenu1, "ZamanGorevEkle", {.msg = -6302, .click = ON(ZamanGorevEkleClick)}};
    // clang-format on

    void SetChangeLocked(bool Kilitli) override { tamam->SetEnabled(!Kilitli); }
    // Reads the fields at each call, so the key changes with them and must not be kept from before
    // an edit.
    QString IntegrationKey() const override;
    // True whatever the fields hold: the form itself deals with posting, whether or not the chosen
    // period has been posted yet.
    bool IsIntegrated() const override { return true; }
    bool PostsPeriods() const override { return true; }
protected:
    void FormCreate(TComponent* sender) override;
private:
    void aykoduExit(TComponent*);
    // The year is not checked here as the month is in aykoduExit; but it is part of the key, so
    // the state must be renewed.
    void yilkoduExit(TComponent*) { SetIntegrationChangeState(this); }
    void GunExit(TComponent*);
    void fisno_kirilClick(TComponent*);
    void tamamClick(TComponent*);
    void ZamanGorevEkleClick(TComponent*);
    void iptalClick(TComponent*) { Close(); }
    // Does not return on a bad month but throws EAbort. Call it before anything that must not
    // happen then.
    void NeedMonth();
    // Ortam is otInternal for a posting run from the form and otExternal for a scheduler task.
    // Nothing is posted until Calistir is called on the result.
    TKorXAmbMuhFis Settings(TOrtam Ortam) const;
};
