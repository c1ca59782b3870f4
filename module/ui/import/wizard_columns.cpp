// The second page: which column carries which field, or which fields are typed.
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/import/sheet_columns.h"
#include "module/ui/import/wizard.h"
#include "platform/base/errors.h"

GRID_FIELDS(TSettingsGridRow, GRID_FIELD(ColumnName, .msg = -2609, .width = 280),
    GRID_FIELD(ExcelColumnName, .msg = -5283, .width = 340, .editable = true, .as = gcDropDown),
    GRID_FIELD(Selected, .msg = 30010, .width = 70, .editable = true),
    GRID_FIELD(DefValue, .msg = 30011, .width = 270, .editable = true))

void TfrmKorExcelImport::SetUpFieldList()
{
    cbExcelSheets->SetStyle(csDropDownList);
    cbHataliKayitlar->SetStyle(csDropDownList);
    cbHataliKayitlar->Items.AddStrings(
        {Msg(-5281, "Leave out the wrong rows"), Msg(-5282, "Import nothing while a row is wrong")});
    cbHataliKayitlar->SetItemIndex(formData ? AllOrNothing : SkipFailedRows);
    cbHataliKayitlar->SetEnabled(!formData);
    chkHeadingRow->ShowState(cbChecked);
    btnSablonYukle->SetKorButtonType(kbtnOpenFile);
    btnSablonSakla->SetKorButtonType(kbtnSaveRap);

    settingRows.Bind(settings);
    settingRows.MayDelete = [](void*) { return false; };
    grdAssign->View().SetRows(&settingRows);
    for (int slot = 0; const TGridField& field : settingRows.Fields()) {
        TGridCol& column = grdAssign->View().AddCol(field, slot++, InvoiceText(field.show.msg));
        column.CanSort = column.CanFilter = column.CanMove = false;
    }
    grdAssign->Adjustable = false;
    grdAssign->SetPopupMenu(PopupSayfaKolonSecimi);
    grdAssign->OnEditing = Method(this, &TfrmKorExcelImport::grdAssignTEditing);
    grdAssign->OnCellLook = Method(this, &TfrmKorExcelImport::colSelCustomDrawCell);
}

void TfrmKorExcelImport::LoadClassFieldTitles()
{
    const bool workbook = Source() == isExcel;
    fields = OfferedColumns(ReturnType, events, ExJSonData);
    settings.clear();
    for (const TImportField& field : fields)
        settings.push_back(std::make_unique<TSettingsGridRow>(
            TSettingsGridRow{.ColumnName = field.DisplayTitle(), .Selected = !workbook && !field.Properties.Optional}));

    TGridView& view = grdAssign->View();
    view.FindCol("ExcelColumnName")->Visible = btnEsletirmeleriTemizle->Visible = workbook;
    view.FindCol("Selected")->Visible = view.FindCol("DefValue")->Visible = !workbook;
    Sec1->Visible = Kaldr1->Visible = !workbook;
    lblExcelEslesmeleri->SetVisible(workbook);
    chkHeadingRow->SetEnabled(workbook);
    chkHeadingRow->ShowState(workbook ? cbChecked : cbUnchecked);
    cbExcelSheets->SetEnabled(workbook);
    cbExcelSheets->Items.Clear();
    if (!workbook)
        ExcelSheets.clear();
    for (auto sheet = ExcelSheets.rbegin(); sheet != ExcelSheets.rend(); ++sheet) {
        BeginAtHeadings(*sheet, fields);
        cbExcelSheets->Items.Add(sheet->name);
    }
    cbExcelSheets->SetItemIndex(cbExcelSheets->Items.Count() - 1);
    MatchExcelFields();
    ShowPage(tsFileSettings);
    FocusLater(grdAssign);
}

const TReadSheet* TfrmKorExcelImport::Sheet() const
{
    const int item = cbExcelSheets->ItemIndex();
    return item < 0 ? nullptr : &ExcelSheets.at(ExcelSheets.size() - 1 - size_t(item));  // the list runs backwards
}

void TfrmKorExcelImport::MatchExcelFields(TComponent*)
{
    const QStringList names = Sheet() ? ColumnNames(*Sheet(), chkHeadingRow->Checked()) : QStringList();
    grdAssign->View().FindCol("ExcelColumnName")->Choices = QStringList{QString()} + names;
    for (size_t i = 0; const QString& name : MatchColumns(fields, names))
        settings[i++]->ExcelColumnName = name;
    grdAssign->View().Refresh();
}

void TfrmKorExcelImport::CheckColumnPage()
{
    if (!Sheet()) {
        FocusLater(cbExcelSheets);
        Abort();
    }
    QString refusal = fields.empty() ? Msg(16, 3933, "There is no field to import.") : QString();
    for (size_t i = 0; i < fields.size() && refusal.isEmpty(); i++)
        if (!fields[i].Properties.Optional && settings[i]->ExcelColumnName.isEmpty())
            refusal = Msg(16, 3932, "Choose a column for the required field %1.").arg(settings[i]->ColumnName);
    if (refusal.isEmpty())
        return;
    ShowMessageDialog(refusal, mkNotice);
    Abort();
}

QStringList TfrmKorExcelImport::UnusedColumns() const
{
    QStringList unused;
    if (!Sheet() || !chkHeadingRow->Checked())
        return unused;
    const QStringList names = ColumnNames(*Sheet(), true);
    for (qsizetype i = 0; i < names.size(); i++)
        if (!Sheet()->rows[0].value(i).toString().trimmed().isEmpty()
            && std::ranges::none_of(settings, [&](const auto& row) { return row->ExcelColumnName == names[i]; }))
            unused += names[i];
    return unused;
}

// --- the list of fields

void TfrmKorExcelImport::grdAssignTEditing(TComponent*, int field, TGridCol* column, bool& allow)
{
    allow = column->Field != "Selected" || fields[size_t(field)].Properties.Optional;
}

void TfrmKorExcelImport::colSelCustomDrawCell(int field, const TGridCol* column, TCellLook& look)
{
    if (column->Field == "Selected")
        look.grey = !fields[size_t(field)].Properties.Optional;
    else if (column->Field == "ExcelColumnName" && look.text.isEmpty()) {
        look.text = Msg(30012, "Choose");
        look.grey = true;
    }
}

void TfrmKorExcelImport::btnEsletirmeleriTemizleClick(TComponent*)
{
    for (const auto& row : settings)
        row->ExcelColumnName.clear();
    grdAssign->View().Refresh();
}

void TfrmKorExcelImport::SelectFields(TComponent* sender)
{
    for (size_t i = 0; i < fields.size(); i++)
        settings[i]->Selected = sender == Sec1.get() || !fields[i].Properties.Optional;
    grdAssign->View().Refresh();
}

// --- templates

void TfrmKorExcelImport::btnSablonSaklaClick(TComponent*)
{
    TImportTemplate kept{
        .Name = ShowInputBox({.caption = Msg(30013, "Enter a name"), .maxLength = 100}).toString().trimmed(),
        .Source = Source(),
        .HasHeader = chkHeadingRow->Checked(),
        .Sheet = cbExcelSheets->Text(),
        .InCorrectRecordsPolicy = cbHataliKayitlar->ItemIndex(),
        .OnlyNewRecords = chkOnlyNewRecord->Checked(),
        .ClassName = ReturnType.Name};
    if (kept.Name.isEmpty())
        return;
    for (const auto& row : settings)
        kept.SettingsGridRows.push_back(*row);
    kept.Save();
}

void TfrmKorExcelImport::btnSablonYukleClick(TComponent*)
{
    const auto picked = ShowTablePicker({.table = "IMPORTTEMPLATE",
        .columns = {{"TITLE", "#-2101"}},
        .restriction = {"CLASSNAME = $1 AND IMPORTTYPE = $2", {ReturnType.Name, QString::number(Source())}},
        .returnColumns = {"INCKEYNO"},
        .caption = Msg(-6324, "Import templates")});
    if (const auto kept = picked ? TImportTemplate::Read((*picked)["INCKEYNO"].toInt()) : std::nullopt)
        Apply(*kept);
}

void TfrmKorExcelImport::Apply(const TImportTemplate& kept)
{
    if (Source() == isExcel) {
        chkHeadingRow->ShowState(kept.HasHeader ? cbChecked : cbUnchecked);
        cbExcelSheets->SetItemIndex(cbExcelSheets->Items.IndexOf(kept.Sheet));
        MatchExcelFields();
    }
    if (cbHataliKayitlar->Enabled())
        cbHataliKayitlar->SetItemIndex(kept.InCorrectRecordsPolicy == AllOrNothing);
    chkOnlyNewRecord->SetChecked(kept.OnlyNewRecords);
    for (size_t i = 0; i < fields.size(); i++) {
        const auto row = std::ranges::find_if(kept.SettingsGridRows, [&](const TSettingsGridRow& one) {
            return one.ColumnName.compare(settings[i]->ColumnName, Qt::CaseInsensitive) == 0;
        });
        if (row != kept.SettingsGridRows.end())
            *settings[i] = {settings[i]->ColumnName, row->ExcelColumnName, row->Selected, row->DefValue};
    }
    grdAssign->View().Refresh();
}
