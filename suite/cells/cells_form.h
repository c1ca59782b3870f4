// Asks from which cells the goods of a line are picked, and into which they are put.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/hosting_grid.h"
#include "suite/cells/cell_movements.h"

class TCellsForm : public TKorForm {
public:
    explicit TCellsForm(const TCellQuestion& question);
    bool NeedsFormNavigator() const override { return false; }
    TCellMoves Chosen() const;
protected:
    void DoShow() override;
private:
    enum TColumn { cSide, cDepot, cCell, cName, cBalance, cQuantity };
    QString Quantity(double value) const;
    QString Fault() const;  // why the window cannot close with OK
    void ShowFault() { Durum->SetSimpleText(Fault()); }
    void HucrelerGetDataValue(TComponent*, int col, int row, const QString& text);
    void HucrelerSetDataValue(TComponent*, int col, int row, QString& text);
    void HucrelerCellDone(int col, int row);
    void btnTamamClick(TComponent*);

    const TCellQuestion asked;
    std::vector<TCellChoice> cells;
public:
    // clang-format off
    Ctl<TStatusBar> Durum{this, "Durum", {.align = alBottom}};
    Ctl<TLabel> Stok{this, "Stok"};
    Ctl<TKorCompGrid> Hucreler{this, "Hucreler"};
    Ctl<TKorEdit> Miktar{this, "Miktar", {.nds = ndstMiktar}};
    Ctl<TButton> btnTamam{this, "btnTamam", {.text = "&Tamam", .click = ON(btnTamamClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.text = "İ&ptal"}};
    // clang-format on
};
