// A company with two desks that are planned in weeks, for tests of what the schedule reads and writes.
#pragma once
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/mrp/rules/schedule/periods.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

namespace schedule_test {

inline void Run(const QString& sql) { Database().run(sql.toStdString()); }

inline QString Text(const QString& sql)  // all rows of one column, separated by blanks
{
    const auto rows = Database().run(sql.toStdString());
    QStringList texts;
    for (size_t i = 0; i < rows->rows(); i++)
        texts += QString::fromStdString(std::string(rows->text(i, 0).value_or("-")));
    return texts.join(' ');
}

inline void Expect(const char* what, const QString& found, const QString& expected)
{
    if (found != expected)
        std::printf("%s: %s\n  expected: %s\n", what, qPrintable(found), qPrintable(expected)), failures++;
}

// The quantities of the periods, as people would write them.
inline QString Of(const mps::TStockItem& line, double mps::TPeriodItem::*field)
{
    QStringList texts;
    for (const mps::TPeriodItem& period : line.Periods)
        texts += QString::number(period.*field);
    return texts.join(' ');
}

// A is sold in boxes of 10, too. Both belong to the group MASA; the chair is bought and never planned.
inline void MakeCompany()
{
    for (const char* table : {"caristok", "esnstmas", "genel_takvim", "mpsmas", "mpstra", "mpstradetail", "mpsoncelik",
             "mrp2param", "forecast_mps", "forecastmas_mps", "mrpplan"})
        Run(QString("delete from tbl%1").arg(table));
    Run("insert into tblmrp2param (mps_periyot_tipi, forecast_periyot_tipi, mps_dondurulacak_periyot, "
        "mps_duzleme_periyot, recetesi_olmayanlar_dahil) values ('H', 'H', 2, -1, 'H')");
    for (const char* code : {"DESK-A", "DESK-B", "CHAIR"})
        Run(Sql(
            "insert into tblstsabit select (jsonb_populate_record(s, jsonb_build_object('stok_kodu', %1,"
            " 'stok_adi', %2, 'grup_kodu', 'MASA', 'pay_1', 1, 'payda_1', 10, 'olcu_br1', 'AD', 'olcu_br2', 'KL')))."
            "* from tblstsabit s where stok_kodu = 'STK-001'",
            code, QString(code).toLower()));
    Run("insert into tblesnstmas (stokkodu, mamulmu) values ('DESK-A', 'E'), ('DESK-B', 'E'), ('CHAIR', 'H')");
}

// Documents: 1 sales invoice, 2 purchase invoice, 9 a slip, 8 a transfer, U the production's own program.
inline void Move(const char* stock, const char* day, char direction, double quantity, char document, int depot = 1,
    char movement = 'J')
{
    Run(Sql("insert into tblsthar (sube_kodu, depo_kodu, stok_kodu, sthar_tarih, sthar_gckod, sthar_gcmik, "
            "sthar_ftirsip, sthar_bgtip, sthar_htur) values (0, %1, %2, %3, %4, %5, %6, %6, %7)",
        depot, stock, day, direction, quantity, document, document == 'U' ? 'C' : movement));
}

struct TOrderLine {
    const char* number;
    const char* stock;
    const char* due;
    double ordered;
    double delivered = 0;
    char state = 'H';  // K: closed
    char firm = 'K';   // P: planned
    const char* customer = "120001";
};
inline void Order(const TOrderLine& line)
{
    Run(Sql("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stra_sipkont, sira, stok_kodu, sthar_gcmik,"
            " firma_dovtut, sthar_htur, c_yedek6, sthar_tarih, sthar_testar, sthar_aciklama)"
            " values (0, '6', %1, 1, 1, %2, %3, %4, %5, %6, '2026-05-04', %7, %8)",
        line.number, line.stock, line.ordered, line.delivered, line.state, line.firm, line.due, line.customer));
}

// Weeks from that Monday on.
inline void Forecast(const char* stock, QDate monday, std::initializer_list<double> quantities)
{
    Run("insert into tblforecastmas_mps (inckeyno, planno, periyottip, template) select 7, 'T7', 'H', 1 where not "
        "exists (select from tblforecastmas_mps)");
    for (const double quantity : quantities) {
        const TPeriodNo week = GetPeriodNoOfDate(ptWeek, monday);
        Run(Sql("insert into tblforecast_mps (planid, stok_kodu, yilkodu, periyot_no, miktar, baslama_tarihi, "
                "bitis_tarihi, kumuletip) values (7, %1, %2, %3, %4, %5, %6, 0)",
            stock, week.year, week.number, quantity, monday.startOfDay(), monday.addDays(6).startOfDay()));
        monday = monday.addDays(7);
    }
}

}  // namespace schedule_test
