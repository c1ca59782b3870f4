// Cards out of workbooks, into what their engines read: terms of banks, the company's cards, accounts of customers, own
// fields.
#include "module/conditions/fields/own_fields.h"
#include "module/ui/import/tests/importing_user.h"
#include "suite/cards/tests/card_user.h"

// Answers one sign for each row, in the order of the rows: + for a row taken, - for one refused.
// The card is closed again, so each import starts on a newly opened one.
static QString Imported(TProgramNo program, const QStringList& titles, const std::vector<QVariantList>& rows)
{
    TCardForm& card = Open(program);
    const QString states = ImportedStates(card, WorkbookOf(titles, rows));
    card.Close();
    ProcessMessages();
    return states;
}

static void ContractsHaveTerms()
{
    const QStringList titles{"Kod", "Başlangıç Tarihi", "Açıklama", "Banka Hesabı", "Taksit (ilk)", "Taksit (son)",
        "Blokaj", "Banka Kesintileri"};
    // Rows with the same code are terms of one contract. Those of POS2 follow each other, 0 to 1
    // and 2 to 6. Those of POS3, 0 to 3 and 2 to 6, both cover 2 and 3, and so both rows are
    // refused, not just the later one.
    CHECK(Imported({37, 42}, titles,
              {{"POS2", "1.1.2026", "Yeni POS", "POS-TL", 0, 1, 1, "KOM"},
                  {"POS2", "1.1.2026", "Yeni POS", "POS-TL", 2, 6, 30, {}},
                  {"POS3", "1.1.2026", "Çakışan", "POS-TL", 0, 3, 1, "KOM"},
                  {"POS3", "1.1.2026", "Çakışan", "POS-TL", 2, 6, 30, "KOM"}})
        == "++--");
    // concat_ws leaves out nulls, so the term without a deduction ends after its 30 days. Any row
    // written for POS3 would show here too, as only the contract POS is left out.
    Expect("terms",
        "select string_agg(concat_ws(' ', m.sozkod, t.taksitbas, t.taksitbit, t.blokajgun, k.kstkodu), ', ' order by "
        "t.taksitbas)"
        " from krtsozmas m join krtsoztra t on t.krtsozmasinckeyno = m.inckeyno"
        " left join krtsozkst s on s.krtsoztrainckeyno = t.inckeyno left join bnkkstmas k on k.inckeyno = "
        "s.bnkkstinckeyno"
        " where m.sozkod <> 'POS'",
        "POS2 0 1 1 KOM, POS2 2 6 30");
    Expect("older ones know their deductions",
        "select string_agg(distinct kesintiler, ',') from krtsoztra where sozlesmekodu = 'POS'", "KOM");
}

static void CardNumbersAreMasked()
{
    // Of the 16 digits the first six, 540061, and the last four, 0018, are kept; the six between
    // become stars and the spaces go.
    CHECK(Imported({37, 990}, {"Kod", "Açıklama", "Kart No (ilk 6, son 4 hane saklanır)", "Banka Hesabı"},
              {{"YENI", "Yeni kart", "5400 6112 3456 0018", "KART-TL"}})
        == "+");
    Expect("card", "select krtnumara from krtmasfirma where krtkodu = 'YENI'", "540061******0018");
    // One import fills two tables: the card in krtmasfirma, and a row of the same code in krtmas
    // with its bank account. The E at the end is the value of c_yedek1, not part of the account.
    Expect("offered with the others", "select korbankakodu || c_yedek1 from krtmas where krtkodu = 'YENI'", "KART-TLE");
}

static void AccountsOfCustomers()
{
    // The two numbers differ in their last digit alone. An IBAN has check digits, modulo 97, so 26
    // at the end passes and 27 cannot. What is stored has no spaces.
    CHECK(Imported({5, 83}, {"Cari Kodu", "IBAN"},
              {{"120002", "TR33 0006 1005 1978 6457 8413 26"}, {"120001", "TR33 0006 1005 1978 6457 8413 27"}})
        == "+-");
    Expect("as transfers take it", "select ibanno from cabnksabit where carikodu = '120002'",
        "TR330006100519786457841326");
}

// What stood in the first one is corrected, and does not stand there twice.
static void ACorrectedWorkbook()
{
    // The second pass brings the same two rows with another first rate. A row is found again by
    // its card, stock and starting day: the 10 of January becomes 5, the 7 of June stays, and two
    // rows are left, not four.
    for (const double rate : {10.0, 5.0})
        CHECK(Imported({5, 991}, {"Kod", "Açıklama", "Stok Kodu", "Başlangıç Tarihi", "İskonto 1"},
                  {{"KIS", "Kış", "STK-001", "1.1.2026", rate}, {"KIS", "Kış", "STK-001", "1.6.2026", 7.0}})
            == "++");
    Expect("discounts",
        "select string_agg(stokkodu || ' ' || degeri::float, ', ' order by baslangictarihi) from tblkosdetay"
        " where kosul_kod = 'KIS'",
        "STK-001 5, STK-001 7");
    CHECK(Imported({5, 991}, {"Kod", "Açıklama", "Stok Kodu", "Başlangıç Tarihi", "İskonto 1", "İskonto 2"},
              {{"YAZ", "Yaz", "STK-001", "1.1.2026", 10, 5}})
        == "-");  // documents have no second one yet
    // The shares of a plan make 100 in both passes: 40 and 60, then 70 and 30. After the second
    // one 30 days must have 70 and 60 days 30, with nothing left of the first.
    for (const double first : {40.0, 70.0})
        CHECK(Imported({5, 86}, {"Kod", "Açıklama", "Pay %", "Gün"},
                  {{"IKI", "İki taksit", first, 30}, {"IKI", "İki taksit", 100 - first, 60}})
            == "++");
    Expect("instalments",
        "select string_agg(gun || ' ' || oran::float, ', ' order by sirano) from tblcaodetra"
        " where odekod = 'IKI'",
        "30 70, 60 30");
    // The same account as in AccountsOfCustomers. Importing it again is no error and adds no row.
    CHECK(Imported({5, 83}, {"Cari Kodu", "IBAN"}, {{"120002", "TR33 0006 1005 1978 6457 8413 26"}}) == "+");
    Expect("accounts", "select count(*) from cabnksabit where carikodu = '120002'", "1");
    // The first pass writes 100 in currency 0, the second 5 in currency 1. The currency does not
    // tell two prices apart: the second replaces the first, amount and currency together.
    for (const int currency : {0, 1})
        CHECK(Imported({4, 994}, {"Alış/Satış (A/S)", "Başlangıç Tarihi", "Stok Kodu", "Fiyat 1", "Döviz Tipi"},
                  {{"S", "1.3.2026", "STK-001", currency ? 5 : 100, currency}})
            == "+");
    Expect("one price, in its right currency",
        "select string_agg(fiyat1::float || ' ' || fiyatdoviztipi, ', ') from tblstokfiat where bastar = '2026-03-01'",
        "5 1");
}

// "BYZ-M" is that of the goods beside it, whichever of them had such a size first; a code of other goods is none.
static void SizesThatTwoStocksHave(TTypingUser& user)
{
    // Both rows have the same text, "BYZ, M", but each code belongs to one stock. BYZ-M written
    // beside STK-002 therefore has to be stored as ETEK-BYZ-M, while ETEK-BYZ-M beside STK-001 is
    // refused.
    Run("insert into tblesnyapmas (yapkod, yapacik, yplndrstokkod) values ('BYZ-M', 'BYZ, M', 'STK-001'),"
        " ('ETEK-BYZ-M', 'BYZ, M', 'STK-002')");
    Run("update tblparam set detayli_fiat_listesi = 'E'");
    user.session.ParamDoldur();
    CHECK(Imported({4, 28}, {"Stok Kodu", "Barkod", "Yapılandırma Kodu"},
              {{"STK-002", "8690000003013", "BYZ-M"}, {"STK-001", "8690000003020", "ETEK-BYZ-M"}})
        == "+-");
    // The pattern fits both barcodes of the workbook, so a row written for the refused one would
    // be seen if it came first; the code shows the translation.
    Expect("scanned", "select yapkod from tblstokbar where barkod like '86900000030%'", "ETEK-BYZ-M");
    // The same stock, day and size twice, in units 1 and 2: these are two prices and neither
    // replaces the other.
    CHECK(Imported({4, 994},
              {"Alış/Satış (A/S)", "Başlangıç Tarihi", "Stok Kodu", "Fiyat 1", "Ölçü Birimi", "Yapılandırma Kodu"},
              {{"S", "1.4.2026", "STK-002", 130, 1, "BYZ-M"}, {"S", "1.4.2026", "STK-002", 121, 2, "BYZ-M"},
                  {"S", "1.4.2026", "STK-001", 90, 1, "ETEK-BYZ-M"}})
        == "++-");
    Expect("by unit and size",
        "select string_agg(concat_ws(' ', olcubr, yapkod, fiyat1::float), ', ' order by olcubr) from tblstokfiat"
        " where bastar = '2026-04-01'",
        "1 ETEK-BYZ-M 130, 2 ETEK-BYZ-M 121");

    TCardForm& recipe = Open({16, 1});
    // Each line end is the Enter key, which moves to the next field; an empty one leaves a field
    // as it is. The last code is that of the product's size, typed for the component STK-001,
    // which has no such size.
    Type(recipe, "STK-002\nBYZ-M\nSTK-001\n2\n\n\n\nETEK-BYZ-M\n");
    CHECK(user.told.join(' ').contains("Stokun \"ETEK-BYZ-M\" yapılandırma kodu yok"));
    // Typed without going back to the cell: after the refusal the cursor still stands in it.
    Type(recipe, "BYZ-M\n");
    recipe.Key(VK_F5);
    // BYZ-M was typed for both, and each is stored under the code of its own stock.
    Expect("a recipe", "select mamyapkod || ' ' || hamyapkod from tblstokurm where mamul_kodu = 'STK-002'",
        "ETEK-BYZ-M BYZ-M");
    // The saved recipe is found by its key, with the size in small letters and in its short form.
    Type(recipe, "STK-002\nbyz-m\n");
    CHECK(recipe.Lines().Count() == 1);
    recipe.Close();
    ProcessMessages();
}

// People write codes into a workbook in letters of their own, as marketplaces do: they name the cards that are there.
static void CodesInOtherLetters()
{
    for (const char* code : {"İSTANBUL LAMBA", "istanbul lamba"})
        CHECK(
            Imported({4, 16}, {"Stok Kodu", "Stok Adı", "Satış Fiyatı 1"}, {{code, "Lamba", *code == 'i' ? 150 : 100}})
            == "+");
    // Here both spellings stand in one workbook: the second row meets the card that the first has
    // just made. The code keeps its first spelling and the name becomes the last one.
    CHECK(Imported({5, 2}, {"Cari Kodu", "Ünvan"}, {{"KAYA", "Kaya"}, {"kaya", "Kaya Ltd."}}) == "++");
    CHECK(Imported({4, 28}, {"Stok Kodu", "Barkod"}, {{"istanbul lamba", "8690000004003"}}) == "+");
    for (const double rate : {10.0, 5.0})
        CHECK(Imported({5, 991}, {"Kod", "Açıklama", "Stok Kodu", "Başlangıç Tarihi", "İskonto 1"},
                  {{"GUZ", "Güz", "istanbul lamba", "1.9.2026", rate}})
            == "+");
    // The joins multiply rows, so a second stock, barcode or discount would each show as one more
    // entry. The discount is 5 because the second pass corrected the 10.
    Expect("one stock, named by all",
        "select string_agg(concat_ws(' ', stok_kodu, satis_fiat1::float, barkod, degeri::float), ', ') from tblstsabit"
        " left join tblstokbar using (stok_kodu) left join tblkosdetay on stokkodu = stok_kodu where stok_kodu ilike "
        "'%lamba'",
        "İSTANBUL LAMBA 150 8690000004003 5");
    Expect("one customer",
        "select string_agg(cari_kod || ' ' || cari_isim, ', ') from tblcasabit where cari_kod ilike 'kaya'",
        "KAYA Kaya Ltd.");
}

// Other programs write whole words where a card keeps two letters, and the lira beside the price.
static void ListsOfOtherPrograms()
{
    // In "1.250,50 TL" the point groups thousands and the comma starts the decimals, which gives
    // 1250.5. The lira is dropped after the amount as well as before it, and "KG." loses its
    // point.
    CHECK(Imported({4, 16}, {"Stok Kodu", "Stok Adı", "Ölçü Birimi", "Satış Fiyatı 1"},
              {{"D1", "Defter", "Adet", "1.250,50 TL"}, {"D2", "Kâğıt", "KG.", "₺85"}})
        == "++");
    Expect("units and prices",
        "select string_agg(concat_ws(' ', olcu_br1, satis_fiat1::float), ', ' order by stok_kodu) from tblstsabit"
        " where stok_kodu in ('D1', 'D2')",
        "Ad 1250.5, KG 85");
}

// What all new cards would lack is told before anything is written; one that is there may get a single value.
static void NewCardsNeedTheirColumns()
{
    const QStringList titles{"Cari Kodu", "Cari İsmi", "Telefon"};
    // Both codes are new, so F stands for every row. In the next workbook 120001 exists already:
    // its row is taken, and only the new Y1 is refused.
    CHECK(Imported({5, 2}, titles, {{"Y1", "Bir", "1"}, {"Y2", "İki", "2"}}) == "FF");
    CHECK(Imported({5, 2}, titles, {{"Y1", "Bir", "1"}, {"120001", "Demo", "2"}}) == "-+");
}

static void DaysHaveNames()
{
    CHECK(
        Imported({5, 990}, {"Cari Kodu", "Başlangıç Tarihi", "Yükleme günleri", "Kaçıncı gün"},
            {{"120001", "1.1.2026", "Haftanın bir günü", "Pazartesi"}, {"120002", "1.1.2026", "Haftanın bir günü", 8}})
        == "+-");
}

static void ForecastsHaveLines()
{
    CHECK(Imported({30, 994}, {"Tahmin Planı", "Açıklama", "Stok Kodu", "Yıl", "Periyot No", "Miktar"},
              {{"T1", "Deneme", "STK-001", 2026, 3, 50}})
        == "+");
    // Read from tblforecast, with stock, year, period and quantity in one row. The quantity of 50
    // picks out the row of this import.
    Expect("a forecast",
        "select concat_ws(' ', stok_kodu, yilkodu, periyot_no, miktar::float) from tblforecast where stok_kodu = "
        "'STK-001' and miktar = 50",
        "STK-001 2026 3 50");
}

// Nothing can be made of itself, by whatever detour.
static void RecipesInACircle()
{
    const QStringList titles{"Mamul Kodu", "Bileşen", "Miktar", "Op. No"};
    // The first two rows make STK-002 of STK-001 and STK-001 of STK-003. The third would close the
    // circle, since STK-003 would need STK-002. The fourth is harmless in itself but belongs to
    // the same recipe as the third, and falls with it.
    CHECK(Imported({16, 1}, titles,
              {{"STK-002", "STK-001", 1, "0010"}, {"STK-001", "STK-003", 2, "0010"}, {"STK-003", "STK-002", 1, "0010"},
                  {"STK-003", "STK-004", 1, "0010"}})
        == "++--");
    // The refused row passes once it comes without the one that closed the circle.
    CHECK(Imported({16, 1}, titles, {{"STK-003", "STK-004", 1, "0010"}}) == "+");
    // SizesThatTwoStocksHave later types a recipe for STK-002 and reads it back by that code
    // alone, so none may be left from here.
    Run("delete from tblstokurm where mamul_kodu like 'STK-00%'");
}

// A card may have lines, and needs none.
static void MachinesWithoutTrips()
{
    CHECK(Imported({30, 12}, {"Kod", "Açıklama"}, {{"PRES-1", "Büyük pres"}, {"PRES-2", "Küçük pres"}}) == "++");
    Expect("machines",
        "select string_agg(demir_ismi, ', ' order by demir_kodu) from mrpmakine where demir_kodu like 'PRES%'",
        "Büyük pres, Küçük pres");
}

static void OwnFieldsBecomeColumns()
{
    // Two rows with the same field and different options define one list. The third name, with a
    // space in it, is refused.
    CHECK(Imported({1, 997}, {"Tür (4: belge)", "Saha Adı", "Başlık", "Giriş Şekli", "Sıra", "Seçenek"},
              {{4, "BOLGE", "Bölge", "Liste", 1, "Doğu"}, {4, "BOLGE", "Bölge", "Liste", 2, "Batı"},
                  {4, "bölge x", "Bölge", "Liste", 1, "Doğu"}})
        == "++-");
    CHECK(Imported({1, 998}, {"Belge ve Yeri", "Saha Adı", "Sıra"},
              {{"TBLSIPAMASSAHAEK_6", "BOLGE", 1}, {"TBLKULLANP", "BOLGE", 1}})
        == "+-");
    // Read the way a document would read its fields: the place TBLSIPAMASSAHAEK_6 is split into
    // table and suffix. One field must come back with both options in the order of their numbers,
    // Doğu before Batı.
    TKulAlanListe fields;
    fields.ReadKulAlanFields({.TableName = "TBLSIPAMASSAHAEK", .FieldSuffix = "6"});
    CHECK(fields.Errors.isEmpty() && fields.Fields.size() == 1
        && fields.Fields[0].AlanItemList == QStringList({"Doğu", "Batı"}));

    // The column follows its definition, as long as it loses no value.
    const auto defined = [](const char* kind, int length) {
        return Imported({1, 997}, {"Tür (4: belge)", "Saha Adı", "Başlık", "Değer Tipi", "Uzunluk"},
            {{4, "AGIRLIK", "Ağırlık", kind, length}});
    };
    CHECK(defined("Tam sayı", 0) == "+");
    // Placing the field gives the table its column, agirlik_6, which the next statements fill and
    // convert.
    CHECK(Imported({1, 998}, {"Belge ve Yeri", "Saha Adı", "Sıra"}, {{"TBLSIPAMASSAHAEK_6", "AGIRLIK", 2}}) == "+");
    Run("insert into tblsipamassahaek (fatirs_no, agirlik_6) values ('1', 12)");
    // A whole number loses nothing as a decimal one, so 12 may be converted.
    CHECK(defined("Ondalıklı sayı", 0) == "+");
    Run("update sipamassahaek set agirlik_6 = 12.5");
    // With 12.5 stored, a whole number would lose the half and a text of 3 characters is too short
    // for the four of "12.5"; a text of 10 holds it.
    CHECK(defined("Tam sayı", 0) == "-" && defined("Yazı", 3) == "-" && defined("Yazı", 10) == "+");
    Run("update sipamassahaek set agirlik_6 = 'on iki'");
    // Words cannot become a number, but the column may grow from 10 characters to 60 and keep
    // them.
    CHECK(defined("Ondalıklı sayı", 0) == "-" && defined("Yazı", 60) == "+");
    Expect("the field's values",
        "select agirlik_6 || ' ' || pg_typeof(agirlik_6) from sipamassahaek where fatirs_no = '1'",
        "on iki character varying");
}

int main()
{
    return WorkInDemo({[](TTypingUser& user) {
        // The order counts: ACorrectedWorkbook imports its price before SizesThatTwoStocksHave
        // changes the price list setting, and RecipesInACircle has to clear its recipes before
        // that test reads one.
        ContractsHaveTerms();
        CardNumbersAreMasked();
        AccountsOfCustomers();
        ACorrectedWorkbook();
        CodesInOtherLetters();
        ListsOfOtherPrograms();
        NewCardsNeedTheirColumns();
        DaysHaveNames();
        RecipesInACircle();
        ForecastsHaveLines();
        MachinesWithoutTrips();
        SizesThatTwoStocksHave(user);
        OwnFieldsBecomeColumns();
    }});
}
