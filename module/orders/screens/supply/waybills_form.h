// Program 51: a waybill of each customer order in a range.
#pragma once
#include "module/invoice/document/extension_records.h"
#include "module/orders/engine/supply/automatic_waybills.h"
#include "module/orders/screens/conversion/run_fields.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"

// Holds the ranges, the options and the carrier details for a run; making the waybills is left to
// MakeAutomaticWaybills, which gets them packed by Wanted().
class TSiparis_irsaliyeleme : public TFormChild {
public:
    explicit TSiparis_irsaliyeleme(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TGroupBox> SiparisGrp{this, "SiparisGrp", {.msg = 32260}};
    // Both ends of the order dates must be valid and pass the date lock in MayRun; the delivery
    // dates need only be valid.
    Ctl<TKorMaskEdit> SipTar__1{SiparisGrp, "SipTar__1", {.label = 32312}};
    Ctl<TKorMaskEdit> SipTar__2{SiparisGrp, "SipTar__2"};
    Ctl<TKorMaskEdit> TesTar__1{SiparisGrp, "TesTar__1", {.label = 519}};
    Ctl<TKorMaskEdit> TesTar__2{SiparisGrp, "TesTar__2"};
    // FormCreate joins it to siparisno__2 so that the two act as one range.
    Ctl<TNumberRangeEdit> siparisno__1{SiparisGrp, "siparisno__1", {.label = 1052, .chars = 16,
        .button = "siparisno__1Btn", .lookup = &run_fields::Orders}};
    Ctl<TNumberRangeEdit> siparisno__2{SiparisGrp, "siparisno__2", {.chars = 16, .button = "siparisno__2Btn",
        .lookup = &run_fields::Orders}};
    Ctl<TKorEdit> CariKod__1{SiparisGrp, "CariKod__1", {.label = 943, .chars = 16, .max = 15, .button = "CariKod__1Btn",
        .lookup = &run_fields::Customers}};
    Ctl<TKorEdit> CariKod__2{SiparisGrp, "CariKod__2", {.chars = 16, .max = 15, .button = "CariKod__2Btn",
        .lookup = &run_fields::Customers}};
    Ctl<TKorEdit> PlasKod__1{SiparisGrp, "PlasKod__1", {.label = 518, .chars = 16, .max = 8, .button = "PlasKod__1Btn",
        .lookup = &run_fields::Salespersons}};
    Ctl<TKorEdit> PlasKod__2{SiparisGrp, "PlasKod__2", {.chars = 16, .max = 8, .button = "PlasKod__2Btn",
        .lookup = &run_fields::Salespersons}};
    Ctl<TKorEdit> Aciklama{SiparisGrp, "Aciklama", {.label = 731, .chars = 20, .max = 20}};
    // Takes one character at most and is enabled only where OZEL_KOD1 is 'E'; Ozelkod2 follows its
    // own parameter.
    Ctl<TKorEdit> ozelkod1{SiparisGrp, "ozelkod1", {.label = 32267, .chars = 3, .max = 1}};
    Ctl<TKorEdit> Ozelkod2{SiparisGrp, "Ozelkod2", {.label = 32268, .chars = 3, .max = 1}};
    Ctl<TCheckBox> kilit{SiparisGrp, "kilit", {.msg = 32331}};

    Ctl<TGroupBox> IrsaliyeGrp{this, "IrsaliyeGrp", {.msg = 32270}};
    // May stay empty. With an e-waybill ticked, a number that is given must pass IsEIrsSeri.
    Ctl<TKorEdit> Irsno{IrsaliyeGrp, "Irsno", {.label = 1625, .chars = 16, .max = 15, .exit = ON(IrsnoExit)}};
    // Like FiyatTarihi, enabled only where Kosul_Uygula is 'E'.
    Ctl<TKorMaskEdit> KosulTarihi{IrsaliyeGrp, "KosulTarihi", {.label = 32332}};
    Ctl<TKorMaskEdit> FiyatTarihi{IrsaliyeGrp, "FiyatTarihi", {.label = 32333}};
    // Starts from SIPTE_STOK_KONT and goes to the engine as cutToStock.
    Ctl<TCheckBox> eksibakiye{IrsaliyeGrp, "eksibakiye", {.msg = 32334}};
    Ctl<TCheckBox> cbBasim{IrsaliyeGrp, "cbBasim", {.msg = 32284}};
    // EIRSALIYE decides at the start both whether the box can be used and whether it is ticked.
    // Each click sets the carrier link anew.
    Ctl<TCheckBox> chbEirsaliye{IrsaliyeGrp, "chbEirsaliye", {.msg = 32292, .click = ON(chbEirsaliyeClick)}};
    Ctl<TALinkLabel> eIrsEkBilgi{IrsaliyeGrp, "eIrsEkBilgi", {.msg = 32335, .click = ON(eIrsEkBilgiClick)}};

    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TKorBitButton> tamam{AltPnl, "tamam", {.msg = 27517, .click = ON(tamamClick)}};
    Ctl<TKorBitButton> iptal{AltPnl, "iptal", {.msg = -1313, .click = ON(iptalClick)}};
    Ctl<TStatusBar> sbInfo{this, "sbInfo"};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
private:
    void IrsnoExit(TComponent*);
    void chbEirsaliyeClick(TComponent*);
    // The record lasts as long as the form, so the link can be opened more than once before a run.
    void eIrsEkBilgiClick(TComponent*) { run_fields::AskCarrier(*this, FEIrsEkBilgiler); }
    void tamamClick(TComponent*);
    void iptalClick(TComponent*) { Close(); }
    // Has to come before Wanted(), which takes the fields over without checking them.
    bool MayRun();
    void GiveNotices();
    TAutomaticWaybills Wanted();
    void Reset();
    // Unticking chbEirsaliye does not empty it, so the details are there again when the box is
    // ticked; Reset empties it.
    TEIrsEkBilgiler FEIrsEkBilgiler;
};
