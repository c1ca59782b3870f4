// Texts in rows and columns, with an object beside every cell. Row 0 holds the titles and counts.
// The grid knows its sizes, its current cell and what it has scrolled to; a renderer only draws and reports the mouse.
#pragma once
#include "platform/ui/grid/custom_grid.h"

class TStringGrid : public TCustomGrid {
public:
    explicit TStringGrid(TComponent* owner, const char* name = "");
    const TPropTable& PropTable() const override;

    int ColCount() const { return int(widths.size()); }
    virtual void SetColCount(int count);
    int RowCount() const { return int(rows.size()); }
    void SetRowCount(int count);  // new rows are empty; the current row stays inside
    // title cells at the left and at the top: never current, never scrolled
    int FixedCols() const { return fixedCols; }
    void SetFixedCols(int count);
    int FixedRows() const { return fixedRows; }
    void SetFixedRows(int count);
    int DefaultColWidth = 64;  // of columns that come later

    virtual QString Cells(int col, int row) const;  // empty outside the grid
    void SetCells(int col, int row, const QString& text);
    void* Objects(int col, int row) const;
    void SetObjects(int col, int row, void* object);
    QStringList Rows(int row) const;
    void SetRows(int row, const QStringList& texts);  // drops the objects of the row
    void ClearRow(int row) { SetRows(row, {}); }
    void InsertRow(int at);
    void DeleteRow(int row);
    void MoveRow(int from, int to);

    int ColWidths(int col) const { return widths.at(size_t(col)); }
    void SetColWidths(int col, int width);  // below 0: hidden
    // A column keeps its number wherever it is shown.
    int ColAt(int place) const { return size_t(place) < order.size() ? order[size_t(place)] : place; }
    int PlaceOf(int col) const;
    void MoveCol(int col, int place);  // fixed columns stay
    int DefaultRowHeight() const { return rowHeight; }
    void SetDefaultRowHeight(int height);

    int Row() const { return current.row; }
    int Col() const { return current.col; }
    void SetRow(int row) { MoveTo(current.col, row); }
    void SetCol(int col) { MoveTo(col, current.row); }
    bool MoveTo(int col, int row);              // false when the cell refuses or lies outside; runs OnClick
    virtual bool SelectCell(int col, int row);  // may the cell become the current one?

    int TopRow() const { return top.row; }  // first row and column after the fixed ones
    int LeftCol() const { return ColAt(top.col); }
    void SetTopRow(int row);
    void SetLeftCol(int col);
    int VisibleRowCount() const;  // that fit whole below the fixed rows; at least 1
    int VisibleColCount() const;
    TBounds CellRect(int col, int row) const;  // inside the grid; empty when it is scrolled away or hidden
    bool MouseToCell(int x, int y, int& col, int& row) const;

    virtual TCellLook Look(int col, int row) const;  // text and colours; OnCellLook has the last word
    void Draw(const TDrawCell& cell) const override;
    TScrollRange Vertical() const override;
    TScrollRange Horizontal() const override;
    void ScrollVertically(int first) override { SetTopRow(first + fixedRows); }
    void ScrollHorizontally(int first) override { SetLeftCol(ColAt(first + fixedCols)); }
    bool KeyAction(uint16_t key, unsigned shift) override;
    // none of its own; the cell under the mouse becomes the current one
    class TPopupMenu* MenuAt(int x, int y) override;
    void Press(int x, int y, unsigned shift) override;
    void Drag(int x, int y) override;
    void Lift(int x, int y) override;
    void DoublePress(int x, int y) override;
    TCursor CursorAt(int x, int y) const override { return EdgeAt(x, y) < 0 ? crDefault : crSizeWE; }
    virtual void UserClick(int col, int row);    // title cells run OnFixedCellClick
    virtual void UserMoveRow(int from, int to);  // where RowMoving allows it

    bool RowSelect = false;  // the whole row is shown as current
    bool ColSizing = true;
    bool ColMoving = false;                             // the user drags columns at their titles
    bool RowMoving = false;                             // the user drags rows at their first title cell
    TEvent<TComponent*, int, int, bool&> OnSelectCell;  // column, row, allowed
    TEvent<int, int, TCellLook&> OnCellLook;
    TEvent<TComponent*, int, int> OnFixedCellClick;  // column, row
    TEvent<TComponent*, int, int> OnRowMoved;        // from, to
    TNotifyEvent OnTopLeftChanged;
protected:
    void Resized() override;
    virtual void TopLeftChanged() { OnTopLeftChanged(this); }
    virtual void CellChanged(int /*col*/, int /*row*/) { Changed(TChange::Cells); }
private:
    struct Cell {
        QString text;
        void* object = nullptr;
    };
    struct Place {
        int col, row;
    };
    Cell& At(int col, int row);
    int EdgeAt(int x, int y) const;  // the column whose right edge is there, in the titles; -1: none
    void ScrollTo(Place place);
    int RoomWidth() const;  // without the scroll bars
    int RoomHeight() const;
    int WidthAt(int place) const { return std::max(ColWidths(ColAt(place)), 0); }
    void KeepInside();
    int LastTop() const;
    int LastLeft() const;
    std::vector<std::vector<Cell>> rows;  // one without texts holds nothing
    std::vector<int> widths;
    std::vector<int> order;  // columns by place; empty until one is moved
    int fixedCols = 1, fixedRows = 1, rowHeight = 22;
    Place current{1, 1}, top{1, 1};             // top.col is a place
    int sized = -1, moved = -1, movedCol = -1;  // what the mouse holds
};
