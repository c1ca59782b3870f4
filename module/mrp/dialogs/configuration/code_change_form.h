// What the configurator has made for a line of a document, and the way to put that product into the line. The window
// stays open beside the document, which changes only when the user confirms.
#pragma once
#include "module/invoice/document/kinds.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"

struct TConfiguredProduct {
    QString StokKodu, YapKod, StokAdi;
};

class TKonfigKodDegistirFrm : public TFormChild {
public:
    // "take" puts the product into the line with this key.
    TKonfigKodDegistirFrm(
        TComponent* owner, TAltFat kind, int lineKey, std::function<void(const TConfiguredProduct&)> take);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TEdit> txtTaslakKodu{this, "txtTaslakKodu", {.text = "Taslak Kodu", .chars = 18}};
    Ctl<TEdit> txtBelgeNo{this, "txtBelgeNo", {.text = "Belge No", .chars = 18}};
    Ctl<TEdit> txtBelgeSatiri{this, "txtBelgeSatiri", {.text = "Belge Satırı", .chars = 18}};
    Ctl<TEdit> txtBelgeCari{this, "txtBelgeCari", {.text = "Belge Cari", .chars = 18}};
    Ctl<TEdit> txtBelgeTipi{this, "txtBelgeTipi", {.text = "Belge Tipi", .chars = 18}};
    Ctl<TEdit> txtYeniStokKodu{this, "txtYeniStokKodu", {.text = "Yeni Stok Kodu", .chars = 36}};
    Ctl<TEdit> txtYeniStokYapKodu{this, "txtYeniStokYapKodu", {.text = "Yap. Kodu", .chars = 36}};
    Ctl<TEdit> txtYeniStokAdi{this, "txtYeniStokAdi", {.text = "Yeni Stok Adı", .chars = 36}};
    Ctl<TKorBitButton> btnStkTamam{this, "btnStkTamam", {.text = "&Tamam", .click = ON(btnStkTamamClick)}};
    Ctl<TKorBitButton> btnStkIptal{this, "btnStkIptal", {.text = "I&ptal", .click = ON(btnStkIptalClick)}};
    // clang-format on
private:
    void ShowRecord(TAltFat kind, int lineKey);
    void btnStkTamamClick(TComponent*);
    void btnStkIptalClick(TComponent*) { Close(); }
    std::function<void(const TConfiguredProduct&)> take;
    std::optional<TConfiguredProduct> product;  // none: there is nothing to take yet
};
