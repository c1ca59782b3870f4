// From saving an invoice to the server's door: who gets what, consent, servers that fail, and approvals.
#include "module/core/settings/special_params.h"
#include "module/core/settings/param_rows.h"
#include "module/core/session/login.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/programs.h"
#include "module/ui/mail/consent.h"
#include "module/ui/mail/design_choice.h"
#include "module/ui/mail/html_page.h"
#include "module/ui/approval/approval_mail.h"
#include "platform/database/test_database.h"
#include "platform/system/files.h"
#include "platform/system/registry.h"
#include "platform/system/secrets.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/questions.h"
#include "suite/mail/tests/smtp_server.h"
#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

// The text of the last box, kept by the answers in main, for tests that check what the user is
// told.
static QString told;
static void Run(const QString& sql) { Database().run(sql.toStdString()); }
static QString Log()
{
    return Value("select string_agg(kime||' '||gonderimdurum, ', ' order by inckeyno) from tblepostalog");
}

// A wrong password makes pdftotext write nothing to its output, so an empty text shows that the
// file is protected.
static QString TextOfPdf(const QByteArray& pdf, const QString& password)
{
    const QString file = NewAttachmentPath("read.pdf");
    WriteWholeFile(file, pdf);
    QProcess reader;
    reader.start("pdftotext", {"-upw", password, file, "-"});
    reader.waitForFinished(-1);
    return reader.readAllStandardOutput();
}

// Saving one invoice mails two contacts and a user of the company, and leaves out a third contact
// who has refused mails.
static void SavedInvoice()
{
    TTestSmtpServer server;
    Run("update tblcariemail set pdfpassword='gizli' where dizaynbilgileri is not null");
    Run("insert into tblcariemail (cari_kod, email, islemtipi) values ('120001', 'info@musteri.example', 'Z')");
    Run("insert into kvkkparam (epostaizin, epostauyari) values ('E', 'E')");
    // The refusal is in capitals and the contact in small letters; they must be taken for the same
    // address.
    Run("insert into iletisimgonderikontrol (email_telno, izin_tipi, izin_durumu) values ('INFO@MUSTERI.EXAMPLE', 'E', "
        "'Y')");
    // The empty entry and user 99 must bring no mail; only user 1 gets one.
    Run("insert into tblkulemail (sube_kodu, islemtipi, emailkulid) values (0, '43', '1;;99')");
    // Settings already read would hide the rows just written.
    ForgetParamQueries();
    TSampleDocument d;
    d.First();
    // Markup in a field, to see that the notice shows it as text.
    d.fat.Ust.Aciklama = "<b>&";
    CHECK(d.Save() || d.Tell());
    // Four rows but three mails: the address without consent is logged as not sent, and the user
    // is told of it.
    CHECK(Log()
        == "satinalma@musteri.example 1, muhasebe@musteri.example 1, info@musteri.example 0, demo@demo.example 1");
    CHECK(told.contains("info@musteri.example"));
    const auto mails = server.Take();
    // Part 0 is the body and part 1 the attachment; value() gives an empty one where there is
    // none, so the check fails without a crash.
    const QByteArray asPrinted = mails.at(0).Parts().value(1);  // he names no design
    CHECK(mails.size() == 3 && TextOfPdf(asPrinted, "gizli").contains("2.584,00"));
    const QString body = mails.at(2).Parts().value(0);  // a notice for the company's own user
    CHECK(body.contains("Demo Müşteri A.Ş.") && body.contains("2.584,00") && body.contains("&lt;b&gt;&amp;"));
    Expect("others read it, too", "select max(pdfpassword) from tblcariemail where cari_kod='120001'", "gizli");
    // An enciphered password is understood as well, and the lookup puts it back into the table in
    // readable form.
    Run("update tblcariemail set pdfpassword = '" + EncipherSecret("gizli") + "' where pdfpassword is not null");
    CHECK(GetCariPdfPassword("120001") == "gizli");
    Expect("given back", "select max(pdfpassword) from tblcariemail where cari_kod='120001'", "gizli");
    const QByteArray pdf = mails.at(1).Parts().value(1);
    CHECK(mails.at(1).Text.contains("filename=\"A00000000000001NoluBelge.pdf\""));
    // Closed without the password, open with it, and without the mark of an unsaved document, so
    // the PDF was made from the saved invoice.
    CHECK(TextOfPdf(pdf, "").isEmpty() && TextOfPdf(pdf, "gizli").contains("2.584,00")
        && !TextOfPdf(pdf, "gizli").contains("KAYDEDİLMEMİŞ"));
    Expect("subject", "select konu from tblepostalog where kime like 'demo%'",
        "Satış Faturası / A00000000000001 / Demo Müşteri A.Ş. [Yeni]");
    Expect("a mail is no print", "select count(*) from tbldznbasimlog", "0");
}

static void AskedDesign()
{
    TTestSmtpServer server;
    // All contacts get the same row, which makes the program ask for the design.
    Database().run("update tblcariemail set dizaynbilgileri=$1",
        {EPostaDizaynBilgileriXml({{"T", true, "FATURA", true}}).toStdString()});
    int asked = 0;
    const TPreparedAnswers answers(
        {.Form = [&](TForm& form) {  // another design for the first contact, none for the second
            static_cast<TWinControl*>(form.FindComponent("neIsim"))->SetText("MEKTUP");
            // The first window is confirmed and the second cancelled, as asked goes from 0 to 1 in
            // between. One mail is left, with the chosen design's text in its body.
            static_cast<TControl*>(form.FindComponent(asked++ ? "btnIptal" : "btnTamam"))->Click();
            return true;
        }});
    TSampleDocument d;
    d.First();
    CHECK(d.Save() && asked == 2);
    const auto mails = server.Take();
    CHECK(mails.size() == 1 && mails.at(0).Parts().value(0).contains("Ödenecek tutar: 2.584,00 TL"));
}

// The invoice is saved, but no mail goes out, not even without the attachment: a file that can't
// get the password must not be sent open.
static void PdfThatCannotBeProtected()
{
    TTestSmtpServer server;
    Run("update tblcariemail set pdfpassword='gizli', ekdosyaislemtipi='T'");
    // The key joins 1, the invoice's number and the customer's code. The file is named as a PDF
    // but holds plain text, so it can't take a password.
    Run("insert into tblevrak (tablotipi, kod, dosyaadi, bilgi) values (11, '1A00000000000001120001', 'ek.pdf', 'no "
        "PDF')");
    TSampleDocument d;
    d.First();
    CHECK(d.Save() && server.Take().empty() && d.errors.Mesajlar().back().Aciklama.contains("PDF"));
    CHECK(Log() == "satinalma@musteri.example 0, muhasebe@musteri.example 0");
}

static void FailingServers()
{
    TTestSmtpServer server;
    // The first address is good, the second is refused by the server and the third is no address.
    // The line break in the subject must not start a header of its own.
    CHECK(!SendEPosta(
        {.To = "a@x.example;nobody@x.example;b@x.example>\r\nDATA", .Subject = "Ş\r\nBcc: c@x.example", .Body = "x"}));
    const auto mails = server.Take();
    CHECK(mails.size() == 1 && mails[0].To == QStringList("a@x.example") && !mails[0].Text.contains("Bcc"));
    CHECK(Log().endsWith("nobody@x.example 0, a@x.example 1") && told.contains("550 no such user"));

    // Leaves the last check of this test with just the four failures that follow.
    Run("delete from tblepostalog");
    server.Mood = TTestSmtpServer::CutsOff;
    // The server has the text but never confirmed it, so the mail counts as not sent although Take
    // finds it.
    CHECK(
        !SendEPosta({.To = "cut@x.example", .Body = "x"}) && server.Take().size() == 1 && told.contains("onaylamadı"));
    server.Mood = TTestSmtpServer::Working;
    // 0 demands STARTTLS, so the sending must fail rather than go on in the clear.
    Run("update tblparam set smtpguvenlik=0");  // it offers no TLS
    CHECK(!SendEPosta({.To = "plain@x.example", .Body = "x"}) && server.Take().empty());
    server.Mood = TTestSmtpServer::Silent;
    // Otherwise the silent server would hold the test for the usual 60 seconds.
    SetMachineSetting("mail/timeout", "1");
    CHECK(!SendEPosta({.To = "silent@x.example", .Body = "x"}));
    SetMachineSetting("mail/timeout", "");
    Run("update tblparam set smtpport=1");
    CHECK(!SendEPosta({.To = "down@x.example", .Body = "x"}));
    CHECK(Log() == "cut@x.example 0, plain@x.example 0, silent@x.example 0, down@x.example 0");
}

// Fills in the mail server's form, tries it twice and looks at what was stored.
static void SettingsForm()
{
    const ProgramScope program(1, 961);
    TComponent* owner = TForm::New<TForm>(nullptr, "Owner");
    TForm* form = std::ranges::find(ProgramTable(), 961, &TProgramRow::program)->open(*owner);
    const auto field = [&](const char* name) { return static_cast<TWinControl*>(form->FindComponent(name)); };
    TTestSmtpServer server;
    field("Sunucu")->SetText("127.0.0.1");
    field("Port")->SetText(Value("select smtpport::text from param"));
    // Item 2 is None, as the test server has no TLS.
    static_cast<TRadioGroup*>(field("Guvenlik"))->SetItemIndex(2);
    field("Parola")->SetText("çok gizli");
    field("Dene")->Click();
    // After the first try the field no longer holds the real password, so the second succeeds only
    // if the stored one is used and the field's filling isn't taken for a new one.
    field("Dene")->Click();  // with the password that it does not show
    CHECK(server.Take().size() == 2 && !field("Parola")->Text().contains("gizli"));
    CHECK(DecipherSecret(Value("select smtpsifre from param")) == "çok gizli");
    owner->Free();
}

// V is consent and Y refusal, in either case of letter, between two dates. both@x has one of each,
// and the refusal wins. İNFO@X must match info@x, and the T row must not touch e-mail.
static void Consent()
{
    Run("insert into iletisimgonderikontrol (izin_tipi, email_telno, izin_durumu, baslangic_tarihi, bitis_tarihi) "
        "values"
        " ('E', 'yes@x;both@x', 'V', '2000-01-01', '2999-01-01'), ('E', 'BOTH@X', 'y', '2000-01-01', '2999-01-01'),"
        " ('E', 'expired@x', 'V', '2000-01-01', '2001-01-01'), ('E', 'once@x', 'Y', '2000-01-01', '2001-01-01'),"
        " ('E', 'İNFO@X', 'Y', '2000-01-01', '2999-01-01'), ('T', 'new@x', 'Y', '2000-01-01', '2999-01-01')");
    // If consent is needed, only yes@x is left. If not, once@x returns because its refusal has run
    // out, and new@x because it has no e-mail row; expired@x stays out either way, as its consent
    // has run out.
    for (const bool needed : {false, true}) {
        TIletisimIzinKontrol check(tipEposta, "yes@x;both@x;expired@x;once@x;info@x", "new@x; yes@x", needed);
        check.GetKontrolSonuc();
        CHECK(check.NewAdressStr == (needed ? "yes@x" : "yes@x;once@x")
            && check.NewCCAdressStr == (needed ? "yes@x" : "new@x;yes@x"));
    }
}

// A contact with tip_update 'E' is passed over, and an e-mail contact isn't offered for SMS.
static void ContactsAndLinks()
{
    Run("insert into tblcariemail (cari_kod, email, islemtipi, tip_update) values ('120002', 'old@x', 'C', null), "
        "('320001', 'new@x', 'C', 'E')");
    CHECK(GetCariEmailAddresses("120002", disitSatFatura).ToAdr == "old@x"
        && GetCariEmailAddresses("320001", disitSatFatura).ToAdr.isEmpty());
    CHECK(GetCariEmailAddresses("120002", disitSatFatura, tipSMS).ToAdr.isEmpty());
    THTML page;
    page.Txt("<a www.x.org/\"y WWW. z", true);
    CHECK(page.GetHtmlText() == "&lt;a <A href=\"http://www.x.org/&quot;y\">www.x.org/&quot;y</A>  WWW. z");
}

// A path of three steps: user 71, then 72, then 73 and 74 together. Row 72 is acted on twice, so
// the mails must go forward and back from the middle.
static void Approvals()
{
    TSampleDocument d;
    d.First();
    CHECK(d.Save());
    TTestSmtpServer server;
    Run("update tblfatuirs set onaynum=7");
    Run("insert into tblkullanp (kullanici_no, sube_kodu, kullanici_isim, email) select n, 0, 'K'||n, n||'@x.example' "
        "from generate_series(71,74) n");
    Run("insert into tblworkpath (sube_kodu, pathkodu, dznkod) select 0, 'P', dizaynno from tbldizaynsabit where "
        "dizayntipi=1 and dznadi='FATURA'");
    Run("insert into tblworkpathtra (sube_kodu, pathkodu, sira, kullanicino) values (0,'P',1,71), (0,'P',2,72), "
        "(0,'P',3,73), (0,'P',3,74)");
    // The row's key is the user's number, so Row = 72 below means the second step. The note holds
    // markup that must arrive escaped.
    Run("insert into tblworkflowtra (inckeyno, sube_kodu, pathkodu, onaynumarasi, modulno, programno, durumu, "
        "kullanicino, kapkullanicino, aciklama)"
        " select n, 0, 'P', 7, 1, 1, case n when 72 then 'O' else 'B' end, n, 72, '<i>' from generate_series(71,74) n");
    // Approval goes on to the third step, one mail to both users; the rejection after it goes to
    // 71, who came before.
    SendWorkflowApprovalMail({.Row = 72, .ProcessType = wfProOnay, .EmailType = wfmailDefine, .EmailReceiver = 3});
    SendWorkflowApprovalMail(
        {.Row = 72, .ProcessType = wfProRed, .EmailType = wfmailPreEveryone, .OnlineLink = [](int) {
             return TApprovalLink{"https://a/?x=1&y", "https://r"};
         }});
    CHECK(Log() == "73@x.example;74@x.example 1, 71@x.example 1");
    const auto mails = server.Take();
    // The document comes along without a password.
    CHECK(mails.at(0).Parts().value(0).contains("&lt;i&gt;")
        && TextOfPdf(mails.at(0).Parts().value(1), "").contains("2.584,00"));
    // The & of the link must be escaped within the attribute.
    CHECK(mails.at(1).Parts().value(0).contains("href=\"https://a/?x=1&amp;y\""));
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const db::TestDatabase database;
    const QTemporaryDir settings;
    // Set before the login, so that settings are read from and written to a folder of this run
    // alone.
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Answers every box with OK and keeps its text in told.
    const TPreparedAnswers answers({.Question = [](const QString& text, int) { return told = text, mrOk; }});
    for (const auto& test : {SavedInvoice, AskedDesign, PdfThatCannotBeProtected, FailingServers, SettingsForm, Consent,
             ContactsAndLinks, Approvals}) {
        const db::TestCase undone(database);
        // The test before may have changed settings, so both the remembered queries and the
        // session's parameters are read again from the tables.
        ForgetParamQueries();
        session->ParamDoldur();
        const int before = failures;
        test();
        // The log and the last box are printed only when this test added failures.
        if (failures > before)
            std::printf("log: %s\ntold: %s\n", qPrintable(Log()), qPrintable(told));
    }
    return failures;
}
