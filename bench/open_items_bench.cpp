// A customer with 20,000 open rows: their list, and 5,000 pairs matched first in, first out and saved.
#include "bench/bench_database.h"
#include "module/banking/engine/open_items/closings.h"
#include "module/banking/screens/open_items/tests/open_item_accounts.h"
#include "platform/base/check.h"

// Gives a customer 20,000 open rows and compares two things with plain SQL: listing the rows, and
// matching and saving 5,000 pairs. The lists made while timing go on into the matching, which
// holds plain pointers to their rows, so they must not be filled again in the meantime. The timed
// closings are rolled back; the last one is kept, so that its round trips and its saved rows can
// be counted.
constexpr int kPairs = 5000;

static TPickedRows AllOf(const TOpenRows& rows)
{
    TPickedRows all;
    for (const auto& row : rows)
        all.push_back(row.get());
    return all;
}

int main()
{
    const TBenchSession bench;
    const auto plain = [&](const std::string& sql) {
        PGresult* result = PQexec(bench.plain, sql.c_str());
        CHECK(PQresultStatus(result) != PGRES_FATAL_ERROR);
        PQclear(result);
    };
    AddOpenItemCustomers();
    // Odd numbers are debits and even ones credits, of 120.5 each, so there are 10,000 of both.
    // About thirty rows share a day, and the numbers rise with the dates.
    plain(
        "delete from tblcahar; insert into tblcahar (inc_key_number, cari_kod, tarih, vade_tarihi, belge_no, aciklama,"
        " ent_ref_key, hareket_turu, borc, alacak) select n, '120200', current_date - 700 + n / 30, current_date - 670 "
        "+"
        " n / 30, lpad(n::text, 15, '0'), 'Satış faturası', '011' || n, 'B', n % 2 * 120.5, (1 - n % 2) * 120.5"
        " from generate_series(1, 20000) n; analyze tblcahar");

    const TCustomerRowFilter filter{.Customers = {"120200"}, .State = TBalanceState::Open};
    TOpenRows debits, credits;
    int missed = Compare(
        "the list of 20,000 open rows", 2, 7,
        [&] {
            for (const std::string side : {"borc", "alacak"})
                plain("select inc_key_number, " + side
                    + ", kapatilmis_tutar, doviz_turu, tarih, vade_tarihi, odeme_gunu,"
                      " cari_kod, belge_no, aciklama, proje_kodu, rapor_kodu2, plasiyer_kodu, ent_ref_key, "
                      "hareket_turu,"
                      " sube_kodu, baglanti_no from cahar where cari_kod = '120200' and "
                    + side + " - coalesce(kapatilmis_tutar, 0) >= 0.01 order by vade_tarihi");
        },
        [&] {
            debits = ListCustomerRows(filter, true);
            credits = ListCustomerRows(filter, false);
        });
    CHECK(debits.size() + credits.size() == 20000);

    TPickedRows marked = AllOf(debits);
    marked.resize(kPairs);
    const auto close = [&] {
        const TClosingRules rules = TClosingRules::Of("120200");
        // The marked debits come to 5,000 times 120.5, which is 602,500, and credits are picked to
        // cover that total.
        SaveClosings(ListeleriEsle(marked, RowsToCover(*marked[0], OpenTotalOf(marked), AllOf(credits), rules), rules));
    };
    std::string insert = "insert into tblozelhesap (borcno, alacakno, tutar, tutar_alacak, kayittarihi) values ";
    // Pairs 1 with 2, 3 with 4 and so on: for i = 1 the numbers are 3 and 4.
    for (int i = 0; i < kPairs; i++)
        insert += QString("%1(%2, %3, 120.5, 120.5, localtimestamp)")
                      .arg(i ? "," : "")
                      .arg(2 * i + 1)
                      .arg(2 * i + 2)
                      .toStdString();
    // Both sides take their work back, so that each round finds the rows open.
    missed += Compare(
        "5,000 pairs, matched and saved", 2, 7, [&] { plain("begin; " + insert + "; rollback"); },
        [&] {
            // Never committed, so its end undoes the closing; it has to live until close()
            // returns.
            const db::Transaction undone(Database());
            close();
        });

    const db::ServerCalls calls;
    close();
    std::printf("%-50s %d round trips (limit 10)\n", "5,000 pairs", int(calls.texts.size()));
    missed += calls.texts.size() > 10;
    // One row for each pair, and none left from the timed rounds.
    CHECK(Database().run("select 1 from tblozelhesap")->rows() == kPairs);
    return missed + failures;
}
