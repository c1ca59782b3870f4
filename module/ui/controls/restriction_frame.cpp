/*
 * Lets a user edit a TKisit in two grids, one for the rows of the restriction and one for the
 * order. The data live in "kisit"; the grids hold a copy that is written again from it after an
 * edit, so a new operation changes "kisit" first and shows it afterwards. For a cell of the
 * restriction, GridFind picks the editor, GridGet fills it and GridSet takes the result back into
 * the row. Edits of the content end in UserChanged, which marks the frame as changed, renews the
 * line of text and tells the owner; loading fields or a stored restriction clears that mark and
 * tells nobody.
 */
#include "module/ui/controls/restriction_frame.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/dialect.h"
#include "module/ui/framework/user_values.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"
#include <QXmlStreamReader>

// GridLook gives ClosedColour to cells that do not take part, and FixedColour to the remaining
// cells of a row that is not free.
static constexpr TColor FixedColour = 0xE4F2E4, ClosedColour = 0xF3F1EF;
// The place in this array is the place in the list the user sees, and Choose turns it back into an
// operator: item 9 gives otNull, whose own value is 10. otNone has to stay last, because ChoicesOf
// may leave it out and the places before it must not shift.
static constexpr TOperatorType Offered[] = {otEquals, otLess, otLessEqual, otGreater, otGreaterEqual, otLike, otBetween,
    otIn, otNotEquals, otNull, otNotNull, otNone};

enum : int { ocNumber, ocUsed, ocField, ocDirection };  // columns of the grid of the order

// The constants here are positive while the catalogue is asked with the negative number.
static QString Words(int common) { return GetModuleMessageText(-common); }
static constexpr int And = 1216, Or = 1217, Not = 1912, Ascending = 1241, Descending = 1242;

// The first row of a grid holds its titles.
static int RecordAt(int gridRow) { return gridRow - 1; }
// Record 0 stands in grid row 1. So "row <= size" for a grid row says the same as "record < size"
// for a record; both forms are used below.
static int GridRowOf(int record) { return record + 1; }

TViewKisit::TViewKisit(TComponent* owner, const char* name) : TFrame(owner, name)
{
    const auto prepare = [this](TKorCompGrid& grid, std::initializer_list<std::pair<int, TAlignment>> columns) {
        grid.SetPopupMenu(Popup);
        grid.Rare().OnContextPopup = {};  // no list: nothing to group or to export
        grid.SetColWidths(0, 34);
        // Columns start without a title; DoLoadLanguages writes the titles in the same order.
        for (const auto& [width, alignment] : columns)
            grid.AddColumn({}, width, alignment);
        grid.SetRowCount(2);
        grid.RowMoving = true;
        grid.OnKeyDown = Method(this, &TViewKisit::GridKeyDown);
    };
    prepare(*ncGrid,
        {{84, taCenter}, {60, taCenter}, {160, taLeftJustify}, {110, taCenter}, {90, taLeftJustify},
            {90, taLeftJustify}});
    prepare(*ncOrder, {{50, taCenter}, {200, taLeftJustify}, {90, taCenter}});
    ncGrid->OnFindControl = Method(this, &TViewKisit::GridFind);
    ncGrid->OnCheckDataValue = Method(this, &TViewKisit::GridCheck);
    ncGrid->OnGetDataValue = Method(this, &TViewKisit::GridGet);
    ncGrid->OnSetDataValue = Method(this, &TViewKisit::GridSet);
    ncGrid->OnCellLook = Method(this, &TViewKisit::GridLook);
    ncGrid->OnRowMoved = Method(this, &TViewKisit::GridRowMoved);
    ncOrder->OnGetDataValue = Method(this, &TViewKisit::OrderGet);
    ncOrder->OnSetDataValue = Method(this, &TViewKisit::OrderSet);
    ncOrder->OnCellLook = Method(this, &TViewKisit::OrderLook);
    ncOrder->OnRowMoved = Method(this, &TViewKisit::OrderRowMoved);
    ncOrder->OnDblClick = Method(this, &TViewKisit::OrderDblClick);
    ncOrder->SetColumnControl(ocDirection - 1, CBX_Order);  // these count without the number
    // These stay hidden until a cell needs them: GridFind hands one of them to the grid.
    for (TWinControl* editor : std::initializer_list<TWinControl*>{CBX_Gen, PAN_Reh, PAN_Dt}) {
        editor->SetVisible(false);
        editor->OnExit = Method(this, &TViewKisit::EditorExit);
    }
    // Nothing can be typed into these lists. Choose and OrderSet rely on that, as they read the
    // place of the chosen item and not its text.
    for (TComboBox* list : {CBX_Gen.get(), CBX_Order.get()})
        list->SetStyle(csDropDownList);
    CBX_Gen->DropDownCount = 16;

    for (const auto& [button, type, item] :
        {std::tuple{BTN_Add.get(), kbtnAddRow, mnAddRow.get()}, {BTN_Delete.get(), kbtnDeleteRow, mnDelRow.get()},
            {BTN_MoveUp.get(), kbtnUp, mnMoveUp.get()}, {BTN_MoveDown.get(), kbtnDown, mnMoveDown.get()}}) {
        button->SetKorButtonType(type);
        button->SetFlat(true);
        // The Tag already holds a negative number, and Words negates again, so the minus here
        // cancels out.
        button->SetHint(Words(-item->Tag) + " (" + item->ShortCut + ')');
        button->SetShowHint(true);
    }
    for (TKorSpeedButton* button : {Rehber.get(), RehDT.get()}) {
        button->SetKorButtonType(kbtnRehber);
        button->SetWidth(24);
    }
    PAN_SQL->SetHeight(38);
    PAN_MoveUpDown->SetWidth(116);
    LBL_SQL->SetWordWrap(true);
    LBL_SQL->SetLayout(tlCenter);
    PAN_Left->SetWidth(8);
    // Anything but a stored "0" shows the line, so a user without a stored choice sees it.
    LBL_SQL->SetVisible(TUserValues::Read("ViewKisit", "SHOWSQL") != "0");

    Popup->OnPopup = Method(this, &TViewKisit::PopupPopup);
    PC->OnChange = Method(this, &TViewKisit::PCChange);
    Rare().OnResize = Method(this, &TViewKisit::FrameResize);
    DoLoadLanguages();
    ShowPages();
    ShowAll();
}

void TViewKisit::DoLoadLanguages()
{
    ncGrid->SetCells(0, 0, "#");
    ncOrder->SetCells(ocNumber, 0, "#");
    int column = 0;
    // StrColumns counts without the number column: place 0 is kcConnector and place 5 is kcValue2.
    // The titles must keep the order of TKisit::TColumn.
    for (const int title : {1907, 1908, 1627, 1909, 1910, 1911})
        ncGrid->StrColumns(column++).SetTitle(Words(title));
    column = 0;
    for (const int title : {1934, 1935, 1225})
        ncOrder->StrColumns(column++).SetTitle(Words(title));
    // Ascending comes first because OrderGet and OrderSet take item 1 as descending.
    CBX_Order->Items.SetText(Words(Ascending) + '\n' + Words(Descending));
    // Connectors, negations and directions are stored as numbers and flags, so their cells must be
    // written again in the words of the language.
    ShowAll();
}

// --- the fields

void TViewKisit::Activate(TDataSet* SrcDataset, const QStringList& FldDescs, const QString& FldPrefix,
    const QString& FldSaha, TDataSet* SahaDataset)
{
    // Without a dataset the fields and rows from before stay as they are.
    if (!SrcDataset)
        return;
    kisit.Activate(*SrcDataset, FldDescs, FldPrefix, FldSaha, SahaDataset);
    // Loading is not an edit by the user: the mark is cleared and OnChangeData is not called.
    changed = false;
    ShowAll();
}

void TViewKisit::Activate(std::vector<TKisitField> fields, const QString& FldPrefix)
{
    kisit.Activate(std::move(fields), FldPrefix);
    changed = false;
    ShowAll();
}

void TViewKisit::DeActivate()
{
    kisit.DeActivate();
    changed = false;
    ShowAll();
}

// TKisit only leaves a note in the log for a damaged text, so the user is told here. The text is
// read to its end because an error shows up only when the reader gets there. A blank text means no
// restriction and gives no warning.
static void TellDamaged(const QString& stored)
{
    QXmlStreamReader xml(stored);
    while (!xml.atEnd())
        xml.readNext();
    if (xml.hasError() && !stored.trimmed().isEmpty())
        ShowMessageDialog(Msg(20123, "The stored restriction cannot be read"), mkWarning);
}

void TViewKisit::SetXMLData(const QString& xml)
{
    TellDamaged(xml);
    kisit.SetXMLData(xml);
    changed = false;
    ShowAll();
}

void TViewKisit::SetFullData(const QString& text)
{
    // FullData puts the XML behind the SQL, and a quoted value in the SQL could contain the same
    // characters, hence the last occurrence. A text without XML gives no warning.
    if (const qsizetype at = text.lastIndexOf("<?xml"); at >= 0)
        TellDamaged(text.mid(at).trimmed());
    kisit.SetFullData(text);
    changed = false;
    ShowAll();
}

// Adds a row from the program, yet it counts as a change and calls OnChangeData. A name that
// matches no field does nothing. The connector is left open and becomes "and" when ShowAll
// normalises the rows.
void TViewKisit::AddFilter(const QString& FldVal, TOperatorType OprType, const QString& Value1, const QString& Value2)
{
    const int field = kisit.FieldAt(FldVal);
    if (field < 0)
        return;
    // A last row with neither field nor bracket is filled instead of adding another, so the first
    // filter goes into the empty row a new restriction starts with.
    if (const TKisitRow& last = kisit.rows.back(); last.field >= 0 || !last.text.isEmpty())
        kisit.rows.emplace_back();
    // Taken only now, since emplace_back may move the rows and leave older references dangling.
    TKisitRow& row = kisit.rows.back();
    row.field = field;
    // In a row, -1 means that there is no operator yet; otNone has the value 9.
    row.op = OprType == otNone ? -1 : int(OprType);
    row.value1 = Value1;
    row.value2 = Value2;
    ShowAll(int(kisit.rows.size()) - 1);
    UserChanged();
}

void TViewKisit::SetFixFldList(const QStringList& names)
{
    kisit.FixFldList = names;
    // GridRowMoved does not ask whether a row is free, so dragging is switched off while there are
    // fixed fields. MoveRow checks the rows itself and still works.
    ncGrid->RowMoving = names.isEmpty();
    ShowAll();
}

// --- what is shown

QString TViewKisit::CellText(int index, int col) const
{
    const TKisitRow& row = kisit.rows[size_t(index)];
    switch (col) {
    case TKisit::kcConnector: return row.connector ? Words(row.connector == 1 ? And : Or) : QString();
    case TKisit::kcNegation: return row.negated ? Words(Not) : QString();
    case TKisit::kcField: return row.field < 0 ? row.text : kisit.Fields()[size_t(row.field)].Shown();
    case TKisit::kcOperator: return TKisit::OperatorText(row.op);
    case TKisit::kcValue1: return row.value1;
    case TKisit::kcValue2: return row.value2;
    default: return QString::number(index + 1);
    }
}

void TViewKisit::NormaliseAndShowGrids()
{
    // Must come before the cells are written, or a connector that was just filled in would be
    // missing from the grid.
    kisit.Normalise();
    ncGrid->SetDataRowCount(int(kisit.rows.size()));
    for (int row = 0; row < int(kisit.rows.size()); row++)
        for (int col = 0; col <= TKisit::kcValue2; col++)
            ncGrid->SetCells(col, GridRowOf(row), CellText(row, col));
    ncGrid->Repaint();
    ShowOrder();
}

void TViewKisit::ShowOrder()
{
    const auto show = [this](int row, const QString& number, const QString& field, const QString& direction) {
        ncOrder->SetCells(ocNumber, row, number);
        ncOrder->SetCells(ocField, row, field);
        ncOrder->SetCells(ocDirection, row, direction);
    };
    // The grid keeps one data row even without an order. That row is blanked, or it would go on
    // showing the texts of an earlier field. The ticks are not written here; OrderLook supplies
    // them.
    ncOrder->SetDataRowCount(std::max(int(kisit.order.size()), 1));
    if (kisit.order.empty())
        show(1, {}, {}, {});
    for (int row = 1; const TSiralamaRow& one : kisit.order) {
        show(row, QString::number(row), kisit.Fields()[size_t(one.field)].Shown(),
            Words(one.descending ? Descending : Ascending));
        row++;
    }
    ncOrder->Changed(TChange::Cells);
}

void TViewKisit::ShowAll(int row)
{
    NormaliseAndShowGrids();
    ncGrid->MoveTo(TKisit::kcField, GridRowOf(row));
    ShowText();
}

// The words are shown and not the SQL, because SQLTxt raises for rows that are not complete, which
// is normal while the user is typing.
void TViewKisit::ShowText() { LBL_SQL->SetCaption(OnWherePage() ? UserSQLTxt().trimmed() : UserOrderTxt()); }

void TViewKisit::UserChanged()
{
    // Set before the call, so that a handler of OnChangeData already finds the frame changed.
    changed = true;
    ShowText();
    OnChangeData(this);
}

void TViewKisit::GridLook(int col, int row, TCellLook& look)
{
    // Leaves out the titles, the number column and grid rows without a record. It must stand
    // first, as the calls below index the rows.
    if (!row || !col || row > int(kisit.rows.size()))
        return;
    if (!kisit.TakesPart(RecordAt(row), TColumn(col)))
        look.background = ClosedColour;
    else if (!kisit.IsFree(RecordAt(row)))
        look.background = FixedColour;
}

void TViewKisit::OrderLook(int col, int row, TCellLook& look)
{
    if (row && col == ocUsed && row <= int(kisit.order.size()))
        look.tick = kisit.order[size_t(RecordAt(row))].used ? tkOn : tkOff;
}

// --- pages and sizes

void TViewKisit::SetShowWhereTab(bool on)
{
    showWhere = on;
    // One page is left in any case: switching this one off switches the other one on.
    // SetShowOrderTab does the same the other way round.
    showOrder |= !on;
    ShowPages();
}

void TViewKisit::SetShowOrderTab(bool on)
{
    showOrder = on;
    showWhere |= !on;
    ShowPages();
}

void TViewKisit::ShowPages()
{
    const bool both = showWhere && showOrder;  // one page alone needs no tab
    TS_Where->SetTabVisible(both);
    TS_Order->SetTabVisible(both);
    // With both pages shown, the restriction comes to the front, whichever page was open before.
    PC->SetActivePage(showWhere ? TS_Where : TS_Order);
    ShowText();
}

void TViewKisit::SetValueColWidth(int width)
{
    valueWidth = width;
    DoColResize();
}

void TViewKisit::DoColResize()
{
    // The name of the field takes what the others leave.
    const auto stretch = [](TKorCompGrid& grid, int stretched) {
        int left = grid.Width() - TCustomGrid::BarSize;
        for (int col = 0; col < grid.ColCount(); col++)
            left -= col == stretched ? 0 : grid.ColWidths(col);
        grid.SetColWidths(stretched, std::max(left, 100));
        grid.SetTopRow(1);  // it may have scrolled while it had no size
        grid.SetLeftCol(1);
        grid.MoveTo(grid.Col(), grid.Row());
    };
    // A value column takes a fifth of the grid, at most 180, but not less than valueWidth: 140 in
    // a grid 700 wide, 180 in one 1200 wide. This has to precede the stretching, which subtracts
    // these widths.
    for (const int col : {TKisit::kcValue1, TKisit::kcValue2})
        ncGrid->SetColWidths(col, std::max(valueWidth, std::min(ncGrid->Width() / 5, 180)));
    stretch(*ncGrid, TKisit::kcField);
    stretch(*ncOrder, ocField);
}

// --- editing a row

bool TViewKisit::IsDate(int row) const
{
    const int field = kisit.rows[size_t(row)].field;
    // With otIn the cell holds several values in one text, which a date editor could not show, so
    // such a row counts as plain text.
    return field >= 0 && IsDateFieldType(kisit.Fields()[size_t(field)].type) && kisit.rows[size_t(row)].op != otIn;
}

void TViewKisit::GridFind(TComponent*, int col, TWinControl*& control)
{
    const int row = RecordAt(ncGrid->Row());
    // Leaves "control" as it came for a cell that does not take part. The row is compared with the
    // size before TakesPart uses it as an index.
    if (!kisit.Activated() || row >= int(kisit.rows.size()) || !kisit.TakesPart(row, TColumn(col)))
        return;
    control = col <= TKisit::kcOperator ? CBX_Gen.get() : IsDate(row) ? static_cast<TWinControl*>(PAN_Dt) : PAN_Reh;
}

void TViewKisit::GridCheck(TComponent*, int col, int row, bool& allowed)
{
    // In a row that is not free only the field is locked; its operator and values may still be
    // edited.
    allowed = col != TKisit::kcField || kisit.IsFree(RecordAt(row));
}

QStringList TViewKisit::ChoicesOf(int col) const
{
    if (col == TKisit::kcConnector)
        return {Words(And), Words(Or)};
    // The empty entry lets the user take a negation back; item 1 sets it.
    if (col == TKisit::kcNegation)
        return {QString(), Words(Not)};
    QStringList choices;
    if (col == TKisit::kcField) {
        for (const TKisitField& field : kisit.Fields())
            choices += field.Shown();
        // The brackets follow the fields, and Choose works out their places from that: with 5
        // fields, item 5 is "(" and item 6 is ")".
        return choices + QStringList{"(", ")"};
    }
    for (const TOperatorType op : Offered)
        if (op != otNone || UseEmptyOpr)
            choices += TKisit::OperatorText(op);
    return choices;
}

void TViewKisit::GridGet(TComponent*, int col, int row, const QString& text)
{
    if (col <= TKisit::kcOperator) {
        const QStringList choices = ChoicesOf(col);
        CBX_Gen->Items.Clear();
        CBX_Gen->Items.AddStrings(choices);
        // An empty field cell is not in the list, so the place is -1 and nothing is selected;
        // Choose then leaves the row alone.
        CBX_Gen->SetItemIndex(int(choices.indexOf(text)));
    } else if (IsDate(RecordAt(row))) {
        // An empty value, or one that is not a date, starts the editor at today.
        DT->SetDateTime(ParseDate(text).value_or(Today()));
        RehDT->SetVisible(bool(OnNeedGuide));
    } else
        EditValue(kisit.rows[size_t(RecordAt(row))], text);
}

void TViewKisit::EditValue(const TKisitRow& row, const QString& text)
{
    // The row must have a field here, since its place is used as an index without a test.
    const TFieldType type = kisit.Fields()[size_t(row.field)].type;
    const bool several = row.op == otIn;
    // A single value of a numeric field is edited as a number, with decimals for ftFloat and
    // ftFMTBcd and as an integer for the other numeric types. The list of otIn needs separators,
    // so it is edited as text whatever the field.
    Edit->TypeOfField = several || !IsNumericFieldType(type) ? taString
        : type == ftFloat || type == ftFMTBcd
        ? taDouble
        : taInteger;
    Edit->SetText(text);
    Rehber->SetVisible(!several && OnNeedGuide);
}

// "item" is the place in the list from ChoicesOf for the same column, so the two methods must
// change together.
void TViewKisit::Choose(int index, int col, int item)
{
    if (item < 0)
        return;
    TKisitRow& row = kisit.rows[size_t(index)];
    switch (col) {
    case TKisit::kcConnector: row.connector = item + 1; return;
    case TKisit::kcNegation: row.negated = item == 1; return;
    case TKisit::kcOperator: row.op = Offered[item]; return;
    default: break;
    }
    const int fields = int(kisit.Fields().size());
    const bool opened = row.text == "(";
    // The row is built anew: the connector stays, and so does the operator if a field was chosen.
    // Negation and values belonged to the former field or bracket and are dropped.
    row = {.connector = row.connector,
        .text = item < fields ? QString()
            : item == fields  ? "("
                              : ")",
        .field = item < fields ? item : -1,
        .op = item < fields ? row.op : -1};
    // A new opening bracket brings its closing one along, at the end of all rows. Choosing "("
    // again in a row that already had it adds no second one.
    if (row.text == "(" && !opened)
        kisit.rows.push_back({.text = ")"});  // "row" is no longer valid
}

void TViewKisit::GridSet(TComponent*, int col, int row, QString& text)
{
    const int record = RecordAt(row);
    if (col <= TKisit::kcOperator)
        Choose(record, col, CBX_Gen->ItemIndex());
    else {
        // Dates are kept as the text of DateText, which GridGet reads back with ParseDate.
        TKisitRow& one = kisit.rows[size_t(record)];
        (col == TKisit::kcValue1 ? one.value1 : one.value2) = IsDate(record) ? DateText(DT->DateTime()) : Edit->Text();
    }
    // Tells whether the row has nothing to fill in after the current column. If the chosen
    // operator closes kcValue1, choosing it completes the row; if both values are open, the row is
    // complete after kcValue2, as column 7 does not exist.
    const auto closed = [&](int next) { return next > TKisit::kcValue2 || !kisit.TakesPart(record, TColumn(next)); };
    if (row == int(kisit.rows.size()) && col >= TKisit::kcOperator && closed(col + 1))
        kisit.rows.emplace_back();  // a complete last row makes room for the next one
    NormaliseAndShowGrids();
    // Read again by index, because the row may have moved in memory when another was added.
    text = CellText(record, col);
    UserChanged();
}

void TViewKisit::RehberClick(TComponent*)
{
    const int field = kisit.rows[size_t(RecordAt(ncGrid->Row()))].field;
    if (field < 0)
        return;
    const TKisitField& asked = kisit.Fields()[size_t(field)];
    const bool date = IsDate(RecordAt(ncGrid->Row()));
    QString value = date ? DateText(DT->DateTime()) : Edit->Text();
    // The handler may replace "value". The result goes into the open editor, not into the row;
    // GridSet stores it later. GridGet shows the buttons only when there is a handler, so there is
    // no test here.
    OnNeedGuide(this, asked.name, asked.Shown(), asked.type, value);
    if (!date)
        Edit->SetText(value);
    else if (const auto chosen = ParseDate(value))
        DT->SetDateTime(*chosen);
}

// --- rows come, go and move

void TViewKisit::AddRow()
{
    if (!kisit.Activated() || !OnWherePage())
        return;
    // GridSet writes to a row by its number, so the active editor is cleared before rows are
    // added, removed or moved.
    ncGrid->ClearActiveControl();
    kisit.rows.emplace_back();
    // An empty row says nothing yet, so neither this method nor InsertRow reports a change.
    ShowAll(int(kisit.rows.size()) - 1);
}

void TViewKisit::InsertRow()
{
    const int row = RecordAt(ncGrid->Row());
    if (!kisit.Activated() || !OnWherePage() || !kisit.IsFree(row))
        return;
    ncGrid->ClearActiveControl();
    kisit.rows.insert(kisit.rows.begin() + row, TKisitRow());
    ShowAll(row);
}

void TViewKisit::DeleteRow()
{
    const int row = RecordAt(ncGrid->Row());
    if (!kisit.Activated() || !OnWherePage() || !kisit.IsFree(row))
        return;
    ncGrid->ClearActiveControl();
    kisit.rows.erase(kisit.rows.begin() + row);
    // At least one row must remain, since AddFilter looks at the last one without a test.
    if (kisit.rows.empty())
        kisit.rows.emplace_back();
    UserChanged();
    // The row that moved up is selected, or the new last one: deleting record 2 of three leaves
    // two rows and selects record 1.
    ShowAll(std::min(row, int(kisit.rows.size()) - 1));
}

void TViewKisit::ClearCells()
{
    const int index = RecordAt(ncGrid->Row());
    if (!kisit.Activated() || !OnWherePage())
        return;
    TKisitRow& row = kisit.rows[size_t(index)];
    // Clears from the current column to the right, as later columns depend on earlier ones: on the
    // operator, it and both values go while the field stays. In a row that is not free, clearing
    // starts at the operator at the earliest column, so its field is kept.
    const int from = kisit.IsFree(index) ? ncGrid->Col() : int(TKisit::kcOperator);
    if (from <= TKisit::kcConnector)
        row.connector = 0;
    if (from <= TKisit::kcNegation)
        row.negated = false;
    if (from <= TKisit::kcField)
        row.field = -1, row.text.clear();
    if (from <= TKisit::kcOperator)
        row.op = -1;
    if (from <= TKisit::kcValue1)
        row.value1.clear();
    row.value2.clear();
    NormaliseAndShowGrids();
    UserChanged();
}

// Takes one row out and puts it in at "to", and the rows between close up. From A B C D, moving 1
// to 3 gives A C D B, and moving 3 to 1 gives A D B C. Both places must exist.
template <class T> static void Move(std::vector<T>& rows, int from, int to)
{
    const auto first = rows.begin();
    from < to ? std::rotate(first + from, first + from + 1, first + to + 1)
              : std::rotate(first + to, first + from, first + from + 1);
}

void TViewKisit::MoveRow(int by)
{
    const bool where = OnWherePage();
    TKorCompGrid& grid = where ? *ncGrid : *ncOrder;
    const int from = RecordAt(grid.Row()), to = from + by, count = int(where ? kisit.rows.size() : kisit.order.size());
    // The target row must be free as well, because it would be pushed aside. The bounds are tested
    // first, so IsFree is not asked about a row outside.
    if (!kisit.Activated() || to < 0 || to >= count || (where && (!kisit.IsFree(from) || !kisit.IsFree(to))))
        return;
    grid.ClearActiveControl();
    where ? Move(kisit.rows, from, to) : Move(kisit.order, from, to);
    NormaliseAndShowGrids();
    grid.MoveTo(grid.Col(), GridRowOf(to));
    UserChanged();
}

void TViewKisit::GridRowMoved(TComponent*, int from, int to)
{
    Move(kisit.rows, RecordAt(from), RecordAt(to));
    NormaliseAndShowGrids();
    UserChanged();
}

void TViewKisit::OrderRowMoved(TComponent*, int from, int to)
{
    // With an empty order the grid still has its one blank row, which has no record to move.
    if (std::max(from, to) <= int(kisit.order.size()))
        Move(kisit.order, RecordAt(from), RecordAt(to));
    NormaliseAndShowGrids();
    UserChanged();
}

// --- the order

void TViewKisit::OrderDblClick(TComponent*)  // Space, too
{
    const int row = RecordAt(ncOrder->Row());
    // The direction column is left out because it has an editor of its own. The blank row of an
    // empty order has nothing to tick.
    if (row >= int(kisit.order.size()) || ncOrder->Col() > ocField)
        return;
    kisit.order[size_t(row)].used ^= true;
    ncOrder->Changed(TChange::Cells);
    UserChanged();
}

void TViewKisit::OrderGet(TComponent*, int, int row, const QString&)
{
    // The flag serves as the place in the list: 0 ascending, 1 descending. The blank row shows
    // ascending.
    CBX_Order->SetItemIndex(row <= int(kisit.order.size()) && kisit.order[size_t(RecordAt(row))].descending);
}

void TViewKisit::OrderSet(TComponent*, int, int row, QString& text)
{
    if (row > int(kisit.order.size()))
        return;
    // Sets the direction only; whether the field is used for the order remains a matter of its
    // tick.
    kisit.order[size_t(RecordAt(row))].descending = CBX_Order->ItemIndex() == 1;
    text = CBX_Order->Text();
    UserChanged();
}

// --- the menu

void TViewKisit::GridKeyDown(TComponent*, uint16_t& key, unsigned shift)
{
    if (shift == ssCtrl && (key == VK_UP || key == VK_DOWN))
        key = 0;  // a row that may not move: the keys do nothing else
}

void TViewKisit::PopupPopup(TComponent*)
{
    const bool where = OnWherePage();
    const TKorCompGrid& grid = where ? *ncGrid : *ncOrder;
    const int row = RecordAt(grid.Row()), last = int(where ? kisit.rows.size() : kisit.order.size()) - 1;
    // Rows of the order have no fixed fields, so each of them counts as free.
    const auto isFree = [&](int at) { return !where || kisit.IsFree(at); };
    for (TMenuItem* item : {mnAddRow.get(), mnInsRow.get(), mnDelRow.get(), mnClear.get()})
        item->Visible = where && kisit.Activated();
    mnInsRow->Enabled = mnDelRow->Enabled = isFree(row);
    mnMoveDown->Enabled = kisit.Activated() && row < last && isFree(row);
    mnMoveUp->Enabled = kisit.Activated() && row > 0 && isFree(row) && isFree(row - 1);
    mnShowSQL->Checked = LBL_SQL->Visible();
}

void TViewKisit::mnShowSQLClick(TComponent*)
{
    LBL_SQL->SetVisible(!LBL_SQL->Visible());
    // The constructor reads this value, so the choice also holds for frames opened later.
    TUserValues::Write("ViewKisit", "SHOWSQL", LBL_SQL->Visible() ? "1" : "0");
}
