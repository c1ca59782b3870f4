/*
 * Sums up each order in lira and currency, and posts what is still open to the customers' cards.
 * OrderSummaryStatement gives a row an order, ReadOrderBalance turns such a row into a balance and
 * decides whether it is listed, and PostOrderBalances takes the listed ones together. The posting
 * sets each order's credit and net on the way, so these are there only after it. TBLSIPBAKIYECARI
 * remembers which customers were posted, and the next posting clears their cards by it.
 */
#include "module/reports/engine/orders/order_summary.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/document_lines.h"
#include "module/data/dataset/xquery.h"
#include "module/reports/engine/report_query.h"

// LineState names SIPATRA, hence the alias that repeats the name. Being a sum without GROUP BY it
// gives exactly one row an order, so joining it does not multiply the headers.
static SqlPiece OrderedSum(const TOrderLineOptions& lines)
{
    const QString sum = Sql(R"(
        SELECT SUM(%3 * SIPATRA.STHAR_GCMIK * (1 + COALESCE(SIPATRA.STHAR_KDV, 0) / 100)) AS SIPARIS_TUTAR
        FROM TBLSIPATRA SIPATRA
        WHERE %1 AND %2)",
        LinesOfHeader("SIPATRA", "SIPANA"), TFilterConditions().Add(lines.LineState()).Text(),
        NetPriceOf("SIPATRA", 2));
    return JoinForEachRow(sum, "ORDERED");
}

static SqlPiece MovedSums(const TOrderSummaryOptions& options)
{
    // The names here are columns of EACH_ONE, so STHAR_NF is the computed net price. A gross price
    // of 0 becomes null instead of a division by zero, and SUM passes over that row.
    const char* currencyPrice = options.currencyAfterDiscounts
        ? "CASE WHEN STHAR_DOVTIP > 0 THEN STHAR_NF * STHAR_DOVFIAT / NULLIF(STHAR_BF, 0) END"
        : "DOVIZ_FIAT";
    TFilterConditions ofOrder;
    ofOrder.Add(Sql("H.STHAR_SIPNUM = SIPANA.FATIRS_NO AND H.STHAR_ACIKLAMA = SIPANA.CARI_KODU AND %1",
        DeliveredFor("H.SUBE_KODU", "SIPANA.SUBE_KODU", "SIPANA.FTIRSIP", "SIPANA.FATIRS_NO")));
    // EXISTS and not a join, so that a movement counts once even if several lines match it.
    if (const QString state = options.lines.LineState(); !state.isEmpty())  // of the lines that are counted as ordered
        ofOrder.Add(Sql("EXISTS (SELECT 1 FROM TBLSIPATRA SIPATRA WHERE %1 AND SIPATRA.STRA_SIPKONT = H.STRA_SIPKONT"
                        " AND SIPATRA.STOK_KODU = H.STOK_KODU AND %2)",
            LinesOfHeader("SIPATRA", "SIPANA"), SqlPiece{state}));
    // A movement in the other direction without the mark 255 has 0 for both TESLIM and IADE and so
    // adds nothing to either sum.
    const QString sums = Sql(R"(
        SELECT SUM(TESLIM * KDVLI_MIK * STHAR_NF) AS TESLIM_TUTAR, SUM(TESLIM * KDVLI_MIK * %1) AS TESLIM_DOVIZ,
            SUM(IADE * KDVLI_MIK * STHAR_NF) AS IADE_TUTAR, SUM(IADE * KDVLI_MIK * DOVIZ_FIAT) AS IADE_DOVIZ
        FROM (SELECT H.STHAR_BF, %4 AS STHAR_NF, H.STHAR_DOVTIP, H.STHAR_DOVFIAT, %5 AS DOVIZ_FIAT,
                  H.STHAR_GCMIK * (1 + COALESCE(H.STHAR_KDV, 0) / 100) AS KDVLI_MIK,
                  CASE WHEN H.STHAR_GCKOD = %2 THEN 1 ELSE 0 END AS TESLIM,
                  CASE WHEN H.STHAR_GCKOD <> %2 AND H.I_YEDEK8 = 255 THEN 1 ELSE 0 END AS IADE
              FROM TBLSTHAR H
              WHERE %3) EACH_ONE)",
        SqlPiece{currencyPrice}, options.lines.Direction(), ofOrder.Text(), NetPriceOf("H"), ForeignPriceOf("H"));
    return JoinForEachRow(sums, "MOVED");
}

QString OrderSummaryStatement(const TPreQuery& data, const TOrderSummaryOptions& options)
{
    const QString select = Sql("SELECT SIPANA.*, ORDERED.*, MOVED.*, %1 FROM SIPANA %2 %3",
        DeliveryCustomerColumns("SIPANA", options.deliveryCustomer), OrderedSum(options.lines), MovedSums(options));
    return TReportQuery(data, select, "SIPANA")
        .Of(options.common)
        .Where(OrderStateCondition(options.lines.state))
        .Text("SIPANA.FATIRS_NO, SIPANA.CARI_KODU, SIPANA.SUBE_KODU");
}

// The statement sums returns in any case; whether they count is decided here.
TOrderBalance ReadOrderBalance(TXQuery& row, const TOrderSummaryOptions& options)
{
    const auto number = [&row](const char* field) { return row.FieldByName(field).AsFloat(); };
    TOrderBalance order{.customer = row.FieldByName("CARI_KODU").AsString(),
        .dueDate = row.FieldByName("ODEMETARIHI").AsDateTime(),
        .lira = {number("SIPARIS_TUTAR"), number("TESLIM_TUTAR"),
            options.lines.CountsReturns() ? number("IADE_TUTAR") : 0},
        .currency = {number("DOVIZTUT")}};
    // Without a DOVIZTUT above 0 the currency side stays empty. Its returns depend on those in
    // lira, which carries the decision of CountsReturns over to them.
    if (order.currency.ordered > 0) {
        order.currency.delivered = number("TESLIM_DOVIZ");
        order.currency.returned = order.lira.returned > 0 ? number("IADE_DOVIZ") : 0;
    }
    // Exactly one lira more or less is taken for a rounding: the order counts as delivered.
    if (std::abs(RoundToDecimals(order.lira.Remaining(), 8)) == 1)
        order.lira.delivered = order.lira.ordered;
    // Comes after the adjustment by one lira, so the range sees the adjusted remainder. The range
    // matters only with differencesOnly.
    order.listed = !options.lines.differencesOnly || options.remaining.Holds(order.lira.Remaining());
    return order;
}

namespace {
struct TPostedCustomer {
    long double balance = 0;  // of his account; below 0 he has paid ahead
    // weighted adds up open amount times days until due, with overdue days negative: 100 due in 10
    // days and 50 overdue by 4 make 1000 - 200 = 800.
    long double open = 0, weighted = 0;
};
using TPostedCustomers = std::map<QString, TPostedCustomer>;

// Postings follow each other.
const SqlText kLockPostings({.mssql = "SELECT COUNT(*) FROM TBLSIPBAKIYECARI WITH (TABLOCKX, HOLDLOCK)",
    .oracle = "LOCK TABLE TBLSIPBAKIYECARI IN EXCLUSIVE MODE",
    .pg = "LOCK TABLE TBLSIPBAKIYECARI IN EXCLUSIVE MODE"});
// The cards are locked in the order of their codes, so that two transactions doing this cannot
// each hold a card the other waits for. In PostgreSQL, NO KEY still lets others insert rows that
// refer to a card by foreign key.
const SqlText kCardsLocked({.mssql = "TBLCASABIT WITH (UPDLOCK) WHERE %1 ORDER BY CARI_KOD",
    .oracle = "TBLCASABIT WHERE %1 ORDER BY CARI_KOD FOR UPDATE",
    .pg = "TBLCASABIT WHERE %1 ORDER BY CARI_KOD FOR NO KEY UPDATE"});
// The customers' sums as a table P.
const SqlText kSumsRow({.mssql = "(%1, %2, %3)", .oracle = "(SELECT %1 KOD, %2 TUTAR, %3 GUNLU FROM DUAL)"});
const SqlText kNextRow({.mssql = ", ", .oracle = " UNION ALL "});
// Oracle's rows name their columns themselves, the other form names them after P; WritePosting
// relies on KOD, TUTAR and GUNLU in both.
const SqlText kSumsTable({.mssql = "(VALUES %1) P (KOD, TUTAR, GUNLU)", .oracle = "(%1) P"});

// Clears the cards of the last posting, and reads those of this one.
TPostedCustomers BeginPosting(TXQuery& q, const QStringList& wanted)
{
    // The lock comes first, because the list of the last posting is read below and must not change
    // until this one has replaced it.
    q.Execute(q.Text(kLockPostings));
    // Both the old and the new customers are locked, as the cards of the first are cleared and
    // those of the second written.
    const SqlPiece touched{Sql("CARI_KOD IN %1 OR CARI_KOD IN (SELECT CARI_KOD FROM TBLSIPBAKIYECARI)", wanted)};
    q.Execute(Sql("SELECT 1 FROM " + q.Text(kCardsLocked), touched));
    q.Execute("UPDATE TBLCASABITEK SET ACIKSIPARIS = 0, KULL3N = 0"
              " WHERE CARI_KOD IN (SELECT CARI_KOD FROM TBLSIPBAKIYECARI)");
    TPostedCustomers customers;
    // A wanted code that CASABIT does not give gets no entry, and PostOrderBalances passes over
    // its orders.
    q.RecSQL(Sql("SELECT CARI_KOD, CM_BORCT, CM_ALACT FROM CASABIT WHERE CARI_KOD IN %1", wanted));
    for (; !q.Eof(); q.Next())
        customers[q.Fields(0).AsString()].balance = (long double)q.Fields(1).AsFloat() - q.Fields(2).AsFloat();
    return customers;
}

// Needs at least one customer, since a table without rows would be broken SQL.
void WritePosting(TXQuery& q, const TPostedCustomers& customers)
{
    QStringList rows;
    for (const auto& [code, sums] : customers)
        rows += Sql(q.Text(kSumsRow), code, RoundToDecimals(sums.open, 2), RoundToDecimals(sums.weighted, 2));
    const SqlPiece posted{Sql(q.Text(kSumsTable), SqlPiece{rows.join(q.Text(kNextRow))})};
    // Oracle gets a MERGE in place of UPDATE with FROM. COALESCE lets a card whose KULL3N is null
    // take the sum too.
    const char* statement = SessionDatabase() == dtOracle
        ? "MERGE INTO TBLCASABITEK USING %1 ON (CARI_KOD = P.KOD) WHEN MATCHED THEN UPDATE SET"
          " ACIKSIPARIS = P.TUTAR, KULL3N = COALESCE(KULL3N, 0) + P.GUNLU"
        : "UPDATE TBLCASABITEK SET ACIKSIPARIS = P.TUTAR, KULL3N = COALESCE(KULL3N, 0) + P.GUNLU FROM %1"
          " WHERE CARI_KOD = P.KOD";
    q.Execute(Sql(statement, posted));
    // The list may be replaced only now, after BeginPosting has used it to clear the old cards.
    q.Execute("DELETE FROM TBLSIPBAKIYECARI");
    q.Execute(Sql("INSERT INTO TBLSIPBAKIYECARI (CARI_KOD) SELECT KOD FROM %1", posted));
}
}

// The order of the span matters, because earlier orders use up a customer's credit. With 100 paid
// ahead and orders of 60 and 70 open, the first has credit 100 and net 0, the second credit 40 and
// net 30.
void PostOrderBalances(std::span<TOrderBalance> orders, const QDateTime& today)
{
    QStringList wanted;
    for (const TOrderBalance& order : orders)
        if (order.listed)
            wanted += order.customer;
    wanted.removeDuplicates();

    // Opened before BeginPosting, because its locks last no longer than the transaction.
    db::Transaction posting(Database());
    TXQuery q;
    TPostedCustomers customers = BeginPosting(q, wanted);
    for (TOrderBalance& order : orders) {
        const auto found = customers.find(order.customer);
        if (!order.listed || found == customers.end())
            continue;
        TPostedCustomer& customer = found->second;
        const long double open = RoundToDecimals((long double)order.lira.ordered - order.lira.delivered, 2);
        order.credit = double(std::max(-(customer.balance + customer.open), 0.0L));
        order.net = double(std::max(open - order.credit, 0.0L));
        customer.open += open;
        // An order without a due date still counts as open but adds nothing to the weighted sum.
        if (!IsZeroDate(order.dueDate))
            customer.weighted += open * today.daysTo(order.dueDate);
    }
    // With no customers the old list stays, and the next posting clears those cards once more.
    if (!customers.empty())
        WritePosting(q, customers);
    posting.commit();
}
