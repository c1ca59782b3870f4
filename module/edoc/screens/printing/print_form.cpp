/*
 * Runs the common part of the bulk print screens: a list with tick boxes, its filters, and the
 * printing of the ticked rows. Derived forms supply the query, the picker condition, the words for
 * the cells and the document keys. Their constructors fill the columns, Loaded builds the grid,
 * and DoShow then triggers the first cbDocTypeChange. A tick is nothing but the selection of the
 * row, so printing starts from SelectedRecords.
 */
#include "module/edoc/screens/printing/print_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "platform/ui/screen.h"
#include <QScopeGuard>

void TTickedList::BuildColumns()
{
    StrColumns.insert(
        StrColumns.begin(), {.Title = "Seç", .DataField = "checkedItem", .Width = 56, .CustomColType = ctCheckBox});
    InitGrid2();
    // Col can be read only after InitGrid2 has built the grid columns.
    TGridCol& tick = *StrColumns.front().Col;
    tick.Editable = tick.CanSort = tick.CanFilter = false;  // it has no value of its own
}

void TTickedList::Press(int x, int y, unsigned shift)
{
    const THit hit = HitTest(x, y);
    // Adding Ctrl makes a plain click on a tick change that row alone and keep the other selected
    // rows.
    TKorvanGrid2::Press(x, y, hit.part == gpRow && IsTick(hit.col) ? shift | ssCtrl : shift);
}

void TTickedList::DoublePress(int x, int y)
{
    // The second of two quick clicks on a tick counts as one more press, so it does not reach the
    // double-click handling that opens a document.
    if (const THit hit = HitTest(x, y); hit.part == gpRow && IsTick(hit.col))
        return Press(x, y, 0);
    TKorvanGrid2::DoublePress(x, y);
}

bool TTickedList::KeyAction(uint16_t key, unsigned shift)
{
    const int record = FocusedRecord();
    // Space works as a tick only in the tick column and with a focused row; other keys and places
    // go to the grid.
    if (key != VK_SPACE || record < 0 || !IsTick(FocusedCol()))
        return TKorvanGrid2::KeyAction(key, shift);
    Select(record, !Selected(record));
    return true;
}

void TTickedList::LookOf(int record, const TGridCol& column, TCellLook& look) const
{
    TKorvanGrid2::LookOf(record, column, look);
    // Drawn from the selection each time, so tick and selection cannot drift apart.
    if (IsTick(&column))
        look.tick = Selected(record) ? tkOn : tkOff;
}

TEDocPrintForm::TEDocPrintForm(TComponent* owner, const TDef& given)
    : TFormChild(owner, given.name, {.tag = given.caption, .width = 1100, .height = 640, .catalogue = 1}),
      dtBaslangic(pnlKisit, given.from, {.text = "Başlangıç Tarihi", .chars = 10}),
      dtBitis(pnlKisit, given.to, {.text = "Bitiş Tarihi", .chars = 10}),
      xBelge_no(pnlKisit, "xBelge_no", {.text = "Belge No Aralığı", .lookup = given.documents, .padded = true}),
      List(GroupBox1, given.grid, {.align = alClient}), def(given)
{
    for (TComboBox* box : {cbDocType.get(), cbTarihKisitTuru.get()})
        box->SetStyle(csDropDownList);
    for (TKorMaskEdit* date : {dtBaslangic.get(), dtBitis.get()})
        date->SetEditMask(GetDateEditMask());
    // The range starts as yesterday to tomorrow: on the 10th it runs from the 9th to the 11th.
    dtBaslangic->SetDate(Today().addDays(-1));
    dtBitis->SetDate(Today().addDays(1));
    xBelge_no.To->OnExit = Method(this, &TEDocPrintForm::LeaveLastNumber);
    xCari_kodu.LinkLabel(5, 2, "CARI_KOD");
    cbBelgeNumaraDosyaAdi->SetEnabled(false);
    btnSorgula->SetKorButtonType(kbtnRefresh);
    btnBasim->SetKorButtonType(kbtnPrint);
    List->MultiSelect = true;
    List->CustomColumnsEnabled = List->RemoveWildCharFromQuery = List->AsyncBinding = false;
    List->OnCellLook = Method(this, &TEDocPrintForm::CellLook);
    List->OnCellDblClick = Method(this, &TEDocPrintForm::CellDblClick);
}

void TEDocPrintForm::Loaded()
{
    TFormChild::Loaded();
    // Has to wait until here, because the derived constructors fill StrColumns after the base
    // constructor has ended.
    List->BuildColumns();
}

void TEDocPrintForm::DoShow()
{
    TFormChild::DoShow();
    cbDocTypeChange(this);
}

// ---- The list

void TEDocPrintForm::OpenList()
{
    // Set again at each opening, so the picker offers numbers of the kind now listed.
    xBelge_no.Restrict(ListedDocuments());
    List->SQL.SetText(ListSql());
    List->Refresh();
    List->FitOnce();
}

// The last number follows the first one, also when it was emptied.
void TEDocPrintForm::LeaveLastNumber(TComponent*)
{
    if (xBelge_no.To->Code().isEmpty())
        xBelge_no.To->SetText(xBelge_no.From->Code());
}

QString TEDocPrintForm::Cell(int record, const char* column) const
{
    // Gives the stored value and not the words drawn by CellLook. An unknown column yields empty
    // text instead of an error.
    const TGridCol* found = List->GetColumnByPropName(column);
    return found ? List->View().Value(record, *found).toString().trimmed() : QString();
}

void TEDocPrintForm::SetCell(int record, const char* column, const QString& text)
{
    if (TGridCol* found = List->GetColumnByPropName(column))
        List->View().SetValue(record, *found, text);
}

void TEDocPrintForm::CellLook(int record, const TGridCol* column, TCellLook& look)
{
    if (record < 0 || !column)
        return;
    const QString text = CellText(record, column->Field, look.text.trimmed());
    if (text != look.text)  // words for a number
        look.alignment = taLeftJustify;
    look.text = text;
}

void TEDocPrintForm::CellDblClick(TComponent*, int record, TGridCol*)
{
    // The print button is disabled during a run, which also keeps a double click from opening a
    // document meanwhile.
    if (record >= 0 && btnBasim->Enabled())
        ShowDocument(record);
}

// ---- Printing

void TEDocPrintForm::cbPdfBelgeBazindaClick(TComponent*)
{
    cbBelgeNumaraDosyaAdi->SetEnabled(cbPdfBelgeBazinda->Checked());
    // Naming files by document number makes sense only with one PDF per document, so the tick goes
    // when that choice goes.
    if (!cbPdfBelgeBazinda->Checked())
        cbBelgeNumaraDosyaAdi->SetChecked(false);
}

// Without those that were printed before, or that the user does not want again: he is asked until he agrees.
std::vector<int> TEDocPrintForm::ChosenRecords(bool onlyUnprinted) const
{
    std::vector<int> records;
    // If this kind needs no confirmation, the user counts as having agreed from the start.
    bool agreed = !ConfirmReprint(def.kind);
    for (const int record : List->SelectedRecords()) {
        const bool printed = Cell(record, def.printedColumn) == "E";
        if (printed && onlyUnprinted)
            continue;
        // With rows printed, new, printed and the answers No and Yes, the first is left out and
        // the other two are kept.
        if (printed && !agreed)
            agreed = ShowMessageDialog(Msg(5479, "Some have been printed before."), mkYesNo) == mrYes;
        if (!printed || agreed)
            records.push_back(record);
    }
    return records;
}

void TEDocPrintForm::PrintRecords(bool onlyUnprinted)
{
    const std::vector<int> records = ChosenRecords(onlyUnprinted);
    if (records.empty() || !MayBegin(records))
        return;
    std::vector<TEDocToPrint> documents;
    for (const int record : records)
        documents.push_back(DocumentIn(record));
    // The callback's place counts within documents, which were built in the order of records, so
    // the same index finds the row. The list is reloaded only after the run, because records holds
    // row numbers of the present list.
    bool some = false;
    PrintEDocuments(this, def.kind, std::move(documents),
        {cbPDFBas->Checked(), cbPdfBelgeBazinda->Checked(), cbBelgeNumaraDosyaAdi->Checked()}, [&](size_t place) {
            some = true;
            SetCell(records[place], def.printedColumn, "E");
        });
    if (some)
        OpenList();
}

void TEDocPrintForm::btnBasimClick(TComponent* button)
{
    const auto enable = [this](bool on) {
        for (TControl* part :
            std::initializer_list<TControl*>{pnlUst, GroupBox1, btnSorgula, btnBasim, btnPrintOnlyUnprinted})
            part->SetEnabled(on);
    };
    const QString caption = Caption();
    // Set up before anything is changed, so the caption and the controls come back on every way
    // out, also on an early return or an exception in PrintRecords.
    const auto idle = qScopeGuard([&] {
        SetCaption(caption);
        enable(true);
    });
    SetCaption(caption + " - " + Msg(-7272, "Printing"));
    enable(false);
    PrintRecords(button == btnPrintOnlyUnprinted);
}
