// The demo company's variants through each page of the window for combinations, and the window again for lines that
// are there.
#include "module/conditions/dialogs/combination_form.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/tests/typing_user.h"
#include "platform/database/test_database.h"

// Checks what the combination window makes of the lines of the entry form: several variants at one
// go, their prices, terms and amounts, and a second visit to lines that are already there. A road
// puts its keystrokes into choose and then has the window opened; the answer prepared in main
// calls choose and presses OK. Store leaves the line, after which the database is asked for the
// stored lines, without the document being confirmed. The roads share one session and one
// database, so several of them put back the parameters and prices they have changed.
struct TVariantUser : TTypingUser {
    std::function<void(TfrmComb&)> choose{};

    void Start(const char* number, const char* stock)
    {
        Open(1);
        Header(number);
        Enter("Kod", QString(stock) + '\n');
    }
    // Moving the focus out of the line's fields is what stores the line. The messages are run
    // until none is left, so that the database can be asked right afterwards.
    void Store() const
    {
        Form()->KalemEkleDuzeltEdit->SetFocus();
        while (ProcessMessages()) {
        }
    }
    // Lines come in their order in the document, joined by semicolons, as in "BYZ, L 3 150; BYZ, M
    // 4 150". The inner join leaves out lines whose variant code is unknown, so such a line shows
    // up as a missing one.
    void ExpectLines(const char* what, const char* expected) const  // values, quantity, price
    {
        Expect(what,
            "select string_agg(concat_ws(' ',yapacik,trim_scale(sthar_gcmik),trim_scale(sthar_bf)),'; ' order by sira) "
            "from sthar"
            " join esnyapmas using (yapkod) where fisno='"
                + Form()->GnlFat->Ust.FatIrs_No + "'",
            expected);
    }
};

// Row 0 is the heading, so combinations start at row 1. The keys go to the window and reach the
// grid only because it has been given the focus first.
static void Cell(TfrmComb& window, int col, int row, const char* keys)
{
    window.Page().Grid().SetFocus();
    window.Page().Grid().MoveTo(col, row);
    window.Type(keys);
}

static void AllCombinations(TVariantUser& user)
{
    user.Start("1", "TSR-001");
    user.choose = [](TfrmComb& window) {
        window.tbSabitGec->Click();
        // Nine combinations and the heading.
        CHECK(window.Page().Grid().RowCount() == 10);
        Cell(window, 1, 1, "3\n");
        Cell(window, 1, 2, "4\n");
    };
    user.Form()->dbyapkod->sbCombination->Click();
    user.Store();
    user.ExpectLines("two of nine", "BYZ, L 3 150; BYZ, M 4 150");

    // Brings the first stored line back into the editor; the window then shows the variants that
    // are already in the document.
    user.Form()->KalemGetir(0, true);
    user.choose = [](TfrmComb& window) {
        // The heading and the two lines there are, not the nine combinations again.
        CHECK(window.Page().Grid().RowCount() == 3);
        // A quantity of 0 takes the line of L out; M goes from 4 to 6. No Store follows, so the
        // window has to write both changes itself.
        Cell(window, 1, 1, "0\n");
        Cell(window, 1, 2, "6\n");
    };
    user.Form()->dbyapkod->sbCombination->Click();
    user.ExpectLines("one gone, one changed", "BYZ, M 6 150");

    user.Form()->KalemGetir(0, true);  // another colour costs the same: the line has changed all the same
    // Only the variant code changes, from M to L, while quantity 6 and price 150 stay. LeaveLine
    // must see that as a change by itself, or the line would keep its old variant.
    user.Form()->dbyapkod->SetYapKod("BYZ-L");
    CHECK(user.Form()->LeaveLine());
    user.ExpectLines("another size, left by a click", "BYZ, L 6 150");
}

// 14 kilograms and a packaging levy of 70, which are typed for three pieces in L and four in M together.
static void AmountsOfAll(TVariantUser& user)
{
    // Both parameters are set before the form is opened and switched off again at the end, because
    // the next roads work in the same database.
    Parameter("gekap='E', ikinci_miktar_girils='E'");
    user.Start("45", "TSR-001");
    user.choose = [](TfrmComb& window) {
        window.tbSabitGec->Click();
        Cell(window, 1, 1, "3\n");
        Cell(window, 1, 2, "4\n");
    };
    user.Form()->dbyapkod->sbCombination->Click();
    // The amounts are typed once, after the window has given 3 and 4 pieces, and are shared out by
    // pieces: 14 / 7 = 2 for one piece gives 6 and 8, and 70 / 7 = 10 gives 30 and 40.
    user.Enter("Miktar2", "14\n");
    user.Enter("gekapAmbTutar", "70\n");
    user.Store();
    Expect("shared",
        "select string_agg(concat_ws(' ', trim_scale(sthar_gcmik), trim_scale(sthar_gcmik2), "
        "trim_scale(gekapambalajtutar)), ', ' order by sira) from sthar l join tblkalemdetay d on "
        "d.refinckeyno=l.inckeyno and d.tablotipi=1 where fisno like '%045'",
        "3 6 30, 4 8 40");
    Parameter("gekap='H', ikinci_miktar_girils='H'");
}

// Each variant has the terms of its own quantity, as if it had been typed: of TSR one is free for three, and 9 % come
// from 600 lira on.
static void UnderACondition(TVariantUser& user)
{
    // The steps of the condition: 4 % from the start and 9 % from 600 on, and one piece free for
    // three.
    Run("insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, listefiati, degeri, rangeisk, miktut, "
        "hangiisk, "
        "deger1, isk1, malfmiktar1, malfazlasi1) values ('BAYI', '2020-01-01', 'TSR-001', 1, 4, 'E', 'T', 1, 600, 9, "
        "3, "
        "1)");
    Parameter("c_yedek16='E', mal_fazlasi_iskonto='E'");
    user.Open(1);
    user.Header("5");
    user.Enter("Kosul_Kodu", "BAYI\n");
    user.Enter("Kod", "TSR-001\n");
    user.choose = [](TfrmComb& window) {
        window.tbSabitGec->Click();
        Cell(window, 1, 1, "2\n");
        Cell(window, 1, 2, "7\n");
    };
    user.Form()->dbyapkod->sbCombination->Click();
    user.Store();
    // L has 2 pieces, 2 * 150 = 300, which stays below 600: 4 % and nothing free. M has 7, which
    // make 1050 and bring 9 % and 7 / 3 = 2 free pieces, so 9 are stored. The pattern has a zero
    // before the 5 to leave out documents 15, 25 and 45.
    Expect("terms of each",
        "select string_agg(concat_ws(' ', trim_scale(sthar_gcmik), trim_scale(sthar_malfisk), "
        "trim_scale(sthar_satisk*100000)), ', ' order by sira) from sthar where fisno like '%05'",
        "2 0 4, 9 2 9");

    // So it is for who corrects them in the window.
    user.Form()->KalemGetir(0, true);
    // The quantities change places in size. The 9 of L now earn 3 free pieces and 9 %, stored as
    // 12, while M falls back to 2 pieces, 4 % and nothing free. Terms left over from the first
    // visit would show here.
    user.choose = [](TfrmComb& window) {
        Cell(window, 1, 1, "9\n");
        Cell(window, 1, 2, "2\n");
    };
    user.Form()->dbyapkod->sbCombination->Click();
    Expect("terms of the corrected",
        "select string_agg(concat_ws(' ', trim_scale(sthar_gcmik), trim_scale(sthar_malfisk), "
        "trim_scale(sthar_satisk*100000)), ', ' order by sira) from sthar where fisno like '%05'",
        "12 3 9, 2 0 4");
    // Free goods that somebody gives instead are for all of them together.
    user.Open(1);
    user.Header("25");
    user.Enter("Kosul_Kodu", "BAYI\n");
    user.Enter("Kod", "TSR-001\n");
    user.choose = [](TfrmComb& window) {
        window.tbSabitGec->Click();
        Cell(window, 1, 1, "2\n");
        Cell(window, 1, 2, "7\n");
    };
    user.Form()->dbyapkod->sbCombination->Click();
    // The typed 4 replace what the quantities would have earned. They all go to the first line, 2
    // + 4 = 6, and the second keeps its 7 without the 2 free ones it had above.
    user.Enter("Malfazlasi", "4\n");
    user.Store();
    Expect("free goods that were typed",
        "select string_agg(concat_ws(' ', trim_scale(sthar_gcmik), trim_scale(sthar_malfisk)), ', ' order by sira) from"
        " sthar where fisno like '%25'",
        "6 4, 7 0");
    // From here the condition gives another stock away, so free goods become lines of their own
    // instead of a larger quantity.
    Run("update tblkosdetay set malfstokkodu = 'STK-001' where kosul_kod = 'BAYI' and stokkodu = 'TSR-001'");
    user.Open(1);
    user.Header("15");
    user.Enter("Kosul_Kodu", "BAYI\n");
    user.Enter("Kod", "TSR-001\n");
    user.choose = [](TfrmComb& window) {
        window.tbSabitGec->Click();
        Cell(window, 1, 1, "3\n");
        Cell(window, 1, 2, "6\n");
    };
    user.Form()->dbyapkod->sbCombination->Click();
    user.Store();
    // 3 pieces earn one gift and 6 earn two. The gifts stay apart, one line for each variant, and
    // stand after both variants, not each after its own.
    Expect("gifts",
        "select string_agg(concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik)), ', ' order by sira) from sthar where "
        "fisno like '%15'",
        "TSR-001 3, TSR-001 6, STK-001 1, STK-001 2");
    // The row of the condition stays in the table; no road that runs after this one types a
    // condition code.
    Parameter("c_yedek16='H', mal_fazlasi_iskonto='H'");
}

// L costs 20 more than the stock, unless a price was typed for all of them.
static void PricesOfFeatures(TVariantUser& user)
{
    // 20 on top of the stock's 150 makes 170 for L, while M has no price of its own yet and stays
    // at 150.
    Run("insert into tblesnyapfiyat (ozkod,degerkod,a_s,fiyat1) values ('BEDEN','L','S',20)");
    // An empty price means that none is typed. The last case types 170, which is just what L costs
    // anyway: it must still count as typed, so M gets 170 as well and not its 150.
    for (const auto& [number, price, expected] : {std::tuple("6", "", "BYZ, L 3 170; BYZ, M 4 150"),
             {"7", "120\n", "BYZ, L 3 120; BYZ, M 4 120"}, {"8", "170\n", "BYZ, L 3 170; BYZ, M 4 170"}}) {
        user.Start(number, "TSR-001");
        user.choose = [](TfrmComb& window) {
            window.tbSabitGec->Click();
            Cell(window, 1, 1, "3\n");
            Cell(window, 1, 2, "4\n");
        };
        user.Form()->dbyapkod->sbCombination->Click();
        if (*price)
            user.Enter("Fiyat", price);
        user.Store();
        user.ExpectLines(number, expected);
    }
    // Without a price of the stock each costs what its size does, also when the window is opened twice.
    Run("insert into tblesnyapfiyat (ozkod,degerkod,a_s,fiyat1) values ('BEDEN','M','S',10);"
        "update tblstsabit set satis_fiat1=0 where stok_kodu='TSR-001';"
        "update tblstokfiat set fiyat1=0 where stokkodu='TSR-001'");
    // The price of the stock was set to 0 in both tables it is kept in. The window is opened for L
    // and then for M within one line, and the second visit must neither lose the first quantity
    // nor add the price of L to that of M.
    user.Start("9", "TSR-001");
    for (const int row : {1, 2}) {
        user.choose = [row](TfrmComb& window) {
            window.tbSabitGec->Click();
            Cell(window, 1, row, "3\n");
        };
        user.Form()->dbyapkod->sbCombination->Click();
    }
    user.Store();
    user.ExpectLines("prices of sizes alone", "BYZ, L 3 20; BYZ, M 3 10");
    // It has one for other customers: the size is only dearer by that, and somebody has to say its price.
    Run("update tblstokfiat set fiyat2=150 where stokkodu='TSR-001'");
    for (const auto& [number, condition] : {std::pair("10", ""), {"11", "BAYI\n"}}) {
        // The second pass types a condition, for which this parameter is switched on. It is set
        // before Open, so that the new form starts with it.
        Parameter(*condition ? "c_yedek16='E'" : "c_yedek16='H'");
        user.Open(1);
        user.Header(number);
        if (*condition)
            user.Enter("Kosul_Kodu", condition);
        user.Enter("Kod", "TSR-001\n");
        user.choose = [](TfrmComb& window) {
            window.tbSabitGec->Click();
            Cell(window, 1, 1, "3\n");
        };
        user.Form()->dbyapkod->sbCombination->Click();
        // A price of 20 would be the surcharge taken for the whole price. The field has to stay at
        // 0 until somebody types one.
        CHECK(ParseAmount(user.Form()->Fiyat->Text()) == 0);
    }
    Parameter("c_yedek16='H'");
    // The roads after this one expect 150 for the stock and no surcharge for a size.
    Run("delete from tblesnyapfiyat where ozkod='BEDEN';"
        "update tblstsabit set satis_fiat1=150 where stok_kodu='TSR-001';"
        "update tblstokfiat set fiyat1=150, fiyat2=0 where stokkodu='TSR-001'");
}

// Sizes that come back together are each worth what they were billed at.
static void Returned(TVariantUser& user)
{
    // The sale is saved first, with L at 150 and M at 90, so that the return has a document to
    // refer to.
    TSampleDocument sale;
    sale.Head("000000000000021");
    for (const auto& [variant, price] : {std::pair("BYZ-L", 150), {"BYZ-M", 90}}) {
        sale.Line("TSR-001", 5, price);
        // The variant is set on the line that was just added, so this must follow Line within the
        // same pass.
        sale.fat.FGnlKalemler.SonKalem()->Yapkod = QString(variant);
    }
    CHECK(sale.Save() || sale.Tell());
    user.Open(2);
    user.Header("22");
    user.Form()->DocumentType->Set(ftIade);
    user.Enter("Kod", "TSR-001\n");
    user.choose = [](TfrmComb& window) {
        window.tbSabitGec->Click();
        Cell(window, 1, 1, "1\n");
        Cell(window, 1, 2, "2\n");
    };
    user.Form()->dbyapkod->sbCombination->Click();
    // Only 21 is typed for the document that was saved as 000000000000021.
    user.Enter("IadeFatNo", "21\n");
    user.Enter("IadeMlyt", "10\n");
    user.Store();
    // Each size takes the price of its own line in the sale. One price for both, or the 10 typed
    // above, would be wrong here.
    user.ExpectLines("returned", "BYZ, L 1 150; BYZ, M 2 90");
}

static void TypedValues(TVariantUser& user)
{
    user.Start("2", "PRD-001");
    user.choose = [](TfrmComb& window) {
        for (int row = 1; row <= 2; row++) {  // the same curtain twice
            // The first row is there when the window opens; another must be added before it can be
            // filled.
            if (row > 1)
                window.tbEkle->Click();
            Cell(window, 1, row, "2\n");
            window.Page().Grid().MoveTo(2, row);
            window.Page().Grid().MakeCellReadyToUse(2, row);  // white is proposed
            window.Page().Grid().ClearActiveControl();
            // The width in column 3 is still to come, so the list must refuse the row now and
            // accept it after the 140.
            CHECK_RAISES(EKorvanWarning, window.Page().FillOutList());
            Cell(window, 3, row, "140\n");
        }
    };
    user.Form()->dbyapkod->sbCombination->Click();
    user.Store();
    // Two rows of 2 with the same values become one line of 4, not two lines with the same
    // variant.
    user.ExpectLines("typed width", "BYZ, 140 4 400");
    // The width was typed twice but may be recorded only once, or the answer would be "140 140".
    Expect("the width is known now", "select string_agg(degerkod,' ') from esnoztra where ozkod='EN'", "140");
}

// Prices of the table are in lira, whatever currency the line gets after it, unless another price is typed there.
static void Matrix(TVariantUser& user)
{
    WriteSetting("ESNEKYAP", "ASORTI", "");
    // Today's rate is deleted before it is written, so that exactly one rate, 40, is in force.
    Run("delete from doviz where sira = 1 and tarih = current_date;"
        "insert into doviz (sira, tarih, dov_alis, dov_satis) values (1, current_date, 40, 40)");
    Parameter("doviz_takip='E'");
    user.choose = [](TfrmComb& window) {
        const TMatrixCombinations& page = *window.tsAsorti;
        CHECK(&window.Page() == &page);
        // Rows are colours and columns are sizes starting with 40, so two columns further on is
        // 42. This gives one white pair in 40 and two blue ones in 42.
        Cell(window, page.colSutunOzBas, 1, "1\n");
        Cell(window, page.colSutunOzBas + 2, 2, "2\n");
        Cell(window, page.colAsortiFiyat, 1, "800\n");
        Cell(window, page.colAsortiFiyat, 2, "850\n");
        // Row 3 comes below the two colours and holds the sum, 1 + 2.
        CHECK(page.Grid().Cells(page.colAsortiTopMik, 3) == "3");
    };
    // The same table is filled three times: as it is, with a currency typed after it, and with a
    // price typed after it. The 800 must not be taken as an amount in the currency, which at the
    // rate of 40 would make 32000. The typed 900 goes to both lines.
    for (const auto& [number, field, keys, expected] : {std::tuple("3", "", "", "BYZ, 40 1 800; LCV, 42 2 850"),
             {"13", "DovTip", "1\n", "BYZ, 40 1 800; LCV, 42 2 850"},
             {"14", "Fiyat", "900\n", "BYZ, 40 1 900; LCV, 42 2 900"}}) {
        // Only the pass with DovTip has a customer with a currency; the comparison gives 1 there
        // and 0 in the others.
        Run(QString("update tblcasabit set dovizlimi = '%1', doviz_tipi = %2 where cari_kod = '120001'")
                .arg(*field == 'D' ? "E" : "H")
                .arg(*field == 'D'));
        user.Start(number, "AYK-001");
        user.Form()->dbyapkod->sbCombination->Click();
        if (*field)
            user.Enter(field, keys);
        user.Store();
        user.ExpectLines(number, expected);
        CHECK(user.Form()->GnlFat->FGnlKalemler.SonKalem()->STra_DOVTIP == (*field == 'D'));
    }
    Run("update tblcasabit set dovizlimi = 'H', doviz_tipi = 0 where cari_kod = '120001'");

    // White costs 900 and blue 950: a price that is typed for one colour leaves the other its own, seen twice or not.
    for (const auto& [number, row, expected] :
        {std::tuple("23", 1, "BYZ, 40 1 800; LCV, 42 2 950"), {"24", 2, "BYZ, 40 1 900; LCV, 42 2 800"}}) {
        // Just one row gets a price. With row 1, white is 800 and blue keeps 950; with row 2,
        // white keeps 900 and blue is 800.
        user.choose = [row](TfrmComb& window) {
            const TMatrixCombinations& page = *window.tsAsorti;
            Cell(window, page.colSutunOzBas, 1, "1\n");
            Cell(window, page.colSutunOzBas + 2, 2, "2\n");
            Cell(window, page.colAsortiFiyat, row, "800\n");
        };
        user.Start(number, "AYK-001");
        user.Form()->dbyapkod->sbCombination->Click();
        // The second visit types nothing and is only confirmed with OK, which must leave the typed
        // price and the proposed one as they were.
        user.choose = [](TfrmComb&) {};
        user.Form()->dbyapkod->sbCombination->Click();
        user.Store();
        user.ExpectLines(number, expected);
    }
}

static void WholeSets(TVariantUser& user)
{
    WriteSetting("FATURA", "ASORTISAHA", "2");
    WriteSetting("FATURA", "ASORTIGRID2", "");
    // Set before the stock is entered, because no button is pressed in this road: the window comes
    // by itself when the focus goes to the quantity.
    user.choose = [](TfrmComb& window) {
        CHECK(&window.Page() == window.TsAsorti2);
        Cell(window, TSetCombinations::colSetMiktar, 2, "3\n");
    };
    user.Start("4", "AYK-001");
    user.Form()->Miktar->SetFocus();
    user.Store();
    // The line for size 41 has twice the quantity of 40 and 42, so a set is 1, 2 and 1 pairs.
    // Three sets in the second row make 3, 6 and 3 in blue.
    user.ExpectLines("three blue sets", "LCV, 40 3 950; LCV, 41 6 950; LCV, 42 3 950");
}

int main()
{
    // Without a buffer, what was printed before a crash is not lost.
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    // Done before the session is opened, so that the session starts with variants switched on.
    db::Connect(database.login())->run("update tblstokparam set esnekyap='E'");
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        TVariantUser user{{*session}};
        TAnswers answers = user.Answers();
        // The former handler is copied into the new one before it is replaced; boxes that are not
        // the combination window still go to it. A road must have set choose before its window
        // opens, since calling an empty one throws.
        answers.Form = [&, box = answers.Form](TForm& form) {
            auto* window = dynamic_cast<TfrmComb*>(&form);
            if (!window)
                return box(form);
            user.choose(*window);
            window->btnOK->Click();
            return true;
        };
        const TPreparedAnswers prepared(answers);
        for (const auto road : {AllCombinations, AmountsOfAll, PricesOfFeatures, UnderACondition, Returned, TypedValues,
                 Matrix, WholeSets})
            road(user);
        // What the boxes have said is printed only when something failed, to help find the reason.
        if (failures)
            std::puts(qPrintable(user.told.join('\n')));
        // Open closes the form of the last road first, while the prepared answers still hold for a
        // question that may come with it.
        user.Open(1);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
