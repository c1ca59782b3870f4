// The lines as a grid that is typed into: a second view of the line editor. It has no fields and no rules of its own.
// The form's editor lies over the row that is being typed, each field over its cell, and the other rows show the
// texts of the line list.
#pragma once
#include "module/invoice/form/form_part.h"
#include "module/invoice/form/grid/entry_rows.h"
#include "module/ui/framework/message_numbers.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/button.h"
class TPastSummary;

class TLineCells : public TKorCompGrid {  // asks for the texts below the defaults when they are shown
public:
    using TKorCompGrid::TKorCompGrid;
    QString Cells(int col, int row) const override
    {
        return row < TEntryRows::FirstRow || !TextAt ? TKorCompGrid::Cells(col, row) : TextAt(col, row);
    }
    std::function<QString(int col, int row)> TextAt;
};

class TLineGrid : public TFormPart {
public:
    explicit TLineGrid(TGnlFatFrm& entry);
    static bool IsChosen(const TGnlFatFrm& form);  // by this user, for this kind of document
    static void SaveLineViewChoice(const TGnlFatFrm& form, bool grid);

    // What the form tells. A typed line goes through all of it, in this order:
    //     FollowEditor    the focus goes from field to field
    //     LineStored      the document has the line, and the editor still holds it: it takes the row of its stock, if
    //                     that one waited
    //     FollowEditor    the focus is back in the code, which is empty now
    //     RebuildGrid     the form has shown the line, and the stock that waits below it is opened
    // Of the waiting stocks A, B and C somebody types the quantity of A: LineStored notes B, and RebuildGrid opens it.
    void FollowEditor();
    void LineStored();
    void RebuildGrid();
    void LineDeleted(const TGnlKalem& line);
    void LinesSorted();
    void ClearLineGrid();  // another document
    void PlaceEditor();
    void ApplyGridDefaults();                // to the new line in the editor
    bool Key(uint16_t key, unsigned shift);  // true: taken
    bool Command(TNavAction action);         // the same
    bool LeavePage();  // ticked rows count in the totals: they are stored first. False: one was refused

    void AddStockRows(const QString& condition);  // on the stock cards
    void AddEmptyRow();
    void CopyRow();
    void AskDeleteGridRow();
    bool SaveTickedStocks();  // all or none; false: the user knows why
    QString Stock() const;    // of the current row
    TGnlKalem* Line() const;  // null: it is no line of the document

    int ColumnOf(const TControl* field) const;  // -1: it has none
    bool EditCell(int col, int row);            // true: its field has the focus
    enum : int { SelectColumn, DeleteColumn, HistoryColumn };

    // clang-format off
    Ctl<TTabSheet> tsGrid{form.pgKalem, "tsGrid"};
    Ctl<TPanel> pnlGridTools{tsGrid, "pnlGridTools", {.at = {0, 0, 0, 34}, .align = alTop}};
    Ctl<TSpeedButton> tbAddRow{pnlGridTools, "tbAddRow", {.text = "Satır &Ekle", .at = {0, 4, 90, 26},
        .click = ON(tbAddRowClick)}};
    Ctl<TSpeedButton> tbDeleteRow{pnlGridTools, "tbDeleteRow", {.text = "Satır &Sil", .at = {96, 4, 90, 26},
        .click = ON(tbDeleteRowClick)}};
    Ctl<TSpeedButton> tbSearch{pnlGridTools, "tbSearch", {.text = "Satıcı S&tokları", .at = {192, 4, 120, 26},
        .click = ON(tbSearchClick)}};
    Ctl<TSpeedButton> BitBtnKaydet{pnlGridTools, "BitBtnKaydet", {.text = "&Kaydet", .at = {318, 4, 90, 26},
        .click = ON(BitBtnKaydetClick)}};
    Ctl<TLineCells> ncKalemGrid{tsGrid, "ncKalemGrid", {.align = alClient, .enter = ON(ncKalemGridEnter),
        .dblclick = ON(ncKalemGridDblClick)}};
    Ctl<TKorEdit> edtOnDeger{tsGrid, "edtOnDeger"};  // lies over a cell of the defaults
    // clang-format on
    TPastSummary* const Summary;  // past_summary.h
private:
    enum class TShows : uint8_t { Select, Delete, History, Field, OtherVatPrice, ForeignAmount, NetAmount, Save };
    struct TColumn {
        TShows shows;
        TRef<TWinControl> field{};
        TRef<TControl> picker{};
        int listColumn = -1;  // that has its texts
    };

    // grid_cells.cpp
    void BuildLineGridColumns();
    void AddColumn(TColumn column, const QString& title, int width, TAlignment alignment);
    void AddFieldColumn(TWinControl& field);
    void ShowColumns();
    QString CellText(int col, int row);
    QString FieldText(const TColumn& column, int row) const;
    void ncKalemGridLook(int col, int row, TCellLook& look);
    std::vector<const TGnlKalem*> LinesOf(int first, int end) const;  // rows
    double NetAmount(int row);
    void PriceRowsInSight();
    void CalcGridRowPrices(int row);
    void AddUpRows();
    void ReadAccountNames();
    void ncKalemGridFindControl(TComponent*, int col, TWinControl*& control);
    void ncKalemGridGetDataValue(TComponent*, int col, int row, const QString& text);
    void ncKalemGridSetDataValue(TComponent*, int col, int row, QString& text);
    void ApplyGridDefault(int col);
    const char* DefaultColumn(int col) const;  // of the editor's row; null: the column takes no default

    // line_grid.cpp
    void TakeEditorFromClassicPage();
    void ShowRows();
    void MoveToField(TWinControl* field);
    bool KeyInGrid(uint16_t key, unsigned shift);  // true: taken
    bool KeyInEditor(uint16_t key, const TWinControl* field);
    bool LeavesRow(uint16_t key, const TWinControl* field) const;
    bool MoveCursor(TNavAction action);  // false: it is no move
    void Paste();
    void ncKalemGridDblClick(TComponent*);
    void ncKalemGridKeyPress(TComponent*, char16_t& key);
    void ncKalemGridSelectCell(TComponent*, int col, int row, bool& allowed);
    void tbAddRowClick(TComponent*) { AddEmptyRow(); }
    void tbDeleteRowClick(TComponent*) { AskDeleteGridRow(); }

    // row_editor.cpp
    int EditedRow() const;
    bool OpenRow(int row);
    bool FinishRow();
    bool StoreAsByEnter();
    void DropEditor();
    bool LeaveEditor();
    void ncKalemGridEnter(TComponent*);
    void ncKalemGridMoved(TComponent*) { PlaceEditor(); }

    // waiting_stocks.cpp
    void Tick(const TWaitingPtr& stock);
    bool SaveStocks(const std::vector<TWaitingPtr>& chosen);
    std::vector<TWaitingPtr> TickedStocks() const;
    void tbSearchClick(TComponent*);
    void BitBtnKaydetClick(TComponent*) { SaveTickedStocks(); }

    std::vector<TColumn> columns;
    TEntryRows rows{form};

    struct {
        TWaitingPtr stock;            // that waits, and stands in it
        TWaitingPtr next;             // is opened when the line above it is shown
        TRef<TWinControl> lastField;  // that had the focus
        bool hasStored = false;       // a line, since StoreAsByEnter began
        bool isSteered = false;       // the grid itself moves the focus: no row is finished by that
    } editor;                         // on its way over the rows

    // What the cells show.
    std::unique_ptr<TGnlFat> GridFat;            // prices the rows
    QHash<const TGnlKalem*, double> netAmounts;  // of lines that were shown since the last change
    QHash<int, QString> totals;                  // by column
    QHash<QString, QString> accountNames;
};
