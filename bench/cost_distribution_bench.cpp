// A freight that is spread over 20,000 bought lines: they are listed, the cost is shared out and the voucher saved,
// beside the statements that read and write the same rows.
#include "bench/bench_database.h"
#include "module/core/session/tests/as_program.h"
#include "module/costing/rules/distribution/cost_lists.h"
#include "module/costing/rules/distribution/cost_spreading.h"
#include "platform/database/test_case.h"

// Sets up 20,000 bought lines and one freight, then times the listing, sharing out and saving of
// the cost against the plain statements for it. The plain side runs on the second connection of
// TBenchSession, the other through the session. Both delete their vouchers at the end of a pass,
// so the next one starts from the same tables. A last run counts round trips and checks that the
// whole set of lines was reached.
static void Run(const char* sql) { Database().run(sql); }

int main()
{
    TBenchSession bench;
    Run("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu, isletme_kodu, birim_agirlik)"
        " select 'MAL' || n, 'Mal ' || n, -1, -1, 1 + n % 9 from generate_series(1, 500) n");
    Run("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu, isletme_kodu) values ('HIZ-NAK', 'Nakliye', -1, -1)");
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi)"
        " select 0, '2', 'A' || n, '320001', date '2026-01-01' + n % 300, 2 from generate_series(0, 4000) n");
    // Five movements go to each invoice, on that invoice's date. n = 12 is 1 + 12 % 7 = 6 pieces
    // of MAL13 on invoice A2 of 3 January. n = 0 is the freight itself, which leaves 20,000 lines
    // to bear it.
    Run("insert into tblsthar (sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, sthar_aciklama, fisno,"
        " sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf)"
        " select 0, 1, case n when 0 then 'HIZ-NAK' else 'MAL' || 1 + n % 500 end, 'J', '2', '320001', 'A' || n / 5,"
        " date '2026-01-01' + n / 5 % 300, 'G', 1 + n % 7, 1000000, 1000000 from generate_series(0, 20000) n");
    // Gives the planner figures for the rows just inserted, so that neither side is timed with
    // plans made for small tables.
    RunAsProgram("analyze tblsthar, tblfatuirs, tblstsabit");

    const QString columns = THizmetStharReader::Columns("h", "");
    // Takes its columns from THizmetStharReader, so a column added there is also read by the plain
    // side.
    const std::string list =
        Sql("select %1 from hizmetsthar h order by h.fatuirs_tarih desc, h.sthar_inckeyno desc", SqlPiece{columns})
            .toStdString();
    const auto plain = [&] {
        PQclear(PQexec(bench.plain, "begin"));
        PQclear(PQexec(bench.plain, list.c_str()));
        // The inserts share the transaction begun above, and the deletes follow after its commit.
        // Here each line gets the same part of the 100, divided by its quantity: 0.005 in all, or
        // 0.001 a piece for 5 pieces.
        for (const char* sql : {"insert into hizmetmaliyetfismas (inckeyno, fisno) values (-1, 'X')",
                 "insert into hizmetmaliyetfistra (inckeyno, masinckeyno, tutar) values (-1, -1, 100)",
                 "insert into hizmetmaliyetstharfistra (masinckeyno, stharinckeyno, dagitimyapilacak, tutar)"
                 " select -1, inckeyno, 'E', 100.0 / 20000 / sthar_gcmik from tblsthar where stok_kodu like 'MAL%'",
                 "commit", "delete from tblhizmetmaliyetfismas", "delete from tblhizmetmaliyetfistra",
                 "delete from tblhizmetmaliyetstharfistra"})
            PQclear(PQexec(bench.plain, sql));
    };
    size_t saved = 0;
    const auto own = [&] {
        TMaliyetFisMas voucher;
        voucher.FisNo = "000000000000001";
        voucher.Tarih = QDate(2026, 3, 1).startOfDay();
        voucher.Masraflar = DagitilabilirMasraflar(mdatOther);
        // A reference into Masraflar, so the list must not be changed until the voucher is saved.
        // at(0) throws if no cost was found.
        TMaliyetFisTra& freight = voucher.Masraflar.at(0);
        freight.Tutar = 100;
        freight.Hareketler = DagitimHareketleri({});
        // The assignment is done before Dagit begins, so the voucher is saved with the same type
        // that the sharing used.
        Dagit(freight, freight.DagitimTipi = dtMiktarXAgirlik);
        voucher.Save();
        saved = freight.Hareketler.size();
        Run("delete from tblhizmetmaliyetfismas");
        Run("delete from tblhizmetmaliyetfistra");
        Run("delete from tblhizmetmaliyetstharfistra");
    };
    int failures = Compare("20,000 movements: listed, distributed, saved", 2, 9, plain, own);
    const db::ServerCalls heard;
    own();
    // own sends three deletes of its own after saving; without them the count covers listing,
    // sharing and saving.
    const size_t calls = heard.texts.size() - 3;  // without the deletes
    std::printf("%zu movements, %zu round trips (limit 20)\n", saved, calls);
    // Adds up to three misses: the time, the round trips, and a number of lines other than 20,000.
    return failures + (calls > 20) + (saved != 20000);
}
