// What the small windows of this folder share: a list that is read, not edited, above their buttons.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"

template <class F> using TStockWindow = std::unique_ptr<F, decltype([](TForm* form) { form->Free(); })>;

class TStockListForm : public TKorForm {
public:
    bool NeedsFormNavigator() const override { return false; }
protected:
    TStockListForm(const char* name, const TFormDef& def);
    static void SetUpList(TStrGrid& list);
    static void AddQuantityColumn(TStrGrid& list, const QString& title, int width = 90);
    static void ShowRows(TStrGrid& list, const std::vector<QStringList>& rows);    // none: one empty row
    static void SetUpButtons(TKorBitButton& ok, TKorBitButton* cancel = nullptr);  // without the second, Esc presses ok
    QString Quantity(double value) const;
private:
    const int decimals;
};
