// Program 103, "E-Arşiv Parametreleri": e-archive invoices go through the integrator, or through the authority's own
// application. The branches of a business use one of the two.
#pragma once
#include "module/edoc/screens/setup/parameter_base.h"

// The controls are bound to fields of one parameter record, where ticks are kept as "E" and "H".
// The checks read the record, while the rules on what is offered read the controls.
class TEArsivParametreForm : public TEBelgeParametreFrm {
public:
    explicit TEArsivParametreForm(TComponent* owner);
    // clang-format off
    Ctl<TPageControl> pcMain{this, "pcMain", {.align = alClient}};
    Ctl<TTabSheet> tsGenel{pcMain, "tsGenel", {.text = "Genel"}};
    // This box and GIBEArsiv have click handlers of their own because each clears the other's
    // field; a box that affects only what is offered uses RulesClick.
    Ctl<TKorDbCheckBox> dbchbEnteg{tsGenel, "dbchbEnteg", {.text = "E-Arşiv Uygulaması Kullanılsın",
        .source = dsEfatPrm, .field = "EARSIVENTEG", .click = ON(dbchbEntegClick)}};
    // The limit of three characters matches the pattern that Check demands of a newly entered
    // code.
    Ctl<TDBKEdit> dbedtBirimKod{tsGenel, "dbedtBirimKod", {.text = "Belge Birim Kod", .chars = 6, .max = 3,
        .source = dsEfatPrm, .field = "BIRIMKOD", .change = ON(UnitChange)}};
    Ctl<TDBKEdit> dbedtBirimEtiket{tsGenel, "dbedtBirimEtiket", {.text = "Gönderici Birim Etiketi", .chars = 34,
        .max = 200, .source = dsEfatPrm, .field = "BIRIMETIKET"}};
    Ctl<TKorDbCheckBox> CokluBirimKod{tsGenel, "CokluBirimKod", {.text = "Çoklu Belge Birim Kod Kullanılsın",
        .source = dsEfatPrm, .field = "COKLUBIRIM", .click = ON(RulesClick)}};
    Ctl<TALinkLabel> BtnScript{tsGenel, "BtnScript", {.text = "Belge Birim Kodlarınızı Buradan Girebilirsiniz",
        .click = ON(BtnScriptClick)}};
    Ctl<TDBNumber> dbedtEfatTevKod{tsGenel, "dbedtEfatTevKod", {.text = "E-Arşiv Tevkifat Kodu", .chars = 8,
        .button = "rhbrEfatKod", .lookup = &WithholdingCodes, .source = dsEfatPrm, .field = "EFATTEVKOD"}};
    // The column serves as a switch with "E" and "H", whatever its name suggests; Written acts on
    // the "H".
    Ctl<TKorDbCheckBox> Servis{tsGenel, "Servis", {.text = "Korvan E-Arşiv Gönderim Servisi", .source = dsEfatPrm,
        .field = "SERTIFIKASERINO"}};
    Ctl<TKorComboBox> cmbBelgeNo{tsGenel, "cmbBelgeNo", {.text = "E-Arşiv Sıralı Belge Kontrolü", .chars = 20,
        .source = dsEfatPrm, .field = "BELGEKONT", .change = ON(RulesClick)}};
    // KeepDays runs when the field is left and again in Check, so a value saved without leaving
    // the field goes through it as well.
    Ctl<TDBNumber> seGuncel{tsGenel, "seGuncel", {.text = "Belge Kontrolü Gün Sayısı", .chars = 4, .max = 2,
        .source = dsEfatPrm, .field = "BELGEKONTSURE", .exit = ON(seGuncelExit)}};
    // Ticking it also switches off the several unit codes and the sending service, not just the
    // integrator.
    Ctl<TKorDbCheckBox> GIBEArsiv{tsGenel, "GIBEArsiv", {.text = "GİB E-Arşiv Uygulaması Kullanılsın",
        .source = dsEfatPrm, .field = "GIBEARSIV", .click = ON(GIBEArsivClick)}};
    Ctl<TDBSecretEdit> dbEdtApiKey{tsGenel, "dbEdtApiKey", {.text = "e-Vumo ApiKey", .chars = 34, .max = 50,
        .source = dsEfatPrm, .field = "APIKEY"}};
    // clang-format on
protected:
    void ApplyRules() override;
    void Check() override;
    void Written() override;
private:
    void dbchbEntegClick(TComponent*);
    void GIBEArsivClick(TComponent*);
    void BtnScriptClick(TComponent*);
    void seGuncelExit(TComponent*) { KeepDays(*seGuncel); }
    void SwitchOff(std::initializer_list<const char*> fields);
    // This one refuses by itself and names the box at fault, whereas CheckGibUnitCode only answers
    // and leaves the refusal to Check.
    void CheckOtherBranches();
    bool CheckGibUnitCode();
};
