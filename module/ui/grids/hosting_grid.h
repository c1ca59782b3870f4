// A string grid whose cells are edited in ordinary controls of the form: the grid lays a column's control over the
// cell.
#pragma once
#include "module/ui/grids/str_grid.h"

class TKorCompGrid : public TStrGrid {
public:
    using TStrGrid::TStrGrid;
    void SetColumnControl(int i, TWinControl* control);  // of definition i; its parent must be that of the grid
    TWinControl* ColumnControls(int i) const;
    TWinControl* FindColumnControl(int col);  // OnFindControl first; null: the column cannot be edited

    bool CellOpen(int col, int row);  // it has a control, and the form lets it be edited
    void NextEditableCell(int col, int row);
    void MakeCellReadyToUse(int col, int row) { Activate(FindColumnControl(col), col, row); }
    // what a picker chose: shown in the control of the current cell, not yet stored
    void SetValue(const QString& value);
    void ClearActiveControl();  // stores what is being edited
    // Of a spreadsheet, from the current cell on, each field through the control of its column. What was not taken is
    // named in a warning.
    void PasteRows();
    // A table of numbers: Enter passes one that stays as it is.
    bool NumbersFollow = false;
    TNotifyEvent OnAddLine;  // pasted rows need another line: the form makes it, or they end there
    TWinControl* ActiveControl() const { return active; }

    // column, row, text of the cell: goes into the control
    TEvent<TComponent*, int, int, const QString&> OnGetDataValue;
    // the value of the control comes back as the text of the cell
    TEvent<TComponent*, int, int, QString&> OnSetDataValue;
    TEvent<TComponent*, int, int, bool&> OnCheckDataValue;  // may this cell be edited?
    TEvent<int, int> OnCellDone;  // column, row: left by Enter or Tab; in place of the step to the next cell
    TEvent<TComponent*, int, TWinControl*&> OnFindControl;  // column, its control at this moment

    bool CellTakesText() override { return CellOpen(Col(), Row()); }
    bool SelectCell(int col, int row) override;
    bool KeyAction(uint16_t key, unsigned shift) override;
    void CharAction(char16_t key) override;
    void DblClick() override;
    void SetTextFromOutside(const QString& text) override;  // straight into the current cell, through OnSetDataValue
protected:
    void TopLeftChanged() override;
private:
    bool PasteRow(const QStringList& texts, const std::vector<int>& to, int row, size_t place, class TLeftOut& leftOut);
    void Activate(TWinControl* control, int col, int row);
    void Deactivate(bool cancel);
    void Leave(bool cancel);
    bool LeaveByArrow(uint16_t key);
    void ControlExit(TComponent* sender);
    void CellKey(uint16_t& key, unsigned shift);

    std::vector<TRef<TWinControl>> controls;
    TRef<TWinControl> active;
    TNotifyEvent itsExit;  // the active control's own
    QString value;         // for the next control that is activated
    int lastCol = -1, lastRow = -1;
    bool activating = false, refused = false;  // refused: the control did not take that value
};
