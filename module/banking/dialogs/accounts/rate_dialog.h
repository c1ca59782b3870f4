// Asks for a currency and its rate, and proposes that of the day.
#pragma once
#include "module/banking/dialogs/accounts/rate_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/pickers/card_pickers.h"

struct TKurSorusu {
    bool DovizDegisir = true;  // the user may choose another currency
    QDateTime Tarih{};
    int ModulNo = -1;                 // -1: the session's
    int CevrimTipi = CevrimSecilsin;  // kind of rate, 1 to 4
    QString CariKodu{};               // rates that were agreed with him come first
    bool EskiKurKalir = false;        // the rate given stands until currency, day or kind are changed
};
// What the user confirmed; currency 0 and rate 0 when he gave up.
TDovizKur DovizKuruSor(const TDovizKur& Eski, const TKurSorusu& Soru);
// The same without a customer: for the working day where the company posts to the ledger, else for today.
TDovizKur DovizKuruSorIslemTarihli(const TDovizKur& Eski, bool DovizDegisir, int CevrimTipi = CevrimSecilsin);

// Lira that a customer owes, or is owed, beside his own currency, may be paid as lira in any branch, whichever he owes
// them to. False: nothing like that is open, or the user wants it in his currency. What the posting itself has paid
// counts as open.
bool StaysInLira(const QString& customer, bool incoming, const QString& posting);

class TDoviz_oku_b : public TKorForm {
public:
    TDoviz_oku_b(TComponent* owner, const TDovizKur& eski, const TKurSorusu& soru);
    // clang-format off
    Ctl<TGroupBox> CariPanel{this, "CariPanel"};
    Ctl<TKorEdit> Cari_Kod{CariPanel, "Cari_Kod", {.label = 497, .chars = 16, .max = 15, .button = "CariRehberBtn",
        .lookup = &cards::Customers, .exit = ON(Cari_KodExit)}};
    Ctl<TGroupBox> DovizPanel{this, "DovizPanel"};
    Ctl<TKorEdit> doviz_tipi{DovizPanel, "doviz_tipi", {.label = 34020, .chars = 4, .max = 3,
        .button = "doviz_tipi_rehber", .lookup = &rate_fields::Currencies, .enter = ON(doviz_tipiEnter),
        .exit = ON(doviz_tipiExit)}};
    Ctl<TKorEdit> scr_doviz_tipi{DovizPanel, "scr_doviz_tipi", {.label = 34021, .chars = 16}};
    Ctl<TRadioGroup> cevrim_tipi{DovizPanel, "cevrim_tipi", {.msg = 34022, .click = ON(cevrim_tipiClick)}};
    Ctl<TKorMaskEdit> Tarih{DovizPanel, "Tarih", {.label = 34023, .chars = 12, .exit = ON(TarihExit)}};
    Ctl<TKorEdit> kur{DovizPanel, "kur", {.label = -199, .chars = 16, .max = 16, .nds = ndstKur, .exit = ON(kurExit)}};
    Ctl<TButton> tamam{this, "tamam", {.msg = 1015, .click = ON(tamamClick)}};
    Ctl<TButton> iptal{this, "iptal", {.msg = 1029}};
    // clang-format on
    TDovizKur Sonuc;
protected:
    void DoShow() override;
private:
    void Cari_KodExit(TComponent*);
    void doviz_tipiEnter(TComponent*) { rate_fields::ZeroIfEmpty(*doviz_tipi); }
    void doviz_tipiExit(TComponent*);
    void cevrim_tipiClick(TComponent*);
    void TarihExit(TComponent*);
    void kurExit(TComponent*);
    void tamamClick(TComponent*);
    void ChooseKind();
    bool ShowCurrency();  // false: there is none of that number
    bool KurOkunmali() const;
    void KurOner();
    void KurOku();
    TDovizKur Eski;
    TKurSorusu Soru;
};
