// 200 shipments handed to the marketplace: one login, one connection, 200 requests.
#include "bench/bench_database.h"
#include "module/core/session/login.h"
#include "module/logistics/engine/marketplace/cargo_sending.h"
#include "module/logistics/engine/marketplace/tests/shippable_documents.h"
#include <QTemporaryDir>

using namespace marketplace;
// Sends 200 shipments to a played marketplace and checks that the sending keeps to one login, one
// connection and one request per shipment. The documents are made in the database, read into cargo
// objects and handed over as plain pointers, so the list that owns them must outlive the sending.
// The time is printed but not judged.
constexpr int kShipments = 200;

static int Exactly(const char* what, int count, int wanted)
{
    std::printf("%-50s %d (wanted %d)\n", what, count, wanted);
    return count != wanted;
}

int main()
{
    const db::TestDatabase database;
    const QTemporaryDir data;
    qputenv("KORVAN_DATA", data.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    AddShippableDocuments();
    Run(Sql("Insert Into TBLFATUIRS (SUBE_KODU, FTIRSIP, FATIRS_NO, CARI_KODU, TARIH)"
            " Select 0, '1', 'K' || i, '120001', Date '2026-03-01' From Generate_Series(1, %1) i",
        kShipments));

    const TPlayedMarketplace marketplace;
    TCargoDocuments documents;
    TCargoList list;
    // Opens from the day the 200 documents are dated, with the end left open.
    documents.Open({.Kind = afSFat, .Dates = {DateOf(2026, 3, 1), {}}});
    while (documents.More())
        documents.ReadInto(list);
    TCargoSending sending{.Firm = {.Provider = "k", .BranchCode = "0", .InckeyNo = 1}};
    for (const auto& cargo : list) {
        cargo->PackageInfoList.emplace().push_back(std::make_unique<TPackageInfo>(TPackageInfo{.PackageNo = 1}));
        sending.Shipments.push_back(cargo.get());
    }
    std::vector<TCargoResult> results;
    const auto start = std::chrono::steady_clock::now();
    SendCargo(sending, results);
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    std::printf("%-50s %.1f ms each\n", "marketplace shipments", time.count() / kShipments);
    // The checks are added, not joined by ||, so all four print their line and the exit code
    // counts the misses. The requests wanted are 200 shipments and the login, 201.
    return Exactly("sent", int(std::ranges::count(results, true, &TCargoResult::IsSuccessful)), kShipments)
        + Exactly("logins", marketplace.Logins(), 1) + Exactly("connections", marketplace.Server().Connections(), 1)
        + Exactly("requests", int(marketplace.Server().Requests().size()), kShipments + 1);
}
