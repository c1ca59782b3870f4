// The string grid over a statement, for the lists beside a form's fields. It reads as the user scrolls, wherever in a
// large table he is, and follows the form's query both ways: its record is marked here, a double click moves it there.
#pragma once
#include "module/ui/grids/custom_columns.h"
#include "module/ui/grids/query_rows.h"
#include "module/ui/grids/str_grid.h"

class TKorvanGrid : public TStrGrid {
public:
    explicit TKorvanGrid(TComponent* owner, const char* name = "");
    TStrings SQL;  // a change closes the grid
    bool Active() const { return active; }
    void SetActive(bool on);
    void Refresh();
    TXQuery* SourceQuery() const { return source.get(); }
    void SetSourceQuery(TXQuery* newSource);
    TXQuery& GridQuery() { return query; }
    bool SelectIntoSource();              // false: nothing to select, or the row is gone
    bool IntegratedWithQuery = true;      // opens and closes with the form's query
    bool ShowLastRecord = false;          // begins at the end
    bool CustomColumnsEnabled = true;     // users may add columns of their own
    bool RemoveWildCharFromQuery = true;  // "SELECT *" reads only the columns shown, unless OnWriteData may want others
    TEvent<int> OnWriteData;              // row, after its cells were filled
    TNotifyEvent OnAfterScroll;

    QString Cells(int col, int row) const override;  // filled when somebody asks
    void DblClick() override;
    bool SelectCell(int col, int row) override;
    void UserClick(int col, int row) override;  // a title opens the search in its column
    bool KeyAction(uint16_t key, unsigned shift) override;
    void WndProc(TMessage& message) override;
protected:
    ~TKorvanGrid() override;
    void TopLeftChanged() override;
    void Resized() override;
    void BeforeExport() override;
    void PopupPrepared(TPopupMenu& menu) override;
private:
    void AddOwnColumns();
    void DropOwnColumns();
    void Open();
    void ShowRows(int current);  // all of the query, none of them written yet
    void ReadUpTo(int row);
    void ReadOn();
    void ReadBefore();
    void Fill();
    void WriteRow(int row);
    int SourceRow();  // of the form's record among the rows here; 0: none
    void Follow();
    void SourceMoved(TFetchOperation where, bool bySearch);
    void SourceChanged(const QString& keys, const QString& values, int kind);
    void TitleSearch(TComponent*);
    void OwnColumnsClick(TComponent*);
    TXQuery query;
    TRef<TXQuery> source;
    std::optional<TGridColumnExtManager> ownColumns;
    std::vector<int> fields;    // of the query, by column definition; -1: none
    std::vector<bool> written;  // by row of the query
    bool active = false, selecting = false, filling = false, askedForOwn = false;
    int marked = 0;  // grid row of the form's record
};
