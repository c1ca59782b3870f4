// The part of a form in which the user looks for invoices and ticks some.
#pragma once
#include "module/bulk/engine/transfer/invoice_rows.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/grids/marking_grid.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/list.h"

// The lookup for invoice numbers, used by edtFatNo below.
extern const TPickerDef BulkInvoices;
// Connects grid and list and lets only rows be ticked that are Secilebilir(). The grid keeps a
// reference to rows.
void BindInvoiceRows(TMarkingGrid& grid, TFaturaDataList& rows);

// A form places this frame, gives btnRun its caption and action, and follows ticks and new rows
// through OnChanged.
class TInvoiceList : public TFrame {
public:
    explicit TInvoiceList(TComponent* owner, const char* name);
    void Loaded() override;
    // Anything but the second entry counts as sales, also when no entry is selected.
    TAltFat Kind() const { return belgeTip->ItemIndex() == 1 ? afAFat : afSFat; }
    int ChosenCount() const { return int(std::ranges::count_if(Rows, &TFaturaData::Secim)); }
    // The grid is bound to this very list, so a tick in the grid is the row's Secim, which
    // ChosenCount counts.
    TFaturaDataList Rows;
    // False leaves out invoices of type 6 from the number lookup, and is passed on to
    // ListInvoices. Set it before Loaded(), which builds the lookup's condition from it.
    bool WithExports = true;
    // Starts as an empty function, so that it can be called before a form has set it.
    std::function<void()> OnChanged = [] {};  // other rows, or other ticks

    // clang-format off
    Ctl<TPageControl> pcKisit{this, "pcKisit", {.align = alTop}};
    Ctl<TTabSheet> tsKisit{pcKisit, "tsKisit", {.text = "Kısıtlar"}};
    Ctl<TComboBox> belgeTip{tsKisit, "belgeTip", {.text = "Belge Tipi", .chars = 20, .change = ON(belgeTipChange)}};
    TCodeRangeFields edtFatNo{tsKisit, "edtFatNo", {.text = "Fatura No", .lookup = &BulkInvoices, .padded = true}};
    TCodeRangeFields CariKod{tsKisit, "CariKod", {.text = "Cari Kodu", .lookup = &cards::Customers}};
    TDateRangeFields dtBasTar{tsKisit, "dtBasTar", 2318};
    Ctl<TTabSheet> tsIleriKisit{pcKisit, "tsIleriKisit", {.text = "İleri Kısıt"}};
    Ctl<TViewKisit> vkKisit{tsIleriKisit, "vkKisit", {.align = alClient}};
    Ctl<TMarkingGrid> Grid{this, "Grid", {.align = alClient}};
    Ctl<TPanel> tbIslemler{this, "tbIslemler", {.align = alBottom}};
    Ctl<TKorBitButton> btnKayitGetir{tbIslemler, "btnKayitGetir", {.text = "Kayıtları Getir", .click = ON(GridDoldur)}};
    Ctl<TKorBitButton> btnSelectAll{tbIslemler, "btnSelectAll", {.text = "Tümünü Seç", .click = ON(MarkAllClick)}};
    Ctl<TKorBitButton> btnDiscardAll{tbIslemler, "btnDiscardAll", {.text = "Tümünü Kaldır", .click = ON(MarkAllClick)}};
    Ctl<TKorBitButton> btnRun{tbIslemler, "btnRun"};  // the form gives it its name and its work
    // clang-format on
private:
    // The way by which new rows should come in: it replaces the list, refreshes the grid and calls
    // OnChanged.
    void Show(TFaturaDataList rows);
    void belgeTipChange(TComponent*);
    void GridDoldur(TComponent*);
    // Serves both buttons: only btnSelectAll ticks, the other one clears.
    void MarkAllClick(TComponent* button) { Grid->MarkAll(button == btnSelectAll); }
    void vkKisitNeedGuide(TComponent*, const QString& field, const QString&, TFieldType, QString& chosen);
    // Never brings rows. It tells vkKisit and the value picker which columns there are.
    Own<TXQuery> xqKisit{this, "xqKisit"};
};
