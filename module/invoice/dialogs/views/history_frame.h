// How a stock was sold to a customer, or bought from him, in earlier invoices. A double click on "..." shows the
// invoice.
#pragma once
#include "module/invoice/document/document.h"
#include "module/ui/grids/str_grid.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/form.h"

class TfrHistory : public TFrame {
public:
    explicit TfrHistory(TComponent* owner, const char* name = "");
    // "entered" is left out of the list; "sales": the invoices that are listed
    void ShowStokInfo(const QString& stock, const QString& stockName, const TUstBilgiler& entered, bool sales);

    Ctl<TLabel> lblStok{this, "lblStok", {.at = {0, 0, 0, 22}, .align = alTop}};
    Ctl<TStrGrid> FaturaListesi{this, "FaturaListesi", {.align = alClient, .dblclick = ON(FaturaListesiDblClick)}};
private:
    void ShowColumns();
    void FaturaListesiDblClick(TComponent*);

    TAltFat kind = afSFat;  // listed
    QString customer;
};
