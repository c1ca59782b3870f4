// The demo's waiting rows on their way to the other company, and rows that are made for trying things out.
#include "module/edoc/engine/api/tests/api_sample.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/rules/model/style_sheet.h"
#include "module/edoc/rules/model/tests/judges.h"
#include <QCoreApplication>

// Takes the lowest key still in state 0. Conversion moves a row on to state 1, so a second call
// after it would name another row; callers that need the key again must keep it.
static int WaitingKey(const char* table)
{
    return Cells(QString("select min(inckeyno) from %1 where durum = 0").arg(table)).toInt();
}

// The document is named by the ID inside its own XML, so it must have been converted and stored
// before. Errors are gathered by the manager instead of being thrown, which is why they are
// compared with an empty text at the end.
static void Send(const QByteArray& xml, bool waybill)
{
    TEnvelopeManager envelopes;
    envelopes.Irsaliye = waybill;
    envelopes.ApiAraTablo = true;
    envelopes.PrepareEnvelopes({UblNode::FromXml(xml).text("ID")});
    envelopes.SendDocumentToplu();
    CHECK_SAME(envelopes.Errors.join('\n'), "");
}

// Follows one invoice and its waybill from rows to documents, to the partner and into his tables,
// then takes an e-archive invoice through sending and cancellation. The steps share one manager
// and build on each other's rows, so their order matters.
static void WaitingRowsBecomeDocuments(const TTwoCompanies& companies, TJudges& judges)
{
    TEfaturaManager manager;
    // Kept because the refusal below needs the same row after it has left state 0.
    const int key = WaitingKey("tblefatmas");
    const QByteArray invoice = manager.FaturaToEfatura(key),
                     waybill = manager.IrsaliyeToEFatura(WaitingKey("tbleirsmas"));
    CHECK(Shows("invoice", invoice, "Note=Sipariş;İnternet mağazası; TaxTotal/TaxSubtotal/TaxAmount=60.00|40.00"));
    CHECK(NoFindings("invoice", SumFindings(invoice, {.payable = 800})));
    // Invoice and waybill come from separate tables, yet the reference in the one must be the very
    // ID given to the other.
    CHECK(UblNode::FromXml(invoice).text("DespatchDocumentReference/ID") == UblNode::FromXml(waybill).text("ID"));
    judges.Submit("invoice", invoice);
    judges.Submit("waybill", waybill);
    // The join runs over efatinckeyno, so the expected "1 t" also proves that conversion linked
    // the row to its new document and wrote the same uuid to both.
    CHECK_SAME(
        Cells("select m.durum, m.uuid = e.uuid from tblefatmas m join tblefatura e on e.inckeyno = efatinckeyno"),
        "1 t");
    // A converted row is refused, and so is a key that has no row, each with its own message.
    CHECK(RefusalOf([&] { manager.FaturaToEfatura(key); }).contains("daha önce taslak oluşturulmuş"));
    CHECK_SAME(RefusalOf([&] { manager.FaturaToEfatura(key + 1000); }), "Fatura bilgilerine ulaşılamadı...");

    Send(invoice, false);
    Send(waybill, true);
    // Runs as the receiving company: the transfer must report two documents, and the sent invoice
    // must turn up there under ftirsip 2 with its total of 800 unchanged.
    companies.InPartner([] {
        CHECK_SAME(Transfer(), "0 2");
        CHECK_SAME(Cells("select geneltoplam = 800 from tblefatmas where ftirsip = '2'"), "t");
    });

    // These switches stay on for the rest of this manager's life, so the ordinary invoice had to
    // be converted earlier.
    manager.IsEArsiv = manager.EpostaBas = true;
    const int archiveKey = WaitingKey("tblearsivmas");
    const QByteArray archive = manager.FaturaToEfatura(archiveKey);
    CHECK(NoFindings("e-archive", SumFindings(archive, {.payable = 300})));
    judges.Submit("e-archive", archive);
    CHECK_SAME(Cells("select cari_kodu, yedek12 from tblearsiv"), "120101 ayse.yilmaz@posta.example");

    // LastKey names the document converted last, so both calls must come before the cancellation,
    // which is a conversion too.
    GetEArsivFacade().LeaveEArchiveToService(manager.LastKey);
    GetEArsivFacade().QueryEArchive(manager.LastKey);
    // With Iptal set, the row that was just converted is accepted a second time. The first
    // reference then carries 1, where an ordinary e-archive invoice has 0.
    manager.Iptal = true;
    CHECK(Shows("cancellation", manager.FaturaToEfatura(archiveKey),
        "AdditionalDocumentReference/DocumentType=1|ELEKTRONIK|XSLT"));
    CHECK_SAME(Cells("select m.durum, tip from tblearsivmas m join tblearsiv e on e.inckeyno = earsinckeyno"), "2 0");
    // Cancelling adds a second row to tblearsiv and keeps the uuid: two rows, one distinct value.
    CHECK_SAME(Cells("select count(*), count(distinct uuid) from tblearsiv"), "2 1");
}

// Tries each combination of setting, caller's option and design number, and tells the designs
// apart by the value they print in 1046.
static void WhoGetsTheDesign()
{
    // This design prints the customer's code, so 120100 in the result can only come from number
    // 900, while "usual" comes from EFATURA.
    Database().run("insert into tbldizaynsabit (dizaynno, dizayntipi, dznadi, metin) values (900, 99, 'OZEL', 'value "
                   "1046 \"{Cari.Kod}\"')");
    Database().run("update tbldizaynsabit set metin = 'value 1046 \"usual\"' where dznadi = 'EFATURA'");
    // Every call converts a fresh sample. A single additional reference does not count as a value
    // from a design; only when there are more is the first one's ID given.
    const auto reference = [](TEDocOptions options, int designNo) {
        TApiSample sample;
        sample.Lamps();
        const UblNode invoice = UblNode::FromXml(
            FaturaToEfaturaAPIUBL(sample.source, options, sample.codes, Validated, designNo));
        return invoice.all("AdditionalDocumentReference").size() > 1
            ? invoice.text("AdditionalDocumentReference/ID")
            : "none";
    };
    // While the setting is absent, even an explicit design number has no effect.
    CHECK_SAME(reference({}, 900), "none");
    WriteSetting("EFATURA", "EFATAPIDIZAYNSOR", "E");
    CHECK_SAME(reference({}, 900), "usual");
    // The number 900 counts only together with Dorbex; without that option the usual design was
    // taken just above. With -1 there is no design at all.
    CHECK_SAME(reference({.Dorbex = true}, 900), "120100");
    CHECK_SAME(reference({.Dorbex = true}, -1), "none");
    CHECK_SAME(reference({.EfatAPI = true}, -1), "none");
    // Settings live in the database and outlast the samples, so this one is removed before the
    // next test converts anything.
    RemoveSetting("EFATURA", "EFATAPIDIZAYNSOR");

    TApiSample own;
    own.Lamps();
    own.header.XsltPath = NewTempFile("own.xslt");
    WriteWholeFile(own.header.XsltPath, OwnSheet);
    // A sheet named by the caller must be embedded byte for byte, and his file must still be there
    // afterwards.
    CHECK(EmbeddedStyleSheet(UblNode::FromXml(own.Convert())) == OwnSheet && QFile::exists(own.header.XsltPath));
}

// ExecProcess stores and converts an invoice that exists only in memory. It answers with false and
// a text instead of throwing, so the second call can check both.
static void AnInvoiceInMemory()
{
    TApiSample sample;
    sample.Lamps();
    QString error;
    CHECK(sample.source.ExecProcess(error));
    // The sample's number is in small letters, hence ilike. The error text is put in front so that
    // a failure shows its reason in the comparison.
    CHECK_SAME(error + Cells("select durum, geneltoplam = 1200 from tblefatmas where fatirs_no ilike 'dmw%7'"), "1 t");
    CHECK(!sample.source.ExecProcess(error) && error.contains("daha önce taslak"));
}

static void TestDocuments()
{
    TSampleDocument saved;
    saved.Head("DMF000000000001", "120100");
    saved.Line("STK-001", 10, 100);
    CHECK(saved.Save() || saved.Tell());
    TEfaturaManager manager;
    // Both copies come from the same saved document, number 1. The first takes 2, the second 3,
    // since the counter has moved by then. Ten at 100 with 20 percent VAT make 1200.
    for (const char* number : {"000000002", "000000003"}) {
        const QByteArray xml = manager.FaturaToEfatura(manager.CreateTestFatura(saved.fat));
        CHECK_SAME(UblNode::FromXml(xml).text("ID"), "DMF" + Today().toString("yyyy") + number);
        CHECK(NoFindings("test invoice", SumFindings(xml, {.payable = 1200})));
    }

    TSampleDocument discounted;
    discounted.Head("DMF000000000004", "120100");
    discounted.Line("STK-001", 10, 100, 10);
    CHECK(discounted.Save() || discounted.Tell());
    // Ten at 100 less 10 percent are 900, and 20 percent VAT on that is 180, which gives 1080.
    CHECK(Shows("discounted", manager.FaturaToEfatura(manager.CreateTestFatura(discounted.fat)),
        "LegalMonetaryTotal/TaxExclusiveAmount=900.00; LegalMonetaryTotal/PayableAmount=1080.00"));

    TSampleDocument waybill(afSIrs);
    waybill.Head("DMI000000000001", "120100");
    waybill.Line("STK-001", 10, 100);
    CHECK(waybill.Save() || waybill.Tell());
    const int waybillKey = manager.CreateTestIrsaliye(waybill.fat);
    // A test waybill lands in tblefatmas too, told apart by ftirsip 3, and waits in state 0.
    CHECK_SAME(Cells(QString("select ftirsip, durum, fatirs_no, stok_kodu, stra_gcmik = 10, olcubr from tblefatmas m "
                             "join tblefatkalem on efatmasinc = m.inckeyno where m.inckeyno = %1")
                         .arg(waybillKey)),
        "3 0 DMI" + Today().toString("yyyy") + "000000002 STK-001 t AD");
    // The row exists, but as a waybill it gets the same answer as a missing invoice.
    CHECK_SAME(RefusalOf([&] { manager.FaturaToEfatura(waybillKey); }), "Fatura bilgilerine ulaşılamadı...");

    TApiSample sample;
    // The apostrophe shows that text with a quote survives the way into the table and back.
    sample.Lamps().Aciklama = "it's";
    sample.source.Notlar = {{"7", "C", "D", "N"}};
    TGnlEFatura copy;
    CHECK(copy.BulveGetir(WriteTestDocument(sample.source)));
    // State 1 comes from the writer, not from the sample. The VAT of 200 is 20 percent of ten at
    // 100.
    CHECK(copy.UstBilgiler.Durum == 1 && copy.UstBilgiler.GetKdvDetTutar(1) == 200);
    CHECK(copy.Notlar.at(0).Note == "N" && copy.Kalemler.at(0).Aciklama == "it's");
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const TTwoCompanies companies(TTwoCompanies::WithApiRows);
    TJudges judges;
    WaitingRowsBecomeDocuments(companies, judges);
    WhoGetsTheDesign();
    AnInvoiceInMemory();
    TestDocuments();
    // The judges have collected the submitted documents up to here, and their findings count as
    // one more check.
    CHECK(judges.Verdict());
    return failures != 0;
}
