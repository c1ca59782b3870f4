// Below the grid view: what was sold or bought of a stock, month by month, in this year and the three before it; and
// the earlier invoices of this customer.
#pragma once
#include "module/invoice/dialogs/views/history_frame.h"
#include "module/invoice/form/form_part.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/button.h"

class TPastSummary : public TFormPart {
    TWinControl* const page;
public:
    TPastSummary(TGnlFatFrm& entry, TWinControl* gridPage);
    void ShowPastDocumentsPanel(const QString& stockCode);

    // clang-format off
    Ctl<TPanel> pnlTarih{page, "pnlTarih", {.at = {0, 0, 0, 346}, .align = alBottom}};
    Ctl<TPanel> pnlOzet{pnlTarih, "pnlOzet", {.at = {0, 0, 300, 0}, .align = alLeft}};
    Ctl<TLabel> lblAcik{pnlOzet, "lblAcik", {.at = {8, 8, 284, 20}}};
    Ctl<TLabel> lblOzetStok{pnlOzet, "lblOzetStok", {.at = {8, 30, 284, 20}}};
    Ctl<TComboBox> cmbmiktut{pnlOzet, "cmbmiktut", {.at = {8, 58, 230, 24}, .change = ON(cmbmiktutChange)}};
    Ctl<TButton> btnSatis{pnlOzet, "btnSatis", {.text = "Satış Faturaları", .at = {8, 92, 230, 28},
        .click = ON(SideClick)}};
    Ctl<TButton> btnAlis{pnlOzet, "btnAlis", {.text = "Alış Faturaları", .at = {8, 126, 230, 28},
        .click = ON(SideClick)}};
    Ctl<TButton> btnCollapse{pnlOzet, "btnCollapse", {.text = "Geçmiş Tarihli Belgeleri Kapat",
        .at = {8, 170, 230, 28}, .click = ON(btnCollapseClick)}};
    Ctl<TPageControl> pgTarih{pnlTarih, "pgTarih", {.align = alClient}};
    Ctl<TTabSheet> tsOzet{pgTarih, "tsOzet", {.msg = 23328}};
    Ctl<TKorCompGrid> ncBrief{tsOzet, "ncBrief", {.align = alClient}};
    Ctl<TTabSheet> tsGecmis{pgTarih, "tsGecmis", {.msg = 23329}};
    Ctl<TfrHistory> frmHistory{tsGecmis, "frmHistory", {.align = alClient}};
    // clang-format on
private:
    void ShowPastSalesSummary();
    void ncBriefLook(int col, int row, TCellLook& look);
    void cmbmiktutChange(TComponent*) { ShowPastSalesSummary(); }
    void SideClick(TComponent* button);
    void btnCollapseClick(TComponent*);

    QString stock;
    bool sales;
};
