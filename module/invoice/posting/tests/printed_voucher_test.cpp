// Vouchers on paper: who prints them, what stands on a sheet, and sums from one sheet to the next.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/ledger/printed_voucher.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/form.h"
#include "platform/ui/questions.h"

// Posts lines to the ledger of a test database, lays the resulting voucher out on pages and
// compares the text of the sheets, then checks whether a saved sale opens the print form. Settings
// has to run first, since posting and printing go by the company's parameters; Post then returns
// the key by which PrintedVoucher finds the voucher, and Sheets reduces its pages to lines of
// text. The tests share one login and add to one count of failures, which is the exit code.
static void Settings(const char* set)
{
    TXQuery q;
    // Both switches are set before the caller's own text, so that this text can override them, as
    // the case with muhenteg=0 does.
    q.Execute("update tblparam set muhenteg=1, muhcevrimici=1");
    q.Execute(QString("update tblparam set ") + set);
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
}

static Enteg_rec Line(const char* account, double amount, const char* text, int currency = 0)
{
    Enteg_rec line;
    line.MGecDK = "CB";
    line.Kod = account;
    line.Aciklama = text;
    line.Tutar = amount;
    line.Tarih = line.EvrakTarihi = line.Belge_Tarih = DateOf(2026, 3, 5);
    line.Belge_No = "SAT000000000012";
    line.EntegrefKey = "0111";
    line.KayitTipi = 1;
    line.Doviz_Tipi = uint8_t(currency);
    // The foreign amount assumes a rate of 40 and carries no sign: 1234.56 gives 30.864. Without a
    // currency it is 0.
    line.DovTut = currency ? std::fabs(amount) / 40 : 0;
    return line;
}

static TFisNo Post(const std::vector<Enteg_rec>& lines)
{
    const auto provider = createARProvider();
    for (const Enteg_rec& line : lines)
        provider->AddToAccList(line);
    // The lines are collected first and written together here. The number is read afterwards, when
    // the voucher has got one.
    provider->ProcessNewRecord("0");
    return {provider->FPrintYilKodu, provider->FPrintAyKodu, provider->GetFisNo()};
}

// What a reader sees on each sheet, without the line that says when it was printed.
static std::vector<QStringList> Sheets(const TPages& pages)
{
    std::vector<QStringList> sheets;
    for (const TPage& page : pages) {
        // Cell borders become blanks and empty lines go, so a table row reads as one line. A page
        // needs at least one line of text, because the last one is dropped next.
        sheets.push_back(page.PlainText().replace(" | ", " ").split('\n', Qt::SkipEmptyParts));
        sheets.back().removeLast();
    }
    return sheets;
}

static void OneSheet()
{
    Settings("fisbas='H'");
    // The amounts balance, 1000 + 200.5 - 1200.5 = 0, which is why both totals on the sheet are
    // 1.200,50. The brackets and the ampersand must come out as typed and not be taken for markup.
    const TFisNo voucher = Post({Line("120-01-001", -1200.5, "Yıldız <Ticaret> & Oğulları"),
        Line("600-01-001", 1000, "Mal"), Line("391-01-020", 200.5, "KDV")});
    // of another branch, and still of this voucher
    NeededSession().Connection().run("update tblmuhfis set sube_kodu=7 where sira=3");
    NeededSession().Connection().run("update tblmuhmas set res_yevm_no=41");
    const auto sheets = Sheets(PrintedPages(PrintedVoucher(voucher)));
    CHECK(sheets.size() == 1);
    const QStringList expected = {"Demo Fiş No 000000000000001", "Mahsup Fişi", "Şube: 0 Merkez", "Tarih 05.03.2026",
        "Vergi no: Mecidiyeköy 1234567890", "Yevmiye No 41", "Sayfa 1 / 1", "Satış faturası fişi",
        "Sıra Hesap kodu Hesap adı Belge No Borç Alacak", "Açıklama Tarih",
        "1 120-01-001 Demo müşteri SAT000000000012 1.200,50", "Yıldız <Ticaret> & Oğulları 05.03.2026",
        "2 600-01-001 Yurt içi satışlar SAT000000000012 1.000,00", "Mal 05.03.2026",
        "3 391-01-020 Hesaplanan KDV %20 200,50", "KDV 05.03.2026", "Toplam 1.200,50 1.200,50",
        "Yalnız BİNİKİYÜZ TL ELLİ Kr", "Düzenleyen Kontrol eden Onaylayan", "DEMO"};
    if (sheets[0] != expected)
        std::puts(qPrintable(sheets[0].join('\n'))), failures++;
    // No voucher of that month has the number 7: this raises a warning instead of giving an empty
    // sheet.
    CHECK_RAISES(EKorvanWarning, PrintedVoucher({2026, 3, "7"}));
}

static void ManySheets()
{
    Settings("fisbas='H'");
    const QString words = "Satış ÇĞİÖŞÜ faturası W.W.W. toptan-perakende 2026/000000123456789012345 mal bedeli";
    std::vector<Enteg_rec> lines;
    double total = 0;
    for (int i = 1; i <= 300; i++) {
        lines.push_back(Line(i % 2 ? "600-01-001" : "391-01-020", i * 1234.56,
            qPrintable(i % 11 ? words.left(i * 7 % 90) : QString(100, 'M')), 1));
        total += i * 1234.56;
    }
    // The customer's line balances the 300 others, 55,740,384.00 in all, and becomes row 301.
    lines.push_back(Line("120-01-001", -RoundToDecimals(total, 2), "Cari", 1));
    const auto sheets = Sheets(PrintedPages(PrintedVoucher(Post(lines))));
    CHECK(sheets.size() > 12);
    int last = 0;
    QString carried;
    for (const QStringList& sheet : sheets) {
        const QStringList sums = sheet.filter("Nakli yekûn");
        CHECK(sheet.filter("Döviz tutarı Borç Alacak").size() == 1
            && sheet.filter(QString("Sayfa %1 / %2").arg(&sheet - sheets.data() + 1).arg(sheets.size())).size() == 1);
        // The first sheet has one carried sum at its foot, the last one at its head, and those
        // between have both. The sum at the head must be the text that closed the sheet before.
        CHECK(sums.size() == 1 + (&sheet != &sheets.front() && &sheet != &sheets.back())
            && (carried.isEmpty() || sums.front() == carried));
        carried = sums.back();
        // Counts a row only if it bears the next number and an account code. A lost or misplaced
        // row stops the count there, so 301 at the end means that all rows came in order.
        for (const QString& line : sheet)
            last += line.startsWith(QString("%1 ").arg(last + 1)) && line.contains("-01-");
    }
    const QString sum = FormatNDSValue(total, 2);
    CHECK(last == 301 && sheets.back().contains("Toplam " + sum + ' ' + sum));
}

// The company says whether its vouchers are printed; the user needs the right to it only where the company says so.
static void AfterTheSave()
{
    // Static, because the handlers below capture nothing and still have to write to them.
    static QString shown, designed;
    const TPreparedAnswers answers({.Form = [](TForm& form) {
        shown = form.Caption();
        form.Key(VK_ESCAPE);
        return true;
    }});
    NeededSession().Connection().run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, "
                                     "sorgu, kayit, fis_basim) values (1, 0, 1, 1, 'E', 'E', 'H')");
    struct TCase {
        const char* number;
        const char* settings;
        bool admin, printed;
    };
    // With 'H' nothing is printed, even for an administrator, and with 'E' it is, even for a user
    // whose fis_basim is 'H'. With 'K' that right decides, and an administrator needs none.
    // Without integration, 'E' prints nothing either.
    for (const TCase& c :
        {TCase{"V00000000000001", "fisbas='H'", true, false}, {"V00000000000002", "fisbas='E'", false, true},
            {"V00000000000003", "fisbas='K'", true, true}, {"V00000000000004", "fisbas='K'", false, false},
            {"V00000000000005", "fisbas='E', muhenteg=0", true, false}}) {
        Settings(c.settings);
        // The user is a copy of the session's state with another administrator flag. He is made
        // after Settings, so that he gets the parameters of this case.
        TSessionState state = NeededSession().State();
        state.AdminKullanici = c.admin;
        TBasisClass user(state, std::make_shared<TG_VClass>(NeededSession().Company()), NeededSession().Settings(),
            NeededSession().Login());
        const SessionScope inForce(&user);
        const ProgramScope sales(1, 1);
        TSampleDocument sale;
        sale.First(c.number);
        CHECK(sale.Save() || sale.Tell());
        // Forgets whatever a form showed during the save, so that the caption below can come from
        // PrintMuhFis alone.
        shown.clear();
        sale.fat.Ledger.PrintMuhFis();
        if (shown != (c.printed ? "Mahsup Fişi " + sale.fat.Ledger.FMuhFisNo : QString()))
            std::printf("%s: %s\n", c.settings, qPrintable(shown)), failures++;
    }
    RegisterExport<void(TBasisClass&, QString, int, int)>(
        "Dizayn", "FisBasim", [](TBasisClass&, QString voucher, int, int) { designed = voucher; });
    shown.clear();
    // the company's own design, and more digits than a number has
    PrintIntegrationVoucher({2026, 3, "000010305000001"});
    // The number arrives as the same text, leading zeros included; read as a number it would be
    // 10,305,000,001, more than 32 bits hold. The built-in form stays closed.
    CHECK(designed == "000010305000001" && shown.isEmpty());
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    for (const auto& test : {OneSheet, ManySheets, AfterTheSave}) {
        const db::TestCase undone(database);
        test();
    }
    return failures;
}
