// Totals that depend on tables: bands of the special tax, gold at the day's rate, withholding codes and their accounts.
#include "module/core/containers/record_tree.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// Checks totals that need rows in the database: tax bands, an exchange rate and withholding
// accounts. Each test writes its rows through Run, builds a TGnlFat with one line from Goods,
// calculates it and reads the header. Run uses the session in force, so main gives each test its
// own db::TestCase, login and scope before calling it.
static void Run(const char* sql) { NeededSession().Connection().run(sql); }

static TGnlKalem Goods(double quantity, double price)
{
    TGnlKalem line;
    line.STra_GCMIK = quantity;
    line.STra_BF = line.Yed_Bf = price;
    line.STra_KDV = 20;
    return line;
}

static void TaxBands()
{
    Run("insert into tblstokotvkodtra (otvkod,altlimit,ustlimit,oran) values ('A',0,99.99,10),('A',100,1000,50)");
    // 99.99 lies in the first band and pays 10 %, while 100 is already in the second and pays 50.
    // With VAT included, 119 is 99.17 before VAT and stays in the first band: 99.17 / 1.1 leaves a
    // tax of 9.02. 2000 is above both bands and bears none.
    for (const auto& [price, included, tax] :
        {std::tuple(99.99, false, 10.0), {100.0, false, 50.0}, {119.0, true, 9.02}, {2000.0, false, 0.0}}) {
        TGnlFat document(nullptr, {}, afSFat, false, nullptr);
        document.Ust.KDV_Dahilmi = included;
        TGnlKalem line = Goods(1, price);
        line.OtvFlag = 1;
        line.OTVKod = "A";
        document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
        document.ToplamOlustur();
        // Where the price includes VAT, the tax has to come out of it, so the buyer still pays the
        // typed price.
        CHECK(document.Ust.OTV == tax && (!included || document.Ust.GenelToplam == price));
    }
}

static void Gold()  // VAT is taken from what the price exceeds the gold's value: 2 x (1,100 - 1,000)
{
    Run("insert into doviz values ('2026-01-01',1,2000,2000,2000,2000)");
    for (const auto& [price, included] : {std::pair(1100.0, false), {1120.0, true}}) {
        TGnlFat document(nullptr, {.Altin = 'E'}, afSFat, false, nullptr);
        document.Ust.KDV_Dahilmi = included;
        // The rate is stored for the 1st and the document is of the 5th, so the latest earlier
        // rate has to be found.
        document.Ust.Tarih = DateOf(2026, 1, 5);
        TGnlKalem line = Goods(2, price);
        line.DOVTIP = 1;
        // Half a unit at 2,000 makes a gold value of 1,000. The included price of 1,120 is that
        // plus 100 with 20 % VAT, so both prices give the same totals.
        line.BrCevrim = {{0.5, 0, 0, 0}};
        document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
        document.ToplamOlustur();
        CHECK(document.Ust.KDV == 40 && document.Ust.BrutTutar == 2200 && document.Ust.GenelToplam == 2240);
    }
}

static void Withholding()
{
    Run("insert into tbltevkifatkod "
        "(ozelkod,sube_kodu,isletme_kodu,satis_hesap_kodu,alis_hesap_kodu,pay,payda,i_yedek3) values "
        "('T',-1,-1,'391-09','191-09',9,10,602)");
    // At 20 % there is a row for any code ('-1') and one for T, and the exact one must win. At 10
    // % there is just the general row, which an unlisted code falls back on.
    Run("insert into tbltevkifatkdvkod (sube_kodu,modulno,kdvoran,tevkod,satis_hesap_kodu,alis_hesap_kodu) values "
        "(0,1,20,'-1','C','391-01'),(0,1,20,'T','C','391-02'),(0,1,10,'-1','C','391-03')");
    TGnlFat document(nullptr, {.FAT_ALTM2_TANIM = "TEVKİFAT", .TEV_KDV_KOD_DEGIS = 'E'}, afSFat, false, nullptr);
    document.Ust.KDV_Dahilmi = false;
    document.Ust.Kod2 = 'T';
    TGnlKalem line = Goods(1, 1000);
    document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
    document.ToplamOlustur();
    // Withholding works on a calculated document: of the VAT of 200, 9/10 is held back, hence
    // -180.
    document.Withholding.TevkifatOlustur(false);
    // TryGetValue has to stand before ResultArray, which is read as the result of that search.
    CHECK(document.Ust.Fat_AltM[2] == -180 && document.Withholding.TevkifatKdvTop.TryGetValue({"20", ""})
        && document.Withholding.TevkifatKdvTop.ResultArray[0]->MuhKod == "391-02");
    QString account;
    // With 'G' the purchase account is returned, with 'C' below the sales account.
    GetTevkifatHesapKodu("T", 'G', account);
    CHECK(account == "191-09");
    GetTevkifatHesapFromDoc("T", account, 'C', "", document);
    CHECK(account == "391-09");
    // X has no row, so the account passed as fourth argument is returned and replaces the 391-09
    // of the call before.
    GetTevkifatHesapFromDoc("X", account, 'C', "391", document);
    CHECK(account == "391");
    GetTevkifatKdvHesapKodu("C", 1, "X", account, 10);
    CHECK(account == "391-03");
    GetTevkifatKdvHesapKodu("C", 1, "X", account, 8);
    CHECK(account == "391-03");  // unknown: it stays
}

int main()
{
    const db::TestDatabase database;
    for (const auto test : {TaxBands, Gold, Withholding}) {
        // The scope ends before its session, and the session before the test case, because locals
        // are destroyed in reverse order.
        db::TestCase one(database);
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        test();
    }
    return failures;
}
