// The form's line editor on its way over the rows of the grid.
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/ui/controls/given_up_field.h"
#include <QScopedValueRollback>

int TLineGrid::EditedRow() const
{
    return form.FAktifKalem ? rows.RowOf(form.FAktifKalem) : rows.RowOf(editor.stock);  // the empty one: a new line
}

// Hidden fields could not take the focus: what is not to be seen has no size.
void TLineGrid::PlaceEditor()
{
    const TLineCells& grid = *ncKalemGrid;
    PriceRowsInSight();
    const bool editing = form._KalemGrp->Contains(form.ActiveControl()) || !form.FGnlKalem.STra_KOD.isEmpty();
    const int row = EditedRow();
    TBounds strip;
    for (int col = 0; editing && col < int(columns.size()); col++)
        if (const TBounds cell = grid.CellRect(col, row); columns[size_t(col)].field && cell.w > 0) {
            strip = strip.w ? strip : cell;
            strip.w = std::min(cell.x + cell.w, grid.Width()) - strip.x;
        }
    const int focused = ColumnOf(form.ActiveControl());
    const auto* open = focused < 0 ? nullptr : dynamic_cast<TScrollBox*>(columns[size_t(focused)].field.get());
    if (open && strip.w)  // the descriptions unfold over the rows below
        strip.h = std::max(strip.h, open->Height());
    form._KalemGrp->SetBounds(grid.Left() + strip.x, grid.Top() + strip.y, strip.w, strip.h);
    for (int col = 0; col < int(columns.size()); col++) {
        const TColumn& column = columns[size_t(col)];
        if (!column.field)
            continue;
        const TBounds cell = strip.w ? grid.CellRect(col, row) : TBounds();
        const int button = column.picker && column.field->Focused() && cell.w ? cell.h : 0, left = cell.x - strip.x;
        column.field->SetBounds(left, 0, cell.w - button, column.field == open ? open->Height() : cell.h);
        if (column.picker)
            column.picker->SetBounds(left + cell.w - button, 0, button, cell.h);
    }
}

// Its line, its stock as if typed, or a new line.
bool TLineGrid::OpenRow(int row)
{
    const TWaitingPtr stock = rows.Stock(row);
    if (!stock)
        return row == rows.EmptyRow() || form.KalemGetir(rows.LineIndex(row), false);
    const QScopedValueRollback busy(editor.isSteered, true);
    const std::shared_ptr<const TGnlKalem> ticked = stock->ticked;
    editor.stock = stock;
    if (!form.Feed->TypeStock(stock->code))
        return false;
    if (ticked)
        form.Line->SetGoods(ticked->STra_GCMIK + ticked->Stra_Exportmik);
    return true;
}

bool TLineGrid::EditCell(int col, int row)
{
    if (row == rows.EmptyRow())  // a line begins with its stock
        col = ColumnOf(form.Kod);
    TWinControl* field = col >= 0 && col < int(columns.size()) ? columns[size_t(col)].field.get() : nullptr;
    if (!field || form.Kod->ReadOnly() || !LeaveEditor() || !OpenRow(row))
        return false;
    for (TWinControl* part : field->TabList())  // of a frame the first field in it
        if (part->TabStop && part->CanFocus() && part->Parent() == field)
            field = part;
    FocusAndSelect(field->CanFocus() ? field : form.Kod.get(), true);
    return field->Focused();
}

// As if Enter went on from field to field: each does its part of the line as it is left, and asks for what it needs.
// False: one kept the focus.
bool TLineGrid::StoreAsByEnter()
{
    editor.hasStored = false;
    for (TWinControl* field = editor.lastField ? editor.lastField.get() : form.Kod.get(); !editor.hasStored;) {
        field = form.FindNext(field, true);
        if (!field || !form._KalemGrp->Contains(field))
            field = form.KalemEkleDuzeltEdit;
        if (!field->SetFocus() || field == form.KalemEkleDuzeltEdit)
            break;
    }
    return editor.hasStored;
}

// A row that is left goes into the document; without a quantity its stock waits. False: it was refused.
bool TLineGrid::FinishRow()
{
    if (form.KalemQ->State() != dsInsert)
        return form.LeaveLine();
    const TGnlKalem& typed = form.FGnlKalem;
    if (typed.STra_KOD.isEmpty() || TextOf(form.Kod).isEmpty())
        return true;
    if (form.Line->Goods() != 0 || TEditedRow{*form.KalemQ}.Number("STHAR_GCMIK2") != 0)
        return StoreAsByEnter();
    const TWaitingStock stock{typed.STra_KOD, typed.MALADI};
    if (editor.stock)
        *editor.stock = stock;
    else
        rows.Add(stock);
    ShowRows();
    return true;
}

// What stands in the editor is given up unchecked.
void TLineGrid::DropEditor()
{
    const QScopedValueRollback busy(editor.isSteered, true);
    {
        const TGivenUpField left(form._KalemGrp->Contains(form.ActiveControl()) ? form.ActiveControl() : nullptr);
        editor.stock = editor.next = nullptr;
        form.StartNewLine();
        ncKalemGrid->SetFocus();
    }
    form.KalemOkumalari(false);
    PlaceEditor();
}

void TLineGrid::ncKalemGridEnter(TComponent*)
{
    if (editor.isSteered || !form.KalemQ->Active())
        return;
    const int col = ncKalemGrid->Col(), row = ncKalemGrid->Row();
    if (!FinishRow())
        return;
    DropEditor();
    ncKalemGrid->MoveTo(col, row);
}

bool TLineGrid::LeaveEditor()
{
    const bool inCode = form.Kod->Focused();
    ncKalemGrid->ClearActiveControl();
    if (!ncKalemGrid->SetFocus() && inCode && !form.Kod->Focused())  // a stock that is found leads on to its quantity
        ncKalemGrid->SetFocus();
    return ncKalemGrid->Focused();
}
