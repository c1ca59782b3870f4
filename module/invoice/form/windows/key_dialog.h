// Gives a stored document another number or another customer, or copies it.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/form/open_info.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

enum TGnlFatIslem : uint8_t { fiNoDegis, fiKodDegis, fiKopyala };

class TGnlFatExt : public TKorForm {
public:
    // the document as it was read; messages go to its error list
    TGnlFatExt(TComponent* owner, TGnlFat& document, TGnlFatIslem operation);
    TFormAcInfo Sonuc;  // after OK: the document that the user wants to see now

    // clang-format off
    Ctl<TGroupBox> UstGrp{this, "UstGrp", {.msg = 1591, .align = alClient}};
    Ctl<TEdit> Numara{UstGrp, "Numara", {.label = 1580, .chars = 17, .max = 15, .exit = ON(NumaraExit),
        .change = ON(NumaraChange)}};
    Ctl<TEdit> CariKod{UstGrp, "CariKod", {.label = 1121, .chars = 17, .max = 35, .button = "DCariKoduReh",
        .exit = ON(CariKodExit)}};
    Ctl<TEdit> CariIsim{UstGrp, "CariIsim", {.label = 1122, .chars = 26}};
    Ctl<TEdit> ResmiBelgeNo{UstGrp, "ResmiBelgeNo", {.label = 9755, .chars = 17, .max = 16}};
    Ctl<TEdit> edtTesKod{UstGrp, "edtTesKod", {.label = 3236, .chars = 17, .max = 15, .button = "TesKodReh"}};
    Ctl<TKorMaskEdit> Tarih{UstGrp, "Tarih", {.label = 503, .chars = 10}};
    Ctl<TRadioGroup> RdgYurtIci{UstGrp, "RdgYurtIci"};
    Ctl<TCheckBox> chbTesCariDegismesin{UstGrp, "chbTesCariDegismesin", {.msg = 3127}};
    Ctl<TCheckBox> TeslimMik{UstGrp, "TeslimMik", {.msg = 3237, .click = ON(TeslimMikClick)}};
    Ctl<TCheckBox> cbEksiAktar{UstGrp, "cbEksiAktar", {.msg = 3091}};
    Ctl<TCheckBox> EskiSip{UstGrp, "EskiSip", {.msg = 3238}};
    Ctl<TCheckBox> ekalan{UstGrp, "ekalan", {.msg = 2053}};
    Ctl<TCheckBox> chbBForm{UstGrp, "chbBForm", {.text = "B Formu"}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TKorBitButton> TamamBtn{AltPnl, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    Ctl<TKorBitButton> IptalBtn{AltPnl, "IptalBtn", {.msg = 1029}};
    // clang-format on
private:
    void NumaraChange(TComponent*);
    void NumaraExit(TComponent*);
    void CariKodExit(TComponent*);
    void TeslimMikClick(TComponent*) { cbEksiAktar->SetEnabled(TeslimMik->Checked()); }
    void TamamBtnClick(TComponent*);
    void Arrange();
    QString NameOfAccount() const;  // of what stands in the field; empty: there is none
    bool IsSlip() const { return fat.FAltFat == afAmbarG || fat.FAltFat == afAmbarC; }
    bool Change();
    bool Copy();
    TGnlFat& fat;
    const TGnlFatIslem operation;
    Own<TXQuery> Query{this, "Query"};
};

class TGnlFatFrm;
void ChangeDocumentKey(TGnlFatFrm& form, TGnlFatIslem operation);  // the document that results takes its place
