// The window in which a slip is shared out among customers. It writes nothing.
#pragma once
#include "module/banking/rules/cheques/slip_parts.h"
#include "module/core/settings/number_settings.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/list.h"

// False: the user gave up, and Parcalar is as it was. ParBasim: he wants the parts printed.
bool ParcalamaGir(const TParcalanacak& Bordro, TParcalamaList& Parcalar, bool& ParBasim);

class TParcalamaFormChild : public TKorForm {
public:
    TParcalamaFormChild(TComponent* owner, const TParcalanacak& slip, const TParcalamaList& parts);
    // clang-format off
    Ctl<TPanel> pnlGiris{this, "pnlGiris", {.align = alTop}};
    Ctl<TGroupBox> grpCari{pnlGiris, "grpCari", {.msg = 35220}};
    Ctl<TKorEdit> CariKodu{grpCari, "CariKodu", {.label = 497, .chars = 16, .max = 15, .button = "CariKoduRehBtn",
        .lookup = &cards::Customers, .exit = ON(CariKoduExit)}};
    Ctl<TKorEdit> CariIsim{grpCari, "CariIsim", {.label = 1122, .chars = 26}};
    Ctl<TKorEdit> Aciklama{grpCari, "Aciklama", {.label = -201, .chars = 26, .max = 35}};
    Ctl<TGroupBox> grpTutar{pnlGiris, "grpTutar", {.msg = 35222}};
    Ctl<TRadioGroup> TipRG{grpTutar, "TipRG", {.msg = 35221, .exit = ON(TipRGExit)}};
    Ctl<TKorEdit> Tutar{grpTutar, "Tutar", {.label = 35222, .chars = 16, .max = 16, .nds = ndstTutar}};
    Ctl<TKorEdit> DovTip{grpTutar, "DovTip", {.label = 34020, .chars = 4}};
    Ctl<TKorEdit> DovTut{grpTutar, "DovTut", {.label = 35201, .chars = 16, .nds = ndstDovTutar}};
    Ctl<TGroupBox> grpAyrinti{pnlGiris, "grpAyrinti", {.msg = 35233}};
    Ctl<TKorEdit> prjKod{grpAyrinti, "prjKod", {.label = -1851, .chars = 16, .max = 15, .button = "prjKodRhb",
        .lookup = &cards::Projects, .exit = ON(prjKodExit)}};
    Ctl<TKorEdit> CekSenNo{grpAyrinti, "CekSenNo", {.label = 35223, .chars = 17, .max = 35,
        .button = "CekSenNoRehBtn", .exit = ON(CekSenNoExit)}};
    Ctl<TKorMaskEdit> VadeTrh{grpAyrinti, "VadeTrh", {.label = -619, .chars = 12}};
    Ctl<TKorEdit> cariAcik{grpAyrinti, "cariAcik", {.label = 35224, .chars = 26, .max = 35}};
    Ctl<TKorEdit> plasiyerKod{grpAyrinti, "plasiyerKod", {.label = -4257, .chars = 9, .max = 8,
        .button = "plaKodRhb", .lookup = &cards::Salesmen, .exit = ON(plasiyerKodExit)}};
    Ctl<TEdit> Golge_Text{grpAyrinti, "Golge_Text", {.chars = -1, .enter = ON(PostBtnClick)}};

    Ctl<TPanel> pnlDugme{this, "pnlDugme", {.align = alTop}};
    Ctl<TKorBitButton> InsertBtn{pnlDugme, "InsertBtn", {.msg = 35225, .click = ON(InsertBtnClick)}};
    Ctl<TKorBitButton> PostBtn{pnlDugme, "PostBtn", {.msg = 35226, .click = ON(PostBtnClick)}};
    Ctl<TKorBitButton> DeleteBtn{pnlDugme, "DeleteBtn", {.msg = 35227, .click = ON(DeleteBtnClick)}};
    Ctl<TKorBitButton> DeleteAllBtn{pnlDugme, "DeleteAllBtn", {.msg = -2221, .click = ON(DeleteAllBtnClick)}};

    Ctl<TPanel> pnlListe{this, "pnlListe", {.align = alClient}};
    Ctl<TStrGrid> ParcalamaStrGrid{pnlListe, "ParcalamaStrGrid", {.align = alClient, .dblclick = ON(GridDblClick)}};
    Ctl<TStatusBar> ParStatusBar{pnlListe, "ParStatusBar"};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TCheckBox> ParBasCB{pnlAlt, "ParBasCB", {.msg = 35228}};
    Ctl<TKorBitButton> btnTamam{pnlAlt, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{pnlAlt, "btnIptal", {.msg = 1029}};
    // clang-format on
    bool NeedsFormNavigator() const override { return false; }
    TParcalamaList Parcalar;
protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
private:
    void SetUpFields();
    void SetUpList();
    bool Foreign() const { return TipRG->ItemIndex() == 1; }
    void SetForeign(bool on) { TipRG->ShowItemIndex(on ? 1 : 0); }
    bool MovesOn(const TWinControl& field) const;
    void KeepAt(TWinControl* field, bool known);  // who moves on from a wrong code is taken back to it
    void ShowCurrency(int currency, double amount);

    void CariKoduExit(TComponent*);
    void TipRGExit(TComponent*);
    void prjKodExit(TComponent*);
    void plasiyerKodExit(TComponent*);
    void CekSenNoExit(TComponent*);
    void CekSenNoRehBtnClick(TComponent*);

    bool ShowCustomer();  // false: there is none of that code
    bool KnownProject() const;
    bool KnownSalesman() const;
    bool ShowPaper();
    bool PaperCovers(double amount) const;
    TWinControl* WrongField();  // of the part that is typed; null: it can be taken
    TParcalama Typed() const;
    bool TakePart();  // false: a field of it is wrong
    bool TakeTypedPart();
    void PostBtnClick(TComponent*) { TakePart(); }
    void InsertBtnClick(TComponent*) { YeniParcaHazirla(); }
    void DeleteBtnClick(TComponent*);
    void DeleteAllBtnClick(TComponent*);
    void GridDblClick(TComponent*);
    void btnTamamClick(TComponent*);
    void YeniParcaHazirla();
    void ShowParts();
    double Total(double TParcalama::*amount, TNDSType kind) const;

    const TParcalanacak bordro;
    const TNDSVal FNDSVal = GetNDSVal();
    int secili = -1;         // the part in the fields; -1: a new one
    TParcalama shown;        // as it came there
    double kagitTutari = 0;  // of the cheque or note that it belongs to
};
