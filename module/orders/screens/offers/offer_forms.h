#pragma once
#include "module/orders/screens/offers/offer_list_form.h"

// Requests become offers: those of purchases one for each supplier of the list.
class TfrmTalTekOlus : public TfrmTekSipOlus {
public:
    TfrmTalTekOlus(TComponent* owner, TTekSipOlTip way, const QString& number);
    // clang-format off
    Ctl<TGroupBox> CariGrp{tsOlusBelge, "CariGrp", {.msg = 32776}};
    Ctl<TKorEdit> TeklifCariKodu{CariGrp, "TeklifCariKodu", {.label = 32758, .chars = 17, .max = 15,
        .button = "NRTeklifCariKodu", .lookup = &Customers}};
    Ctl<TButton> CariEkle{CariGrp, "CariEkle", {.text = "&Ekle", .click = ON(CariEkleClick)}};
    Ctl<TButton> CariCikart{CariGrp, "CariCikart", {.text = "Çı&kart", .click = ON(CariCikartClick)}};
    Ctl<TListBox> CariList{CariGrp, "CariList", {.chars = 44}};
    // clang-format on
private:
    bool ReadRun(TOfferRun& run) override;
    void ProposeNumber() override;
    void BelgeNoExit(TComponent* sender) override;
    void BelgeNoChange(TComponent* sender) override;
    void CariEkleClick(TComponent*);
    void CariCikartClick(TComponent*);
    QString HighestOffer(const QString& beginning);
    // The offers of a run share a base of 11 characters and count after it: "base.001".
    const bool oneBase;
    QStringList suppliers;  // the codes of CariList
};

// Offers or requests become orders.
class TfrmTekTalSipOlus : public TfrmTekSipOlus {
public:
    TfrmTekTalSipOlus(TComponent* owner, TTekSipOlTip way, const QString& number);
    static const TPickerDef PaymentPlans;
    // clang-format off
    Ctl<TKorEdit> SipCariKodu{BelgeGrp, "SipCariKodu", {.label = 943, .chars = 17, .max = 15, .button = "NRSipCariKodu",
        .lookup = &Customers, .exit = ON(SipCariKoduExit)}};
    Ctl<TKorEdit> nedtCariAdi{BelgeGrp, "nedtCariAdi", {.label = 1122, .chars = 34}};
    Ctl<TKorEdit> OdeKod{BelgeGrp, "OdeKod", {.label = 32777, .chars = 17, .max = 8, .button = "NROdeKod",
        .lookup = &PaymentPlans, .exit = ON(OdeKodExit)}};
    Ctl<TCheckBox> cbTeklifKapat{SecenekGrp, "cbTeklifKapat", {.msg = 32778, .click = ON(RivalsClick)}};
    Ctl<TCheckBox> cbKalemTeklifKapat{SecenekGrp, "cbKalemTeklifKapat", {.msg = 32779, .click = ON(RivalsClick)}};
    Ctl<TCheckBox> chbStokAyir{SecenekGrp, "chbStokAyir", {.msg = 744}};
    Ctl<TCheckBox> chbKurGuncelle{SecenekGrp, "chbKurGuncelle", {.msg = 32780}};
    Ctl<TCheckBox> chbSiparisAc{SecenekGrp, "chbSiparisAc", {.msg = 32781}};
    Ctl<TCheckBox> chbKalemTesTarAkt{SecenekGrp, "chbKalemTesTarAkt", {.msg = 32782}};
    Ctl<TCheckBox> chbYukTarDegis{SecenekGrp, "chbYukTarDegis", {.msg = 32783, .click = ON(chbYukTarDegisClick)}};
    Ctl<TKorMaskEdit> YukTarih{SecenekGrp, "YukTarih", {.label = 32784, .chars = 12}};
    // clang-format on
private:
    bool ReadRun(TOfferRun& run) override;
    void ProposeNumber() override;
    void Made(const std::vector<TOlusanBelge>& orders) override;
    void OnSorguPContChange(TComponent* sender) override;
    void AskForCustomer();
    void ProposeDelivery();
    void SipCariKoduExit(TComponent*);
    void OdeKodExit(TComponent*);
    void RivalsClick(TComponent* box);
    void chbYukTarDegisClick(TComponent*) { YukTarih->SetEnabled(chbYukTarDegis->Checked()); }
    QDateTime proposedDelivery;
    QString namedCustomer;
};
