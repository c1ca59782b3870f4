/*
 * Turns the XML of an e-document into a sealed page of HTML, and such a page into a PDF file.
 * EDocumentHtml tries the wanted style sheet first and falls back to the program's own for that
 * kind of document; both go through PageBySheet and WithSquareCode. WithheldPage repeats the first
 * attempt to recover a page that was passed over for its scripts. HtmlToPdf works on any page,
 * whichever function made it.
 */
#include "module/edoc/engine/showing/rendering.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/rules/model/style_sheet.h"
#include "module/edoc/rules/routines/on_paper.h"
#include "platform/base/errors.h"
#include "platform/printing/barcode.h"
#include "platform/system/error_log.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/sealed_program.h"
#include "platform/system/xml.h"
#include "platform/ui/controls/web_view.h"
#include <QScopeGuard>

QString StyleSheetFile(const QString& name) { return GetProgramDir() + "XSLT/" + name; }

QString DefaultStyleSheet(TRenderKind kind, bool isEArsiv)
{
    switch (kind) {
    case rkResponse: return StyleSheetFile("appResponse.xslt");
    case rkInvoice: return StyleSheetFile(isEArsiv ? "arsiv.xslt" : "general.xslt");
    case rkWaybill: return StyleSheetFile("irsaliye.xslt");
    case rkReceiptAdvice: return StyleSheetFile("ReceiptAdvice.xslt");
    case rkProducerReceipt: return StyleSheetFile("mustahsil.xslt");
    default: return {};
    }
}

// A kind without a sheet ends as rkXml, for which DefaultStyleSheet answers an empty name.
static TRenderKind RenderKindOf(UblKind kind)
{
    switch (kind) {
    case UblKind::Invoice: return rkInvoice;
    case UblKind::CreditNote: return rkProducerReceipt;
    case UblKind::DespatchAdvice: return rkWaybill;
    case UblKind::ReceiptAdvice: return rkReceiptAdvice;
    case UblKind::ApplicationResponse: return rkResponse;
    }
    return rkXml;
}

// A page of nothing but white space counts as a failure, so callers handle it like a broken sheet.
static QString PageBySheet(const QByteArray& xml, const QByteArray& sheet)
{
    const QString html = QString::fromUtf8(TransformXmlApart(xml, sheet)).trimmed();
    if (html.isEmpty())
        throw EXmlError("the style sheet shows nothing");
    return SealedPage(html);
}

static bool MayRunScripts() { return !SealedProgram("webpdf").isEmpty(); }

// Our sheets leave a place for it, since no sheet can draw.
static QString WithSquareCode(QString page, const UblNode& document)
{
    // Only this exact text is replaced. The code is computed only for a page that has the place.
    const QString place = "<div id=\"karekod\"></div>";
    return !page.contains(place)
        ? page
        : page.replace(place,
            "<div><img width=\"98\" height=\"98\" src=\"data:image/png;base64,"
                + SquareCodePicture(SquareCodeOf(document)).toBase64() + "\"></div>");
}

QString WithheldPage(const QByteArray& xml)
{
    // Where scripts may run nothing was withheld, and the XML is not even parsed.
    const QByteArray sheet = MayRunScripts() ? QByteArray() : EmbeddedStyleSheet(UblNode::FromXml(xml));
    try {
        const QString page = sheet.isEmpty() ? QString() : PageBySheet(xml, sheet);
        return HasScripts(page) ? StillPage(page) : QString();
    } catch (const EXmlError&) {  // EDocumentHtml has said why
        return {};
    }
}

QString EDocumentHtml(const QByteArray& xml, const QString& styleSheetFile)
{
    // Outside the try: what this raises goes to the caller and is not logged as a fault of the
    // sheet.
    const UblNode document = UblNode::FromXml(xml);
    const QByteArray wanted = styleSheetFile.isEmpty() ? EmbeddedStyleSheet(document) : ReadWholeFile(styleSheetFile);
    try {
        // A page dropped for its scripts leaves no log entry; it just goes on to our sheet.
        if (const QString page = wanted.isEmpty() ? QString() : PageBySheet(xml, wanted);
            !page.isEmpty() && (!HasScripts(page) || MayRunScripts()))
            return WithSquareCode(page, document);
    } catch (const EXmlError& error) {
        LogError("style sheet of " + document.text("ID"), QString::fromUtf8(error.what()));
    }
    const QString ours = DefaultStyleSheet(RenderKindOf(document.kind()), document.text("ProfileID") == "EARSIVFATURA");
    try {
        return WithSquareCode(PageBySheet(xml, ReadWholeFile(ours)), document);
    } catch (const EXmlError& error) {
        // RaiseWarning must not come back, since no page is returned after it.
        RaiseWarning(Msg(31457, "The e-document cannot be shown.") + '\n' + QString::fromUtf8(error.what()));
    }
}

QString XmlAsHtml(const QByteArray& xml)
{
    // Escaping makes the document's own tags appear as text instead of being read as markup.
    return SealedPage("<!DOCTYPE html><pre style=\"white-space:pre-wrap;overflow-wrap:anywhere\">"
        + QString::fromUtf8(xml).toHtmlEscaped() + "</pre>");
}

// Pages with scripts of their own are the ones laid out for a screen: they are scaled to the 794 pixels of A4.
static QString FittedToPaper(QString html)
{
    const QString script = "<script type=\"text/javascript\">";
    // The script goes before the first one with exactly this tag; other pages stay unscaled. A
    // page 1588 pixels wide gets 794 / 1588 = 0.5, one of 600 gets 794 / 794 = 1, so nothing is
    // enlarged.
    if (const qsizetype first = html.indexOf(script); first >= 0)
        html.insert(first,
            script
                + "document.addEventListener('DOMContentLoaded', function () {"
                  " var b = document.body, d = document.documentElement;"
                  " b.style.zoom = 794 / Math.max(794, b.scrollWidth, b.offsetWidth, d.scrollWidth,"
                  " d.offsetWidth, d.clientWidth); });</script>");
    return html;
}

QString HtmlToPdf(const QString& html)
{
    auto* page = new TKorWebBrowser(nullptr);
    const auto free = qScopeGuard([&] { page->Free(); });
    // Sealed again after the insertion, because the added script may have landed in front of the
    // old seal.
    page->LoadFromString(SealedPage(FittedToPaper(html)));
    QStringList reasons;
    if (const QString pdf = page->SaveAsPdf({}, &reasons); !pdf.isEmpty())
        return pdf;
    // Each reason becomes a row of its own, while the user gets them joined in one warning.
    for (const QString& reason : reasons)
        Database().run("insert into tblefaturalog (tarih, infolog) values (now(), $1)", {reason.toStdString()});
    RaiseWarning(reasons.join('\n'));
}
