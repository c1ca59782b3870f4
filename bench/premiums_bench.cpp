// A premium over 200,000 movements in 20 groups of products, all of which earned another premium before: reading and
// calculating them against a plain read of the same rows.
#include "bench/bench_database.h"
#include "module/core/session/login.h"
#include "module/costing/engine/premium/premium_movements.h"
#include "platform/database/test_case.h"

// Builds a year of sales for one customer, a premium definition with limits for each group, and an
// earlier premium that already names the same movements. The program then loads and calculates the
// premium, timed against a plain query that reads the rows over the bench's own connection. A last
// run outside the timing counts the round trips. The exit code adds a missed time limit to more
// than 10 round trips.
int main()
{
    TBenchSession bench;
    const auto user = LogIn({"demo", "demo"}, bench.database.login());  // whose settings can be written
    const SessionScope inForce(user.get());
    const auto run = [](const char* sql) { Database().run(sql); };
    // n % 20 spreads 1,000 products over G0 to G19, 50 in each.
    run("insert into tblstsabit (stok_kodu, stok_adi, grup_kodu, sube_kodu, isletme_kodu, olcu_br1, pay_1, payda_1)"
        " select 'PRIM-' || n, 'Ürün ' || n, 'G' || n % 20, -1, -1, 'AD', 1, 1 from generate_series(1, 1000) n");
    // n % 365 runs from 0 to 364, so the dates stay between 1 January and 31 December 2026, inside
    // the period of the premium.
    run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi, kdv_dahilmi)"
        " select 0, '1', 'P' || lpad(n::text, 14, '0'), '120001', date '2026-01-01' + n % 365, 2, 'H'"
        " from generate_series(1, 10000) n");
    // Movement n belongs to invoice 1 + n % 10000 and repeats that invoice's date formula, so line
    // and header agree. Movement 10,005 falls on invoice 6 and product PRIM-6. Each invoice gets
    // 20 movements, and the net price is 1 below the gross one.
    run("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_htur, sthar_gckod,"
        " sthar_tarih, sthar_gcmik, sthar_bf, sthar_nf, sthar_kdv, olcubr, sthar_dovtip)"
        " select 0, '1', 'P' || lpad((1 + n % 10000)::text, 14, '0'), '120001', 'PRIM-' || 1 + n % 1000, 'J', 'C',"
        " date '2026-01-01' + (1 + n % 10000) % 365, 1 + n % 7, 10 + n % 11, 9 + n % 11, 20, 1, 0"
        " from generate_series(1, 200000) n");
    run("insert into tblhizmetprimtanim (inckeyno, primkodu, tipi, bastarih, bittarih, hesapdonemi)"
        " values (901, 'YILLIK', 'S', '2026-01-01', '2026-12-31', 1)");
    // Twenty groups with three steps each make 60 rows; the steps end at 100,000, 200,000 and
    // 300,000 with rates of 1, 2 and 3.
    run("insert into tblhizmettutarkapsamekr (priminckeyno, masinckeyno, kisittipi, stokraporkodu, degertipi, "
        "ustsinir, iskonto,"
        " kotavar, c_yedek1) select 901, 900 + g, 3, 'G' || g, 'C', tier * 100000, tier, 'E', 'E'"
        " from generate_series(0, 19) g, generate_series(1, 3) tier");
    run("insert into tblhizmetmaliyetmas (inckeyno, sube_kodu, primkodu, carikodu, kaynakfatura, kaynakfaturatipi)"
        " values (901, 0, 'ESKI', '120001', 'ESKI', '7')");
    run("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu) values (0, '7', 'ESKI', '120001')");
    // One row for each group, whose stokhareketler lists the keys of its movements separated by
    // commas. 50 products with 200 movements each put 10,000 keys into a single text, and together
    // the 20 rows name all 200,000.
    run("insert into tblhizmetmaliyettra (masinckeyno, tutar, stokhareketler)"
        " select 901, 5000, string_agg(t.inckeyno::text, ',' order by t.inckeyno)"
        " from tblsthar t join tblstsabit s on s.stok_kodu = t.stok_kodu where t.stok_kodu like 'PRIM-%' group by "
        "s.grup_kodu");
    WriteSetting("HIZMETPRIM", "ONCEKIPRIM", "E");
    // Gives the planner fresh statistics and leaves the tidying after the bulk insertions out of
    // the timed reads.
    VacuumAnalyze();

    const auto plain = [&] {
        PGresult* rows = PQexec(bench.plain,
            "select t.inckeyno, t.sthar_aciklama, t.stok_kodu, s.stok_adi, t.fisno, s.grup_kodu, s.kod_1, s.kod_2,"
            " s.kod_3, s.kod_4, s.kod_5, t.sthar_tarih, t.sthar_ftirsip, t.sthar_htur, t.sthar_gckod, t.sthar_gcmik,"
            " t.sthar_gcmik2, t.cevrim, t.olcubr, t.sthar_nf, t.sthar_bf, t.sthar_kdv, f.kdv_dahilmi, t.sthar_satisk,"
            " t.sthar_satisk2, t.stra_satisk3, t.stra_satisk4, t.stra_satisk5, t.stra_satisk6, s.pay_1, s.payda_1,"
            " s.pay2, s.payda2, s.olcu_br1, s.olcu_br2, s.olcu_br3, t.sthar_dovtip, t.sthar_dovfiat"
            " from sthar t join stsabit s on s.stok_kodu = t.stok_kodu"
            " left join fatuirs f on f.ftirsip = t.sthar_ftirsip and f.fatirs_no = t.fisno"
            "   and f.cari_kodu = t.sthar_aciklama"
            " where t.sthar_aciklama = '120001' and t.sthar_tarih between '2026-01-01' and '2026-12-31'"
            "   and t.sthar_gckod = 'C' and s.grup_kodu like 'G%'"
            " order by t.sthar_ftirsip desc, t.fisno desc, t.stok_kodu, t.inckeyno");
        // Shows when the test rows and the conditions of the query no longer match. It prints the
        // count and the error but does not fail the run.
        if (PQntuples(rows) != 200'000)
            std::printf("%d rows: %s\n", PQntuples(rows), PQerrorMessage(bench.plain));
        PQclear(rows);
    };
    double premium = 0;
    const auto own = [&] {
        TPrimHareketManager year("YILLIK");
        // The period comes from the definition itself; it and the customer are set before
        // LoadData(), which reads the movements.
        year.BaslangicTarih = year.PrimTanim.BasTarih;
        year.BitisTarih = year.PrimTanim.BitTarih;
        year.CustomerCode = "120001";
        year.LoadData();
        // Kept outside the lambda, so that the result of the last run can be printed.
        premium = PrimHesapla(year.PrimTanim, year.Kalemler).ToplamPrimTutari();
    };
    const int failures = Compare("a premium over 200,000 movements", 2, 5, plain, own);
    // Begins after the comparison, so that it hears one run alone and not the repeated ones.
    const db::ServerCalls heard;
    own();
    std::printf("%.2f earned, %zu round trips (limit 10)\n", premium, heard.texts.size());
    return failures + (heard.texts.size() > 10);
}
