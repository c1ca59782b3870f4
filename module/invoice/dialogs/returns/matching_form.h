// Ties each line of a return to the purchase that it gives back, and asks how it is refunded.
#pragma once
#include "module/invoice/engine/returns/return_matching.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/button.h"

// The rows live in `matching`, and the grid only displays them. Row numbers passed between the
// methods are grid rows, counted from 1.
class TFrmIadeEsle : public TKorForm {
public:
    TFrmIadeEsle(TComponent* owner, const TGnlFat& document);
    bool NeedsFormNavigator() const override { return false; }
    TKartListe GetOdemeIadeList() const { return matching.GetOdemeIadeList(); }
    // Grid columns counted with the row number column as 0: the source is the eighth column added,
    // and the refund follows as 9. A column added before them shifts both.
    enum TColumn { colKalemEsle = 8, ColOdemeGir };

    // clang-format off
    Ctl<TKorCompGrid> IadeEslemeGrid{this, "IadeEslemeGrid"};
    Ctl<TKorEdit> KaynakFatura{this, "KaynakFatura", {.at = {0, 0, 130, 22}, .max = 16}};
    Ctl<TButton> KaynakBtn{this, "KaynakBtn", {.text = "&Kaynak Fatura", .click = ON(LookUpSource)}};
    Ctl<TButton> OdemeBtn{this, "OdemeBtn", {.text = "Ö&deme Girişi", .click = ON(EnterRefund)}};
    Ctl<TButton> TamamBtn{this, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    Ctl<TButton> IptalBtn{this, "IptalBtn", {.msg = 1029}};
    // clang-format on
protected:
    void DoShow() override;
private:
    void LookUpSource(TComponent*);
    void EnterRefund(TComponent*);
    void TamamBtnClick(TComponent*);
    void GetSource(TComponent*, int col, int row, const QString& text);
    void SetSource(TComponent*, int col, int row, QString& text);
    void GridMouseUp(TComponent*, TMouseButton button, unsigned shift, int x, int y);
    void CellLook(int col, int row, TCellLook& look);
    void KaynakKalemKontrol(const TGnlKalem& line, const TPurchaseLine& purchase) const;
    // Grid row 1 is Rows[0]. For the heading, row 0, the index wraps to a huge value and at()
    // throws instead of reading outside the vector.
    TReturnRow& RowAt(int row) { return matching.Rows.at(size_t(row - 1)); }
    void ShowRow(int row);

    TReturnMatching matching;
    // Decimals for amounts, taken from the document once, when the form is made.
    const int FDecimal;
};
