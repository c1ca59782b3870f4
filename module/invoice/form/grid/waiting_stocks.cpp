// Stocks that wait in the grid: lists of them come in, are ticked, and become lines.
#include "module/core/sql/literals.h"
#include "module/invoice/dialogs/lines/supplier_dialog.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"

void TLineGrid::AddStockRows(const QString& condition)
{
    if (!LeaveEditor())
        return;
    const int first = rows.EmptyRow();
    TXQuery stocks;
    stocks.RecSQL("Select STOK_KODU,STOK_ADI From STSABIT Where " + condition + " Order By STOK_KODU");
    for (; !stocks.Eof(); stocks.Next())
        rows.Add({.code = stocks.Fields(0).AsString(), .name = stocks.Fields(1).AsString()});
    ShowRows();
    if (rows.EmptyRow() == first)
        ShowMessageDialog(Msg(22600, "No stock was found."), mkNotice);
    else
        ncKalemGrid->MoveTo(ColumnOf(form.Miktar), first);
}

void TLineGrid::tbSearchClick(TComponent*)
{
    const QString supplier = LeaveEditor() ? TfrmGridKisit::Ask(&form, GnlFat->Ust.Cari.Kod) : QString();
    if (!supplier.isEmpty())
        AddStockRows(Sql("SATICI_KODU = %1", supplier));
}

// A ticked stock shows the price that the editor finds for it, and the defaults.
void TLineGrid::Tick(const TWaitingPtr& stock)
{
    const int row = rows.RowOf(stock);
    if (stock->ticked)
        stock->ticked.reset();
    else if (!form.Kod->ReadOnly() && OpenRow(row)) {
        const int left = ncKalemGrid->LeftCol();
        stock->ticked = std::make_shared<TGnlKalem>(form.Line->Record());
        DropEditor();
        ncKalemGrid->SetLeftCol(left);
        ncKalemGrid->MoveTo(SelectColumn, row);
    }
    RebuildGrid();
}

std::vector<TWaitingPtr> TLineGrid::TickedStocks() const
{
    std::vector<TWaitingPtr> ticked;
    for (int row = TEntryRows::FirstRow; row < rows.EmptyRow(); row++)
        if (const TWaitingPtr stock = rows.Stock(row); stock && stock->ticked)
            ticked.push_back(stock);
    return ticked;
}

bool TLineGrid::SaveTickedStocks() { return LeaveEditor() && SaveStocks(TickedStocks()); }

bool TLineGrid::LeavePage() { return TickedStocks().empty() || SaveTickedStocks(); }

// Price and discounts of a ticked stock, where the editor finds none.
static void FillEmptyTerms(const TEditedRow& edited, const TGnlKalem& line)
{
    const std::pair<const char*, double> terms[] = {{"STHAR_BF", line.STra_BF}, {"STHAR_SATISK", line.STra_SatIsk},
        {"STHAR_SATISK2", line.STra_SatIsk2}, {"STRA_SATISK3", line.STra_SatIsk3}, {"STRA_SATISK4", line.STra_SatIsk4},
        {"STRA_SATISK5", line.STra_SatIsk5}, {"STRA_SATISK6", line.STra_SatIsk6}};
    for (const auto& [column, value] : terms)
        if (value != 0 && edited.Number(column) == 0)  // a default that was typed
            edited.Type(column, value);
}

bool TLineGrid::SaveStocks(const std::vector<TWaitingPtr>& chosen)
{
    std::vector<TFedLine> lines;
    for (const TWaitingPtr& stock : chosen) {
        const std::shared_ptr<const TGnlKalem> line = stock->ticked;
        const double quantity = line ? line->STra_GCMIK + line->Stra_Exportmik : 0;
        if (quantity == 0) {
            EditCell(ColumnOf(form.Miktar), rows.RowOf(stock));
            form.RefuseField(form.Miktar, 22601);
            return false;
        }
        lines.push_back({.stock = line->STra_KOD, .quantity = quantity, .overwrite = [line](const TEditedRow& edited) {
                             FillEmptyTerms(edited, *line);
                         }});
    }
    if (lines.empty())
        return true;
    const bool added = form.Feed->Add(lines);
    DropEditor();
    if (!added) {
        ncKalemGrid->MoveTo(ColumnOf(form.Kod), rows.RowOf(chosen[size_t(std::max(form.Feed->Refused(), 0))]));
        return false;
    }
    for (const TWaitingPtr& stock : chosen)
        rows.Remove(stock);
    form.Perform(ToEntryForm::RefreshStatus);
    return true;
}
