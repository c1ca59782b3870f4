// One document after another gets a new description, or another salesperson.
#pragma once
#include "module/bulk/engine/tools/corrections.h"
#include "module/data/cards/official_number.h"
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/list.h"

// Common part of both correction windows. It holds the document found and shows it to the ledger
// integration, which reads its key and can lock the change. The derived windows fill `found`, and
// report each new state with SetIntegrationChangeState.
class TCorrectionForm : public TFormChild, public IIntegration {
public:
    TCorrectionForm(TComponent* owner, const char* name, int caption);
    bool NeedsFormNavigator() const override { return false; }
    void SetChangeLocked(bool locked) override
    {
        // Looked up by name because the button is a member of the derived classes, so each of them
        // must have one called tamambtn.
        static_cast<TControl*>(FindComponent("tamambtn"))->SetEnabled(!locked);
    }
    // The key is empty while no document is found.
    QString IntegrationKey() const override { return found ? found->IntegrationKey() : QString(); }
    bool IsIntegrated() const override { return true; }
protected:
    // Exit handlers ask this before they complain. The focus has already moved to the cancel
    // button by then, and a wrong entry must not keep the window from being closed.
    bool Leaving() const { return ActiveControl() == FindComponent("iptalbtn"); }
    void iptalbtnClick(TComponent*) { Close(); }
    // Empty until a search succeeds. It is a copy of what was read at that moment, with the
    // number, the customer and the description.
    std::optional<TCorrectedDocument> found;
};

// Gives orders, waybills and invoices of both directions a new description. The text can be
// entered once a document has been found.
class TAciklamaDuzenleme : public TCorrectionForm {
public:
    explicit TAciklamaDuzenleme(TComponent* owner);

    // clang-format off
    Ctl<TRadioGroup> alis_satis{this, "alis_satis", {.msg = 36006, .click = ON(KindClick)}};
    Ctl<TRadioGroup> sip_irs_Fat{this, "sip_irs_Fat", {.msg = 36005, .click = ON(KindClick)}};
    // Customer and number are both part of the key, so a change in either one runs KeyChange.
    Ctl<TKorEdit> Cari_kodu{this, "Cari_kodu", {.label = 1121, .chars = 17, .max = 15, .button = "Reh_Cari",
        .lookup = &cards::Customers, .change = ON(KeyChange)}};
    Ctl<TKorEdit> Belge_no{this, "Belge_no", {.label = 1114, .chars = 17, .max = OfficialNumberLength, .button = "Reh_FisNo",
        .exit = ON(Belge_noExit), .change = ON(KeyChange)}};
    Ctl<TEdit> Eski_Aciklama{this, "Eski_Aciklama", {.label = 1255, .chars = 24}};
    Ctl<TEdit> Aciklama{this, "Aciklama", {.label = 509, .chars = 24, .max = 20}};
    Ctl<TKorBitButton> tamambtn{this, "tamambtn", {.msg = 1015, .click = ON(tamambtnClick)}};
    Ctl<TKorBitButton> iptalbtn{this, "iptalbtn", {.msg = 1029, .click = ON(iptalbtnClick)}};
    // clang-format on
private:
    // Combines the two radio groups into one document kind.
    TAltFat Kind() const;
    void KindClick(TComponent*);
    void KeyChange(TComponent*);
    void Reh_FisNoClick(TComponent*);
    void Belge_noExit(TComponent*);
    void tamambtnClick(TComponent*);
};

// Gives a sales waybill or invoice another salesperson. The customer is displayed for recognition
// and cannot be edited.
class TPlasiyerKoduDegistir : public TCorrectionForm {
public:
    explicit TPlasiyerKoduDegistir(TComponent* owner);

    // clang-format off
    Ctl<TRadioGroup> sip_irs_Fat{this, "sip_irs_Fat", {.msg = 36005, .click = ON(sip_irs_FatClick)}};
    Ctl<TKorEdit> Plasiyer_kodu{this, "Plasiyer_kodu", {.label = 518, .chars = 17, .max = 8,
        .button = "Reh_PlasiyerKodu", .lookup = &cards::Salesmen, .exit = ON(Plasiyer_koduExit)}};
    // There is no change handler here, so `found` can lag behind the text until the field is left;
    // saving therefore begins with a new search.
    Ctl<TKorEdit> Belge_no{this, "Belge_no", {.label = 1114, .chars = 17, .max = OfficialNumberLength, .button = "rhbrSipno",
        .exit = ON(Belge_noExit)}};
    Ctl<TEdit> edtCariKod{this, "edtCariKod", {.label = 943, .chars = 17}};
    Ctl<TKorBitButton> tamambtn{this, "tamambtn", {.msg = 1015, .click = ON(tamambtnClick)}};
    Ctl<TKorBitButton> iptalbtn{this, "iptalbtn", {.msg = 1029, .click = ON(iptalbtnClick)}};
    // clang-format on
private:
    // Item 1 is the invoice; any other state of the group counts as the waybill.
    TAltFat Kind() const { return sip_irs_Fat->ItemIndex() == 1 ? afSFat : afSIrs; }
    void Find();
    void sip_irs_FatClick(TComponent*);
    void Plasiyer_koduExit(TComponent*);
    void rhbrSipnoClick(TComponent*);
    void Belge_noExit(TComponent*);
    void tamambtnClick(TComponent*);
};
