// The three lists: columns, what the user types into them, and what a double click does.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/costing/screens/distribution/distribution_form.h"
#include "module/data/dataset/xquery.h"

using namespace cost_columns;

// Sets up the columns and handlers of the three grids, and carries the user's edits from the cells
// into fEslestirmeYapi. An invoice expense exists before its row is shown, so its handlers find it
// by key and change it. A typed row starts without one: its cells keep the values until an amount
// is entered, and TakeFreeAmount then builds the expense from them. The movement handlers work on
// the movements of the current expense. Hidden columns hold the keys and numbers that lead from a
// row back to its object.
static constexpr TColor kMoneyGreen = 0xC0DCC0;

// ---- Columns

namespace {
// One column as the set-up lists describe it. A title of 0 gives an empty heading; hidden columns
// carry values for the code and not for the user.
struct TCostColumn {
    int title, width;
    TNDSType kind = ndstNone;
    bool hidden = false;
};
}

// "first" stand at the left, so that the user sees what he works on without scrolling.
static void SetUpColumns(TKorCompGrid& grid, const QString& name, std::initializer_list<TCostColumn> columns,
    std::initializer_list<int> first = {})
{
    // Column 0 is the narrow one in which CostLook draws the row pointer.
    grid.SetColWidths(0, 24);
    for (const TCostColumn& column : columns) {
        // Columns with a number kind are aligned to the right, the others to the left.
        TStrColumn& added = grid.AddColumn(column.title ? InvoiceText(column.title) : QString(), column.width,
            column.kind ? taRightJustify : taLeftJustify);
        added.NDSType = column.kind;
        if (column.hidden)
            added.SetColVisible(false);
    }
    // Runs after the loop, when all columns have their number kind.
    grid.RefreshColumnsNDSValues();
    // Moves the named columns one after another to the places behind the fixed ones. For expenses
    // ecShow, ecKind and ecNumber come first, so ecType, which was added between them, falls
    // behind. The handlers go on using the enum numbers.
    for (int place = grid.FixedCols(); const int column : first)
        grid.MoveCol(column, place++);
    grid.ColMoving = true;
    // Comes after the columns are added and moved, so that it finds the complete default order.
    // The frame's name in the key keeps the layouts of the three lists apart.
    grid.KeepLayout("MaliyetDagitim." + name);
}

// The index of an entry is cast straight to TDagitimTipi and back, so the entries must stand in
// the order of the enum values, with dtMiktar as 0. Sorting them or putting one in between would
// store a different way from the one shown.
static void OfferWays(TComboBox& box)
{
    box.SetStyle(csDropDownList);
    for (const TDagitimTipi way : {dtMiktar, dtTutar, dtMiktarXAgirlik, dtMiktarXTutar})
        box.Items.Add(DagitimTipiAdi(way));
}

void TfrmMaliyetDagitim::SetUpExpenseList()
{
    TFrmMaliyetGrid& list = *FrmMaliyetGridMasraf;
    TKorCompGrid& grid = *list.grid;
    // The entries follow TExpense one by one. The three hidden ones are ecKey, ecSpreadingValue
    // and ecKindValue, and the last is ecRun.
    SetUpColumns(grid, list.Name(),
        {{0, 28}, {2198, 88}, {530, 60}, {1114, 136}, {943, 66}, {1122, 84}, {503, 82}, {500, 76}, {1575, 140},
            {961, 86, ndstTutar}, {3423, 80, ndstTutar}, {40312, 92, ndstTutar}, {3424, 96},
            {.title = 0, .width = 0, .hidden = true}, {.title = 0, .width = 0, .hidden = true},
            {.title = 0, .width = 0, .hidden = true}, {40313, 40}},
        {ecShow, ecKind, ecNumber, ecCustomer, ecCustomerName, ecStock, ecGross, ecSpread, ecAmount, ecSpreading,
            ecRun});
    OfferWays(*cbDagitimTipi);
    // Only two columns have an editor, which is why ExpenseGet and ExpenseSet take a column other
    // than ecAmount to be the way of spreading. A third editor would need its own branch in both.
    list.SetEditor(ecAmount, neDagitilacakTutar);
    list.SetEditor(ecSpreading, cbDagitimTipi);
    grid.OnCheckDataValue = Method(this, &TfrmMaliyetDagitim::ExpenseCheck);
    grid.OnGetDataValue = Method(this, &TfrmMaliyetDagitim::ExpenseGet);
    grid.OnSetDataValue = Method(this, &TfrmMaliyetDagitim::ExpenseSet);
    grid.OnCellLook = Method(this, &TfrmMaliyetDagitim::ExpenseLook);
    list.InitProperties();
    list.OnDblClick = Method(this, &TfrmMaliyetDagitim::ExpenseDblClick);
    list.OnGetFaturaInfo = Method(this, &TfrmMaliyetDagitim::ExpenseInvoice);
    list.OnDeleteRowInfo = Method(this, &TfrmMaliyetDagitim::ExpenseDelete);
    list.OnSelectedRowChanged = Method(this, &TfrmMaliyetDagitim::CostSelected);
    list.OnNoRow = Method(this, &TfrmMaliyetDagitim::NoCost);
    list.OnExcludeDblClickList = Method(this, &TfrmMaliyetDagitim::ExpenseExcluded);
    list.OnDeleteAllGridRows = Method(this, &TfrmMaliyetDagitim::DeleteAllCosts);
}

void TfrmMaliyetDagitim::SetUpFreeList()
{
    TFrmMaliyetSerbestGrid& list = *FrmMaliyetSerbestGridMasraf;
    TKorCompGrid& grid = *list.grid;
    // The entries follow TFree. The hidden ones are fcSpreadingValue, fcKindValue and, after the
    // run column, fcPlace.
    SetUpColumns(grid, list.Name(),
        {{2198, 120}, {1114, 150}, {943, 130}, {1122, 260}, {40312, 120, ndstTutar}, {3424, 150},
            {.title = 0, .width = 0, .hidden = true}, {.title = 0, .width = 0, .hidden = true}, {40313, 50},
            {.title = 0, .width = 0, .hidden = true}});
    cbBelgeTip->SetStyle(csDropDownList);
    // The index is cast to TSerbestBelgeTipi when the row is stored, so the order of these two has
    // to agree with that enum.
    cbBelgeTip->Items.AddStrings({Msg(1104, "Purchase"), Msg(1105, "Sale")});
    OfferWays(*cbSerbestDagitimTipi);
    rhbCariKodu->SetKorButtonType(kbtnRehber);
    rhbCariKodu->SetWidth(24);
    // The customer's name gets no editor, because FreeSet looks it up from the code. The customer
    // column is given the panel and not the edit inside it, so that the button comes along.
    for (const auto& [column, control] :
        std::initializer_list<std::pair<int, TWinControl*>>{{fcKind, cbBelgeTip}, {fcNumber, neBelgeNo},
            {fcCustomer, pnlCariKodu}, {fcAmount, neSerbestTutar}, {fcSpreading, cbSerbestDagitimTipi}})
        list.SetEditor(column, control);
    grid.OnCheckDataValue = Method(this, &TfrmMaliyetDagitim::FreeCheck);
    grid.OnGetDataValue = Method(this, &TfrmMaliyetDagitim::FreeGet);
    grid.OnSetDataValue = Method(this, &TfrmMaliyetDagitim::FreeSet);
    grid.OnCellLook = Method(this, &TfrmMaliyetDagitim::FreeLook);
    list.InitProperties();
    list.OnDblClick = Method(this, &TfrmMaliyetDagitim::FreeDblClick);
    list.OnDeleteRowInfo = Method(this, &TfrmMaliyetDagitim::FreeDelete);
    // The same handler as in the invoice grid: CostSelected finds its expense through the list
    // that is in use.
    list.OnSelectedRowChanged = Method(this, &TfrmMaliyetDagitim::CostSelected);
    list.OnNoRow = Method(this, &TfrmMaliyetDagitim::NoCost);
    list.OnExcludeDblClickList = Method(this, &TfrmMaliyetDagitim::FreeExcluded);
    list.OnDeleteAllGridRows = Method(this, &TfrmMaliyetDagitim::DeleteAllCosts);
}

void TfrmMaliyetDagitim::SetUpMovementList()
{
    TFrmMaliyetGrid& list = *FrmMaliyetGridHareket;
    TKorCompGrid& grid = *list.grid;
    // The entries follow TMovement. The hidden one with a title is mcLeft, which ShowLeftColumn
    // brings out; the last two, mcKey and mcKindValue, stay hidden.
    SetUpColumns(grid, list.Name(),
        {{0, 28}, {1257, 88}, {530, 60}, {1114, 136}, {943, 66}, {1122, 84}, {503, 82}, {500, 76}, {1575, 100},
            {501, 72, ndstMiktar}, {1128, 92, ndstTutar}, {3425, 92, ndstTutar}, {3656, 70, ndstMiktar}, {3426, 62},
            {.title = 3635, .width = 150, .kind = ndstMiktar, .hidden = true}, {40312, 88, ndstTutar},
            {.title = 0, .width = 0, .hidden = true}, {.title = 0, .width = 0, .hidden = true}},
        {mcShow, mcTakesPart, mcShare, mcStock, mcStockName, mcQuantity, mcNet, mcNumber, mcDate, mcCustomer,
            mcCustomerName});
    // No editors are set here: the one thing a user changes in a movement is whether it takes
    // part, and MovementDblClick does that.
    grid.OnCellLook = Method(this, &TfrmMaliyetDagitim::MovementLook);
    list.InitProperties();
    list.OnDblClick = Method(this, &TfrmMaliyetDagitim::MovementDblClick);
    list.OnGetFaturaInfo = Method(this, &TfrmMaliyetDagitim::MovementInvoice);
    list.OnDeleteRowInfo = Method(this, &TfrmMaliyetDagitim::MovementDelete);
    list.OnExcludeDblClickList = Method(this, &TfrmMaliyetDagitim::MovementExcluded);
    list.OnSelectGridCell = Method(this, &TfrmMaliyetDagitim::MovementSelectCell);
    list.OnDeleteAllGridRows = Method(this, &TfrmMaliyetDagitim::DeleteAllMovements);
}

// ---- How cells look

// The pointer at the current row, a green column of amounts and a picture to click on
static void CostLook(const TKorCompGrid& grid, int column, int row, int amounts, int key, int run, TCellLook& look)
{
    // Heading rows keep their normal look.
    if (row < grid.FixedRows())
        return;
    if (!column && row == grid.Row())
        look.icon = "go-next";
    if (column == amounts)
        look.background = kMoneyGreen;
    // The picture shows only where the key cell has text, so a blank row offers nothing to click.
    // Movements pass -1 for the run column, which no column matches.
    if (column == run && !grid.Cells(key, row).isEmpty())
        look.icon = "system-run";
}

void TfrmMaliyetDagitim::ExpenseLook(int column, int row, TCellLook& look)
{
    CostLook(*FrmMaliyetGridMasraf->grid, column, row, ecAmount, ecKey, ecRun, look);
    // The way of spreading stands in red below the heading.
    if (column == ecSpreading && row)
        look.color = clRed;
}

void TfrmMaliyetDagitim::FreeLook(int column, int row, TCellLook& look)
{
    // fcPlace serves as the key, so the picture appears once the typed amount has made an expense.
    CostLook(*FrmMaliyetSerbestGridMasraf->grid, column, row, fcAmount, fcPlace, fcRun, look);
}

void TfrmMaliyetDagitim::MovementLook(int column, int row, TCellLook& look)
{
    CostLook(*FrmMaliyetGridHareket->grid, column, row, mcShare, mcKey, -1, look);
    // A blank row has no text here and gets no tick box, instead of one that looks switched off.
    if (column == mcTakesPart && row && !look.text.isEmpty())
        look.tick = look.text == "E" ? tkOn : tkOff;
}

// ---- Expenses of invoices

static void ReadInvoice(const TKorCompGrid& grid, int kind, TBelgeBilgi& invoice)
{
    // Both grids are read with the ec numbers below, which holds only while number and customer
    // have the same place in both enums. The kind is at 16 in one and 18 in the other, so the
    // caller passes it.
    static_assert(int(ecNumber) == int(mcNumber) && int(ecCustomer) == int(mcCustomer));
    const int row = grid.Row();
    invoice = {grid.Cells(kind, row), grid.Cells(ecNumber, row), grid.Cells(ecCustomer, row)};
}

void TfrmMaliyetDagitim::ExpenseInvoice(TBelgeBilgi& invoice)
{
    ReadInvoice(*FrmMaliyetGridMasraf->grid, ecKindValue, invoice);
}

void TfrmMaliyetDagitim::ExpenseDblClick(TComponent*)
{
    // An empty list still has one blank row, and a double click there does nothing.
    if (!CurrentCost())
        return;
    if (const int column = FrmMaliyetGridMasraf->grid->Col(); column == ecShow)
        FrmMaliyetGridMasraf->FatDetayGoster();
    else if (column == ecRun)
        Distribute();
}

// Names the columns on which ExpenseDblClick has an action of its own.
void TfrmMaliyetDagitim::ExpenseExcluded(int column, bool& excluded) { excluded = column == ecShow || column == ecRun; }

void TfrmMaliyetDagitim::ExpenseDelete(int row)
{
    // A blank row gives key 0, and then there is nothing to delete from the voucher.
    if (const int key = FrmMaliyetGridMasraf->grid->Cells(ecKey, row).toInt())
        fEslestirmeYapi.DeleteItemByStharIncKeyNo(key);
}

void TfrmMaliyetDagitim::ExpenseCheck(TComponent*, int, int row, bool& allowed)
{
    // Refuses cells of a saved voucher and those of a blank row, which has no expense to take the
    // value.
    allowed = fActiveMode == amInsert && CostOfRow(row);
}

void TfrmMaliyetDagitim::ExpenseGet(TComponent*, int column, int row, const QString& text)
{
    if (column == ecAmount)
        neDagitilacakTutar->SetText(text);
    else
        cbDagitimTipi->SetItemIndex(FrmMaliyetGridMasraf->grid->Cells(ecSpreadingValue, row).toInt());
}

void TfrmMaliyetDagitim::ExpenseSet(TComponent*, int column, int row, QString& text)
{
    TMaliyetFisTra* cost = CostOfRow(row);
    if (!cost)
        return;
    if (column == ecAmount) {
        // What can still be spread is the net amount less what went out earlier. With 1000 net and
        // 400 spread before, 600 is left: typing 750 stores 600, and a negative number stores 0.
        const double rest = RoundToDecimals(cost->HizmetSthar.StharNetTut - cost->DagitilanMasraf, fNDS[ndstTutar]);
        const double typed = std::max(0.0, ParseAmount(neDagitilacakTutar->Text()));
        SetAmount(*cost, std::min(typed, rest));
        // Written from the expense and not from the editor, so the cell shows the capped amount.
        text = FormatNDSValue(cost->Tutar, fNDS[ndstTutar]);
    } else {
        SetSpreading(*cost, cbDagitimTipi->ItemIndex());
        FrmMaliyetGridMasraf->grid->SetCells(ecSpreadingValue, row, QString::number(cbDagitimTipi->ItemIndex()));
        text = DagitimTipiAdi(cost->DagitimTipi);
    }
}

// ---- Typed expenses

void TfrmMaliyetDagitim::FreeDblClick(TComponent*)
{
    const TKorCompGrid& grid = *FrmMaliyetSerbestGridMasraf->grid;
    // Tests the amount in the cell, since a typed row becomes an expense only with one. Distribute
    // makes the remaining checks.
    if (grid.Col() == fcRun && ParseAmount(grid.Cells(fcAmount, grid.Row())) > 0)
        Distribute();
}

void TfrmMaliyetDagitim::FreeExcluded(int column, bool& excluded) { excluded = column == fcRun; }

// The cells of a saved voucher are not edited, but a click on any of them shows the movements of its expense.
void TfrmMaliyetDagitim::FreeCheck(TComponent*, int, int, bool& allowed) { allowed = fActiveMode == amInsert; }

void TfrmMaliyetDagitim::FreeDelete(int row)
{
    // A row without an amount was never in the voucher, so only the grid loses it.
    if (const TMaliyetFisTra* cost = CostOfRow(row))
        fEslestirmeYapi.DeleteItemBySiraNo(cost->SiraNo);
}

void TfrmMaliyetDagitim::FreeGet(TComponent*, int column, int row, const QString& text)
{
    const TKorCompGrid& grid = *FrmMaliyetSerbestGridMasraf->grid;
    // An empty text would turn into 0, which is the first way of spreading, so emptiness is tested
    // before the number is used.
    const QString way = grid.Cells(fcSpreadingValue, row);
    switch (column) {
    // A row without a kind opens on the first entry, purchase.
    case fcKind: return cbBelgeTip->SetItemIndex(std::max(0, grid.Cells(fcKindValue, row).toInt()));
    case fcNumber: return neBelgeNo->SetText(text);
    case fcCustomer: return neCariKodu->SetText(text);
    case fcAmount: return neSerbestTutar->SetText(text);
    case fcSpreading: return cbSerbestDagitimTipi->SetItemIndex(way.isEmpty() ? -1 : way.toInt());
    }
}

void TfrmMaliyetDagitim::FreeSet(TComponent*, int column, int row, QString& text)
{
    TKorCompGrid& grid = *FrmMaliyetSerbestGridMasraf->grid;
    TMaliyetFisTra* cost = CostOfRow(row);  // null until the row has an amount
    switch (column) {
    case fcKind:
        text = cbBelgeTip->Text();
        // The number is stored in the row even without an expense; TakeFreeAmount reads it from
        // there later. The way of spreading is handled alike.
        grid.SetCells(fcKindValue, row, QString::number(cbBelgeTip->ItemIndex()));
        if (cost)
            cost->SerbestBelgeTipi = TSerbestBelgeTipi(cbBelgeTip->ItemIndex());
        break;
    case fcNumber:
        text = neBelgeNo->Text().trimmed();
        if (cost)
            cost->SerbestBelgeNo = text;
        break;
    case fcCustomer:
        text = neCariKodu->Text().trimmed();
        // The name is looked up again at each change of the code, so the two cells stay in step.
        grid.SetCells(fcCustomerName, row, CustomerName(text));
        if (cost)
            cost->SerbestCariKodu = text;
        break;
    case fcAmount: TakeFreeAmount(row, text); break;
    case fcSpreading:
        text = cbSerbestDagitimTipi->Text();
        grid.SetCells(fcSpreadingValue, row, QString::number(cbSerbestDagitimTipi->ItemIndex()));
        if (cost)
            SetSpreading(*cost, cbSerbestDagitimTipi->ItemIndex());
        break;
    }
}

// The amount makes the expense. Without one there is none.
void TfrmMaliyetDagitim::TakeFreeAmount(int row, QString& text)
{
    TKorCompGrid& grid = *FrmMaliyetSerbestGridMasraf->grid;
    // Without a kind no expense can be built. The text is left as it came and nothing is stored.
    if (grid.Cells(fcKindValue, row).isEmpty())
        return void(ShowMessageDialog(Msg(3576, "Choose purchase or sale first."), mkNotice));
    // Negative input counts as 0, which below means that there is no expense.
    const double amount = std::max(0.0, TextToFloat(neSerbestTutar->Text().trimmed()));
    text = FormatNDSValue(amount, fNDS[ndstTutar]);
    // A row that already has an expense keeps it, with its place and movements; SetAmount resets
    // the shares if the amount differs.
    if (TMaliyetFisTra* cost = CostOfRow(row); cost && amount > 0)
        return SetAmount(*cost, amount);
    else if (cost) {
        // An amount of 0 removes the expense. Its place is wiped from the row as well, so that
        // CostOfRow finds nothing there, and the movements shown were its own.
        fEslestirmeYapi.DeleteItemBySiraNo(cost->SiraNo);
        grid.SetCells(fcPlace, row, QString());
        FrmMaliyetGridHareket->ClearGrid();
    }
    if (amount <= 0)
        return;
    // The new place is one above the highest in use: after 1 and 3 comes 4. It starts at 1 because
    // CostOfRow reads 0 as no expense.
    int place = 1;
    for (const TMaliyetFisTra& each : fEslestirmeYapi.Masraflar)
        place = std::max(place, each.SiraNo + 1);
    TMaliyetFisTra& cost = fEslestirmeYapi.Masraflar.emplace_back();
    cost.SiraNo = place;
    cost.Tutar = amount;
    // Kind, number and customer may have been typed before the amount, when there was no expense
    // to take them, so they are collected from the cells now.
    cost.SerbestBelgeTipi = TSerbestBelgeTipi(grid.Cells(fcKindValue, row).toInt());
    cost.SerbestBelgeNo = grid.Cells(fcNumber, row);
    cost.SerbestCariKodu = grid.Cells(fcCustomer, row);
    // With no way chosen yet the expense keeps its initial value, where a converted empty text
    // would have picked the first way.
    if (const QString way = grid.Cells(fcSpreadingValue, row); !way.isEmpty())
        cost.DagitimTipi = TDagitimTipi(way.toInt());
    // Must come before CostSelected, which finds the new expense through this cell.
    grid.SetCells(fcPlace, row, QString::number(place));
    CostSelected(row);
}

QString TfrmMaliyetDagitim::CustomerName(const QString& code) const
{
    // One query per call, so ShowCosts runs one for each typed expense it lists.
    TXQuery customer;
    customer.RecSQL(Sql("Select CARI_ISIM From CASABIT Where CARI_KOD = %1", code));
    return customer.FieldByName("CARI_ISIM").AsString();
}

void TfrmMaliyetDagitim::rhbCariKoduClick(TComponent*)
{
    if (const auto row = ShowTablePicker({.table = cards::Customers.table,
            .columns = cards::Customers.columns,
            .caption = cards::Customers.caption}))
        neCariKodu->SetText(row->Key());
    // The focus returns to the code even if the picker was closed without a choice, so leaving the
    // cell still passes through neCariKoduExit.
    neCariKodu->SetFocus();
}

void TfrmMaliyetDagitim::neCariKoduExit(TComponent*)
{
    const QString code = neCariKodu->Text().trimmed();
    // An empty code may be left. One that is not in the customer table brings the focus back until
    // it is corrected or cleared.
    if (!code.isEmpty() && !TXQuery().RecSQL(Sql("Select 1 From CASABIT Where CARI_KOD = %1", code)))
        neCariKodu->SetFocus();
}

// ---- Movements

void TfrmMaliyetDagitim::MovementInvoice(TBelgeBilgi& invoice)
{
    ReadInvoice(*FrmMaliyetGridHareket->grid, mcKindValue, invoice);
}

void TfrmMaliyetDagitim::MovementExcluded(int column, bool& excluded)
{
    excluded = column == mcShow || column == mcTakesPart;
}

void TfrmMaliyetDagitim::MovementSelectCell(int column, int, bool& allowed)
{
    // Only ever takes permission away; other cells keep the answer the grid came with.
    if (fActiveMode == amReadOnly && column == mcTakesPart)
        allowed = false;
}

void TfrmMaliyetDagitim::MovementDblClick(TComponent*)
{
    TKorCompGrid& grid = *FrmMaliyetGridHareket->grid;
    const int row = grid.Row(), key = grid.Cells(mcKey, row).toInt();
    // A blank row has no key and so neither an invoice to open nor a movement to switch.
    if (!key)
        return;
    // Stands before the test for a saved voucher, so the invoice can be opened there too.
    if (grid.Col() == mcShow)
        return FrmMaliyetGridHareket->FatDetayGoster();
    TMaliyetFisTra* cost = CurrentCost();
    TMaliyetFisSthar* movement = cost ? cost->FindByStharIncKeyNo(key) : nullptr;
    if (grid.Col() != mcTakesPart || !movement || fActiveMode == amReadOnly)
        return;
    // Switches the movement in or out. Only this row is written again; the shares of the others
    // stay as they are until Distribute runs.
    movement->DagitimYapilacak = !movement->DagitimYapilacak;
    grid.SetCells(mcTakesPart, row, movement->DagitimYapilacak ? "E" : "H");
    grid.SetNumber(mcShare, row, movement->Tutar());
}

void TfrmMaliyetDagitim::MovementDelete(int row)
{
    // The grid shows the movements of the current expense, so the key is looked for in that one
    // alone.
    if (TMaliyetFisTra* cost = CurrentCost())
        cost->DeleteItemByStharIncKeyNo(FrmMaliyetGridHareket->grid->Cells(mcKey, row).toInt());
}

void TfrmMaliyetDagitim::DeleteAllMovements()
{
    // Empties the current expense only. The others keep their movements, and the expense itself
    // stays in the list.
    if (TMaliyetFisTra* cost = CurrentCost())
        cost->Hareketler.clear();
}
