/*
 * Runs a saved draft without the user and writes the result to a file as Excel, PDF or web data.
 * OpenedPreQueryForm runs a program and returns the pre-query form that it brought up;
 * RaporTaslagiCalistir loads the draft into such a form, presses its report button, waits for the
 * result and writes it. What goes wrong on the way is raised as a warning.
 */
#include "module/ui/reports/prequery/draft_run.h"
#include "module/ui/reports/prequery/prequery_form.h"
#include "module/ui/reports/result/report_thread.h"
#include "platform/system/files.h"
#include "platform/ui/screen.h"
#include <QScopeGuard>
#include "module/ui/reports/drafts/draft_engine.h"
#include "module/ui/reports/web/publishing.h"

[[noreturn]] static void NoSuchReport() { RaiseWarning("Rapor bulunamadı"); }

TOnSorguForm& OpenedPreQueryForm(const std::function<void()>& openProgram)
{
    const TRef<TForm> before = Screen().ActiveForm();
    openProgram();
    auto* form = dynamic_cast<TOnSorguForm*>(Screen().ActiveForm());
    // If the same form is active as before, the program has opened none.
    if (!form || form == before)
        NoSuchReport();
    return *form;
}

// The file is written whether or not the service takes the data.
static void WriteWebReport(const IRaporBook& book, int draft, const QString& file)
{
    const QString data = book.ExportToWebNavigatorData();
    if (const auto found = TRaporTaslakEngine::FindRaporTaslakBilgi(draft))
        std::ignore = UpdateNavigatorReport(*found, data);
    WriteWholeFile(file, data.toUtf8());
}

static void WriteResult(IRaporBook& book, int draft, TRaporCiktiTipi output, const QString& file)
{
    // The right to export web data is asked for here; for the other formats a false from Write
    // leads to the refusal.
    if (output == rctWebReport && book.MayExport())
        WriteWebReport(book, draft, file);
    else if (output == rctWebReport || !book.Write(file, output == rctPdf ? bfPdf : bfExcel))
        RaiseWarning(Msg(27583, "You may not export this report."));
}

void RaporTaslagiCalistir(TOnSorguForm& form, int draft, TRaporCiktiTipi output, const QString& file)
{
    // The guard reads the setting before it is changed below, and restores it even when something
    // raises. It also frees the form, so the caller must not use it afterwards.
    const auto close = qScopeGuard([&form, classic = UseFormulaOneReport()] {
        form.Free();
        UseFormulaOneReport() = classic;
    });
    UseFormulaOneReport() = false;  // all rows on one sheet
    form.FromRaporCalistir = true;
    form.CanDoSaveFormLayout = false;
    form.Hide();
    if (output < rctExcel || output > rctWebReport)
        NoSuchReport();
    form.TaslakIDForRaporCalistir(draft);
    form.Event([&] {
        form.RaporBtn1->Click();
        TRaporForm* result = form.ActiveRaporForm();
        if (!result)
            NoSuchReport();
        result->WaitForReport();
        // Checked before anything is written, so that a part of the rows does not pass for the
        // whole report.
        if (result->Incomplete())
            RaiseWarning(result->RaporStatus->SimpleText());
        WriteResult(*result->RaporBook, draft, output, file);
    });
}
