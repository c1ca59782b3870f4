/*
 * Checks the lookup from the text of its statements to the keys of its form. CheckStatements
 * compares SQL for three databases without running it. After that main opens the form over a
 * temporary table of 1000 goods, with callbacks that type, sort, scroll and close, and reads what
 * the user would see. The order of the openings counts: widths and sorting left by one are found
 * by the next, until the stored text is overwritten with a damaged one.
 */
#include "module/core/messages/catalogue.h"
#include "module/core/settings/special_params.h"
#include "module/ui/framework/user_values.h"
#include "module/ui/pickers/lookup_form.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/workbook_reader.h"
#include "platform/ui/tests/form_check.h"
#include <QFile>

static void CheckStatements()
{
    static const TKolonType code{.Adi = "Distinct S.STOK_KODU", .SahaTipi = ftString},
        stock{.Adi = "BAKIYE", .SahaTipi = ftFloat}, day{.Adi = "TARIH", .SahaTipi = ftDate},
        note{.Adi = "NOTU", .SahaTipi = ftMemo}, other{.Adi = "UNICODE_AD", .SahaTipi = ftString};
    // One row gives a search and the condition expected for SQL Server, Oracle and PostgreSQL;
    // empty means that the search restricts nothing.
    struct {
        const TKolonType* kolon;
        TFieldSearchType type;
        const char *text, *mssql, *oracle, *pg;
    } const cases[] = {
        {&code, fsearchExact, "a'1", "STOK_KODU = 'a''1'", "STOK_KODU = 'a''1'", "STOK_KODU ~ '^[aAâÂ]\\''1$'"},
        {&code, fsearchBeginWith, "k", "STOK_KODU LIKE 'k%'", "STOK_KODU LIKE 'k%'", "STOK_KODU ~ '^[kK]'"},
        {&code, fsearchGreater, "k", "STOK_KODU >= 'k'", "STOK_KODU >= 'k'", "STOK_KODU >= 'k'"},
        {&code, fsearchLike, "k.", "STOK_KODU LIKE '%k.%'", "STOK_KODU LIKE '%k.%'", "STOK_KODU ~ '[kK]\\.'"},
        {&code, fsearchLike, "k%\\", "STOK_KODU LIKE 'k%\\'", "STOK_KODU LIKE 'k%\\'", "STOK_KODU ILIKE 'k%\\\\'"},
        {&other, fsearchExact, "x", "UNICODE_AD = N'x'", "UNICODE_AD = 'x'", "UNICODE_AD ~ '^[xX]$'"},
        {&stock, fsearchExact, "1.234,5", "BAKIYE = 1234.5", "BAKIYE = 1234.5", "BAKIYE = 1234.5"},
        {&stock, fsearchGreater, "-", "", "", ""}, {&stock, fsearchGreater, "1 or 1=1", "", "", ""},
        {&day, fsearchLike, "12.2023", "CONVERT(VARCHAR, TARIH, 104) LIKE '%12.2023%'",
            "TO_CHAR(TARIH, 'DD.MM.YYYY') LIKE '%12.2023%'", "TO_CHAR(TARIH, 'DD.MM.YYYY') LIKE '%12.2023%'"},
        {&note, fsearchBeginWith, "a", "CAST(NOTU AS VARCHAR(MAX)) LIKE 'a%'", "CAST(NOTU AS VARCHAR2(4000)) LIKE 'a%'",
            "CAST(NOTU AS TEXT) ~ '^[aAâÂ]'"}};
    for (const auto& one : cases) {
        const TRehberArama search{one.kolon, one.type, one.text};
        CHECK(SearchCondition(search, dtMsSQL) == one.mssql);
        CHECK(SearchCondition(search, dtOracle) == one.oracle);
        CHECK(SearchCondition(search, dtPostgreSQL) == one.pg);
    }

    // BAKIYE is a number and left out of the word search. The word without letters moves to the
    // front, with its wildcards and backslash escaped.
    CHECK(WordsCondition({&code, &stock, &note}, "  a 1%_\\ ", dtPostgreSQL)
        == "CONCAT_WS(' ', STOK_KODU, CAST(NOTU AS TEXT)) LIKE '%1\\%\\_\\\\%' AND CONCAT_WS(' ', STOK_KODU, CAST(NOTU "
           "AS TEXT)) ~ '[aAâÂ]'");
    CHECK(WordsCondition({&code, &other}, "a b", dtOracle)
        == "(STOK_KODU LIKE '%a%' OR UNICODE_AD LIKE '%a%') AND (STOK_KODU LIKE '%b%' OR UNICODE_AD LIKE '%b%')");

    // What a text defines runs only as a plain select.
    TRehberType list{.SQL = "SELECT * FROM STSABIT", .Kolonlar = {.Kolon = {{.Adi = "STOK_KODU"}}}, .FromText = true};
    // Sets the SQL of the shared list, so a later check works with whatever the last call left
    // there.
    const auto statement = [&](const char* sql) {
        list.SQL = sql;
        return PickerStatement(list, {{&list.Kolonlar.Kolon[0]}}, {}, 5, dtMsSQL);
    };
    CHECK(statement(" SELECT * FROM  STSABIT") == "SELECT TOP 5 STOK_KODU FROM STSABIT");
    CHECK(PickerStatement(list, {{&list.Kolonlar.Kolon[0]}}, "2", 5, dtOracle)
        == "SELECT * FROM (SELECT STOK_KODU FROM STSABIT WHERE (STOK_KODU LIKE '%2%')) WHERE ROWNUM <= 5");
    // The OR stays inside the subquery, where a search added outside cannot split it.
    CHECK(statement("select x from STSABIT where GRUP_KODU = 'A' or KDV_ORANI > 5")
        == "SELECT TOP 5 STOK_KODU FROM (SELECT STOK_KODU FROM STSABIT WHERE GRUP_KODU = 'A' or KDV_ORANI > 5) R");
    // Each of these breaks a demand on a text definition, such as no SELECT, no table, two tables,
    // a subquery, a call, a comment, a system table or a UNION. Just the warning is caught;
    // another exception would end the test.
    for (const char* unsafe : {"", "SELECT 1", "DELETE FROM STSABIT", "SELECT * FROM STSABIT; DROP TABLE X",
             "SELECT * FROM STSABIT WHERE pg_sleep(9) = 1", "SELECT * FROM (SELECT 1) Q", "SELECT * FROM A, B",
             "SELECT * FROM STSABIT WHERE X = (SELECT 1)", "SELECT * FROM STSABIT -- x", "SELECT * FROM pg_authid",
             "SELECT * FROM STSABIT UNION SELECT 1"})
        try {
            statement(unsafe);
            std::printf("runs: %s\n", unsafe);
            failures++;
        } catch (const EKorvanWarning&) {
        }
    // With a plain SQL again, it must be the column that raises, since it is no name.
    list.SQL = "SELECT * FROM STSABIT";
    list.Kolonlar.Kolon[0].Adi = "STOK_KODU, (SELECT 1)";
    CHECK_RAISES(EKorvanWarning, PickerStatement(list, {{&list.Kolonlar.Kolon[0]}}, {}, 0, dtPostgreSQL));
}

static TKorvanRehberType Stocks()
{
    TKorvanRehberType definition{.Baslik = "{$$}Mallar", .Rehber = {}};
    TRehberType& list = definition.Add();
    list = {.SQL = "SELECT CODE AS KOD, NAME AS AD, PRICE AS FIYAT, SINCE AS TARIH FROM GOODS G WHERE PRICE > 0 OR "
                   "PRICE < 0 ORDER BY 1",
        .Numara = "MAL",
        .Baslik = "Mallar"};
    // The return column is found in spite of its Distinct, and the list opens sorted by KOD.
    list.Kolonlar = {.GeriyeDonus = "Distinct KOD",
        .IlkSiralama = "KOD",
        .Kolon = {{.Adi = "KOD", .Baslik = "Kod"}, {.Adi = "AD", .Baslik = "Ad"},
            {.Adi = "FIYAT", .Baslik = "Fiyat", .SahaTipi = ftFloat},
            {.Adi = "TARIH", .Baslik = "Tarih", .SahaTipi = ftDate}}};
    return definition;
}

int main()
{
    CheckStatements();

    db::TestDatabase database;
    db::TestCase rolledBack(database);
    TBasisClass session({.KorvanUserId = 1, .AdminKullanici = true, .AktifModulNo = 1}, std::make_shared<TG_VClass>(),
        {}, database.login());
    SessionScope inForce(&session);
    // The remainder by 3 gives the name: 0 Çelik, 1 Ahşap, 2 Şerit. Prices are the number times
    // 1000.5, and days count from 1 January 2026; the results expected below follow from this.
    session.Connection().run("CREATE TEMP TABLE goods AS SELECT 'M' || lpad(i::text, 5, '0') code, (CASE i % 3 WHEN 0 "
                             "THEN 'Çelik vida ' WHEN 1 THEN 'Ahşap vida ' ELSE 'Şerit ' END) || i AS name, "
                             "i * 1000.5 price, date '2026-01-01' + i AS since FROM generate_series(1, 1000) i");
    {  // who counts in the Persian calendar searches in it
        // This session lends its calendar alone; the query runs on the connection of the outer
        // one, where the goods are.
        TBasisClass abroad({.CalismaKulturNumarasi = 2}, std::make_shared<TG_VClass>(), {});
        const SessionScope there(&abroad);
        const TKolonType day{.Adi = "SINCE", .SahaTipi = ftDate};
        const auto found = session.Connection().run(
            "SELECT string_agg(since::text, ' ' ORDER BY since) FROM goods WHERE "
            + SearchCondition({&day, fsearchLike, "29.12.1404"}, dtPostgreSQL).toStdString());
        // 29.12.1404 is the last day of its Persian year, the day before Nowruz 2026.
        CHECK(found->text(0, 0) == "2026-03-20");
        const auto days = session.Connection().run(
            "SELECT converttoshamsivarchar(date '1930-01-01' + i) FROM generate_series(0, 46000) i");
        // Compares the database function with Qt's calendar for 46001 days, from 1930 into 2055,
        // and stops at the first difference, as one wrong leap year could print a long run.
        for (int i = 0; i <= 46000; i++)
            if (const QString text =
                    QDate(1930, 1, 1).addDays(i).toString("dd.MM.yyyy", QCalendar(QCalendar::System::Jalali));
                text != QString::fromUtf8(*days->text(i, 0))) {
                std::printf("%s instead of %s\n", days->text(i, 0)->data(), qPrintable(text)), failures++;
                break;
            }
    }
    // Opens a fresh copy of the same definition and hands the user the form and its first list.
    // The answer is empty when the form closes without a choice.
    const auto show = [](const std::function<void(TfrmRehber&, TfrmRehItem&)>& user) {
        const TPreparedAnswers answers({.Form = [&](TForm& form) {
            auto& lookup = dynamic_cast<TfrmRehber&>(form);
            user(lookup, *dynamic_cast<TfrmRehItem*>(lookup.pcRehber->Pages(0)->Controls()[0]));
            return true;
        }});
        return ShowKorvanRehber(Stocks());
    };
    // The last four characters of the codes in the first four rows at most; row 0 is the heading.
    const auto rows = [](TfrmRehItem& item) {
        QStringList codes;
        for (int row = 1; row < std::min(item.RehberGrid().RowCount(), 5); row++)
            codes += item.RehberGrid().Cells(0, row).right(4);
        return codes.join(' ');
    };

    auto answer = show([&](TfrmRehber& form, TfrmRehItem& item) {
        CHECK(FormFaults(form).isEmpty());
        for (const QString& fault : FormFaults(form))
            std::printf("%s\n", qPrintable(fault));
        CHECK(form.Caption() == "Mallar" && !form.pcRehber->HasTabRow() && item.AraEdit->Focused()
            && rows(item) == "0001 0002 0003 0004");
        form.Type("vida celik 99");  // parts of words, in any order, without marks
        // Numbers with Çelik divide by 3, so 99, 399, 699 and 990 match, while 199 and 299 do not.
        CHECK(rows(item) == "0099 0399 0699 0990");
        form.Key(VK_DOWN);
        form.Key(VK_RETURN);
        CHECK(form.ModalResult == mrOk);
    });
    // First the return column, then the four columns of the second row: 399 × 1000.5 = 399199,5,
    // and 399 days after 1 January 2026 is 4 February 2027.
    CHECK(answer && !answer->MultipleValue
        && answer->GeriyeDonus == QStringList({"M00399", "M00399", "Çelik vida 399", "399199,5", "04.02.2027"}));

    struct THost : IHost {
        void Deliver(const QString& name, const QString&) override { file = name; }
        QString file;
    } host;
    Host = &host;
    CHECK(!show([&](TfrmRehber& form, TfrmRehItem& item) {
        // Search fields narrow the list together; sorted by one column, with Shift by several.
        const auto field = [&](int i) { return dynamic_cast<TfrmField*>(item.sbSol->Controls()[size_t(i)]); };
        field(2)->neSaha->SetFocus();
        form.Type("500000");
        // 500 × 1000.5 is 500250, while 499 stays below with 499249.5. No price is 500000 itself,
        // so the list empties on equals.
        CHECK(rows(item) == "0500 0501 0502 0503");
        form.Key(VK_LEFT, ssAlt);  // equals
        CHECK(rows(item).isEmpty());
        form.Key(VK_RIGHT, ssAlt);
        field(3)->neSaha->SetFocus();
        form.Type("07.2027");
        // 1 July 2027 is day 546. The price search still holds, but these goods are all above it.
        CHECK(rows(item) == "0546 0547 0548 0549");
        form.Key(VK_DOWN, ssAlt);
        form.Key(VK_DOWN, ssAlt);
        // The second step turns the order round, and 31 July, day 576, comes first. KOD has lost
        // its sorting.
        CHECK(rows(item) == "0576 0575 0574 0573" && field(0)->SortType() == fsrtNone);
        CHECK(field(0)->SearchType() == fsearchGreater && field(3)->SearchType() == fsearchLike);
        field(1)->neSaha->SetFocus();
        form.Type("ş");
        form.Key(VK_F8);
        // F8 puts % around the text. Şerit and Ahşap contain ş, Çelik does not, so 576 and 573,
        // which divide by 3, drop out.
        CHECK(field(1)->neSaha->Text() == "%ş%" && rows(item) == "0575 0574 0572 0571");
        form.Key(VK_RIGHT, ssAlt);
        form.Key(VK_RIGHT, ssAlt);
        CHECK(field(1)->SearchType() == fsearchBeginWith);
        field(3)->neSaha->Clear();
        field(1)->neSaha->Clear();
        field(2)->neSaha->Clear();
        const auto sorts = [&] { return std::pair(field(1)->SortType(), field(3)->SortType()); };
        // Click carries no keys itself, so the mouse press before it brings the Shift.
        field(1)->tbSort->MouseDown(mbLeft, ssShift, 5, 5);
        field(1)->tbSort->Click();
        CHECK(sorts() == std::pair(fsrtAsc, fsrtDesc));
        field(3)->neSaha->SetFocus();
        form.Key(VK_DOWN, ssAlt);  // without Shift it is alone again
        form.Key(VK_UP, ssAlt);
        CHECK(sorts() == std::pair(fsrtNone, fsrtDesc));
        TStrGrid& grid = item.RehberGrid();
        CHECK(grid.DataRowCount() == 250);
        grid.SetTopRow(251 - grid.VisibleRowCount());  // the scroll bar's end: some more, not the whole table
        CHECK(grid.DataRowCount() == 1000 && item.RowsText() == GetModuleMessageText(-9102).replace("%d", "1000"));
        item.RefreshGridData();
        grid.SetFocus();
        form.Key(VK_END, ssCtrl);  // the rest is read when somebody goes there
        // Sorted by day backwards, the last row is the first of the goods.
        CHECK(grid.DataRowCount() == 1000 && grid.Row() == 1000 && grid.Cells(0, 1000) == "M00001");
        item.RefreshGridData();
        CHECK(grid.DataRowCount() == 250);
        grid.PopupMenu()->Find(GetModuleMessageText(-5420))->Click();  // and for a spreadsheet
        // The export holds the whole list though the grid had 250 rows: a heading and 1000 goods.
        CHECK(ReadWorkbook(host.file).at(0).rows.size() == 1001);
        QFile::remove(host.file);
        grid.SetFocus();
        form.Key(VK_HOME);
        grid.StrColumns(3).SetColVisible(false);
        form.Key(VK_END);  // the last column that is shown
        CHECK(grid.Col() == 2);
        grid.StrColumns(3).SetColVisible(true);
        grid.SetColWidths(1, 333);
        form.SetBounds(50, 60, 700, 400);
        form.Close();
    }));
    QString name;
    CHECK(!show([&](TfrmRehber& form, TfrmRehItem& item) {  // as it was left
        // The stored values are found under the name of the item, so it is kept for writing the
        // damaged text there.
        name = item.Name();
        CHECK(form.Width() == 700 && item.RehberGrid().ColWidths(1) == 333 && rows(item) == "1000 0999 0998 0997");
        form.Close();
    }));
    TUserValues::Write("KorvanRehber", name, "<damaged");
    // Unreadable values must not keep the lookup from opening: it is sorted by KOD again and has
    // lost the stored width.
    CHECK(!show([&](TfrmRehber& form, TfrmRehItem& item) {
        CHECK(form.Width() != 700 && rows(item) == "0001 0002 0003 0004");
        form.Close();
    }));
    {  // Where lists are searched on Enter only, what is typed restricts nothing before it.
        TBasisClass onEnter({.KorvanUserId = 1, .AdminKullanici = true, .AktifModulNo = 1, .LookUpType = 1},
            std::make_shared<TG_VClass>(), {}, database.login());
        const SessionScope there(&onEnter);
        CHECK(!show([&](TfrmRehber& form, TfrmRehItem& item) {
            TStrGrid& grid = item.RehberGrid();
            const auto shows = [&](int count, int text) {
                return grid.DataRowCount() == count
                    && form.BilgiSB->Panel(0) == GetModuleMessageText(text).replace("%d", QString::number(count));
            };
            form.Key(VK_RETURN);
            CHECK(shows(250, -9102));
            // Typed but not confirmed: scrolling on reads more of the unrestricted list, up to
            // 1000 rows.
            form.Type("celik");
            grid.SetTopRow(251 - grid.VisibleRowCount());
            CHECK(shows(1000, -9102));
            form.Key(VK_RETURN);
            // Enter starts again from the top with the first 250 of the matches.
            CHECK(shows(250, -9102) && grid.TopRow() == 1);
            grid.SetTopRow(251 - grid.VisibleRowCount());
            // 333 of the 1000 numbers divide by 3. The text was -9102 at 250 and 1000 rows; -9103
            // comes when the last match is in.
            CHECK(shows(333, -9103));
            form.Close();
        }));
    }
    TKorvanRehberType damaged = Stocks();
    // An empty SQL names no table, and the XML below holds no list; both must raise the warning.
    damaged.Rehber[0]->SQL.clear();
    CHECK_RAISES(EKorvanWarning, ShowKorvanRehber(damaged));
    CHECK_RAISES(EKorvanWarning, TfrmRehber::RehberCreate("<KorvanRehber/>"));
    return failures;
}
