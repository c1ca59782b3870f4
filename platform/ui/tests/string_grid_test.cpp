/*
 * Drives a string grid through a form with keys and mouse, and checks the selected cell,
 * scrolling, column moves, sizes, drawing and row changes. Mouse positions and expected bounds are
 * worked out from columns 64 wide and rows 22 high. Row 0 and column 0 hold titles and are not
 * reached by the keys. The steps build on each other: most start from the selection, top row and
 * column order left by the one before, so a new step must put back what it changes.
 */
#include "platform/ui/grid/string_grid.h"
#include "platform/base/check.h"
#include "platform/ui/form.h"

struct TProbeForm : TForm {
    TProbeForm() : TForm(nullptr, "Probe") {}
    Ctl<TStringGrid> Grid{this, "Grid", {.click = ON(GridClick)}};
    void GridClick(TComponent*) { clicks++; }
    // Refuses column 2 and allows the rest, which MoveTo and UserClick are tested against.
    void GridSelect(TComponent*, int col, int, bool& allowed) { allowed = col != 2; }
    void GridLook(int, int row, TCellLook& look) { look.bold = row == 3; }
    int clicks = 0;
};

int main()
{
    auto* form = TForm::New<TProbeForm>();
    TStringGrid& grid = *form->Grid;
    grid.SetBounds({0, 0, 340, 22 * 6});  // all columns beside the scroll bar, the titles and five rows
    grid.SetRowCount(101);
    grid.SetCells(1, 3, "üç");
    grid.SetObjects(1, 3, form);
    grid.OnCellLook = Method(form, &TProbeForm::GridLook);
    CHECK(grid.Look(1, 3).text == "üç" && grid.Look(1, 3).bold && !grid.Look(1, 4).bold);
    // Reading outside the grid gives an empty text, but writing there raises.
    CHECK(grid.Cells(1, 500).isEmpty());
    CHECK_RAISES(std::out_of_range, grid.SetCells(9, 1, "x"));

    CHECK(grid.SetFocus());
    // Each move starts where the last one ended. A page is five rows: from row 2 VK_NEXT goes to
    // 7, and the top becomes 3 so that 7 is the last row shown. The ends hold: Down stays at row
    // 100 and Left at column 1.
    struct {
        uint16_t key;
        unsigned shift;
        int col, row, top;
    } const moves[] = {{VK_DOWN, 0, 1, 2, 1}, {VK_NEXT, 0, 1, 7, 3}, {VK_UP, 0, 1, 6, 3}, {VK_END, ssCtrl, 4, 100, 96},
        {VK_DOWN, 0, 4, 100, 96}, {VK_PRIOR, 0, 4, 95, 95}, {VK_HOME, 0, 1, 95, 95}, {VK_LEFT, 0, 1, 95, 95},
        {VK_HOME, ssCtrl, 1, 1, 1}};
    for (const auto& move : moves) {
        form->Key(move.key, move.shift);
        CHECK(grid.Col() == move.col && grid.Row() == move.row && grid.TopRow() == move.top);
    }
    // A title is dragged to the front: keys and mouse follow what is shown, cells keep their numbers.
    grid.ColMoving = true;
    // Column 3 is dropped on the place of column 1, giving the order 0, 3, 1, 2, 4. Left from
    // column 1 therefore leads to column 3.
    grid.Press(3 * 64 + 30, 10, 0);
    grid.Lift(64 + 30, 10);
    int col = -1, row = -1;
    CHECK(grid.MouseToCell(64 + 30, 30, col, row) && col == 3 && grid.CellRect(1, 1).x == 2 * 64);
    form->Key(VK_LEFT);
    CHECK(grid.Col() == 3 && grid.Cells(1, 3) == "üç");
    grid.MoveCol(3, 3);
    grid.SetCol(1);

    grid.OnSelectCell = Method(form, &TProbeForm::GridSelect);
    const int before = form->clicks;
    CHECK(!grid.MoveTo(2, 1) && grid.Col() == 1 && form->clicks == before);
    grid.UserClick(3, 2);
    CHECK(grid.Col() == 3 && form->clicks == before + 1);
    // A press on the title column moves to row 4 only with RowSelect; the column stays 3 in both
    // cases.
    for (const bool wholeRow : {false, true}) {
        grid.RowSelect = wholeRow;
        grid.Press(5, 22 * 4 + 5, 0);  // beside the cells
        CHECK(grid.Row() == (wholeRow ? 4 : 2) && grid.Col() == 3);
    }

    grid.SetTopRow(50);
    CHECK(grid.MouseToCell(70, 30, col, row) && col == 1 && row == 50);
    CHECK(grid.MouseToCell(10, 10, col, row) && col == 0 && row == 0);
    // The edge lies at 128 and is caught 2 pixels beside it, even with ColMoving on. The width
    // follows the mouse from the column's left side: 148 - 64 = 84.
    grid.Press(130, 5, 0);  // the edge of a title drags the column wider
    grid.Drag(148, 5);
    grid.Lift(148, 5);
    CHECK(grid.ColWidths(1) == 84 && grid.CursorAt(150, 5) == crSizeWE);
    grid.SetColWidths(1, 64);
    // Row 52 is the third below the titles when the top row is 50, so y is 3 * 22 = 66.
    const TBounds cell = grid.CellRect(3, 52);
    CHECK(cell.x == 192 && cell.y == 66 && cell.w == 64 && cell.h == 22);
    CHECK(!grid.CellRect(1, 49).w && grid.CellRect(1, 0).h == 22);

    int cells = 0;
    TBounds last;
    grid.Draw([&](const TBounds& at, const TCellLook&) {
        cells++;
        last = at;
    });
    // Just the visible cells are drawn, six rows of five, ending with the one at the bottom right.
    CHECK(cells == 6 * 5 && last.x == 256 && last.y == 110);

    grid.SetTopRow(1);
    grid.SetCells(2, 3, "kısa");
    grid.SetCells(3, 3, "sütununa sığmayan bir açıklama");
    // A hint appears only for a text too long for its cell.
    CHECK(grid.HintAt(64 * 3 + 5, 22 * 3 + 5) == grid.Cells(3, 3) && grid.HintAt(64 * 2 + 5, 22 * 3 + 5).isEmpty());

    grid.SetTopRow(96);
    grid.SetHeight(grid.Height() + 10 * 22);  // a window grows as it opens: no room below the last row stays empty
    // Fifteen rows now fit, so the top moves back to 100 - 14 = 86.
    CHECK(grid.TopRow() == 86);
    grid.SetHeight(grid.Height() - 10 * 22);
    grid.SetTopRow(1);

    // Row 3 takes its objects along to row 5, and deleting row 1 then shifts it to 4.
    grid.MoveRow(3, 5);
    CHECK(grid.Cells(1, 5) == "üç" && grid.Objects(1, 5) == form);
    grid.DeleteRow(1);
    CHECK(grid.Cells(1, 4) == "üç");
    grid.SetRowCount(3);
    CHECK(grid.Row() == 2 && grid.TopRow() <= 2);
    form->Free();
    return failures;
}
