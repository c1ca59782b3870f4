// The online collection against a service on this machine: what is sent, how it fails, and its window.
#include "module/banking/dialogs/online/account_statement.h"
#include "module/banking/dialogs/online/collection_form.h"
#include "module/banking/screens/open_items/tests/open_item_accounts.h"
#include "module/core/session/login.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/ui/framework/modal.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/database/test_database.h"
#include <QCoreApplication>
#include <QDir>
#include <QJsonObject>
#include <QTemporaryDir>

// The texts of messages and questions, gathered by the prepared answers in main and cleared before
// each test of its loop.
static QStringList told;
// Called by the prepared answers for a window that opens, in place of a user. A test has to set it
// before it opens one, as an empty std::function throws.
static std::function<void(TForm&)> inWindow;

// The list of providers has its own path; any other request gets both addresses, so that a test
// sees which of the two the client took.
static THttpReply Service(const THttpRequest& request)
{
    if (request.Url == "/posintegration/all")
        return {200, {}, R"([{"paymentProviderId":7,"posDisplayName":"Garanti"}])"};
    return {200, {}, R"({"paymentPageUrl":"https://pay.example/link","iframeUrl":"https://pay.example/frame"})"};
}

static void Use(const TLoopbackHttp& server) { WriteSetting("ETAHSILAT", "URL", server.Url("")); }

// Compares what is sent byte for byte, so the order of the keys and the escaping of letters count
// too. It switches on the log, which is why main runs it last.
static void Bodies()
{
    const TLoopbackHttp server(Service);
    Use(server);
    WriteSetting("CARI", "ETAHSILATLOG", "");
    // With vno empty, the 123 of tcno must turn up as the third part of the Authorization header.
    Run("update tblsubeler set vno = null, tcno = '123'");
    TCollectionObject asked{"Ş", "C", "1", "O", "5", "e", "İl", "T", "A", "Z", 1234.5, 7};
    TECollectionService service;
    service.SendPaymentLink(asked);
    CHECK(service.fIsSuccessful && service.fReturnUrl == "https://pay.example/link");
    // Amounts travel without a decimal separator, with two decimals and at least one digit before
    // them: 1234.5 becomes 123450, and 0.07 becomes 007.
    asked.Amount = 0.07;
    service.SendInstantCollection(asked);
    CHECK(service.fIsSuccessful && service.fReturnUrl == "https://pay.example/frame");

    const auto requests = server.Requests();
    CHECK(requests.at(0).Url == "/PaymentLink" && requests.at(1).Url == "/paymentform");
    CHECK(requests[0].Headers.Value("Authorization") == "Basic " + QByteArray("who:secret:123").toBase64());
    CHECK(requests[0].Body
        == R"({"amount":"123450","isEditAmount":false,"customerName":"\u015e","customerCode":"C","customerTaxCode":"1",)"
           R"("customerTaxOffice":"O","customerZipCode":"Z","customerAddress":"A","customerEmail":"e",)"
           R"("customerPhone":"5","isApplyComission":true,"linkDescription":"","linkSendType":3,"linkExpireDate":4})");
    CHECK(requests[1].Body
        == R"({"amount":"007","paymentProvider":7,"isEditAmount":false,"isClientSelectPaymentProvider":false,)"
           R"("paymentDescriptionInputVisible":false,"paymentDescriptionInputRequired":false,"isSendEmail":true,)"
           R"("callbackUrl":"","customer":{"nameSurname":"\u015e","code":"C","taxCode":"1","email":"e","gsmNumber":"5"},)"
           R"("shippingAdress":{"contactName":"\u015e","code":"C","city":"\u0130l","country":"T","address":"A",)"
           R"("zipCode":"Z"},"billingAdress":{"contactName":"\u015e","city":"\u0130l","country":"T","address":"A",)"
           R"("zipCode":"Z"}})");

    QFile log(TMarketPlaceLog("E-Tahsilat", "INFO").LogFile());
    CHECK(log.open(QIODevice::ReadOnly));
    const QByteArray lines = log.readAll();
    // The log begins with a UTF-8 byte order mark and keeps letters readable where the request
    // escapes them. The two calls make four lines.
    CHECK(lines.startsWith("\xEF\xBB\xBFİstek - ") && lines.count("\r\n") == 4
        && lines.contains(R"("customerName":"Ş")"));
    // The encoded credential must be absent as well. Twelve characters of Base64 stand for the
    // first nine bytes, which come out the same whatever is appended to the text; a longer piece
    // would change with the tax number behind it.
    CHECK(!lines.contains("secret") && !lines.contains(QByteArray("who:secret").toBase64().left(12)));
}

static void Failures()
{
    // Whatever the fault, the call ends without success and after at most one request. The message
    // goes back to CheckServiceFaults.
    CheckServiceFaults(Service, [](const TLoopbackHttp& server, TServiceFault) {
        Use(server);
        TECollectionService service;
        service.SendPaymentLink({});
        CHECK(!service.fIsSuccessful && server.Requests().size() <= 1);
        return service.fErrorMessage;
    });
    const THttpHeaders json{{"Content-Type", "application/json"}};
    // A reply and the words its message must contain. The Message of a JSON body is quoted by
    // itself, and a body of another shape as a whole, with its escapes decoded. Status 200 is a
    // failure too when the address is absent or is no web address.
    const std::pair<THttpReply, const char*> cases[] = {{{401, {}, "no"}, "401"},
        {{400, json, R"({"Message":"Limit dolu"})"}, "Limit dolu"},
        {{400, json, R"({"errors":["Ge\u00E7ersiz"]})"}, R"({"errors":["Geçersiz"]})"},
        {{200, json, "{}"}, "adresi vermedi"}, {{200, json, R"({"paymentPageUrl":"file:///etc/passwd"})"}, "file:"},
        {{TLoopbackHttp::kHangUp}, "127.0.0.1"}};
    for (const auto& [reply, reason] : cases) {
        const TLoopbackHttp server([reply](const THttpRequest&) { return reply; });
        Use(server);
        TECollectionService service;
        service.SendPaymentLink({});
        // printf returns the number of characters written, so its negation is false: the check
        // still fails, but shows the message first.
        CHECK(service.fErrorMessage.contains(reason) || !std::printf("%s\n", qPrintable(service.fErrorMessage)));
        // Exactly one request: a refused payment is not sent again by itself.
        CHECK(!service.fIsSuccessful && service.fReturnUrl.isEmpty() && server.Requests().size() == 1);
    }
}

// Waits for the worker, so that the caller can look at the outcome as soon as this returns.
static void Send(TfrmETahsilatKayit& form)
{
    form.Event([&] { form.btnOk->Click(); });
    form.bgWorker->WaitFor();
}

// Sends one invoice both ways: kind 0 as a link by mail, kind 1 as a payment page in the window's
// browser.
static void OfAnInvoice()
{
    const TLoopbackHttp server(Service);
    Use(server);
    TSampleDocument invoice;
    invoice.Head("A00000000000001", "120202");
    invoice.Line("STK-001", 10, 100);
    CHECK(invoice.Save());
    for (const int kind : {0, 1}) {
        inWindow = [kind](TForm& window) {
            auto& form = dynamic_cast<TfrmETahsilatKayit&>(window);
            // The window makes a request of its own on opening. It has to end before the lists are
            // used and before anything is sent.
            form.bgWorker->WaitFor();
            form.cmbCollectionType->UserSelect(kind);
            form.cmbCollectionFramework->SetItemIndex(kind);
            form.edtCustomerEMail->SetText("nobody");
            Send(form);
            if (kind == 1) {
                // The page opens although the mail address is the same "nobody" that the link
                // refuses below.
                CHECK(
                    form.pcMain->ActivePage() == form.tabBrowser && form.Browser->Url() == "https://pay.example/frame");
                return form.Close();
            }
            // The refusal comes before anything is sent, so it adds no request to those counted at
            // the end.
            CHECK(form.sbMain->Panel(0).contains("geçerli değil") && form.ActiveControl() == form.edtCustomerEMail);
            form.edtCustomerEMail->SetText("a@b.example");
            Send(form);
            CHECK(form.ModalResult != mrNone);
        };
        OpenScreen(TDocScreen::ECollection, {nullptr, invoice.fat});
    }
    const auto requests = server.Requests();
    // Each window makes two requests, first its own and then the payment: the link is number 1 and
    // the page number 3.
    const QJsonValue link = ParseJson(requests.at(1).Body), page = ParseJson(requests.at(3).Body);
    // The line of 10 at 100 comes to a total of 1,200.00, sent as 120000.
    CHECK(link["amount"] == "120000" && link["linkDescription"].toString().contains("A00000000000001"));
    CHECK(page["paymentProvider"] == 7 && page["customer"]["gsmNumber"] == "05550000202");
}

// The second request is refused: its customer stays, and is asked again.
static void SeveralCustomers()
{
    std::atomic<int> calls = 0;
    // Call 1 is the window's own on opening, call 2 the first customer and call 3 the second, who
    // gets the 503.
    const TLoopbackHttp server(
        [&](const THttpRequest& request) { return ++calls == 3 ? THttpReply{503} : Service(request); });
    Use(server);
    inWindow = [](TForm& window) {
        auto* form = dynamic_cast<TfrmETahsilatKayit*>(&window);
        // The same function serves both windows: the picker comes first and is no collection form,
        // so everything is ticked there and confirmed.
        if (!form) {
            dynamic_cast<TButton&>(*window.FindComponent("HepsiniSec")).Click();
            return dynamic_cast<TButton&>(*window.FindComponent("Tamam")).Click();
        }
        form->bgWorker->WaitFor();
        // Three rounds for two customers, because the refused one is sent twice. The window closes
        // itself after the last.
        for (int i = 0; i < 3; i++)
            Send(*form);
        CHECK(form->ModalResult != mrNone);
    };
    InvoiceModule()->OpenModulProgram(NeededSession(), 1, 992);
    QStringList asked;
    // Requests without a JSON object as body, such as the one on opening, are passed over.
    for (const THttpRequest& request : server.Requests())
        if (const QJsonValue body = ParseJson(request.Body); body.isObject())
            asked += body["customerCode"].toString() + ' ' + body["amount"].toString();
    CHECK(
        asked == QStringList({"120200 505050", "120201 1330000", "120201 1330000"}) && told.join(' ').contains("503"));
}

static void ClosedWhileTheServiceIsSilent()
{
    const TLoopbackHttp server(Service, TServiceFault::Silent);
    Use(server);
    // With so long a timeout the test would hang if closing the window waited for the reply.
    WriteSetting("SERVICES", "TIMEOUT", "600");
    inWindow = [](TForm& form) { form.Close(); };
    ShowModalForm<TfrmETahsilatKayit>(nullptr, std::vector<TCustomerDebt>(1), "");
    CHECK(told.size() == 1 && told[0].contains("devam ediyor"));
    // The tests share one database, so the setting must not stay behind for the next.
    RemoveSetting("SERVICES", "TIMEOUT");
}

// No address at all and one that is no web address are both refused before a window opens;
// inWindow is set only for the last call.
static void Statement()
{
    CHECK_RAISES(EKorvanWarning, ShowOnlineAccountStatement());
    WriteSetting("ONLINEBANKA", "HESAPOZETIURL", "file:///etc/passwd");
    CHECK_RAISES(EKorvanWarning, ShowOnlineAccountStatement());
    WriteSetting("ONLINEBANKA", "HESAPOZETIURL", "https://bank.example/ozet");
    QString shown;
    inWindow = [&](TForm& form) {
        shown = dynamic_cast<TKorWebBrowser&>(*form.FindComponent("Browser")).Url();
        form.Close();
    };
    ShowOnlineAccountStatement();
    CHECK(shown == "https://bank.example/ozet");
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const db::TestDatabase database;
    const QTemporaryDir data;
    // Set before the login, so that what is written goes to the temporary folder.
    qputenv("KORVAN_DATA", data.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers({.Form = [](TForm& window) { return inWindow(window), true; },
        .Question = [](const QString& text, int kind) { return told += text, IsQuestion(kind) ? mrYes : mrOk; }});
    AddOpenItemCustomers();
    // Has to come before the credential is stored, since it expects the service to refuse to be
    // created without one.
    CHECK_RAISES(EKorvanWarning, TECollectionService());
    WriteSetting("ETAHSILAT", "CREDENTIAL", EncipherSecret("who:secret"));
    for (const auto& test : {Failures, SeveralCustomers, OfAnInvoice, ClosedWhileTheServiceIsSilent, Statement}) {
        told.clear();
        test();
    }
    // Nothing may have been logged so far, as Bodies is the first to write the setting for it.
    CHECK(!QDir(DataFolder() + "KorvanLogs").exists());
    Bodies();
    return failures;
}
