/*
 * Turns a list of e-documents into paper or PDF files, once the user has been asked what the
 * chosen way needs. Both entry points give their documents to a TEDocPrintRun, hook the caller's
 * callback to it, and then let it print or pass it to MakePdfFiles. The closing message is taken
 * from the run's own counts, so it must come after the output.
 */
#include "module/edoc/dialogs/printing/print_buttons.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/switches.h"
#include "module/edoc/dialogs/viewer/pdf_files.h"
#include "module/edoc/dialogs/viewer/printer_form.h"
#include "module/ui/framework/modal.h"
#include <QDir>

static void TellNotPrinted(const TEDocPrintRun& run, const QString& words)
{
    // Silent at both ends: of five documents, 0 or 5 printed says nothing, while 3 printed lists
    // the other two.
    if (run.PrintedCount() && run.PrintedCount() < run.Count())
        ShowMessageDialog(words + run.NotPrinted().join(", "), mkNotice);
}

// A document that fails ends the run. The files of those before it are handed over all the same.
static void MakePdfFiles(TEDocPrintRun& run, const TEDocPdfWish& wish)
{
    // Asked before any work, so giving up here ends the run with no folder made.
    const QString target = wish.oneEach ? QString() : SelectPdfFileName();
    if (!wish.oneEach && target.isEmpty())
        return;
    const QString folder = MakePdfPath();
    std::exception_ptr failure;
    try {
        run.SaveAsPdf(folder, wish.namedByNumber);
    } catch (...) {
        // Kept until the finished files are merged or handed over. Thrown again at the end, it
        // also skips the caller's TellNotPrinted.
        failure = std::current_exception();
    }
    bool taken = run.HasFiles();
    if (!taken)
        QDir(folder).removeRecursively();
    else if (wish.oneEach)
        taken = PrintPdfFiles(folder, wish.namedByNumber ? TPdfNames::Kept : TPdfNames::Asked);
    else
        MergePdfFiles(folder, target);
    // When PrintPdfFiles returns false the run is not told that its files were handed over.
    if (taken)
        run.HandedOver();
    if (failure)
        std::rethrow_exception(failure);
}

void PrintDrafts(TEBelge kind, std::vector<TEDocToPrint> drafts, const TOnEDocPrinted& printed)
{
    const bool web = IsWebStyleDesktop();
    const QString question = web ? Msg(5171, "make a PDF file?") : Msg(3781, "print now?");
    if (ShowMessageDialog(QString::number(drafts.size()) + " adet taslak için " + question, mkYesNo) != mrYes)
        return;
    const bool setsUpPage = !web && ShowMessageDialog("Yazıcı Ayarları Yapılsın mı?", mkYesNo) == mrYes;
    TEDocPrintRun run(kind, std::move(drafts));
    run.OnPrinted = printed;
    if (web)  // the desktop elsewhere gets one file, and prints it
        MakePdfFiles(run, {});
    else
        run.Print({.atFirst = setsUpPage ? TEDocPrintRun::SetUpPage : TEDocPrintRun::UsualPrinter});
    TellNotPrinted(run, "Basılmamış faturalar : ");
}

void PrintEDocuments(TComponent* owner, TEBelge kind, std::vector<TEDocToPrint> documents, const TEDocPdfWish& pdf,
    const TOnEDocPrinted& printed)
{
    TEDocPrintRun::TOnPaper paper{.atFirst = TEDocPrintRun::ChoosePrinter};
    // A web style desktop skips this form and prints with ChoosePrinter and the default copies.
    if (!pdf.inPlaceOfPaper && !IsWebStyleDesktop()) {
        const auto settings = NewDialog<TPrinterAyarForm>(owner, TPrinterAyarForm::WithCopies);
        if (settings->ShowModal() != mrOk)
            return;
        if (settings->PrinterDeger == TPrinterAyarForm::SetUpPage)
            paper.atFirst = TEDocPrintRun::SetUpPage;
        paper.copies = settings->NushaSayisi;
        paper.collated = settings->Harmanla;
    }
    TEDocPrintRun run(kind, std::move(documents));
    run.OnPrinted = printed;
    if (pdf.inPlaceOfPaper)
        MakePdfFiles(run, pdf);
    else
        run.Print(paper);
    TellNotPrinted(run, Msg(4636, "These documents were not printed:") + ' ');
}
