// The costs of a stock with five years of movements, some of which bear a distributed cost: the same rows as a plain
// read, in one statement, whatever the method.
#include "bench/bench_database.h"
#include "module/core/session/tests/as_program.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "platform/database/test_case.h"

int main()
{
    TBenchSession bench;
    const auto run = [](const char* sql) { Database().run(sql); };
    run("insert into tblsthar (sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, fisno, sthar_tarih, "
        "sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf, sthar_iaf, c_yedek6)"
        " select 0, 1, 'YILLIK', 'J', '2', n, date '2021-01-01' + n / 22, case when n % 3 = 0 then 'C' else 'G' end,"
        " 1 + n % 7, 10 + n % 11, 12 + n % 11, 0, '' from generate_series(1, 40000) n");
    run("insert into tblhizmetmaliyetfistra (inckeyno, masinckeyno, dagitimtipi) values (1, 1, 0)");
    run("insert into tblhizmetmaliyetstharfistra (masinckeyno, stharinckeyno, dagitimyapilacak, tutar)"
        " select 1, inckeyno, 'E', 0.5 from tblsthar where stok_kodu = 'YILLIK' and inckeyno % 10 = 0");
    RunAsProgram("analyze tblsthar, tblhizmetmaliyetfistra, tblhizmetmaliyetstharfistra");

    const QDate day(2025, 12, 31);
    const auto plain = [&] {
        PQclear(PQexec(bench.plain,
            "select inckeyno, sthar_tarih, sthar_gckod, sthar_htur, sthar_gcmik, sthar_nf, sthar_bf, sthar_iaf, "
            "sthar_odegun, firma_dovtut, yapkod from tblsthar where stok_kodu = 'YILLIK' and sube_kodu = 0"
            " order by sthar_tarih, inckeyno"));
    };
    const auto own = [&](TEkMaliyetVar mode) {
        return [=] { TStockCosts({.stock = "YILLIK", .EkMaliyetVar = mode}).Cost(TCostMethod::Monthly, day); };
    };
    int failures = Compare("monthly average, stored prices", 4, 9, plain, own(emvNo));
    failures += Compare("monthly average, with distributed costs", 5, 9, plain, own(emvYes));
    const db::ServerCalls heard;
    own(emvYes)();
    std::printf("%zu round trips (limit 2)\n", heard.texts.size());
    return failures + (heard.texts.size() > 2);
}
