// Sales of a month, and a premium for them.
#pragma once
#include "module/core/session/session.h"

inline void Run(const std::string& sql) { Database().run(sql); }

// January: 120001 buys 10 lamps for 1000 and 5 chairs for 200, and gives 2 lamps back. One invoice is still typed.
inline void PrepareSales()
{
    // The card of STK-001 is the pattern. The loop renames the one row of the temporary table and
    // copies it back three times. The last pass sets only the stock code, so HIZ-PRIM keeps the
    // group MOBILYA of the pass before it.
    Run("create temp table kart as select * from tblstsabit where stok_kodu = 'STK-001'");
    for (const char* card : {"'MAL-LAMBA', grup_kodu = 'AYDIN'", "'MAL-KOLTUK', grup_kodu = 'MOBILYA'", "'HIZ-PRIM'"}) {
        Run(std::string("update kart set stok_kodu = ") + card);
        Run("insert into tblstsabit select * from kart");
    }
    Run("create temp table ek as select * from tblstsabitek where stok_kodu = 'STK-001'");
    Run("update ek set stok_kodu = 'HIZ-PRIM'");
    Run("insert into tblstsabitek select * from ek");
    // F2 carries an update_kodu and is the one still being typed, so its 50 lamps must not count.
    // F3 falls on the last day of January and F4 on the day after it, which tests the end of the
    // period.
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi, update_kodu) values"
        " (0, '1', 'F1', '120001', '2026-01-05', 2, null), (0, '1', 'F2', '120001', '2026-01-06', 2, 'Y'),"
        " (0, '2', 'R1', '120001', '2026-01-20', 4, null), (0, '1', 'F3', '120002', '2026-01-31', 2, null),"
        " (0, '1', 'F4', '120001', '2026-02-01', 2, null)");
    // The keys are fixed because the tests name movements by them. Goods go out with C; the return
    // of 900004 comes in with G.
    Run("insert into tblsthar (inckeyno, sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_htur,"
        " sthar_gckod, sthar_tarih, sthar_gcmik, sthar_bf, sthar_nf) values"
        " (900001, 0, '1', 'F1', '120001', 'MAL-LAMBA', 'J', 'C', '2026-01-05', 10, 100, 100),"
        " (900002, 0, '1', 'F1', '120001', 'MAL-KOLTUK', 'J', 'C', '2026-01-05', 5, 40, 40),"
        " (900003, 0, '1', 'F2', '120001', 'MAL-LAMBA', 'J', 'C', '2026-01-06', 50, 100, 100),"
        " (900004, 0, '2', 'R1', '120001', 'MAL-LAMBA', 'L', 'G', '2026-01-20', 2, 100, 100),"
        " (900005, 0, '1', 'F3', '120002', 'MAL-LAMBA', 'J', 'C', '2026-01-31', 7, 100, 100),"
        " (900006, 0, '1', 'F4', '120001', 'MAL-LAMBA', 'J', 'C', '2026-02-01', 1, 100, 100)");
    // Lamps 5 %, everything else 1 %. The condition of the third one fits no stock.
    Run("insert into tblhizmetprimtanim (inckeyno, primkodu, carikisittipi, cariraporkodu, tipi, bastarih, bittarih,"
        " hesapdonemi, faturastokkodu) values (71, 'CIRO', 7, 'CARI_KOD LIKE ''12%''', 'S', '2026-01-01', "
        "'2026-12-31', 12,"
        " 'HIZ-PRIM'), (72, 'BOS', 0, '120001', 'S', '2026-01-01', '2026-12-31', 12, 'HIZ-PRIM'),"
        " (73, 'SIFIR', 0, '120001', 'S', '2026-01-01', '2026-12-31', 0, 'HIZ-PRIM')");
    // Lamps meet both the group without a condition and the one for AYDIN, and the tests expect
    // them in the latter alone. BOS (72) gets no group, and SIFIR (73) gets one, so that its
    // period of 0 is what gets it refused.
    Run("insert into tblhizmettutarkapsamekr (priminckeyno, masinckeyno, kisittipi, stokraporkodu, degertipi, ustsinir,"
        " iskonto) values (71, 1, 10, '', 'C', 1000, 1), (71, 2, 3, 'AYDIN', 'C', 1000, 5),"
        " (71, 3, 9, 'STOK_KODU = ''STK-009''', 'C', 1000, 9), (73, 4, 10, '', 'C', 1000, 1)");
}
