// Slips of cheques and notes made in code, and what completing them left in the tables.
#pragma once
#include "module/banking/engine/cheques/completion.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/dates.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/tests/sample_document.h"

inline const QString SampleSlip = "A00000000000001";

struct TSamplePaper {
    double Tutar = 0;
    int VadeGunu = 30;  // from today
    int DovTip = 0;
    double DovTut = 0;
    QString ProjeKodu{}, Veren = "120001";
};

// A00000000000011, A00000000000012 ...: entered today, serial numbers S1, S2 ...
inline void EnterPapers(
    const std::vector<TSamplePaper>& papers, int mdl = mdMusteriCek, const QString& slip = SampleSlip)
{
    int number = Value(Sql("select count(*) from %1", SqlPiece{CekSenetTabloAdi(mdl)})).toInt();
    for (const TSamplePaper& paper : papers) {
        number++;
        Database().run(Sql("Insert Into TBL%1 (SUBE_KODU, SC_NO, SC_ALB_NO, SC_GIRTRH, SC_VERENK, VADETRH, SC_YERI,"
                           " SC_SONDUR, TUTAR, DOVTIP, DOVTUT, PROJE_KODU, CEKSERI, GIRILDIGIYER)"
                           " Values (0, %2, %3, Current_Date, %4, Current_Date + %5, 'P', 'B', %6, %7, %8, %9, %10, 2)",
            SqlPiece{CekSenetTabloAdi(mdl)}, "A" + QString::number(10 + number).rightJustified(14, '0'), slip,
            paper.Veren, paper.VadeGunu, paper.Tutar, paper.DovTip, paper.DovTut, paper.ProjeKodu,
            'S' + QString::number(number))
                           .toStdString());
    }
}

// Customer, amount, days to the due date; a foreign amount follows a slash with its currency.
inline QString Credits()
{
    return Value("select string_agg(cari_kod||' '||trim_scale(alacak-borc)||case when doviz_turu>0 then"
                 " '/'||trim_scale(doviz_tutar)||'#'||doviz_turu else '' end||' '||odeme_gunu, ', ' order by"
                 " inc_key_number) from tblcahar where ent_ref_key like '0_A%'");
}
// Debit is positive.
inline QString LedgerOfSlips()
{
    return Value("select string_agg(heskod||' '||trim_scale(tutar)||case when dovtut<>0 then"
                 " '/'||trim_scale(dovtut)||'#'||doviztipi else '' end, ', ' order by sira)"
                 " from tblmuhagec where kayittipi not in (3,5)");
}
