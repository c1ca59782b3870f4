/*
 * Asks the user for files and folders and hands finished PDFs over. Both bulk functions take a
 * folder of collected PDFs, go through it from the oldest file to the newest, and remove it when
 * they leave. On the web-style desktop no dialog is shown: names are made up and the results go to
 * the host. Elsewhere the user picks the place and is told where the files are, unless each file
 * was named by hand.
 */
#include "module/edoc/dialogs/viewer/pdf_files.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/core/settings/switches.h"
#include "module/edoc/rules/model/ubl_node.h"
#include "platform/printing/pdf.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/shell.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/questions.h"
#include <QDir>
#include <QScopeGuard>

// ---- Asking

QString SelectFolderDialog(const QString& title)
{
    TFileOpenDialog dialog(nullptr);
    dialog.Title = title;
    dialog.Options += ofPickFolders;
    return dialog.Execute() ? dialog.FileName : QString();
}

QString SelectPdfFileName(const QString& proposal)
{
    // The web-style desktop gets a new name in the temporary folder, and the proposal is not used.
    if (IsWebStyleDesktop())
        return GetTempFolder() + NewUuid() + ".pdf";
    TSaveDialog dialog(nullptr);
    dialog.FileName = proposal;
    dialog.Filter = Msg(-6985, "PDF files") + " (*.pdf)|*.pdf";
    dialog.DefaultExt = "pdf";
    dialog.Options += ofOverwritePrompt;
    if (!dialog.Execute())
        return {};
    const QFileInfo chosen(dialog.FileName);
    // A name with another ending gets .pdf in its place: "list.xml" becomes "list.pdf". The
    // overwrite prompt has not asked about that new name, so it goes through FreeFileName.
    return chosen.suffix().toLower() == "pdf"
        ? dialog.FileName
        : FreeFileName(chosen.path(), chosen.completeBaseName(), ".pdf");
}

// ---- Handing over

void TellSaved(const QString& file) { ShowMessageDialog("Kaydedildi. Dosya : " + file, mkNotice); }

void HandToHost(const QString& file, const char* verb)
{
    if (Host)
        Host->Deliver(file, verb);
    else
        OpenWithShell(file);
}

static void HandToWebDesktop(const QString& pdf) { HandToHost(pdf, PrintsThroughPdf.IsOn() ? "print" : "open"); }

static QFileInfoList PdfFilesIn(const QString& folder)
{
    // QDir::Time alone puts the newest first; Reversed turns that into the order of saving, which
    // the merged pages follow.
    return QDir(folder).entryInfoList({"*.pdf"}, QDir::Files, QDir::Time | QDir::Reversed);
}

void MergePdfFiles(const QString& folder, const QString& into)
{
    // The guard also runs when merging throws. The merged file must lie outside the folder, or it
    // would be removed with it.
    const auto remove = qScopeGuard([&] { QDir(folder).removeRecursively(); });
    QStringList files;
    for (const QFileInfo& file : PdfFilesIn(folder))
        files += file.filePath();
    MergePdfs(files, into);
    IsWebStyleDesktop() ? HandToWebDesktop(into) : TellSaved(into);
}

bool PrintPdfFiles(const QString& folder, TPdfNames names)
{
    const auto remove = qScopeGuard([&] { QDir(folder).removeRecursively(); });
    const bool web = IsWebStyleDesktop(), asksEach = !web && names == TPdfNames::Asked;
    // Where each file is asked for, the folder itself serves as target only to pass the test for
    // empty below; the loop then takes its names from the dialog.
    const QString target = web ? MakePdfPath() : asksEach ? folder : SelectFolderDialog("Klasör Seçiniz ");
    if (target.isEmpty())
        return false;
    for (const QFileInfo& file : PdfFilesIn(folder)) {
        const QString copy = asksEach ? SelectPdfFileName(file.fileName()) : QDir(target).filePath(file.fileName());
        // Giving up at the third file leaves the first two copies where they were saved, while the
        // collected folder still goes.
        if (copy.isEmpty())
            return false;
        WriteWholeFile(copy, ReadWholeFile(file.filePath()));
        if (web)
            HandToWebDesktop(copy);
    }
    if (!web && !asksEach)
        TellSaved(target);
    return true;
}
