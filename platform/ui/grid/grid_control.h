// The large grid: what TGridView works out, with titles, filter row, group box and totals, a current cell, chosen rows
// and editing.
#pragma once
#include "platform/ui/grid/custom_grid.h"
#include "platform/ui/grid/grid_view.h"
#include "platform/ui/controls/menu.h"
#include <chrono>
class TTickList;

class TGridControl : public TCustomGrid {
public:
    explicit TGridControl(TComponent* owner, const char* name = "", TGridRows* rows = nullptr);
    TGridView& View() { return view; }
    const TGridView& View() const { return view; }
    TMemoryRows& Memory() { return memory; }  // the rows, unless others were given

    // The current row counts as it is shown, the record as it is stored; -1: none, or a group row.
    int FocusedRow() const;
    int FocusedRecord() const { return view.Record(FocusedRow()); }
    TGridCol* FocusedCol() const { return view.IndexOf(focusedCol) < 0 ? nullptr : focusedCol; }
    bool FocusRow(int row);
    void FocusCol(TGridCol* col);
    bool FocusGridRow(int rec);  // opens its group, and clears a filter that hides it

    bool Selected(int rec) const { return selected.contains(rec); }
    void Select(int rec, bool on);
    void SelectAll();
    void ClearSelection();
    std::vector<int> SelectedRecords() const;  // in shown order
    int SelectedIndex() const;                 // the first one; -1: none

    bool MultiSelect = false;
    bool RowMoving = false;  // the user drags rows; only without sort and groups
    bool Editable = true;    // switches off what the columns allow
    bool Adjustable = true;  // titles offer lists of values, and a menu with sort, groups, columns and totals
    bool FilterRow() const { return filterRow; }
    void SetFilterRow(bool on);
    bool GroupBox() const { return groupBox; }
    void SetGroupBox(bool on);
    int RowHeight() const { return rowHeight; }
    void SetRowHeight(int pixels);

    void BestFit(TGridCol* col = nullptr);  // null: all columns; as wide as title and the rows in view and near it
    void ShareWidth();                      // stretches or shrinks the columns to the width of the grid
    QString Layout() const { return view.Layout(); }
    bool SetLayout(const QString& text);  // an active filter shows its row

    bool Editing() const { return editor != nullptr && edited; }
    bool BeginEdit(TGridCol* col = nullptr);  // of the current cell; false when it cannot be edited
    void EndEdit(bool store);
    void Toggle(int rec, TGridCol& col);  // a tick; stored at once
    bool CellTakesText() override { return Editable && FocusedCol() && focusedCol->Editable; }
    QString CopyText() const;  // the current cell; of several chosen rows what is shown, as a spreadsheet takes it
    // Rows of a spreadsheet from the current cell on, to the right and down: all, or none and a warning that names what
    // could not be taken. Answers how many cells got a value.
    int PasteCells();
    bool Pasting() const { return pasting; }

    void ShowValues(TGridCol& col);             // the list in which the user ticks what is to be shown
    void ShowColumns();                         // the same for the columns
    TPopupMenu* MenuAt(int x, int y) override;  // of a title or total; null: the grid's own

    void Draw(const TDrawCell& cell) const override;
    TScrollRange Vertical() const override;
    TScrollRange Horizontal() const override;  // in pixels
    void ScrollVertically(int first) override;
    void ScrollHorizontally(int first) override;
    void Press(int x, int y, unsigned shift) override;
    void Drag(int x, int y) override;
    void Lift(int x, int y) override;
    void DoublePress(int x, int y) override;
    TCursor CursorAt(int x, int y) const override;
    bool KeyAction(uint16_t key, unsigned shift) override;
    void CharAction(char16_t key) override;
    const TPropTable& PropTable() const override;

    enum TPart : uint8_t { gpNone, gpGroupBox, gpTitle, gpValues, gpEdge, gpFilter, gpRow, gpTotal };
    struct THit {
        TPart part = gpNone;
        int row = -1;
        TGridCol* col = nullptr;
    };
    THit HitTest(int x, int y) const;

    TNotifyEvent OnFocusedChanged, OnSelectionChanged, OnFilterChanged, OnTopRowChanged;
    TEvent<TComponent*, int, TGridCol*> OnCellClick;  // record, column
    TEvent<TComponent*, int, TGridCol*> OnCellDblClick;
    TEvent<TComponent*, int, TGridCol*> OnCellButton;           // a button, also that of an edit, or a link
    TEvent<TComponent*, int, TGridCol*, bool&> OnEditing;       // may refuse
    TEvent<TComponent*, int, TGridCol*, QVariant&> OnValidate;  // may change the value or raise
    TEvent<TComponent*, int, TGridCol*> OnEdited;               // the value is stored
    TEvent<TComponent*, int> OnAddRows;  // so many pasted rows find none: the form adds them after the last, or not
    TNotifyEvent OnPasted;               // after OnEdited for each of the pasted cells
    TEvent<int, const TGridCol*, TCellLook&> OnCellLook;
    TEvent<TComponent*, int, int> OnRowMoved;  // records
protected:
    virtual TWinControl* MakeEditor(const TGridCol& col);  // lies over the cell; a field of this grid
    virtual void LookOf(int rec, const TGridCol& col, TCellLook& look) const { OnCellLook(rec, &col, look); }
    TBounds TitleOf(const TGridCol& col) const;
    void Resized() override;
    virtual void RowsShown() {}                // other rows may be in view now
    virtual void RowChosen() {}                // another row has the focus
    virtual void Remark(const QString& text);  // the user should know it, and has nothing to decide
private:
    struct TPlace {
        TGridCol* col;
        int x, w;
    };
    std::vector<TPlace> Places() const;  // of the visible columns, scrolled
    int RowsTop() const { return (groupBox ? 32 : 0) + 24 + (filterRow ? 24 : 0); }
    int RowsEnd() const
    {
        return Height() - (view.HasTotals() ? 24 : 0) - (Horizontal().count > Horizontal().page ? BarSize : 0);
    }
    int RoomWidth() const { return Width() - BarSize; }  // the columns leave the scroll bar its place
    int Page() const { return std::max((RowsEnd() - RowsTop()) / rowHeight, 1); }
    void ViewChanged();
    void MoveFocus(int row, unsigned shift);
    void ShowFocus();
    void OpenEditor(TGridCol& col, const TBounds& at, const QString& text);
    void CloseEditor();
    void EditorExit(TComponent*);
    void EditorChange(TComponent*);
    void EditorKey(uint16_t& key, unsigned shift);
    void NextCell(bool forward);
    void SearchTyped(char16_t key);
    bool CanEdit(int rec, TGridCol& col);
    struct TPastedCell;
    std::vector<int> RecordsBelow(size_t wanted);
    void WritePasted(std::vector<TPastedCell>& cells, const std::vector<int>& records);
    bool HasValues(const TGridCol& col) const
    {
        return Adjustable && col.CanFilter && col.Kind != gcButton && col.Kind != gcCheck && col.Kind != gcPicture
            && col.Width >= 56;
    }
    int CellEnd(const TGridCol& col) const
    {
        const TBounds title = TitleOf(col);
        return title.x + title.w;
    }
    static constexpr int ButtonWidth = 22;
    TTickList& Ticks();
    void TitleCommand(TComponent* item);

    TMemoryRows memory;
    TGridView view;
    QSet<int> selected;
    TGridCol* focusedCol = nullptr;
    mutable int focusedRow = -1;
    int focusedRec = -1, anchor = -1, topRow = 0, left = 0, rowHeight = 22;
    mutable bool moved = false;  // rows may stand elsewhere now
    bool filterRow = false, groupBox = false;
    THit held;  // where the mouse went down
    int heldX = 0;
    unsigned heldShift = 0;
    bool dragging = false, pasting = false;
    QString typed;  // letters of a search, while they follow each other closely
    std::chrono::steady_clock::time_point typedAt;
    TRef<TWinControl> editor;
    TGridCol* edited = nullptr;    // its cell is being edited ...
    TGridCol* filtered = nullptr;  // ... or its filter
    int editedRec = -1;
    TRef<TPopupMenu> titleMenu;
    TGridCol* asked = nullptr;  // the column of that menu
    TRef<TTickList> ticks;
};
