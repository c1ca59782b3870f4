/*
 * Keeps a running figure per customer of how far he is from his risk limit. The constructor fills
 * it once, and CariRiskAsildi adds each amount that it accepts, so the order of the questions
 * matters. A customer without a figure is never stopped.
 */
#include "module/dispatch/rules/risk.h"
#include "module/core/format/dates.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/rules/quantities.h"
#include "module/invoice/params/param_record.h"

TRiskListesi::TRiskListesi(const QStringList& customers, const PARAM& prm, TSevkTip tip)
{
    const QChar watched = prm.MUSTERI_RISK_UYARISI;  // E all customers, C those whose card says so
    if (customers.isEmpty() || (watched != 'E' && watched != 'C'))
        return;
    QStringList codes = customers;
    codes.removeDuplicates();
    TXQuery q;
    q.RecSQL(Sql("Select CARIKOD, CARISKBUL('E', 'TOP', CARIKOD, %1, 'H', NULL), SIPRISKO From CARISK"
                 " Where CARIKOD In %2 And Coalesce(%3, 0) Not In (1, 4)%4",
        Today(), codes, SqlPiece{tip == stSevk ? "SEVKRISKDAVRAN" : "YUKRISKDAVRAN"},
        SqlPiece{watched == 'C' ? " And CARIKOD In (Select CARI_KOD From CASABITEK Where CARIRISK = 'E')" : ""}));
    for (; !q.Eof(); q.Next())
        figures[q.Fields(0).AsString()] = {q.Fields(1).AsFloat(), std::clamp(q.Fields(2).AsFloat() / 100, 0.0, 1.0)};
}

// At 100 of room and an ordersCount of 0.4, an own order of 150 adds 90 and is accepted, leaving
// 10. The same again would end 80 beyond, so the answer is true and the figure stays as it was.
bool TRiskListesi::CariRiskAsildi(const QString& CariKodu, double Tutar, bool ownOrder)
{
    const auto figure = figures.find(CariKodu);
    if (figure == figures.end())
        return false;
    const long double more = Tutar * (ownOrder ? 1 - figure->ordersCount : 1);
    if (Exceeds(figure->beyond + more, 0))
        return true;
    figure->beyond += more;
    return false;
}

QStringList TRiskListesi::BeyondLimit() const
{
    QStringList customers;
    for (const auto& [customer, figure] : figures.asKeyValueRange())
        if (Exceeds(figure.beyond, 0))
            customers += customer;
    // The hash has no fixed order; sorting makes the list repeatable.
    customers.sort();
    return customers;
}

// A price of 50 at 20 percent for 3 pieces gives 180.
double GetSipKalemTutar(double Fiyat, double KdvOrani, double Miktar)
{
    return double(Fiyat * (1 + KdvOrani / 100.0L) * Miktar);
}
