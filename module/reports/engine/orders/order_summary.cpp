#include "module/reports/engine/orders/order_summary.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/reports/engine/report_query.h"

QString OrderSummaryStatement(const TPreQuery& data, const TOrderSummaryOptions& options)
{
    const TOrderLineOptions& lines = options.lines;
    const char* currencyPrice = options.currencyAfterDiscounts
        ? "H.STHAR_NF * CASE WHEN H.STHAR_BF > 0 THEN H.STHAR_DOVFIAT / H.STHAR_BF ELSE 1 END"
        : "H.STHAR_DOVFIAT";
    const QString select = Sql(R"(
        SELECT SIPANA.*, ORDERED.*, MOVED.*, %1 FROM SIPANA
        LEFT JOIN LATERAL (
            SELECT SUM(SIPATRA.STHAR_NF * SIPATRA.STHAR_GCMIK * (1 + COALESCE(SIPATRA.STHAR_KDV, 0) / 100)) AS SIPARIS_TUTAR
            FROM TBLSIPATRA SIPATRA
            WHERE SIPATRA.SUBE_KODU = SIPANA.SUBE_KODU AND SIPATRA.STHAR_FTIRSIP = SIPANA.FTIRSIP
                AND SIPATRA.FISNO = SIPANA.FATIRS_NO AND SIPATRA.STHAR_ACIKLAMA = SIPANA.CARI_KODU AND %2) ORDERED ON TRUE
        LEFT JOIN LATERAL (
            SELECT SUM(H.STHAR_NF * K.KDVLI_MIK) FILTER (WHERE K.TESLIM) AS TESLIM_TUTAR,
                SUM(%3 * K.KDVLI_MIK) FILTER (WHERE K.TESLIM) AS TESLIM_DOVIZ,
                SUM(H.STHAR_NF * K.KDVLI_MIK) FILTER (WHERE NOT K.TESLIM AND H.I_YEDEK8 = 255) AS IADE_TUTAR,
                SUM(H.STHAR_DOVFIAT * K.KDVLI_MIK) FILTER (WHERE NOT K.TESLIM AND H.I_YEDEK8 = 255) AS IADE_DOVIZ
            FROM TBLSTHAR H,
                LATERAL (SELECT H.STHAR_GCKOD = %4 AS TESLIM, H.STHAR_GCMIK * (1 + COALESCE(H.STHAR_KDV, 0) / 100) AS KDVLI_MIK) K
            WHERE H.STHAR_SIPNUM = SIPANA.FATIRS_NO AND H.STHAR_ACIKLAMA = SIPANA.CARI_KODU
                AND SIPANA.SUBE_KODU IN (H.SUBE_KODU, -1)) MOVED ON TRUE)",
        DeliveryCustomerColumns("SIPANA", options.deliveryCustomer), TConditions().Add(lines.LineState()).Text(),
        SqlPiece{currencyPrice}, lines.Direction());
    return TReportQuery(data, select, "SIPANA")
        .Of(options.common)
        .Where(OrderStateCondition(lines.state))
        .Text("SIPANA.FATIRS_NO, SIPANA.CARI_KODU, SIPANA.SUBE_KODU");
}

TOrderBalance ReadOrderBalance(TXQuery& row, const TOrderSummaryOptions& options)
{
    const auto number = [&row](const char* field) { return row.FieldByName(field).AsFloat(); };
    TOrderBalance order{.customer = row.FieldByName("CARI_KODU").AsString(),
        .dueDate = row.FieldByName("ODEMETARIHI").AsDateTime(),
        .lira = {number("SIPARIS_TUTAR"), number("TESLIM_TUTAR"),
            options.lines.CountsReturns() ? number("IADE_TUTAR") : 0},
        .currency = {number("DOVIZTUT")}};
    if (order.currency.ordered > 0) {
        order.currency.delivered = number("TESLIM_DOVIZ");
        order.currency.returned = order.lira.returned > 0 ? number("IADE_DOVIZ") : 0;
    }
    // Exactly one lira more or less is taken for a rounding: the order counts as delivered.
    if (std::abs(RoundToDecimals(order.lira.Remaining(), 8)) == 1)
        order.lira.delivered = order.lira.ordered;
    order.listed = !options.lines.differencesOnly || options.remaining.Holds(order.lira.Remaining());
    return order;
}

namespace {
struct TPostedCustomer {
    long double balance = 0;  // of his account and of what stands in his card; below 0 he has paid ahead
    long double open = 0, weighted = 0;
};
using TPostedCustomers = std::map<QString, TPostedCustomer>;

// Clears the cards of the last posting, and reads those of this one.
TPostedCustomers BeginPosting(TXQuery& q, const QStringList& wanted)
{
    q.Execute("LOCK TABLE TBLSIPBAKIYECARI IN EXCLUSIVE MODE");  // postings follow each other
    q.Execute(
        Sql("SELECT 1 FROM TBLCASABIT WHERE CARI_KOD IN %1 OR CARI_KOD IN (SELECT CARI_KOD FROM TBLSIPBAKIYECARI) "
            "ORDER BY CARI_KOD FOR NO KEY UPDATE",
            wanted));
    q.Execute("UPDATE TBLCASABIT SET NAKLIYE_KATSAYISI = 0 WHERE CARI_KOD IN (SELECT CARI_KOD FROM TBLSIPBAKIYECARI)");
    q.Execute("UPDATE TBLCASABITEK SET KULL3N = 0 WHERE CARI_KOD IN (SELECT CARI_KOD FROM TBLSIPBAKIYECARI)");
    TPostedCustomers customers;
    q.RecSQL(Sql("SELECT CARI_KOD, CM_BORCT, CM_ALACT, NAKLIYE_KATSAYISI FROM CASABIT WHERE CARI_KOD IN %1", wanted));
    for (; !q.Eof(); q.Next())
        customers[q.Fields(0).AsString()].balance = (long double)q.Fields(1).AsFloat() - q.Fields(2).AsFloat()
            + q.Fields(3).AsFloat();
    return customers;
}

void WritePosting(TXQuery& q, const TPostedCustomers& customers)
{
    QStringList rows;
    for (const auto& [code, sums] : customers)
        rows += Sql("(%1, %2, %3)", code, RoundToDecimals(sums.open, 8), RoundToDecimals(sums.weighted, 8));
    const SqlPiece posted{Sql("(VALUES %1) P (KOD, TUTAR, GUNLU)", SqlPiece{rows.join(',')})};
    q.Execute(Sql("UPDATE TBLCASABIT SET NAKLIYE_KATSAYISI = COALESCE(NAKLIYE_KATSAYISI, 0) + P.TUTAR FROM %1 "
                  "WHERE CARI_KOD = P.KOD",
        posted));
    q.Execute(
        Sql("UPDATE TBLCASABITEK SET KULL3N = COALESCE(KULL3N, 0) + P.GUNLU FROM %1 WHERE CARI_KOD = P.KOD", posted));
    q.Execute("DELETE FROM TBLSIPBAKIYECARI");
    q.Execute(Sql("INSERT INTO TBLSIPBAKIYECARI (CARI_KOD) SELECT KOD FROM %1", posted));
}
}

void PostOrderBalances(std::span<TOrderBalance> orders, const QDateTime& today)
{
    QStringList wanted;
    for (const TOrderBalance& order : orders)
        if (order.listed)
            wanted += order.customer;
    wanted.removeDuplicates();

    db::Transaction posting(Database());
    TXQuery q;
    TPostedCustomers customers = BeginPosting(q, wanted);
    for (TOrderBalance& order : orders) {
        const auto found = customers.find(order.customer);
        if (!order.listed || found == customers.end())
            continue;
        TPostedCustomer& customer = found->second;
        const long double open = (long double)order.lira.ordered - order.lira.delivered;
        order.credit = double(std::max(-(customer.balance + customer.open), 0.0L));
        order.net = double(std::max(open - order.credit, 0.0L));
        customer.open += open;
        if (!IsZeroDate(order.dueDate))
            customer.weighted += open * today.daysTo(order.dueDate);
    }
    if (!customers.empty())
        WritePosting(q, customers);
    posting.commit();
}
