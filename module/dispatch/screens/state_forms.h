// Opening and closing dispatch orders: single lines of one, or whole orders by ranges.
#pragma once
#include "module/dispatch/engine/dispatch_states.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/marking_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

// Both forms point their lookups at this one definition. The declaration also gives it external
// linkage, which a const at namespace scope lacks by default, so the defining file has to include
// this header.
extern const TPickerDef DispatchOrders;

// Works on one order at a time: leaving SevkNo loads its lines, and tamam writes the marked ones
// and clears the form for the next number.
class TSevkAcKapa_Form : public TFormChild {
public:
    explicit TSevkAcKapa_Form(TComponent* owner);

    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    Ctl<TRadioGroup> Islem_tipi{pnlUst, "Islem_tipi", {.msg = 32050, .click = ON(Islem_tipiClick)}};
    Ctl<TGroupBox> grpSevk{pnlUst, "grpSevk", {.msg = 2176}};
    Ctl<TKorEdit> SevkNo{grpSevk, "SevkNo", {.label = 2237, .chars = 17, .max = 15, .button = "SipRehberbtn",
        .lookup = &DispatchOrders, .exit = ON(SevkNoExit)}};
    Ctl<TEdit> tarih{grpSevk, "tarih", {.label = 503, .chars = 10}};
    Ctl<TMarkingGrid> SevkListesi{this, "SevkListesi", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> tumsevk{pnlAlt, "tumsevk", {.text = "Tüm &Sevk", .click = ON(tumsiClick)}};
    Ctl<TKorBitButton> tamam{pnlAlt, "tamam", {.msg = 1015, .click = ON(tamamClick)}};
    Ctl<TKorBitButton> iptal{pnlAlt, "iptal", {.msg = 1922, .click = ON(iptalClick)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;

private:
    // Entry 1 means closing and any other index means opening, so the order of the entries in
    // Islem_tipi matters.
    bool Closing() const { return Islem_tipi->ItemIndex() == 1; }
    // An empty number clears the form. The rows are replaced before the grid is told, and the
    // number and date are then taken from the outcome.
    void ShowOrder(const QString& number);
    // Which lines may be marked depends on the choice, so marks made under the former one are
    // taken off.
    void Islem_tipiClick(TComponent*) { SevkListesi->MarkAll(false); }
    void SevkNoExit(TComponent*);
    void tumsiClick(TComponent*) { SevkListesi->ToggleAll(); }
    void tamamClick(TComponent*);
    void iptalClick(TComponent*) { Close(); }
    // Owns the rows that the grid shows; pointers from Marked are good only until ShowOrder
    // replaces them.
    std::vector<std::unique_ptr<TDispatchLineState>> lines;
};

// Takes ranges of numbers and dates in Panel3 and lists the matching orders as soon as the focus
// leaves that panel; there is no separate button for listing.
class TfrmOtomatikSevkAcKapat : public TFormChild {
public:
    explicit TfrmOtomatikSevkAcKapat(TComponent* owner);

    // clang-format off
    Ctl<TPanel> Panel3{this, "Panel3", {.align = alTop, .exit = ON(Panel3Exit)}};
    Ctl<TRadioGroup> Islem_Tipi{Panel3, "Islem_Tipi", {.msg = 32050, .click = ON(Islem_TipiClick)}};
    Ctl<TGroupBox> grpSevk{Panel3, "grpSevk", {.msg = 2176}};
    TCodeRangeFields sevkno{grpSevk, "sevkno", {.label = 2237, .lookup = &DispatchOrders}};
    TDateRangeFields tarih{grpSevk, "tarih", 503};
    Ctl<TMarkingGrid> SevkListesi{this, "SevkListesi", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnHepsi{pnlAlt, "btnHepsi", {.text = "&Hepsini Seç", .click = ON(btnHepsiClick)}};
    Ctl<TKorBitButton> OkBtn{pnlAlt, "OkBtn", {.msg = 1015, .click = ON(OkBtnClick)}};
    Ctl<TKorBitButton> CikBtn{pnlAlt, "CikBtn", {.text = "Çıkış", .click = ON(CikBtnClick)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;

private:
    bool Closing() const { return Islem_Tipi->ItemIndex() == 1; }
    void Islem_TipiClick(TComponent*);
    // Does nothing when the focus goes to CikBtn, so closing the form neither reads orders nor
    // reports an empty result.
    void Panel3Exit(TComponent*);
    void btnHepsiClick(TComponent*) { SevkListesi->ToggleAll(); }
    void OkBtnClick(TComponent*);
    void CikBtnClick(TComponent*) { Close(); }
    // Filled by Panel3Exit and emptied by Islem_TipiClick; each change must be followed by
    // ApplyChanges on the grid bound to it.
    std::vector<std::unique_ptr<TDispatchHeaderRow>> orders;
};
