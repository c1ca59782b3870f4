// Small services for a report's result: remembered page texts, results in files of the user's own, the page count.
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/user_values.h"
#include "module/ui/reports/book/page_setup.h"
#include "module/ui/reports/result/report_thread.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/dialogs.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QScopeGuard>

namespace {
// Flattens the texts into one array, header cells before footer cells and line by line.
// SayfaDuzeniOku has to walk them in the same order, because no position is stored.
void SayfaDuzeniSakla(TBasisClass&, const TPageTexts& texts)
{
    QJsonArray cells;
    for (const TPageTexts::TCells* part : {&texts.HCells, &texts.FCells})
        for (const auto& line : *part)
            for (const QString& cell : line)
                cells += cell;
    TUserValues::Write(
        "Rapor_" + texts.ReportUnqId, "SayfaDuzeni", QJsonDocument(cells).toJson(QJsonDocument::Compact));
}

bool SayfaDuzeniOku(TBasisClass&, TPageTexts& texts)
{
    const auto stored = QJsonDocument::fromJson(
        TUserValues::Read("Rapor_" + texts.ReportUnqId, "SayfaDuzeni").toUtf8());
    // Nothing stored, or damaged text, gives no array; the caller's texts then stay as they are.
    if (!stored.isArray())
        return false;
    qsizetype next = 0;
    // The shape comes from the caller's texts, not from the store: if the header has 6 cells, the
    // footer starts at entry 6. Entries beyond the end of the array read as empty texts.
    for (TPageTexts::TCells* part : {&texts.HCells, &texts.FCells})
        for (auto& line : *part)
            for (auto& cell : line)
                cell = stored[next++].toString();
    return true;
}

template <class Dialog> QString AskForResultFile(TBasisRaporForm& form)  // empty: the user gave up
{
    auto* dialog = new Dialog(&form);
    const auto free = qScopeGuard([&] { dialog->Free(); });
    dialog->Filter = Msg(27610, "Report results") + " (*.vts)|*.vts";
    dialog->DefaultExt = "vts";
    dialog->Options = {ofOverwritePrompt};
    // The name is copied into the result before the guard frees the dialog.
    return dialog->Execute() ? dialog->FileName : QString();
}

void RaporSakla(TBasisClass&, TBasisRaporForm& form)  // such a file is a workbook that other programs read
{
    // Asked before the dialog, so that nobody picks a file for a result that may not be exported.
    if (!form.RaporBook->MayExport())
        return;
    if (const QString file = AskForResultFile<TSaveDialog>(form); !file.isEmpty())
        form.RaporBook->SaveToFile(file);
}

// In a window of its own: the links and totals of the one that asks belong to other rows.
void RaporOku(TBasisClass&, TBasisRaporForm& asking)
{
    const QString file = AskForResultFile<TOpenDialog>(asking);
    if (file.isEmpty())
        return;
    auto* form = TForm::New<TRaporForm>(asking.Owner());
    // Until the window is shown nobody else looks after it, so a file that fails to load must not
    // leave it behind.
    auto discard = qScopeGuard([&] { form->Free(); });
    form->ReportFileLoading = true;
    form->ReportUnqId = asking.ReportUnqId;
    form->ProgNo = asking.ProgNo;
    form->SetCaption(asking.Caption());
    // The cast limits the assignment to the print settings; the cells of the asking book are not
    // copied.
    static_cast<TPrintSettings&>(*form->RaporBook) = *asking.RaporBook;  // the file holds only cells
    form->RaporBook->SetPrintHeader(asking.RaporBook->CodedHeader());
    form->RaporBook->ShowZeroValues = asking.RaporBook->ShowZeroValues;
    form->RaporBook->LoadFromFile(file);
    discard.dismiss();
    form->Show();
    // Started last, when cells and settings are in place. The thread works on the form by
    // reference, so the form has to outlive it.
    TRaporThread::Start(std::make_unique<TRaporThread>(*form));
}

void ShowInformation(TBasisClass&, TBasisRaporForm& form, int pages)
{
    ShowMessageDialog(form.Caption() + '\n' + Msg(27611, "Pages in all: %1").arg(pages), mkNotice);
}

const bool resultExports = [] {
    RegisterExport(ReportExtensionLibrary, "SayfaDuzeniOku", SayfaDuzeniOku);
    RegisterExport(ReportExtensionLibrary, "SayfaDuzeniSakla", SayfaDuzeniSakla);
    RegisterExport(ReportExtensionLibrary, "RaporSakla", RaporSakla);
    RegisterExport(ReportExtensionLibrary, "RaporOku", RaporOku);
    RegisterExport(ReportExtensionLibrary, "ShowInformation", ShowInformation);
    return true;
}();
}
