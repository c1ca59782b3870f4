/*
 * Turns a TEDocumentView into an HTML page and shows it in a browser control, in a modal window or
 * one beside the caller's. ShowEDocument builds the form, has ShowFileContent prepare the page
 * under a wait message, and shows the window only if that worked. The page on show is kept in
 * fhtml, which mailing and the making of PDFs use too, and the sender's own page waits in
 * withheld. The functions that take a key load the stored record first and then go the same way,
 * except for e-archive records that hold a finished file.
 */
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/text/text.h"
#include "module/edoc/engine/producer/receipt.h"
#include "module/edoc/engine/records/archive_records.h"
#include "module/edoc/engine/showing/attachments.h"
#include "module/edoc/engine/showing/page_marks.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/small_windows.h"
#include "platform/system/code_page.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/shell.h"
#include <QDir>

static const TSpecialParam webViewOfEDocuments{
    "EFATURA", "YENITARAYICI", 43905, "E-documents open in the newer browser view, without its menu."},
    webViewMenu{"EFATURA", "MENUGOSTER", 43906, "The newer browser view offers its menu and copying, too."};

TEFaturaGoruntulemeForm::TEFaturaGoruntulemeForm(TComponent* owner, TEDocumentView what)
    : TKorForm(owner, "EFaturaGoruntulemeForm", {.tag = 31450, .width = 900, .height = 680, .catalogue = 1}),
      view(std::move(what)), webViewMode(webViewOfEDocuments.IsOn())
{
    cmbRedKabul->SetStyle(csDropDownList);
    // The order is fixed by DoHide, which takes index 1 as acceptance. Refusing is the choice at
    // the start.
    cmbRedKabul->Items.Add(UpperCaseForDB(InvoiceText(3738)));  // refuse
    cmbRedKabul->Items.Add(UpperCaseForDB(InvoiceText(3737)));  // accept
    cmbRedKabul->SetItemIndex(0);
    cmbRedKabul->SetVisible(view.asksAnswer && !view.isEArsiv);
    btnMail->SetVisible(
        NeededSession().State().EPostaSistemiVar == 'E' && (view.kind == rkInvoice || view.kind == rkWaybill));
    korEFaturaBrowser->OffersCopying = !webViewMode || webViewMenu.IsOn();
    // These two depend on the content, so they stay hidden until ShowFileContent has looked at the
    // XML.
    btnPDF->SetVisible(false);
    btnGonderen->SetVisible(false);
    btnPDFKaydet->SetVisible(view.kind != rkXml);
    btnExportInvoice->SetVisible(view.documentKey != 0);
}

TEFaturaGoruntulemeForm::~TEFaturaGoruntulemeForm()
{
    for (const QString& folder : tempFolders)
        QDir(folder).removeRecursively();
}

TEBelge TEFaturaGoruntulemeForm::DocumentKind() const
{
    switch (view.kind) {
    case rkInvoice: return view.isEArsiv ? ebEArsiv : ebEFatura;
    case rkWaybill: return ebEIrsaliye;
    case rkProducerReceipt: return ebEMustahsil;
    default: return ebYok;
    }
}

// Some installations get sheets whose UTF-8 was read as the Turkish code page; a folder beside the program says so.
static QString Reencoded(const QString& html)
{
    if (!QDir(GetProgramDir() + "UTF8DUZELT").exists())
        return html;
    // Takes the text back to its bytes and reads those as UTF-8: "Ã¼" is C3 BC and becomes "ü". A
    // sheet that was right fails this, as the single byte FC for "ü" is not valid UTF-8; the
    // replacement character shows it, and the text stays as it was.
    const QString again = QString::fromUtf8(ToAnsi(html));
    return again.contains(QChar::ReplacementCharacter) ? html : again;
}

QString TEFaturaGoruntulemeForm::Page() const
{
    const TWatermark mark = view.isEArsiv
        ? WatermarkOfEArchive(view.documentKey, view.draft)
        : WatermarkOf(view.draft, view.approved || view.kind == rkWaybill);
    QString html = AdaptedPage(EDocumentHtml(view.xml, view.styleSheetFile), mark);
    if (DocumentKind() == ebEFatura && NeedsLayoutFix(view.documentKey))
        html = WithLayoutFix(html);
    return webViewMode ? Reencoded(html) : html;
}

bool TEFaturaGoruntulemeForm::ShowFileContent()
{
    // 20 × 1,048,576 = 20,971,520 bytes; a file of just that size is refused. The limit holds only
    // for files shown as plain XML.
    constexpr qsizetype MostPlainXml = 20 << 20;
    // Rests on the order of TRenderKind: a kind added after rkProducerReceipt is shown as plain
    // XML.
    const bool plain = view.kind == rkXml || view.kind > rkProducerReceipt;
    if (plain && view.xml.size() >= MostPlainXml) {
        ShowMessageDialog(Msg(5887, "The file is too large to be shown."), mkNotice);
        return false;
    }
    fhtml = plain ? XmlAsHtml(view.xml) : Page();
    btnPDF->SetVisible(view.kind == rkInvoice && !AttachmentsOf(view.xml).empty());
    // Only where the caller named no style sheet can there be a sender's page to offer.
    if (!plain && view.styleSheetFile.isEmpty())
        withheld = WithheldPage(view.xml);
    btnGonderen->SetVisible(!withheld.isEmpty());
    korEFaturaBrowser->LoadFromString(fhtml);
    return true;
}

void TEFaturaGoruntulemeForm::btnGonderenClick(TComponent*)
{
    // Swapping keeps both pages, so a second click brings the first one back. What is mailed or
    // made into a PDF from fhtml changes with it.
    std::swap(fhtml, withheld);
    korEFaturaBrowser->LoadFromString(fhtml);
}

bool TEFaturaGoruntulemeForm::DialogKey(uint16_t key, unsigned shift)
{
    if (key != VK_ESCAPE || shift)
        return TKorForm::DialogKey(key, shift);
    Close();
    return true;
}

void TEFaturaGoruntulemeForm::DoHide()
{
    // Read as the window hides, so that the answer is there once ShowModal returns. A hidden box
    // gives false, whatever its index.
    FKabul = cmbRedKabul->Visible() && cmbRedKabul->ItemIndex() == 1;
    TKorForm::DoHide();
}

void TEFaturaGoruntulemeForm::DoClose(TCloseAction& action)
{
    TKorForm::DoClose(action);
    // A modal window still belongs to the pointer of its caller, and caFree would free it twice.
    // One beside has been released and must free itself.
    if (!Modal())
        action = caFree;
}

void ShowEDocument(TComponent* owner, const TEDocumentView& view, TViewing how)
{
    auto viewer = NewDialog<TEFaturaGoruntulemeForm>(owner, view);
    {
        // The inner block ends the wait message before the viewer is shown; otherwise it would
        // stay up for as long as a modal viewer is open.
        const TWaitDialog wait(Msg(4755, "The e-document is being prepared."), Msg(-5412, "Please wait"));
        if (!viewer->ShowFileContent())
            return;
    }
    if (how == TViewing::Modal)
        viewer->ShowModal();
    else
        viewer.release()->Show();  // it frees itself
}

static void OpenStoredPdf(const TEArchiveDocument& document)
{
    try {
        const QString file = NewTempFile(document.GIB_FATIRS_NO + ".pdf");
        WriteWholeFile(file, document.XMLBYTES);
        Host ? Host->Deliver(file, "open") : OpenWithShell(file);
    } catch (const EKorvanWarning&) {
        RaiseWarning(Msg(-1482, "The file could not be opened."));
    }
}

bool ShowEArchiveDocument(TComponent* owner, int key, bool draft, TViewing how)
{
    const auto stored = GetEArchiveDocument(key);
    // A record with bytes is written out as a PDF and opened outside the viewer, so draft and how
    // have no effect on it.
    if (stored && !stored->XMLBYTES.isEmpty())
        OpenStoredPdf(*stored);
    else if (stored)
        ShowEDocument(owner, {.xml = stored->XMLVERI, .documentKey = key, .isEArsiv = true, .draft = draft}, how);
    return stored.has_value();
}

bool ShowEMustahsilByKey(TComponent* owner, int key, bool draft, TViewing how)
{
    const auto stored = GetEMustahsilRecord(key);
    // The printed mark is passed along because MayPrintAgain does not read it for producer
    // receipts.
    if (stored)
        ShowEDocument(owner,
            {.xml = stored->XMLVERI,
                .kind = rkProducerReceipt,
                .documentKey = key,
                .draft = draft,
                .printed = stored->Printed},
            how);
    return stored.has_value();
}
