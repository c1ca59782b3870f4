// An invoice goes to each carrier: what he is sent, what is kept, what is printed, and every way in which it fails.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/worker_thread.h"
#include "module/entry/exports.h"
#include "module/invoice/params/params.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/logistics/dialogs/cargo/login_form.h"
#include "module/logistics/dialogs/cargo/operation_form.h"
#include "module/logistics/engine/accounts/service_accounts.h"
#include "module/logistics/engine/cargo/cargo_manager.h"
#include "module/logistics/screens/cargo/tests/loopback_carriers.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/framework/modal.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <QCoreApplication>
#include <QTemporaryDir>

static const char* const kNumber = "A00000000000001";
// One text for the whole table: carrier, operation, sent or not, parcels, customer and user of
// each record, with commas between records. An empty table gives a dash, so a second record or a
// missing one shows in the comparison.
static const char* const kRecord =
    "select coalesce(string_agg(concat_ws(' ', kargosirket, islemkod, gonderildi, kargosay,"
    " cari_kodu, kayityapankul), ','), '-') from tblkargoislem";
// Collects the texts of all questions and messages, and what the form shows after sending. It is
// not emptied between the tests.
static QStringList told;
// Called by the prepared answers in main for a window that opens. Each test sets it before it
// opens one.
static std::function<void(TForm&)> inWindow;

static void Run(const QString& sql) { Database().run(sql.toStdString()); }

static void SaveInvoice()
{
    TSampleDocument invoice;
    invoice.First(kNumber);
    CHECK(invoice.Save() || invoice.Tell());
}

// What the entry form does when the invoice is saved. The login window is confirmed with these parcels.
static void SendFromEntryForm(TCargoCompany carrier, int times = 1)
{
    // The type must be the one under which programs.cpp registers the export.
    auto* open =
        GetModuleDLLProc<void(TBasisClass&, const QString&, const QString&, TAltFat, const QDateTime&, uint8_t, bool)>(
            "Kargo", "OpenKargoForFatura");
    // Serves two windows. The operation form opens first; the click on its button brings up the
    // login, for which this is called again and returns early.
    inWindow = [&](TForm& window) {
        if (auto* login = dynamic_cast<TFrmKargoLogin*>(&window)) {
            // The user name is there already, from the account that StoreAccounts has saved.
            CHECK(login->neKulId->Text() == "ws" && login->BelgeNo->Text() == kNumber);
            login->neKulId->SetFocus();
            login->Type("\n");  // goes on, and sends nothing yet
            CHECK(login->neSifre->Focused());
            // Both carriers' fields are filled, as the same handler serves either; the customer
            // number turns up again in the login request to UPS.
            login->KargoSayYurtici->SetText("2");
            login->KargoSayUPS->SetText("2");
            login->neCustomerNo->SetText("M42");
            return login->Tamam->Click();
        }
        auto& form = dynamic_cast<TFrmKargoOperasyon&>(window);
        // A second click is there to be refused, and Guard keeps its warning from ending the test.
        for (int i = 0; i < times; i++)
            form.Guard([&] { form.btnCreateShipment->Click(); });
        told += form.mXMLAciklama->Text();
        told += form.wbOutput->Given();
        form.Close();
    };
    open(NeededSession(), kNumber, "120001", afSFat, Today(), carrier, true);
}

static void BothCarriers()
{
    // Static, because the export below is a plain function pointer and its lambda can capture
    // nothing.
    static QStringList labels;
    // Takes the place of printing: the same design is made by the stream export, and its text is
    // kept for the checks.
    RegisterExport(
        kDesignLibrary, "DizaynBasim", +[](TBasisClass& session, int module, const TDesignData& data) {
            labels += GetModuleDLLProc<TDizaynBasimWithStream>(kDesignLibrary, "DizaynBasimWithStream")(
                session, module, data);
            return true;
        });
    const TLoopbackHttp server(CarrierAnswer);
    UseCarriers(server);
    SaveInvoice();

    SendFromEntryForm(ccYurtici, 2);
    const QString all = told.join('\n');
    // Two clicks and one request: the second was stopped before it reached the carrier.
    CHECK(server.Requests().size() == 1 && all.contains("daha önce kargoya") && all.contains("Başarılı"));
    CHECK(all.contains("&lt;jobId&gt;77&lt;/jobId&gt;"));
    Expect("record of Yurtiçi", kRecord, "0 1 E 2 120001 DEMO");
    CHECK(FilledElements(TCarrierCall(server.Requests()[0]).operation).join(' ')
        == "wsUserName=ws wsPassword=gizli userLanguage=TR cargoKey=A00000000000001 invoiceKey=A00000000000001"
           " receiverCustName=Demo Müşteri A.Ş. receiverAddress=Çınar Caddesi No: 12 taxOfficeId=0 desi=0 kg=0"
           " cargoCount=2 ttInvoiceAmount=0 ttDocumentId=0 dcSelectedCredit=0 dcCreditRule=0");
    // Concatenated booleans read t or f: the masked password is in the stored request, the real
    // one is not.
    Expect("no password is kept",
        "select concat(input_xml like '%<wsPassword>********</wsPassword>%', input_xml like '%gizli%') from "
        "tblkargoislem",
        "tf");
    // One print for two parcels: the receiver stands on both labels, with a form feed between
    // them.
    CHECK(labels.size() == 1 && labels[0].count("Demo Müşteri A.Ş.") == 2 && labels[0].contains("Koli 2 / 2")
        && labels[0].contains("Yurtiçi Kargo") && labels[0].contains('\f'));

    // Without its record the invoice counts as unsent again. The second customer gets another
    // street but the first one's city and district, so the address in the request shows whose it
    // is.
    Run("delete from tblkargoislem; update tblsfatuprm set farkli_teslim_yeri='E'; update tblfatuirs set "
        "cari_kod2='120002'; update tblcasabit set cari_adres='Orman Yolu 5', (cari_il, cari_ilce) = (select cari_il, "
        "cari_ilce from tblcasabit where cari_kod='120001') where cari_kod='120002'");
    // The parameters were changed in the table behind the program's back and must be read again.
    RefreshFatParams();
    SendFromEntryForm(ccUPS);  // to where the goods are delivered
    const std::vector<THttpRequest> requests = server.Requests();
    // One request is left from the first carrier; UPS needs two, a login and the shipment, which
    // bears the session number S1 that the login answered.
    CHECK(requests.size() == 3);
    CHECK(FilledElements(TCarrierCall(requests.at(1)).operation).join(' ')
        == "CustomerNumber=M42 UserName=ws Password=gizli");
    // above 500 in local money the company pays: 2
    CHECK(FilledElements(TCarrierCall(requests.at(2)).operation).join(' ')
        == "SessionID=S1 ShipperName=Merkez ShipperAddress=Büyükdere Caddesi No: 12 Kat: 4 ShipperCityCode=34"
           " ShipperAreaCode=3403 ConsigneeName=Deneme Ticaret Ltd. Şti. ConsigneeAddress=Orman Yolu 5"
           " ConsigneeCityCode=34 ConsigneeAreaCode=3401 ServiceLevel=2 PaymentType=2 PackageType=K NumberOfPackages=2"
           " ReturnLabelLink=true ReturnLabelImage=true");
    // The record keeps the invoice's own customer, though the goods went to the address of 120002.
    Expect("record of UPS", kRecord, "1 1 E 2 120001 DEMO");
    // For UPS the request is not stored, only the answer.
    Expect("its answer",
        "select concat(input_xml is null, response_xml like '%<SHIPMENTNO>1Z9</SHIPMENTNO>%') from tblkargoislem",
        "tt");
    // The label bears the shipment number from the answer.
    CHECK(labels.size() == 2 && labels[1].contains("1Z9"));
}

// A shipment that was taken back can be sent again. Its record stays the first one.
static void TakenBack()
{
    const TLoopbackHttp server(CarrierAnswer);
    UseCarriers(server);
    TSampleDocument invoice;
    invoice.First(kNumber);
    CHECK(invoice.Save());
    // The letter goes from E to H and back. A second record would show after a comma, so these
    // texts also prove that there is one.
    const std::pair<TCargoOperations, const char*> steps[] = {
        {scfCreateShipment, "0 1 E 3"}, {scfCancelShipment, "0 1 H 3"}, {scfCreateShipment, "0 1 E 3"}};
    for (const auto& [operation, record] : steps) {
        auto params = std::make_shared<TCargoParamData>();
        params->FKargoSay = 3;
        const TInitialCargoData input{.FOprType = operation,
            .FSaveData = {'1', kNumber, "120001"},
            .FInputXML = kNumber,
            .FCargoData = &invoice.fat,
            .FLogin = {"ws", "gizli"},
            .FRuntimeParam = params};
        // The turn is taken before the manager exists and lasts for the whole step. Cancelling
        // gets it although the record says sent.
        const TCargoTurn turn(input);
        TCargoCompanyManager manager(input);
        manager.CallService();
        CHECK(manager.IsResponseSuccessful());
        // The record is written from the manager's answer, so this comes after the call.
        manager.SaveCargoXMLLog();
        Expect("record", kRecord, QString(record) + " 120001 DEMO");
    }
    // A query needs no turn and no document; the keys go to the carrier as they were typed.
    const TInitialCargoData question{.FOprType = scfQueryShipment, .FInputXML = "A1,B2", .FLogin = {"ws", "gizli"}};
    CHECK(TCargoCompanyManager(question).CallService().contains("queryShipmentResponse"));
    CHECK(FilledElements(TCarrierCall(server.Requests().back()).operation).join(' ')
        == "wsUserName=ws wsPassword=gizli wsLanguage=TR keys=A1,B2 keyType=0 addHistoricalData=false"
           " onlyTracking=false");
}

// ---- Failures

static QString SendOnce(TCargoCompany carrier, const QString& password = "gizli")
{
    // Expects the invoice to be saved already. Three ends are possible: "sent", the checked error
    // with the carrier's answer behind it, or the text of the warning that was raised.
    TSampleDocument invoice;
    CHECK(invoice.Load(kNumber));
    TInitialCargoData input{.FCargoCompany = carrier,
        .FSaveData = {'1', kNumber, "120001"},
        .FCargoData = &invoice.fat,
        .FLogin = {"ws", password}};
    // The same parameters do for both carriers, which saves a case here.
    auto params = std::make_shared<TUPSParamData>();
    params->FKargoSay = 1;
    input.FRuntimeParam = params;
    TCargoCompanyManager manager(input);
    try {
        const QString answer = manager.CallService();
        return manager.IsResponseSuccessful() ? "sent" : manager.FCheckedResultStr + answer;
    } catch (const EKorvanWarning& error) {
        return QString::fromUtf8(error.what());
    }
}

static void Failures()
{
    SaveInvoice();
    for (const TCargoCompany carrier : {ccYurtici, ccUPS})
        CheckServiceFaults(
            CarrierAnswer,
            [&](const TLoopbackHttp& server, TServiceFault fault) {
                UseCarriers(server);
                const QString reason = SendOnce(carrier);
                // At most one request arrives: a failed shipment is not tried again by itself.
                CHECK(reason.startsWith(carrier == ccUPS ? "UPS " : "Yurtiçi Kargo ") && server.Requests().size() <= 1);
                // Only Yurtiçi was asked to do something: UPS failed at its login.
                const bool known = fault == TServiceFault::Down || fault == TServiceFault::WrongCertificate;
                CHECK(reason.contains("bilinmiyor") == (carrier == ccYurtici && !known));
                return reason;
            },
            "okunamadı");

    // What the carrier may answer to a shipment, and what the user reads of it.
    const auto detail = [](const QByteArray& fields) {
        return "<n:createShipmentResponse xmlns:n=\"" + kYurticiSpace.toUtf8() + "\"><R>" + fields
            + "</R></n:createShipmentResponse>";
    };
    // The key is the number of the invoice, as the carrier must answer for the shipment that it
    // was asked for.
    const QByteArray good = "<shippingOrderDetailVO><cargoKey>A00000000000001</cargoKey></shippingOrderDetailVO>";
    // One parcel with an error spoils the answer even if a good one follows. A foreign key is
    // named in the message. A count that is no number, a missing namespace and a document type all
    // leave the outcome unknown. An answer without details is shown to the user as it came.
    const std::pair<THttpReply, const char*> cases[] = {{SoapReply(detail(good)), "sent"},
        {SoapReply(detail("<shippingOrderDetailVO><cargoKey>A1</cargoKey><errCode>60020</errCode><errMessage>Adres yok"
                          "</errMessage><invoiceKey>A1</invoiceKey></shippingOrderDetailVO>"
             + good)),
            "A1 - Adres yok - A1"},
        {SoapReply(detail("<shippingOrderDetailVO><cargoKey>B2</cargoKey></shippingOrderDetailVO>")),
            "başka bir gönderi için yanıt verdi: B2"},
        {SoapReply(detail("<count>x</count>" + good)), "bilinmiyor"}, {SoapReply(detail("<count>0</count>")), "<R>"},
        {SoapReply("<createShipmentResponse><R>" + good + "</R></createShipmentResponse>"), "bilinmiyor"},
        {{200, {}, "<!DOCTYPE a [<!ENTITY e SYSTEM \"file:///etc/hostname\">]><a>&e;</a>"}, "bilinmiyor"},
        {{401, {}, "no"}, "HTTP 401"}};
    for (const auto& [reply, expected] : cases) {
        const TLoopbackHttp server([&reply](const THttpRequest&) { return reply; });
        UseCarriers(server);
        const QString reason = SendOnce(ccYurtici);
        // printf answers the number of characters it wrote, so its negation is false: the case is
        // printed and the check still fails.
        CHECK(reason.contains(expected) || !std::printf("%s: %s\n", expected, qPrintable(reason)));
        // Compared in full, so that a failure cannot pass for a success, nor the other way round.
        CHECK((reason == "sent") == (QString(expected) == "sent"));
    }

    const TLoopbackHttp server(CarrierAnswer);
    UseCarriers(server);
    const QString refused = SendOnce(ccYurtici, "yanlis");
    // The carrier repeats the password in its refusal, and the user sees it masked. A refusal is a
    // clear answer, so the outcome is not called unknown.
    CHECK(refused.contains("Kullanici hatali: ********") && !refused.contains("bilinmiyor"));
    CHECK(SendOnce(ccUPS, "yanlis").contains("<ErrMsg>Kullanici hatali</ErrMsg>") && server.Requests().size() == 2);
    // Without the address the message names the setting that is missing.
    RemoveSetting("KARGO", "UPS_URL");
    CHECK(SendOnce(ccUPS).contains("KARGO / UPS_URL"));
    // SendOnce writes no log, so a record here would come from the call itself.
    Expect("nothing counts as sent", kRecord, "-");
}

// While one user's shipment is on its way, the second is told; once it has arrived, too.
static void TwoUsers()
{
    SaveInvoice();
    const TInitialCargoData input{.FSaveData = {'1', kNumber, "120001"}};
    // Tries for the turn in another thread, as a second user would, and waits for its end before
    // the result is read.
    const auto refused = [&] {
        bool told = false;
        TCoreThread([&] {
            try {
                const TCargoTurn turn(input);
            } catch (const EKorvanWarning&) {
                told = true;
            }
        }).Wait();
        return told;
    };
    {
        // The turn ends with this block, after which the other one gets it.
        const TCargoTurn turn(input);
        CHECK(refused());
    }
    CHECK(!refused());
    // A record that says sent refuses the next shipment even when nobody holds the turn.
    Run(QString("insert into tblkargoislem (sube_kodu, ftirsip, fatirs_no, cari_kodu, gonderildi) values"
                " (0, '1', '%1', '120001', 'E')")
            .arg(kNumber));
    CHECK(refused());
}

// It bears another letter once it is invoiced, and is still the shipment that the carrier has.
static void InvoicedWaybill()
{
    const TLoopbackHttp server(CarrierAnswer);
    UseCarriers(server);
    TSampleDocument waybill(afSIrs);
    waybill.First(kNumber);
    CHECK(waybill.Save() || waybill.Tell());
    inWindow = [](TForm& window) {
        if (auto* login = dynamic_cast<TFrmKargoLogin*>(&window))
            return login->Tamam->Click();
        auto& form = dynamic_cast<TFrmKargoOperasyon&>(window);
        form.btnCreateShipment->Click();
        form.Close();
    };
    // The first round sends the waybill and then gives its header and lines the other letter. The
    // second opens the same number again, and the count of requests must stay at 1.
    for (int i = 0; i < 2; i++) {
        NewDialog<TFrmKargoOperasyon>(nullptr, TCargoDocument{.pBelgeNo = kNumber})->ShowModal();
        CHECK(server.Requests().size() == 1);
        Run("update tblfatuirs set ftirsip = 'A'");
        Run("update tblsthar set sthar_ftirsip = 'A'");
    }
}

static void UnknownDocument()
{
    inWindow = [](TForm& window) {
        auto& form = dynamic_cast<TFrmKargoOperasyon&>(window);
        CHECK_RAISES(EKorvanWarning, form.btnCreateShipment->Click());
        // The form opens for an invoice, so the first switch leads to the waybill's caption and
        // the second back.
        for (const char* number : {"İrsaliye No", "Fatura No"}) {
            form.rGrpFatTip->UserSelect(form.rGrpFatTip->ItemIndex() == 1 ? 0 : 1);
            CHECK(LabelOf(*form.FatirsNo)->Caption() == number);
        }
        form.Close();
    };
    NewDialog<TFrmKargoOperasyon>(nullptr, TCargoDocument{.pBelgeNo = "YOK", .pFatTip = afSFat})->ShowModal();
}

// From 500.01 in local money on, the company is proposed as the payer.
static void ProposedPayer()
{
    // Total, currency and expected choice. 500 is not yet above the limit, 500.01 is; 900 in a
    // foreign currency is not measured by it.
    const std::tuple<const char*, int, int> cases[] = {{"500", 0, 0}, {"500.01", 0, 1}, {"900", 1, 0}};
    SaveInvoice();
    for (const auto& [total, currency, payer] : cases) {
        Run(QString("update tblfatuirs set geneltoplam = %1, doviztip = %2").arg(total).arg(currency));
        TInitialCargoData input{.FCargoCompany = ccUPS, .FSaveData = {'1', kNumber, "120001"}};
        // The dialog makes its proposal when it is created and need not be shown.
        CHECK(NewDialog<TFrmKargoLogin>(nullptr, input)->rgpUPSPaymentType->ItemIndex() == payer);
    }
}

static void StoreAccounts(const db::Login& company)
{
    QStringList typed;
    // Answers come in pairs of name and password. With four left a name is asked for openly, with
    // three left a password is hidden, hence the test for an odd number.
    const auto ask = [&](const QString&, bool hidden) {
        CHECK(hidden == (typed.size() % 2 == 1));
        return typed.takeFirst();
    };
    for (const char* carrier : {"yurtici", "ups"}) {
        typed = {"demo", "demo", "ws", "gizli"};
        StoreServiceAccount(company, {carrier}, ask);
    }
    typed = {"demo", "yanlış"};
    CHECK_RAISES(EKorvanWarning, StoreServiceAccount(company, {"ups"}, ask));
    CHECK_RAISES(EKorvanWarning, StoreServiceAccount(company, {"posta"}, ask));
    // Two accounts, so the two refused attempts have stored nothing.
    Expect("sealed", "select count(*) from tblkargokullanici where ws_kullanici_sifre not like '%gizli%'", "2");
}

// Whoever names another server does not get the passwords that users have stored for the first one.
static void AnotherServer()
{
    const char* const accounts = "select coalesce(string_agg(kargosirket::text, ' '), '-') from tblkargokullanici";
    // Relies on Failures having removed the UPS address: the first server is then the first one
    // named, and the accounts stay. The second one differs from it, and the UPS account goes.
    for (const char* server : {"https://one.example", "https://two.example"}) {
        Expect("accounts", accounts, "0 1");
        InvoiceModule()->OpenModulProgram(NeededSession(), 1, 973);
        ProcessMessages();
        TForm& form = *Screen().ActiveForm();
        dynamic_cast<TEdit&>(*form.FindComponent("UpsAdresi")).SetText(server);
        form.Event([&] { dynamic_cast<TButton&>(*form.FindComponent("Kaydet")).Click(); });
        // Lets the form finish what the click has started before the next round opens it again.
        ProcessMessages();
    }
    // The account of the other carrier is untouched.
    Expect("accounts", accounts, "0");
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const db::TestDatabase database;
    const QTemporaryDir data;
    // Set before the login, so that the session works in the temporary directory.
    qputenv("KORVAN_DATA", data.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Windows go to the handler of the running test. Questions are answered with yes and other
    // messages with OK, and the text of both is kept.
    const TPreparedAnswers answers({.Form = [](TForm& window) { return inWindow(window), true; },
        .Question = [](const QString& text, int kind) { return told += text, IsQuestion(kind) ? mrYes : mrOk; }});
    StoreAccounts(database.login());
    // The order matters: AnotherServer deletes the UPS account that earlier tests log in with, and
    // needs the address gone that Failures removes.
    for (const auto& test :
        {BothCarriers, TakenBack, InvoicedWaybill, Failures, TwoUsers, ProposedPayer, UnknownDocument, AnotherServer}) {
        test();
        // The tests save the same number again, so the invoice, its lines and its record must go.
        // Changed parameters and customers stay for the tests that follow.
        Run("delete from tblkargoislem");
        Run("delete from tblfatuirs");
        Run("delete from tblsthar");
    }
    return failures;
}
