#include "module/edoc/screens/printing/print_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "platform/ui/screen.h"
#include <QScopeGuard>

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

void TEDocPrintForm::DoShow()
{
    TFormChild::DoShow();
    List->InitGrid2();
    cbDocTypeChange(this);
}

// ---- The list

void TEDocPrintForm::OpenList()
{
    xBelge_no.Restrict(ListedDocuments());
    List->SQL.SetText(ListSql());
    List->Refresh();
    if (List->View().Rows().Count() && !std::exchange(fitted, true) && !List->LoadLayoutGrid())
        List->BestFit();  // once: the user's widths stay
}

// The last number follows the first one, also when it was emptied.
void TEDocPrintForm::LeaveLastNumber(TComponent*)
{
    if (xBelge_no.To->Code().isEmpty())
        xBelge_no.To->SetText(xBelge_no.From->Code());
}

QString TEDocPrintForm::Cell(int record, const char* column) const
{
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
    if (record >= 0 && btnBasim->Enabled())
        ShowDocument(record);
}

// ---- Printing

void TEDocPrintForm::cbPdfBelgeBazindaClick(TComponent*)
{
    cbBelgeNumaraDosyaAdi->SetEnabled(cbPdfBelgeBazinda->Checked());
    if (!cbPdfBelgeBazinda->Checked())
        cbBelgeNumaraDosyaAdi->SetChecked(false);
}

// Without those that were printed before, or that the user does not want again: he is asked until he agrees.
std::vector<int> TEDocPrintForm::ChosenRecords(bool onlyUnprinted) const
{
    std::vector<int> records;
    bool agreed = !ConfirmReprint(def.kind);
    for (const int record : List->SelectedRecords()) {
        const bool printed = Cell(record, def.printedColumn) == "E";
        if (printed && onlyUnprinted)
            continue;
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
    const auto idle = qScopeGuard([&] {
        SetCaption(caption);
        enable(true);
    });
    SetCaption(caption + " - " + Msg(-7272, "Printing"));
    enable(false);
    PrintRecords(button == btnPrintOnlyUnprinted);
}
