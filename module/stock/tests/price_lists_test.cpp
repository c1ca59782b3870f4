// Which price a stock has: by list, customer, date, branch, currency, unit and variant.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/session/tests/as_program.h"
#include "module/stock/balance.h"
#include "module/stock/price_lists.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// Writes price lists and stock movements with plain SQL, then checks which price and which balance
// the stock functions make of them. main logs in once and puts its session in force; Run and the
// functions under test work through that session. The tests share the database, and the first one
// drops a view that the price lookup of the second needs, so each runs inside its own
// db::TestCase. A wrong case in a table prints itself and raises failures, so the cases after it
// still run, and main returns the number.
static QDateTime Day(int year, int month, int day) { return QDateTime(QDate(year, month, day), QTime(0, 0)); }
static void Run(const char* sql) { NeededSession().Connection().run(sql); }

static void ByListCustomerAndDate()
{
    Run("update tblcasabit set fiyatgrubu='BAYI' where cari_kod='120002'");
    Run("insert into tblstokfiat (stokkodu,a_s,fiyatgrubu,bastar,bittar,sube_kodu,fiyat1,fiyat2,fiyat4,fiyatdoviztipi) "
        "values"
        " ('STK-001','S',null,'2026-01-01','2026-01-31',-1,120,115,7,0),"
        " ('STK-001','S','BAYI','2026-01-01',null,-1,90,85,null,1),"
        " ('STK-001','A',null,'2026-01-01',null,-1,60,55,null,0)");
    // The last day of the first list and the day after it, so the pair shows that bittar itself
    // still counts: 120 on the 31st, 100 on the 1st.
    const QDateTime january = Day(2026, 1, 31), february = Day(2026, 2, 1);
    // Number 0 is answered like number 1, with 120. Number 5 is empty in the list that holds, so
    // the list is found with a price of 0, which differs from finding none. A group in the query
    // counts only with useGroup: BAYI gives 90 in currency 1 with it and 120 without.
    struct Case {
        char side;
        const char* customer;
        QDateTime date;
        int number;
        const char* group;
        bool useGroup;
        bool found;
        double price;
        int currency;
    } cases[] = {{'S', "120001", january, 1, "", false, true, 120, 0},
        {'S', "120001", january, 0, "", false, true, 120, 0}, {'S', "120001", january, 2, "", false, true, 115, 0},
        {'S', "120001", january, 5, "", false, true, 0, 0},
        {'S', "120001", february, 1, "", false, true, 100, 0},  // the older list holds again
        {'S', "120002", january, 1, "", false, true, 90, 1},    // his group alone counts
        {'S', "120002", Day(2025, 12, 31), 1, "", false, false, 0, 0},
        {'S', "000000000000000", january, 1, "", false, true, 120, 0}, {'S', "", january, 1, "BAYI", true, true, 90, 1},
        {'S', "120001", january, 1, "BAYI", false, true, 120, 0}, {'A', "120001", january, 1, "", false, true, 60, 0},
        {'S', "120001", Day(2019, 12, 31), 1, "", false, false, 0, 0}};
    for (const Case& c : cases) {
        const TStokFiyati price = GetStockPrice({.A_S = QChar(c.side),
            .StokKodu = "STK-001",
            .CariKodu = c.customer,
            .Tarih = c.date,
            .FiyatNo = c.number,
            .FiyatGrubu = c.group,
            .FiyatGrubuKullan = c.useGroup});
        if (price.Bulundu != c.found || price.Fiyat != c.price || price.DovTip != c.currency) {
            std::printf("%c %s %s price %d: found %d, %g in %d\n", c.side, c.customer,
                qPrintable(c.date.toString("yyyy-MM-dd")), c.number, price.Bulundu, price.Fiyat, price.DovTip);
            failures++;
        }
    }
    // A price number that the card lacks and an unknown stock both give 0 here and raise nothing.
    CHECK(GetStockCardPrice('S', "STK-002", 1, false) == 250 && GetStockCardPrice('S', "STK-002", 9, false) == 0
        && GetStockCardPrice('A', "YOK", 1, true) == 0);
    // Stays last in this test, since every price lookup after it would fail.
    RunAsProgram("drop view stokfiat cascade");
    // never a price of 0
    CHECK_RAISES(std::exception, GetStockPrice({.StokKodu = "STK-001", .CariKodu = "120001", .Tarih = january}));
}

static void ByBranchUnitCurrencyAndVariant()
{
    // The flag is set on a copy, so the company of main's session keeps its own value for the next
    // test.
    auto company = std::make_shared<TG_VClass>(NeededSession().Company());
    company->DetayliFiatListesi = 'E';
    TBasisClass session(NeededSession().State(), company, NeededSession().Settings(), NeededSession().Login());
    // Declared after session, so it ends first and never leaves a destroyed session in force.
    const SessionScope scope(&session);
    Run("delete from tblstokfiat");
    Run("update tblstsabit set sat_dov_tip=1 where stok_kodu='STK-001'");
    Run("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyatdoviztipi,olcubr,yapkod) values"
        " ('STK-001','S','2026-01-05',-1,100,0,1,null),('STK-001','S','2026-01-04',-1,1100,0,2,null),('STK-001','S','"
        "2026-01-03',-1,3,1,1,null),"
        " ('STK-001','S','2026-01-02',-1,130,0,1,'KIRMIZI'),('STK-001','S','2026-01-06',0,95,0,1,null),('STK-001','S','"
        "2026-01-07',5,1,0,1,null),"
        " ('STK-002','S','2026-01-02',-1,4,1,1,null)");
    TFiyatManager prices;
    GetStockPrice({.StokKodu = "STK-001", .Tarih = Day(2026, 2, 1), .SubeKodu = 0, .FiyatManager = &prices});
    // Branch 0 has its own 95; branch 3 has none and gets the 100 of branch -1. KIRMIZI has its
    // own 130, while MAVI falls back to 95.
    struct Case {
        int branch;
        const char *variant, *currency;
        int unit;
        double price;
    } cases[] = {{0, "", "0", 1, 95}, {3, "", "0", 1, 100}, {0, "", "0", 2, 1100}, {0, "", "1", 1, 3},
        {0, "KIRMIZI", "0", 1, 130}, {0, "MAVI", "0", 1, 95}, {0, "MAVI", "", 1, 0}, {0, "", "2", 1, 0},
        {0, "", "", 0, 95}};
    // An expected price of 0 also means that SelectPrice must return false, and that the price
    // selected by the case before is gone.
    for (const Case& c : cases)
        if (const bool found = prices.SelectPrice(c.branch, c.variant, c.currency, c.unit);
            found != (c.price != 0) || prices.GetSelectedPrice() != c.price) {
            std::printf("branch %d, variant %s, currency %s, unit %d: %g\n", c.branch, c.variant, c.currency, c.unit,
                prices.GetSelectedPrice());
            failures++;
        }
    // Of the six rows of STK-001, the one of branch 5 was not loaded for branch 0.
    CHECK(prices.FiyatAdedi() == 5);
    prices.Yenile();
    GetStockPrice({.StokKodu = "STK-002", .Tarih = Day(2026, 2, 1), .FiyatManager = &prices});
    CHECK(prices.FiyatAdedi() == 0);  // the stock has no foreign price
}

static void Balances()
{
    Run("insert into tblsthar (stok_kodu,sube_kodu,depo_kodu,sthar_gckod,sthar_gcmik,sthar_tarih) values"
        " ('STK-001',0,1,'G',10,'2026-01-01'),('STK-001',0,1,'C',3,'2026-01-10'),('STK-001',0,2,'G',5,'2026-01-20')");
    Run("update tblstokph set stok_dagitim=1 where stok_kodu='STK-001' and depo_kodu=1");
    TXQuery q;
    // 10 - 3 + 5 over both warehouses is 12. Warehouse 1 alone has 7, less the 1 of stok_dagitim.
    CHECK(StokBakiyeGetir(q, {.StokKod = "STK-001", .SubeKod = 0}) == 12
        && StokBakiyeGetir(q, {.StokKod = "STK-001", .SubeKod = 0, .DepoKod = 1}) == 6);
    // With StokAyirma that 1 is not taken off.
    CHECK(StokBakiyeGetir(q, {.StokKod = "STK-001", .SubeKod = 0, .DepoKod = 1, .StokAyirma = true}) == 7
        && StokBakiyeGetir(q, {.StokKod = "YOK"}) == 0);
    // What comes after the date is left out but what leaves after it is taken off: 10 - 3, without
    // the 5 of 20 January.
    CHECK(StokBakiyeGetir(q, {.StokKod = "STK-001", .SubeKod = 0, .Tarih = Day(2026, 1, 1)})
        == 7);  // 3 of 10 leave later
    CHECK(StokBakiyeGetir(q,
              {.StokKod = "STK-001",
                  .SubeKod = 0,
                  .DepoKod = 1,
                  .InTransaction = true,
                  .StokAyirma = true,
                  .Tarih = Day(2026, 1, 15)})
        == 7);
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope scope(session.get());
    for (const auto test : {ByListCustomerAndDate, ByBranchUnitCurrencyAndVariant, Balances}) {
        // Needs its name: an unnamed object would end before test() runs.
        const db::TestCase undone(database);
        test();
    }
    return failures;
}
