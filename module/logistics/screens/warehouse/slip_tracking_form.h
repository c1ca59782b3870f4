// The warehouse slips or transfers that fit, on a page of the form itself. A double click shows one.
#pragma once
#include "module/ui/grids/korvan_grid2.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"

class TAmbar_dat_izleme : public TFaturaRap_OnSorguForm {
public:
    explicit TAmbar_dat_izleme(TComponent* owner);
    Ctl<TTabSheet> Faturalar{OnSorguPCont, "Faturalar", {.msg = 1464}};
    Ctl<TKorvanGrid2> FaturaListesi{Faturalar, "FaturaListesi", {.align = alClient}};
private:
    void DoShow() override;
    void RaporBtn1Click(TComponent*) override;
    void FaturaListesiDblClick(TComponent*, int record, TGridCol*);
    QChar listedKind;
    int listedItem = 0;  // of the document kinds
};
