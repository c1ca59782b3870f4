// What a line costs by its header where no list and no card says it: what its customer paid last, what was paid for the
// goods, or what they have cost.
#include "module/conditions/terms_now.h"
#include "module/core/session/login.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"

// Stores a document with a single line of STK-005, the past that the cases below look back on.
// Tell() is reached only if Save() fails.
static void Save(TAltFat kind, const char* number, const char* customer, double quantity, double price)
{
    TSampleDocument document(kind);
    document.Head(number, customer);
    document.Line("STK-005", quantity, price);
    CHECK(document.Save() || document.Tell());
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Takes the list prices and the card prices away from STK-005, so that a price can come only
    // from earlier documents or from cost.
    Database().run("delete from tblstokfiat where stokkodu = 'STK-005'; update tblstsabit set satis_fiat1 = 0,"
                   " alis_fiat1 = 0, sat_dov_tip = 0, alis_dov_tip = 0 where stok_kodu = 'STK-005'");
    // Copies an existing customer and supplier under new codes, replacing nothing but cari_kod.
    // 120009 and 320009 are thus complete accounts without any document of their own.
    for (const char* table : {"tblcasabit", "tblcasabitek"})
        Database().run(Sql("insert into %1 select (jsonb_populate_record(c, jsonb_build_object('cari_kod', other))).*"
                           " from %1 c, (values ('120001', '120009'), ('320001', '320009')) o (own, other)"
                           " where cari_kod = own",
            SqlPiece{table})
                           .toStdString());
    WriteSetting("FATURA", "STOKSONFIYAT", "C");  // of sales alone
    // One purchase at 50 and sales at 70 and 80 to two customers; the prices expected below are
    // these.
    Save(afAFat, "000000000000901", "320001", 10, 50);
    Save(afSFat, "000000000000902", "120001", 1, 70);
    Save(afSFat, "000000000000903", "120002", 1, 80);
    // A sale looks at its own customer's past, so 120009 gets 0 though others have bought. A
    // purchase finds 50 even from a supplier who never sold the goods, and a move gets 50 without
    // counting as paid last.
    const struct {
        const char* what;
        TAltFat kind;
        const char* customer;
        double price;
        bool isPaidLast = false, isOrdered = false;
    } cases[] = {{"sold again", afSFat, "120001", 70}, {"sold to another customer", afSFat, "120002", 80},
        {"sold for the first time", afSFat, "120009", 0}, {"bought again", afAFat, "320001", 50, true},
        {"bought elsewhere", afAFat, "320009", 50, true}, {"moved", afLokalDepo, "120001", 50},
        {"moved for an order of 90", afLokalDepo, "120001", 50, false, true}};
    for (const auto& each : cases) {
        TSampleDocument document(each.kind);
        document.Head("000000000000999", each.customer);
        document.Line("STK-005", 1, 90);
        TGnlKalem& line = *document.fat.FGnlKalemler.IlkKalem();
        // The order number is what sets the last case apart: the line carries 90, yet the offer
        // has to stay at 50.
        line.STra_SIPNUM = each.isOrdered ? "000000000000001" : "";
        TTermsNow now(document.fat);
        const TOffer offer = now.Of(line);
        // Three things can fail here but the message prints the price alone; if that is right,
        // isPaidLast or IsAgreed() was wrong.
        if (offer.price.price != each.price || offer.isPaidLast != each.isPaidLast || now.IsAgreed(line))
            std::printf("%s: %g\n", each.what, offer.price.price), failures++;
    }
    // The same line under the same condition gets 0 or 5, depending on DEPODA_ISKONTO alone.
    for (const auto& [given, discount] : {std::pair(QChar('H'), 0), {QChar('E'), 5}}) {  // to what is moved
        TSampleDocument document(afLokalDepo);
        document.Head("000000000000998");
        document.Line("STK-001", 1, 100);
        document.fat.Ust.KosulKodu = "BAYI";
        document.fat.Ust.KosulTarihi = document.fat.Ust.FiyatTarihi = document.fat.Ust.Tarih;
        document.fat.Prm.MAL_BAZI_ISKONTOSU = 'E';
        document.fat.Prm.DEPODA_ISKONTO = given;
        CHECK(TTermsNow(document.fat).Of(*document.fat.FGnlKalemler.IlkKalem()).terms.STra_SatIsk == discount);
    }
    return failures;
}
