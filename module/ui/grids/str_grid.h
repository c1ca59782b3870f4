// The string grid of the module's forms: defined columns, marked rows, a search in a column, keys that pass over closed
// columns.
#pragma once
#include "platform/ui/grid/string_grid.h"
#include <QSet>
#include <QVariant>
class TPopupMenu;
class TStrGrid;

// One column. What it says about titles and widths is shown at once.
class TStrColumn {
public:
    const QString& Title() const { return title; }
    void SetTitle(const QString& text);  // "#n" names a message
    int Width() const;                   // -1: hidden
    void SetWidth(int width);            // a hidden column stays hidden
    bool ColVisible() const { return visible; }
    void SetColVisible(bool on);  // shown again it gets the default width

    TAlignment Alignment = taLeftJustify;
    TColor Color = clDefault;
    bool ColEnabled = true;    // its cells can be selected
    bool ColMaxWidth = false;  // grows with its texts, up to 85 % of the grid
    QString DataField, EditMask;
    TNDSType NDSType = ndstNone;
    TNDSOndalikTipi NDSOndalikTipi = notTamGoster;
    int Decimals = 0;                // of its kind of number, in the program of the form
    TRef<TWinControl> FocusControl;  // the grid scrolls to the column when this one gets the focus
    intptr_t Tag = 0;
private:
    TStrColumn(TStrGrid& g, int i) : grid(g), index(i) {}
    TStrGrid& grid;
    const int index;
    QString title;
    bool visible = true;
    friend class TStrGrid;
};

enum TColorParam : uint8_t { cpEnable, cpDisable, cpCheck };

class TStrGrid : public TStringGrid {
public:
    explicit TStrGrid(TComponent* owner, const char* name = "");
    int StrColumnCount() const { return int(columns.size()); }
    TStrColumn& StrColumns(int i) { return *columns.at(size_t(i)); }
    const TStrColumn* ColumnAt(int col) const;  // of a grid column; null: it is not defined
    // definition i is column i + FixedCols
    TStrColumn& AddColumn(const QString& title, int width = 64, TAlignment alignment = taLeftJustify);

    QString GetKorCells(int col, int row) const { return Cells(col, row); }
    void SetKorCells(int col, int row, const QString& text) { SetCells(col, row, text); }
    void SetNumber(int col, int row, double value);  // as the column shows its kind of number
    int DataRowCount() const { return RowCount() - FixedRows(); }
    void SetDataRowCount(int count) { SetRowCount(count + FixedRows()); }
    QString Text() const override;  // of the current cell
    void AddNewLine() { SetRowCount(RowCount() + 1); }
    void ClearAllLines();     // one empty row stays
    void RemoveActiveLine();  // the last one is emptied
    void SelectAndFocusCell(int row, int col);
    void ApplyBestFit();  // no title is cut

    // From now on the widths, order (ColMoving) and sorting (OnSort) that the user gives to columns are remembered
    // under this name, and come back here.
    void KeepLayout(const QString& name);
    // Where the owner can sort its rows: a click on a title sorts upwards, the next downwards, the third not at all.
    TNotifyEvent OnSort;
    int SortedCol() const { return sortedCol; }  // -1: none
    bool SortedDown() const { return sortedDown; }
    void UserClick(int col, int row) override;
    void FitWidth(int col, int width);  // unless the user has chosen one
    void Press(int x, int y, unsigned shift) override;
    void Lift(int x, int y) override;

    // A mark belongs to the texts of a row, not to its number: equal rows are marked together, a changed row loses its
    // mark. cpEnable and cpDisable answer whether something changed; row 0 with cpDisable removes every mark.
    bool SetRowColor(int row, TColorParam what);
    TColor SelectedRowColor = clRed;

    bool ShowKorEdit(int x);  // an edit over the column at x; leaving it selects the first row with its text
    bool SelectCell(int col, int row) override;
    TCellLook Look(int col, int row) const override;
    QString HintAt(int x, int y) const override;
    bool KeyAction(uint16_t key, unsigned shift) override;
    void WndProc(TMessage& message) override;
    void Loaded() override;
    void RefreshColumnsNDSValues();  // decimals follow the program of the form
    const TPropTable& PropTable() const override;

    TNotifyEvent OnKorEditExit;  // replaces the search
    TRef<TWinControl> KorEdit;
protected:
    void CellChanged(int col, int row) override;
    virtual void BeforeExport() {}              // brings the rows that are not here yet
    virtual void PopupPrepared(TPopupMenu&) {}  // the menu has the common items
private:
    void ContextPopup(TComponent*, int, int, bool&);
    void SearchKey(uint16_t& key, unsigned shift);
    void SearchExit(TComponent*);
    QString RowKey(int row) const;
    QVariantMap UserLayout() const;
    std::vector<std::unique_ptr<TStrColumn>> columns;
    QSet<QString> marked;
    QString layoutName;
    QVariantMap keptWidths;          // by title
    std::vector<int> pressedWidths;  // when the mouse went down
    QVariantMap pressedLayout;
    int sortedCol = -1;
    bool sortedDown = false;
    TRef<TPopupMenu> extended;  // the menu that has the items of this grid
    friend class TStrColumn;
};
