// From the list of documents to the stored tracking number, against a marketplace on this machine.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/logistics/engine/marketplace/cargo_sending.h"
#include "module/logistics/engine/marketplace/cargo_status.h"
#include "module/logistics/engine/marketplace/tests/shippable_documents.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/database/test_database.h"
#include <QJsonObject>
#include <QTemporaryDir>
#include <thread>

using namespace marketplace;

static TCargoList Listed(const TCargoFilter& filter = {})
{
    TCargoDocuments documents;
    TCargoList list;
    documents.Open(filter);
    // The list comes in parts. Reading goes on until More denies, so that the checks see all
    // documents and not just the first part.
    do
        documents.ReadInto(list);
    while (documents.More());
    return list;
}

// One line a document, in list order: number, customer and shipments with a tracking number, as in
// "F1 120001 0".
static QStringList Described(const TCargoList& list)
{
    QStringList all;
    for (const auto& cargo : list)
        all += cargo->DocNo + ' ' + cargo->CustomerCode + ' ' + QString::number(cargo->CargoCount);
    return all;
}

static void Documents()
{
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih) select sube_kodu, 'E', fatirs_no,"
        " cari_kodu, tarih from tblfatuirs where fatirs_no = 'W1'");  // it is partly invoiced
    const TCargoList all = Listed();
    // W1 is listed once despite its second row in tblfatuirs. The counts are all 0 because nothing
    // has been sent yet, so this has to run before the tests that send.
    CHECK(Described(all) == QStringList({"F1 120001 0", "F2 120001 0", "W1 120001 0", "T1 120002 0", "W2 120001 0"}));
    const TCargo& invoice = *all.at(0);
    CHECK(invoice.DocType == afSFat && invoice.CustomerName == "Demo Müşteri A.Ş." && invoice.TaxTCKNID == "1234567890"
        && invoice.Distcrict == "Şişli" && invoice.EMail == "a@b.example");
    CHECK(all[3]->DocType == afLokalDepo && all[3]->TaxTCKNID == "11111111110");  // an identity number
    CHECK(all[4]->DocType == afSSIrs);

    // Asking for afSIrs also finds W2, whose DocType is afSSIrs. W1 drops out by its number, and
    // the empty second number excludes nothing.
    CHECK(Described(Listed({.Kind = afSIrs, .Numbers = {"W2", ""}})) == QStringList("W2 120001 0"));
    CHECK(Listed({.Numbers = {"W2", ""}}).size() == 5);  // numbers are those of one kind
    CHECK(Listed({.Dates = {DateOf(2027, 1, 1), {}}}).empty());

    // The invoice's own delivery customer receives it.
    Run("update tblsfatuprm set farkli_teslim_yeri = 'E'");
    // The settings are read through a cache, so each change made directly in the table needs this
    // before it is seen.
    RefreshParamQuery(PRM_SFATURA);
    const TCargoList delivered = Listed({.Kind = afSFat});
    CHECK(Described(delivered) == QStringList({"F1 120001 0", "F2 120002 0"}));
    Run("update tblsfatuprm set farkli_teslim_yeri = 'H'");
    RefreshParamQuery(PRM_SFATURA);
}

static void Firms()
{
    // A and C list branch 0, with different separators. B's '10,11' has the digit 0 but not the
    // number, and D lists 0 but is not active.
    Run("insert into tblpazaryerikargofirma (sube_kodu, kargofirma, kargosube, korsubeler, varsayilan, aktif) values"
        " (0, 'A', 'a', '0, 5', 'E', 'E'), (0, 'B', 'b', '10,11', 'H', 'E'), (5, 'C', 'c', '5;0', 'E', 'E'),"
        " (0, 'D', 'd', '0', 'H', 'H')");
    const auto names = [](const TCargoFirmList& list) {
        QStringList all;
        for (const TCargoBranch& firm : list.Firms)
            all += firm.Name + (firm.InckeyNo == list.Default ? "*" : "");
        return all;
    };
    // Branch numbers are compared whole, so B is missing. C belongs to branch 5 and still appears,
    // as it serves branch 0 too. The star marks the default.
    CHECK(names(CargoFirms()) == QStringList({"A - a (Şube: 0)*", "C - c (Şube: 5)"}));
    Run("update tblpazaryeriparam set kargo = 'E'");
    RefreshParamQuery(PRM_PAZARYERI);
    // With this setting on, C of the other branch goes and the branch is no longer named. The
    // setting stays on for the tests that follow.
    CHECK(names(CargoFirms()) == QStringList("A - a*"));
}

static void AddPackage(TCargo& cargo)
{
    if (!cargo.PackageInfoList)
        cargo.PackageInfoList.emplace();
    // The weight and product are looked for again in the stored package at the end of Answers.
    cargo.PackageInfoList->push_back(
        std::make_unique<TPackageInfo>(TPackageInfo{.PackageNo = 1, .Weight = 1.25, .Barcode = "B", .ProductID = "P"}));
}

// Sends one shipment. A refusal of the whole batch comes back as text with no results, and is
// wrapped so that callers can read StatusMessage either way. The default firm is looked up at each
// call and needs the rows that Firms has added.
static TCargoResult Send(TCargo& cargo, const TCargoBranch& firm = CargoFirms().Firms.at(0))
{
    std::vector<TCargoResult> results;
    const QString refused = SendCargo({.Firm = firm, .Shipments = {&cargo}}, results);
    return results.empty() ? TCargoResult{.StatusMessage = refused} : results[0];
}

// The tracking numbers of the document's records in key order, with "-" for a record still open.
// Empty text means no record at all.
static QString State(const char* number)
{
    const CachedRows rows(
        Database().run("select string_agg(coalesce(kargotakipno, '-'), ' ' order by inckeyno) as all_of"
                       " from tblpazaryerikargodurum where fatirs_no = $1",
            {std::string(number)}));
    return rows.Text("all_of");
}

// What counts as sent, and what the user reads of the rest. The open record keeps its key for the next try.
static void Answers()
{
    const auto cargo = std::move(Listed({.Kind = afSFat}).front());
    {
        const TPlayedMarketplace unused;
        // Without packages the shipment is refused before an open record is made or a key goes
        // out.
        CHECK(Send(*cargo).StatusMessage.contains("paket") && unused.Keys().isEmpty() && State("F1").isEmpty());
    }
    AddPackage(*cargo);
    // None of these replies counts as sent. An error text wins over "success":true even beside a
    // tracking number, and success without a number or for another shipment's key is not enough.
    // Where the reply doesn't settle whether the shipment was taken, the user reads "bilinmiyor"
    // (unknown).
    const struct {
        THttpReply reply;
        const char* told;
    } cases[] = {
        {{200, {}, R"({"KEY":{"success":false,"errorDescription":"Adres bulunamadı"}})"}, "Adres bulunamadı"},
        {{200, {}, R"({"KEY":{"success":true,"errorDescription":"Yarım","trackingNumber":"1"}})"}, "Yarım"},
        {{200, {}, R"({"KEY":{"success":true,"errorDescription":null}})"}, "success"},
        {{200, {}, R"({"000000999999":{"success":true,"trackingNumber":"1"}})"}, "000000999999"},
        {{200, {}, "[]"}, "["},
        {{200, {{"Content-Type", "text/html"}}, "<html>"}, "bilinmiyor"},
        {{422, {{"Content-Type", "application/json"}}, R"({"message":"Posta kodu hatalı"})"}, "Posta kodu hatalı"},
        {{500, {}, "down"}, "bilinmiyor"},
        {{TLoopbackHttp::kHangUp}, "bilinmiyor"},
    };
    QStringList keys;
    for (const auto& [reply, told] : cases) {
        const TPlayedMarketplace marketplace([&](const QString& key) {
            keys += key;
            THttpReply answer = reply;
            // The key is known only once the request arrives, so it is put into a copy of the
            // reply here. The case with 000000999999 has no KEY and so answers for another
            // shipment.
            answer.Body.replace("KEY", key.toUtf8());
            return answer;
        });
        const TCargoResult result = Send(*cargo);
        if (!result.StatusMessage.contains(told))
            std::printf("%s: %s\n", told, qPrintable(result.StatusMessage));
        CHECK(!result.IsSuccessful && result.StatusMessage.contains(told));
        // Each failure leaves one open record without a number and keeps the package, so the user
        // can try again without entering it anew.
        CHECK(State("F1") == "-" && cargo->PackageInfoList->size() == 1);
    }
    keys.removeDuplicates();
    // All tries went out under one key, the record's InckeyNo filled up to 12 digits: 7 would be
    // 000000000007.
    CHECK(keys.size() == 1 && keys[0].size() == 12 && keys[0].toInt() == cargo->InckeyNo);

    const TPlayedMarketplace marketplace;
    CHECK(Send(*cargo).IsSuccessful && marketplace.Keys().last() == keys[0]);
    // Success closes the same record with the marketplace's number and empties the list for the
    // next shipment.
    CHECK(State("F1") == "T" + keys[0] && cargo->PackageInfoList->empty());
    CHECK(TXQuery().RecSQL(Sql("Select 1 From TBLPAZARYERIKARGOPAKET Where KARGOID = %1 And AGIRLIK = 1.25"
                               " And URUNKODU = 'P' And KAYITYAPANKUL Is Not Null",
        cargo->InckeyNo)));
}

// While a document is on its way, a second user's try does not reach the marketplace.
static void AtTheSameTime()
{
    // Two separately read copies of W1, as two users would hold them.
    const auto mine = std::move(Listed({.Kind = afSIrs}).front()), theirs = std::move(Listed({.Kind = afSIrs}).front());
    AddPackage(*mine);
    AddPackage(*theirs);
    const TCargoBranch firm = CargoFirms().Firms.at(0);
    const auto session = NeededSession().ForWorker();
    TCargoResult other;
    // The second try is made from inside the marketplace's answer to the first, so the two overlap
    // for certain and not by luck of timing.
    const TPlayedMarketplace marketplace([&](const QString&) {
        const SessionScope inForce(session.get());
        const TPlayedMarketplace free;  // this one is busy with the first user
        other = Send(*theirs, firm);
        // The second user gets as far as logging in, but his shipment is held back before it is
        // sent.
        CHECK(free.Logins() == 1 && free.Keys().isEmpty());
        // A refusal ends the first try too, so W1 is still unsent when TwoUsers starts.
        return THttpReply{422, {{"Content-Type", "application/json"}}, "{}"};
    });
    CHECK(!Send(*mine, firm).IsSuccessful && marketplace.Keys().size() == 1);
    CHECK(other.StatusMessage.contains("şu anda başka bir kullanıcı"));
}

// Two users have the same list. The second one is told; he may send again once he knows.
static void TwoUsers()
{
    const TPlayedMarketplace marketplace;
    const auto mine = std::move(Listed({.Kind = afSIrs}).front()), theirs = std::move(Listed({.Kind = afSIrs}).front());
    AddPackage(*mine);
    AddPackage(*theirs);
    const TCargoBranch firm = CargoFirms().Firms.at(0);
    TCargoResult other;
    const auto session = NeededSession().ForWorker();
    std::thread user([&] {
        const SessionScope inForce(session.get());
        other = Send(*theirs, firm);
    });
    const TCargoResult own = Send(*mine, firm);
    user.join();
    // Either thread may win, so the checks only ask that exactly one did and that one shipment
    // went out.
    CHECK(own.IsSuccessful != other.IsSuccessful && marketplace.Keys().size() == 1);
    CHECK((own.IsSuccessful ? other : own).StatusMessage.contains("başka bir kullanıcı"));

    const auto again = std::move(Listed({.Kind = afSIrs}).front());
    AddPackage(*again);
    // A fresh list shows the first shipment, and sending again is then allowed. It gets a new key,
    // since the earlier record is closed.
    CHECK(again->CargoCount == 1 && Send(*again).IsSuccessful && marketplace.Keys().size() == 2);
    CHECK(marketplace.Keys()[0] != marketplace.Keys()[1]);
    // W2 is deleted after it was listed. Sending must notice this and not reach the marketplace.
    const auto gone = std::move(Listed({.Kind = afSIrs}).back());
    AddPackage(*gone);
    Run("delete from tblfatuirs where fatirs_no = 'W2'");
    CHECK(Send(*gone).StatusMessage.contains("artık") && marketplace.Keys().size() == 2);

    TCargo toNobody{.DocType = afDepo, .DocNo = "T9"}, sameDocument{.DocType = afDepo, .DocNo = "T9"};
    EnsureCargoRecord(toNobody);
    EnsureCargoRecord(sameDocument);
    // The second call finds the open record of the first, even with no customer code, and doesn't
    // add another.
    CHECK(toNobody.InckeyNo && toNobody.InckeyNo == sameDocument.InckeyNo);
}

// The invoice was made from the waybill, which has gone out twice.
static void Status()
{
    // Two lines of the invoice name the same waybill, which must still count once.
    Run("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, irsaliye_no, stok_kodu) values"
        " (0, '1', 'F1', '120001', 'W1', 'STK-001'), (0, '1', 'F1', '120001', 'W1', 'STK-002')");
    const auto shipped = [](const char* number) {
        std::vector<TShippedDocument> documents{{afSFat, number, "120001"}};
        AddWaybillsOfInvoices(documents);
        return ShipmentsOf(documents);
    };
    // Three is one shipment of F1 itself, from Answers, and two of W1, from TwoUsers. Counting W1
    // for each line would give five.
    CHECK(shipped("F2").empty() && shipped("F1").size() == 3);
    TPlayedMarketplace marketplace;
    CHECK(AskForCargoStatus(shipped("F1")).isEmpty());
    CHECK(marketplace.Logins() == 1);
    // Read again from the database, which shows that the statuses were stored and not just set on
    // the objects asked about.
    const TCargoInfoList after = shipped("F1");
    CHECK(after[0]->LastStatus == "Yolda " + after[0]->TrackingNumber && after[2]->LastStatus.startsWith("Yolda"));

    // Another process has stored a new account.
    Run("update tblpazaryeriparam set sifre = null, kullanici_adi = 'stranger'");
    // No RefreshParamQuery follows the update, so this holds only if the account is read afresh.
    CHECK(AskForCargoStatus(after).contains("tanımıyor"));
    // It has no packages either, but the account is what the user is told of first.
    TCargo cargo{.DocNo = "F2"};
    CHECK(Send(cargo).StatusMessage.contains("tanımıyor"));
}

// The tests share one database and build on each other, so their order matters: Firms supplies the
// firm that Send uses, Status counts the earlier shipments, and it comes last because it leaves an
// account that can't log in.
int main()
{
    const db::TestDatabase database;
    const QTemporaryDir data;
    // Set before the login, so that what the program keeps in its data folder goes to the
    // temporary one.
    qputenv("KORVAN_DATA", data.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    AddShippableDocuments();
    Documents();
    Firms();
    Answers();
    AtTheSameTime();
    TwoUsers();
    Status();
    return failures;
}
