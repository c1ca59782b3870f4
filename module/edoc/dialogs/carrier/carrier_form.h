// What an e-waybill tells beyond its document: when the goods leave, who carries them, and the printed form that went
// with them. It changes the record only when the user confirms, and writes no table.
#pragma once
#include "module/edoc/dialogs/carrier/carrier_fields.h"
#include "platform/ui/controls/date.h"
class TGnlFat;

class TEIrsEkBilgiForm : public TKorForm {
public:
    TEIrsEkBilgiForm(TComponent* owner, TGnlFat& document);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TGroupBox> grpSevk{this, "grpSevk"};
    Ctl<TKorEdit> TEMPLATEID{grpSevk, "TEMPLATEID", {.text = "Şablon İsmi", .chars = 16, .max = 25,
        .button = "rhbSablon", .lookup = &CarrierTemplates}};
    Ctl<TALinkLabel> btnSablondanGetir{grpSevk, "btnSablondanGetir", {.msg = 4952, .click = ON(btnSablondanGetirClick)}};
    Ctl<TKorMaskEdit> SevkTarih{grpSevk, "SevkTarih", {.label = 2336, .chars = 10}};
    Ctl<TDateTimePicker> dbSaat{grpSevk, "dbSaat", {.label = 4813}};
    TCarrierFields& Carrier = *new TCarrierFields(*this, grpSevk, this);
    Ctl<TGroupBox> grpMatbu{this, "grpMatbu"};
    Ctl<TCheckBox> chbMatbu{grpMatbu, "chbMatbu", {.msg = 5158, .click = ON(chbMatbuClick)}};
    Ctl<TKorEdit> MatbuNo{grpMatbu, "MatbuNo", {.label = 5156, .chars = 20, .max = 20}};
    Ctl<TKorMaskEdit> MatbuTar{grpMatbu, "MatbuTar", {.label = 5157, .chars = 10}};
    Ctl<TKorBitButton> TamamBtn{this, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    Ctl<TKorBitButton> IptalBtn{this, "IptalBtn", {.msg = 1029}};
    // clang-format on
private:
    void chbMatbuClick(TComponent*);
    void btnSablondanGetirClick(TComponent*);
    bool DispatchFits();
    void TamamBtnClick(TComponent*);
    TGnlFat& FGnlFat;
};
