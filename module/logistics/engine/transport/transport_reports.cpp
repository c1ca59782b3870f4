/*
 * Builds the statements behind the two transport reports and computes what part of a transport's
 * costs falls on one movement. Both statements share the restrictions in Restrict and add their
 * own order; the shares are worked out line by line and can be summed with +=.
 */
#include "module/logistics/engine/transport/transport_reports.h"
#include "module/reports/engine/report_query.h"

// The account column is passed in because the view calls it CARI_KOD and the transport list
// NAKCARKOD.
static void Restrict(TReportQuery& query, const TNakliyeSecimi& wanted, const QString& account)
{
    query.Where(Sql("GIRISCIKIS = %1", wanted.GirisCikis))
        .Where(Sql("NAKLIYETARIHI BETWEEN %1 AND %2", wanted.firstDay, wanted.lastDay))
        .Between(account, wanted.account1, wanted.account2)
        .Between("NAKLIYENO", wanted.transport1, wanted.transport2)
        .Equal("ARACKODU", wanted.vehicle)
        .Equal("PLAKANO", wanted.plate);
}

QString FreightSharesStatement(const TDagilimSecimi& wanted)
{
    const TPreQuery noMore;
    TReportQuery query(noMore, "SELECT * FROM NAKLIYEVIEW", "NAKLIYEVIEW");
    Restrict(query, wanted, "CARI_KOD");
    query.Between("BELGENO", wanted.document1, wanted.document2);
    // Transfers are whatever is neither waybill nor invoice. A row whose BELGETIPI is null shows
    // up under All alone, since NOT IN is not true for null.
    switch (wanted.kind) {
    case TTasinanBelge::Waybills: query.Where("BELGETIPI IN ('3', '4')"); break;
    case TTasinanBelge::Transfers: query.Where("BELGETIPI NOT IN ('1', '2', '3', '4')"); break;
    case TTasinanBelge::Invoices: query.Where("BELGETIPI IN ('1', '2')"); break;
    case TTasinanBelge::All: break;
    }
    return query.Text(
        wanted.byStock ? "NAKLIYENO, STOK_KODU" : "NAKLIYENO, BELGETIPI, BELGENO, CARI_KOD, SIRA, INCKEYNO");
}

QString TransportListStatement(const TPreQuery& data, const TNakliyeSecimi& wanted)
{
    TReportQuery query(data, TransportListSelect, "NAKLIYE");
    Restrict(query, wanted, "NAKCARKOD");
    return query.Text("NAKLIYETARIHI, NAKLIYENO");
}

TNakliyePayi& TNakliyePayi::operator+=(const TNakliyePayi& more)
{
    weight += more.weight;
    freight += more.freight;
    extra += more.extra;
    total += more.total;
    return *this;
}

TNakliyePayi FreightShare(double lineWeight, double transportWeight, const TNakliyePayi& costs)
{
    // A line of 200 in a transport of 1000 bears 0.2 of each cost: of a freight of 500 that is
    // 100. A transport without weight gives 0 instead of a division by zero.
    const double part = transportWeight != 0 ? lineWeight / transportWeight : 0;
    return {lineWeight, costs.freight * part, costs.extra * part, costs.total * part};
}
