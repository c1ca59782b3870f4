// Three pages on which a user defines his columns: the keys, the query, the fields that are written.
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/core/text/text.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/reports/book/cells.h"
#include "module/ui/reports/book/dialog_form.h"
#include "module/ui/reports/result/user_columns.h"
#include "platform/ui/grid/string_grid.h"
#include "platform/ui/loss_question.h"

namespace {
// Edits a copy of the caller's set. Saving and deleting entries change `edited` at once, and
// Finish assigns it back to `manager`, so closing the dialog earlier leaves the caller's set as it
// was. The exception is the reset in BackClick, which empties both. ShowLists brings lists and
// editors in line with `edited`, and ShowState adapts the shared buttons to the page in front.
class TfrmRaporUserDefinedColumnsWizard : public TReportDialog {
public:
    explicit TfrmRaporUserDefinedColumnsWizard(TUserDefinedReportFieldsManager& manager);
    void WndProc(TMessage& message) override;
protected:
    void DoShow() override
    {
        TReportDialog::DoShow();
        ShowState();  // the buttons have got their declared captions since the form was built
    }
private:
    // The values are page indexes: Step() casts the active index, GoTo sets it from a step, and
    // NextClick adds one. They must stay in the order of the three tab sheets declared below.
    enum TStep { Keys, Query, Fields };
    TStep Step() const { return TStep(pgKolonTanim->ActivePageIndex()); }
    void GoTo(TStep step);
    void ShowState(TComponent* = nullptr);
    void ShowLists();
    void ShowKey(int index);
    void ShowField(int index);
    void CommitKey(TComponent*);
    void CommitField(TComponent*);
    void RowClick(TComponent*);
    // The buttons below the pages are shared, so the handlers choose between keys and fields by
    // the page in front.
    void SaveClick(TComponent* sender) { Step() == Keys ? CommitKey(sender) : CommitField(sender); }
    void NewClick(TComponent*) { Step() == Keys ? ShowKey(-1) : ShowField(-1); }
    void DeleteClick(TComponent*);
    void BackClick(TComponent*);
    void NextClick(TComponent*);
    void InsertPlaceholder();
    std::optional<std::pair<TStep, QString>> Objection() const;
    void Finish();

    TUserDefinedReportFieldsManager& manager;
    // A full copy, callbacks included, so the assignment in Finish hands OnSaveItem and
    // OnDeleteItem back along with the data.
    TUserDefinedReportFieldsManager edited;
    // Set by ShowKey and ShowField; the commit methods and DeleteClick use them as indexes into
    // the lists of `edited`, so a change to a list must be followed by ShowLists, which resets
    // both.
    int keyIndex = -1, fieldIndex = -1;  // in the editors; -1: a new one
    // clang-format off
    Ctl<TPageControl> pgKolonTanim{this, "pgKolonTanim"};
    Ctl<TTabSheet> TabSorguAnahtar{pgKolonTanim, "TabSorguAnahtar", {.msg = -7180}};
    Ctl<TComboBox> cbSorgudaKulKol{TabSorguAnahtar, "cbSorgudaKulKol", {.label = -7181, .chars = 6}};
    Ctl<TComboBox> cbDegerTip{TabSorguAnahtar, "cbDegerTip", {.label = -7182, .chars = 24, .change = ON(ShowState)}};
    Ctl<TComboBox> cbValue0{TabSorguAnahtar, "cbValue0", {.label = 27050, .chars = 12}};
    Ctl<TKorEdit> neSearchValue0{TabSorguAnahtar, "neSearchValue0", {.label = -7183, .chars = 24}};
    Ctl<TComboBox> cbCallBackValue{TabSorguAnahtar, "cbCallBackValue", {.label = -7184, .chars = 6}};
    // Its enter event commits the key, and CommitKey sends the focus back to cbSorgudaKulKol, so
    // that several keys can be typed in a row. Golge_Text2 does the same for the fields.
    Ctl<TKorEdit> golge_text0{TabSorguAnahtar, "golge_text0", {.chars = -1, .enter = ON(CommitKey)}};
    Ctl<TStringGrid> cxGridAnahtar{TabSorguAnahtar, "cxGridAnahtar", {.click = ON(RowClick)}};
    Ctl<TTabSheet> TabKolonSorgu{pgKolonTanim, "TabKolonSorgu", {.msg = -7185}};
    Ctl<TLabel> lblOrnek{TabKolonSorgu, "lblOrnek", {.align = alTop}};
    Ctl<TMemo> MemoSQL{TabKolonSorgu, "MemoSQL", {.align = alClient}};
    Ctl<TTabSheet> TabKolonTanim{pgKolonTanim, "TabKolonTanim", {.msg = -7186}};
    Ctl<TGroupBox> GrpSaha{TabKolonTanim, "GrpSaha", {.msg = -1287}};
    Ctl<TKorEdit> edSorguSaha{GrpSaha, "edSorguSaha", {.label = -7194, .chars = 20}};
    Ctl<TKorEdit> edColCaption{GrpSaha, "edColCaption", {.label = -7133, .chars = 20, .max = 50}};
    Ctl<TComboBox> cbNdsType{GrpSaha, "cbNdsType", {.label = -2151, .chars = 18}};
    Ctl<TComboBox> cbColor{GrpSaha, "cbColor", {.label = 27030, .chars = 18}};
    Ctl<TCheckBox> chkBold{GrpSaha, "chkBold", {.msg = -4128}};
    Ctl<TCheckBox> chkItalic{GrpSaha, "chkItalic", {.msg = -4176}};
    Ctl<TCheckBox> chkBasimRule{GrpSaha, "chkBasimRule", {.msg = -7193, .click = ON(ShowState)}};
    Ctl<TGroupBox> GrpBasimRule{TabKolonTanim, "GrpBasimRule", {.msg = -7193}};
    Ctl<TComboBox> cbBaslikRuleCol{GrpBasimRule, "cbBaslikRuleCol", {.label = -7195, .chars = 6}};
    Ctl<TComboBox> cbBaslikRuleOperand{GrpBasimRule, "cbBaslikRuleOperand", {.label = 27050, .chars = 12}};
    Ctl<TKorEdit> edKolonBaslikBasValue{GrpBasimRule, "edKolonBaslikBasValue", {.label = -7183, .chars = 18}};
    Ctl<TComboBox> cbDataRuleCol{GrpBasimRule, "cbDataRuleCol", {.label = -7196, .chars = 6}};
    Ctl<TComboBox> cbDataRuleOperand{GrpBasimRule, "cbDataRuleOperand", {.label = 27050, .chars = 12}};
    Ctl<TKorEdit> edDataRuleValue{GrpBasimRule, "edDataRuleValue", {.label = -7183, .chars = 18}};
    Ctl<TKorEdit> Golge_Text2{TabKolonTanim, "Golge_Text2", {.chars = -1, .enter = ON(CommitField)}};
    Ctl<TStringGrid> cxGridCol{TabKolonTanim, "cxGridCol", {.click = ON(RowClick)}};
    Ctl<TButton> btnKaydet{this, "btnKaydet", {.msg = 27051, .click = ON(SaveClick)}};
    Ctl<TButton> btnYeni{this, "btnYeni", {.msg = 27052, .click = ON(NewClick)}};
    Ctl<TButton> btnSil{this, "btnSil", {.msg = -782, .click = ON(DeleteClick)}};
    Ctl<TButton> btnBack{this, "btnBack", {.msg = -7179, .click = ON(BackClick)}};
    Ctl<TButton> btnNext{this, "btnNext", {.msg = -6245, .click = ON(NextClick)}};
    // clang-format on
};
using TWizard = TfrmRaporUserDefinedColumnsWizard;

TWizard::TfrmRaporUserDefinedColumnsWizard(TUserDefinedReportFieldsManager& manager)
    : TReportDialog("frmRaporUserDefinedColumnsWizard", {.tag = -7206, .width = 820, .height = 600}), manager(manager),
      edited(manager)
{
    // The list starts with column 0, so an item's index is the column's number itself and item 0
    // means that none is chosen. The commit methods store ItemIndex without converting it.
    QStringList letters, kinds;
    for (int col = 0; col <= TWorkbook::MostColumns; col++)
        letters += ColumnLetters(col);
    // In the order of TNDSType, because CommitField casts the chosen index back to that type.
    for (int kind = ndstNone; kind <= ndstDovFiyat; kind++)
        kinds += NumberKindCaption(TNDSType(kind));
    for (TComboBox* box : {&*cbSorgudaKulKol, &*cbCallBackValue, &*cbBaslikRuleCol, &*cbDataRuleCol})
        Offer(*box, letters);
    // The order is that of TRuleOperand: 0 equal, 1 not equal, 2 like. The search for a carried
    // value gets just the first two.
    const QStringList operands{InvoiceText(-1230), Msg(-4214, "Not equal"), "Benzer"};
    Offer(*cbValue0, operands.first(2));
    Offer(*cbBaslikRuleOperand, operands);
    Offer(*cbDataRuleOperand, operands);
    Offer(*cbDegerTip, {Msg(-7190, "The cell's value"), Msg(-7191, "Carried down from above")});
    Offer(*cbNdsType, kinds);
    OfferColors(*cbColor);
    // The sample shows the FROM clause that Objection demands. Its two blanks after FROM do no
    // harm if it is copied, as the check folds runs of blanks into one.
    lblOrnek->SetCaption("//Örnek Sorgu ..\nSELECT B.* FROM  TBLANAHTARSAHALAR A\n"
                         "LEFT OUTER JOIN #KULLANILAC ÖZEL TABLOYU YAZINIZ#  B ON (B.CARI_KOD=A."
        + KeyColumnPrefix() + "ANAHTAR1)");
    lblOrnek->SetWordWrap(true);
    lblOrnek->SetHeight(64);
    // From here until Finish the memo holds the current query; `edited.QueryText` does not follow
    // what is typed.
    MemoSQL->SetText(edited.QueryText.trimmed());
    for (TStringGrid* grid : {&*cxGridAnahtar, &*cxGridCol}) {
        grid->SetColCount(4);
        grid->SetFixedCols(0);
        grid->SetCol(0);
        grid->SetLeftCol(0);
        grid->RowSelect = true;
        for (int col = 0; col < 4; col++)
            grid->SetColWidths(col, 185);
    }
    cxGridAnahtar->SetRows(0, {InvoiceText(-7181), InvoiceText(-7182), InvoiceText(-7183), InvoiceText(-7184)});
    cxGridCol->SetRows(0, {InvoiceText(-7194), InvoiceText(-7133), InvoiceText(-2151), InvoiceText(-7193)});
    // GoTo calls ShowState itself; this covers a page that is changed through the page control.
    pgKolonTanim->OnChange = Method(this, &TWizard::ShowState);
    // Comes last, because it takes the kind's caption from cbDegerTip and selects items in the
    // boxes filled above.
    ShowLists();
}

// Lets the form's navigation commands work on the entry in the editors: naPost saves and naDelete
// deletes. Other navigation codes are also answered with 1, but do nothing.
void TWizard::WndProc(TMessage& message)
{
    if (message.Msg != ToForm::Navigate)
        return TReportDialog::WndProc(message);
    message.Result = 1;
    if (message.WParam == naPost)
        SaveClick(this);
    else if (message.WParam == naDelete)
        DeleteClick(this);
}

void TWizard::GoTo(TStep step)
{
    pgKolonTanim->SetActivePageIndex(step);
    ShowState();
}

// Works out from the controls' present state what is enabled, visible and how the buttons read, so
// it may be called at any time and as often as wanted. The unused parameter lets it serve as an
// event handler too.
void TWizard::ShowState(TComponent*)
{
    const bool carried = cbDegerTip->ItemIndex() == vUpForward;
    for (TControl* control : std::initializer_list<TControl*>{cbValue0, neSearchValue0, cbCallBackValue})
        control->SetEnabled(carried);
    // A key that takes the cell itself has no search. Clearing it here keeps the text of a
    // formerly carried key from being saved with it.
    if (!carried) {
        neSearchValue0->SetText({});
        cbValue0->SetItemIndex(rEqual);
    }
    GrpBasimRule->SetEnabled(chkBasimRule->Checked());
    // The query page has no list whose entries could be saved or deleted.
    for (TButton* button : {&*btnKaydet, &*btnYeni, &*btnSil})
        button->SetEnabled(Step() != Query);
    // One button with two meanings: on the first page it resets the whole set, on the query page
    // it inserts a key. BackClick makes the same distinction, so both must change together.
    btnBack->SetVisible(Step() != Fields);
    btnBack->SetCaption(Step() == Keys ? Msg(-7178, "Reset") : Msg(-7179, "Insert a key"));
    btnNext->SetCaption(Step() == Fields ? Msg(-364, "Finish") : InvoiceText(-6245));
}

// Each list ends with an empty row, which stands for a new entry.
void TWizard::ShowLists()
{
    // One row for the titles and one for the new entry: two keys give four rows, with the titles
    // in row 0, the keys in 1 and 2, and the empty row 3.
    cxGridAnahtar->SetRowCount(int(edited.UserDefinedKeyFieldList.size()) + 2);
    for (int row = 1; TUserDefinedKeyField & key : edited.UserDefinedKeyFieldList) {
        key.Id = row;  // its place names its column in the key table
        cxGridAnahtar->SetRows(row++,
            {ColumnLetters(key.ColumnUsedQuery), cbDegerTip->Items[key.ValuationType], key.SearchValue,
                ColumnLetters(key.ReturnValueColumn)});
    }
    cxGridCol->SetRowCount(int(edited.ResultFields.size()) + 2);
    for (int row = 1; TResultField & field : edited.ResultFields) {
        // Fields are numbered from 0, whereas keys are numbered from 1.
        field.Id = row - 1;
        cxGridCol->SetRows(
            row++, {field.FieldName, field.Caption, NumberKindCaption(field.NDSType), field.Rule ? "✓" : ""});
    }
    // After a deletion, the row that held the last entry becomes the empty one and would still
    // show the old text: of three entries, row 3 is left over and must be cleared.
    for (TStringGrid* grid : {&*cxGridAnahtar, &*cxGridCol}) {
        grid->ClearRow(grid->RowCount() - 1);
        grid->SetRow(grid->RowCount() - 1);
    }
    // Both editors go back to a new entry, even when just one of the lists has changed, because
    // the indexes they hold may no longer fit.
    ShowKey(-1);
    ShowField(-1);
}

void TWizard::RowClick(TComponent* grid)
{
    // The title row gives -1 and the empty last row gives the size of the list. ShowKey and
    // ShowField take either for a new entry.
    const int index = static_cast<TStringGrid*>(grid)->Row() - 1;
    grid == cxGridAnahtar ? ShowKey(index) : ShowField(index);
}

void TWizard::ShowKey(int index)
{
    // As size_t, -1 becomes a huge number, so one comparison catches both ends: with two keys, -1
    // and 2 both lead to a new key, while 0 and 1 are kept.
    keyIndex = size_t(index) < edited.UserDefinedKeyFieldList.size() ? index : -1;
    const TUserDefinedKeyField key =
        keyIndex < 0 ? TUserDefinedKeyField() : edited.UserDefinedKeyFieldList[size_t(index)];
    // A new key has -1 here, which is shown as item 0. CommitKey refuses that item, so a column
    // must really be chosen.
    cbSorgudaKulKol->SetItemIndex(std::max(key.ColumnUsedQuery, 0));
    cbDegerTip->SetItemIndex(key.ValuationType);
    cbValue0->SetItemIndex(key.SearchOperand);
    neSearchValue0->SetText(key.SearchValue);
    cbCallBackValue->SetItemIndex(std::max(key.ReturnValueColumn, 0));
    // Must follow the assignments: it reads the kind just set in cbDegerTip and enables or clears
    // the search accordingly.
    ShowState();
}

void TWizard::ShowField(int index)
{
    // The same test as in ShowKey: an index outside the list shows the defaults of TResultField,
    // black and without rules.
    fieldIndex = size_t(index) < edited.ResultFields.size() ? index : -1;
    const TResultField field = fieldIndex < 0 ? TResultField() : edited.ResultFields[size_t(index)];
    edSorguSaha->SetText(field.FieldName);
    edColCaption->SetText(field.Caption);
    cbNdsType->SetItemIndex(field.NDSType);
    ShowColor(*cbColor, HexStrToColor(field.Color));
    chkBold->SetChecked(field.Bold);
    chkItalic->SetChecked(field.Italic);
    chkBasimRule->SetChecked(field.Rule);
    const auto show = [](const TDefinedColumnsRule& rule, TComboBox* column, TComboBox* operand, TKorEdit* value) {
        column->SetItemIndex(rule.Column);
        operand->SetItemIndex(rule.Operand);
        value->SetText(rule.Value);
    };
    show(field.CaptionRule, cbBaslikRuleCol, cbBaslikRuleOperand, edKolonBaslikBasValue);
    show(field.DataRule, cbDataRuleCol, cbDataRuleOperand, edDataRuleValue);
    ShowState();
}

void TWizard::CommitKey(TComponent*)
{
    // Asked for before the checks, so the focus returns to the first editor even when nothing is
    // saved.
    FocusLater(cbSorgudaKulKol);
    // The Id is a placeholder, since ShowLists numbers the keys by their place. With no operand
    // selected the index is -1, which becomes rEqual.
    const TUserDefinedKeyField key{-1, cbSorgudaKulKol->ItemIndex(), TValuationType(cbDegerTip->ItemIndex()),
        TRuleOperand(std::max(cbValue0->ItemIndex(), 0)), neSearchValue0->Text(), cbCallBackValue->ItemIndex()};
    auto& keys = edited.UserDefinedKeyFieldList;
    if (key.ColumnUsedQuery <= 0)
        return;
    // The limit concerns new keys alone: with ten keys present an existing one can still be
    // replaced. The message spells out the number, so it must be changed together with MostKeys.
    if (keyIndex >= 0)
        keys[size_t(keyIndex)] = key;
    else if (keys.size() < edited.MostKeys)
        keys.push_back(key);
    else
        ShowMessageDialog(Msg(-7210, "Key fields: at most") + " 10 " + Msg(-713, "can be defined.") + ' ', mkWarning);
    ShowLists();
}

void TWizard::CommitField(TComponent*)
{
    FocusLater(edSorguSaha);
    const bool ruled = chkBasimRule->Checked();
    // Without the check mark, default rules are stored; whatever still stands in the disabled rule
    // editors is dropped.
    const auto rule = [ruled](TComboBox* column, TComboBox* operand, TKorEdit* value) {
        return ruled
            ? TDefinedColumnsRule{column->ItemIndex(), TRuleOperand(operand->ItemIndex()), value->Text().trimmed()}
            : TDefinedColumnsRule();
    };
    // The values are given by position, so their order must be that of the members of
    // TResultField.
    const TResultField field{-1, edSorguSaha->Text().trimmed(), edColCaption->Text().trimmed(),
        ColorToHexStr(ChosenColor(*cbColor)), chkBold->Checked(), chkItalic->Checked(),
        TNDSType(cbNdsType->ItemIndex()), ruled, rule(cbBaslikRuleCol, cbBaslikRuleOperand, edKolonBaslikBasValue),
        rule(cbDataRuleCol, cbDataRuleOperand, edDataRuleValue)};
    // Blank editors are no entry. Finish depends on this, as it commits the editors without asking
    // whether anything stands in them.
    if (field.FieldName.isEmpty())
        return;
    (fieldIndex < 0 ? edited.ResultFields.emplace_back() : edited.ResultFields[size_t(fieldIndex)]) = field;
    ShowLists();
}

void TWizard::DeleteClick(TComponent*)
{
    // -1 on the query page and for a new entry, so there is nothing to delete and no question is
    // asked.
    const int index = Step() == Keys ? keyIndex : Step() == Fields ? fieldIndex : -1;
    if (index < 0 || ShowMessageDialog(InvoiceText(-1398), mkYesNoLoss) != mrYes)
        return;
    if (Step() == Keys)
        edited.UserDefinedKeyFieldList.erase(edited.UserDefinedKeyFieldList.begin() + index);
    else
        edited.ResultFields.erase(edited.ResultFields.begin() + index);
    // Later entries have moved up by one; this renumbers them and drops the outdated index.
    ShowLists();
}

void TWizard::BackClick(TComponent*)
{
    if (Step() == Query)
        return InsertPlaceholder();
    if (ShowMessageDialog(InvoiceText(-1398), mkYesNoLoss) != mrYes)
        return;
    edited.ClearItems();
    // The caller's set is emptied at once, not on Finish, so closing the dialog afterwards does
    // not bring it back.
    manager.ClearItems();
    // ShowLists does not touch the memo, which would otherwise hand the old query to Finish.
    MemoSQL->SetText({});
    ShowLists();
    if (manager.OnDeleteItem)
        manager.OnDeleteItem();
}

void TWizard::NextClick(TComponent* sender)
{
    if (Step() == Fields)
        return Finish();
    // A key that was chosen but not saved is taken along. CommitKey leaves the box at item 0, so
    // coming back and pressing Next again does not add it twice.
    if (Step() == Keys && cbSorgudaKulKol->ItemIndex() > 0)
        CommitKey(sender);
    // Nothing is checked between the pages; Objection does that at the end. The sum stays in
    // range, because the last page has returned above.
    GoTo(TStep(Step() + 1));
}

void TWizard::InsertPlaceholder()
{
    // Offers the keys by their names and columns, and appends the chosen one to the query on a
    // line of its own, behind the prefix that the key table's columns carry. Without keys there is
    // nothing to offer, and the user is sent to the first page.
    TPickerRequest request{.columns = {{"AnahtarSaha", "#-7207"}, {"Colon", "#-2609"}}, .caption = InvoiceText(-7180)};
    for (const TUserDefinedKeyField& key : edited.UserDefinedKeyFieldList)
        request.rows.push_back({"Anahtar" + QString::number(key.Id), ColumnLetters(key.ColumnUsedQuery)});
    if (request.rows.empty())
        return GoTo(Keys);
    if (const std::optional<TPickedRow> row = ShowTablePicker(request))
        MemoSQL->SetText(MemoSQL->Text() + '\n' + KeyColumnPrefix() + row->Key());
}

std::optional<std::pair<TWizard::TStep, QString>> TWizard::Objection() const
{
    // The first objection wins and names the page where it can be put right. The checks that need
    // no database come first, and the fields are compared after the query has proved that it can
    // be opened.
    if (edited.UserDefinedKeyFieldList.empty())
        return {{Keys, Msg(27017, "Choose the column of the report that holds the key.")}};
    // Three carried keys pass, a fourth is refused. The message repeats the number as text.
    if (std::ranges::count(edited.UserDefinedKeyFieldList, vUpForward, &TUserDefinedKeyField::ValuationType) > 3)
        return {{Keys, Msg(-7208, "Keys carried down: at most") + " 3 " + Msg(-713, "can be defined.") + ' '}};
    // Blanks and line breaks are folded and case is ignored, so "from  TblAnahtarSahalar a"
    // passes. The alias A is part of the test.
    if (!edited.QueryText.simplified().toUpper().contains("FROM TBLANAHTARSAHALAR A"))
        return {{Query, Msg(-7211, "The query must read")}};
    QStringList fields;
    try {
        fields = edited.QueryFields();
    } catch (const std::exception& error) {
        return {{Query, Msg(-7209, "The query is not valid.") + '\n' + error.what()}};
    }
    for (const TResultField& field : edited.ResultFields)
        if (!fields.contains(field.FieldName, Qt::CaseInsensitive))
            return {{Fields,
                "Tanımlanan sorgu saha adı [ " + field.FieldName + " ] kolon sorgu tanımında bulunmamaktadır."}};
    return std::nullopt;
}

void TWizard::Finish()
{
    CommitField(this);  // what stands in the editors is meant too
    // Must come before Objection, which judges the query in `edited` and not the memo.
    edited.QueryText = MemoSQL->Text().trimmed();
    if (const auto objection = Objection()) {
        ShowMessageDialog(objection->second, mkWarning);
        // The dialog stays open with everything that was entered, and the caller's set has not
        // been touched yet.
        return GoTo(objection->first);
    }
    manager = edited;
    // Called after the assignment, so that the handler finds the new columns in the manager.
    if (manager.OnSaveItem)
        manager.OnSaveItem();
    ModalResult = mrOk;
}
}

bool TUserDefinedReportFieldsManager::ShowWizard() { return TReportDialog::Run<TWizard>(*this); }
