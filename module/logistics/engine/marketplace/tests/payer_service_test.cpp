// The marketplace's client against a service on this machine: what each operation sends, and how it fails.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/logistics/engine/marketplace/payer_service.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/database/test_database.h"
#include <QFile>
#include <QJsonArray>
#include <QJsonObject>
#include <QTemporaryDir>

using namespace marketplace;

// Runs the marketplace client against a loopback service and compares what arrives there with what
// each operation should send. Service plays the other side: a token for a login, a 401 when the
// login contains "wrong", and an empty data list for anything else. The tests share one database,
// session and set of settings, and main fixes their order: the sending tests come first, because
// Log reads what they left in the log file. Each sending test starts its own server and calls Use
// before it creates a client, since the constructor already judges the address.
static THttpReply Service(const THttpRequest& request)
{
    if (request.Url == "/api/v2/oauth/token" && request.Body.contains("wrong"))
        return {401, {{"Content-Type", "application/json"}}, R"({"error":"invalid_grant"})"};
    return {200, {}, request.Url.contains("oauth") ? R"({"access_token":"the-token"})" : R"({"data":[]})"};
}

// Both the live and the test address lead to the loopback server, so a client reaches it whichever
// of the two it chooses.
static void Use(const TLoopbackHttp& server)
{
    for (const char* address : {"PAYERURL", "PAYERTESTURL"})
        WriteSetting("PAZARYERI", address, server.Url());
}

// A row for each operation; none is missing.
static void Requests()
{
    // The server outlives the client and keeps every request, so the bodies can be compared after
    // all the calls are done.
    const TLoopbackHttp server(Service);
    Use(server);
    TPayerService service;
    // Login takes the password enciphered; Logins shows that a plain one is refused. This call is
    // request 0, which shifts all later positions by one.
    service.Login("user", EncipherSecret("word"));

    // One category serves both directions: the POST carries an empty parent_id, the PUT leaves the
    // field out.
    const TCategory category{.CategoryName = "K", .PriceIncreaseRate = 1.5, .PayerID = "7"};
    // 15 percent off 200 takes away 30, so the price sent is 170 while the market price stays 200.
    const TItem byPercent{.ItemName = "Ü",
        .Price = 200,
        .PayerID = "9",
        .DiscountOption = doPercent,
        .DiscountValue = 15,
        .SKU = "S",
        .IsVariant = true};
    // A fixed price replaces the list price altogether: 150 is expected as price and as market
    // price, and no percentage is sent.
    const TItem fixedPrice{.Price = 200, .DiscountOption = doFixedPrice, .DiscountValue = 150};
    // VariantOptionID 3 is the option and goes into the address; PayerID 4 is the value itself and
    // goes into the body.
    const TVariantOptionValue red{.VariantOptionID = "3", .VariantOptionValueName = "Red", .PayerID = "4"};
    // The two codes and two names differ on purpose. A POST sends VariantCode and VariantName
    // ("VC", "VN"), a PUT sends SKU and ItemName ("S", "I"), so a mix-up of the pairs shows.
    const TVariant variant{.ItemName = "I",
        .ItemPayerID = "9",
        .VariantCode = "VC",
        .VariantName = "VN",
        .PayerID = "5",
        .VariantOptions = {red},
        .SKU = "S"};
    // The integration id expected below is InvoiceNo followed by CustomerCode: "A1" and "120001"
    // give "A1120001". The order in the row before it has a GibInvoiceNo but no InvoiceNo, and
    // there only is_transferred is sent.
    const TOrder invoiced{.PayerID = "6",
        .InvoiceNo = "A1",
        .GibInvoiceNo = "G1",
        .CustomerCode = "120001",
        .InvoiceDate = QDateTime({2026, 2, 3}, {14, 5, 6}),
        .EDocPDFLink = "L"};
    // CargoKey is expected in three fields: cargo_key, invoice_key and integration_code. The
    // record is not const because packages are added to it further down.
    TCargo cargo{.DocNo = "B1", .CustomerName = "Ayşe", .TaxTCKNID = "1", .CargoProvider = "p", .CargoKey = "k"};
    // Shared by the reads that ask for records not yet transferred. GetProducts filters on
    // is_entegrated instead and has its body written out.
    const auto notTransferred = R"({"filters":[{"field":"is_transferred","operator":1,"value":0}]})";

    // The calls run while this array is built. A braced list is evaluated from left to right, so
    // row i is request i + 1, and a new row must keep that order.
    const struct {
        QJsonValue reply;
        QByteArray request, body;  // a body that ends with "..." is only the beginning
    } cases[] = {
        {service.GetBrands(), "GET /api/v2/definitions/brands", notTransferred},
        {service.GetCategories(), "GET /api/v2/definitions/categories", notTransferred},
        {service.GetOrders(12), "POST /api/v2/orderFiltered?page=12",
            R"({"filters":[{"field":"is_transferred","operator":1,"value":0},)"
            R"({"field":"status","operator":14,"value":"cancelled,return"}]})"},
        {service.GetProducts(1), "GET /api/v2/products?page=1",
            R"({"filters":[{"field":"is_entegrated","operator":1,"value":0}]})"},
        {service.GetProductByID("9"), "GET /api/v2/products/9", ""},
        {service.GetVariants(2), "GET /api/v2/productVariants?page=2", notTransferred},
        {service.GetVariantByID("9", "5"), "GET /api/v2/productVariant/9",
            R"({"filters":[{"field":"id","operator":1,"value":"5"}]})"},
        {service.GetVariantOptions(true), "POST /api/v2/definitions/customfieldsFiltered", notTransferred},
        {service.GetVariantOptions(false), "POST /api/v2/definitions/customfieldsFiltered", ""},
        {service.GetCargoFirms(), "GET /api/v3/cargo/providers", ""},
        {service.GetCargoStatus("a b&c", "1/2+3#"),
            "GET /api/v3/cargo/packageinfo?provider=a%20b%26c&trackingNumber=1%2F2%2B3%23", ""},
        {service.DeleteBrand("1"), "DELETE /api/v2/definitions/brands/1", ""},
        {service.DeleteCategory("1?x"), "DELETE /api/v2/definitions/categories/1%3Fx", ""},
        {service.DeleteProduct("1"), "DELETE /api/v2/products/1", ""},
        {service.DeleteVariantOption("1"), "DELETE /api/v2/definitions/customfields/1", ""},
        {service.DeleteVariantOptionValue("3", "4"), "DELETE /api/v2/definitions/productVariant/3",
            R"({"values":[{"id":"4"}]})"},
        {service.PostBrand({.BrandName = "B", .Description = "D"}), "POST /api/v2/definitions/brands",
            R"({"name":"B","description":"D","is_transferred":1})"},
        {service.PutBrand({.BrandName = "B", .PayerID = "2"}), "PUT /api/v2/definitions/brands/2",
            R"({"name":"B","description":"","is_transferred":1})"},
        {service.PostCategory(category), "POST /api/v2/definitions/categories",
            R"({"name":"K","description":"","price_percent":1.5,"price":0,"parent_id":"","is_transferred":1})"},
        {service.PutCategory(category), "PUT /api/v2/definitions/categories/7",
            R"({"name":"K","description":"","price_percent":1.5,"price":0,"is_transferred":1})"},
        {service.PostProduct(fixedPrice), "POST /api/v2/products", R"({"status":1,"is_variant":false,...)"},
        {service.PutProduct(byPercent), "PUT /api/v2/products/9",
            R"({"status":1,"is_variant":true,"name":"\u00dc",...)"},
        {service.PostVariant(variant), "POST /api/v2/productVariant",
            R"({"status":1,"sku":"VC","stockAmount":0,"product_id":"9","price":0,"name":"VN","barcode":"",)"
            R"("remainingAmount":0,"is_transferred":1,"customfieldvalues":[{"customfieldvalueid":"4"}]})"},
        {service.PutVariant(variant), "PUT /api/v2/productVariant/5",
            R"({"status":1,"sku":"S","stockAmount":0,"product_id":"9","price":0,"name":"I",...)"},
        {service.PostVariantOption({.VariantOptionName = "Colour"}), "POST /api/v2/definitions/customfields",
            R"({"name":"Colour","is_transferred":1})"},
        {service.PutVariantOption({.VariantOptionName = "Colour", .PayerID = "3"}),
            "PUT /api/v2/definitions/customfields/3", R"({"name":"Colour","is_transferred":1})"},
        {service.PostVariantOptionValue(red), "POST /api/v2/definitions/customfieldsvalue/3",
            R"({"values":[{"name":"Red","is_transferred":1}]})"},
        {service.PutVariantOptionValue(red), "PUT /api/v2/definitions/customfields/3",
            R"({"values":[{"id":"4","name":"Red","is_transferred":1}]})"},
        {service.PutOrder({.PayerID = "6", .GibInvoiceNo = "G1"}), "PUT /api/v2/orders/6", R"({"is_transferred":1})"},
        {service.PutOrder(invoiced), "PUT /api/v2/orders/6",
            R"({"is_transferred":1,"invoice_integration":"Korvan","invoice_integration_id":"A1120001",)"
            R"("invoice_number":"G1","invoice_date":"2026-02-03 14:05:06","pdflink":"L"})"},
        {service.PostCargo(cargo), "POST /api/v3/cargo/prepare",
            R"({"provider":"p","cargo_key":"k","invoice_key":"k","integration_code":"k","receiver_name":"Ay\u015fe",)"
            R"("receiver_identification_no":"1","receiver_address":"","receiver_postalcode":"","receiver_district":"",)"
            R"("receiver_city":"","receiver_country":"","receiver_phone":"","receiver_email":"",)"
            R"("package_description":"B1 belgesi i\u00e7in kargo g\u00f6nderimi."})"},
    };
    // Taken once after all the calls, so the later PostCargo requests are not in this list.
    const auto requests = server.Requests();
    // The extra request is the login. A single connection means the client keeps it open across
    // all the operations.
    CHECK(requests.size() == std::size(cases) + 1 && server.Connections() == 1);
    // The second condition stops the loop when fewer requests arrived than there are rows; the
    // count check above has then failed already.
    for (size_t i = 0; i < std::size(cases) && i + 1 < requests.size(); i++) {
        const THttpRequest& sent = requests[i + 1];
        const QByteArray& body = cases[i].body;
        // For a body ending in "..." the three dots are cut off and only the beginning is
        // compared. Each request must also carry the token from the login, and each reply must
        // have come back as parsed JSON with its data list.
        const bool fits = (sent.Method + ' ' + sent.Url).toUtf8() == cases[i].request
            && (body.endsWith("...") ? sent.Body.startsWith(body.chopped(3)) : sent.Body == body)
            && sent.Headers.Value("Authorization") == "Bearer the-token" && cases[i].reply["data"].isArray();
        // Shows what was really sent, because the check below would only say that some row did not
        // fit.
        if (!fits)
            std::printf("%s %s %s\n", qPrintable(sent.Method), qPrintable(sent.Url), sent.Body.constData());
        CHECK(fits);
    }

    // Positions 21 and 22 are the PostProduct and PutProduct rows, counted with the login at 0. A
    // row inserted above them moves both numbers.
    const QJsonValue fixedBody = ParseJson(requests.at(21).Body), percentBody = ParseJson(requests.at(22).Body);
    // The discount percentage must be absent here, not zero, which is why isUndefined is asked.
    // The posted product has an empty pdflink.
    CHECK(fixedBody["price"] == 150 && fixedBody["market_price"] == 150 && fixedBody["discount_percent"].isUndefined()
        && fixedBody["pdflink"] == "");
    // The changed product has no pdflink at all, unlike the posted one.
    CHECK(percentBody["price"] == 170 && percentBody["market_price"] == 200 && percentBody["discount_percent"] == 15
        && percentBody["pdflink"].isUndefined() && percentBody["mpn"] == "MPN-99999999");

    // A list that exists but is empty is sent as an empty piece_details. In the table above the
    // cargo had no list, and the field was left out.
    cargo.PackageInfoList.emplace();
    service.PostCargo(cargo);
    CHECK(server.Requests().back().Body.endsWith(R"(,"piece_details":[]})"));
    // The values go in by position: 2.5 is the weight and 3 the volumetric weight. The leading 1
    // does not appear in the JSON.
    cargo.PackageInfoList->push_back(std::make_unique<TPackageInfo>(TPackageInfo{1, 2.5, 3, "B", "P", "D"}));
    service.PostCargo(cargo);
    CHECK(server.Requests().back().Body.endsWith(
        R"("piece_details":[{"volumetricweight":3,"weight":2.5,"barcodenumber":"B","productnumber":"P","description":"D"}]})"));
}

// Checks the login form field by field, then a refused login and what it leaves of the earlier
// one.
static void Logins()
{
    const TLoopbackHttp server(Service);
    Use(server);
    TPayerService service;
    CHECK(service.Login("ayşe", EncipherSecret("right"))["access_token"] == "the-token" && service.IsSuccessful());
    const THttpRequest first = server.Requests().back();
    QByteArray fields;  // name=value, as a browser would send them
    // Boils the multipart body down to names and values. Of a header line the part after "name="
    // stays, so the client_id header gives "client_id" in quotes; a value line stays whole,
    // because indexOf gives -1 there and mid then takes everything. Boundaries and blank lines
    // drop out.
    for (const QByteArray& part : first.Body.split('\n'))
        if (part.contains("name=") || (!part.startsWith("--") && part.trimmed().size()))
            fields += part.mid(part.indexOf("name=")).replace("name=", "").trimmed() + ' ';
    // The settings hold the client id and secret enciphered, yet the form must carry them in plain
    // text. The user name with its ş must arrive as UTF-8.
    CHECK(fields
        == "\"client_id\" live \"client_secret\" live-secret \"grant_type\" password \"username\" ayşe"
           " \"password\" right ");

    // The answer of the service is kept and a status text with the HTTP code is added to it. The
    // outcome is known, because the service did answer.
    const QJsonValue refused = service.Login("ayşe", EncipherSecret("wrong"));
    CHECK(!service.IsSuccessful() && refused["error"] == "invalid_grant" && refused["status"].toString().contains("401")
        && !service.OutcomeUnknown());
    // A login goes out without the bearer header, even though this client still holds a token from
    // its first login.
    CHECK(server.Requests().back().Headers.Value("Authorization").isEmpty());
    service.GetCargoFirms();
    // The refused login did not discard the first token; later calls go on with it.
    CHECK(server.Requests().back().Headers.Value("Authorization") == "Bearer the-token");
    // A password that was not enciphered yields a status text and a failed state, not an
    // exception.
    CHECK(!service.Login("x", "stored in the clear")["status"].toString().isEmpty() && !service.IsSuccessful());
}

// With PAYERTEST written, the login must use the client secret of the test settings instead of the
// live one.
static void LoginOfATest()
{
    const TLoopbackHttp server(Service);
    Use(server);
    WriteSetting("PAZARYERI", "PAYERTEST", "");
    TPayerService test;
    test.Login("x", {});
    // The blank line before and the line break after make sure that "2" is the whole value of a
    // field and not part of a longer one. This id comes from no setting written here.
    CHECK(server.Requests().back().Body.contains("\r\n\r\n2\r\n")
        && server.Requests().back().Body.contains("\r\n\r\ntest-secret\r\n"));
    // Without this, clients created in later tests would still log in with the test secret.
    RemoveSetting("PAZARYERI", "PAYERTEST");
}

// Sends a cargo under each fault that CheckServiceFaults plays, then tries addresses the client
// must not accept.
static void Failures()
{
    CheckServiceFaults(Service, [](const TLoopbackHttp& server, TServiceFault fault) {
        Use(server);
        TPayerService service;
        const QJsonValue reply = service.PostCargo({});
        // In these two cases no request was handed over, so it is certain that nothing was
        // prepared at the service. After the other faults the cargo may or may not have been
        // taken.
        const bool neverLeft = fault == TServiceFault::Down || fault == TServiceFault::WrongCertificate;
        // Comparing two booleans with != demands that exactly one is true: the outcome is unknown
        // just when the request may have left. At most one request may arrive, since a silent
        // repeat could prepare the cargo twice.
        CHECK(!service.IsSuccessful() && service.OutcomeUnknown() != neverLeft && server.Requests().size() <= 1);
        return reply["status"].toString();
    });
    // Plain http is refused for another host, though the other tests use it with this machine. The
    // last address stays in the setting, so a test placed after this one must call Use before it
    // creates a client.
    for (const char* address : {"", "ftp://payer.example", "http://payer.example"}) {
        WriteSetting("PAZARYERI", "PAYERURL", address);
        CHECK_RAISES(EKorvanWarning, TPayerService());
    }
}

// The calls of the day stand in the log, and no secret does.
static void Log()
{
    // Depends on the earlier tests having sent something; run first, it would find none of these
    // lines.
    QFile log(TMarketPlaceLog("PayerLog", "INFO").LogFile());
    CHECK(log.open(QIODevice::ReadOnly));
    const QByteArray lines = log.readAll();
    CHECK(lines.startsWith("\xEF\xBB\xBFİstek - ") && lines.contains(" PostCargo http://127.0.0.1")
        && lines.contains("PostCargoResponse") && lines.contains("\"receiver_name\":\"Ayşe\""));
    // Covers the token, both client secrets and a password used above. "oauth" is in the list
    // because the login calls must not be logged at all.
    for (const char* secret : {"the-token", "live-secret", "test-secret", "right", "oauth"})
        CHECK(!lines.contains(secret));
}

// Checks the JSON form of the records themselves, with their f-prefixed names, which is separate
// from the bodies sent to the service.
static void Records()
{
    TCargo cargo{.DocNo = "1"};
    // isNull is true only for a field that is present and null; a missing field would be undefined
    // and fail the check.
    CHECK(ParseJson(cargo.ToJson().Text())["fPackageInfoList"].isNull());
    cargo.PackageInfoList.emplace();
    for (int number : {1, 2})
        cargo.PackageInfoList->push_back(std::make_unique<TPackageInfo>(TPackageInfo{.PackageNo = number}));
    const QJsonValue packages = ParseJson(cargo.ToJson().Text())["fPackageInfoList"];
    // The second package shows that the order is kept, and fFromDB that an unset member is written
    // with its default.
    CHECK(packages.toArray().size() == 2 && packages[1]["fPackageNo"] == 2 && packages[1]["fFromDB"] == false);
    const TOrder order{.ItemList = {{.ItemCode = "I"}}, .GibInvoiceNo = "G"};
    const QJsonValue asJson = ParseJson(order.ToJson().Text());
    // The JSON name spells GIB in capitals, unlike the member. An item without a variant writes
    // null for it.
    CHECK(asJson["fGIBInvoiceNo"] == "G" && asJson["fItemList"][0]["fVariant"].isNull());
}

int main()
{
    const db::TestDatabase database;
    const QTemporaryDir data;
    qputenv("KORVAN_DATA", data.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Must come before the settings are written: without them the client may not even be created.
    CHECK_RAISES(EKorvanWarning, TPayerService());
    // Switches on logging of requests and responses, without which Log would have nothing to read.
    Database().run("insert into tblpazaryeriparam (sube_kodu, logatilsin) values (0, 'REQUEST,RESPONSE')"
                   " on conflict (sube_kodu) do update set logatilsin = excluded.logatilsin");
    // The row was changed by plain SQL, so the parameter rows have to be read again before a
    // client uses them.
    RefreshParamQuery(PRM_PAZARYERI);
    WriteSetting("PAZARYERI", "PAYERCLIENTID", EncipherSecret("live"));
    WriteSetting("PAZARYERI", "PAYERCLIENTSECRET", EncipherSecret("live-secret"));
    WriteSetting("PAZARYERI", "PAYERTESTCLIENTSECRET", EncipherSecret("test-secret"));
    Requests();
    Logins();
    LoginOfATest();
    Failures();
    Log();
    Records();
    return failures;
}
