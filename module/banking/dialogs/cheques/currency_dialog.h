// Asks for the foreign amount of a cheque, a note or a share of one, with its currency and rate.
#pragma once
#include "module/banking/dialogs/accounts/rate_fields.h"
#include "module/ui/framework/base_form.h"

struct TDovizTutari {
    int DovTip = 0;  // 0 is lira
    double DovTutar = 0, TLTutar = 0, Kur = 0;
};
struct TDovizSorusu {
    QString CariKod{};  // rates that were agreed with him come first
    QDateTime Tarih{};  // none: the working day
    bool TipSecilebilir = true;
    bool TipDegisir = false;  // also a currency that was chosen before
};
// Nothing: the user gave up, and nothing changes.
std::optional<TDovizTutari> DovizKurOku(const TDovizTutari& Eski, const TDovizSorusu& Soru);

class TDoviz_oku : public TKorForm {
public:
    TDoviz_oku(TComponent* owner, const TDovizTutari& eski, const TDovizSorusu& soru);
    // clang-format off
    Ctl<TKorEdit> doviz_tipi{this, "doviz_tipi", {.label = 34020, .chars = 4, .max = 3, .button = "SpeedButton1",
        .lookup = &rate_fields::Currencies, .enter = ON(doviz_tipiEnter), .exit = ON(doviz_tipiExit)}};
    Ctl<TKorEdit> scr_doviz_tipi{this, "scr_doviz_tipi", {.label = 34021, .chars = 16}};
    Ctl<TRadioGroup> cevrim_tipi{this, "cevrim_tipi", {.msg = 34022}};
    Ctl<TKorMaskEdit> Tarih{this, "Tarih", {.label = 34023, .chars = 12, .exit = ON(TarihExit)}};
    Ctl<TKorEdit> kur{this, "kur", {.label = -199, .chars = 16, .max = 16, .nds = ndstKur, .exit = ON(kurExit)}};
    Ctl<TKorEdit> tutar{this, "tutar", {.label = 35201, .chars = 16, .max = 16, .nds = ndstDovTutar,
        .exit = ON(tutarExit)}};
    Ctl<TButton> tamam{this, "tamam", {.msg = 1015, .click = ON(tamamClick)}};
    Ctl<TButton> iptal{this, "iptal", {.msg = 1029}};
    // clang-format on
    TDovizTutari Sonuc;
protected:
    void DoShow() override;
private:
    void doviz_tipiEnter(TComponent*) { rate_fields::ZeroIfEmpty(*doviz_tipi); }
    void doviz_tipiExit(TComponent*);
    void TarihExit(TComponent*);
    void kurExit(TComponent*);
    void tutarExit(TComponent*);
    void tamamClick(TComponent*);
    void NeedDay();
    void KurGoster(bool currencyWasChosen);
    using TRateQuestion = std::tuple<int, QDateTime, int>;  // currency, day and kind
    TRateQuestion Asked() const;
    const TDovizTutari Eski;
    const TDovizSorusu Soru;
    int cariCevrim = 1;                 // kind of rate of the customer, as the window opened
    std::optional<TRateQuestion> kept;  // what passes by again keeps its rate, until another one is asked for
};
