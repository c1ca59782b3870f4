// The page on which restrictions are put together: the list of rows, its brackets, and the editor of one row.
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/ui/pickers/grid_box.h"
#include "module/ui/reports/prequery/clauses.h"
#include "module/ui/reports/prequery/prequery_form.h"

// The texts stand in the order of TRowKind from rkClose on: rkClose gives index 0 and rkOpen index
// 4. A condition lies below that range and makes at() raise, so the order of the enum and of this
// array must change together.
static QString BracketText(TRowKind kind)
{
    static constexpr std::array texts{")", "Not (", "Or (", "And (", "("};
    return texts.at(size_t(kind - rkClose));
}

// A pattern is a text, whatever it is compared with.
static TFieldType TypeOfValues(const TPreQueryColumn& column, TRestrictionOperator op)
{
    return op == roLike ? ftString : column.type;
}

// Works on its own copy of the list, so the values in Data keep their stored form.
static QStringList ShownValues(TFieldType type, QStringList values)
{
    for (QString& value : values)
        value = RestrictionValueText(type, value);
    return values;
}

// --- the list

void TOnSorguForm::ShowRestrictions(int selected)
{
    QStringList words;
    KisitLB->Items.Clear();
    for (bool begins = true; const TRestrictionRow& row : Data.rows) {
        KisitLB->Items.Add(row.kind == rkCondition ? CaptionOf(row.column) : BracketText(row.kind));
        // The exchange runs for each row, brackets too, and yields whether this row begins an
        // expression. In "A And ( B ) Or C" the conditions A and B get no joining word, since
        // nothing stands before them at their level, while C does.
        if (!std::exchange(begins, row.Opens()) && row.kind == rkCondition)
            words += AndOrRG->Items[!row.withAnd];
        words += KisitLB->Items.Lines().last();
        // Brackets have no operator either, so this skips them as well as conditions not yet
        // confirmed.
        if (row.op == roNone)
            continue;
        // roTag is 99 and has no item in the combo; it is shown as equality.
        words += '[' + KisitTurCombo->Items[row.op == roTag ? roEqual : row.op] + ']';
        const QStringList values = ShownValues(TypeOfValues(Data.columns[size_t(row.column)], row.op), row.values);
        words += values.join(row.op == roBetween ? " - " : ", ");
        if (!row.holds)
            words += '[' + NotRG->Items[1] + ']';
    }
    KisitOzet->SetText(words.join(' '));
    // After the last of four rows is deleted, 3 is asked for and 2 gets selected; an empty list
    // gives -1.
    KisitLB->SetItemIndex(std::min(selected, KisitLB->Items.Count() - 1));
    KisitLBClick(nullptr);
}

void TOnSorguForm::UpdateRestrictionStates()
{
    const std::vector<TRestrictionRow>& rows = Data.rows;
    const bool hasRoom = Idle() && rows.size() < TPreQuery::MostRows;
    const bool afterOperand = !rows.empty() && !rows.back().Opens();
    // Opened minus closed brackets. A closing bracket is allowed only while this is above zero and
    // the last row is not itself an opening one, which would leave an empty pair.
    const auto open = std::ranges::count_if(rows, &TRestrictionRow::Opens)
        - std::ranges::count(rows, rkClose, &TRestrictionRow::kind);
    SahaLB->SetEnabled(Idle());
    KisitLB->SetEnabled(Idle());
    IncBtn1->SetEnabled(hasRoom);
    ExcBtn1->SetEnabled(Idle() && !rows.empty());
    tbParBasla->SetEnabled(hasRoom);
    tbParBitir->SetEnabled(hasRoom && afterOperand && open > 0);
    // At the start or right after an opening bracket there is nothing to join, so only "(" and
    // "Not (" fit. After a condition or a closing bracket the new one needs And or Or.
    mnParAc->Enabled = mnNotParAc->Enabled = !afterOperand;
    mnAndParAc->Enabled = mnOrParAc->Enabled = afterOperand;
}

void TOnSorguForm::AddRestrictionRow(const TRestrictionRow& row)
{
    Data.rows.push_back(row);
    ShowRestrictions(int(Data.rows.size()) - 1);
}

void TOnSorguForm::IncBtn1Click(TComponent*)
{
    if (SahaLB->ItemIndex() < 0 || !IncBtn1->Enabled())
        return;
    AddRestrictionRow({.column = offered[size_t(SahaLB->ItemIndex())]});
    // Works on the selected row, which is the new one because AddRestrictionRow has just selected
    // it. The user thus goes straight to its values.
    KisitLBDblClick(nullptr);
}

void TOnSorguForm::ExcBtn1Click(TComponent*)
{
    const int row = KisitLB->ItemIndex();
    if (row < 0)
        return;
    // Removes this one row only. The partner of a deleted bracket stays, and WellFormed then
    // reports the rows as incomplete.
    Data.rows.erase(Data.rows.begin() + row);
    ShowRestrictions(row);
}

void TOnSorguForm::mnParAcClick(TComponent* item)
{
    AddRestrictionRow({.kind = item == mnAndParAc ? rkOpenAnd
            : item == mnOrParAc                   ? rkOpenOr
            : item == mnNotParAc                  ? rkOpenNot
                                                  : rkOpen});
}

void TOnSorguForm::tbParBaslaClick(TComponent*) { (mnParAc->Enabled ? mnParAc : mnAndParAc)->Click(); }
void TOnSorguForm::tbParBitirClick(TComponent*) { AddRestrictionRow({.kind = rkClose}); }

// --- the editor; row -1 is none

void TOnSorguForm::KisitLBClick(TComponent*)
{
    const int row = KisitLB->ItemIndex();
    LoadRestrictionEditors(row >= 0 && Data.rows[size_t(row)].kind == rkCondition ? row : -1);
    UpdateControlStates();
}

void TOnSorguForm::KisitLBDblClick(TComponent*)
{
    const int row = KisitLB->ItemIndex();
    if (row < 0 || Data.rows[size_t(row)].kind != rkCondition)
        return;
    // Must be set before the editors are loaded, since the layout enables them only while a row is
    // being edited.
    editedRow = row;
    LoadRestrictionEditors(row);
    (KisitTurCombo->Enabled() ? static_cast<TWinControl*>(KisitTurCombo) : Value1Edit)->SetFocus();
    UpdateControlStates();
}

TRestrictionOperator TOnSorguForm::ChosenOperator(int row) const
{
    const bool isTag = row >= 0 && Data.columns[size_t(Data.rows[size_t(row)].column)].source == fstTag;
    // With nothing selected the index is -1, which becomes roEqual.
    return isTag ? roTag : TRestrictionOperator(std::max(KisitTurCombo->ItemIndex(), 0));
}

TFieldType TOnSorguForm::ValueType(int row) const
{
    return row < 0 ? ftString : TypeOfValues(Data.columns[size_t(Data.rows[size_t(row)].column)], ChosenOperator(row));
}

TTextControl& TOnSorguForm::ValueEdit(int row, int which) const
{
    // A list of dates goes to the plain edit, because several dates joined by commas do not fit a
    // mask made for one.
    if (IsDateFieldType(ValueType(row)) && ChosenOperator(row) != roIn)
        return which ? *Tarih2 : *Tarih1;
    return which ? *Value2Edit : *Value1Edit;
}

void TOnSorguForm::LoadRestrictionEditors(int row)
{
    const TRestrictionRow shown = row < 0 ? TRestrictionRow() : Data.rows[size_t(row)];
    // roTag and roNone lie above roIn and have no item, so they fall back to equality.
    KisitTurCombo->SetItemIndex(shown.op <= roIn ? shown.op : roEqual);
    AndOrRG->SetItemIndex(!shown.withAnd);
    NotRG->SetItemIndex(!shown.holds);
    // Has to come after the operator is set, which it reads, and before the texts are filled in,
    // because it clears all the edits.
    LayoutRestrictionEditors(row);
    const QStringList texts = ShownValues(ValueType(row), shown.values);
    listValues = shown.op == roIn ? shown.values : QStringList();
    ValueEdit(row, 0).SetText(shown.op == roIn ? texts.join(", ") : texts.value(0));
    if (shown.op == roBetween)
        ValueEdit(row, 1).SetText(texts.value(1));
}

// Empties the value edits, and shows those that the operator and the type of the field need.
void TOnSorguForm::LayoutRestrictionEditors(int row)
{
    const bool open = editedRow >= 0;
    const TRestrictionOperator op = ChosenOperator(row);
    const auto show = [&](TControl& control, bool shown, bool usable = true) {
        control.SetVisible(shown);
        control.SetEnabled(open && shown && usable);
    };
    const int valueCount = op == roEmpty ? 0 : op == roBetween ? 2 : 1;
    for (TTextControl* edit : std::initializer_list<TTextControl*>{Value1Edit, Tarih1, Value2Edit, Tarih2}) {
        edit->Clear();
        // For a list the edit is only a display: its values come from the picker, and typed text
        // would not reach listValues.
        show(*edit, (valueCount > 0 && edit == &ValueEdit(row, 0)) || (valueCount > 1 && edit == &ValueEdit(row, 1)),
            op != roIn);
    }
    // The joined text of a list, such as "10, 20", is no number, so the edit must take it as a
    // string even for a numeric field.
    const TFieldType type = op == roIn ? ftString : ValueType(row);
    const bool isWhole = type != ftFloat && type != ftFMTBcd;
    Value1Edit->TypeOfField = Value2Edit->TypeOfField = !IsNumericFieldType(type) ? taString
        : isWhole                                                                 ? taInteger
                                                                                  : taDouble;
    show(*RehBtn1, valueCount > 0, op != roTag);
    show(*RehBtn2, valueCount > 1);
    show(*VeLabel, valueCount > 1);
    show(*KisitTurCombo, true, op != roTag);
    show(*NotRG, true);
    // The second test guards the index too, as both arguments are evaluated even for row 0 or -1.
    show(*AndOrRG, row > 0, row > 0 && !Data.rows[size_t(row) - 1].Opens());
    show(*ButtonTamam, true);
    show(*ButtonIpt, true);
}

void TOnSorguForm::KisitTurComboChange(TComponent*)
{
    if (editedRow < 0)
        return;
    // Values do not survive a change of operator: the list is dropped here and the edits are
    // cleared by the layout.
    listValues.clear();
    LayoutRestrictionEditors(editedRow);
}

void TOnSorguForm::ButtonTamamClick(TComponent*)
{
    // Built apart from Data and stored only at the end, so a refused value leaves the old row as
    // it was and the edit open.
    TRestrictionRow row{.column = Data.rows.at(size_t(editedRow)).column,
        .op = ChosenOperator(editedRow),
        .holds = NotRG->ItemIndex() == 0,
        .withAnd = AndOrRG->ItemIndex() == 0};
    if (row.op == roIn) {
        if (listValues.isEmpty()) {
            NotRG->SetFocus();
            return;
        }
        // The commas count as well: 300 values of four characters make 1200 + 299 = 1499 and are
        // refused, although the picker allows that many.
        if (listValues.join(',').size() > TPreQuery::MostListLength)
            RaiseWarning(Msg(-7441, "A list of values may have %1 characters").arg(TPreQuery::MostListLength));
        row.values = listValues;
    } else if (row.op != roEmpty)
        for (int which = 0; which <= (row.op == roBetween); which++) {
            // An untouched mask can still return its separators as text, so a blank one is passed
            // on as an empty value.
            const auto& edit = static_cast<TCustomMaskEdit&>(ValueEdit(editedRow, which));
            row.values += RestrictionValue(ValueType(editedRow), edit.IsMasked() && edit.IsBlank() ? "" : edit.Text());
        }
    Data.rows[size_t(editedRow)] = row;
    EndRestrictionEdit();
}

// A row that was never confirmed would only keep the report from running.
void TOnSorguForm::ButtonIptClick(TComponent*)
{
    if (Data.rows.at(size_t(editedRow)).op == roNone)
        Data.rows.erase(Data.rows.begin() + editedRow);
    EndRestrictionEdit();
}

void TOnSorguForm::EndRestrictionEdit()
{
    // Cleared first, because KisitLB is disabled while a row is edited and has to be usable again
    // before it can take the focus.
    const int row = std::exchange(editedRow, -1);
    UpdateControlStates();
    KisitLB->SetFocus();
    // The row may just have been erased by a cancel; the selection is then limited to the rows
    // that are left.
    ShowRestrictions(row);
}

// --- the values that a field has in the database

static QString SourceOfColumn(const TPreQuery& data, const TPreQueryColumn& column)
{
    if (column.source == fstFieldTableMatch)
        return column.table;
    // With no view given, the table is what stands before the last point: "VIEW.CODE" gives
    // "VIEW".
    return data.StQueryViewName.isEmpty() ? column.name.section('.', 0, -2) : data.StQueryViewName;
}

static TKorGridBoxParams DistinctValues(const TPreQuery& data, const TPreQueryColumn& column)
{
    const QString field = column.Field();
    // Records in which the field has the default value of its type are left out, so the box offers
    // only values that say something.
    return {.Caption = Msg(-2389, "Values:") + ' ' + column.caption,
        .SQL = Sql("SELECT DISTINCT %1 FROM %2 WHERE %3 <> %4 ORDER BY 1", SqlPiece{field},
            SqlPiece{SourceOfColumn(data, column)}, SqlPiece{SQLIsNull(field, column.type)},
            SqlPiece{SQLDefaultLiteral(column.type)}),
        .Columns = {{.Caption = column.caption, .FieldName = field, .FieldType = column.type, .Width = 150}},
        .ReturnField = field,
        .Width = 600,
        .Height = 400,
        .FilterRow = true,
        .ApplyBestFit = false};
}

static bool AskForValues(TKorGridBoxParams& box)  // true: the user confirmed
{
    if (!ShowKorGridBox(box))
        ShowMessageDialog(Msg(27561, "This field has no value in any record."), mkNotice);
    return box.ReturnValue == 1;
}

void TOnSorguForm::RehBtnClick(TComponent* button)
{
    if (ChosenOperator(editedRow) == roIn)
        PickValueList();
    else
        PickDistinctValue(ValueEdit(editedRow, button == RehBtn2));
}

void TOnSorguForm::PickDistinctValue(TTextControl& edit)
{
    TKorGridBoxParams box = DistinctValues(Data, Data.columns[size_t(Data.rows[size_t(editedRow)].column)]);
    // Confirming with nothing picked leaves the edit as it was.
    if (AskForValues(box) && !box.ResultList.empty())
        edit.SetText(box.ResultList.front().Key());
}

void TOnSorguForm::PickValueList()
{
    const TPreQueryColumn& column = Data.columns[size_t(Data.rows[size_t(editedRow)].column)];
    TKorGridBoxParams box = DistinctValues(Data, column);
    box.SelectionField = true;
    box.DblClkOk = false;
    box.MaxAllowedSelection = 1000;
    // The box matches by displayed text, so the stored values are converted for it, and the picked
    // ones are converted back below.
    box.PreSelectedList = ShownValues(column.type, listValues);
    if (!AskForValues(box))
        return;
    // Emptied only after the user has confirmed, so that closing the box keeps the earlier list.
    listValues.clear();
    for (const TPickedRow& picked : box.ResultList)
        listValues += RestrictionValue(column.type, picked.Key());
    Value1Edit->SetText(ShownValues(column.type, listValues).join(", "));
}
