// One list of a lookup: search fields at the left, the rows at the right. In a lookup a row is chosen; among the
// document views it is acted upon.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/grids/str_grid.h"
#include "module/ui/pickers/field_frame.h"
#include "platform/ui/controls/menu.h"

class TfrmRehItem : public TFrame {
public:
    TfrmRehItem(TComponent* owner, const char* name, std::shared_ptr<TRehberType> Rehber, bool returnsRow);
    void RefreshGridData();  // reads the first rows anew
    void ShowFirstTime();    // reads them unless the session searches on Enter only
    void IlkSahayaGec();     // the focus goes to the search
    TStrGrid& RehberGrid() { return *xgSag; }
    QString RowsText() const;  // how many were found, for a status line
    const TRehberType& Rehber() const { return *rehber; }
    QString CellOf(const QString& field) const;  // of the current row; empty for a column that is not there
    TKorvanRehberSonBilgiType State() const;     // without the window's part
    void SetState(const TKorvanRehberSonBilgiType& state);

    TEvent<const TRehberAnswer&> OnChosen;
    TEvent<const TAksiyonType&, const QStringList&> OnAction;  // with the values of its parameters
    TNotifyEvent OnRefreshed;

    Ctl<TPanel> pnlSol{this, "pnlSol", {.align = alLeft}};
    Ctl<TPanel> pnlKenar{pnlSol, "pnlKenar", {.align = alLeft}};
    Ctl<TPanel> pnlIc{pnlSol, "pnlIc", {.align = alClient}};
    Ctl<TPanel> pnlAra{pnlIc, "pnlAra", {.align = alTop}};
    Ctl<TKorLabel> AraEdit_L{pnlAra, "AraEdit_L", {.msg = -9110, .align = alTop}};
    Ctl<TSahaEdit> AraEdit{pnlAra, "AraEdit", {.align = alTop, .change = ON(AraEditChange)}};
    Ctl<TScrollBox> sbSol{pnlIc, "sbSol", {.align = alClient}};
    Ctl<TSplitter> Splitter1{this, "Splitter1", {.align = alLeft}};
    Ctl<TStrGrid> xgSag{this, "xgSag", {.align = alClient, .dblclick = ON(xgSagDblClick)}};
    Own<TPopupMenu> ActionMenu{this, "ActionMenu"};
private:
    struct TSearch {
        std::vector<TRehberArama> columns;  // with their order
        QString words;
        bool operator==(const TSearch&) const = default;
    };
    bool HasActions() const { return !returnsRow && rehber->type == NldvSystem; }
    void AddColumns();
    void Describe(TStrColumn& column, const TKolonType& kolon) const;
    TSearch Typed() const;
    void Read(int most);
    void ReadUpTo(int row);
    void Choose();
    TRehberAnswer ChosenRow() const;
    void Run(const TAksiyonType* action);
    void Stretch();  // the widest text takes what the others leave
    void SwapColumns(int from, int to);
    void MenuClick(TComponent* sender);
    void MenuPopup(TComponent*);
    void SortTypeChange(TComponent* sender);
    void SortMouseDown(TComponent*, TMouseButton, unsigned shift, int, int) { keepOtherSorts = shift & ssShift; }
    void DataChange(TComponent*);
    void ListKey(TComponent*, uint16_t& key, unsigned shift);
    void AraEditChange(TComponent*);
    void sbSolResize(TComponent*);
    void xgSagResize(TComponent*) { Stretch(); }
    void xgSagDblClick(TComponent*) { Choose(); }
    void xgSagSelectCell(TComponent*, int, int row, bool&) { ReadUpTo(row); }
    void xgSagTopLeftChanged(TComponent*);
    void xgSagKeyDown(TComponent*, uint16_t& key, unsigned shift);
    void xgSagKeyPress(TComponent*, char16_t& key);
    void xgSagMouseDown(TComponent*, TMouseButton button, unsigned, int x, int y);
    void xgSagMouseUp(TComponent*, TMouseButton button, unsigned shift, int x, int y);
    void xgSagFixedCellClick(TComponent*, int col, int row);
    void xgSagCellLook(int col, int row, TCellLook& look);
    const std::shared_ptr<TRehberType> rehber;
    const bool returnsRow;           // false: a document view; only NldvSystem ones have actions
    std::vector<TfrmField*> fields;  // one a column, in their order
    TXQuery query;
    TSearch searched;  // of the rows in the list; what is typed may have gone on
    int most = 0;      // rows asked for
    int heldTitle = -1;
    bool more = false, read = false, reading = false;
    bool keepOtherSorts = false;  // a column joins the order, as with Shift, or several are set
};
