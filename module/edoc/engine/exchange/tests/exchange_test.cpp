// Documents, answers and e-archive invoices on their ways, and the lists that show them.
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/exchange/answer_notice.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/response_manager.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/engine/records/api_invoice.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/list_sql.h"
#include "module/edoc/engine/records/texts.h"
#include "module/edoc/engine/showing/attachments.h"
#include "module/edoc/rules/model/tests/judges.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/notify/notification.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include "platform/system/zip_bytes.h"
#include <QCoreApplication>

// Sends invoices, waybills and e-archive invoices from one company to its partner through a shared
// folder and compares what the database holds on both sides after each step. Code outside
// InPartner acts for the sender, code inside it for the partner, and nothing moves between them
// until one side calls Transfer. The cases build on each other's rows, above all Lists, so their
// order in main and the invoice numbers they use matter. State pairs the envelope's status with
// the answer, which stays empty until an answer has been sent.
static const QString State = "z.durum, efatdurum(e.zarfid, e.uuid, e.ftirsip)";

// Expects exactly one envelope to arrive, so nothing else may be waiting for the partner. It gives
// the document back so that callers can declare and deliver it in one step.
static UblNode Delivered(const TTwoCompanies& companies, const UblNode& document)
{
    StoreDraft(document);
    CHECK_SAME(SendDrafts({document}), "");
    CHECK_SAME(companies.InPartner(Transfer), "0 1");
    return document;
}

static void AnInvoiceGoesOutAndIsAnswered(const TTwoCompanies& companies)
{
    UblNode invoice = HandMadeInvoice(1);
    // The tax is 200 on 1000 and 90 percent of it, 180, is withheld, so 1000 + 200 - 180 leaves
    // 1020 to pay.
    invoice.set("InvoiceTypeCode", "TEVKIFAT").setAmount("LegalMonetaryTotal/PayableAmount", 1020, "TRY");
    AddSubtotal(invoice.make("WithholdingTaxTotal"), 200, 90, "606", "TRY");
    const QString uuid = invoice.text("UUID");
    StoreDraft(invoice);
    // The number is taken as soon as a draft has it, not only once it is sent.
    CHECK(RefusalOf([&] { StoreDraft(HandMadeInvoice(1)); }).contains("daha önce taslak"));
    CHECK_SAME(OfDocument("e.durum, e.zarfid", invoice), "1 -");
    CHECK_SAME(SendDrafts({invoice}), "");
    CHECK_SAME(OfDocument("e.durum, z.durum, z.ftirsip, z.cari_kodu", invoice), "2 1200 1 120100");
    const QByteArray sent = GetDocumentContent(" \n", EnvelopeIdOf(invoice), uuid);

    companies.InPartner([&] {
        CHECK_SAME(Transfer(), "0 1");
        CHECK_SAME(
            OfDocument("e.ftirsip, e.fatirs_no, e.sendervno, z.ftirsip, " + State, invoice), "2 - 1234567890 2 1300 ");
        // The sender's content may have something in front, but it must end with the very bytes
        // that the partner stored.
        CHECK(sent.trimmed().endsWith(GetDocumentContent({}, EnvelopeIdOf(invoice), uuid)));
        CHECK_SAME(Cells("select carikod, cari_isim, geneltoplam, bruttutar, kdv, kdv1o, kdv1t, profileid, tipi, "
                         "doviztip from tblefatmas"),
            "1234567890 Firma 123 1020 1000 200 20 200 1 3 0");
        CHECK_SAME(Cells("select sira, stok_kodu, stra_gcmik, olcubr, stra_bf, kdv, f_yedek1 from tblefatkalem"),
            "1 STK-001 10 AD 100 20 1000");
        // The base of the second row is the tax and not the goods: 90 percent of 200 is 180.
        CHECK_SAME(Cells("select taxtypecode, taxableamount, taxamount from tblefatmastax order by inckeyno"),
            "0015 1000 200|606 200 180");

        TApplicationResponseManager responses;
        // This only stores a draft. The response code changes at once, but the answer in State
        // stays empty until SendAnswer, and a second answer is refused already now.
        responses.PrepareAppResponse(EnvelopeIdOf(invoice), uuid, fgKabul, "Teşekkürler");
        CHECK_SAME(OfDocument("e.responsecode, " + State, invoice), "1 1300 ");  // a draft is no answer yet
        CHECK(RefusalOf([&] {
            responses.PrepareAppResponse(EnvelopeIdOf(invoice), uuid, fgRed, {});
        }).contains("yanıtlanmış"));
        CHECK_SAME(SendAnswer(uuid), "");
        // The draft was used up by the first call, so sending again finds nothing and cannot
        // answer twice.
        CHECK(SendAnswer(uuid).contains("Yanıt taslağı yok"));
        CHECK_SAME(OfDocument(State, invoice), "1300 0");
    });
    CHECK_SAME(Transfer(), "0 1");
    CHECK_SAME(OfDocument(State, invoice), "1300 0");
    CHECK_SAME(GetEFaturaFacade().ResponseNote(uuid), "Teşekkürler");
    CHECK_SAME(companies.InPartner(Transfer), "0 0");
    // After the last run no envelope may be left open on either side, the ones that carried the
    // answers included.
    const QString unfinished = "select count(*) from tblefatzarf where durum <> 1300";
    CHECK(Cells(unfinished) == "0" && companies.InPartner([&] { return Cells(unfinished); }) == "0");
}

static void OtherAnswers(const TTwoCompanies& companies)
{
    const UblNode refused = Delivered(companies, HandMadeInvoice(2)),
                  basic = Delivered(companies, HandMadeInvoice(3, "TEMELFATURA")),
                  late = Delivered(companies, HandMadeInvoice(4)), unsent = Delivered(companies, HandMadeInvoice(40));
    const QString record = companies.authority.filePath("envelopes/" + EnvelopeIdOf(late) + ".json");
    const auto day = [](int back) { return QDate::currentDate().addDays(-back).toString(Qt::ISODate).toLatin1(); };
    // Moves the authority's record of this invoice nine days back, beyond the eight days allowed
    // for an answer. The partner's own table still has today's date, so the partner can write the
    // refusal and learns of the delay only when sending.
    WriteWholeFile(record, ReadWholeFile(record).replace(day(0), day(9)));
    companies.InPartner([&] {
        const auto answer = [](const UblNode& invoice) {
            return TApplicationResponseManager().PrepareAppResponse(
                EnvelopeIdOf(invoice), invoice.text("UUID"), fgRed, "Fiyat yanlış");
        };
        answer(refused);
        // The refusal is still a draft here, yet it already keeps the invoice from being entered
        // as a purchase.
        CHECK(RefusalOf([&] { TEfaturaManager().EfaturaToFatura(EnvelopeIdOf(refused), -1); }).contains("reddedilmiş"));
        CHECK_SAME(SendAnswer(refused.text("UUID")), "");
        CHECK(RefusalOf([&] { answer(basic); }).contains("ticari fatura değil")
            && OfDocument("e.responsecode", basic) == "0");
        const QString id = answer(late);
        answer(unsent);
        // The answer came too late, but its envelope is kept: it may be sent again and not
        // deleted.
        CHECK(SendAnswer(late.text("UUID")).contains("8 GUN") && CanResendResponse(id) && !CanDeleteResponse(id));
        // Now the partner's own dates go back as well, which is what the states below are worked
        // out from.
        edoc::Run("update tblefatzarf set tarih = tarih - interval '8 days' where zarfid in ($1, $2, $3)",
            {EnvelopeIdOf(late), EnvelopeIdOf(basic), EnvelopeIdOf(unsent)});
        // The late refusal shows as 2. The basic invoice, which takes no answer, stays empty even
        // after the eight days.
        CHECK(OfDocument(State, late) == "1300 2" && OfDocument(State, basic) == "1300 ");
        CHECK(TEfaturaManager().EfaturaToFatura(EnvelopeIdOf(unsent), -1));  // it counts as accepted
    });
    // Of the refusals only the one sent in time arrives.
    CHECK_SAME(Transfer(), "0 1");
    CHECK(OfDocument(State, refused) == "1300 1" && EfatYanitDurum(OwnNumberOf(refused), "120100", afSFat));
}

static void WaybillsAreAnsweredByLine(const TTwoCompanies& companies)
{
    // The first text is the kind of answer and the state from eirsdurum. The second has for each
    // line its number, the quantities shipped, received, rejected, short and in excess, and the
    // line's state.
    const struct {
        TYanitFlag flag;
        const char *state, *lines;
    } cases[] = {{fgKabul, "K 0", "1 10 10 0 0 0 0|2 4 4 0 0 0 0"}, {fgRed, "R 1", "1 10 0 10 0 0 1|2 4 0 4 0 0 1"},
        {fgParcali, "P 3", "1 10 10 0 0 2 0|2 4 1 2 1 0 3"}};
    for (int number = 0; const auto& [flag, state, lines] : cases) {
        const UblNode waybill = Delivered(companies, HandMadeWaybill(++number));
        // The answer number is ORY, the year and nine digits, and the counter must match the case:
        // the second one expects 000000002. So these have to be the partner's first waybill
        // answers.
        const QString uuid = waybill.text("UUID"),
                      expected = QString("ORY%1%2 ").arg(QDate::currentDate().year()).arg(number, 9, 10, QChar('0'))
            + state;
        // Run by the partner after sending and by the sender after receiving, so both must hold
        // the same rows.
        const auto check = [&] {
            CHECK_SAME(Cells("select yedek9, yedek1, eirsdurum('', refzarfid, '') from tblefatyanit where refzarfid = '"
                           + uuid + "'"),
                expected);
            CHECK_SAME(
                Cells("select kalem_sirano, irsaliye_miktar::float, teslim_miktar::float, ret_miktar::float, "
                      "eksik_miktar::float, fazla_miktar::float, "
                      "k.durum from tbleirsyanitkalem k join tblefatyanit on yanitid = refyanitid where refzarfid = '"
                    + uuid + "' order by 1"),
                lines);
        };
        companies.InPartner([&] {
            TEIrsaliyeYanitObj answer(uuid, flag, EnvelopeIdOf(waybill));
            // The answer has no lines until ObjeDoldur reads them from the waybill, and without
            // lines it is refused.
            CHECK(RefusalOf([&] {
                TApplicationResponseManager().PrepareDespatchResponse(answer);
            }).contains("Kalem bilgilerine"));
            CHECK(answer.ObjeDoldur() && answer.FGonderenVKN == DemoTax
                && answer.FKalemList.at(1).FIrsaliyeOlcuBr == "AD");
            answer.FKalemList[0].FOverSupplyQuantity = answer.FKalemList[1].FRejectedQuantity = 2;
            answer.FKalemList[1].FReceivedQuantity = answer.FKalemList[1].FShortQuantity = 1;
            if (number > 1) {
                TEIrsaliyeYanitObj again = answer;
                // The number has 16 characters, so replacing the last one by 1 gives the number of
                // the first case, which is already used. That is why the first round skips this.
                again.FYanitNo = expected.left(15) + '1';
                CHECK(RefusalOf([&] {
                    TApplicationResponseManager().PrepareDespatchResponse(again);
                }).contains("Daha Önceden"));
            }
            TApplicationResponseManager().PrepareDespatchResponse(answer);
            CHECK_SAME(OfDocument("eirsdurum(e.zarfid, e.uuid, e.ftirsip)", waybill), "");  // a draft is no answer
            // Preparing the answer has filled in FYanitNo, which is looked up here.
            CHECK(SendAnswer(uuid).isEmpty() && EfatYanitVar(answer.FYanitNo));
            check();
        });
        CHECK_SAME(Transfer(), "0 1");
        check();
    }

    // Sender and receiver are the same taxpayer, so one database gets two rows, one outgoing (3)
    // and one incoming (4), and both envelopes must be finished.
    const UblNode transfer = HandMadeWaybill(9, DemoTax);  // between two depots of our own
    StoreDraft(transfer);
    CHECK_SAME(SendDrafts({transfer}), "");
    CHECK_SAME(Transfer(), "0 1");
    CHECK_SAME(OfDocument("e.ftirsip, z.durum", transfer), "3 1300|4 1300");
}

// Both arrive, and the partner enters them in either order: the waybill brings only what is not billed. Its number may
// stand in its own place, or where people read it.
static void AnInvoiceNamesItsWaybill(const TTwoCompanies& companies)
{
    // Three places in two orders make six pairs, numbered from 70 to 75. The number goes up for
    // each pair because a number cannot be delivered twice.
    for (int number = 70;
         const char* const place : {"DespatchDocumentReference", "AdditionalDocumentReference", "Note"})
        for (const bool invoiceFirst : {true, false}) {
            UblNode waybill = HandMadeWaybill(number), invoice = HandMadeInvoice(number);
            number++;
            // The waybill ships 10 of STK-001, the item that the invoice bills, and 4 of STK-002,
            // which is on the waybill alone.
            for (UblNode line : waybill.all("DespatchLine"))
                line.set("Item/SellersItemIdentification/ID", line.text("ID") == "10" ? "STK-001" : "STK-002");
            // Without QString this would compare two pointers and not the texts.
            if (place == QString("Note"))
                invoice.addText("Note", "İrsaliye No:" + waybill.text("ID") + " Tarihi: dün");
            else
                invoice.add(place)
                    .set("ID", place[0] == 'D' ? OwnNumberOf(waybill) : waybill.text("ID"))
                    .set("IssueDate", waybill.date("IssueDate"))
                    .set("DocumentType", "Sevk İrsaliyesi");
            Delivered(companies, waybill);
            Delivered(companies, invoice);
            companies.InPartner([&] {
                TEfaturaManager purchases;
                purchases.Unattended = true;
                std::unique_ptr<TGnlFat> bought, arrived;
                // Takes the two documents in the order of the case and puts each result where it
                // belongs, so that the check below need not know which came first.
                for (const bool isInvoice : {invoiceFirst, !invoiceFirst})
                    (isInvoice ? bought : arrived) = isInvoice
                        ? purchases.EfaturaToFatura(EnvelopeIdOf(invoice), -1)
                        : purchases.EirsaliyeToIrsaliye(EnvelopeIdOf(waybill), -1, "320100", emfIrsMik);
                CHECK(bought && arrived);
                // A failed CHECK does not stop the function, so the pointers are tested again
                // before use.
                if (bought && arrived)
                    CHECK_SAME(Cells(QString("select stok_kodu, trim_scale(sum(sthar_gcmik)) from tblsthar where fisno "
                                             "in ('%1', '%2') group by 1 order by 1")
                                         .arg(bought->Ust.FatIrs_No, arrived->Ust.FatIrs_No)),
                        "STK-001 10|STK-002 4");
            });
        }
}

static void HowEnvelopesAreFilled(const TTwoCompanies& companies)
{
    std::vector<UblNode> invoices;
    // These are 101 invoices to one receiver. An envelope takes 100, so they must become one of
    // 100 and one of 1.
    for (int number = 100; number < 201; ++number)
        invoices.push_back(HandMadeInvoice(number));
    // Export invoices do not share an envelope: the two go out as two envelopes of one each.
    for (int number : {201, 202})
        invoices.push_back(HandMadeInvoice(number, "IHRACAT", "1460415308"));
    invoices.push_back(HandMadeInvoice(203, "TEMELFATURA", "5555555555"));
    for (const UblNode& invoice : invoices)
        StoreDraft(invoice);
    // The receiver of 203 has no mailbox. That is reported, but it must not hold up the others, as
    // the next check shows.
    CHECK(SendDrafts(invoices).endsWith("203: 5555555555 numaralı mükellefin kayıtlı posta kutusu yok."));
    CHECK_SAME(Cells("select z.alicivno, count(*) from tblefatzarf z join tblefatura e on e.zarfid = z.zarfid where "
                     "z.durum = 1200 "
                     "group by z.inckeyno order by z.inckeyno"),
        "1460415308 1|1460415308 1|9876543217 100|9876543217 1");
    CHECK_SAME(companies.InPartner(Transfer), "0 2");

    // A mailbox that nobody has: the envelope is given up, and the invoice is made anew.
    const UblNode lost = HandMadeInvoice(204);
    StoreDraft(lost);
    // Gives the customer an alias that the folder does not know. It is taken back below, as every
    // later delivery to this customer depends on it.
    edoc::Run("update tblcasabitek set carialias = 'urn:mail:eskipk@ortak.example' where cari_kod = '120100'");
    CHECK(SendDrafts({lost}).contains("ADRES BULUNAMADI"));
    int status = 0;
    const QString id = EnvelopeIdOf(lost);
    // After 1181 sending the same envelope again is refused, while 1215 allows it.
    CHECK(!CanResendEnvelope(id) && RefusalOf([&] { ResendEnvelope(GetEnvelopeKey(id)); }).contains("1181"));
    CHECK(SetEnvelopeStatus(id, 1215) && CanResendEnvelope(id));
    for (const QString table : {"tblefatzarf", "tblefatura"})  // all that follows works from any branch
        edoc::Run("update " + table + " set sube_kodu = 5 where zarfid = $1", {id});
    // The same status 1215 does not permit sending again once the record has moved to branch 5,
    // but its status can still be changed.
    CHECK(!CanResendEnvelope(id) && SetEnvelopeStatus(id, 1220));
    CHECK(RefusalOf([&] { ResendEnvelope(GetEnvelopeKey(id)); }).contains("1220"));
    CHECK(SetEnvelopeStatus(id, 1181) && IsEnvelopeRejected(id, status) && status == 1181);
    DeleteEnvelope(id, false);
    // The envelope takes its invoice along when deleted. A later status finds no record and is
    // reported as not set.
    CHECK(!GetEnvelopeKey(id) && !SetEnvelopeStatus(id, 1300) && OfDocument("1", lost).isEmpty());
    CHECK_SAME(
        Cells("select count(*) from tblefatkalem where efatmasinc not in (select inckeyno from tblefatmas)"), "0");
    edoc::Run("update tblcasabitek set carialias = null");
    // Number 204 is free again, since its envelope was refused and has been deleted here.
    Delivered(companies, HandMadeInvoice(204));

    // The authority remembers what we have deleted.
    DeleteEnvelope(EnvelopeIdOf(invoices[100]), false);
    StoreDraft(HandMadeInvoice(200));
    CHECK(SendDrafts({invoices[100]}).contains("DAHA ONCE KAYITLI"));
}

static void DraftsAndApiRows()
{
    const UblNode draft = HandMadeInvoice(300), sent = HandMadeInvoice(301), api = HandMadeInvoice(302);
    // A row such as another program puts into tblefatmas, with status 0 and the key 9000. The
    // draft stored later is linked to it by that key.
    edoc::Run("insert into tblefatmas (inckeyno, ftirsip, durum, fatirs_no, kdv7t) values (9000, '1', 0, $1, 7)",
        {api.text("ID")});
    // The lines are inserted in reverse, so item A comes first below only if they are read in the
    // order of sira.
    edoc::Run("insert into tblefatkalem (efatmasinc, sira, stok_kodu) values (9000, 2, 'B'), (9000, 1, 'A')");
    TGnlEFatura handedIn;
    CHECK(handedIn.BulveGetir(9000) && handedIn.Kalemler.at(0).StokKodu == "A"
        && handedIn.UstBilgiler.GetKdvDetTutar(7) == 7);
    // With true it reads the e-archive tables, where the key 9000 does not exist before the insert
    // that follows.
    CHECK(!TGnlEFatura(true).BulveGetir(9000));
    edoc::Run("insert into tblearsivmas (inckeyno, ftirsip, cari_eposta) values (9000, '1', 'a@b.example')");
    handedIn = TGnlEFatura(true);
    CHECK(handedIn.BulveGetir(9000) && handedIn.UstBilgiler.CariEposta == "a@b.example");

    // The third draft takes over the row 9000, so another invoice offered for the same row is
    // refused and must not leave a record of its own.
    const TEfatKeyData keys[] = {{.EfatInckeyno = StoreDraft(draft)}, {.EfatInckeyno = StoreDraft(sent)},
        {.EfatInckeyno = StoreDraft(api, {}, 9000), .IsApi = true}};
    CHECK(RefusalOf([&] { StoreDraft(HandMadeInvoice(303), {}, 9000); }).contains("bu arada")
        && OfDocument("1", HandMadeInvoice(303)).isEmpty());
    SendDrafts({sent});
    // One of the two is already sent, so neither is deleted and the draft is still there with
    // status 1.
    CHECK(RefusalOf([&] {
        DeleteEDocumentDrafts({keys[0], keys[1]}, '1', false, false);
    }).contains("artık taslak değil"));
    CHECK_SAME(OfDocument("e.durum", draft), "1");
    DeleteEDocumentDrafts({keys[0], keys[2]}, '1', false, false);
    // Both documents are gone, which gives two empty texts, and the remaining "0" is the row 9000.
    // It is not deleted but open again for a new draft.
    CHECK_SAME(
        OfDocument("1", draft) + OfDocument("1", api) + Cells("select durum from tblefatmas where inckeyno = 9000"),
        "0");

    // A failure leaves nothing, also within a transaction that goes on.
    const QString counts = "select (select count(*) from tblefatura), (select count(*) from tblefatmas)",
                  before = Cells(counts);
    // The failing calls run inside this outer transaction, which is committed all the same. The
    // counts stay equal only if StoreDraft takes back its own part.
    db::Transaction transaction(NeededSession().Connection());
    UblNode nameless = HandMadeInvoice(304);
    nameless.remove("InvoiceLine/Item/Name");
    CHECK(RefusalOf([&] { StoreDraft(nameless); }).contains("InvoiceLine/Item/Name"));
    CHECK(RefusalOf([&] { StoreDraft(HandMadeInvoice(304, "TEMELFATURA", PartnerTax, "KZT")); }).contains("KZT"));
    transaction.commit();
    CHECK_SAME(Cells(counts), before);

    const QString file = NewTempFile("teklif.pdf");
    WriteWholeFile(file, "%PDF");
    TBuiltDocument built{.Document = HandMadeInvoice(305), .Fatirsno = "305", .AttachList = file};
    // The attachment is read back from the prepared document, so the file's bytes must really be
    // in it.
    CHECK(AttachmentsOf(TXmlManager().PrepareXml(built, {})).at(0).content == "%PDF");
    // Assigning a new value clears the fields not named here, so the attachment from before is not
    // carried along.
    built = {.Document = UblNode::Document(UblKind::CreditNote).set("ID", "DMM2024000000001"),
        .Fatirsno = "M1",
        .CariKod = "320001"};
    TXmlManager().PrepareXml(built, {});
    TXmlManager().PrepareXml(built, {});  // once more, for it was corrected
    // One row after two calls: the second replaces the record for M1 and adds none.
    CHECK_SAME(
        Cells("select fatirs_no, gib_fatirs_no, ftirsip, tip, durum from emustahsil"), "M1 DMM2024000000001 1 0 1");
}

static void ACurrencyThatIsNotMatchedYet(const TTwoCompanies& companies)
{
    UblNode invoice = HandMadeInvoice(400, "TEMELFATURA", PartnerTax, "USD");
    invoice.make("PricingExchangeRate")
        .set("SourceCurrencyCode", "USD")
        .set("TargetCurrencyCode", "TRY")
        .set("CalculationRate", 40.5);
    StoreDraft(invoice);
    SendDrafts({invoice});
    companies.InPartner([&] {
        // Renames the code in tblefatdov. With USD turned into CAD, a document in USD finds no
        // matching currency.
        const auto match = [](const char* from, const char* to) {
            edoc::Run("update tblefatdov set currencycode = $2 where currencycode = $1", {from, to});
        };
        const auto rebuild = [&] {
            return GetEFaturaFacade().RebuildEnvelopeIntermediateRecords(GetEnvelopeKey(EnvelopeIdOf(invoice)));
        };
        const QString header =
            "select geneltoplam, doviztutar, f_yedek2, stra_dovfiat, stra_bf, m.s_yedek2 from tblefatmas m "
            "join tblefatkalem on efatmasinc = m.inckeyno where doviztip <> 0";
        match("USD", "CAD");
        // The envelope is finished although the currency is unknown. Only the list rows are left
        // out, and the message names the currency.
        CHECK(Transfer().contains("USD") && OfDocument("z.durum", invoice) == "1300" && Cells(header).isEmpty());
        match("CAD", "USD");
        CHECK_SAME(rebuild(), "");
        // Stands for a note that a user has made. Building the rows again must keep it.
        edoc::Run("update tblefatmas set s_yedek2 = 'Bakıldı' where doviztip <> 0");
        CHECK_SAME(rebuild(), "");
        // The total stays at 1200 in the invoice's currency, while the unit price of 100 is also
        // given in lira: 100 x 40.5 = 4050.
        CHECK_SAME(Cells(header), "1200 1200 40.5 100 4050 Bakıldı");
        match("USD", "CAD");
        // When the currency cannot be matched the building fails, and the rows from before remain
        // with their note.
        CHECK(rebuild().contains("USD") && Cells(header).endsWith("Bakıldı"));
    });

    // Its sender's lists are made anew as well.
    edoc::Run("update tblefatdov set currencycode = 'USD' where currencycode = 'CAD'");
    const QString total = "select m.geneltoplam from tblefatmas m join tblefatura e on e.inckeyno = m.efatinckeyno"
                          " where e.uuid = '"
        + invoice.text("UUID") + '\'';
    // Spoils the total on purpose. Only a rebuild from the stored document can bring back 1200.
    edoc::Run(
        "update tblefatmas set geneltoplam = 1 where efatinckeyno in (select inckeyno from tblefatura where uuid = "
        "$1)",
        {invoice.text("UUID")});
    CHECK_SAME(Cells(total), "1");
    CHECK_SAME(GetEFaturaFacade().RebuildEnvelopeIntermediateRecords(GetEnvelopeKey(EnvelopeIdOf(invoice))), "");
    CHECK_SAME(Cells(total), "1200");
}

static void EArchiveInvoices(const TTwoCompanies& companies)
{
    // The kind of record, its status and its response code: "0 2 30" is an invoice that has been
    // sent, and a kind of 1 is a cancellation.
    const auto state = [](int key) {
        return Cells(QString("select tip, durum, responsecode from tblearsiv where inckeyno = %1").arg(key));
    };
    const auto send = [](int key, const QString& code = {}) {
        TEnvelopeManager manager;
        manager.SendEArchive({{.fInckeyNo = key, .fTFACode = code}});
        return manager.Errors.join('\n');
    };
    // Parameters are kept once read, so the change takes effect only after the refresh.
    const auto parameter = [](const QString& values) {
        edoc::Run("update tblearsivprm set " + values);
        RefreshParamQuery(PRM_EARSIV);
    };
    const QDateTime today = QDate::currentDate().startOfDay();
    // Has the partner fetch the list anew each time, so that it shows the state at the moment of
    // the call.
    const auto listedForPartner = [&] {
        return companies.InPartner([&] {
            GetEArsivFacade().FetchIVDIncomingEArchives(today, today);
            return Cells("select vkntckn, odenecektutar from tblearsivivd");
        });
    };
    TEFaturaFacade facade = GetEArsivFacade();
    const int key = StoreDraft(HandMadeInvoice(500, "EARSIVFATURA"), {.IsEArsiv = true});
    // An ordinary invoice may not use a number that an e-archive invoice has, and a draft cannot
    // be cancelled because it was not sent.
    CHECK(RefusalOf([&] { StoreDraft(HandMadeInvoice(500)); }).contains("E-Arşiv")
        && RefusalOf([&] { CreateEArchiveCancellation(key); }) != "none");
    CHECK_SAME(send(key), "");
    CHECK_SAME(state(key), "0 2 30");
    CHECK(send(key).contains("artık taslak değil") && RefusalOf([&] { DeleteEArchiveRecord(key); }) != "none");
    CHECK(RefusalOf([&] { DeleteEArchiveDrafts({{.EArsivInckeyno = key}}, false, '1'); }) != "none");
    CHECK_SAME(listedForPartner(), "1234567890 1200");
    // The cancellation is a record of its own. Cancelling again returns the same key and makes no
    // second one, and the invoice disappears from the partner's list.
    const int cancellation = facade.CancelEArchive(key, "DEMO");
    CHECK(state(cancellation) == "1 2 30" && facade.CancelEArchive(key, "DEMO") == cancellation
        && listedForPartner().isEmpty());
    CHECK(facade.CreateEArchiveObjection(key, "KEP", "Miktar", "DEMO") == FindEArchiveKeyTip2(key));

    const QString file = facade.ExportEArchive(key, GetTempFolder());
    // The issuer cannot take in its own invoice as an incoming one, since it is addressed to
    // another taxpayer.
    CHECK(RefusalOf([&] { TEnvelopeManager().AddEArchiveDocument(file, 0); }).contains("Başka bir mükellefe"));
    companies.InPartner([&] {
        CHECK(RefusalOf([&] {
            GetEArsivFacade().SaveIncomingEArchive(ReadWholeFile(file), {"ABC"});
        }).contains("yerine"));
        // The first call stores the invoice; the second finds it there and returns false without
        // raising an error.
        CHECK(TEnvelopeManager().AddEArchiveDocument(file, 0) && !TEnvelopeManager().AddEArchiveDocument(file, 0));
        const QString list = BuildIncomingEArchiveListSQL({.beginDate = today, .endDate = today});
        CHECK_SAME(Cells("select cari_kod, geneltoplam, stok_kodu from (" + list + ") l"), "1234567890 1200 STK-001");
        // Deleting the record must remove its lines as well, which the next query confirms.
        CHECK_SAME(Cells("delete from tblearsiv returning responsecode"), "555");
        CHECK_SAME(Cells("select 1 from tblearsivkalem"), "");
    });

    // With this parameter set, an invoice stays at 255 after sending until CheckEArchiveStatuses
    // asks for the outcome.
    parameter("sertifikaserino = 'E'");
    const int waiting = StoreDraft(HandMadeInvoice(501, "EARSIVFATURA"), {.IsEArsiv = true});
    CHECK(send(waiting).isEmpty() && state(waiting) == "0 255 0");
    CheckEArchiveStatuses({.beginDate = today, .endDate = today});
    CHECK_SAME(state(waiting), "0 2 30");

    parameter("gibearsiv = 'E'");
    const int portal = StoreDraft(HandMadeInvoice(502, "EARSIVFATURA"), {.IsEArsiv = true, .IsGIBEArsiv = true});
    facade.SendVerificationCode();
    // The folder transport leaves the verification code in this file, in place of a message to a
    // telephone.
    QFile telephone(companies.authority.filePath("sms/" + DemoTax + ".txt"));
    CHECK(send(portal, "1").contains("Doğrulama kodu") && telephone.open(QIODevice::ReadWrite));
    // Makes the code an hour old, so that the right code is refused as well and the invoice stays
    // a draft. The file has to be open for its time to be set.
    telephone.setFileTime(QDateTime::currentDateTime().addSecs(-3600), QFile::FileModificationTime);
    CHECK(send(portal, telephone.readAll()).contains("Doğrulama kodu") && state(portal) == "0 1 -");
    facade.SendVerificationCode();
    // A new code was asked for, so the file is read again by its name; the open handle has already
    // been read to the end.
    CHECK_SAME(send(portal, ReadWholeFile(telephone.fileName())), "");
    CHECK_SAME(state(portal), "0 2 40");
    parameter("gibearsiv = 'H'");
}

static void FromFiles(const TTwoCompanies& companies)
{
    const UblNode invoice = HandMadeInvoice(600), single = HandMadeInvoice(601);
    StoreDraft(invoice);
    SendDrafts({invoice});
    const QString id = EnvelopeIdOf(invoice),
                  zip = GetEFaturaFacade().ExportEnvelope(GetEnvelopeKey(id), GetTempFolder());
    DeleteEnvelope(id, false);
    // The same file is refused or accepted depending on whose it is. The sender cannot load it as
    // an incoming document but gets it back with AddSelfEnvelope as an outgoing one that is
    // finished.
    CHECK(RefusalOf([&] { TEnvelopeManager().AddOfflineDocument(zip, 0); }).contains(".zip: Başka bir mükellefe"));
    CHECK(TEnvelopeManager().AddSelfEnvelope(zip, 0) == id && OfDocument("e.ftirsip, z.durum", invoice) == "1 1300");
    companies.InPartner([&] {
        // Compares the partner's records with what the folder holds for it today. Rows without an
        // invoice number of our own are the envelopes that have not been stored yet.
        const auto missing = [&] {
            GetEFaturaFacade().CompareWithIntegrator(
                QDateTime::currentDateTime(), QDateTime::currentDateTime(), true, 1);
            return Cells("select enteg_zarfid from entegefatekr where efat_gibfatirsno is null");
        };
        CHECK_SAME(missing(), id);
        CHECK(TEnvelopeManager().AddOfflineDocument(zip, 0) == id && missing().isEmpty());
        CHECK(RefusalOf([&] { TEnvelopeManager().AddOfflineDocument(zip, 0); }).contains("zaten kayıtlı"));
        CHECK(Transfer() == "0 0"
            && OfDocument("z.yedek3 > 0", invoice) == "t");  // it comes by mail too, and is answered

        const QString file = NewTempFile("portal.zip");
        // The name in the zip points outside the folder, but the document is taken from its
        // content and the given PORTAL-1 becomes the envelope id. The sender's alias is filled in
        // although there is no envelope to take it from.
        WriteWholeFile(file, ZipOf({"../a.xml", single.toXml()}));
        GetEFaturaFacade().LoadDocumentFile(file, "PORTAL-1");
        CHECK_SAME(OfDocument("z.zarfid, z.gonderenetiket", single), "PORTAL-1 " + DemoSender.Alias);
        CHECK(RefusalOf([&] { GetEFaturaFacade().LoadDocumentFile(file, "PORTAL-1"); }).contains("daha önce"));
    });
    CHECK(ReadWholeFile(GetUserListFacade().UserListFolder() + "GIBUserList_EFat.txt")
              .contains("9876543217-|@@|-urn:mail:defaultpk@ortak.example-|@@|-Ortak Pazarlama Ltd. "
                        "Şti.-|@@|-OZEL-|@@|-2020-01-01-|@@|-1-|@@|-E\n"));

    // An envelope that its receiver gives up without having it: the sender may make the invoice anew.
    const UblNode givenUp = HandMadeInvoice(602);
    StoreDraft(givenUp);
    SendDrafts({givenUp});
    const QString givenUpId = EnvelopeIdOf(givenUp);
    // The partner has not fetched the envelope and sends only a system response with 1230, which
    // ends it on the sender's side.
    companies.InPartner(
        [&] { GetEFaturaFacade().SendSystemResponse(PartnerTax, DemoTax, DemoSender.Alias, givenUpId, 1230); });
    // The refusal must be reported once, not again for each step that deals with it.
    CHECK(Transfer().count(givenUpId + " zarfı reddedildi") == 1);
    CHECK_SAME(OfDocument("z.durum", givenUp), "1230");
    DeleteEnvelope(givenUpId, false);
    Delivered(companies, HandMadeInvoice(602));
}

static void Lists(const TTwoCompanies& companies)
{
    // Puts the list into a subquery, so each list has to be a complete query without a semicolon.
    const auto count = [](const QString& sql) {
        TXQuery query;
        query.RecSQL("SELECT COUNT(*) FROM (" + sql + ") L");
        return query.Fields(0).AsInteger();
    };
    TEFatKisit filter;
    filter.DbFatBasTar = QDate::currentDate().startOfDay();
    filter.DbFatBitTar = QDate::currentDate().endOfDay();
    filter.ftirsip = "1";
    // Only refused documents are asked for, and of the outgoing invoices that is number 2 alone.
    // The dash shows that the list does not bring the XML along.
    filter.OnayDurumu = "1";
    CHECK_SAME(Cells("select sendervno, taxkdv, xmlveri from (" + BuildEDocumentListSql(filter) + ") l"),
        PartnerTax + " 200 -");
    // The four envelopes are the three waybills to the partner and the one between our own depots;
    // just one of them was refused. Waybills sent before this case would change the counts.
    filter.Irsaliye = true;
    CHECK(count(BuildEWaybillListSql(filter)) == 1 && count(BuildEnvelopeListSqlWithProfile(filter)) == 4);
    CHECK(count(BuildEnvelopeListSql(filter)) == 4 && count(BuildUnansweredEnvelopeListSql()) == 0);
    filter.CariKodBas = filter.CariKodBit = "ZZZ";
    CHECK(count(BuildEnvelopeListSql(filter)) == 0);
    filter.CariKodBas = filter.CariKodBit = "";
    // The same moment is given as start and end, and still the whole day must be listed.
    CHECK(count(BuildEnvelopeListByDateSql(filter.DbFatBasTar, filter.DbFatBasTar))
        == Cells("select count(*) from efatzarf").toInt());

    companies.InPartner([&] {
        filter.Irsaliye = false;
        filter.ftirsip = "2";
        filter.OnayDurumu = "";
        filter.Senaryo = "0";
        const auto listed = [&] { return count(BuildEDocumentListSql(filter)); };
        // These are the two basic invoices that the partner received, 3 and 400.
        CHECK(listed() == 2);
        edoc::Run("update tblefatura set sube_kodu = 5 where gib_fatirs_no like '%400'");
        CHECK(listed() == 1);
        // Invoice 400 now belongs to branch 5 and comes back only when the branches are included.
        filter.subelerDahil = true;
        CHECK(listed() == 2);
        // The quotation mark must be searched for as text. It finds nothing, and it must not break
        // the query.
        filter.GibNo = "0'";
        CHECK(listed() == 0);
        filter.GibNo = "";

        // An OR in a user's restriction does not open the other filters.
        const auto restrict = [](const char* table, const char* column, const char* condition) {
            edoc::Run("insert into tblefatkisit values (1, 0, $1, $2, $3)", {table, column, condition});
        };
        // Invoice 400 is in a foreign currency and drops out, so 3 remains. Without brackets
        // around the condition, its OR would also let in the invoices with profile 1, which the
        // chosen scenario leaves out.
        restrict("TBLEFATMAS", "DOVIZTIP", "IN (0) OR TBLEFATMAS.PROFILEID = 1");
        CHECK(listed() == 1);
        restrict("TBLCASABIT", "CARI_KOD", "LIKE '999%'");
        CHECK(listed() == 0);
        // A second condition on the same table brings the invoice back, so the two on TBLCASABIT
        // are alternatives. The one on TBLEFATMAS still applies.
        restrict("TBLCASABIT", "CARI_TIP", "= 'S'");
        CHECK(listed() == 1);
    });
}

static void TextsAndAliases()
{
    CHECK(EnvelopeStatusText(1) == "ZARF OLUSTURULDU" && EnvelopeStatusText(1215).isEmpty()
        && EnvelopeKindText("P") == "MAL SATIŞI");
    CHECK(RefusalOf([] { DocumentTypeText(4); }) != "none" && AnswerText("00") == AnswerText(""));
    // Only the part before the @ is changed, in small letters only, and spaces at the ends are
    // dropped: " a:pk@pk" becomes "a:gb@pk", while "aPK@b " merely loses its space. Texts without
    // a mailbox name come back as they are.
    for (const auto& [alias, swapped] :
        {std::pair{" a:pk@pk", "a:gb@pk"}, {"agb", "apk"}, {"aPK@b ", "aPK@b"}, {"@", "@"}, {"", ""}})
        CHECK_SAME(SwapAliasKind(alias), swapped);
}

static void WhoAskedHearsOfARefusal()
{
    // Static, because the handler below captures nothing and can reach only a variable of this
    // kind.
    static QStringList heard;
    RegisterExport<TBildirimAl>(
        "Bildirim", "BildirimAl", [](TBasisClass&, const TNotificationMessage& message) { heard << message.Msg; });
    edoc::Run("insert into tblkulemail (sube_kodu, islemtipi, notif_sso_userid) values (0, $1, '1')",
        {CodeOf(icitGelenEFatRet)});
    // The table of recipients may already have been read, so the new row counts only after this.
    ForgetParamQueries();
    // The user has asked for refusals only, so of the two notices just the second may be heard.
    for (const bool refused : {false, true})
        SendAppResponseNotification({.GibNo = "ORF1"}, refused);
    CHECK_SAME(heard.join('|'), "ORF1: Red");
}

// Whoever of them fetches it.
static void ABranchSharesTheMailbox(const TTwoCompanies& companies)
{
    const UblNode invoice = HandMadeInvoice(900);
    StoreDraft(invoice);
    CHECK_SAME(SendDrafts({invoice}), "");
    companies.InPartner([&] {
        AddBranch();
        // The branch gets the same tax numbers as the head office, so both look into one mailbox.
        edoc::Run("update tblsubeler b set vno = h.vno, tcno = h.tcno from tblsubeler h where h.sube_kodu = 0 and "
                  "b.sube_kodu = 1");
        // Copies the head office's parameters through a temporary table, so that all columns come
        // along without being named.
        edoc::Run("create temp table copied as select * from tblefatprm where sube_kodu = 0");
        edoc::Run("update copied set sube_kodu = 1");
        edoc::Run("insert into tblefatprm select * from copied");
        // Read before the scope changes to the branch, because the setting is then written for the
        // branch.
        const QString authority = NeededSession().Settings().Text("EFATURA", "TASIMAKLASORU");
        const BranchScope there(1);
        WriteSetting("EFATURA", "TASIMAKLASORU", authority);
        const TExchangeResult result = RunEDocumentDataTransfer();
        CHECK_SAME(result.Counts(), "Gönderilen zarf: 0, alınan zarf: 1. Merkez şubeye gelen: 1. Orada listelenir.");
        CHECK_SAME(result.Problems.join('\n'), "");
        // The branch did the fetching, but the envelope is stored under branch 0, and the message
        // above says where to find it.
        CHECK_SAME(OfDocument("z.sube_kodu, e.sube_kodu", invoice), "0 0");
    });
}

// Lists counts what the cases before it have left, so AnInvoiceNamesItsWaybill, which sends more
// waybills, has to stay behind it. The branch comes last because it adds to the partner's setup
// for good.
int main(int count, char** arguments)
{
    const QCoreApplication application(count, arguments);
    const TTwoCompanies companies;
    AnInvoiceGoesOutAndIsAnswered(companies);
    OtherAnswers(companies);
    WaybillsAreAnsweredByLine(companies);

    TJudges judges;  // the partner has written every kind of response by now
    companies.InPartner([&] {
        // Takes the documents from the partner's own database, and the verdict is asked for once
        // all of them are submitted.
        const CachedRows envelopes = edoc::Read("select zarfid, xmlveri from tblefatzarf where tip = 1 or ftirsip = 2");
        for (int row = 0; row < envelopes.RowCount(); ++row)
            judges.Submit(envelopes.Text("zarfid", row), envelopes.Text("xmlveri", row).toUtf8());
    });
    CHECK(judges.Verdict());

    HowEnvelopesAreFilled(companies);
    DraftsAndApiRows();
    ACurrencyThatIsNotMatchedYet(companies);
    EArchiveInvoices(companies);
    FromFiles(companies);
    Lists(companies);
    AnInvoiceNamesItsWaybill(companies);
    TextsAndAliases();
    WhoAskedHearsOfARefusal();
    ABranchSharesTheMailbox(companies);
    return failures;
}
