// When things go wrong: kills, two users at once, and hostile envelopes.
#include "module/edoc/engine/answers/answering.h"
#include "module/edoc/engine/exchange/response_manager.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/transport/folder_transport.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/zip_bytes.h"
#include <QCoreApplication>
#include <QDir>
#include <barrier>
#include <thread>

// Breaks the exchange between two companies on purpose and checks that each document still ends up
// stored and answered once. A transport that throws at a named point is registered in the session
// while some work runs and then taken out, so that an ordinary Transfer has to finish what was
// left. Other cases run two logged-in threads against each other, or feed the receiver envelopes
// and answers through a transport that checks nothing. Transfer reports envelopes sent and
// received, so "1 0" is one sent. All cases share one pair of companies and depend on the order in
// main.
struct TKilled {};  // nothing in the program catches it

// The real folder work runs between the points, so after a throw the folder holds just what a
// process that died there would leave behind.
struct TMortalTransport : TFolderTransport {
    using TFolderTransport::TFolderTransport;
    QString dies;
    void At(const char* point)
    {
        // The text must equal a point's name exactly; with a misspelt one nothing is thrown, and
        // CHECK_RAISES in Killed is there to notice it.
        if (dies == point)
            throw TKilled();
    }
    TTransportState Send(const QString& id, const QByteArray& zip) override
    {
        At("before sending");
        const TTransportState state = TFolderTransport::Send(id, zip);
        // The comma runs At first. When it throws, the envelope has been handed over but the
        // caller never gets the state and cannot record it.
        return At("after sending"), state;
    }
    void Acknowledge(const TEnvelopeParty& mailbox, const QString& id) override
    {
        At("before acknowledging");
        TFolderTransport::Acknowledge(mailbox, id);
        At("after acknowledging");
    }
    TTransportState SendArchiveInvoice(const QByteArray& xml, const std::optional<QString>& code) override
    {
        const TTransportState state = TFolderTransport::SendArchiveInvoice(xml, code);
        return At("after sending"), state;
    }
};

// Acts on the session current at the call: inside InPartner it is the partner that dies. Both
// sides use the same authority folder, so the transport is built on that path whoever calls.
static void Killed(const TTwoCompanies& companies, const QString& point, const std::function<void()>& work)
{
    const auto transport = std::make_shared<TMortalTransport>(companies.authority.path());
    transport->dies = point;
    NeededSession().RegisterInternalObject<EDocTransport>("EDocTransport", transport);
    CHECK_RAISES(TKilled, work());
    // Takes the mortal transport out again; otherwise the Transfer that is to repair things would
    // die at the same point.
    NeededSession().RegisterInternalObject<EDocTransport>("EDocTransport", nullptr);
}

// Both sides must first have nothing left to move, and only then are the rows compared. The
// expected text is the envelope id, status 1300 and one row in tblefatyanit, so a repeated run
// that stored a second answer would show 2.
static void CheckFinishedOnce(const TTwoCompanies& companies, const UblNode& invoice, const QString& id)
{
    const auto state = [&] {
        return OfDocument("z.zarfid, z.durum, (select count(*) from tblefatyanit where refzarfid = z.zarfid)", invoice);
    };
    CHECK_SAME(companies.InPartner(Transfer), "0 0");
    CHECK_SAME(Transfer(), "0 0");
    CHECK_SAME(state(), id + " 1300 1");
    CHECK_SAME(companies.InPartner(state), id + " 1300 1");
}

static void TheNextRunFinishes(const TTwoCompanies& companies)
{
    Transfer();  // the folder learns the users
    // The first of each pair is where the sender dies, the second where the receiver dies while it
    // fetches that envelope. The receiver has sending points too, because it sends a response of
    // its own.
    const std::pair<const char*, const char*> cases[] = {{"before sending", "before acknowledging"},
        {"after sending", "after acknowledging"}, {"after sending", "before sending"},
        {"before sending", "after sending"}};
    for (int number = 0; const auto& [sender, receiver] : cases) {
        const UblNode invoice = HandMadeInvoice(++number);
        StoreDraft(invoice);
        Killed(companies, sender, [&] { SendDrafts({invoice}); });
        // The envelope id is already in the database at this point, though the sending was cut
        // off. The next run must go on under the same id, which CheckFinishedOnce compares on both
        // sides.
        const QString id = EnvelopeIdOf(invoice);
        // Status 0 holds for "after sending" too, since the throw comes before the caller can note
        // the success.
        CHECK_SAME(OfDocument("z.durum", invoice), "0");
        // Counted as one sent even where the folder already had the envelope: sending the same id
        // again must be accepted, not refused as a duplicate.
        CHECK_SAME(Transfer(), "1 0");
        companies.InPartner([&] { Killed(companies, receiver, Transfer); });
        CheckFinishedOnce(companies, invoice, id);
    }

    // Killed within the transport: the envelope is in the mailbox, but its record does not say so.
    const UblNode invoice = HandMadeInvoice(5);
    StoreDraft(invoice);
    Killed(companies, "after sending", [&] { SendDrafts({invoice}); });
    const QString record = companies.authority.filePath("envelopes/" + EnvelopeIdOf(invoice) + ".json");
    // Puts the folder's record back from 1200 to 1100, as if the kill had come between storing the
    // envelope and noting it.
    WriteWholeFile(record, ReadWholeFile(record).replace(": 1200", ": 1100"));
    CHECK_SAME(Transfer(), "1 0");
    CHECK_SAME(companies.InPartner(Transfer), "0 1");
    CheckFinishedOnce(companies, invoice, EnvelopeIdOf(invoice));

    const int key = StoreDraft(HandMadeInvoice(6, "EARSIVFATURA"), {.IsEArsiv = true});
    Killed(companies, "after sending", [&] { GetEArsivFacade().SendEArchive(key); });
    // The counts stay at zero because an e-archive invoice is no envelope, yet the same run must
    // bring its record to 2 and 30. The query below has no condition, so tblearsiv must hold this
    // one row only.
    CHECK_SAME(Transfer(), "0 0");
    CHECK_SAME(Cells("select durum, responsecode from tblearsiv"), "2 30");
}

// Killed before the envelope is there, the refusal is as if nobody had clicked; killed later, it goes out by itself.
static void ARefusalIsNotLeftBehind(const TTwoCompanies& companies)
{
    const UblNode invoice = HandMadeInvoice(15);
    const QString uuid = invoice.text("UUID");
    StoreDraft(invoice);
    SendDrafts({invoice});
    // Asks whichever company's session is current, so the same lambda serves the partner and, at
    // the end, the sender.
    const auto answer = [&] {
        return Cells("select efatdurum(zarfid, uuid, ftirsip) from tblefatura where uuid = '" + uuid + '\'');
    };
    companies.InPartner([&] {
        CHECK_SAME(Transfer(), "0 1");
        const TReceivedInvoice received{.envelopeId = EnvelopeIdOf(invoice), .uuid = uuid, .notice = {}};
        const auto refuse = [&] {
            TApplicationResponseManager().PrepareAppResponse(received.envelopeId, uuid, fgRed, "Mal gelmedi");
        };
        const auto send = [&](const TMakeAnswer& make) {
            SendInvoiceAnswer(
                received, true, [](const QString&) {}, make);
        };
        // The draft is written and then the throw comes from within the making, so whatever refuse
        // stored has to be undone.
        CHECK_RAISES(TKilled, send([&] { refuse(), throw TKilled(); }));
        // Two results joined: no answer gives an empty text and the untouched response code gives
        // 0. An answer left behind would put its own digit in front.
        CHECK_SAME(answer() + OfDocument("coalesce(e.responsecode, 0)", invoice), "0");
        // This time the making is complete and only the sending is cut off, so the refusal stands
        // as 1 and the next Transfer sends it unasked.
        Killed(companies, "before sending", [&] { send(refuse); });
        CHECK_SAME(answer(), "1");
        CHECK_SAME(Transfer(), "1 0");
    });
    Transfer();
    CHECK_SAME(answer(), "1");
}

static void AFolderOutOfReach(const TTwoCompanies& companies)
{
    const UblNode invoice = HandMadeInvoice(10);
    const QString folder = companies.authority.path();
    StoreDraft(invoice);
    // Renaming keeps the contents, so the same folder can come back later with the users and
    // envelopes it knew.
    QDir().rename(folder, folder + "-away");
    // Sending and transfer must both say that the folder is out of reach, and neither may create
    // an empty one in its place.
    CHECK(SendDrafts({invoice}).contains("ulaşılamıyor") && Transfer().contains("ulaşılamıyor")
        && !QFile::exists(folder));
    // The envelope waits with status 0 and the reason beside it, which is why the Transfer after
    // the folder's return sends it without the user doing anything.
    CHECK(OfDocument("z.durum, z.aciklama", invoice).startsWith("0 E-belge klasörüne ulaşılamıyor"));
    QDir().rename(folder + "-away", folder);
    CHECK_SAME(Transfer(), "1 0");
    CHECK_SAME(companies.InPartner(Transfer), "0 1");
    CheckFinishedOnce(companies, invoice, EnvelopeIdOf(invoice));
}

// What two users are told who do the same at once, sorted.
static QStringList AtOnce(
    const TTwoCompanies& companies, const char* company, const std::function<QString(int user)>& work)
{
    // Each thread writes only its own element and the array is read after both joins, so no lock
    // is needed.
    QString told[2];
    std::barrier start(2);
    const auto user = [&](int number) {
        const auto session = companies.LogInTo(company);
        const SessionScope scope(session.get());
        // Both have logged in by now. Without the barrier the time a login takes could let one
        // user finish before the other starts.
        start.arrive_and_wait();
        told[number] = work(number);
    };
    std::thread first(user, 0), second(user, 1);
    first.join();
    second.join();
    QStringList sorted = {told[0], told[1]};
    // Which thread wins is open, so the callers compare sorted texts: an empty text comes first,
    // and "0 0" before "0 1".
    sorted.sort();
    return sorted;
}

static void TwoUsers(const TTwoCompanies& companies)
{
    for (int round = 0; round < 3; ++round) {
        const UblNode made[] = {HandMadeInvoice(20 + round), HandMadeInvoice(20 + round)};
        QStringList told = AtOnce(
            companies, "DEMO", [&](int user) { return RefusalOf([&] { StoreDraft(made[user]); }); });
        CHECK(told[0].contains("daha önce taslak") && told[1] == "none");
        // Finds out whose draft won. If made[0] is not stored, OfDocument gives an empty text,
        // isEmpty() is true and index 1 is taken; otherwise index 0.
        const UblNode invoice = made[OfDocument("1", made[0]).isEmpty()];
        const QString uuid = invoice.text("UUID");
        told = AtOnce(companies, "DEMO", [&](int) { return SendDrafts({invoice}); });
        CHECK(told[0].isEmpty() && told[1].contains("taslak yok"));
        // One user takes the envelope and the other finds nothing; two times "0 1" would mean that
        // it was stored twice.
        CHECK_SAME(AtOnce(companies, "ORTAK", [&](int) { return Transfer(); }).join('|'), "0 0|0 1");
        CheckFinishedOnce(companies, invoice, EnvelopeIdOf(invoice));
        const QString id = EnvelopeIdOf(invoice);
        told = AtOnce(companies, "ORTAK", [&](int user) {
            // The users give different answers, TYanitFlag 0 and 1, and just one of them may be
            // stored.
            return RefusalOf([&] { TApplicationResponseManager().PrepareAppResponse(id, uuid, TYanitFlag(user), {}); });
        });
        CHECK(told[0].contains("yanıtlanmış") && told[1] == "none");
    }

    const UblNode waybills[] = {HandMadeWaybill(1), HandMadeWaybill(2)};
    for (const UblNode& waybill : waybills)
        StoreDraft(waybill);
    SendDrafts({waybills[0], waybills[1]});
    companies.InPartner(Transfer);
    // Each user answers another waybill, so both succeed, but the numbers drawn at the same moment
    // must differ. The last two digits are compared, and 01 and 02 require that the partner has
    // answered no waybill before.
    const QStringList numbers = AtOnce(companies, "ORTAK", [&](int user) {
        TEIrsaliyeYanitObj answer(waybills[user].text("UUID"), fgKabul, EnvelopeIdOf(waybills[user]));
        answer.ObjeDoldur();
        TApplicationResponseManager().PrepareDespatchResponse(answer);
        return answer.FYanitNo.right(2);
    });
    CHECK_SAME(numbers.join(' '), "01 02");
    Transfer();
}

// A transport that checks nothing, and keeps what it is sent.
struct TCarelessTransport : TFolderTransport {
    using TFolderTransport::TFolderTransport;
    // A QMap lists its keys in ascending order, so the ids decide what is downloaded first.
    QMap<QString, QByteArray> waiting;
    QStringList answered;
    QStringList Waiting(const TEnvelopeParty&) override { return waiting.keys(); }
    std::optional<QByteArray> Download(const TEnvelopeParty&, const QString& id) override { return waiting[id]; }
    void Acknowledge(const TEnvelopeParty&, const QString& id) override { waiting.remove(id); }
    TTransportState Send(const QString&, const QByteArray& zip) override
    {
        // Keeps only the response code of the first document, in the order of sending; the tests
        // compare these codes.
        answered << TOpenedEnvelope(zip).Documents()[0].Document.text(
            "DocumentResponse/LineResponse/Response/ResponseCode");
        return {ecCompleted};
    }
};

// Sender and receiver are taken from the document itself, so envelope and document agree until a
// case changes the text.
static QByteArray EnvelopeAround(const QString& id, const UblNode& document, TEnvelopeType type = etDocuments)
{
    const TEnvelopeHeader header{id, type, {IssuerFacts(document).TaxNumber, "gb@a"},
        {AddresseeFacts(document).TaxNumber, PartnerPostbox.Alias}, QDateTime::currentDateTime()};
    return EnvelopeXml(header, document.kind(), {document.toXml()});
}

static void HostileEnvelopes(const TTwoCompanies& companies)
{
    const QString id = "00000000-0000-4000-8000-000000000000";
    const QByteArray good = EnvelopeAround(id, HandMadeInvoice(30));
    // The check makes sure that the text to be replaced is there; otherwise the good envelope
    // would go through unchanged under the name of a bad one.
    const auto changed = [&](const QByteArray& from, const QByteArray& to) {
        CHECK(good.contains(from));
        return ZippedEnvelope(id, QByteArray(good).replace(from, to));
    };
    // Each case has to be refused with its code by the folder's Send and by the receiver. The
    // "bomb" is 100,000,001 spaces that pack into a small zip, and "deep" nests 500 elements. "a
    // number that it has" relies on invoice 1, which TheNextRunFinishes delivered earlier.
    const struct {
        const char* name;
        QByteArray zip;
        int code;
        // True where the receiver sends the code back to the sender; the other cases are reported
        // on the receiver's side only.
        bool answered = false;
    } cases[] = {
        {"no zip", "text", 1110},
        {"cut", ZippedEnvelope(id, good).left(300), 1110},
        {"bomb", ZippedEnvelope(id, QByteArray(100'000'001, ' ')), 1130},
        {"no XML", ZipOf({id + ".exe", good}), 1132},
        {"path as name", ZipOf({"../../" + id + ".xml", good}), 1133},
        {"path as id", changed(id.toLatin1(), "../../etc/passwd"), 1111},
        {"entity", changed("?><sh:", R"(?><!DOCTYPE a [<!ENTITY e SYSTEM "file:///etc/passwd">]><sh:)"), 1140},
        {"deep",
            changed(
                "<ef:Package>", "<ef:Package>" + QByteArray("<a>").repeated(500) + QByteArray("</a>").repeated(500)),
            1140},
        {"wide", changed("<ef:Package>", "<ef:Package" + QByteArray(" a=''").repeated(80'000) + '>'), 1140},
        {"other encoding", changed("UTF-8", "ISO-8859-9"), 1140},
        {"no quotation marks", changed("version=\"1.0\"", "version=1.0"), 1140},
        {"for another taxpayer",
            ZippedEnvelope(id, EnvelopeAround(id, HandMadeInvoice(30, "TEMELFATURA", "5555555555"))), 1181},
        {"another's invoice", changed("\"VKN\">1234567890", "\"VKN\">5555555555"), 1150, true},
        {"miscounted", changed("<ElementCount>1", "<ElementCount>2"), 1150, true},
        {"wrong type", changed("SENDERENVELOPE", "POSTBOXENVELOPE"), 1150, true},
        {"path as UUID", changed("<cbc:UUID>", "<cbc:UUID>../"), 1150, true},
        {"a number that it has", ZippedEnvelope(id, EnvelopeAround(id, HandMadeInvoice(1))), 1163, true},
    };
    const SessionScope scope(companies.partner.get());
    const auto careless = std::make_shared<TCarelessTransport>(companies.authority.path());
    NeededSession().RegisterInternalObject<EDocTransport>("EDocTransport", careless);
    for (int number = 40; const auto& [name, zip, code, answered] : cases) {
        const int judged = TFolderTransport(companies.authority.path()).Send(id, zip).Code;
        // The leading F sorts after the zeros of id, so the good envelope is fetched second and
        // shows that the bad one did not stop the run.
        const QString next = "F" + NewUuid().mid(1);  // a good one after it
        careless->waiting = {{id, zip}, {next, ZippedEnvelope(next, EnvelopeAround(next, HandMadeInvoice(++number)))}};
        const TExchangeResult result = GetEFaturaFacade().Download();
        const QString answers = std::exchange(careless->answered, {}).join(' ');
        // One received, one problem and an empty mailbox: the bad envelope is acknowledged too, or
        // it would come back with each run. For "miscounted" the answers read "1150 1200", for "no
        // zip" just "1200".
        if (judged != code || result.Received != 1 || result.Problems.size() != 1 || !careless->waiting.isEmpty()
            || answers != (answered ? QString::number(code) + " 1200" : "1200")) {
            std::printf(
                "%s: %d, %s, %s\n", name, judged, qUtf8Printable(answers), qUtf8Printable(result.Problems.join('|')));
            failures++;
        }
        CHECK_SAME(Cells("select count(*) from tblefatura where zarfid = '" + id + "'"), "0");
        // The id is used again by the next case and must not be known from this one.
        DeleteEnvelope(id, false);
    }

    // What is strange but sound is stored as it came; what it borrows from the envelope is given to it.
    const QByteArray strange =
        "<!-- </Invoice> -->\r\n<cbc:Note a='>'><![CDATA[</Invoice>]]>\\\t</cbc:Note><cbc:DocumentCurrencyCode>";
    const QByteArray prefix = R"( xmlns:cbc="urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2")";
    // The closing tag stands in a comment and in a CDATA section, so a plain search for </Invoice>
    // would cut the document short. The cbc declaration moves from the invoice to ElementList, and
    // the stored invoice must have it again to be readable alone.
    QByteArray xml = QByteArray(good).replace("<cbc:DocumentCurrencyCode>", strange).replace(prefix, "");
    careless->waiting = {{id, ZippedEnvelope(id, xml.replace("<ElementList>", "<ElementList" + prefix + '>'))}};
    CHECK(GetEFaturaFacade().Download().Received == 1);
    const QByteArray stored = edoc::ReadXml("select xmlveri from tblefatura where zarfid = $1", {id});
    // The stored bytes are the strange ones, line ends included, while the parsed note is the
    // CDATA text and the backslash without the tab at its end.
    CHECK(stored.contains(strange) && UblNode::FromXml(stored).text("Note") == "</Invoice>\\");

    // A stranger who takes that envelope's id is not passed over in silence.
    const UblNode foreign = HandMadeInvoice(79, "TEMELFATURA", PartnerTax, "TRY", "5555555555");
    careless->waiting = {{id, ZippedEnvelope(id, EnvelopeAround(id, foreign))}};
    CHECK(GetEFaturaFacade().Download().Problems.size() == 1 && OfDocument("1", foreign).isEmpty());
    NeededSession().RegisterInternalObject<EDocTransport>("EDocTransport", nullptr);
}

static void AnswersOfStrangers(const TTwoCompanies& companies)
{
    UblNode invoice = HandMadeInvoice(80), waybill = HandMadeWaybill(80);
    for (const UblNode& document : {invoice, waybill}) {
        StoreDraft(document);
        SendDrafts({document});
    }
    const QString envelope = EnvelopeIdOf(invoice), stranger = "5555555555";
    TEIrsaliyeYanitObj answer({}, fgKabul, {});
    answer.FYanitNo = "ORY2024000000099";
    answer.FYanitTarih = QDateTime::currentDateTime();
    answer.FKalemList = {{.FSiraNo = 1}, {.FSiraNo = 1}};
    const UblNode twice = ReceiptAdviceTo(waybill, answer);
    answer.FKalemList.pop_back();
    // Both documents are already sent, so this alters only the local copies from which the answers
    // are made. The answers then name the stranger as the one who gives them.
    invoice.setId("AccountingCustomerParty/Party/PartyIdentification/ID", stranger, "VKN");
    waybill.setId("DeliveryCustomerParty/Party/PartyIdentification/ID", stranger, "VKN");
    const std::pair<UblNode, TEnvelopeType> responses[] = {{ApplicationResponseTo(invoice, fgRed, {}), etAnswers},
        {ReceiptAdviceTo(waybill, answer), etAnswers}, {twice, etAnswers},
        {SystemResponseTo({.Id = envelope, .Sender = DemoSender, .Receiver = {stranger}}, 1160, "no"), etSystem}};

    const auto careless = std::make_shared<TCarelessTransport>(companies.authority.path());
    // It stays registered after this function, so a case added behind this one in main would use
    // it too.
    NeededSession().RegisterInternalObject<EDocTransport>("EDocTransport", careless);
    for (const auto& [response, type] : responses) {
        const QString id = NewUuid();
        careless->waiting[id] = ZippedEnvelope(id, EnvelopeAround(id, response, type));
    }
    const TExchangeResult result = GetEFaturaFacade().Download();
    // All four are refused, three because of who answers and the fourth because of its doubled
    // line.
    CHECK(result.Received == 0 && result.Problems.size() == 4 && result.Problems.filter("yanıtı veren").size() == 3);
    // An answer row may refer to the document's UUID or to the envelope's id, so both are
    // searched.
    const QString untouched =
        "z.durum, e.responsecode, (select count(*) from tblefatyanit where refzarfid in (e.uuid, z.zarfid))";
    CHECK_SAME(OfDocument(untouched, invoice) + '|' + OfDocument(untouched, waybill), "1200 0 0|1200 0 0");
}

int main(int count, char** arguments)
{
    const QCoreApplication application(count, arguments);
    const TTwoCompanies companies;
    TheNextRunFinishes(companies);
    ARefusalIsNotLeftBehind(companies);
    AFolderOutOfReach(companies);
    TwoUsers(companies);
    HostileEnvelopes(companies);
    AnswersOfStrangers(companies);
    return failures;
}
