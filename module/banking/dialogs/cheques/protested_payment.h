// "Karşılıksız Belge Tahsilat Kayıtları": the user says which protested cheque or note was paid with money that came
// in.
#pragma once
#include "module/banking/rules/cheques/protested_payments.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"

bool KarsiliksizOdenebilir();  // false: none is protested, which the user is told
// Comes back when the window is closed, without telling whether a payment was saved.
void KarsiliksizOdemeGir(const TKarsiliksizTahsilat& Tahsilat);

class TFrmKarsiliksizOdeme : public TKorForm {
public:
    TFrmKarsiliksizOdeme(TComponent* owner, const TKarsiliksizTahsilat& collection);
    // clang-format off
    Ctl<TPageControl> PCTahsilat{this, "PCTahsilat", {.at = {0, 0, 0, 220}, .align = alTop}};
    Ctl<TTabSheet> tbCek{PCTahsilat, "tbCek", {.msg = 35401}};
    Ctl<TKorEdit> neEslestirilmemisTahTutar{tbCek, "neEslestirilmemisTahTutar", {.label = 35403, .chars = 17, .max = 15, .nds = ndstTutar}};
    // The currency names have no label and are placed by hand. Their tops 12, 70, 99 and 128
    // follow a step of 29; the gap at 41 belongs to the number, which has no currency.
    Ctl<TKorEdit> doviz_isim_tahsilat{tbCek, "doviz_isim_tahsilat", {.at = {400, 12, 80, 24}}};
    Ctl<TKorEdit> cek_no{tbCek, "cek_no", {.label = 35404, .chars = 17, .max = 15, .button = "NRcek_no", .exit = ON(NumberExit)}};
    Ctl<TKorEdit> neOdenmemisCekTutar{tbCek, "neOdenmemisCekTutar", {.label = 35406, .chars = 17, .max = 15, .nds = ndstTutar}};
    Ctl<TKorEdit> dov_isim_cek{tbCek, "dov_isim_cek", {.at = {400, 70, 80, 24}}};
    Ctl<TKorEdit> neOdenenCekTutar{tbCek, "neOdenenCekTutar", {.label = 35408, .chars = 17, .max = 15, .nds = ndstTutar, .exit = ON(AmountExit)}};
    Ctl<TKorEdit> dov_isim_cek2{tbCek, "dov_isim_cek2", {.at = {400, 99, 80, 24}}};
    Ctl<TKorEdit> neEslestirilmisTahTutar{tbCek, "neEslestirilmisTahTutar", {.label = 35410, .chars = 17, .max = 15, .nds = ndstTutar}};
    Ctl<TKorEdit> doviz_isim_eslestah{tbCek, "doviz_isim_eslestah", {.at = {400, 128, 80, 24}}};

    // The same rows as on the cheque page under names of their own. A row added to one page needs
    // its twin on the other and a place in TPage.
    Ctl<TTabSheet> tbSenet{PCTahsilat, "tbSenet", {.msg = 35402}};
    Ctl<TKorEdit> neEslestirilSenetTahTutar{tbSenet, "neEslestirilSenetTahTutar", {.label = 35403, .chars = 17, .max = 15, .nds = ndstTutar}};
    Ctl<TKorEdit> doviz_isim_sentah{tbSenet, "doviz_isim_sentah", {.at = {400, 12, 80, 24}}};
    // The button's name is used as text in two places: FormCreate finds the button by it, and
    // PickNumber tells notes from cheques by it.
    Ctl<TKorEdit> senet_no{tbSenet, "senet_no", {.label = 35405, .chars = 17, .max = 15, .button = "NRSenet_no", .exit = ON(NumberExit)}};
    Ctl<TKorEdit> neOdenmemisSenetTutar{tbSenet, "neOdenmemisSenetTutar", {.label = 35407, .chars = 17, .max = 15, .nds = ndstTutar}};
    Ctl<TKorEdit> dov_isim_senet{tbSenet, "dov_isim_senet", {.at = {400, 70, 80, 24}}};
    Ctl<TKorEdit> neOdenenSenetTutar{tbSenet, "neOdenenSenetTutar", {.label = 35409, .chars = 17, .max = 15, .nds = ndstTutar, .exit = ON(AmountExit)}};
    Ctl<TKorEdit> dov_isim_senet2{tbSenet, "dov_isim_senet2", {.at = {400, 99, 80, 24}}};
    Ctl<TKorEdit> neEslestirilmisTahTutarSenet{tbSenet, "neEslestirilmisTahTutarSenet", {.label = 35410, .chars = 17, .max = 15, .nds = ndstTutar}};
    Ctl<TKorEdit> doviz_isim_eslestahSenet{tbSenet, "doviz_isim_eslestahSenet", {.at = {400, 128, 80, 24}}};

    Ctl<TKorBitButton> Tamam{this, "Tamam", {.msg = 1015, .click = ON(TamamClick)}};
    Ctl<TKorBitButton> Iptal{this, "Iptal", {.msg = 1029}};
    // clang-format on
    bool NeedsFormNavigator() const override { return false; }
protected:
    void FormCreate(TComponent* sender) override;
private:
    // The pointers own nothing; they lead to the controls declared above, which live as long as
    // the form.
    struct TPage {
        int mdl;
        // left and matched are in the currency of the collection, unpaid and paid in that of the
        // paper.
        TKorEdit *left, *number, *unpaid, *paid, *matched;
        TKorEdit *leftCurrency, *unpaidCurrency, *paidCurrency, *matchedCurrency;
        // Holds the result of the last lookup, which can lag behind the number while the user
        // types. For that reason TamamClick calls ShowPaper again.
        std::optional<TKarsiliksizBelge> paper{};  // of the number
    };
    TPage& PageOf(const TComponent* field);
    TPage& ActivePage();
    void ProposePaper();
    void ShowPaper(TPage& page);
    void ShowMatchedAmount(TPage& page);
    void PickNumber(TComponent* button);
    void NumberExit(TComponent* field);
    void AmountExit(TComponent*);
    QString WhyTooMuch(TPage& page);  // is paid; empty: it fits
    void TamamClick(TComponent*);
    // The exit checks stand back when the focus goes to Iptal; otherwise a wrong entry would stand
    // in the way of cancelling.
    bool IsLeaving() const { return ActiveControl() == Iptal.get(); }

    // Must be declared before FKalanTahsilat, which is worked out from it: members are initialised
    // in the order of declaration.
    const TKarsiliksizTahsilat Tahsilat;
    const double FKalanTahsilat;  // in its currency
    // Index 0 is cheques, 1 is notes; PageOf, ActivePage and PickNumber count on it. Stands after
    // the controls because it takes their addresses.
    TPage pages[2];
};
