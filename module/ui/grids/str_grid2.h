// The large grid with the manners of the string grid: defined columns, cells as texts by column and row. Column 0 of the view is a
// hidden marker, so definition i is column i + 1.
#pragma once
#include "module/ui/grids/cx_grid.h"
#include "platform/base/string_list.h"

enum TCxCustomColType : uint8_t { ctText, ctCheckBox, ctButton };

struct TStrColumn2 {                                    // what a form says of a column before the grid is built
    QString Title, DataField;
    int Width = 60;
    TAlignment Alignment = taLeftJustify;
    bool ColVisible = true, ColEnabled = true;
    TNDSType NDSType = ndstNone;
    TCxCustomColType CustomColType = ctText;
    TFieldType FieldDataType = ftString;                // decides how it sorts
    intptr_t Tag = 0;
    TGridCol* Col = nullptr;                            // its column in the view, once built
};

class TStrGrid2 : public TKorvanCxGrid {
public:
    using TKorvanCxGrid::TKorvanCxGrid;
    std::vector<TStrColumn2> StrColumns;
    void InitGrid2();                                   // builds the view from the definitions and empties it
    int IndexOf(const QString& dataField) const;        // of a definition; -1: none
    int OrderIndexOf(const QString& dataField) const;   // its column in the view as it is shown now; -1: none
    TStrColumn2* ColumnAt(int col);                     // the definition of a column of the view

    QString GetCells(int col, int row) const;           // by record; empty outside
    QString GetFilteredCells(int col, int row) const;   // by shown row
    void SetCells(int col, int row, const QString& text);      // rows come into being by writing
    void SetFilteredCells(int col, int row, const QString& text);
    void ClearAllLines();
    int ColCount() const { return View().ColCount(); }
    int Row() const { return FocusedRow(); }
    void SelectAndFocusCell(int row, int col);
    QStringList GetCheckedValueList(int checkCol, int valueCol) const;
    void WndProc(TMessage& message) override;
};

// The same over a statement. It follows the form's query: what changes there shows here, a double click goes there.
class TKorvanGrid2 : public TStrGrid2 {
public:
    using TStrGrid2::TStrGrid2;
    TStrings SQL;
    bool Active() const { return active; }
    void SetActive(bool on);                            // before the form is ready the reading waits for it
    void Refresh();
    TXQuery* SourceQuery() const { return source.get(); }
    void SetSourceQuery(TXQuery* query);
    TXQuery& GridQuery() { return query; }
    bool SelectIntoSource();                            // the form's query moves to the chosen row
    bool AsyncBinding = true, DataLoadEnable = true;
    bool AfterPostFocusLastRecord = false;
    TNotifyEvent OnAfterScroll, AfterNavigate;
    TEvent<int> OnWriteData;                            // record, after it was read
    void DblClick() override;
    void Loaded() override;
protected:
    ~TKorvanGrid2() override;
private:
    void Fetch(TComponent*);
    void SourceActivated();
    void SourceChanged(const QString& keys, const QString& values, int kind);
    void SourceMoved(TFetchOperation where);
    QStringList KeyFields() const;
    int FindRecord(const QStringList& keys) const;
    TXQuery query;
    TRef<TXQuery> source;
    bool active = false, selecting = false;
};
