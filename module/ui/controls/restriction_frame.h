// Where the user puts a restriction and an order together: one page for each, and the whole in words below. Callers
// give it their dataset, read the texts, and keep FullData in their settings.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/restriction.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/form.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"

// One TKisit is the state behind both pages: the getters for the texts, XMLData and FullData read
// it directly, while the grids ask for cell texts through the Get and Set handlers. Activate comes
// before loading. The model resolves stored field names against the fields it was given, so a text
// loaded into it too early comes back with empty names.
class TViewKisit : public TFrame {
public:
    explicit TViewKisit(TComponent* owner, const char* name = "");
    // Descriptions by place, or "NAME=description". Fields of a second dataset (first column their type, second their
    // names) stand under an alias of their own.
    void Activate(TDataSet* SrcDataset, const QStringList& FldDescs = {}, const QString& FldPrefix = {},
        const QString& FldSaha = {}, TDataSet* SahaDataset = nullptr);
    void Activate(std::vector<TKisitField> fields, const QString& FldPrefix = {});
    void DeActivate();
    bool Activated() const { return kisit.Activated(); }
    bool DataChanged() const { return changed; }  // by the user, since the last load
    // as if it were typed
    void AddFilter(const QString& FldVal, TOperatorType OprType, const QString& Value1, const QString& Value2 = {});
    // Goes to the restriction grid and not straight into kisit, so the grid decides where the
    // value lands.
    void SetValue(const QString& Value) { ncGrid->SetValue(Value); }

    // The frame keeps no copy of the text. The model raises EKorvanWarning when an operand does
    // not fit its field, such as "x" for a float, so callers must be ready for an exception here.
    QString SQLTxt() const { return kisit.SQLTxt(); }
    QString UserSQLTxt() const { return kisit.UserSQLTxt(); }
    QString OrderTxt() const { return kisit.OrderTxt(); }
    QString UserOrderTxt() const { return kisit.UserOrderTxt(); }
    QString UsedFldNames() const { return kisit.UsedFldNames(); }
    QString UsedOrderNames() const { return kisit.UsedOrderNames(); }
    QString XMLData() const { return kisit.XMLData(); }
    void SetXMLData(const QString& xml);
    QString FullData() const { return kisit.FullData(); }
    void SetFullData(const QString& text);
    // The live model, not a copy: it changes under the caller while the user edits, and the
    // reference ends with the frame.
    const TKisit& Kisit() const { return kisit; }

    bool ShowWhereTab() const { return showWhere; }  // one of the two always shows
    void SetShowWhereTab(bool on);
    bool ShowOrderTab() const { return showOrder; }
    void SetShowOrderTab(bool on);
    void SetValueColWidth(int width);
    void SetFixFldList(const QStringList& names);  // fields whose first row stays where it is
    bool UseEmptyOpr = false;                      // offers a field without an operator
    // name, description, type; the chosen value
    TEvent<TComponent*, const QString&, const QString&, TFieldType, QString&> OnNeedGuide;
    TNotifyEvent OnChangeData;
    void DoLoadLanguages();
    void DoColResize();

    void AddRow();
    void InsertRow();
    void DeleteRow();
    void ClearCells();  // from the current one on
    void MoveRow(int by);

private:
    void GridFind(TComponent*, int col, TWinControl*& control);
    void GridCheck(TComponent*, int col, int row, bool& allowed);
    void GridGet(TComponent*, int col, int row, const QString& text);
    void GridSet(TComponent*, int col, int row, QString& text);
    void GridLook(int col, int row, TCellLook& look);
    void GridKeyDown(TComponent*, uint16_t& key, unsigned shift);
    void EditorExit(TComponent*) { ncGrid->ClearActiveControl(); }  // a button of the form counts what was typed
    void GridRowMoved(TComponent*, int from, int to);
    void OrderGet(TComponent*, int, int row, const QString&);
    void OrderSet(TComponent*, int, int row, QString& text);
    void OrderLook(int col, int row, TCellLook& look);
    void OrderRowMoved(TComponent*, int from, int to);
    void OrderDblClick(TComponent*);
    void RehberClick(TComponent*);
    // A change of page calls for the words below again; neither grid is filled anew from here.
    void PCChange(TComponent*) { ShowText(); }
    void FrameResize(TComponent*) { DoColResize(); }
    void PopupPopup(TComponent*);
    // The menu items and the four buttons beside the text share these handlers, so both ways end
    // in the same public method and a change there reaches both.
    void mnAddRowClick(TComponent*) { AddRow(); }
    void mnInsRowClick(TComponent*) { InsertRow(); }
    void mnDelRowClick(TComponent*) { DeleteRow(); }
    void mnClearClick(TComponent*) { ClearCells(); }
    // The argument is an offset in rows: -1 is one up, 1 is one down.
    void mnMoveUpClick(TComponent*) { MoveRow(-1); }
    void mnMoveDownClick(TComponent*) { MoveRow(1); }
    void mnShowSQLClick(TComponent*);

public:
    // clang-format off
    Own<TPopupMenu> Popup{this, "Popup"};
    // C++ builds members in the order of their declaration, and each control here names an earlier
    // one as its parent. Popup must stay above its items, PC above its pages and a panel above
    // what stands in it, or a constructor would be handed an object that does not exist yet.
    MenuItem mnAddRow{Popup, "mnAddRow", {.msg = -9331, .text = "Satır Ekle", .shortCut = "Ins",
        .click = ON(mnAddRowClick)}};
    MenuItem mnInsRow{Popup, "mnInsRow", {.msg = -9332, .text = "Araya Satır Ekle", .shortCut = "Ctrl+Ins",
        .click = ON(mnInsRowClick)}};
    MenuItem mnDelRow{Popup, "mnDelRow", {.msg = -9333, .text = "Satır Sil", .shortCut = "Del",
        .click = ON(mnDelRowClick)}};
    MenuItem mnClear{Popup, "mnClear", {.msg = -9334, .text = "Temizle", .shortCut = "BkSp",
        .click = ON(mnClearClick)}};
    MenuItem mnMoveUp{Popup, "mnMoveUp", {.msg = -9335, .text = "Yukarı Kaydır", .shortCut = "Ctrl+Up",
        .click = ON(mnMoveUpClick)}};
    MenuItem mnMoveDown{Popup, "mnMoveDown", {.msg = -9336, .text = "Aşağı Kaydır", .shortCut = "Ctrl+Down",
        .click = ON(mnMoveDownClick)}};
    MenuItem N1{Popup, "N1", {.text = "-"}};
    MenuItem mnShowSQL{Popup, "mnShowSQL", {.msg = -9337, .text = "Cümleyi Göster", .click = ON(mnShowSQLClick)}};

    Ctl<TPageControl> PC{this, "PC", {.align = alClient}};
    Ctl<TTabSheet> TS_Where{PC, "TS_Where", {.msg = -1224, .text = "Kısıt"}};
    Ctl<TKorCompGrid> ncGrid{TS_Where, "ncGrid", {.align = alClient}};
    // This box and the two panels below have bounds of their own, whereas ncGrid fills the page,
    // so they lie over the grid. GridFind is the handler through which the grid gets a control for
    // a column.
    Ctl<TComboBox> CBX_Gen{TS_Where, "CBX_Gen", {.at = {0, 0, 50, 22}}};
    Ctl<TPanel> PAN_Reh{TS_Where, "PAN_Reh", {.at = {0, 0, 90, 22}}};
    // Shares RehberClick with RehDT, so the handler serves a text value as well as a date.
    Ctl<TKorSpeedButton> Rehber{PAN_Reh, "Rehber", {.align = alRight, .click = ON(RehberClick)}};
    Ctl<TKorEdit> Edit{PAN_Reh, "Edit", {.align = alClient}};
    Ctl<TPanel> PAN_Dt{TS_Where, "PAN_Dt", {.at = {0, 0, 90, 22}}};
    Ctl<TKorSpeedButton> RehDT{PAN_Dt, "RehDT", {.align = alRight, .click = ON(RehberClick)}};
    Ctl<TDateTimePicker> DT{PAN_Dt, "DT", {.align = alClient}};
    Ctl<TTabSheet> TS_Order{PC, "TS_Order", {.msg = -1225, .text = "Sıralama"}};
    Ctl<TKorCompGrid> ncOrder{TS_Order, "ncOrder", {.align = alClient}};
    Ctl<TComboBox> CBX_Order{TS_Order, "CBX_Order", {.at = {0, 0, 70, 22}}};

    Ctl<TPanel> PAN_SQL{this, "PAN_SQL", {.align = alBottom}};
    Ctl<TPanel> PAN_Left{PAN_SQL, "PAN_Left", {.align = alLeft}};
    Ctl<TPanel> PAN_MoveUpDown{PAN_SQL, "PAN_MoveUpDown", {.align = alRight}};
    // Buttons are 26 wide with 1 between partners: the second starts at 27. The first pair ends at
    // 27 + 26 = 53 and the next starts at 60, so a gap of 7 parts adding and deleting from moving.
    Ctl<TKorSpeedButton> BTN_Add{PAN_MoveUpDown, "BTN_Add", {.at = {0, 6, 26, 26}, .click = ON(mnAddRowClick)}};
    Ctl<TKorSpeedButton> BTN_Delete{PAN_MoveUpDown, "BTN_Delete", {.at = {27, 6, 26, 26}, .click = ON(mnDelRowClick)}};
    Ctl<TKorSpeedButton> BTN_MoveUp{PAN_MoveUpDown, "BTN_MoveUp", {.at = {60, 6, 26, 26}, .click = ON(mnMoveUpClick)}};
    Ctl<TKorSpeedButton> BTN_MoveDown{PAN_MoveUpDown, "BTN_MoveDown", {.at = {87, 6, 26, 26},
        .click = ON(mnMoveDownClick)}};
    Ctl<TLabel> LBL_SQL{PAN_SQL, "LBL_SQL", {.align = alClient}};
    // clang-format on

private:
    using TColumn = TKisit::TColumn;
    // False stands for the order page and equally for no active page.
    bool OnWherePage() const { return PC->ActivePage() == TS_Where; }
    bool IsDate(int row) const;
    QString CellText(int row, int col) const;
    void Choose(int row, int col, int item);  // of the list in the combo box
    void ShowAll(int row = 0);                // the model in both grids; then this row is the current one
    QStringList ChoicesOf(int col) const;
    void EditValue(const TKisitRow& row, const QString& text);
    void NormaliseAndShowGrids();
    void ShowOrder();
    void ShowText();
    void ShowPages();
    void UserChanged();
    // Declared after the controls, so it is built after them and destroyed before them. A handler
    // that fires while the controls are being built or torn down must not touch it.
    TKisit kisit;
    bool showWhere = true, showOrder = true, changed = false;
    // Starts at the width with which PAN_Reh and PAN_Dt are declared.
    int valueWidth = 90;
};
