// The string grid over a statement. It reads as the user scrolls, and follows the form's query both ways: its row is marked here, a
// double click moves it there.
#pragma once
#include "module/data/xquery.h"
#include "module/ui/grids/str_grid.h"

class TKorvanGrid : public TStrGrid {
public:
    explicit TKorvanGrid(TComponent* owner, const char* name = "");
    TStrings SQL;                                       // a change closes the grid
    bool Active() const { return active; }
    void SetActive(bool on);
    void Refresh();
    TXQuery* SourceQuery() const { return source.get(); }
    void SetSourceQuery(TXQuery* newSource);
    TXQuery& GridQuery() { return query; }
    bool SelectIntoSource();                            // false: nothing to select, or the row is gone
    bool IntegratedWithQuery = true;                    // opens and closes with the form's query
    bool ShowLastRecord = false;                        // begins at the end
    TEvent<int> OnWriteData;                            // row, after its cells were filled
    TNotifyEvent OnAfterScroll;

    void DblClick() override;
    bool SelectCell(int col, int row) override;
    void UserClick(int col, int row) override;          // a title opens the search in its column
protected:
    ~TKorvanGrid() override;
    void TopLeftChanged() override;
private:
    void ReadUpTo(int row);
    void WriteRow(int row);
    void MarkSourceRow();
    void SourceMoved(TFetchOperation where, bool bySearch);
    void TitleSearch(TComponent*);
    QStringList KeyFields() const;
    TXQuery query;
    TRef<TXQuery> source;
    std::vector<int> fields;                            // of the query, by column definition; -1: none
    bool active = false, selecting = false, whole = false;
    int marked = 0, filled = 0;                         // grid row of the form's record; rows whose cells are written
};
