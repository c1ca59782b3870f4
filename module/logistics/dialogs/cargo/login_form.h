// Before a carrier is called: the user confirms his account there, and says what the shipment consists of.
#pragma once
#include "module/logistics/rules/cargo/cargo_data.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

// The controls are members that are created in the order of their declaration, and each names its
// parent. A panel, group or page therefore has to stand above whatever lies on it.
class TFrmKargoLogin : public TBasisKorForm {
public:
    TFrmKargoLogin(TComponent* owner, TInitialCargoData& pCargoData);  // takes what is entered
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TGroupBox> PnlLogin{this, "PnlLogin", {.text = "Kullanıcı Bilgileri", .align = alTop}};
    Ctl<TKorEdit> neKulId{PnlLogin, "neKulId", {.text = "Kullanıcı Adı", .chars = 24, .max = 100}};
    Ctl<TKorEdit> neSifre{PnlLogin, "neSifre", {.text = "Şifre", .chars = 24, .max = 100}};
    Ctl<TPanel> pnlBelge{this, "pnlBelge", {.align = alTop}};
    // Shows which document is meant and cannot be edited, since the number comes from the caller's
    // record.
    Ctl<TKorEdit> BelgeNo{pnlBelge, "BelgeNo", {.text = "Belge No", .chars = 24, .max = 35}};
    Ctl<TGroupBox> PnlKargo{this, "PnlKargo", {.text = "Kargo Bilgileri", .align = alClient}};
    Ctl<TPanel> pnlBilgi{PnlKargo, "pnlBilgi", {.align = alTop}};
    Ctl<TLabel> lblBilgi{pnlBilgi, "lblBilgi", {.text = "Lütfen işlem sırasında kullanılacak bilgileri tanımlayınız"}};
    // Both pages exist for every carrier. One tab is hidden, and Entered reads only the page of
    // the company in question.
    Ctl<TPageControl> PC{PnlKargo, "PC", {.align = alClient}};
    Ctl<TTabSheet> TS_YurticiKargo{PC, "TS_YurticiKargo", {.text = "Yurtiçi Kargo"}};
    Ctl<TKorEdit> KargoSayYurtici{TS_YurticiKargo, "KargoSayYurtici", {.text = "Kargo Sayısı", .chars = 6, .max = 6}};
    // The constructor hides this edit and the next two controls, yet their values still go into
    // the result.
    Ctl<TKorEdit> KgYurtici{TS_YurticiKargo, "KgYurtici", {.text = "Kg", .chars = 8}};
    Ctl<TKorEdit> DesiYurtici{TS_YurticiKargo, "DesiYurtici", {.text = "Desi", .chars = 8}};
    Ctl<TRadioGroup> rgpShipmentTypeYurtici{TS_YurticiKargo, "rgpShipmentTypeYurtici", {.text = "Çalışma Yöntemi"}};
    Ctl<TTabSheet> TS_UPSKargo{PC, "TS_UPSKargo", {.text = "UPS Kargo"}};
    Ctl<TKorEdit> KargoSayUPS{TS_UPSKargo, "KargoSayUPS", {.text = "Kargo Sayısı", .chars = 6, .max = 6}};
    Ctl<TKorEdit> neCustomerNo{TS_UPSKargo, "neCustomerNo", {.text = "Müşteri Numarası", .chars = 14, .max = 12}};
    Ctl<TRadioGroup> rgpUPSPaymentType{TS_UPSKargo, "rgpUPSPaymentType", {.text = "Ödeme Şekli"}};
    Ctl<TRadioGroup> rgpUPSServiceLevelType{TS_UPSKargo, "rgpUPSServiceLevelType", {.text = "Servis Yöntemi"}};
    Ctl<TRadioGroup> rgpUPSPackageType{TS_UPSKargo, "rgpUPSPackageType", {.text = "Paket Tipi"}};
    Ctl<TPanel> PnlLoginAction{this, "PnlLoginAction", {.align = alBottom}};
    Ctl<TKorBitButton> Tamam{PnlLoginAction, "Tamam", {.text = "&Tamam", .click = ON(TamamClick)}};
    // It has no click handler of its own, as the constructor passes it to MakeCancelButton.
    Ctl<TKorBitButton> Iptal{PnlLoginAction, "Iptal", {.text = "İ&ptal"}};
    // clang-format on
protected:
    // Loads the stored account when the form appears, after the constructor has set up the
    // controls.
    void DoShow() override;
private:
    void SetupForCargoCompany();
    void PresetUPSPaymentType();
    // Gathers the visible page into a new object and leaves the caller's record alone, which
    // TamamClick fills.
    std::shared_ptr<const TCargoParamData> Entered() const;
    void TamamClick(TComponent*);
    // Belongs to the caller and must outlive the form. After mrOk it carries the login and, for a
    // shipment, the parameters.
    TInitialCargoData& FCargoData;
};
