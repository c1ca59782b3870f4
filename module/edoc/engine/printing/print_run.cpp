/*
 * Turns each document of a list into a web page and sends that page to paper or into a PDF file.
 * Print and SaveAsPdf pass their output step to Each, which looks the row up, loads the page and
 * then calls the step. Paper is marked at once through Mark, while SaveAsPdf only collects places
 * in `saved` for HandedOver to mark later. The flags in `printed` run parallel to `documents`, and
 * NotPrinted reads them.
 */
#include "module/edoc/engine/printing/print_run.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/showing/attachments.h"
#include "module/edoc/engine/showing/page_files.h"
#include "module/edoc/engine/showing/page_marks.h"
#include "module/edoc/engine/showing/rendering.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/ui/screen.h"

// `printed` takes its size from the member, since the parameter is already moved from; `documents`
// must therefore stay declared before it.
TEDocPrintRun::TEDocPrintRun(TEBelge kind, std::vector<TEDocToPrint> list)
    : kind(kind), documents(std::move(list)), printed(documents.size()), page(new TKorWebBrowser(nullptr)),
      printer(new TPrintDialog(nullptr))
{}

TEDocPrintRun::~TEDocPrintRun()
{
    page->Free();
    printer->Free();
}

QStringList TEDocPrintRun::NotPrinted() const
{
    QStringList numbers;
    for (size_t place = 0; place < documents.size(); place++)
        if (!printed[place])
            numbers += documents[place].OwnNumber.isEmpty() ? documents[place].Number : documents[place].OwnNumber;
    return numbers;
}

void TEDocPrintRun::LoadPage(const TEDocToPrint& document)
{
    QByteArray xml = StoredXml(kind, document.Key);
    // E-archive XML is used as it is stored. For the other kinds the envelope and UUID of the row
    // are needed to get at the content.
    if (kind != ebEArsiv) {
        const CachedRows row = edoc::Read("select zarfid, uuid from tblefatura where inckeyno = $1", {document.Key});
        xml = GetDocumentContent(QString::fromUtf8(xml), row.Text("zarfid"), row.Text("uuid"));
    }
    QString html = AdaptedPage(EDocumentHtml(xml), TWatermark::None);
    if (kind == ebEFatura && NeedsLayoutFix(document.Key))
        html = WithLayoutFix(html);
    page->LoadFromString(html);
}

static bool IsStored(TEBelge kind, int key)
{
    const QString table = kind == ebEArsiv ? "tblearsiv" : "tblefatura";
    return edoc::Read("select 1 from " + table + " where inckeyno = $1", {key}).Found();
}

// Until `output` answers false: the user was told why.
void TEDocPrintRun::Each(const std::function<bool(const TEDocToPrint&)>& output)
{
    // The row is looked up right before its turn, as it may have gone since the list was made.
    // That check stands outside the try, so its warning is not wrapped into the second one.
    for (const TEDocToPrint& document : documents) {
        if (!IsStored(kind, document.Key))
            RaiseWarning(document.Number + ' ' + Msg(3772, "is not there any more."));
        try {
            LoadPage(document);
            if (!output(document))
                return;
        } catch (const EConnectionError&) {
            // A lost connection leaves the run unchanged and without a log entry. This handler has
            // to stay ahead of the wider one.
            throw;
        } catch (const std::runtime_error& error) {
            const QString reason = QString::fromUtf8(error.what());
            Log(document, reason);
            RaiseWarning(document.Number + ' ' + Msg(3773, "could not be printed:") + ' ' + reason);
        }
        Application().ProcessMessages();  // the window behind the run stays alive
    }
}

void TEDocPrintRun::Mark(size_t place)
{
    const TEDocToPrint& document = documents[place];
    Log(document, {});
    // A repeated copy is logged again, but marked and announced only once.
    if (printed[place])
        return;
    kind == ebEArsiv ? MarkEArchivePrinted(document.Key) : MarkEInvoicePrinted(document.Key);
    // Set after the database mark: if marking throws, the document stays among those of
    // NotPrinted.
    printed[place] = true;
    if (OnPrinted)
        OnPrinted(place);
}

void TEDocPrintRun::Log(const TEDocToPrint& document, const QString& error) const
{
    LogPrintOfRun(kind, document.Key, printer->Printer, error);
}

void TEDocPrintRun::Print(const TOnPaper& wish)
{
    bool begun = false;
    const auto print = [&](const TEDocToPrint& document) {
        if (!std::exchange(begun, true)) {
            // Three collated copies of two documents make three passes with Copies at 1, so six
            // prints. Three uncollated ones with a chosen printer make one pass with Copies at 3.
            printer->Copies = wish.collated || wish.atFirst != ChoosePrinter ? 1 : wish.copies;
            if (wish.atFirst == ChoosePrinter && !printer->Execute())
                Abort();
            if (wish.atFirst == SetUpPage)
                page->PageSetup();
        }
        const QString file = printer->FileName;  // a PDF in the place of paper: one for each document
        if (!file.isEmpty())
            printer->FileName.insert(file.lastIndexOf('.'), '_' + HarmlessFileName(document.Number));
        const bool done = page->Print(*printer);
        // Put back for the next document: list.pdf becomes list_A1.pdf and then list_A2.pdf, not
        // list_A1_A2.pdf.
        printer->FileName = file;
        // The place is the distance from the start of the vector, so Each must hand over its own
        // elements and not copies.
        if (done)
            Mark(size_t(&document - documents.data()));
        return done;
    };
    for (int pass = wish.collated ? wish.copies : 1; pass > 0; pass--)
        Each(print);
}

void TEDocPrintRun::SaveAsPdf(const QString& folder, bool namedByNumber)
{
    Each([&](const TEDocToPrint& document) {
        SaveEDocumentAsPdf(page->Given(), folder, namedByNumber ? document.Number : QString());
        saved.push_back(size_t(&document - documents.data()));
        return true;
    });
}

void TEDocPrintRun::HandedOver()
{
    // The list is emptied before the marking starts, so a second call does not mark the same files
    // again.
    for (const size_t place : std::exchange(saved, {}))
        Mark(place);
}
