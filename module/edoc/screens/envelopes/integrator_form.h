// "Entegratör Fark Raporu": which of the e-invoices that the transport holds for us are not in the tables.
#pragma once
#include "module/invoice/document/links/year_transfer.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"

class TEntegratorFark : public TFormChild {
public:
    explicit TEntegratorFark(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    Ctl<TDateTimePicker> dtBaslangic{pnlUst, "dtBaslangic", {.label = -2677, .exit = ON(dtBaslangicExit)}};
    Ctl<TDateTimePicker> dtBitis{pnlUst, "dtBitis", {.label = -2208}};
    Ctl<TComboBox> cbTarihKisitTuru{pnlUst, "cbTarihKisitTuru", {.text = "Tarih Kısıt Türü", .chars = 16}};
    // Read only by ListDifferences, so ticking it changes nothing on the screen until the next
    // query.
    Ctl<TCheckBox> chkTumFat{pnlUst, "chkTumFat", {.text = "Tüm Faturalar Listelelensin"}};
    Ctl<TPanel> pnlSorgu{pnlUst, "pnlSorgu", {.align = alRight}};
    Ctl<TKorBitButton> btnSorgula{pnlSorgu, "btnSorgula", {.msg = -2211, .click = ON(btnSorgulaClick)}};
    Ctl<TKorvanGrid2> cxEFatEnteg{this, "cxEFatEnteg", {.align = alClient}};
    // clang-format on
private:
    void dtBaslangicExit(TComponent*);
    void btnSorgulaClick(TComponent*);
    void ListDifferences();
    // The field must be one of the grid's statement, whether or not a column shows it:
    // EFAT_INCKEYNO has no column.
    QVariant ValueAt(int record, const char* field);
    // A row that matched no document has a null key, which reads as 0.
    bool IsOurs(int record) { return ValueAt(record, "EFAT_INCKEYNO").toInt() > 0; }
    bool IsOfThisBranch(int record);
    void RowLook(int record, const TGridCol* col, TCellLook& look);
    void RowDblClick(TComponent*, int record, TGridCol*);
    // Set before the constructor's body runs, so dtBaslangicExit has a period even if nothing was
    // queried yet. A query that passes the range check replaces it.
    TEfaturaDevirManager year = YilDevirKontrol();
};
