// The large grid over a statement, whatever number of rows it has: the first ones show at once, the others follow while
// the user looks. It goes with the form's query: what is saved there shows here, a double click goes there.
#pragma once
#include "module/ui/grids/custom_columns.h"
#include "module/ui/grids/query_rows.h"
#include "module/ui/grids/str_grid2.h"

class TKorvanGrid2 : public TStrGrid2 {
public:
    explicit TKorvanGrid2(TComponent* owner, const char* name = "");
    TStrings SQL;
    bool Active() const { return active; }
    void SetActive(bool on);  // before the form is ready the reading waits for it; rows stay when it is switched off
    void Refresh();
    void FitOnce();  // the first rows decide the widths, unless the user has a layout of his own; later his widths stay
    TXQuery* SourceQuery() const { return source.get(); }
    void SetSourceQuery(TXQuery* query);
    TXQuery& GridQuery() { return query; }
    bool SelectIntoSource();  // the form's query moves to the chosen row
    // Goes to the first row whose cell holds the text, or is not below the number or date; the form's query follows.
    bool QuickSearch(const TGridCol& col, const QString& text);
    void ShowKorEdit();  // F3: an edit over the title of the current column; Enter or leaving it searches
    bool KeyAction(uint16_t key, unsigned shift) override;

    // Detail rows: those of the chosen row stand in a list below this one. Key fields are parted by ";".
    QString MD_DetailSQL, MD_MasterKeyFieldNames, MD_DetailKeyFieldNames;
    TKorvanGrid2* DetailGrid() const { return details.get(); }  // once there are rows

    bool AsyncBinding = true;
    bool DataLoadEnable = true;             // off: the rows stay as they are; the user's choice is remembered
    bool ShowDataLoadMenu = false;          // ... which the menu then offers
    bool IntegratedWithQuery = true;        // false: changes count only while the form's query shows a record
    bool ShowLastRecord = false;            // a new record is gone to
    bool AfterPostFocusLastRecord = false;  // each reading ends on the last row
    bool CustomColumnsEnabled = true;       // users may add columns of their own
    bool RemoveWildCharFromQuery = true;  // "SELECT *" reads only the columns shown, unless OnWriteData may want others
    TNotifyEvent OnAfterScroll, AfterNavigate;
    TEvent<int> OnWriteData;  // record, once it comes into view: for calculated cells
    void DblClick() override;
    void Loaded() override;
    void WndProc(TMessage& message) override;
protected:
    ~TKorvanGrid2() override;
    void AddOwnColumns() override;
    void RowsShown() override;
    void RowChosen() override;
    void BeforeExport() override;
    void PopupPrepared(TPopupMenu& menu) override;
    void LayoutDeleted() override;
private:
    QString Statement() const;
    void Fetch(TComponent*);
    void ReadOn();
    void MakeDetailGrid();
    void DropOwnColumns();
    void WriteData(int rec);
    void SourceActivated();
    void SourceChanged(const QString& keys, const QString& values, int kind);
    void SourceMoved(TFetchOperation where);
    int FindRecord(const QString& keys);  // one a line; -1: none
    void SearchClick(TComponent*) { ShowKorEdit(); }
    void SearchKey(uint16_t& key, unsigned shift);
    void SearchExit(TComponent*);
    void DataLoadClick(TComponent* item);
    void OwnColumnsClick(TComponent*);
    QString InfoKey() const { return LayoutKey() + "_INFO"; }
    TXQuery query;
    TQueryRows rows{query};
    TRef<TXQuery> source;
    TRef<TKorvanGrid2> details;
    TRef<TWinControl> searchEdit;
    std::vector<TStrColumn2> detailColumns;
    std::optional<TGridColumnExtManager> ownColumns;
    QSet<int> seen;  // records that OnWriteData has had
    bool active = false, selecting = false, writing = false, fitted = false;
};
