// Customs data of lines. Both windows change the document in memory, and only on OK.
#pragma once
#include "module/invoice/document/document.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"

// The customs tariff code (GTIP) of one line or of all: a typed one, or that of each stock's card.
class TfrmGtipDegisiklik : public TKorForm {
public:
    TfrmGtipDegisiklik(TComponent* owner, TGnlKalem& line, TGnlFat& document);
    // clang-format off
    Ctl<TKorEdit> txtStokKodu{this, "txtStokKodu", {.label = 500, .chars = 36}};
    Ctl<TKorEdit> txtStokAdi{this, "txtStokAdi", {.label = 1575, .chars = 36}};
    Ctl<TKorEdit> OldGtip{this, "OldGtip", {.label = -5022, .chars = 20}};
    Ctl<TKorEdit> txtNewGtip{this, "txtNewGtip", {.label = 23631, .chars = 20, .max = 12, .exit = ON(txtNewGtipExit)}};
    Ctl<TCheckBox> chkAllStok{this, "chkAllStok", {.msg = 23632}};
    Ctl<TCheckBox> chbStokKarti{this, "chbStokKarti", {.msg = 23633, .click = ON(chbStokKartiClick)}};
    Ctl<TButton> btnOk{this, "btnOk", {.msg = 1015, .click = ON(btnOkClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.msg = 1029}};
    // clang-format on
private:
    bool CheckGtipNumeric();
    void txtNewGtipExit(TComponent*);
    void chbStokKartiClick(TComponent*);
    void btnOkClick(TComponent*);
    TGnlKalem& fkalem;
    TGnlFat& fGnlFat;
};

// Weights and tariff code of a line are shown, its two descriptions are typed.
class TfrmDisTicKalemInfo : public TKorForm {
public:
    TfrmDisTicKalemInfo(TComponent* owner, TGnlKalem& line, TGnlFat& document);
    // clang-format off
    Ctl<TKorEdit> txtStokKodu{this, "txtStokKodu", {.label = 500, .chars = 44}};
    Ctl<TKorEdit> txtStokAdi{this, "txtStokAdi", {.label = 1575, .chars = 44}};
    Ctl<TKorEdit> txtGTIP{this, "txtGTIP", {.label = -5022, .chars = 20}};
    Ctl<TKorEdit> txtBrutKg{this, "txtBrutKg", {.label = 4204, .chars = 20, .nds = ndstMiktar}};
    Ctl<TKorEdit> txtNetKg{this, "txtNetKg", {.label = 4205, .chars = 20, .nds = ndstMiktar}};
    Ctl<TKorEdit> txttotBurutKg{this, "txttotBurutKg", {.label = 4206, .chars = 20, .nds = ndstMiktar}};
    Ctl<TKorEdit> txttotNetKg{this, "txttotNetKg", {.label = -5658, .chars = 20, .nds = ndstMiktar}};
    Ctl<TMemo> txtAciklama{this, "txtAciklama", {.label = 509, .chars = 44, .max = 4000}};
    Ctl<TMemo> txtAciklama2{this, "txtAciklama2", {.label = 4207, .chars = 44, .max = 4000}};
    Ctl<TButton> btnTamam{this, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.msg = 1029}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
private:
    void btnTamamClick(TComponent*);
    TGnlKalem& line;
    TGnlFat& document;
    double gross = 0, net = 0;  // of one unit, from the stock card
};
