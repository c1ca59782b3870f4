/*
 * Types an invoice into the form of one session, has it exchanged with a second session and prints
 * the rows found on both sides as text tables. ShowInTerminal makes the test database, opens the
 * sessions and prepares answers to questions; ShowBothCompanies then types, prints and sends in
 * that order, as each printout reads what the step before it stored. The queries run on
 * CurrentConnection, so the SessionScope in force decides whose tables are read. A field that
 * can't be reached or an empty table raises a warning, and the run ends with 1.
 */
#include "suite/shell/demonstration.h"
#include "module/entry/demo_exchange.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/form.h"
#include "platform/ui/questions.h"
#include <QStandardPaths>
#include <QTemporaryDir>
#include <cstdio>

static constexpr char kInvoiceNumber[] = "DMF000000000001";  // of the series of e-invoices

// Columns whose heading ends in a blank hold amounts: to the right.
static void Print(const char* title, const db::Result& rows)
{
    // Widths are counted on QString and not on UTF-8 bytes, where a letter such as ü takes two and
    // would push the columns out of line.
    std::vector<qsizetype> widths;
    // Row 0 is the heading and row n the data row n - 1, which is why the loops below run up to
    // and including rows.rows(). A null reads as an empty text.
    const auto text = [&](size_t row, size_t column) {
        return row ? QString::fromUtf8(rows.text(row - 1, column).value_or(""))
                   : QString::fromStdString(rows.columns()[column].name);
    };
    for (size_t column = 0; column < rows.columns().size(); column++) {
        widths.push_back(0);
        for (size_t row = 0; row <= rows.rows(); row++)
            widths.back() = std::max(widths.back(), text(row, column).trimmed().size());
    }
    std::printf("\n%s\n", title);
    for (size_t row = 0; row <= rows.rows(); row++) {
        QString line;
        for (size_t column = 0; column < widths.size(); column++) {
            const QString cell = text(row, column).trimmed();
            // The heading is fetched again because cell is already trimmed, and the blank that
            // marks an amount would be gone. For "Brüt " over 2.400,00 the width is 8, and the
            // heading gets 4 blanks in front.
            line += "  "
                + (text(0, column).endsWith(' ') ? cell.rightJustified(widths[column])
                                                 : cell.leftJustified(widths[column]));
        }
        // The filling of a last column set to the left would otherwise leave blanks at the end of
        // the line.
        while (line.endsWith(' '))
            line.chop(1);
        std::printf("%s\n", line.toUtf8().data());
    }
}

// From the quantity Enter leads to the price and to the next line; Tab visits the discount as well.
static void TypeInvoice()
{
    // The order is that of the entry, not of the names: Kod, Miktar and Fiyat come again for each
    // line. The first price ends in a tab to reach Iskonto1, the others in Enter. Before discounts
    // the lines come to 1000, 1000 and 400.
    static constexpr struct {
        const char *field, *text;
    } kTyped[] = {{"Numara", kInvoiceNumber}, {"CariKod", "120100\n"}, {"Kod", "STK-001\n"}, {"Miktar", "10\n"},
        {"Fiyat", "100\t"}, {"Iskonto1", "10\n"}, {"Kod", "STK-002\n"}, {"Miktar", "4\n"}, {"Fiyat", "250\n"},
        {"Kod", "STK-003\n"}, {"Miktar", "5\n"}, {"Fiyat", "80\n"}, {"Kod", "\n"},  // no more lines
        {"GenIsk1__2", "5\n"}, {"ToplamOKBtn", "\n"}};
    // The first field that can't be reached stops the entry, as the texts after it depend on the
    // steps before.
    for (const auto& [field, text] : kTyped)
        if (!TypeInto(field, text))
            RaiseWarning(QString("Örnek fatura yazılamadı: %1 alanına ulaşılamıyor.").arg(field));
}

static void PrintTables(std::initializer_list<std::pair<const char*, const char*>> tables)
{
    TKorvanBaseDbConnection& database = *CurrentConnection();
    // A function in pg_temp lasts as long as its connection and must be called with the schema's
    // name. It is made anew on each call because the connection may be another company's by then.
    // 1234.5 becomes 1,234.50 and, with the two signs exchanged, 1.234,50.
    database.run("create or replace function pg_temp.para(amount numeric) returns text return "
                 "translate(to_char(amount,'FM999,999,990.00'),',.','.,')");
    for (const auto& [title, sql] : tables) {
        const auto result = database.run(sql);
        Print(title, *result);
        // The empty table is printed first, so its headings show where the run stopped.
        if (result->rows() == 0)
            RaiseWarning(QString(title) + ": kayıt yok.");
    }
}

static void PrintInvoice(const char* title)
{
    // No query asks for the invoice number, so the same texts serve both sides, and further
    // invoices in the tables would be listed too. Movements are joined to their invoice by three
    // columns together. In the ledger query a negative amount goes to Alacak and a positive one to
    // Borç; borc<0 puts the positive ones first, since false sorts before true.
    PrintTables({{title,
                     R"(select fatirs_no "Belge", cari_isim "Cari", pg_temp.para(bruttutar) "Brüt ",
            pg_temp.para(sat_iskt) "Satır isk. ", pg_temp.para(gen_isk1t) "Genel isk. ",
            pg_temp.para(kdv) "KDV ", pg_temp.para(geneltoplam) "Genel toplam "
            from fatuirs f join tblcasabit on cari_kod=f.cari_kodu)"},
        {"Stok hareketleri",
            R"(select h.stok_kodu "Stok", stok_adi "Adı", trim_scale(sthar_gcmik)::text "Miktar ",
            pg_temp.para(sthar_bf) "Fiyat ", pg_temp.para(sthar_nf) "Net fiyat ",
            '%'||trim_scale(sthar_kdv) "KDV " from sthar h join stsabit s on s.stok_kodu=h.stok_kodu
            join fatuirs f on (f.ftirsip, f.fatirs_no, f.cari_kodu)=(h.sthar_ftirsip, h.fisno, h.sthar_aciklama)
            order by h.sira)"},
        {"Cari hareket",
            R"(select cari_kod "Cari", to_char(vade_tarihi,'DD.MM.YYYY') "Vade",
            pg_temp.para(borc) "Borç ", pg_temp.para(alacak) "Alacak " from cahar)"},
        {"Muhasebe kaydı",
            R"(select heskod "Hesap", hs_adi "Adı", pg_temp.para(greatest(borc,0)) "Borç ",
            pg_temp.para(greatest(-borc,0)) "Alacak " from (select heskod, case when mgecdk like '%B' then -tutar else
            tutar end borc from muhagec where kayittipi in (1,2)) journal join muplan on hesap_kodu=heskod
            order by borc<0, heskod)"}});
}

static void PrintEInvoice()
{
    // A status other than '0' or '1' leaves the answer blank. PostgreSQL counts array elements
    // from 1, so tip 1 reads Giden and tip 2 Gelen; zarftip 3 has no word in its array and is
    // filtered out.
    PrintTables({{"E-fatura",
                     R"(select gib_fatirs_no "Numara", cari_isim "Cari", pg_temp.para(geneltoplam) "Ödenecek ",
            case efatdurum(zarfid, e.uuid, e.ftirsip) when '0' then 'Kabul' when '1' then 'Red' end "Yanıt"
            from efatura e join tblefatmas m on m.efatinckeyno=e.inckeyno)"},
        {"Zarflar",
            R"(select zarfid "Zarf", (array['Giden','Gelen'])[tip] "Yön", (array['Fatura','Yanıt'])[zarftip] "İçerik",
            durum "Durum ", aciklama "Açıklama" from efatzarf where zarftip<>3 order by inckeyno)"}});
}

static void ShowBothCompanies(const TModuleExports& module, TBasisClass& seller, TBasisClass& buyer)
{
    const SessionScope inForce(&seller);
    module.ProgramCalistir(seller, 1, 1);
    TypeInvoice();
    PrintInvoice("Satış faturası");

    std::puts(
        "\nFatura ikinci örnek şirkete e-fatura olarak gidiyor. Gelir İdaresi'nin yerinde geçici bir klasör var.");
    // The folder is deleted when this function ends, so it outlasts the exchange that works in it.
    const QTemporaryDir authority;
    module.ExchangeDemoInvoice(
        {seller, buyer, authority.path(), kInvoiceNumber, [](const QString& company, const QString& step) {
             std::printf("  %-6s %s\n", qUtf8Printable(company), qUtf8Printable(step));
         }});
    std::puts("\n==== Satıcı: DEMO");
    PrintEInvoice();

    // From here on the queries read the buyer's tables. This scope ends before the seller's, in
    // the reverse order of their making.
    const SessionScope otherSide(&buyer);
    std::puts("\n==== Alıcı: ORTAK");
    PrintEInvoice();
    PrintInvoice("Alış faturası");
}

int ShowInTerminal(const TModuleExports& module)
{
    std::puts(
        "Ekran bulunamadı. Örnek şirketin bir kopyasında ilk örnek fatura, klavyeden yazılır gibi forma giriliyor.");
    // Declared before the sessions and so destroyed after them: they are closed while their
    // database still exists.
    const db::TestDatabase database(db::Companies::DemoAndPartner,
        QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + "/korvan/demonstration");
    // ModulKapat is the deleter, so a session is closed on every way out, a warning in the middle
    // included.
    const auto open = [&](const char* company) {
        return std::unique_ptr<TBasisClass, void (*)(TBasisClass*)>(
            module.OpenSession({.user = "DEMO", .password = "demo", .company = company}, &database.login()),
            module.ModulKapat);
    };
    const auto seller = open("DEMO"), buyer = open("ORTAK");
    // Nobody can click here, so a question is answered with yes and any other message with OK.
    // Each text is printed, so the reader sees what was answered.
    const TPreparedAnswers answers({.Question = [](const QString& text, int kind) {
        std::printf("%s\n", qUtf8Printable(text));
        return IsQuestion(kind) ? int(mrYes) : int(mrOk);
    }});
    // Making the database and opening the sessions lie outside this block, so their failures go to
    // the caller, as does any exception other than EKorvanWarning.
    try {
        ShowBothCompanies(module, *seller, *buyer);
        std::puts("\nEkranı olan bir bilgisayarda program giriş penceresiyle açılır: kullanıcı DEMO, parola demo.");
        return 0;
    } catch (const EKorvanWarning& error) {
        std::printf("%s\n", error.what());
        return 1;
    }
}
