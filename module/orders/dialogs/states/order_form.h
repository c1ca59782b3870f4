// What the windows share that change the state of one order: its number, its header, and its lines with what was
// delivered of them.
#pragma once
#include "module/orders/engine/states/order_states.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/marking_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

class TOrderStateForm : public TKorForm {
public:
    TOrderStateForm(TComponent* owner, const char* name, int caption);

    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    Ctl<TRadioGroup> Islem_Tipi{pnlUst, "Islem_Tipi", {.msg = 32050, .click = ON(ChoiceChanged)}};
    Ctl<TGroupBox> grpSecim{pnlUst, "grpSecim", {.msg = 32020}};
    Ctl<TComboBox> belgetipi{grpSecim, "belgetipi", {.text = "Belge Tipi", .chars = 20, .change = ON(ChoiceChanged)}};
    Ctl<TKorEdit> SiparisNumarasi{grpSecim, "SiparisNumarasi", {.text = "Sipariş Numarası", .chars = 17, .max = 15,
        .button = "SipRehberbtn", .exit = ON(SiparisNumarasiExit)}};
    Ctl<TGroupBox> grpSiparis{pnlUst, "grpSiparis", {.msg = 32026}};
    Ctl<TEdit> tarih{grpSiparis, "tarih", {.text = "Sipariş Tarihi", .chars = 10}};
    Ctl<TEdit> teslim_tarihi{grpSiparis, "teslim_tarihi", {.text = "Teslim Tarihi", .chars = 10}};
    Ctl<TEdit> carikod{grpSiparis, "carikod", {.text = "Cari Kodu", .chars = 15}};
    Ctl<TEdit> cari_isim{grpSiparis, "cari_isim", {.text = "Cari İsim", .chars = 36}};
    Ctl<TMarkingGrid> SiparisListesi{this, "SiparisListesi", {.align = alClient}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TKorBitButton> BitBtn1{AltPnl, "BitBtn1", {.text = "Detay İzleme", .click = ON(BitBtn1Click)}};
    Ctl<TKorBitButton> tumsi{AltPnl, "tumsi", {.text = "Tüm &Sipariş", .click = ON(tumsiClick)}};
    Ctl<TKorBitButton> tamam{AltPnl, "tamam", {.msg = 1015, .click = ON(tamamClick)}};
    Ctl<TKorBitButton> iptal{AltPnl, "iptal", {.msg = 1922, .click = ON(iptalClick)}};
    // clang-format on

protected:
    virtual TPickerRequest OrdersToPick() const = 0;
    virtual QString Refusal(const std::optional<TOrderHeader>& order) const = 0;  // with its lines read; empty: none
    virtual void Run() = 0;
    virtual void Reset();  // no order is shown

    void FormCreate(TComponent* sender) override;
    void DoClose(TCloseAction& action) override;
    void OfferKinds(const std::vector<TAltFat>& offered);
    TAltFat SipAltFat() const { return kinds.at(size_t(belgetipi->ItemIndex())); }
    void ShowLines(TOrderLineStates read);
    TOrderLineStates lines;

private:
    void ShowHeader(const TOrderHeader& order);
    void ChoiceChanged(TComponent*) { Reset(); }
    void SipRehberbtnClick(TComponent*);
    void SiparisNumarasiExit(TComponent*);
    void BitBtn1Click(TComponent*);
    void tumsiClick(TComponent*) { SiparisListesi->ToggleAll(); }
    void tamamClick(TComponent*) { Run(); }
    void iptalClick(TComponent*) { Close(); }
    std::vector<TAltFat> kinds;
};
