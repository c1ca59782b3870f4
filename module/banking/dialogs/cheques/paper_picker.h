// The user looks for a cheque or note on record. A window asks for some of what he knows about it; a list then shows
// those that fit.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

// Its number; empty: he chose none. Tablo: a table or view of the kind, mdl its module (papers.h). Yer and Durum: the
// SC_YERI and SC_SONDUR that are proposed, blank for all. Sube: another branch than the session's restriction says.
constexpr int OturumunSubesi = -999;
QString CekSenetSec(
    const QString& Tablo, int mdl, QChar Yer, QChar Durum, const QString& VerenKod = {}, int Sube = OturumunSubesi);

class Tsc_rehber : public TKorForm {
public:
    Tsc_rehber(TComponent* owner, const QString& table, int mdl, int branch);
    // clang-format off
    Ctl<TRadioGroup> yer_kodu{this, "yer_kodu", {.msg = 330}};
    Ctl<TRadioGroup> durum_kodu{this, "durum_kodu", {.msg = 342}};
    Ctl<TRadioGroup> rgDoviz{this, "rgDoviz", {.msg = 1075, .click = ON(rgDovizClick)}};
    Ctl<TGroupBox> gbKisit{this, "gbKisit", {.msg = 340}};
    Ctl<TKorEdit> DovizTipi{gbKisit, "DovizTipi", {.label = 1075, .chars = 7, .max = 7, .button = "NRDovizTipi",
        .lookup = &Currencies, .exit = ON(DovizTipiExit)}};
    Ctl<TKorMaskEdit> min_Tarih{gbKisit, "min_Tarih", {.label = 321, .chars = 10}};
    Ctl<TKorMaskEdit> max_tarih{gbKisit, "max_tarih", {.chars = 10}};
    Ctl<TKorEdit> mintutar{gbKisit, "mintutar", {.label = 325, .chars = 16, .max = 15}};
    Ctl<TKorEdit> maxtutar{gbKisit, "maxtutar", {.chars = 16, .max = 15}};
    Ctl<TKorEdit> verenk{gbKisit, "verenk", {.label = 323, .chars = 17, .max = 15, .button = "verenk_rehber"}};
    Ctl<TKorEdit> verilenk{gbKisit, "verilenk", {.label = 324, .chars = 17, .max = 35, .button = "verilen_rehber",
        .lookup = &Receivers}};
    Ctl<TGroupBox> gbBelge{this, "gbBelge", {.msg = 341}};
    Ctl<TKorEdit> yeri{gbBelge, "yeri", {.label = 328, .chars = 28, .max = 100}};
    Ctl<TKorEdit> banka{gbBelge, "banka", {.label = 326, .chars = 28, .max = 100}};
    Ctl<TKorEdit> numara{gbBelge, "numara", {.label = 327, .chars = 17, .max = 30}};
    Ctl<TKorEdit> cekseri{gbBelge, "cekseri", {.label = 471, .chars = 17, .max = 30}};
    Ctl<TKorEdit> hesapno{gbBelge, "hesapno", {.label = 384, .chars = 17, .max = 30}};
    Ctl<TCheckBox> banka_bas{gbBelge, "banka_bas", {.msg = 329}};
    Ctl<TKorBitButton> tamam{this, "tamam", {.msg = 352, .click = ON(tamamClick)}};
    Ctl<TKorBitButton> iptal{this, "iptal", {.msg = 354}};
    // clang-format on
    static const TPickerDef Currencies, Receivers;
    bool NeedsFormNavigator() const override { return false; }

    void Propose(QChar place, QChar state, const QString& giver);
    const QString& Kosul() const { return kosul; }  // once it was closed with OK
    bool ForeignOnes() const { return rgDoviz->ItemIndex() == 0; }
    bool BankaGir() const { return FBankaGir; }  // own cheques whose bank is entered as a code
protected:
    void DoShow() override;
private:
    void ProposeDays();
    void verenk_rehberClick(TComponent*);
    void rgDovizClick(TComponent*);
    void DovizTipiExit(TComponent*);
    void tamamClick(TComponent*);
    bool KnownCurrency() const;  // or none was asked for
    void AddTexts(QStringList& conditions) const;

    const QString tname;
    const int mdl, fsube;
    const bool FBankaGir;
    const QString places = "PCTEI";
    QString states = "BOP";  // letters of the choices; after the last one stands "Hepsi"
    QString kosul;
};
