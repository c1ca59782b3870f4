/*
 * Fills a few stocks, customer codes, barcodes and serial numbers into a test database and checks
 * which stock a code leads to. After that it checks how a cheque number is padded and how an
 * average of days is weighted. The work goes through the connection of one session, which is in
 * force before the first search.
 */
#include "module/data/cards/stock_codes.h"
#include "module/data/cards/payment_papers.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

int main()
{
    db::TestDatabase database;
    db::TestCase rolledBack(database);
    auto company = std::make_shared<TG_VClass>();
    company->SeriTakibi = 'E';
    company->EsnekYap = true;
    TBasisClass session({.AdminKullanici = true, .AktifModulNo = 1}, company, {}, database.login());
    SessionScope inForce(&session);
    auto& connection = session.Connection();
    // The codes overlap: U1 is the maker's code of S1, the second barcode of S2 and, for customer
    // 120001, a code of S3. X is a stock and also, further down, a barcode of S1. Each search thus
    // shows which source comes first.
    connection.run("INSERT INTO tblstsabit (stok_kodu, uretici_kodu, barkod2, sube_kodu) VALUES ('S1', 'U1', NULL, 0), "
                   "('S2', NULL, 'U1', 0), ('S3', NULL, 'B3', 0), ('X', NULL, NULL, 0)");
    connection.run(
        "INSERT INTO tblcaristok (stok_kodu, cari_kod, caristok_kodu, yapkod) VALUES ('S3', '120001', 'U1', 'K7')");
    connection.run("INSERT INTO tblstokbar (barkod, stok_kodu, yapkod) VALUES ('8690', 'S2', 'K9'), ('X', 'S1', NULL)");
    // Only the row with G can be found by its serial number; SN2 has C and leads nowhere.
    connection.run("INSERT INTO tblseritra (sube_kodu, stok_kodu, seri_no, gckod) VALUES (0, 'S1', 'SN1', 'G'), (0, "
                   "'S2', 'SN2', 'C')");

    connection.run("INSERT INTO tblstokasortitra (stok_kodu, asortikod, asortistokkod) VALUES ('S1', 'YAZ', 'S1-YAZ')");

    struct {
        const char* code;
        TStokArama search;
        const char *stock, *variant, *serial, *set = "";
    } const cases[] = {{"U1", {}, "S1", "", ""},     // the maker's code before another stock's barcode
        {"U1", {.Cari = "120001"}, "S3", "K7", ""},  // the customer's own code before all
        {"B3", {}, "S3", "", ""}, {" 8690 ", {}, "S2", "K9", ""}, {"8690", {.BarkodTablosu = false}, "", "", ""},
        {"X", {}, "S1", "", ""}, {"X", {.BarkodTablosu = false}, "X", "", ""},
        {"X", {.StokKodu = false, .BarkodTablosu = false}, "", "", ""}, {"SN1", {.Seriler = true}, "S1", "", "SN1"},
        {"SN2", {.Seriler = true}, "", "", ""}, {"SN1", {}, "", "", ""}, {"' OR '1'='1", {}, "", "", ""},
        {"S1-YAZ", {.StokKodu = false}, "S1", "", "", "YAZ"}, {"", {}, "", "", ""}};
    // With the barcode table X leads to S1, without it to X itself, and with StokKodu off as well
    // to nothing. Blanks around a code are ignored. Where nothing is found the fields stay empty.
    for (const auto& one : cases) {
        const TStokBulunan found = FindStokByBarkod(one.code, one.search);
        CHECK(found.StokKodu == one.stock && found.YapKod == one.variant && found.SeriNo == one.serial
            && found.AsortiKod == one.set);
    }

    // From here on A is a known series: A123 becomes A and fourteen digits, fifteen characters in
    // all. With 10 as the second argument A1 is not taken apart but padded as a whole.
    session.Connection().run("UPDATE tblmcekno SET seri='A'");
    CHECK(GetCekSenetSeri(" A123 ", 9) == "A00000000000123" && GetCekSenetSeri("123", 9) == "000000000000123"
        && GetCekSenetSeri("", 9).isEmpty());
    CHECK(GetCekSenetSeri("A1", 10) == "0000000000000A1");
    TOrtalamaVade average;
    // The second call builds on the first: (30*100 + 60*300) / 400 is 52.5, rounded to 53. A
    // weight of zero gives 0, not a division by zero.
    CHECK(average.AddWeightedDueDay(30, 100) == 30 && average.AddWeightedDueDay(60, 300) == 53
        && TOrtalamaVade().AddWeightedDueDay(5, 0) == 0);
    return failures;
}
