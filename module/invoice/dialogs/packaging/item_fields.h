// The fields that a GEKAP line and a packaging row have alike.
#pragma once
#include "module/invoice/lines/packaging/gekap_item.h"
#include "module/ui/controls/edits.h"
#include "module/ui/grids/str_grid.h"
#include "platform/ui/controls/list.h"

struct TGekapFields {
    TKorEdit &code, &name, &quantity;
    TComboBox& unit;
    TKorEdit &price, &currency, &amount;
    TComboBox &status, &basis;

    void SetUp(TGekapDurum lastStatus) const;
    void Show(const TGekapItem& item) const;
    // Takes quantity, unit and status, and shows the amount. That of an item that was not changed stays as it is.
    void Calculate(TGekapItem& item) const;
    TWinControl* Take(TGekapItem& item) const;  // all of it; answers the field that lacks its value
};

void AddGekapColumns(TStrGrid& grid);
QStringList GekapCells(const TGekapItem& item);
