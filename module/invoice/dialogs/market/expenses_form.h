// The expenses of a commission invoice of the produce market: rates and amounts follow each other while they are typed.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/document/extension_records.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/button.h"

class THalFatMasrafGiris : public TKorForm {
public:
    THalFatMasrafGiris(TComponent* owner, TGnlFat& document);
    bool NeedsFormNavigator() const override { return false; }
    void KeyDown(uint16_t& key, unsigned shift) override;
    enum TColumn { colName, colRate, colVatRate, colAmount, colVat, colTotal };

    // clang-format off
    Ctl<TKorCompGrid> ncgHalMasraf{this, "ncgHalMasraf"};
    Ctl<TKorEdit> nedblField{this, "nedblField", {.at = {0, 0, 100, 22}, .max = 24}};
    Ctl<TButton> TamamBtn{this, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    Ctl<TButton> IptalBtn{this, "IptalBtn", {.msg = 1029}};
    // clang-format on
private:
    void TamamBtnClick(TComponent*);
    void GetDataValue(TComponent*, int col, int row, const QString& text);
    void SetDataValue(TComponent*, int col, int row, QString& text);
    void NextCell(int col, int row);
    void Take(int col, int row, double typed);
    void ShowRow(int row);

    TGnlFat& FGnlFat;
    TGnlFatHalEk working;  // the document's own record changes with "OK"
};
