// A user at the import wizard, for tests and measurements.
#pragma once
#include "module/ui/import/wizard.h"
#include "platform/system/paths.h"
#include "platform/system/workbook.h"

inline QString WorkbookOf(const QStringList& titles, int rows, const std::function<QVariant(int, int)>& value)
{
    TSheet sheet{"Sayfa1", {}, rows, value};
    for (const QString& title : titles)
        sheet.columns.push_back({title});
    const QString file = NewTempFile("aktarim.xlsx");
    WriteWorkbook(file, sheet);
    return file;
}

inline QString WorkbookOf(const QStringList& titles, const std::vector<QVariantList>& rows)
{
    return WorkbookOf(titles, int(rows.size()), [&](int row, int column) { return rows[size_t(row)].value(column); });
}

inline void PressNext(TfrmKorExcelImport& wizard, int times = 1)
{
    while (times--)
        wizard.Click(*wizard.btnIleri);
}

inline void TypeCell(TfrmKorExcelImport& wizard, TGridControl& grid, int row, const char* column, const QString& text)
{
    wizard.Event([&] {
        grid.FocusGridRow(row);
        if (!grid.BeginEdit(grid.View().FindCol(column)))
            return;
        wizard.ActiveControl()->SetText(text);
        grid.EndEdit(true);
    });
}

// A letter a row: ready, Failed, imported (+), not imported (-), left out (o).
inline QString States(const TfrmKorExcelImport& wizard)
{
    QString states;
    for (const TBaseExcel* row : wizard.Table().Objects())
        states += "rFs~+-o"[row->Status()];
    return states;
}

// The whole workbook as it stands, into a form that takes one. "look" sees the wizard before it closes.
inline QString ImportedStates(
    auto& form, const QString& file, const std::function<void(TfrmKorExcelImport&)>& look = {}, bool onlyNew = false)
{
    form.Event([&] { form.DataImportWizardShow(file); });
    TfrmKorExcelImport& wizard = *TfrmKorExcelImport::Open();
    wizard.chkOnlyNewRecord->SetChecked(onlyNew);
    PressNext(wizard, 2);
    const QString states = States(wizard);
    if (look)
        look(wizard);
    wizard.Close();
    ProcessMessages();
    return states;
}

inline QString Reason(const TfrmKorExcelImport& wizard, int row) { return wizard.Table()[row].object->StatusMessage; }
