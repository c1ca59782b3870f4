// Our six sheets, a stranger's sheet, and what a stranger's page can reach.
#include "module/edoc/engine/showing/page_marks.h"
#include "module/edoc/engine/showing/rendering.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/showing/attachments.h"
#include "module/edoc/rules/model/style_sheet.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/sealed_program.h"
#include "platform/ui/controls/web_view.h"
#include <QDir>
#include <QProcess>
#include <arpa/inet.h>
#include <unistd.h>

// Each missing text is printed and counted, and the search goes on, so one run reports them all.
// The order of the words in the text is not checked.
static void Shows(const QString& text, const QStringList& wanted)
{
    for (const QString& words : wanted)
        if (!text.contains(words))
            std::printf("no \"%s\" in\n%s\n", qPrintable(words), qPrintable(text)), failures++;
}
// The document is written out as XML and read again, so the tests take the same way as a document
// from outside.
static QString TextOf(const UblNode& document) { return TextOfHtml(EDocumentHtml(document.toXml())); }

static UblNode Begun(UblKind kind)
{
    return UblNode::Document(kind).set("ID", "ABC2026000000007").set("IssueDate", QDate(2026, 2, 5));
}

// The total comes by value, yet what is added here appears in the caller's document: a copied
// UblNode refers to the same element. The taxable amount is fixed at 12000, so percent and amount
// have to fit that.
static void AddTax(UblNode total, const char* code, const char* name, double percent, double amount)
{
    UblNode tax = total.add("TaxSubtotal");
    tax.setAmount("TaxableAmount", 12000, "USD").setAmount("TaxAmount", amount, "USD").set("Percent", percent);
    tax.set("TaxCategory/TaxScheme/TaxTypeCode", code).set("TaxCategory/TaxScheme/Name", name);
}

// The amounts agree with each other: 12500 - 500 = 12000, of which 20 % is 2400 and 2.5 % is 300,
// together 14700. The withholding is 90 % of 2400, that is 2160, which leaves 12540 to pay. At the
// rate of 30.5 this makes the 382470 liras that OurSheets expects. Whoever changes one number must
// follow it through.
static UblNode Invoice()
{
    UblNode invoice = Begun(UblKind::Invoice);
    // The name holds a tag, which must come out as visible text and not as bold print.
    invoice.set("AccountingSupplierParty/Party/PartyName/Name", "Işık <b> A.Ş.").addText("Note", "Yalnız on bin");
    invoice.set("PricingExchangeRate/SourceCurrencyCode", "USD").set("PricingExchangeRate/TargetCurrencyCode", "TRY");
    invoice.set("PricingExchangeRate/CalculationRate", 30.5);
    UblNode line = invoice.add("InvoiceLine");
    line.set("Item/Name", "Çay")
        .setQuantity("InvoicedQuantity", 2.5, "KGM")
        .setAmount("Price/PriceAmount", 1.2345, "USD");
    AddTax(invoice.make("TaxTotal"), "0015", "Katma Değer Vergisi", 20, 2400);
    AddTax(invoice.make("TaxTotal"), "0071", "ÖTV 1", 2.5, 300);
    AddTax(invoice.make("WithholdingTaxTotal"), "602", "", 90, 2160);
    UblNode totals = invoice.make("LegalMonetaryTotal");
    totals.setAmount("LineExtensionAmount", 12500, "USD").setAmount("AllowanceTotalAmount", 500, "USD");
    totals.setAmount("TaxExclusiveAmount", 12000, "USD").setAmount("TaxInclusiveAmount", 14700, "USD");
    totals.setAmount("PayableAmount", 12540, "USD");
    return invoice;
}

static void OurSheets()
{
    // Beside the sums this checks how they are written: a point between thousands, a comma before
    // decimals, four decimals kept in the price, the day before the month, and "kg" for KGM. The
    // withholding tax was given no name, so it is its code 602 that has to appear.
    Shows(TextOf(Invoice()),
        {"e-FATURA", "Işık <b> A.Ş.", "Tarih 05.02.2026", "2,5 kg", "1,2345 USD", "Toplamı 12.500,00 USD",
            "Toplam İskonto 500,00 USD", "Hariç Toplam 12.000,00 USD", "KDV (%20), matrah 12.000,00 USD 2.400,00 USD",
            "ÖTV 1 (%2,5), matrah 12.000,00 USD 300,00 USD", "Dahil Toplam 14.700,00 USD",
            "KDV Tevkifatı 602 (%90), matrah 12.000,00 USD 2.160,00 USD", "Ödenecek Tutar 12.540,00 USD",
            "TL Karşılığı 382.470,00 TL", "Yalnız on bin"});
    // The profile alone moves the invoice from general.xslt to arsiv.xslt.
    Shows(TextOf(Invoice().set("ProfileID", "EARSIVFATURA")), {"e-ARŞİV FATURA", "12.540,00 USD"});
    // A picture leaves nothing in the text, so the HTML itself is searched.
    Shows(EDocumentHtml(Invoice().toXml()), {"src=\"data:image/png;base64,"});  // the square code

    // A credit note is shown as a producer receipt. The unit XYZ is made up and must be printed as
    // it stands, whereas C62 becomes "Adet" in the next two documents.
    UblNode receipt = Begun(UblKind::CreditNote);
    receipt.setQuantity("CreditNoteLine/CreditedQuantity", 1500, "XYZ");
    AddTax(receipt.make("TaxTotal"), "0003", "GV Stopajı", 2, 240);
    Shows(TextOf(receipt), {"MÜSTAHSİL MAKBUZU", "1.500 XYZ", "GV Stopajı (%2)"});

    UblNode waybill = Begun(UblKind::DespatchAdvice);
    waybill.setQuantity("DespatchLine/DeliveredQuantity", 3, "C62")
        .set("Shipment/ShipmentStage/DriverPerson/FirstName", "Ali");
    waybill.set("Shipment/ShipmentStage/TransportMeans/RoadTransport/LicensePlateID", "34AB123");
    Shows(TextOf(waybill), {"e-İRSALİYE", "3 Adet", "Ali", "34AB123"});

    UblNode answer = Begun(UblKind::ReceiptAdvice);
    answer.setQuantity("ReceiptLine/RejectedQuantity", 4, "C62").set("ReceiptLine/RejectReason", "Kırık");
    Shows(TextOf(answer), {"İRSALİYE YANITI", "4 Adet", "Kırık"});

    UblNode response = Begun(UblKind::ApplicationResponse);
    response.set("DocumentResponse/Response/ResponseCode", "RED")
        .set("DocumentResponse/Response/Description", "Yanlış fiyat");
    Shows(TextOf(response), {"UYGULAMA YANITI", "RED", "Yanlış fiyat"});
}

// The body is set into the template as it is, so it has to be well-formed XML unless the test
// wants a broken sheet. The temporary file serves only to hand the sheet to EmbedStyleSheet.
static UblNode WithSheet(const QString& body)
{
    const QString file = NewTempFile("foreign.xslt");
    WriteWholeFile(file,
        ("<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'><xsl:template match='/'>"
            + body + "</xsl:template></xsl:stylesheet>")
            .toUtf8());
    const UblNode invoice = Invoice();
    EmbedStyleSheet(invoice, file);
    return invoice;
}

static void ForeignSheets()
{
    // Equality, not mere presence: nothing of our own sheet may be mixed into the sender's page.
    CHECK(TextOf(WithSheet("<html><body>Kendi görünümü</body></html>")) == "Kendi görünümü");
    // The three fail at different points: the first is no XML, the second calls an unknown
    // function, and the third works but yields an empty page, which PageBySheet refuses. Each time
    // our sheet must step in, recognised by its label for the sum.
    for (const char* failing : {"<unclosed>", "<xsl:value-of select='no-such-function()'/>", ""})
        Shows(TextOf(WithSheet(failing)), {"Ödenecek Tutar"});

    // The invoice already carries its style sheet as a reference, so the list below also proves
    // that the sheet is left out.
    UblNode invoice = WithSheet("<html/>");
    for (const char* name : {"../../etc/cron.d/x.pdf", "C:\\a\\.bashrc", ".."})
        invoice.add("AdditionalDocumentReference")
            .setBinary("Attachment/EmbeddedDocumentBinaryObject", "abc", "text/plain", name);
    QStringList names;
    for (const TEDocAttachment& attachment : AttachmentsOf(invoice.toXml()))
        names += attachment.name + '=' + attachment.content;
    // The first name loses its folders. The second loses its folder and then the leading dot. Of
    // ".." nothing remains, and "ek" takes its place.
    CHECK(names.join(' ') == "x.pdf=abc bashrc=abc ek=abc");
}

// The final "-" sends the text to standard output, where readAll finds it. The wait has no time
// limit.
static QString TextOfPdf(const QString& file)
{
    QProcess reader;
    reader.start("pdftotext", {"-layout", file, "-"});
    reader.waitForFinished(-1);
    return QString::fromUtf8(reader.readAll());
}

// A listener on this machine stands for the network and a temporary file for the disk. Pages then
// try to reach both in many ways, and at the end no connection may have arrived. Without the
// sealed program the same checks run, but with our sheet in place of the sender's page.
static void ForeignPagesReachNothing()
{
    const bool sealed = !SealedProgram("webpdf").isEmpty();  // else no script of theirs runs at all
    if (!sealed)
        std::puts("pages built by scripts: skipped, nothing can be shut away here");
    // Non-blocking, so that the accept at the end returns at once when nobody has called.
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    // The address leaves the port at 0, so the system picks a free one, which getsockname then
    // reads back. From listen on, the system completes connections by itself and keeps them
    // waiting, so even an early caller is found at the end.
    CHECK(bind(listener, (sockaddr*)&address, size) == 0 && listen(listener, 16) == 0);
    getsockname(listener, (sockaddr*)&address, &size);
    const QString secret = NewTempFile("secret.txt");
    WriteWholeFile(secret, "GIZLI");

    // The page becomes the body of a style sheet, hence the closed tags and single quotes. The
    // visible text is written before the other attempts, so it is there even if one of them fails.
    const QString page = QString(
        "<html><head><link rel='preconnect' href='http://%1'/></head><body><img src='http://%1/a'/>"
        "<iframe src='file://%2'/><iframe src='http://%1/b'/><script type='text/javascript'>"
        "document.write('betik ' + typeof RTCPeerConnection); window.open('http://%1/c');"
        "fetch('http://%1/d'); navigator.sendBeacon('http://%1/e');"
        "new WebSocket('ws://%1');"
        "</script></body></html>")
                             .arg("127.0.0.1:" + QString::number(ntohs(address.sin_port)), secret);
    const QString printed = TextOfPdf(HtmlToPdf(EDocumentHtml(WithSheet(page).toXml())));
    // simplified() evens out the spaces that the layout of the PDF puts between words.
    if (sealed)
        Shows(printed.simplified(), {"betik undefined"});
    CHECK(!printed.contains("GIZLI"));
    // Where scripts could run, the finished page must hold what they wrote but none of the scripts
    // themselves; elsewhere their text must be missing.
    const QString handedOn = FinishedPage(EDocumentHtml(WithSheet(page).toXml()));
    CHECK(handedOn.contains("betik undefined") == sealed && (!sealed || !handedOn.contains("<script")));
    const QString leaves = QString("<script>location = 'http://127.0.0.1:%1/f'</script>").arg(ntohs(address.sin_port));
    // What we add to a page must not get between its document type and its seal.
    for (const QString& type : {QString(), QString("<!DOCTYPE <script type=\"text/javascript\">")})
        try {
            // Printing and refusing are both accepted here; the listener decides whether the test
            // passes.
            HtmlToPdf(SealedPage(type + leaves));
        } catch (const EKorvanWarning&) {  // a page that tries to leave is not printed
        }
    // These document types contain the very texts that AdaptedPage replaces, so its additions land
    // inside them. The page must count as sealed all the same.
    for (const char* type : {"<!DOCTYPE <head>", "<!DOCTYPE </body>"})
        CHECK(IsSealedPage(AdaptedPage(SealedPage(type + leaves), TWatermark::Draft)));
    // Asked only after the last page, so that one call covers every attempt above.
    CHECK(accept(listener, nullptr, nullptr) < 0);
    close(listener);
}

static void TheAuthoritysSamples()
{
    const QDir samples(SuiteFolder() + "../../shared/ubl/ubl-tr-1.2-gib/xml");
    if (!samples.exists())
        std::puts("the authority's samples: skipped");
    for (const QFileInfo& file : samples.entryInfoList({"*.xml"})) {
        const QByteArray xml = ReadWholeFile(file.filePath());
        const UblNode document = UblNode::FromXml(xml);
        const QString ours = DefaultStyleSheet(document.kind() == UblKind::Invoice ? rkInvoice : rkWaybill, false);
        // The empty name stands for the sheet inside the sample, the second for ours. Both pages
        // must show the number of the document.
        for (const QString& sheet : {QString(), ours})
            Shows(TextOfHtml(EDocumentHtml(xml, sheet)), {document.text("ID")});
    }
}

// The session comes before the scope that puts it in force, and the database before both, so they
// end in the opposite order. The number of failures is the exit code.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    OurSheets();
    Shows(TextOfPdf(HtmlToPdf(EDocumentHtml(Invoice().toXml()))), {"Ödenecek Tutar", "12.540,00"});
    ForeignSheets();
    ForeignPagesReachNothing();
    TheAuthoritysSamples();
    return failures;
}
