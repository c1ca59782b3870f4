// A company that plans a table of three levels, for tests of material planning.
#pragma once
#include "module/core/session/session.h"
#include "platform/database/test_database.h"

inline void Run(const std::string& sql) { Database().run(sql); }

inline std::string Rows(
    const std::string& columns)  // "MRP order by 1": a line for each row, its values parted by blanks
{
    const auto result = Database().run("select " + columns);
    std::string text;
    for (size_t row = 0; row < result->rows(); row++)
        for (size_t column = 0; column < result->columns().size(); column++)
            text += std::string(result->text(row, column).value_or("-"))
                + (column + 1 < result->columns().size() ? ' ' : '\n');
    return text;
}

// Two tables (MASA) are made of 4 legs (AYAK) and 10 screws (VIDA) in 2 days, a leg of 3 screws in one day. Screws come
// in boxes of 5, a day after they were loaded, and are ordered 16 days before that.
inline void PrepareTable()
{
    for (const char* table : {"mrp2param", "mrpplan", "mrp", "mrp_detail", "mrpsip", "mgpmas", "bck_mgpmas", "stokurm",
             "esnstmas", "caristok", "urmsubedepo", "isemri", "sipatra", "tekliftra"})
        Run(std::string("delete from tbl") + table);
    Run("insert into tblmrp2param (mrp_rezervasyon_sistemi) values ('H')");
    Run("insert into tblstsabit (stok_kodu, sube_kodu) values ('MASA', 0), ('AYAK', 0), ('VIDA', 0)");
    Run("insert into tblesnstmas (stokkodu, mamulmu, formul_toplami, stok_satici_kodu) values"
        " ('MASA', 'E', 2, null), ('AYAK', 'E', 1, null), ('VIDA', 'H', 1, '320001')");
    Run("insert into tblcaristok (stok_kodu, tedarik_suresi, siparis_politika, lot_size, nakliye_suresi) values"
        " ('MASA', 2, 'K', 0, 0), ('AYAK', 1, 'K', 0, 0), ('VIDA', 16, 'S', 5, 1)");
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opr_bil, gec_flag, gec_son_durum) values"
        " ('MASA', 'AYAK', 4, 'B', 0, 'E'), ('MASA', 'VIDA', 10, 'B', 0, 'E'), ('AYAK', 'VIDA', 3, 'B', 0, 'E')");
    Run("insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, top_giris_mik, top_cikis_mik) values"
        " ('MASA', 0, 0, 9, 5), ('VIDA', 0, 0, 10, 0)");
    Run("insert into tblmrpplan (tarih, mamul_kodu, miktar, sipno, sipkont) values"
        " ('2030-03-20', 'MASA', 10, 'S1', 2)");
    // 5 legs, 8 and 2 screws are on their way; what is closed, delivered or due later counts for nothing.
    Run("insert into tblisemri (isemrino, stok_kodu, miktar, teslim_tarihi, kapali) values"
        " ('IE1', 'AYAK', 8, '2030-03-10', 'H'), ('IE2', 'AYAK', 99, '2030-03-10', 'E')");
    Run("insert into tblsthar (sube_kodu, stok_kodu, depo_kodu, sthar_gckod, sthar_gcmik, sthar_sipnum, sthar_htur,"
        " sthar_bgtip) values (0, 'AYAK', 1, 'G', 3, 'IE1', 'C', 'U'), (0, 'AYAK', 1, 'C', 3, null, 'C', 'U')");
    Run("insert into tblsipatra (sube_kodu, stok_kodu, sthar_ftirsip, fisno, sthar_gcmik, firma_dovtut, sthar_testar,"
        " sthar_htur) values (0, 'VIDA', '7', 'A1', 12, 4, '2030-03-15', 'H'), (0, 'VIDA', '7', 'A2', 99, 0,"
        " '2030-03-15', 'K'), (0, 'VIDA', '7', 'A3', 99, 0, '2030-03-21', 'H'), (0, 'VIDA', '6', 'M1', 99, 0,"
        " '2030-03-15', 'H')");
    Run("insert into tbltekliftra (sube_kodu, stok_kodu, sthar_ftirsip, fisno, sthar_gcmik, firma_dovtut, sthar_testar,"
        " sthar_htur) values (0, 'VIDA', 'C', 'T1', 2, 0, '2030-03-18', 'H')");
}
