// What the tools on a slip (slip_tools.cpp) ask. Nothing is written here; no answer means that the user gave up.
#pragma once
#include "module/banking/engine/cheques/copies.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/list.h"

// mdl: module of the cheques or notes. DovTip: currency of the slip, which the new customer's account must suit.
std::optional<QString> YeniVerenSor(int mdl, const QString& EskiKod, int DovTip);
std::optional<QDateTime> GirisTarihiDegistir(int mdl, const QDateTime& EskiTarih);
std::optional<QString> ProjeKoduSor();
std::optional<TTopluGiris> TopluGirisSor(int mdl);

class TBordroSorusu : public TKorForm {  // cheques and notes have their own words for its fields
public:
    TBordroSorusu(TComponent* owner, const char* name, int mdl, int caption);  // message of the kind's module
    bool NeedsFormNavigator() const override { return false; }
protected:
    void FormCreate(TComponent* sender) override;
    void SetUpButtons(TKorBitButton& ok, TKorBitButton& cancel);
    std::vector<std::pair<TWinControl*, int>> Labels;  // with the message of each
private:
    const int mdl;
};

class TfrmKodDegis : public TBordroSorusu {
public:
    TfrmKodDegis(TComponent* owner, int mdl, const QString& oldCode, int currency);
    // clang-format off
    Ctl<TKorEdit> EskiKod{this, "EskiKod", {.label = 497, .chars = 16}};
    Ctl<TKorEdit> YeniKod{this, "YeniKod", {.label = 497, .chars = 16, .max = 15, .button = "NRYeniKod",
        .lookup = &Customers}};
    Ctl<TKorBitButton> Tamam{this, "Tamam", {.msg = 1015, .click = ON(TamamClick)}};
    Ctl<TKorBitButton> Iptal{this, "Iptal", {.msg = 1029}};
    // clang-format on
    static const TPickerDef Customers;
private:
    void TamamClick(TComponent*);
    const int FDovTip;
};

class TFrmGirisTarDeg : public TBordroSorusu {
public:
    TFrmGirisTarDeg(TComponent* owner, int mdl, const QDateTime& oldDay);
    Ctl<TKorMaskEdit> EskiTarih{this, "EskiTarih", {.label = -198, .chars = 12}};
    Ctl<TKorMaskEdit> YeniTarih{this, "YeniTarih", {.label = -198, .chars = 12, .documentDay = true}};
    Ctl<TKorBitButton> Tamam{this, "Tamam", {.msg = 1015, .click = ON(TamamClick)}};
    Ctl<TKorBitButton> Iptal{this, "Iptal", {.msg = 1029}};
private:
    void TamamClick(TComponent*);
};

class TfrmProjeKoduOku : public TBordroSorusu {
public:
    explicit TfrmProjeKoduOku(TComponent* owner);
    // clang-format off
    Ctl<TKorEdit> ProjeKodu{this, "ProjeKodu", {.label = -1851, .chars = 16, .max = 15, .button = "NRProjeKodu",
        .lookup = &Projects}};
    Ctl<TKorBitButton> btnTamam{this, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = 1029}};
    // clang-format on
    static const TPickerDef Projects;
private:
    void btnTamamClick(TComponent*);
};

class TfrmTopluCSGir : public TBordroSorusu {
public:
    TfrmTopluCSGir(TComponent* owner, int mdl);
    // clang-format off
    Ctl<TKorEdit> neAdet{this, "neAdet", {.label = 35209, .chars = 8, .max = 7}};
    Ctl<TRadioGroup> rgVadeTip{this, "rgVadeTip", {.msg = 35211}};
    Ctl<TKorEdit> neGun{this, "neGun", {.label = 35210, .chars = 4, .max = 3}};
    Ctl<TKorBitButton> Tamam{this, "Tamam", {.msg = 1015, .click = ON(TamamClick)}};
    Ctl<TKorBitButton> Iptal{this, "Iptal", {.msg = 1029}};
    // clang-format on
    TTopluGiris Sonuc;
private:
    void TamamClick(TComponent*);
};
