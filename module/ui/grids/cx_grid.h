// The large grid as the module's forms use it: over a list of their own objects or the rows of a query, with the user's
// saved layout and the common menu.
#pragma once
#include "module/core/messages/catalogue.h"
#include "module/data/dataset/xquery.h"
#include "platform/ui/grid/grid_control.h"
#include "platform/ui/controls/menu.h"

class TKorvanCxGrid : public TGridControl {
public:
    explicit TKorvanCxGrid(TComponent* owner, const char* name = "");

    // the list stays the form's; its columns come from the table of the row class
    template <class List> void BindToList(List& list)
    {
        objects.Bind(list);
        UseObjects();
    }
    template <class List> void DoBindListDataSource(List& list) { BindToList(list); }
    template <class T> void GenerateColums()
    {
        AddColumns(GridFieldsOf(static_cast<const T*>(nullptr)));
    }  // before there are rows
    TGridCol* GetColumnByPropName(const QString& member) const { return View().FindCol(member); }
    void BindToQuery(TXQuery& query);          // reads all its rows; a tick is "E" in the database
    void ApplyChanges() { View().Refresh(); }  // the list or its objects changed
    template <class T> T* GetItem(int rec) const { return static_cast<T*>(objects.Object(rec)); }
    template <class T> T* SelectedItem() const { return GetItem<T>(SelectedIndex()); }
    template <class T> T* GetSelectedItem() const { return SelectedItem<T>(); }

    QVariant GetCells(int col, int row) const;               // by shown row; a group row reads as 0
    void SetCells(int col, int rec, const QVariant& value);  // by record; writing makes it
    int RowCount() const;  // of all records; rows that are still on their way are waited for
    int GetFilteredRowCount() const { return int(View().Records().size()); }
    void CheckAll(TGridCol& col, bool on);  // in the records that pass the filter
    void RefreshNumbers();                  // decimals of the session for columns with a number kind
    void SetNumberKind(TGridCol& col, TNDSType kind);
    // a double click hands it the value of the row
    void SetColumnControl(TGridCol& col, TWinControl* control) { controls[&col] = control; }
    TEvent<TComponent*, TWinControl*, const QVariant&> OnSetControlValues;  // instead of a text
    TEvent<void*, bool&> OnDataDelete;                                      // object of the list; may refuse

    bool SaveLayoutEnable = true;
    virtual QString LayoutKey() const;
    void SaveLayoutGrid();
    bool LoadLayoutGrid();                               // false: none, or one for other columns
    void DeleteLayoutGrid();                             // the next opening shows the standard look
    void SendToExcel(const char* type = "xlsx");         // or "html"
    TEvent<TComponent*, bool&> OnExcelExportRightCheck;  // instead of the user's right in the program

    // Rows of a spreadsheet from the clipboard: the first fields of a line find the row, the others go into its
    // columns.
    QStringList PasteKeys, PasteValues;
    QString PasteSelectionColumn;
    int PasteFromClipboard();  // rows found
    void PasteSelections();    // the same for the user: what is expected, and what was found

    QString WhenEmpty;  // what a list without rows says in the place of the common words
    void Draw(const TDrawCell& cell) const override;
    void Loaded() override;
    void DblClick() override;
protected:
    void UseObjects();
    void Remark(const QString& text) override;
    virtual void BeforeExport() {}
    virtual void PopupPrepared(TPopupMenu&) {}  // the menu has the common items
    virtual void LayoutDeleted() {}
private:
    void AddColumns(const std::vector<TGridField>& fields);  // unless it has some
    void ContextPopup(TComponent*, int, int, bool&);
    TRef<TPopupMenu> extended;  // the menu that has the items of this grid
    TObjectRows objects;
    QHash<const TGridCol*, TNDSType> kinds;
    QHash<const TGridCol*, TRef<TWinControl>> controls;
};

// Grid, view and data source are one control, whichever of them a form speaks of.
using TKorvanCxGridListView = TKorvanCxGrid;
using TKorvanCxGridXQueryView = TKorvanCxGrid;
using TCustomCxGridHelper = TKorvanCxGrid;
using TKorvanCxGridColumn = TGridCol;
