#include "module/ui/grids/hosting_grid.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/form.h"
#include "platform/ui/controls/list.h"

struct TProbeForm : TForm {
    TProbeForm() : TForm(nullptr, "ProbeForm") {}
    Ctl<TEdit> Once{this, "Once"};
    Ctl<TKorCompGrid> Grid{this, "Grid", {.dblclick = ON(GridDblClick)}};
    Ctl<TEdit> Kod{this, "Kod", {.exit = ON(KodExit)}};
    Ctl<TComboBox> Birim{this, "Birim"};
    void FormCreate(TComponent* sender) override
    {
        Grid->SetBounds(10, 20, 400, 200);
        for (auto title : {"Kod", "Ad", "Gizli", "Birim"})
            Grid->AddColumn(title, 80);
        Grid->StrColumns(1).ColEnabled = false;
        Grid->StrColumns(2).SetColVisible(false);
        Grid->SetRowCount(4);
        Grid->SetColumnControl(0, Kod);
        Grid->SetColumnControl(3, Birim);
        Birim->Items.SetText("ADET\nKG");
        Grid->OnGetDataValue = Method(this, &TProbeForm::Get);
        Grid->OnSetDataValue = Method(this, &TProbeForm::Set);
        Grid->OnCheckDataValue = Method(this, &TProbeForm::Check);
        TForm::FormCreate(sender);
    }
    void Get(TComponent*, int col, int, const QString& value)
    {
        col == 1 ? Kod->SetText(value) : Birim->SetText(value);
    }
    void Set(TComponent*, int col, int, QString& value) { value = col == 1 ? Kod->Text() : Birim->Text(); }
    void Check(TComponent*, int, int row, bool& allowed) { allowed = row != 3; }
    void KodExit(TComponent*)
    {
        exits++;
        if (Kod->Text() == "kalsın")
            Kod->SetFocus();
    }
    void GridDblClick(TComponent*) { doubles++; }
    void AddLine(TComponent*) { Grid->AddNewLine(); }
    int exits = 0, doubles = 0;
};

int main()
{
    auto* form = TForm::New<TProbeForm>();
    form->Show();
    TKorCompGrid& grid = *form->Grid;
    CHECK(!form->Kod->Visible());

    // Keys pass over closed and hidden columns; Space is a double click and opens the control exactly over its cell.
    grid.SetFocus();
    form->Key(VK_RIGHT);
    CHECK(grid.Col() == 4);
    form->Key(VK_LEFT);
    CHECK(grid.Col() == 1);
    form->Type("A1");
    CHECK(form->Kod->Visible() && form->Kod->Text() == "A1" && form->Kod->Left() == 10 + 64
        && form->Kod->Top() == 20 + 22 && form->Kod->Width() == 80);
    form->Key(VK_RETURN);  // stores and goes to the next cell with a control
    CHECK(grid.Cells(1, 1) == "A1" && !form->Kod->Visible() && grid.Focused() && grid.Col() == 4 && grid.Row() == 1
        && form->exits == 1);
    form->Key(VK_F2);
    CHECK(form->Birim->Focused());
    form->Birim->UserSelect(1);
    form->Key(VK_TAB);
    CHECK(grid.Cells(4, 1) == "KG" && grid.Col() == 1 && grid.Row() == 2);

    form->Type("B2");
    form->Key(VK_ESCAPE);  // nothing is written, nothing is checked
    CHECK(grid.Cells(1, 2).isEmpty() && grid.Focused() && grid.Row() == 2 && form->exits == 1);
    form->Type("A2");
    form->Key(VK_UP);  // stores, and goes where it leads
    CHECK(grid.Cells(1, 2) == "A2" && !form->Kod->Visible() && grid.Row() == 1 && grid.Col() == 1);
    form->Key(VK_DOWN);
    form->Type("B2");
    form->Once->SetFocus();  // leaving the grid altogether stores
    CHECK(grid.Cells(1, 2) == "B2" && !form->Kod->Visible() && form->Once->Focused());
    grid.SetCells(1, 2, "");
    grid.SetFocus();
    form->Type("B2");
    grid.Press(64 + 5, 22 * 3 + 5, 0);  // another cell of the grid stores first
    CHECK(grid.Cells(1, 2) == "B2" && grid.Row() == 3);
    form->Type("C3");
    CHECK(grid.Cells(1, 3).isEmpty() && !form->Kod->Visible());  // refused
    form->Key(VK_RETURN);                                        // and passed over, as after the last cell before it
    CHECK(grid.Col() == 1 && grid.Row() == 1);
    grid.SetRow(2);
    form->Type("kalsın");
    form->Key(VK_RETURN);  // its own exit handler keeps the focus
    CHECK(form->Kod->Focused() && grid.Cells(1, 2) == "B2");
    form->Key(VK_ESCAPE);

    grid.SetTextFromOutside("P9");  // a picker writes through the control
    CHECK(grid.Cells(1, 2) == "P9" && grid.Col() == 4);
    TClipboard::SetAsText("  KG ");
    form->Key('V', ssCtrl);
    CHECK(form->Birim->Focused() && form->Birim->Text() == "KG");
    form->Key(VK_ESCAPE);
    TClipboard::SetAsText("S1\t-\tADET\nS2\t-\tKG\nS3\t-\tKG\nS4\t-\tKG\n");
    grid.MoveTo(1, 1);
    grid.OnAddLine = Method(form, &TProbeForm::AddLine);
    // The form adds one line. Closed columns are passed over and the third row is refused: the user reads both.
    CHECK_RAISES(EKorvanWarning, form->Key('V', ssCtrl));
    CHECK(grid.Cells(1, 1) == "S1" && grid.Cells(4, 2) == "KG" && grid.Cells(1, 3).isEmpty() && grid.RowCount() == 5
        && grid.Cells(1, 4) == "S4");
    grid.DeleteRow(4);
    grid.SetCells(1, 1, "A1");
    grid.SetCells(4, 1, "KG");
    grid.SetCells(1, 2, "P9");
    CHECK_RAISES(std::invalid_argument, grid.SetColumnControl(0, &grid));
    form->Kod->Free();
    CHECK(!grid.FindColumnControl(1));

    // Marks belong to the texts of a row.
    grid.SetCells(1, 3, "P9");
    grid.SetCells(4, 2, "");
    CHECK(grid.SetRowColor(2, cpEnable) && !grid.SetRowColor(2, cpEnable) && grid.SetRowColor(3, cpCheck));
    CHECK(grid.Look(1, 3).color == grid.SelectedRowColor && grid.Look(1, 1).color == clDefault);
    grid.SetCells(1, 3, "P8");
    CHECK(!grid.SetRowColor(3, cpCheck) && grid.SetRowColor(0, cpDisable) && !grid.SetRowColor(0, cpDisable));
    grid.SetRow(2);
    grid.RemoveActiveLine();
    CHECK(grid.DataRowCount() == 2 && grid.Cells(1, 2) == "P8");
    grid.ClearAllLines();
    CHECK(grid.DataRowCount() == 1 && grid.Cells(1, 1).isEmpty());

    // A list without rows stands on its titles, which nobody types into.
    grid.SetCol(4);
    grid.SetDataRowCount(0);
    grid.SetFocus();
    form->Type("K");
    CHECK(!grid.ActiveControl());
    form->Free();
    return failures;
}
