// Links earlier sales waybills to an invoice, and lets them go (document/links/waybill_links.h). As a program of the
// menu it writes the links of a saved invoice; for the entry form it only chooses.
#pragma once
#include "module/data/cards/official_number.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/links/waybill_links.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

class TIrsSorFrm : public TKorForm {
public:
    explicit TIrsSorFrm(TComponent* owner, TGnlFat* entered = nullptr);
    // Into the lists of the document, for its save. Nothing is asked where there is no waybill. True: they changed.
    static bool Choose(TComponent* owner, TGnlFat& invoice);

    // clang-format off
    Ctl<TPanel> UstPnl{this, "UstPnl", {.align = alTop}};
    Ctl<TEdit> FatNo{UstPnl, "FatNo", {.text = "Fatura numarası", .chars = 17, .max = OfficialNumberLength, .button = "FatNoRehBtn",
        .exit = ON(FatNoExit)}};
    Ctl<TEdit> CariIsim{UstPnl, "CariIsim", {.label = 1122, .chars = 30}};
    Ctl<TPanel> ListePnl{this, "ListePnl", {.align = alClient}};
    Ctl<TLabel> Irsaliyeler_L{ListePnl, "Irsaliyeler_L", {.text = "İrsaliye Listesi", .at = {12, 4, 250, 20}}};
    Ctl<TListBox> Irsaliyeler{ListePnl, "Irsaliyeler", {.at = {12, 26, 250, 250}, .dblclick = ON(EkleBtnClick)}};
    Ctl<TButton> EkleBtn{ListePnl, "EkleBtn", {.text = "&Ekle >>", .at = {274, 110, 96, 28}, .click = ON(EkleBtnClick)}};
    Ctl<TButton> CikarBtn{ListePnl, "CikarBtn", {.text = "<< Çı&kar", .at = {274, 146, 96, 28},
        .click = ON(CikarBtnClick)}};
    Ctl<TLabel> IrsListe_L{ListePnl, "IrsListe_L", {.text = "Bağlı İrsaliye Listesi", .at = {382, 4, 250, 20}}};
    Ctl<TListBox> IrsListe{ListePnl, "IrsListe", {.at = {382, 26, 250, 250}, .dblclick = ON(CikarBtnClick)}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TButton> OKBtn{AltPnl, "OKBtn", {.text = "&Tamam", .click = ON(OKBtnClick)}};
    Ctl<TButton> IptalBtn{AltPnl, "IptalBtn", {.text = "İ&ptal", .click = ON(IptalBtnClick)}};
    // clang-format on
protected:
    void DoClose(TCloseAction& action) override;
private:
    void FatNoExit(TComponent*);
    void ShowWaybills();
    void EkleBtnClick(TComponent*);
    void CikarBtnClick(TComponent*);
    void OKBtnClick(TComponent*);
    void IptalBtnClick(TComponent*) { Close(); }
    QStringList Chosen() const;
    bool Store();

    THataForm errors;
    std::unique_ptr<TGnlFat> saved;  // whose number was typed
    TGnlFat* const entered;
    QStringList linked;  // as the tables have them
};
