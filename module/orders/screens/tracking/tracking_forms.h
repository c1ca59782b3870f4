// Programs that show the state of orders and write nothing.
#pragma once
#include "module/ui/grids/korvan_grid2.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"

// The lines of one order, or of all, with what was delivered and returned of them.
class TTek_Siparis_isleme : public TFaturaRap_OnSorguForm {
public:
    explicit TTek_Siparis_isleme(TComponent* owner);
    // clang-format off
    Ctl<TKorEdit> siparis_nosu{TabSheet1, "siparis_nosu", {.label = 525, .chars = 17, .max = 15,
        .exit = ON(siparis_nosuExit)}};
    Ctl<TRehberBtn> SipRehberbtn{TabSheet1, "SipRehberbtn", {.click = ON(SipRehberbtnClick)}};
    Ctl<TRadioGroup> belge_tipi{TabSheet1, "belge_tipi", {.msg = 1112}};
    // clang-format on
    void KolayKisitlar() override {}
private:
    void FormCreate(TComponent* sender) override;
    void RaporBtn1Click(TComponent*) override;
    void siparis_nosuExit(TComponent*);
    void SipRehberbtnClick(TComponent*);
    QChar KindCode() const override { return belge_tipi->ItemIndex() == 0 ? '6' : '7'; }
};

// The orders that fit, on a page of the form itself. A double click shows one.
class TSiparis_izleme : public TFaturaRap_OnSorguForm {
public:
    explicit TSiparis_izleme(TComponent* owner);
    Ctl<TTabSheet> Faturalar{OnSorguPCont, "Faturalar", {.msg = 1464}};
    Ctl<TKorvanGrid2> FaturaListesi{Faturalar, "FaturaListesi", {.align = alClient}};
private:
    void RaporBtn1Click(TComponent*) override;
    void FaturaListesiDblClick(TComponent*, int record, TGridCol*);
    QChar xTip;  // their kind
};
