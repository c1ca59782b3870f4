/*
 * Lets the user spread the quantity of a stock line over cells and hands back the resulting moves.
 * The constructor takes the proposal from ProposeCells and shows one grid row for each cell; what
 * is typed goes back into that vector, and both the check and the result are computed from it, not
 * from the texts of the grid. OK closes the window only while Fault is empty. At load the file
 * registers three functions for other modules: asking for cells, asking about a cancellation, and
 * writing the moves.
 */
#include "suite/cells/cells_form.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

static QString SideName(QChar gc) { return gc == 'C' ? Msg(22411, "Picking") : Msg(22412, "Placement"); }

TCellsForm::TCellsForm(const TCellQuestion& question)
    : TKorForm(nullptr, "frmDinamikDepo", {.width = 660, .height = 400}), asked(question), cells(ProposeCells(question))
{
    SetCaption(Msg(22413, "Cells") + " - "
        + (asked.from && asked.into ? Msg(22414, "Transfer") : SideName(asked.from ? 'C' : 'G')));
    Stok->SetCaption(
        (asked.stock + ' ' + asked.variant).trimmed() + ",  " + Msg(501, "Quantity") + ": " + Quantity(asked.quantity));
    Durum->SetSimplePanel(true);
    Miktar->SetVisible(false);
    btnIptal->Cancel = true;
    btnIptal->ModalResult = mrCancel;

    TKorCompGrid& grid = *Hucreler;
    grid.SetFixedCols(0);
    const std::pair<QString, int> columns[] = {{Msg(22415, "Operation"), 90}, {Msg(508, "Warehouse code"), 95},
        {Msg(22416, "Cell"), 100}, {Msg(731, "Description"), 170}, {Msg(416, "Balance"), 85},
        {Msg(501, "Quantity"), 85}};
    // TColumn is the index into both columns and the texts below, so the three lists must keep one
    // order. Only the quantity can be edited.
    for (int col = cSide; col <= cQuantity; col++)
        grid.AddColumn(columns[col].first, columns[col].second, col >= cBalance ? taRightJustify : taLeftJustify)
            .ColEnabled = col == cQuantity;
    grid.SetColumnControl(cQuantity, Miktar);
    grid.OnGetDataValue = Method(this, &TCellsForm::HucrelerGetDataValue);
    grid.OnSetDataValue = Method(this, &TCellsForm::HucrelerSetDataValue);
    grid.OnCellDone = Method(this, &TCellsForm::HucrelerCellDone);
    // The grid keeps one data row even without cells. That row has no element in the vector, so
    // the handlers below compare the row with cells.size() first.
    grid.SetDataRowCount(std::max(int(cells.size()), 1));
    for (int row = 1; const TCellChoice& cell : cells) {
        const QString texts[] = {SideName(cell.move.gc), QString::number(cell.depot), cell.move.cell, cell.name,
            Quantity(cell.balance), Quantity(cell.move.quantity)};
        for (int col = cSide; col <= cQuantity; col++)
            grid.SetCells(col, row, texts[col]);
        row++;
    }
    ShowFault();
}

// One key takes a proposal that fits.
void TCellsForm::DoShow()
{
    TKorForm::DoShow();
    Hucreler->SelectAndFocusCell(1, cQuantity);
    if (Fault().isEmpty())
        btnTamam->SetFocus();
}

QString TCellsForm::Quantity(double value) const
{
    return value == 0 ? QString() : FormatAmount(value, {.decimals = asked.decimals});
}

// Cells left at zero are dropped, so the result may be empty.
TCellMoves TCellsForm::Chosen() const
{
    TCellMoves moves;
    for (const TCellChoice& cell : cells)
        if (cell.move.quantity > 0)
            moves.push_back(cell.move);
    return moves;
}

// Picking is checked cell by cell, then the sum of each side. Differences are rounded to 8
// decimals, or the binary remainder of 0.1 + 0.2 - 0.3 would count as a fault.
QString TCellsForm::Fault() const
{
    for (const TCellChoice& cell : cells)
        if (cell.move.gc == 'C' && RoundToDecimals(cell.balance - cell.move.quantity, 8) < 0)
            return Msg(22410, "Cell %1 does not hold enough of the").arg(cell.move.cell);
    // A side whose depot is 0 takes no part in the movement and is skipped. A sum of zero is
    // written out, as Quantity would give an empty text.
    for (const auto& [depot, gc] : {std::pair<int, QChar>{asked.from, 'C'}, {asked.into, 'G'}})
        if (const double sum = Chosen().Sum(gc); depot && RoundToDecimals(sum - asked.quantity, 8) != 0)
            return Msg(22417, "%1: the cells add up to %2, the line has")
                .arg(SideName(gc), sum == 0 ? QString("0") : Quantity(sum), Quantity(asked.quantity));
    return {};
}

void TCellsForm::HucrelerGetDataValue(TComponent*, int, int, const QString& text)
{
    Miktar->SetText(text);
    Miktar->SelectAll();
}

void TCellsForm::HucrelerSetDataValue(TComponent*, int col, int row, QString& text)
{
    if (size_t(row) > cells.size())
        return text.clear();
    double& quantity = cells[size_t(row - 1)].move.quantity;
    // With two decimals 1.23456 is shown as 1.23; leaving the field at 1.23 gives the same text,
    // so 1.23456 stays. A negative entry counts as 0.
    if (const double typed = std::max(Miktar->AsFloat(), 0.0); Quantity(typed) != Hucreler->Cells(col, row))
        quantity = typed;  // else it keeps the decimals that are not shown
    text = Quantity(quantity);
    ShowFault();
}

// Goes down the column: with three cells, rows 1 and 2 lead to the next row and row 3 to the OK
// button.
void TCellsForm::HucrelerCellDone(int col, int row)
{
    if (size_t(row) < cells.size())
        Hucreler->SelectAndFocusCell(row + 1, col);
    else
        btnTamam->SetFocus();
}

void TCellsForm::btnTamamClick(TComponent*)
{
    Hucreler->ClearActiveControl();
    if (const QString fault = Fault(); !fault.isEmpty())
        ShowMessageDialog(fault, mkNotice);
    else
        ModalResult = mrOk;
}

// ---- Exports

static std::optional<TCellMoves> AskCells(TBasisClass&, const TCellQuestion& question)
{
    const std::unique_ptr<TCellsForm, void (*)(TCellsForm*)> window(
        TForm::New<TCellsForm>(question), [](TCellsForm* form) { form->Free(); });
    // No value means cancelled, which callers can tell from an empty list of moves.
    return window->ShowModal() == mrOk ? std::optional(window->Chosen()) : std::nullopt;
}

// A cell that depends on these rows rules the cancellation out, so the question is asked only
// where there is none.
static bool AskCancellation(TBasisClass&, const QString& number, const QList<int>& rows)
{
    const QString cell = CellDependingOn(rows);
    if (cell.isEmpty())
        return ShowMessageDialog(Msg(22418, "Cancel the placement and picking of all").arg(number), mkYesNoLoss)
            == mrYes;
    ShowMessageDialog(Msg(22419, "The goods in cell %1 were picked since:").arg(cell), mkNotice);
    return false;
}

static const bool cellsRegistered = [] {
    RegisterExport<cell_library::Ask>(cell_library::Name, "OpenDinamikDepoForFatura", AskCells);
    RegisterExport<cell_library::Cancel>(cell_library::Name, "OpenDinamikDepoIptalForFatura", AskCancellation);
    RegisterExport<cell_library::Write>(cell_library::Name, "DinamikDepoYaz", WriteCellMoves);
    return true;
}();
