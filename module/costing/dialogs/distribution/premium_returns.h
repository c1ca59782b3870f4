// Deducts what customers gave back from the movements that earned a premium, before its cost is spread over them.
#pragma once
#include "module/costing/rules/distribution/returns.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"
#include "platform/ui/controls/container.h"

// The returns of the premium's document, for the user to confirm; true: he did, and the movements of the cost have
// less.
bool PrimeEsasIadeGoster(const QString& faturaNo, const QString& cariKodu, QChar faturaTipi, TMaliyetFisTra& cost);

class TPrimeEsasIade : public TKorForm {
public:
    TPrimeEsasIade(const std::vector<THizmetSthar>& returns, TMaliyetFisTra& cost);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TPanel> pnlGrid{this, "pnlGrid", {.align = alClient}};
    Ctl<TGroupBox> grpPrimIadeGrid{pnlGrid, "grpPrimIadeGrid", {.align = alClient}};
    Ctl<TLabel> lblHeader{grpPrimIadeGrid, "lblHeader", {.msg = 3633, .align = alTop}};
    Ctl<TStrGrid> grdPrimIadeFat{grpPrimIadeGrid, "grdPrimIadeFat", {.align = alClient}};
    Ctl<TPanel> pnlOnay{this, "pnlOnay", {.align = alBottom}};
    Ctl<TKorBitButton> btnTamam{pnlOnay, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{pnlOnay, "btnIptal", {.msg = 1922}};
    // clang-format on
private:
    void ShowReturns();
    void btnTamamClick(TComponent*);
    const std::vector<THizmetSthar> iadeler;
    TMaliyetFisTra& MaliyetFisTra;
};
