// The buttons of the viewer.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/settings/switches.h"
#include "module/edoc/dialogs/viewer/attachment_forms.h"
#include "module/edoc/dialogs/viewer/pdf_files.h"
#include "module/edoc/dialogs/viewer/printer_form.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/records/archive_records.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "module/edoc/rules/model/ubl_node.h"
#include "module/ui/framework/modal.h"
#include "module/ui/mail/recipients.h"
#include "module/ui/reports/book/draft_print.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/dialogs.h"
#include <QFileInfo>

// ---- Files

QString TEFaturaGoruntulemeForm::FileName() const
{
    // A document without an official number gets a new name on each call, so a caller that needs
    // the same name twice must keep the first result.
    const QString number = NameOfStored(DocumentKind(), view.documentKey).officialNumber;
    return number.isEmpty() ? NewUuid() : HarmlessFileName(number);
}

QString TEFaturaGoruntulemeForm::NewOwnFile(const QString& extension)
{
    // Each file gets a folder of its own, so equal names cannot collide. The destructor removes
    // the listed folders, and a file made here lasts no longer than the window.
    tempFolders += MakePdfPath();
    return tempFolders.last() + '/' + FileName() + extension;
}

QString TEFaturaGoruntulemeForm::MakePdf()
{
    // The newer view saves its own page; if that yields no file name, or in the older view, the
    // PDF is made from fhtml.
    QString pdf = webViewMode ? korEFaturaBrowser->SaveAsPdf() : QString();
    return pdf.isEmpty() ? HtmlToPdf(fhtml) : pdf;
}

// ---- Printing

bool TEFaturaGoruntulemeForm::MayPrintAgain()
{
    // The mark is read afresh for invoices, waybills and e-archive documents, as it may have
    // changed since the window opened. A producer receipt keeps the value that came with the view.
    const TEBelge kind = DocumentKind();
    if (kind == ebEFatura || kind == ebEIrsaliye)
        view.printed = IsEInvoicePrinted(view.documentKey);
    else if (kind == ebEArsiv)
        view.printed = IsEArchivePrinted(view.documentKey);
    // The question comes only for a document that is already printed and of a kind that wants
    // confirmation; otherwise printing goes on unasked.
    return !view.printed || !ConfirmReprint(kind)
        || ShowMessageDialog(Msg(5480, "The document has been printed before."), mkYesNo) == mrYes;
}

// An empty name and no value differ: the PDF way knows no printer and returns an empty string,
// which PrintAndMark still logs and marks as printed.
std::optional<QString> TEFaturaGoruntulemeForm::Print(bool asks)
{
    const bool webDesktop = IsWebStyleDesktop();
    if (webDesktop && PrintsThroughPdf.IsOn() && view.kind != rkXml) {
        HandToHost(MakePdf(), "print");
        return QString();
    }
    if (!webDesktop && !view.approved)
        ShowMessageDialog(Msg(3989, "The document is not approved."), mkNotice);

    bool choosesPrinter = asks;
    if (asks && !webDesktop && !webViewMode) {
        const auto settings = NewDialog<TPrinterAyarForm>(this, TPrinterAyarForm::WithoutCopies);
        const int answer = settings->ShowModal();
        if (answer == mrAbort)
            return {};
        // mrOk with the first choice leads to the printer dialog, mrOk with the second to the page
        // setup and then the usual printer. mrCancel skips both and prints on the usual printer;
        // only mrAbort stops.
        choosesPrinter = answer == mrOk && settings->PrinterDeger == TPrinterAyarForm::ChoosePrinter;
        if (answer == mrOk && !choosesPrinter)
            korEFaturaBrowser->PageSetup();
    }
    TPrintDialog wish(this);  // as it is, the usual printer
    // The printer dialog must run before Print, which takes its settings from wish. Giving up
    // there means that the browser is not called at all.
    if ((choosesPrinter && !wish.Execute()) || !korEFaturaBrowser->Print(wish))
        return {};
    return wish.Printer;
}

void TEFaturaGoruntulemeForm::MarkPrinted()
{
    view.printed = true;
    // Without a key there is no record to mark, so the mark lives only in this window.
    if (view.documentKey == 0)
        return;
    // Tested before the kind, because an e-archive document has the kind rkInvoice and would
    // otherwise be marked as an e-invoice.
    if (view.isEArsiv)
        MarkEArchivePrinted(view.documentKey);
    else if (view.kind == rkProducerReceipt)
        MarkProducerReceiptPrinted(view.documentKey);
    else
        MarkEInvoicePrinted(view.documentKey);
}

bool TEFaturaGoruntulemeForm::PrintAndMark(bool asks)
{
    // Tests for a value, not for an empty text, so that a print without a printer name is logged
    // too.
    const std::optional<QString> printer = Print(asks);
    if (!printer)
        return false;
    LogEDocumentPrint(DocumentKind(), view.documentKey, *printer);
    MarkPrinted();
    return true;
}

void TEFaturaGoruntulemeForm::btnBasimClick(TComponent*)
{
    // The order matters: the reprint question comes before anything is printed, and the window
    // closes only after a print that went through.
    if (!MayPrintAgain() || !PrintAndMark(true) || webViewMode)
        return;
    if (Modal())
        ModalResult = mrOk;
    else
        Close();
}

// ---- PDF and mail

void TEFaturaGoruntulemeForm::btnPDFKaydetClick(TComponent*)
{
    const bool asks = !IsWebStyleDesktop() && !fOnlyPDFPath;
    // No folder is asked for on the web-style desktop or when the caller set fOnlyPDFPath. In the
    // second case the result goes to fPDFPath, without a message.
    const QString folder = asks ? SelectFolderDialog("Klasör Seçiniz ") : MakePdfPath();
    if (folder.isEmpty())
        return;
    // QFile::rename does not replace an existing file but fails, so a free name is needed first.
    const QString file = FreeFileName(folder, FileName(), ".pdf");
    if (!QFile::rename(MakePdf(), file))
        RaiseWarning("Dosya Tasinamadi. Kayıtlar tamamlanamadı!" + file);
    if (asks)
        TellSaved(file);
    else if (IsWebStyleDesktop())
        HandToHost(file, "open");
    else
        fPDFPath = file;
}

static const TSpecialParam mailsHtml{"EBELGE", "EPOSTAHTML", 43904, "Mails carry e-documents as HTML, not as a PDF."};

// The page itself where the company wants it so, or where no PDF can be made.
QString TEFaturaGoruntulemeForm::MailAttachment()
{
    if (!mailsHtml.IsOn())
        try {
            // A failed rename falls through to the HTML page, just like a warning from making the
            // PDF.
            if (const QString pdf = NewOwnFile(".pdf"); QFile::rename(MakePdf(), pdf))
                return pdf;
        } catch (const EKorvanWarning&) {  // the reason stands in the log
        }
    const QString page = NewOwnFile(".html");
    // fhtml is the page now on show, so after a switch to the sender's page it is that page which
    // is mailed.
    WriteWholeFile(page, FinishedPage(fhtml).toUtf8());
    return page;
}

void TEFaturaGoruntulemeForm::btnMailClick(TComponent*)
{
    using TSend = void(TBasisClass&, int, const QString&, const QString&, const QString&, const QString&);
    // The function is found by name, so the compiler cannot check TSend against it: both must be
    // changed together. Without the function the button does nothing.
    TSend* const send = GetModuleDLLProc<TSend>(ReportExtensionLibrary, "EFaturaEpostaGonder");
    if (!send)
        return;
    QString subject = view.isEArsiv ? Msg(3816, "E-archive invoice")
        : view.kind == rkWaybill    ? Msg(5176, "E-waybill")
                                    : Msg(3817, "E-invoice");
    // Stays empty for a document without an official number; the mail then opens with a plain
    // subject and no recipients.
    TMailList recipients;
    if (const TStoredDocumentName name = NameOfStored(DocumentKind(), view.documentKey);
        !name.officialNumber.isEmpty()) {
        subject += " [ " + name.officialNumber + " ]";
        recipients = GetCariEmailAddresses(name.customer, name.isReceived ? disitAlFatura : disitSatFatura);
    }
    // Copies are passed on only along with a main recipient: an empty ToAdr empties the CC as
    // well.
    send(NeededSession(), 0, recipients.ToAdr, recipients.ToAdr.isEmpty() ? QString() : recipients.CCAdr, subject,
        MailAttachment());
}

// ---- Attachments and exports

void TEFaturaGoruntulemeForm::btnPDFClick(TComponent*)
{
    ShowModalForm<TEDocAttachmentsForm>(this, AttachmentsOf(view.xml));
}

// Tries the envelope, then the stored document, then the bare XML. With envelope key 7 and
// document key 12, envelope = true exports envelope 7 and false exports document 12; with envelope
// key 0 both export document 12.
QString TEFaturaGoruntulemeForm::ExportInto(const QString& folder, bool envelope)
{
    const TEFaturaFacade facade = GetEFaturaFacade();
    if (envelope && view.envelopeKey > 0)
        return facade.ExportEnvelope(view.envelopeKey, folder);
    if (view.documentKey > 0)
        return view.isEArsiv ? facade.ExportEArchive(view.documentKey, folder)
            : view.kind == rkProducerReceipt
            ? facade.ExportProducerReceipt(view.documentKey, folder)
            : facade.ExportDocument(view.documentKey, folder);
    const QString xml = NewOwnFile(".xml");
    WriteWholeFile(xml, view.xml);
    // The zip takes its name from the XML file and not from FileName(), which could give another
    // name on a second call.
    return facade.ZipXml(xml, FreeFileName(folder, QFileInfo(xml).completeBaseName(), ".zip"));
}

void TEFaturaGoruntulemeForm::Export(bool envelope)
{
    // This folder is not among tempFolders, so the file handed to the host outlasts the window.
    if (IsWebStyleDesktop())
        HandToHost(ExportInto(MakePdfPath(), envelope), "open");
    else if (const QString folder = SelectFolderDialog("Klasor  Seçiniz "); !folder.isEmpty())
        TellSaved(ExportInto(folder, envelope));
}
