// The large grid with the manners of the string grid: defined columns, cells as texts by column and row. Column 0 of
// the view is a hidden marker, so definition i is column i + 1.
#pragma once
#include "module/ui/grids/cx_grid.h"
#include "platform/base/string_list.h"

enum TCxCustomColType : uint8_t { ctText, ctCheckBox, ctButton };

struct TStrColumn2 {  // what a form says of a column before the grid is built
    QString Title, DataField;
    int Width = 60;
    TAlignment Alignment = taLeftJustify;
    bool ColVisible = true, ColEnabled = true;
    TNDSType NDSType = ndstNone;
    TCxCustomColType CustomColType = ctText;
    TFieldType FieldDataType = ftString;  // decides how it sorts
    intptr_t Tag = 0;
    bool Extended = false;    // the user's own
    TGridCol* Col = nullptr;  // its column in the view, once built
    int Level = 0;            // 1: of the detail rows
};

class TStrGrid2 : public TKorvanCxGrid {
public:
    using TKorvanCxGrid::TKorvanCxGrid;
    std::vector<TStrColumn2> StrColumns;
    void InitGrid2();                                  // builds the view from the definitions and empties it
    int IndexOf(const QString& dataField) const;       // of a definition; -1: none
    int OrderIndexOf(const QString& dataField) const;  // its column in the view as it is shown now; -1: none
    TStrColumn2* ColumnAt(int col);                    // the definition of a column of the view
    int StrColIndexByVisibleColIndex(int col) const;   // its place; -1: none

    QString GetCells(int col, int row) const;              // by record; empty outside
    QString GetFilteredCells(int col, int row) const;      // by shown row
    void SetCells(int col, int row, const QString& text);  // rows come into being by writing
    void SetFilteredCells(int col, int row, const QString& text);
    void ClearAllLines();
    int ColCount() const { return View().ColCount(); }
    int Row() const { return FocusedRow(); }
    void SelectAndFocusCell(int row, int col);
    QStringList GetCheckedValueList(int checkCol, int valueCol) const;
    void WndProc(TMessage& message) override;
protected:
    virtual void AddOwnColumns() {}  // to the definitions, before the view is built
};
