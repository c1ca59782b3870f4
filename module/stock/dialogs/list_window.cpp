/*
 * Gives the small list windows the same look and behaviour through helpers that their constructors
 * call. SetUpList has to come before the columns are added, because it sets the column count back
 * to one, and ShowRows after them.
 */
#include "module/stock/dialogs/list_window.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/number_settings.h"

TStockListForm::TStockListForm(const char* name, const TFormDef& def)
    : TKorForm(nullptr, name, {def.tag, def.width, def.height, def.border, 1}), decimals(GetNDSVal()[ndstMiktar])
{
    Position = poMainFormCenter;
}

void TStockListForm::SetUpList(TStrGrid& list)
{
    list.SetFixedCols(0);
    list.SetColCount(1);
    list.RowSelect = true;
}

void TStockListForm::AddQuantityColumn(TStrGrid& list, const QString& title, int width)
{
    list.AddColumn(title, width, taRightJustify);
}

void TStockListForm::ShowRows(TStrGrid& list, const std::vector<QStringList>& rows)
{
    list.ClearAllLines();
    list.SetDataRowCount(std::max(int(rows.size()), 1));
    // Grid row 0 is the heading, so the first data row is 1.
    for (int row = 1; const QStringList& texts : rows)
        list.SetRows(row++, texts);
}

// The first button ends the window with mrOk. A window that must check the choice first has to
// reset ModalResult after this call.
void TStockListForm::SetUpButtons(TKorBitButton& ok, TKorBitButton* cancel)
{
    ok.SetKorButtonType(kbtnOk);
    ok.Default = true;
    ok.ModalResult = mrOk;
    (cancel ? *cancel : ok).Cancel = true;
    if (cancel)
        cancel->ModalResult = mrCancel;
}

QString TStockListForm::Quantity(double value) const { return FormatNDSValue(value, decimals); }
