// From saving an invoice, or a script, to the SMS service and back to the delivery state.
#include "module/core/session/login.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/programs.h"
#include "module/ui/mail/send.h"
#include "module/ui/scripting/core_script.h"
#include "module/ui/services/tests/test_services.h"
#include "module/ui/sms/sms_session.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/grid/string_grid.h"
#include "suite/mail/tests/smtp_server.h"
#include "suite/sms/tests/sms_server.h"
#include <QCoreApplication>
#include <QTemporaryDir>

// Runs the SMS path against the loopback service and compares three things: the calls it received,
// the rows in the message tables and the warnings raised. SessionTo builds a session with chosen
// numbers and FailureOf turns a warning into text, so a case can state its course in a few lines.
// The last digit of a number decides how the service treats it. main opens one login for all cases
// and gives each its own database scope.
static QString told;
// Gives the last digit and the state of each message in the order of entry: "1:1 9:0" means that
// 5000000001 was accepted and 5000000009 was not.
static const char* const kStates = "select string_agg(right(telno, 1)||':'||durum, ' ' order by inckeyno) from smstra";

// One message for each digit, which is also its order number: "19" gives the numbers ending in 01
// and 09. Nothing is sent until the caller asks for it.
static SMSKopru SessionTo(const QString& lastDigits)
{
    SMSKopru session(1, 2, "R");
    session.yeniMesajOturumu();
    for (const QChar digit : lastDigits)
        session.MesajEkle("Merhaba <&>", "0500 000 00 0" + QString(digit), digit.digitValue(), "C", "Ayşe");
    return session;
}

// Empty text means that the work raised no warning. Other exceptions pass through.
static QString FailureOf(const auto& work)
try {
    work();
    return {};
} catch (const EKorvanWarning& error) {
    return error.what();
}

static void Numbers()
{
    // Five spellings of one subscriber, with and without the country code, must come out as the
    // same ten digits.
    for (const char* same : {"5320000001", "0532 000 00 01", "+90 (532) 000-00-01 ", "905320000001", "00905320000001"})
        CHECK(TurkishSubscriberNumber(same) == "5320000001");
    for (const char* foreign : {"+49 151 12345678", "0049 15112345678", "+1 532 000 0001", "+4712345678", "yok"})
        CHECK_RAISES(EKorvanWarning, TurkishSubscriberNumber(foreign));
    CHECK(TSMSResponseDataFactory::GetSMSResponseData(R"({"error":300})").FResponseCode == 44);
}

static void SavedInvoiceAndSettingsForm()
{
    const TLoopbackHttp server(SmsServiceAnswer);
    UseSmsService(server);
    // Three spellings in one field, divided by semicolons, must become three messages.
    Database().run("update tblcariemail set ceptel='0500 000 00 01;+90 500 000 00 02;05000000003', smsislemtipi='T'");
    TSampleDocument d;
    d.First();
    CHECK(d.Save() || d.Tell());
    // One login and one connection serve all three messages.
    CHECK(SmsCalls(server) == "Login sendSMS sendSMS sendSMS Logout" && server.Connections() == 1);
    // Request 0 is the Login, so the first message is request 1.
    CHECK(server.Requests().at(1).Body.contains("<GSMNumber>5000000001</GSMNumber><Message>Say"));
    Expect("sending",
        "select gonderen||' '||yedek9||' '||(referans like '%<REFKOD>A00000000000001</REFKOD>') from smsmas",
        "DEMO AS S1 true");
    Expect("first", "select telno||' '||kod||' '||isim||' '||(mesaj like '%2.584,00%') from smstra where sirano=1",
        "00905000000001 120001 Ayşe Yılmaz true");
    Expect("accepted", kStates, "1:1 2:1 3:1");

    const ProgramScope program(1, 972);
    // Owns the form, so freeing it at the end frees the form as well.
    TComponent& owner = *new TComponent(nullptr);
    TForm& form = *std::ranges::find(ProgramTable(), 972, &TProgramRow::program)->open(owner);
    const auto part = [&](const char* name) -> TWinControl& {
        return dynamic_cast<TWinControl&>(*form.FindComponent(name));
    };
    part("KrediSor").Click();
    CHECK(part("Kredi").Text() == "250" && !part("Parola").Text().contains("gizli"));
    part("DurumSor").Click();
    // The service reports 1 for queue number 1001 and -10 for 1002. Its status 2 for 1003 leaves
    // the third message at 1.
    Expect("reported", kStates, "1:1 2:-10 3:1");
    // Column 5 is the delivery date. Row 0 holds the headings and the newest message comes first,
    // so the first of the three stands in row 3.
    CHECK(dynamic_cast<TStringGrid&>(part("Liste")).Cells(5, 3) == "01.03.2026 10:30");

    part("Adres").SetText("https://elsewhere.example/");
    CHECK_RAISES(EKorvanWarning, part("Kaydet").Click());  // the stored password does not go along
    // With a password typed anew, the same address is accepted.
    part("Parola").SetText("yeni");
    part("Kaydet").Click();
    // The account gives the password back in plain text, while no parameter row holds it that way.
    CHECK(TSMSAccount::OfBranch().Password == "yeni"
        && Value("select count(*) from tblprgprm where deger='yeni'") == "0");
    owner.Free();
}

// Only what was refused or never reached goes out again.
static void SecondTry()
{
    const TLoopbackHttp server(SmsServiceAnswer);
    UseSmsService(server);
    // In this order: accepted, refused, answered unreadably, hung up on, and never reached.
    SMSKopru session = SessionTo("19872");
    const QString failure = FailureOf([&] { session.MesajlariGonder(); });
    CHECK(failure.contains("tam alınamadı") && failure.contains("5000000009: Kara liste (300)")
        && failure.contains("okunamadı"));
    Expect("first try", kStates, "1:1 9:0 8:0 7:0 2:0");
    // The hang-up at 7 ends the run, so there is neither a call for 2 nor a Logout.
    CHECK(SmsCalls(server) == "Login sendSMS sendSMS sendSMS sendSMS");

    const TLoopbackHttp again(SmsServiceAnswer);
    UseSmsService(again);
    CHECK_RAISES(EKorvanWarning, session.MesajlariGonder());
    // Just 9 and 2 go out again. For 8 and 7 it is not known whether the service took them, and a
    // repeat could deliver them twice. The warning comes from 9, which is refused once more.
    CHECK(SmsCalls(again) == "Login sendSMS sendSMS Logout");
    Expect("second try", kStates, "1:1 9:0 8:0 7:0 2:1");
    // A dash stands for a null error code. The six sendSMS calls of both tries leave five rows,
    // with 300 once for each try of 9.
    Expect("log", "select string_agg(coalesce(errorcode, '-'), ' ' order by inckeyno) from smslog", "- 300 ? 300 -");
}

static void Failures()
{
    // Runs before UseSmsService has stored an address, so the warning must name the setting.
    CHECK(FailureOf([] { SessionTo("1").MesajlariGonder(); }).contains("SMS / ENDPOINT"));
    CheckServiceFaults(
        SmsServiceAnswer,
        [](const TLoopbackHttp& server, TServiceFault) {
            UseSmsService(server);
            return FailureOf([] { SessionTo("1").MesajlariGonder(); });
        },
        "okunamadı");
    const TLoopbackHttp server(SmsServiceAnswer);
    UseSmsService(server, "yanlış");
    // A refused login ends the matter: no message call follows, and the next check finds no
    // message row.
    CHECK(FailureOf([] { SessionTo("1").MesajlariGonder(); }).contains("parola") && SmsCalls(server) == "Login");
    Expect("no rows", "select count(*) from smsmas", "0");

    Database().run("update tblcariemail set ceptel='05000000001', smsislemtipi='T'");
    TSampleDocument d;
    d.First();
    // The wrong password is still in force, yet a failing SMS must not keep the invoice from being
    // saved.
    CHECK(d.Save());  // all the same
    CHECK(!SendSmsByLibrary({.Numbers = "yok", .Message = "Merhaba"}) && told.endsWith("\"yok\""));
}

static void AfterTheCommit()
{
    const TLoopbackHttp server(SmsServiceAnswer);
    UseSmsService(server);
    // The first round leaves its transaction without a commit, the second commits. While a
    // transaction is open nothing may reach the service, and the message of the abandoned one must
    // not go out later with the second.
    for (const bool commit : {false, true}) {
        db::Transaction transaction(Database());
        SessionTo(commit ? "2" : "1").MesajlariGonder();
        CHECK(server.Requests().empty());
        if (commit)
            transaction.commit();
    }
    Expect("committed one", kStates, "2:1");
}

static void FromAScript()
{
    TTestSmtpServer mail;
    const TLoopbackHttp server(SmsServiceAnswer);
    UseSmsService(server);
    // The consent row names the number ending in 02 in another spelling than the script does; it
    // has to be matched all the same, and that message left out.
    Database().run("insert into kvkkparam (smsizin) values ('E'); insert into iletisimgonderikontrol (email_telno,"
                   " izin_tipi, izin_durumu) values ('+90 500 000 00 02', 'T', 'Y')");
    KorvanCoreScript host;
    host.Execute(CompiledScript(R"(
        Set sms = KorvanCore.KorLibSMS("R1", DateSerial(2099, 1, 2) + TimeSerial(9, 30, 15), Now)
        sms.MesajEkle "Bir", "5000000001", "K", "Ali"
        sms.MesajEkle "İki", "5000000002", "K", "Veli"
        sms.MesajEkle "Üç", "5000000003", "K", "Can"
        sms.MesajlariGonder
        sent = KorvanCore.KorLibEMail.EPostaGonder("a@musteri.example", "", "Konu", "", "Gövde"))"));
    Expect("with consent", kStates, "1:1 3:1");
    CHECK(SmsCalls(server) == "Login sendSMS sendSMS Logout");
    // The script's time is 09:30:15; the service is sent minutes without the seconds.
    CHECK(server.Requests().at(1).Body.contains("<date>2099-01-02 09:30</date><MessageType>C</MessageType>"));
    CHECK(host.Eval("sent").ToText() == "True" && mail.Take().at(0).Parts().value(0) == "Gövde");

    // A file from the data folder must be refused as an attachment.
    QFile passwords(DataFolder() + "passwords");  // they open every company
    CHECK(passwords.open(QIODevice::WriteOnly));
    CHECK(FailureOf([&] {
        host.Eval(QString(R"(KorvanCore.KorLibEMail.EPostaGonder("a@musteri.example", "", "Konu", "%1", ""))")
                      .arg(passwords.fileName()));
    }).contains("veri klasöründeki"));
    CHECK(passwords.remove());
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const db::TestDatabase database;
    const QTemporaryDir settings;
    // Set before the login, so that the data folder is the temporary one.
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Answers each question with OK and keeps its text, which Failures compares afterwards.
    const TPreparedAnswers answers({.Question = [](const QString& text, int) { return told = text, mrOk; }});
    for (const auto& test : {Numbers, SavedInvoiceAndSettingsForm, SecondTry, Failures, AfterTheCommit, FromAScript}) {
        const db::TestCase undone(database);
        // The session holds parameters in memory, so they are read again for each case; otherwise
        // what the case before had set could remain in force.
        session->ParamDoldur();
        test();
    }
    // Zero, the exit code for success, when no check has failed.
    return failures;
}
