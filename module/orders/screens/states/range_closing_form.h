// Closes or opens all order lines that lie within ranges.
#pragma once
#include "module/conditions/dialogs/variant_restriction.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/list.h"

// The fields are limits, not a list of results: nothing shows which lines will change before the
// button is pressed. The names passed as strings identify the controls, and the click handlers are
// bound where the fields are declared.
class TfrmOtomatikSiparisAcKapat : public TFormChild {
public:
    explicit TfrmOtomatikSiparisAcKapat(TComponent* owner);

    // clang-format off
    Ctl<TComboBox> belgetipi{this, "belgetipi", {.text = "Belge Tipi", .chars = 20}};
    // Has no entries of its own; FormCreate adds them, and Closing depends on their order.
    Ctl<TRadioGroup> Islem_Tipi{this, "Islem_Tipi", {.msg = 32050, .click = ON(Islem_TipiClick)}};
    TCodeRangeFields CariKodu{this, "CariKodu", {.text = "Cari Kodu", .lookup = &cards::Customers, .checked = true}};
    TCodeRangeFields StokKodu{this, "StokKodu", {.text = "Stok Kodu", .max = 35, .lookup = &cards::Stocks, .checked = true}};
    TDateRangeFields SiparisTarihi{this, "SiparisTarihi", 528};
    TDateRangeFields TeslimTarihi{this, "TeslimTarihi", 519};
    // A range of quantities typed into code fields, which OkBtnClick reads as numbers.
    TCodeRangeFields SipBakiye{this, "SipBakiye", {.text = "Sipariş Bakiyesi"}};
    TCodeRangeFields PlasKod{this, "PlasKod", {.text = "Plasiyer Kodu", .max = 8, .lookup = &cards::Salesmen}};
    Ctl<TFrYapKodSorgula> FrYapKod{this, "FrYapKod"};
    // Has no text here because its caption changes with the direction; Islem_TipiClick sets it.
    Ctl<TCheckBox> SipStok{this, "SipStok"};
    Ctl<TCheckBox> cbSubeDahil{this, "cbSubeDahil", {.text = "Şubeler Dahil "}};
    Ctl<TCheckBox> chkDatOlmasin{this, "chkDatOlmasin", {.msg = 3681}};
    Ctl<TKorBitButton> OkBtn{this, "OkBtn", {.msg = 1015, .click = ON(OkBtnClick)}};
    Ctl<TKorBitButton> CikBtn{this, "CikBtn", {.text = "Çıkış", .click = ON(CikBtnClick)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;

private:
    // Index 1 means closing, so the entries have to be added with opening first. The caption of
    // the stock box and the change itself both rely on this.
    bool Closing() const { return Islem_Tipi->ItemIndex() == 1; }
    void Islem_TipiClick(TComponent*);
    void OkBtnClick(TComponent*);
    void CikBtnClick(TComponent*) { Close(); }
};
