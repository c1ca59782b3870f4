// The documents that a conversion has made: those of purchases in a list from which they are printed, those of sales in
// a report.
#pragma once
#include "module/orders/engine/offers/offer_conversion.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
class TOnSorguForm;

// The base comes first, so a row can be built straight from a made document, with the tick off.
struct TBasilacakBelge : TOlusanBelge {
    bool Selected = false;
};

// Lists made documents for printing; the rows live in the form and the grid works on them
// directly. Members are built in the order of declaration, so pnlTus must stay above the buttons
// that it holds.
class TfrmGridListe : public TKorForm {
public:
    TfrmGridListe(TComponent* owner, TAltFat kind, const std::vector<TOlusanBelge>& made);

    Ctl<TKorvanCxGrid> xgGosterim{this, "xgGosterim", {.align = alClient}};
    Ctl<TPanel> pnlTus{this, "pnlTus", {.align = alBottom}};
    Ctl<TButton> btnHepsi{pnlTus, "btnHepsi", {.msg = 32761, .click = ON(MarkAll)}};
    Ctl<TButton> btnHicbiri{pnlTus, "btnHicbiri", {.msg = 32762, .click = ON(MarkAll)}};
    Ctl<TButton> btnBasim{pnlTus, "btnBasim", {.msg = 32795, .click = ON(btnBasimClick)}};
    Ctl<TButton> btnKapat{pnlTus, "btnKapat", {.msg = 32796}};
private:
    void MarkAll(TComponent* button);
    void RowDblClick(TComponent*, int record, TGridCol* column);
    void btnBasimClick(TComponent*);
    const TAltFat kind;
    // Held by pointer, so a row keeps its address even if the vector moves its elements.
    std::vector<std::unique_ptr<TBasilacakBelge>> documents;
};

// Takes the report structure out of the prequery form, which also becomes the owner of the new
// report form.
void ReportMadeDocuments(TOnSorguForm& prequery, TAltFat kind, const std::vector<TOlusanBelge>& made);
