// What a slip of cheques or notes gives out: tables and sentences, mails and SMS, designs, and its two report books.
#include "module/banking/dialogs/cheques/slip_output.h"
#include "module/banking/dialogs/cheques/slip_report.h"
#include "module/banking/dialogs/cheques/split_print.h"
#include "module/banking/rules/cheques/paper_lists.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "platform/system/secrets.h"
#include "module/ui/mail/design_choice.h"
#include "module/ui/mail/tests/kept_output.h"
#include "module/ui/reports/result/report_form.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "suite/mail/tests/smtp_server.h"

// Texts of the questions put to the user, gathered by the prepared answers in main and emptied by
// Begin.
static QStringList notices;

static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// Slip C1: two cheques of 120001, due 100 on 1 March and 300 on 9 March 2026; the second one is in dollars.
// Slip S1: one note.
static void Begin()
{
    // The tests count mails, messages and pages from zero and read them by index, so what an
    // earlier test gave out has to go first.
    ForgetOutput(), notices.clear();
    // The name has characters that HTML must escape: the tables and mails are expected to show
    // &amp; and &lt;, the designs and books the plain signs.
    Run("update tblcasabit set cari_isim = 'Ak & <Kara>' where cari_kod = '120001'");
    // A2 differs from A1 wherever a column has two ways to be filled: it has an IBAN besides its
    // account number, an exchange difference of 20, a currency amount of 8 and another as_c.
    Run("insert into tblmcek (sube_kodu, sc_no, sc_alb_no, sc_girtrh, sc_verenk, vadetrh, yedek10, sc_yeri, sc_sondur,"
        " tutar, kurfarki, dovtip, dovtut, as_c, sc_aborclu, yeri, cek_sube, c_numara, ibanno, cekseri) values"
        " (0, 'A1', 'C1', '2026-02-01', '120001', '2026-03-01', '2026-02-01', 'P', 'B', 100, 0, 0, 0, 'A', 'Ak',"
        " 'Akbank', 'Konak', '555', null, 'S-1'),"
        " (0, 'A2', 'C1', '2026-02-01', '120001', '2026-03-09', '2026-02-01', 'C', 'B', 300, 20, 1, 8, 'C', 'Borçlu',"
        " 'Akbank', 'Konak', '556', 'TR22', 'S-2')");
    Run("insert into tblmsen (sube_kodu, sc_no, sc_alb_no, sc_girtrh, sc_verenk, vadetrh, sc_yeri, sc_sondur, tutar,"
        " as_c, sc_aborclu, yeri) values"
        " (0, 'N1', 'S1', '2026-02-01', '120001', '2026-04-01', 'P', 'B', 1250.5, 'A', 'Ak', 'İzmir')");
    Run("insert into tblkefiltra (sube_kodu, bordro_no, sc_no, kefil_isim) values (0, 'S1', 'N1', 'Kefil Kaya')");
    // Only C1 gets a header row. It has no first description, and S1 has no header at all;
    // SlipBook relies on both.
    Run("insert into tblbordromas (sube_kodu, modulno, bordrotip, bordrono, aciklama2, proje_kodu, bordrotamamlandi)"
        " values (0, 9, 2, 'C1', 'ikinci', 'P1', 'E')");
}

// ---- Lists and sentences

static QString Table(int layout, const QString& condition, double more = 0)
{
    // Sorted by SC_NO, so that the expected cells have a fixed order.
    TXQuery rows;
    rows.RecSQL("Select * From MCEK Where " + condition + " Order By SC_NO");
    THTML page;
    CekSenetHtmlTablosu(page, rows, layout, more);
    // Line breaks and the tags around the table are taken out, so that the closing sentence is the
    // end of the text and the cell pattern does not stop at a line break.
    return page.GetHtmlText().remove("\r\n").remove(QRegularExpression("</?(CENTER|TABLE)[^>]*>"));
}

static void Lists()
{
    Begin();
    // Layout 8 is expected to show X9 and ZZ twice, the second time in the place where 120001 has
    // its name.
    Run("update tblmcek set sc_verilenk = 'X9', plasiyer_kodu = 'ZZ' where sc_no = 'A2'");
    // Joins the contents of the cells with bars. The pattern wants a space after the tag name, so
    // it finds just those cells that have attributes.
    const auto cells = [](const QString& html, const char* tag) {
        QStringList found;
        const QRegularExpression cell(QString("<%1 [^>]*>(.*?)</%1>").arg(tag));
        for (const auto& match : cell.globalMatch(html))
            found += match.captured(1);
        return found.join('|');
    };
    // The extra 50 goes into the sentence and not into a row: 100 + 300 + 50 = 450.
    const QString slip = Table(3, "SC_ALB_NO = 'C1'", 50);
    CHECK(cells(slip, "TD")
        == "Ak &amp; &lt;Kara&gt;|C1|01.02.2026|1|A1|Ak|01.03.2026|/Portföyde|555|S-1|100,00|0|0,0||"
           "2|A2|Borçlu|09.03.2026|X9/Ciro edildi|556|S-2|300,00|1|8,0|");
    CHECK(slip.endsWith("2 adet çek/senet, toplam 450 TL tutarında alınmıştır."));
    const QString cancelled = Table(7, "SC_NO = 'A1'");
    CHECK(cells(cancelled, "TD") == "1|A1|Ak|01.03.2026|/Portföyde|100,00|0|0,0|");
    CHECK(cells(cancelled, "TH").contains("|Kimde/Yer|") && !cancelled.contains("alınmıştır"));
    CHECK(cells(Table(8, "SC_NO = 'A2'"), "TD")
        == "1|A2|Borçlu|120001|Ak &amp; &lt;Kara&gt;|X9|X9|ZZ|ZZ|09.03.2026|X9/Ciro edildi|300,00|1|8,0|");
    // Without rows the count is 0 and the total stays blank; either verb is accepted.
    CHECK(Table(3, "SC_NO = 'YOK'").endsWith("0 adet çek/senet, toplam  TL tutarında verilmiştir.")
        || Table(3, "SC_NO = 'YOK'").endsWith("0 adet çek/senet, toplam  TL tutarında alınmıştır."));

    TXQuery rows;
    rows.RecSQL("Select * From MCEK Where SC_ALB_NO = 'C1'");
    // The average is weighted by amount: 100 is due on day 0 and 300 eight days later, so 2400 /
    // 400 = 6 days after 1 March.
    CHECK(OrtalamaVadeMetni(rows, "Bordro").endsWith("400,00 TL,ortalama vadesi 07.03.2026"));
}

// ---- Mail and SMS

static void AddContact(const char* address, const char* phone, const QString& design, const char* password = "")
{
    // Without a design the wish stays empty, and the mail is expected to carry the built-in table.
    const QString wish =
        design.isEmpty() ? QString() : EPostaDizaynBilgileriXml({{CodeOf(disitCSAlVer), true, design, false, false}});
    // An empty password is stored as null, so that the contact counts as having none.
    Run(Sql("insert into tblcariemail (cari_kod, email, islemtipi, ceptel, smsislemtipi, dizaynbilgileri, pdfpassword)"
            " values ('120001', %1, 'F', %2, 'F', %3, nullif(%4, ''))",
        address, phone, wish, password));
}

static void Messages()
{
    Begin();
    // The first call must find no contact at all, to show that nothing goes out then.
    Run("delete from tblcariemail where cari_kod = '120001'");
    BordroBildirimleri(9, "C1");
    CHECK(mails.empty() && messages.isEmpty());
    // Three kinds of contact: no design, a design expected in the mail body, and a design expected
    // as a PDF locked with a password. All have an address but two have a phone, hence three mails
    // and two SMS.
    AddContact("a@b.example", "5320000001", {});
    AddContact("c@b.example", "", "EPOSTA");
    AddContact("d@b.example", "5320000002", "BORDRO", "gizli");
    BordroBildirimleri(9, "C1");
    CHECK(mails.size() == 3 && messages.size() == 2 && notices.isEmpty());
    CHECK(mails[0].Subject == "Çek Senet Alındı Bordrosu Bilgileri"
        && mails[0].Body.contains("<h3>Çek Alındı Bordrosu<"));
    CHECK(mails[1].Body.contains("Sayın Ak &amp; &lt;Kara&gt;") && mails[1].Body.contains("07.03.2026"));
    CHECK(attachments.size() == 1 && attachments[0].startsWith("%PDF") && attachments[0].contains("/Encrypt"));
    CHECK(messages.value(0).contains("400,00 TL"));

    // A password that cannot be read: the PDF stays here, the user is told, and the SMS go out.
    mails.clear(), messages.clear();
    // The enciphered password is cut to its first 20 characters, which makes it unreadable.
    Run(Sql("update tblcariemail set pdfpassword = %1 where email = 'd@b.example'", EncipherSecret("gizli").left(20)));
    BordroBildirimleri(9, "C1");
    // The attachments were not emptied with the mails, so the one counted here is still that of
    // the first run.
    CHECK(mails.size() == 2 && attachments.size() == 1 && notices.size() == 1 && messages.size() == 2);
}

// Through the mail library and a server: an address that is refused is told, and the others have their mail.
static void MailServer()
{
    Begin();
    Run("delete from tblcariemail where cari_kod = '120001'");
    AddContact("nobody@b.example", "", {});
    AddContact("a@b.example", "", "BORDRO", "gizli");
    // The server has to be up before the notifications are sent, and Take is asked after they have
    // gone.
    TTestSmtpServer server;
    BordroBildirimleri(9, "C1");
    const std::vector<TReceivedMail> received = server.Take();
    CHECK(received.size() == 1 && received[0].To == QStringList("a@b.example"));
    // Two parts are the text of the mail and the PDF, which must be encrypted here too.
    CHECK(!received.empty() && received[0].Parts().size() == 2 && received[0].Parts()[1].contains("/Encrypt"));
    CHECK(notices.size() == 1 && notices[0].contains("nobody@b.example"));
    // The refused address must leave the header of the slip as it was, still marked 'E'.
    CHECK(TXQuery().RecSQL("Select 1 From BORDROMAS Where BORDRONO = 'C1' And BORDROTAMAMLANDI = 'E'"));
}

// ---- Designs

static void Designs()
{
    Begin();
    CHECK(BordroDizayniVarMi());
    BordroBasimDLL(9, "C1");
    BordroBasimDLL(9, "");
    // Two calls and one page: an empty slip number prints nothing.
    CHECK(pages.size() == 1);
    // printf answers the number of characters written, so its negation is false: the check still
    // fails, but the missing words and the page are shown first.
    for (const char* words : {"ALINAN ÇEK BORDROSU", "Ak & <Kara>", "TR22", "Seri No S-2", "8,00", "Toplam 2 adet",
             "400,00 TL", "07.03.2026", "ikinci", "P1"})
        CHECK(pages.value(0).contains(words) || !std::printf("%s\n%s\n", words, qPrintable(pages.value(0))));
    const auto print = GetModuleDLLProc<TCekSenetBasim>(kChequeDesignLibrary, "CekSenetBasim");
    // The design is called directly, by table and number, because a note is printed here as a
    // single paper and not as a slip.
    CHECK(print && print(NeededSession(), kPaperDesigns, "MSEN", 1, "N1"));
    for (const char* words : {"01.04.2026", "1.250,50 TL", "BİNİKİYÜZELLİ TL ELLİ", "Kefil Kaya", "İzmir"})
        CHECK(pages.value(1).contains(words) || !std::printf("%s\n%s\n", words, qPrintable(pages.value(1))));
    CHECK_RAISES(EKorvanWarning, BordroBasimDLL(9, "YOK"));

    Run("update tblmcek set onaytipi = 'I', onaynum = 7 where sc_alb_no = 'C1'");  // who approves it can look at it
    // The slip found by its approval number must give the very page that its own number gave; a
    // number that no slip has answers false.
    CHECK(OnayBordrosuGoster(7) && pages.size() == 3 && pages[2] == pages[0]);
    CHECK(!OnayBordrosuGoster(8));
    // The table is passed as text, and one that is more than a name is answered with a warning.
    CHECK_RAISES(EKorvanWarning, print(NeededSession(), kPaperDesigns, "KULLANP; --", 1, "N1"));
}

// ---- Report books

template <class Form> static Form& Opened()
{
    // Takes the first open form of the wanted type and throws if there is none, so callers can use
    // the reference without a check.
    for (TForm* form : Screen().Forms())
        if (auto* wanted = dynamic_cast<Form*>(form))
            return *wanted;
    throw std::runtime_error("no such form");
}

// Runs what the user sees, on the screen, and answers the book: a row a line, page breaks as "---".
static QStringList BookOf(TOnSorguForm& form)
{
    form.EkranYazici->SetItemIndex(0);
    form.Event([&] { form.RaporBtn1->Click(); });
    TRaporForm& result = Opened<TRaporForm>();
    // The report is still being made when the form appears, so the book is not read before this
    // returns.
    result.WaitForReport();
    IRaporBook& book = *result.RaporBook;
    QStringList rows;
    // Rows and columns count from 1, and the last one is included.
    for (int row = 1; row <= book.LastRow(); row++) {
        QStringList cells;
        for (int col = 1; col <= book.GetLastColOfRow(row); col++)
            cells += book.GetFormatedTextRC(row, col).trimmed();
        // The mark goes in before the row that has the break, so the line after "---" is the first
        // of the new page.
        if (book.Current().rowBreaks.contains(row))
            rows += "---";
        rows += cells.join('|');
    }
    // The book is reached through the result form, so its text is copied before this. With the
    // form gone, the next search cannot find an old report.
    result.Free();
    return rows;
}

static void ExpectRows(const QStringList& rows, const QStringList& expected)
{
    // Looks for the rows anywhere in the book, without regard to order or to further rows. A
    // missing one counts as a failure and prints the book.
    for (const QString& row : expected)
        if (!rows.contains(row))
            std::printf("no \"%s\" in\n%s\n", qPrintable(row), qPrintable(rows.join('\n'))), failures++;
}

static void SlipBook()
{
    BordroDokumuAc(9, "C1", true);
    auto& form = Opened<Tbordro_form>();
    // The header has no first description, so the form proposes its own sentence, while the second
    // one is read from the header.
    CHECK(form.aciklama1->Text().startsWith("Yukarıda dökümü") && form.aciklama2->Text() == "ikinci");
    form.aciklama1->SetText("birinci");
    // With the exchange difference A2 counts as 300 + 20 = 320, which gives a rate of 320 / 8 = 40
    // and a total of 420.
    form.cbKurFDahil->SetChecked(true);
    form.LandScape->SetItemIndex(1);
    form.TaslakCB->SetChecked(false);
    // The account column shows the IBAN where there is one, so A2 has TR22 and A1 its number 555.
    // The average of 34 days is counted from the entry on 1 February, which leads to 7 March.
    ExpectRows(BookOf(form),
        {"Cari Kodu : 120001", "Cari İsmi : Ak & <Kara>", "Bordro No : C1",
            "Çek No|Vade Tarihi|Verenin Adı|Asıl Borçlu|Yeri|Çekin Şubesi|Hesap No|Seri No|Tutar|Döviz Tipi|Kur|"
            "Döviz Tutarı|Keşideci",
            "A1|01.03.2026|Ak & <Kara>|Ak|Akbank|Konak|555|S-1|100,00|0|0,0000|0,00|",
            "A2|09.03.2026|Ak & <Kara>|Borçlu|Akbank|Konak|TR22|S-2|320,00|1|40,0000|8,00|Ak & <Kara>",
            "||||||||420,00|||8,00", "Yukarıda dökümü bulunan toplam 2 adet çek",
            // 28 days for 100 and 36 for 320: 34,1
            "Ortalama gün:  34", "Ortalama vade:  07.03.2026", "Yalnız DÖRTYÜZYİRMİ TL", "birinci", "ikinci"});
    TXQuery header;
    header.RecSQL("Select ACIKLAMA1, PROJE_KODU, BORDROTAMAMLANDI From BORDROMAS Where BORDRONO = 'C1'");
    // The text typed in the form is saved in the header, and the project and the completion mark
    // must survive that.
    CHECK(header.Fields(0).AsString() == "birinci" && header.Fields(1).AsString() == "P1"
        && header.Fields(2).AsString() == "E");

    BordroDokumuAc(7, "S1", false);
    auto& notes = Opened<Tbordro_form>();
    CHECK(!notes.aciklama1->Enabled());
    // Leaves out the column of the giver's name, so the debtor follows the due date directly.
    notes.cbVerenAdiBas->SetChecked(false);
    ExpectRows(BookOf(notes), {"N1|01.04.2026|Ak|İzmir||1.250,50|0|0,0000|0,00", "Yalnız BİNİKİYÜZELLİ TL ELLİ Kr"});
    // Opened with false, the book must not make a header for a slip that has none.
    CHECK(!header.RecSQL("Select 1 From BORDROMAS Where BORDRONO = 'S1'"));
}

static void PartsBook()
{
    // The parts add up to the 400 of the slip. The first names A2, and the second, without a
    // number, is expected to get the remaining A1. The amounts printed are those of the parts, 150
    // and 250, not the 300 and 100 of the cheques.
    ParcalamaBas(9, "C1", {{.CariKod = "120002", .Tutar = 150, .CekSenNo = "A2"}, {.CariKod = "YOK", .Tutar = 250}});
    auto& form = Opened<Tparcabas_form>();
    CHECK(form.TaslakCB->Checked());
    const QStringList rows = BookOf(form);
    ExpectRows(rows,
        {"Cari Kodu : 120002", "Cari İsmi : Deneme Ticaret Ltd. Şti.", "A2|09.03.2026|Borçlu|Akbank|556|S-2|150,00",
            "Yalnız YÜZELLİ TL", "Cari İsmi :", "A1|01.03.2026|Ak|Akbank|555|S-1|250,00"});
    // One break parts the two customers, and a code without a card still gets its page, with an
    // empty name.
    CHECK(rows.count("---") == 1 && rows.value(rows.indexOf("---") + 1) == "Cari Kodu : YOK");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Run("update tblparam set epostavar = 'E', smsacik = 'E', yedek11 = 'E'");
    // The session was opened before the update, so the remembered parameters are dropped and read
    // again; otherwise mail and SMS would go by the old settings.
    ForgetParamQueries();
    NeededSession().ParamDoldur();
    // Answers OK to each question and notes its text, so no test waits for a user.
    const TPreparedAnswers user({.Question = [](const QString& text, int) {
        notices += text;
        return mrOk;
    }});
    {
        // Comes before KeepOutput because this test needs mails that really reach a server, while
        // the others read them from the kept lists.
        const db::TestCase undone(database);
        MailServer();
    }
    KeepOutput();
    for (const auto& test : {Lists, Messages, Designs}) {
        const db::TestCase undone(database);
        test();
    }
    Begin();  // a report reads in a connection of its own
    // The two books share the rows of the Begin above and do not call it themselves.
    SlipBook();
    PartsBook();
    return failures;
}
