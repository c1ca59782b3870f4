/*
 * Tests the tree of a UBL document: how it writes, reads and checks itself, and how a style sheet
 * is carried in it. The tests start from SmallInvoice, a complete invoice whose sums agree, then
 * change one place and expect a certain text, finding or exception. The judges are tested too,
 * since a judge that finds nothing would let any document through. CompareWithSchemas holds our
 * findings against those of the authority's schemas, and this part is left out where the
 * authority's files are missing.
 */
#include "module/edoc/rules/model/style_sheet.h"
#include "module/edoc/rules/model/tests/judges.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include <QCoreApplication>

static void AddVat(UblNode parent)
{
    // The same figures serve the line and the whole invoice, since there is one line: 20 % of 100
    // is 20.
    UblNode total = parent.add("TaxTotal").setAmount("TaxAmount", 20, "TRY");
    UblNode vat = total.add("TaxSubtotal").setAmount("TaxableAmount", 100, "TRY").setAmount("TaxAmount", 20, "TRY");
    vat.set("Percent", 20).set("TaxCategory/TaxScheme/TaxTypeCode", "0015");
}

// Set against the order of the schema.
static UblNode SmallInvoice()
{
    UblNode invoice = UblNode::Document(UblKind::Invoice);
    UblNode line =
        invoice.add("InvoiceLine").setAmount("Price/PriceAmount", 12.5, "TRY").set("Item/Name", "Çay & <şeker>");
    // 8 pieces at 12.5 make 100, and with 20 of VAT the invoice comes to 120. The sum tests count
    // on these figures, so change them together.
    line.setAmount("LineExtensionAmount", 100, "TRY").setQuantity("InvoicedQuantity", 8, "C62").set("ID", 1);
    AddVat(line);
    AddVat(invoice);
    UblNode total = invoice.make("LegalMonetaryTotal");
    total.setAmount("PayableAmount", 120, "TRY").setAmount("TaxInclusiveAmount", 120, "TRY");
    total.setAmount("TaxExclusiveAmount", 100, "TRY").setAmount("LineExtensionAmount", 100, "TRY");

    // One party is built and attached in three places; NamesAreChecked makes sure that these do
    // not share it.
    UblNode party =
        UblNode::Part("Party").set("PartyName/Name", "Demo").setId("PartyIdentification/ID", "1234567890", "VKN");
    party.make("PostalAddress").set("Country/Name", "Türkiye").set("CityName", "İzmir").set("CitySubdivisionName", "");
    for (UblPath path : {"AccountingCustomerParty/Party", "AccountingSupplierParty/Party", "Signature/SignatoryParty"})
        invoice.attach(path, party);
    invoice.setId("Signature/ID", "1234567890", "VKN_TCKN")
        .set("Signature/DigitalSignatureAttachment/ExternalReference/URI", "#S");
    invoice.set("LineCountNumeric", 1).set("DocumentCurrencyCode", "TRY").set("InvoiceTypeCode", "SATIS");
    invoice.set("IssueDate", QDate(2024, 3, 5)).set("ID", "DMF2024000000001").set("ProfileID", "TEMELFATURA");
    return invoice.set("CustomizationID", "TR1.2").set("UBLVersionID", "2.1");
}

static void NumbersAreWrittenAsTheRulesWantThem()
{
    // The path decides the format: amounts get two decimals, a price up to eight, a rate six, so 1
    // / 34.5 gives 0.028986. As a double, 2.675 lies slightly below its name and must still become
    // 2.68; -0.004 must not leave a minus sign before the zero.
    const struct {
        UblPath path;
        long double value;
        const char* text;
    } cases[] = {
        {"TaxTotal/TaxAmount", 2.675, "2.68"},
        {"TaxTotal/TaxAmount", -0.004, "0.00"},
        {"TaxTotal/TaxAmount", 123456789012.5, "123456789012.50"},
        {"InvoiceLine/Price/PriceAmount", 0.00001234, "0.00001234"},
        {"InvoiceLine/Price/PriceAmount", 7, "7.00"},
        {"TaxTotal/TaxSubtotal/Percent", 90, "90"},
        {"InvoiceLine/InvoicedQuantity", 0.1 + 0.2, "0.3"},
        {"PricingExchangeRate/CalculationRate", 1 / 34.5, "0.028986"},
        {"InvoiceLine/ID", 1000000, "1000000"},
    };
    for (const auto& each : cases)
        CHECK(UblNode::Document(UblKind::Invoice).set(each.path, each.value).text(each.path) == each.text);
}

static void NamesAreChecked()
{
    UblNode invoice = SmallInvoice();
    // A wrong path is a mistake of the program and raises std::logic_error, while bad documents
    // raise EKorvanWarning. That holds for a misspelled name, for text given to an element that
    // has children, and for reading below an element that the invoice does not have.
    CHECK_RAISES(std::logic_error, invoice.set("Idd", "1"));
    CHECK_RAISES(std::logic_error, invoice.set("InvoiceLine/Item", "1"));
    CHECK_RAISES(std::logic_error, invoice.text("OrderReference/Idd"));
    CHECK_RAISES(std::logic_error, invoice.attach("OrderReference", UblNode::Part("Party")));
    // Attaching an empty node must not leave an empty OrderReference behind.
    CHECK(!invoice.attach("OrderReference", {}) && !invoice.find("OrderReference"));

    invoice.set("AccountingSupplierParty/Party/PartyName/Name", "Other");
    CHECK(invoice.text("AccountingCustomerParty/Party/PartyName/Name") == "Demo");
}

static void ReadingGoesByNamespace()
{
    // The notes go in as b, then a: repeated elements have to keep their order, or the bytes would
    // differ after reading.
    const QByteArray xml = SmallInvoice().addText("Note", "b").addText("Note", "a").toXml();
    CHECK(UblNode::FromXml(xml).toXml() == xml);

    QByteArray foreign = QByteArray(xml).replace("cbc", "b");
    // Put before the real ID: an ID of the wrong namespace, and an unknown element with an ID
    // inside. Reading has to pass over both and trim the line break before the number, so that the
    // output equals xml again.
    foreign.replace("<b:ID>DMF", "<cac:ID>1</cac:ID><b:Novel><b:ID>2</b:ID></b:Novel><b:ID>\n DMF");
    CHECK(UblNode::FromXml(foreign).toXml() == xml);

    CHECK_RAISES(EKorvanWarning, UblNode::FromXml(QByteArray("<Invoice/>")));
    CHECK_RAISES(EKorvanWarning, UblNode::FromXml(xml.chopped(3)));
    // Common number parsers take NaN and 1e3, so these are tried beside the decimal comma.
    for (const char* noNumber : {"1,5", "NaN", "1e3", "1.2.3"})
        CHECK_RAISES(EKorvanWarning, SmallInvoice().set("LineCountNumeric", noNumber).number("LineCountNumeric"));
    // The offset is dropped, not converted: the day stays as written.
    CHECK(SmallInvoice().set("IssueDate", "2024-03-05+03:00").date("IssueDate") == QDate(2024, 3, 5));
}

static void FindingsNameThePath()
{
    // Each function gets its node by value and still changes the invoice of the caller, because a
    // UblNode only refers to its element.
    const struct {
        void (*spoil)(UblNode);
        const char* path;
    } cases[] = {
        {[](UblNode invoice) { invoice.remove("Signature"); }, "Invoice/Signature"},
        {[](UblNode invoice) { invoice.addText("ID", "2"); }, "Invoice/ID"},
        {[](UblNode invoice) { invoice.set("IssueDate", QDate()); }, "Invoice/IssueDate"},
        {[](UblNode invoice) { invoice.setAmount("TaxTotal/TaxAmount", NAN, "TRY"); }, "Invoice/TaxTotal/TaxAmount"},
        {[](UblNode invoice) { invoice.setAmount("TaxTotal/TaxAmount", 1, ""); }, "TaxAmount/@currencyID"},
        {[](UblNode invoice) { invoice.setQuantity("InvoiceLine/InvoicedQuantity", 1, ""); }, "Quantity/@unitCode"},
        {[](UblNode invoice) { invoice.attach("InvoiceLine", invoice.find("InvoiceLine")).remove("Item/Name"); },
            "Invoice/InvoiceLine[2]/Item/Name"},
    };
    CHECK(ValidatedXml(SmallInvoice()).contains("<cbc:CopyIndicator>false<"));
    for (const auto& each : cases) {
        const UblNode invoice = SmallInvoice();
        each.spoil(invoice);
        // One fault must give exactly one finding. The last case copies the line and spoils the
        // copy, so the path has to say [2].
        CHECK(UblFindings(invoice).size() == 1 && UblFindings(invoice).join("").contains(each.path));
        CHECK_RAISES(EKorvanWarning, ValidatedXml(invoice));
    }

    const QTemporaryDir empty;
    // A schema folder that does not exist means no check and no findings; one that exists without
    // the schema raises.
    CHECK(SchemaFindings(UblKind::Invoice, "<a/>", empty.filePath("XSD")).isEmpty());
    CHECK_RAISES(EKorvanWarning, SchemaFindings(UblKind::Invoice, "<a/>", empty.path()));
}

static void TheStyleSheetTravelsAlong()
{
    const QString file = NewTempFile("sheet.xslt");
    const UblNode invoice = SmallInvoice();
    const QByteArray letters = "<!DOCTYPE x:transform [<!ENTITY nbsp '&#160;'>]>";
    // The invoice is used twice, so the second sheet has to replace the first: EmbeddedStyleSheet
    // answers with the first reference it meets. The file keeps its name too, and EncodedSheet
    // notices the new content by its size even if the time has not moved.
    for (const QByteArray& content : {OwnSheet, letters + OwnSheet}) {
        WriteWholeFile(file, content);
        EmbedStyleSheet(invoice, file);
        CHECK(EmbeddedStyleSheet(UblNode::FromXml(ValidatedXml(invoice))) == content);
    }
    // whatever else a design may name stays at home
    const QByteArrayList others{
        "[secrets]\nkey=1234\n", "", "<x:transform xmlns:x='urn:a'/>", "<a>" + OwnSheet + "</a>"};
    // In turn: no XML, an empty file, the right name in another namespace, and a real sheet that
    // is not the root element.
    for (const QByteArray& content : others) {
        WriteWholeFile(file, content);
        CHECK_RAISES(EKorvanWarning, EmbedStyleSheet(invoice, file));
    }
    // It exists but is no regular file, and reading it would never end; ReadStyleSheet takes it as
    // empty instead.
    CHECK_RAISES(EKorvanWarning, EmbedStyleSheet(invoice, "/dev/zero"));
    CHECK_RAISES(EKorvanWarning, EmbedStyleSheet(invoice, file + ".gone"));
}

static void TheSumJudgeSeesEveryFigure()
{
    CHECK(NoFindings("sums", SumFindings(SmallInvoice().toXml(), {.payable = 120})));
    // 7 is wrong in each of these places. As the price, for example, it makes 8 * 7 = 56 against a
    // line amount of 100.
    for (UblPath path : {"InvoiceLine/Price/PriceAmount", "InvoiceLine/TaxTotal/TaxAmount", "LineCountNumeric",
             "TaxTotal/TaxSubtotal/TaxableAmount", "LegalMonetaryTotal/LineExtensionAmount",
             "LegalMonetaryTotal/TaxInclusiveAmount", "LegalMonetaryTotal/PayableAmount"})
        CHECK(!SumFindings(SmallInvoice().set(path, 7).toXml()).isEmpty());
    // A departure is the written figure less the computed one: 100 - 120 = -20.
    const QByteArray withoutVat = SmallInvoice().set("LegalMonetaryTotal/PayableAmount", 100).toXml();
    CHECK(SumFindings(withoutVat, {.departures = {{"PayableAmount", -20}}}).isEmpty());
}

// Each element below the node, dropped and doubled in turn. Answers how often the schemas refused that.
static int CompareWithSchemas(const UblNode& document, UblNode parent)
{
    int refused = 0;
    // Both sides only have to agree on whether the document has a fault; wording and number of
    // findings may differ.
    const auto compare = [&] {
        const QStringList theirs = AuthoritySchemaFindings(XmlDocument(document.toXml()).root());
        refused += !theirs.isEmpty();
        CHECK(!UblFindings(document).isEmpty() || NoFindings("only the schemas find", theirs));
        CHECK(!theirs.isEmpty() || NoFindings("only we find", UblFindings(document)));
    };
    for (const UblNode& child : parent.children()) {
        // What is inside the child goes first, while the child is still in its place in the
        // document; the steps below take it out and put it back.
        refused += CompareWithSchemas(document, child);
        parent.remove(child);
        compare();
        parent.attach(child.name(), child);
        // Doubling is a fault only where the schema allows one such element; where it allows
        // several, neither side may object.
        const UblNode twin = parent.attach(child.name(), child);
        compare();
        parent.remove(twin);
    }
    return refused;
}

static void TheAuthorityAgrees()
{
    TJudges judges;
    judges.Submit("small invoice", SmallInvoice().toXml());
    // Verdict empties the list of cases, so the same judges can take another batch below. This one
    // also runs without the authority's files, and then shows our own findings alone.
    CHECK(judges.Verdict());
    if (AuthorityFolder().isEmpty())
        return;

    const QFileInfoList samples = QDir(AuthorityFolder() + "ubl-tr-1.2-gib/xml").entryInfoList({"*.xml"});
    // With an empty folder the loop would pass without testing anything.
    CHECK(samples.size() == 8);
    for (const QFileInfo& sample : samples) {
        UblNode document = UblNode::FromXml(ReadWholeFile(sample.filePath()));
        CHECK(document.text("UUID").size() == 36 && document.date("IssueDate").isValid());
        for (UblNode quantity : document.all(document.kind() == UblKind::Invoice ? "InvoiceLine/InvoicedQuantity"
                                                                                 : "DespatchLine/DeliveredQuantity"))
            quantity.setAttribute({}, "unitCode", "C62");  // the rules want it, and some samples lack it
        // The comparison needs a document without findings to start from, or a fault that was
        // there before would hide what each change does.
        CHECK(NoFindings(sample.fileName(), UblFindings(document)));
        for (UblNode attachment : document.all("AdditionalDocumentReference/Attachment/EmbeddedDocumentBinaryObject"))
            attachment.set({}, "");  // long, and of no account here
        // If the schemas refused nothing, both sides could agree without proving much; the count
        // shows that they did refuse.
        CHECK(CompareWithSchemas(document, document) > 50);
    }

    const QString schemas = AuthorityFolder() + "ubl-tr-1.2-gib/xsdrt";
    CHECK(SchemaFindings(UblKind::Invoice, SmallInvoice().toXml(), schemas).isEmpty());
    // set takes the text as it is, and the schema has to refuse it as a date.
    CHECK(SchemaFindings(UblKind::Invoice, SmallInvoice().set("IssueDate", "5.3.24").toXml(), schemas).size() == 1);

    const auto example = [](const char* name) { return ReadWholeFile(AuthorityFolder() + name); };
    CHECK(SumFindings(example("negative/payable-wrong.xml")).join('\n').contains("PayableAmount"));
    judges.Submit("envelope", example("envelope-example.xml"));
    judges.Submit("e-archive", example("good-earchive.xml"));
    // Findings with this word are expected and taken out. If none comes, that is itself a finding,
    // but only where the rules can run.
    judges.Submit("wrong unit", example("negative/unit.xml"), {"unitCode"});
    CHECK(judges.Verdict());
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    NumbersAreWrittenAsTheRulesWantThem();
    NamesAreChecked();
    ReadingGoesByNamespace();
    FindingsNameThePath();
    TheStyleSheetTravelsAlong();
    TheSumJudgeSeesEveryFigure();
    TheAuthorityAgrees();
    return failures;
}
