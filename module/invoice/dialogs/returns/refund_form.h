// How one amount is refunded: in cash, or to the cards of the company that paid for it. The caller stores the answer.
#pragma once
#include "module/invoice/engine/returns/return_matching.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"
#include "platform/ui/controls/button.h"

struct TRefundRequest {
    std::vector<TPaidCard> cards;  // with what each may get back
    double KalemTutar = 0;
    bool QuickPayment = false;  // a part of it may be refunded; else all
    double refunded = 0;        // of it before
};

class TFrmFirmaKKIadeTur : public TKorForm {
public:
    TFrmFirmaKKIadeTur(TComponent* owner, const TRefundRequest& request, std::vector<TTahsilatList>& refunds);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;

    // clang-format off
    Ctl<TGroupBox> grpIade{this, "grpIade", {.msg = 5662}};
    Ctl<TKorEdit> neIadeTutar{grpIade, "neIadeTutar", {.label = 4948, .chars = 14, .nds = ndstTutar}};
    Ctl<TComboBox> cbIadeTur{grpIade, "cbIadeTur", {.label = 5660, .chars = 16, .change = ON(cbIadeTurChange)}};
    Ctl<TCheckBox> cbPuanIade{grpIade, "cbPuanIade", {.msg = 5661}};
    Ctl<TKorEdit> GolgeText{grpIade, "GolgeText", {.chars = -1, .enter = ON(GolgeTextEnter)}};
    Ctl<TGroupBox> grpToplam{this, "grpToplam", {.msg = 5086}};
    Ctl<TKorEdit> neKalemTutar{grpToplam, "neKalemTutar", {.text = "Kalem Tutarı", .chars = 14, .nds = ndstTutar}};
    Ctl<TKorEdit> neToplamIadeTut{grpToplam, "neToplamIadeTut", {.text = "Toplam İade Tutarı", .chars = 14, .nds = ndstTutar}};
    Ctl<TStrGrid> FirmaKKIadeGrid{this, "FirmaKKIadeGrid", {.dblclick = ON(EditRow)}};
    Ctl<TButton> tbNew{this, "tbNew", {.msg = 5662, .click = ON(NewRow)}};
    Ctl<TButton> tbDelete{this, "tbDelete", {.text = "Sil", .click = ON(tbDeleteClick)}};
    Ctl<TButton> TamamBtn{this, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    Ctl<TButton> IptalBtn{this, "IptalBtn", {.msg = 1029}};
    // clang-format on
protected:
    void DoShow() override;
private:
    void cbIadeTurChange(TComponent*);
    TTahsilatList Typed() const;
    bool TakeRow();
    void GolgeTextEnter(TComponent*);
    void NewRow(TComponent*);
    void EditRow(TComponent*);
    void tbDeleteClick(TComponent*);
    void TamamBtnClick(TComponent*);
    const TPaidCard* ChosenCard() const;  // null: cash
    bool Fits(double amount) const;
    double Total() const;
    bool Distributed() const;  // if not, the user is told
    void ShowRefunds();

    const TRefundRequest request;
    std::vector<TTahsilatList>& refunds;
    const int FDecimal;
    std::optional<size_t> edited;  // none: a new row is typed
    TTahsilatList shown;           // the row in the fields, as it came
};
