/*
 * Keeps the rows of a cost grid in step with the form that fills it. Double clicks and the Delete
 * key work on marks kept as row colours, and marked rows leave through DeleteRow, which tells the
 * form before the grid changes. fActiveRow holds the row reported last, so that moving within a
 * row is not reported again. The grid keeps one data row even when nothing is left.
 */
#include "module/costing/dialogs/distribution/cost_grids.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/form_helpers.h"
#include "platform/ui/loss_question.h"

TMaliyetGridFrame::TMaliyetGridFrame(TComponent* owner, const char* name, const char* gridName)
    : TFrame(owner, name), grid(this, gridName, {.align = alClient})
{
    grid->SetPopupMenu(pmActions);
    grid->SetRowCount(2);
    grid->OnDblClick = Method(this, &TMaliyetGridFrame::GridDblClick);
    grid->OnKeyDown = Method(this, &TMaliyetGridFrame::GridKeyDown);
    grid->OnSelectCell = Method(this, &TMaliyetGridFrame::GridSelectCell);
}

void TMaliyetGridFrame::SelectedRowChanged(int row)
{
    fActiveRow = row;
    OnSelectedRowChanged(row);
}

void TMaliyetGridFrame::SetEditor(int column, TWinControl* editor)
{
    // Callers count the fixed columns, SetColumnControl does not: with one fixed column, 3 becomes
    // 2.
    grid->SetColumnControl(column - grid->FixedCols(), editor);
    editor->OnExit = Method(this, &TMaliyetGridFrame::EditorExit);
}

// ---- Rows that go

void TMaliyetGridFrame::ClearGrid()
{
    grid->SetRowColor(0, cpDisable);
    grid->ClearAllLines();
}

void TMaliyetGridFrame::CompactRows()
{
    if (grid->RowCount() > 2)
        grid->SetRowCount(grid->RowCount() - 1);
}

void TMaliyetGridFrame::DeleteAllRows()
{
    // The form hears of it first, while the rows can still be read.
    OnDeleteAllGridRows();
    ClearGrid();
    OnNoRow();
    SelectedRowChanged(grid->FixedRows());
}

void TMaliyetGridFrame::DeleteRow(int row)
{
    OnDeleteRowInfo(row);
    // The last data row is emptied instead of removed, and OnNoRow tells the form that nothing is
    // left.
    if (grid->DataRowCount() > 1)
        grid->DeleteRow(row);
    else {
        grid->ClearRow(row);
        OnNoRow();
    }
    // The row below has moved up to this index. If the bottom one went, the new bottom row is
    // reported: deleting row 4 of rows 0 to 4 reports 3.
    SelectedRowChanged(std::min(row, grid->RowCount() - 1));
}

void TMaliyetGridFrame::DeleteSelectedRows()
{
    for (int row = grid->FixedRows(); row < grid->RowCount(); row++)
        if (grid->SetRowColor(row, cpCheck)) {
            // The mark must go before the row does. A single remaining row is just cleared, and
            // since the index steps back to look at what moved up, a mark that stayed would bring
            // the loop to it again and again.
            grid->SetRowColor(row, cpDisable);
            DeleteRow(row);
            row--;
        }
}

// ---- What the user does

void TMaliyetGridFrame::GridDblClick(TComponent* sender)
{
    const int row = grid->Row(), column = grid->Col();
    if (row >= grid->FixedRows()) {
        if (BelongsToControl(column))
            return;
        bool excluded = false;
        OnExcludeDblClickList(column, excluded);
        // Asking with cpCheck tells whether the row is marked; the other two values set or take
        // the mark, so a second double click undoes the first.
        if (!excluded)
            grid->SetRowColor(row, grid->SetRowColor(row, cpCheck) ? cpDisable : cpEnable);
    }
    OnDblClick(sender);
}

void TMaliyetGridFrame::GridKeyDown(TComponent*, uint16_t& key, unsigned shift)
{
    if (key == VK_DELETE && !shift && !ReadOnly
        && ShowMessageDialog(Msg(3399, "Delete the marked rows?"), mkYesNoLoss) == mrYes) {
        bool marked = false;
        for (int row = grid->FixedRows(); row < grid->RowCount(); row++)
            marked = marked || grid->SetRowColor(row, cpCheck);
        // Without a mark the cursor's row is marked, so that the same deletion serves both cases.
        if (!marked && grid->Row() >= grid->FixedRows())
            grid->SetRowColor(grid->Row(), cpEnable);  // that of the cursor
        DeleteSelectedRows();
    }
}

void TMaliyetGridFrame::GridSelectCell(TComponent*, int column, int row, bool& allowed)
{
    // The form may refuse the cell; a refused move leaves fActiveRow as it was.
    OnSelectGridCell(column, row, allowed);
    if (allowed && row != fActiveRow)
        SelectedRowChanged(row);
}

// ---- The invoice

void TFrmMaliyetGrid::FatDetayGoster() const
{
    TBelgeBilgi invoice;
    OnGetFaturaInfo(invoice);
    // The number stays empty if no handler fills it in, and then no invoice opens.
    if (!invoice.No.isEmpty())
        FaturaDetayGoster(invoice.Kod, invoice.No, invoice.CariKod, false, -1, -1, nullptr);
}
