// What is printed, mailed and merged of stored transfers.
#include "module/banking/dialogs/transfer_print/print_dialogs.h"
#include "module/banking/engine/transfer_print/mail_merge.h"
#include "module/banking/engine/transfer_print/transfer_instructions.h"
#include "module/banking/engine/transfer_print/transfer_notices.h"
#include "module/banking/engine/transfer_print/transfer_print.h"
#include "module/banking/rules/accounts/bank_accounts.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/ui/mail/design_choice.h"
#include "module/ui/mail/tests/kept_output.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/word_merge.h"
#include "platform/ui/questions.h"
#include <QDir>
#include <QRegularExpression>

static const TTransferList outgoing{dtCariHvl, "GAR-TL", 'A'};
static const QString sample = QDir(SuiteFolder()).filePath("templates/talimat.docx");

// Runs before each test. The order at the end matters: the settings are written, the kept queries
// are dropped, and only then is the session filled again, or it would go on with the old mail and
// SMS switches.
static void Begin()
{
    ForgetOutput();
    // H1 stands alone. H2 and H3 are a pair: each names the other in tersreferansno, and H3 has
    // terskayit 'E'. H4 is the one in foreign money: its doviz of 1 gives 1 * 100.5 = 100.5, while
    // the others get 0. All four share receipt D1 and the charge 12.5.
    Database().run(
        "insert into tblbnklogtra (referansno, sube_kodu, islemtipi, yertipi, korheskodu, ba, bnkoptarih, "
        "effektiftarih,"
        " dekontno, tutar, karsiheskod, karsibankakodu, karsisubekodu, karsibankahesno, karsiibanno, terskayit,"
        " tersreferansno, gelgidtutar, doviztipi, doviztutar)"
        " select no, 0, 0, 0, hesap, ba, gun::date, gun::date, 'D1', tutar, cari, '0046', '00012', '880123', 'TR23', "
        "ters,"
        " es, 12.5, doviz, doviz * 100.5 from (values"
        " ('H1', 'GAR-TL', 'A', '2026-03-05', 1234.56, '120001', 'H', null, 0),"
        " ('H2', 'GAR-TL', 'A', '2026-03-06', 100, '320001', 'H', 'H3', 0),"
        " ('H3', 'GAR-TL', 'B', '2026-03-06', 100, '320001', 'E', 'H2', 0),"
        " ('H4', 'GAR-USD', 'B', '2026-03-06', 4020, '120001', 'H', null, 1)) t(no, hesap, ba, gun, tutar, cari, ters, "
        "es, doviz)");
    Database().run("update tblparam set epostavar='E', smsacik='E'");
    ForgetParamQueries();
    NeededSession().ParamDoldur();
}

// Paragraphs are parted by "|", sections by "#".
static QString TextOf(const QString& document)
{
    // Paragraph ends and breaks become marks before the tags are stripped, since nothing would be
    // left of them afterwards. The section tag keeps a "<" behind its "#", so that the rest of it
    // still goes as a tag.
    QString xml = QString::fromUtf8(ReadZipMember(document, "word/document.xml"));
    xml.replace("</w:p>", "|").replace("<w:br/>", "\n").replace("<w:sectPr", "#<");
    return xml.remove(QRegularExpression("<[^>]*>")).trimmed();
}

static void Printed()
{
    HavaleEftBasimCagir("H1");
    // printf answers the number of characters written, so its negation is false: a missing word is
    // shown and the check still fails. The 12,50 is the charge from gelgidtutar.
    for (const char* words : {"GÖNDERİLEN HAVALE", "Demo Müşteri", "Akbank", "TR65000620", "1.234,56", "12,50"})
        CHECK(pages.value(0).contains(words) || !std::printf("%s\n", words));
    pages.clear();
    HavaleEftBasimCagir(outgoing, {"D1", DateOf(2026, 3, 6)});
    // Of Begin's records H3 alone has terskayit 'E', so the second page is its own: the list asks
    // for ba 'A', yet the reverse record with 'B' is printed along.
    CHECK(pages.size() == 2 && !pages[0].contains("TERS KAYIT") && pages[1].contains("TERS KAYIT"));
    HavaleEftBasimCagir(outgoing, {});
    CHECK(pages.size() == 2);

    pages.clear();
    // V1 names IS-TL as its counterpart but gives no bank, number or IBAN. Those looked for below
    // must therefore come from that account itself, through the O_ columns in TransferFields.
    Database().run("insert into tblbnklogtra (referansno, sube_kodu, islemtipi, korheskodu, ba, tutar, karsiheskod)"
                   " values ('V1', 0, 2, 'GAR-TL', 'A', 50, 'IS-TL')");
    HavaleEftBasimCagir("V1");
    CHECK(pages.value(0).contains("VİRMAN") && pages.value(0).contains("1042001")
        && pages.value(0).contains("TR020006400000000001042001"));
}

static void Mailed()
{
    // The first address has no design and gets the standard text; the second has a design and a
    // password. Hence two mails but a single attachment, which is encrypted.
    const QString designed = EPostaDizaynBilgileriXml({{CodeOf(disitCariHvl), true, "HAVALE", false, false}});
    Database().run("insert into tblcariemail (cari_kod, email, islemtipi, dizaynbilgileri, pdfpassword) values"
                   " ('120001', 'a@b.example', 'Z', null, null), ('120001', 'c@b.example', 'Z', $1, 'gizli')",
        {designed.toStdString()});
    HavaleEftDizaynYazdir("H1");
    CHECK(mails.size() == 2 && mails[0].Subject == "Havale-Eft Bilgileri" && mails[0].Body.contains("1.234,56"));
    CHECK(attachments.size() == 1 && attachments[0].contains("/Encrypt"));
}

static void Told()
{
    Database().run("insert into tblkulemail (sube_kodu, islemtipi, emailkulid) values (0, $1, '1'), (0, $2, '1')",
        {CodeOf(icitBnkTersIslem).toStdString(), CodeOf(icitBnkHavaleIptal).toStdString()});
    ForgetParamQueries();
    AnnounceReversal(ReadTransferNotice("H3", "Havale"));
    AnnounceReversal(ReadTransferNotice("YOK", "Havale"));
    const TTransferNotice notice = ReadTransferNotice("H1", "Havale");
    // The first round ends without a commit, so its announcement is dropped; the second commits
    // and sends it. Both rounds check before that point, when the one mail is still that of H3's
    // reversal.
    for (const bool committed : {false, true}) {
        db::Transaction cancelling(Database());
        AnnounceCancellation(notice);
        CHECK(mails.size() == 1);
        if (committed)
            cancelling.commit();
    }
    CHECK(mails.size() == 2 && mails[0].Subject == "Havale [Ters İşlem]" && mails[1].Subject == "Havale [İptal]");
    CHECK(notice.Details.size() == 8 && notice.Details[7].second == "1.235");

    Database().run("insert into tblcariemail (cari_kod, ceptel, smsislemtipi) values ('120001', '5320000001', 'Z'),"
                   " ('320001', '5320000002', 'Z')");
    // H2 and H3 name each other as reverse and are passed over, which leaves two messages. H1 is
    // outgoing and names the customer's bank; H4 has ba 'B' and names our own account, with the
    // foreign 100.5 in place of 4020.
    for (const char* number : {"H1", "H2", "H3", "H4"})
        HavaleSmsGonder(number);
    CHECK(messages.size() == 2 && messages[0].endsWith("Akbank, Konak, 880123, IBAN : TR23, 05.03.2026 1.234,56 TL"));
    CHECK(messages.value(1).contains("Kadıköy, 9090001, IBAN : TR220006200000000009090001, 06.03.2026 100,5 "));
}

static void Instructions()
{
    const ProgramScope program(37, 13);
    Database().run("update tblbnkparamgenel set yedek4='E'");
    ForgetParamQueries();
    const QStringList beside = QFileInfo(sample).dir().entryList();
    // H3 shares the receipt but stays out of the order: 1234.56 + 100 = 1334.56. The closing words
    // are counted once, so both transfers stand in one letter.
    const QString several = TextOf(TalimatBasim(sample, outgoing, {"D1"}));
    CHECK(several.contains(
        "|1|Demo Müşteri A.Ş.|Akbank Konak|TR23|1.234,56|2|Örnek Tedarik A.Ş.|Akbank Konak|TR23|100,00|"
        "|Toplam (TL)|||1.334,56|"));
    CHECK(several.count("Saygılarımızla") == 1 && !several.contains("«"));
    CHECK(TextOf(TalimatBasim(sample, "H2")).contains("|100,00||Toplam (TL)|||100,00|"));
    CHECK(TalimatBasim(sample, outgoing, {"D2"}).isEmpty());

    // An order names the money of the account that it is paid from.
    const QString inDollars = QDir(SuiteFolder()).filePath("templates/talimat_doviz.docx");
    CHECK(TextOf(TalimatBasim(inDollars, "H4")).contains("|100,50||Toplam (USD)|||100,50|"));
    // Each template is paired with an account in the other money. The refusal must name the money
    // of the account: USD for H4, TL for H1.
    for (const auto& [file, number] : {std::pair(sample, "H4"), {inDollars, "H1"}}) {
        QString why;
        try {
            TalimatBasim(file, number);
        } catch (const EKorvanWarning& refusal) {
            why = QString::fromUtf8(refusal.what());
        }
        CHECK(why.contains(number == QString("H4") ? "USD" : "TL"));
    }
    CHECK(QFileInfo(sample).dir().entryList() == beside);

    QStringList steps;
    const TPreparedAnswers user({.Form = [&](TForm& form) {
        auto& dialog = dynamic_cast<TfrmBnkTalBas&>(form);
        // No record has receipt D9, so the focus goes to the receipt field. The next two files are
        // refused at the template field, and the last pair is accepted. After a refused click the
        // focused control tells which check stopped it.
        for (const auto& [receipt, file] :
            {std::pair<QString, QString>("D9", sample), {"D1", "talimat.doc"}, {"D1", "/yok.doc"}, {"D1", sample}}) {
            dialog.DekontNo->SetText(receipt);
            dialog.Sablon->SetText(file);
            dialog.Click(*dialog.Tamam);
            steps += dialog.ModalResult == mrOk ? "OK" : dialog.ActiveControl()->Name();
        }
        return true;
    }});
    MergeChosenInstructions(nullptr, outgoing, {"D1", DateOf(2026, 3, 5)});
    CHECK(steps.join(' ') == "DekontNo Sablon Sablon OK");
    CHECK(GetBankaSablon(37, 13, true) == sample && GetBankaSablon(37, 13, false).isEmpty());
    // The log key is that of the last record merged. The D1 list ended with H2, and H2 was merged
    // once by itself, which makes two; the merge from the dialog is for 5 March, the day of H1,
    // and adds none.
    CHECK(Database().run("select 1 from tbldznbasimlog where dizayntipi=1000 and anahtar='<NO>H2</NO>'")->rows() == 2);
}

static void Templates()
{
    // Puts the body into a copy of the sample and merges two records into it. The column list has
    // blanks and a trailing semicolon, and "AD" is set where " Ad " was declared, so names must
    // match regardless of blanks and case. The second value looks like a field itself and must
    // come out unchanged.
    const auto merged = [](const QByteArray& body) {
        const QString file = NewTempFile("sablon.docx");
        WriteWholeFile(file, ReadWholeFile(sample));
        WriteZipMember(file, "word/document.xml",
            R"(<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body><w:p>)" + body
                + "</w:p></w:body></w:document>");
        TMailMerge merge;
        merge.SetColumns(" Ad ;Tutar;");
        for (const char* name : {"A & <B>", "«Tutar»\r\nC"}) {
            merge.Append();
            merge.SetFieldValue("AD", name);
        }
        merge.SetDocumentName(file);
        merge.OnlyOneCopy = true;
        merge.Merge();
        return TextOf(merge.WordDocument());
    };
    const auto mark = [](const QByteArray& kind) {
        return R"(<w:r><w:fldChar w:fldCharType=")" + kind + R"("/></w:r>)";
    };
    const QByteArray asWordWritesIt = mark("begin") + "<w:r><w:instrText> MERGE</w:instrText></w:r>"
        + R"(<w:r><w:instrText>FIELD "ad" \* MERGEFORMAT</w:instrText></w:r>)" + mark("separate")
        + "<w:r><w:t>eski</w:t></w:r>" + mark("end");
    // Neither body has a section of its own, so each "#" is put in by the merge, one for each
    // record. The \r\n inside the value comes out as a single break.
    for (const QByteArray& body : {asWordWritesIt, QByteArray("<w:r><w:t>« Ad »</w:t></w:r>")})
        CHECK(merged(body) == "A &amp; &lt;B&gt;|#|«Tutar»\nC|#" || !std::printf("%s\n", qPrintable(merged(body))));
    CHECK_RAISES(EMailMergeError, merged("<w:r><w:t>«Yok»</w:t></w:r>"));
    CHECK_RAISES(EKorvanWarning, merged("<w:r>"));
    CHECK_RAISES(EKorvanWarning, merged(QByteArray("<w:r/>").repeated(11'000'000)));
    // Texts inside texts, which Word never writes.
    CHECK(merged("<w:r><w:t>«Ad»<w:r><w:t>«Tutar»</w:t></w:r></w:t></w:r>").startsWith("A &amp; &lt;B&gt;|"));
    QByteArray nested = asWordWritesIt;
    nested.replace("eski", mark("end") + "<w:r><w:t>iç</w:t></w:r>");
    CHECK(merged(nested).startsWith("A &amp; &lt;B&gt;|"));
    CHECK_RAISES(EMailMergeError, TMailMerge().Append());
    CHECK_RAISES(EMailMergeError, TMailMerge().SetFieldValue("Ad", ""));
    CHECK_RAISES(EMailMergeError, TMailMerge().SetDocumentName("talimat.docx"));
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    KeepOutput();
    for (const auto& test : {Printed, Mailed, Told, Instructions, Templates}) {
        // Begin inserts H1 to H4 again before each test, so what the test before it stored must be
        // gone by then. That is why this object is made anew in each round and ends with it.
        const db::TestCase undone(database);
        Begin();
        test();
    }
    return failures;
}
