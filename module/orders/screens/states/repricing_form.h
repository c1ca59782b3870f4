// New prices for the orders or waybills that lie within ranges.
#pragma once
#include "module/invoice/document/kinds.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/list.h"

// The in-class initialisers build the controls in the order of declaration and hand each one this
// form, so moving a declaration moves its construction too. Range fields stand for a lower and an
// upper limit. The change and click handlers are wired right here with ON, and a renamed handler
// has to be renamed there as well.
class Tsipirsfiyatduzenleme : public TFormChild {
public:
    explicit Tsipirsfiyatduzenleme(TComponent* owner);

    // clang-format off
    Ctl<TComboBox> belgetipi{this, "belgetipi", {.text = "Belge Tipi", .chars = 24, .change = ON(belgetipiChange)}};
    TDateRangeFields Tarih{this, "Tarih", 503};
    TCodeRangeFields CariKod{this, "CariKod", {.label = 943, .lookup = &cards::Customers, .checked = true, .copied = true}};
    TCodeRangeFields GrupKod{this, "GrupKod", {.text = "Cari Grup Kodu", .max = 8, .lookup = &cards::CustomerGroups,
        .checked = true, .copied = true}};
    // A short number is padded and copied to the upper limit: with order M00000000000005 on file,
    // typing m5 in the first box leaves M00000000000005 in the second. The picker is the form's
    // own Documents, not one of the shared card pickers.
    TCodeRangeFields BelgeNo{this, "BelgeNo", {.label = 1802, .lookup = &Documents, .copied = true, .padded = true}};
    Ctl<TComboBox> FiyatTipi{this, "FiyatTipi", {.label = 32066, .chars = 24, .change = ON(FiyatTipiChange)}};
    Ctl<TKorMaskEdit> Dovbaztar{this, "Dovbaztar", {.label = 32067, .chars = 10}};
    TCodeRangeFields StGrupkod{this, "StGrupkod", {.label = 32068, .max = 8, .lookup = &cards::StockGroups, .checked = true,
        .copied = true}};
    TCodeRangeFields kod1{this, "kod1", {.label = 863, .max = 8, .lookup = &cards::StockCodes1, .copied = true}};
    TCodeRangeFields kod2{this, "kod2", {.label = 864, .max = 8, .lookup = &cards::StockCodes2, .copied = true}};
    Ctl<TCheckBox> chkFiyatSifirGec{this, "chkFiyatSifirGec", {.text = "Fiyatı Sıfır Olan Kalemler İçin Düzenlensin"}};
    Ctl<TKorBitButton> tamambtn{this, "tamambtn", {.msg = 1015, .click = ON(tamambtnClick)}};
    Ctl<TKorBitButton> iptalbtn{this, "iptalbtn", {.msg = 1922, .click = ON(iptalbtnClick)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;

private:
    // BelgeNo keeps the address of this definition, and being static it is one object shared by
    // all instances of the form. It is const, so it cannot be narrowed for a single form.
    static const TPickerDef Documents;
    TAltFat AltFat() const;
    void belgetipiChange(TComponent*);
    void FiyatTipiChange(TComponent*);
    void tamambtnClick(TComponent*);
    void iptalbtnClick(TComponent*) { Close(); }
};

TForm* OpenRepricing(TComponent& owner);  // asks first; null: the user said no
