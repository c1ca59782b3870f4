/*
 * Holds the table of demo sales, with the state each one is to end in, and prepares the cards and
 * parameters that they need. The cards have to be made before the sales are entered, since some
 * rows name a customer or an item that only these statements create. The same table serves both
 * companies, and a single sale can be looked up by its fate.
 */
#include "module/entry/demo_sales.h"
#include "module/core/settings/param_rows.h"

namespace {
constexpr const char *kTrader = "120100",  // the other company
    *kPerson = "120101", *kTwoMailboxes = "120102";
constexpr const char *kLamp = "STK-001", *kChair = "STK-002", *kOil = "STK-003";
constexpr const char* kRope = "HLT-001";  // its unit has no code of the authority: its invoice fails until it gets one

// Run in this order: the second item statement looks for cards that the first one inserts. New
// cards are copies of an existing row with a few columns replaced, so without 120100 or STK-001
// nothing is inserted. The statements may run again, as they fill gaps and skip rows that exist: a
// distance of 0 becomes 450 for 120100, while one of 120 stays. The code of the service card
// begins with the first two letters of the schema, so a schema that starts with "de" gets
// DE-BAKIM.
constexpr const char* kCards[] = {
    // Parcels need a postcode and a telephone number, transports a distance; the customer below has those of 120100.
    R"(update tblcasabit c set postakodu = coalesce(postakodu, postcode), cari_tel = coalesce(cari_tel, phone),
        nakliye_katsayisi = coalesce(nullif(nakliye_katsayisi, 0), distance)
        from (values ('120100', '06680', '0312 555 10 00', 450), ('120101', '35250', '0232 555 10 01', 330))
            as place (code, postcode, phone, distance)
        where cari_kod = code)",
    // A customer with two mailboxes, whose company is not here: what is sent to him stays on its way.
    R"(insert into tblcasabit select (jsonb_populate_record(t, '{"cari_kod": "120102", "cari_isim": "Çınar Market A.Ş.",
        "vergi_numarasi": "7310456287", "cari_adres": "Çınarlı Caddesi No: 21", "email": "muhasebe@cinar.example"}')).*
        from tblcasabit t where cari_kod = '120100' on conflict do nothing)",
    R"(insert into tblcasabitek select (jsonb_populate_record(t, '{"cari_kod": "120102"}')).*
        from tblcasabitek t where cari_kod = '120100' on conflict do nothing)",
    R"(insert into tblefatcari (identifier, alias, title, efattype, tarih, profileid, aktif)
        select '7310456287', 'urn:mail:' || box || '@cinar.example', 'Çınar Market A.Ş.', 'OZEL', date '2020-01-01', 1, 'E'
        from unnest(array['merkezpk', 'depopk']) as box on conflict do nothing)",
    R"(insert into tblstsabit select (jsonb_populate_record(t, own)).* from tblstsabit t, (values
        (jsonb '{"stok_kodu": "HLT-001", "stok_adi": "Halat", "olcu_br1": "MT"}'),
        (jsonb_build_object('stok_kodu', upper(left(current_schema, 2)) || '-BAKIM', 'stok_adi', 'Bakım hizmeti')))
        as cards (own) where t.stok_kodu = 'STK-001' on conflict do nothing)",
    R"(insert into tblstsabitek select (jsonb_populate_record(t, jsonb_build_object('stok_kodu', s.stok_kodu))).*
        from tblstsabitek t, tblstsabit s where t.stok_kodu = 'STK-001' and (s.stok_kodu = 'HLT-001' or s.stok_kodu ~ '-BAKIM$')
        on conflict do nothing)",
    R"(update tblsfatuprm set fat_altm2_varmi = 'E', fat_altm2_tanim = 'TEVKİFAT', tevkifatoranipay = 5,
        tevkifatoranipayda = 10 where coalesce(fat_altm2_varmi, 'H') <> 'E')",
    "update tblefatprm set efattevkod = 616 where coalesce(efattevkod, 0) = 0",
    "update tblearsivprm set efattevkod = 616 where coalesce(efattevkod, 0) = 0",
};

}

// Each row gives series, number, age in days, customer, lines and fate, and terms where they are
// not plain. In a line the numbers are quantity, price and discount. A price agreed in dollars
// stands there twice: 84.6 with 2 dollars means a rate of 42.3, and both have to be changed
// together. Series and number identify a sale, so a new row needs a pair that is not taken.
const std::vector<TDemoSale>& DemoSales()
{
    using enum TDemoFate;
    // Built at the first call and kept until the program ends, so references to its rows stay
    // valid.
    static const std::vector<TDemoSale> sales{
        // series, number, days ago
        {'F', 1, 9, kTrader, {{kLamp, 12, 100}}, Received},
        {'F', 2, 5, kTrader, {{kLamp, 10, 100, 10}, {kChair, 4, 250}, {kOil, 5, 80}}, Booked},
        {'F', 3, 4, kTrader, {{kLamp, 30, 140}}, Refused},
        {'F', 4, 1, kTrader, {{kOil, 24, 80}}, TypedByBuyer},
        {'F', 5, 1, kTrader, {{.stock = kLamp, .quantity = 20, .price = 84.6, .dollars = 2}}, Received},
        {'F', 6, 0, kTrader, {{kChair, 20, 250}}, Received, TDemoTerms::Withheld},
        {'F', 7, 0, kTrader, {{kOwnService, 1, 1250}}, Received},
        {'F', 8, 0, kTrader, {{kChair, 2, 250}}, ToClosedBox},
        {'F', 9, 0, kTrader, {{kLamp, 3, 100}}, MayBeSentAgain},
        {'F', 10, 0, kTrader, {{kLamp, 8, 100}, {kOil, 12, 80}}, SentLate},
        {'F', 11, 0, kTrader, {{kChair, 6, 250, 5}}, Draft},
        {'F', 12, 0, kTrader, {{kOil, 36, 80}}, Draft},
        {'F', 13, 0, kTrader, {{kLamp, 15, 100}}, None},
        {'F', 14, 0, kTrader, {{kChair, 3, 250}, {kLamp, 3, 100}}, None},
        {'F', 15, 0, kTrader, {{kRope, 50, 12}}, None},
        {'F', 16, 0, kTwoMailboxes, {{kOil, 60, 78}}, None},
        {'F', 17, 0, kTrader, {{kChair, 1, 250}}, None},

        {'I', 1, 2, kTrader, {{kLamp, 10, 100}, {kChair, 4, 250}}, TakenInPart},
        {'I', 2, 0, kTrader, {{kOil, 24, 80}}, Received},
        {'I', 3, 0, kTrader, {{kLamp, 5, 100}}, SentLate},
        {'I', 4, 0, kTrader, {{kChair, 2, 250}}, Draft},
        {'I', 5, 0, kTrader, {{kLamp, 6, 100}, {kOil, 6, 80}}, None},
        {'I', 6, 0, kTrader, {{kChair, 8, 250}}, None},

        {'A', 1, 3, kPerson, {{kLamp, 1, 100}}, Received},
        {'A', 2, 1, kPerson, {{kOil, 3, 80}, {kChair, 1, 250}}, Received},
        {'A', 3, 1, kPerson, {{kChair, 2, 250}}, Cancelled},
        {'A', 4, 0, kTrader, {{kLamp, 4, 100}}, FetchedByBuyer},  // as if he did not take part in e-invoices yet
        {'A', 5, 0, kPerson, {{kLamp, 2, 100}}, Draft},
        {'A', 6, 0, kPerson, {{kOil, 2, 80}}, None},
        {'A', 7, 0, kPerson, {{kChair, 1, 250}, {kLamp, 1, 100}}, None},
    };
    return sales;
}

// Several sales share a fate, and the first in the table is taken: Received gives F 1, Draft gives
// F 11. Moving rows therefore changes the result. The fate must occur in the table, because the
// search result is dereferenced as it is.
const TDemoSale& DemoSaleOf(TDemoFate fate) { return *std::ranges::find(DemoSales(), fate, &TDemoSale::fate); }

// Works on the company whose session is in force, so it has to be called once for each of the two.
// A statement that raises stops those after it.
void MakeCardsOfDemoSales()
{
    for (const char* statement : kCards)
        Database().run(statement);
}
