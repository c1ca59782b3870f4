/*
 * Builds the statement that lists order lines beside each of their movements, and walks its rows
 * to work out what was open before and after each one. The options become conditions inside the
 * table of lines, to which headers and movements are joined. TDeliveryWalk then takes the rows one
 * by one, carrying the open quantity from movement to movement and adding up totals. It must be
 * given the rows in the statement's order, including those it leaves out, since each row changes
 * what the next one starts from.
 */
#include "module/reports/engine/orders/linked_deliveries.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/document_lines.h"
#include "module/data/dataset/xquery.h"

// These conditions go inside the table of OrderLinesTable, where the line is SIPATRA and its stock
// card S. The header O and the movements M are joined outside it and cannot be named here.
static TFilterConditions LinkedLineConditions(const TLinkedDeliveryOptions& options)
{
    TFilterConditions lines;
    // The stock card comes by a left join, so the test on S.STOK_KODU is what drops lines whose
    // code has no card.
    lines.Add(VisibleBranches("SIPATRA.SUBE_KODU"))
        .Add("S.STOK_KODU IS NOT NULL")
        .Add(options.variantCondition)
        .IfBothEnds("SIPATRA.FISNO", options.numbers)
        .IfBothEnds("SIPATRA.STHAR_ACIKLAMA", options.customers)
        .IfBothEnds("SIPATRA.STOK_KODU", options.stocks)
        .IfBothEnds("S.GRUP_KODU", options.cards.group)
        .IfBothEnds("S.KOD_1", options.cards.code1)
        .IfBothEnds("S.KOD_2", options.cards.code2)
        .IfBothEnds("S.SATICI_KODU", options.cards.supplier)
        .IfBothEnds("S.URETICI_KODU", options.producers)
        .Within("SIPATRA.PROJE_KODU", options.projects)
        .Within("SIPATRA.STHAR_CARIKOD", options.deliveryCustomers)
        .Within("SIPATRA.STHAR_TARIH", TDateBounds{options.firstDay, options.lastDay})
        .Within("SIPATRA.STHAR_TESTAR", TDateBounds{options.firstDelivery, options.lastDelivery});
    if (options.plan != TDeliveryPlan::Any)
        lines.Add(Sql("SIPATRA.C_YEDEK6 = %1", options.plan == TDeliveryPlan::Planned ? 'P' : 'K'));
    if (options.firstDepot)
        lines.Add(Sql("SIPATRA.DEPO_KODU >= %1", options.firstDepot));
    if (options.lastDepot)
        lines.Add(Sql("SIPATRA.DEPO_KODU <= %1", options.lastDepot));
    return lines;
}

static const TSpecialParam deliveriesByOrder{
    "FATURA", "TESBAGSIRALA", 44211, "The report of deliveries goes by orders first, not by stocks."};

QString LinkedDeliveriesStatement(const TLinkedDeliveryOptions& options)
{
    // Indexed by TOrderApproval, so the order must stay that of the enum. One of these is the
    // whole WHERE, which is why the OR needs no parentheses. The last two also drop lines without
    // a header, whose O.TIPI is null.
    static constexpr const char* approvals[] = {
        "1 = 1", "O.TIPI = 2 OR (O.TIPI = 6 AND O.C_YEDEK6 = 'E')", "O.TIPI = 3"};
    const char* dates = options.lines.OwnSideHas("SIPHERTES")
        ? "L.KALEM_TERMIN AS ISTTAR, L.STHAR_TESTAR AS TESTAR"
        : "O.D_YEDEK10 AS ISTTAR, O.SIPARIS_TEST AS TESTAR";
    // Either order, followed by KALEM_NO and the movement's date and number, keeps the rows of a
    // line together, as TDeliveryWalk needs them.
    const char* order = deliveriesByOrder.IsOn() ? "L.FISNO, L.STOK_KODU" : "L.STOK_KODU, L.FISNO";
    return Sql(R"(
        SELECT L.*, M.*, L.KALEM_SUBE AS SUBE_KODU, O.ISLETME_KODU, L.STHAR_FTIRSIP AS FTIRSIP, L.FISNO AS FATIRS_NO,
            L.STHAR_ACIKLAMA AS CARI_KODU, L.KALEM_CARI_ISIM AS CARI_ISIM, O.YEDEK, %1, %2
        FROM %3 L
        LEFT JOIN TBLSIPAMAS O ON %7 AND O.FTIRSIP = L.STHAR_FTIRSIP AND O.FATIRS_NO = L.FISNO
            AND O.CARI_KODU = L.STHAR_ACIKLAMA
        %4
        WHERE %5
        ORDER BY %6, L.KALEM_NO, M.HAR_TARIH, M.HAR_NO)",
        SqlPiece{dates}, DeliveryCustomerColumns("O", options.deliveryCustomer),
        OrderLinesTable(options.lines, LinkedLineConditions(options)), MovementsJoin(options.lines),
        SqlPiece{approvals[size_t(options.approval)]}, SqlPiece{order}, InBranchesOfHeader("L.KALEM_SUBE", "O"));
}

static double NumberIn(TXQuery& row, const char* field) { return row.FieldByName(field).AsFloat(); }

static void AddPart(TOrderPart& sum, const TOrderPart& part)
{
    sum = {sum.quantity + part.quantity, sum.amount + part.amount, sum.currency + part.currency};
}

// After discounts the currency price shrinks as net to gross: gross 100, net 80 and currency 5
// give 80 lira and 4 in currency. A gross price of 0 has no such ratio, and the currency price
// stays as it is.
TDeliveryWalk::TPrices TDeliveryWalk::PricesOf(double gross, double net, double currency) const
{
    if (!options.afterDiscounts)
        return {gross, currency};
    return {net, gross == 0 ? currency : (long double)currency * net / gross};
}

// A parcel's price is not that of the quantity in which it is counted: it has an order amount, and no others.
void TDeliveryWalk::BeginLine(TXQuery& row)
{
    line = row.FieldByName("KALEM_NO").AsInteger();
    parcel = NumberIn(row, "KOLI") != 0;
    factor = NumberIn(row, "BIRIM_ORANI");
    const TPrices prices = PricesOf(
        NumberIn(row, "STHAR_BF"), NumberIn(row, "STHAR_NF"), NumberIn(row, "STHAR_DOVFIAT"));
    const long double priced = NumberIn(row, "STHAR_GCMIK");
    orderPrices = parcel ? TPrices() : prices;
    // The amounts come from STHAR_GCMIK even where the quantity is counted in parcels, so a parcel
    // line starts with an amount although its orderPrices are zero.
    open = {NumberIn(row, "SIPARIS_MIK"), priced * prices.lira, priced * prices.currency};
    lineShown = false;
    counted = {};
    const long double balance = open.quantity - NumberIn(row, "TESLIM_MIK") + NumberIn(row, "IADE_MIK");
    // Rounded, so that a trace left by floating point does not keep a delivered line open.
    lineOpen = RoundToDecimals(balance, 8) != 0;
    // Added once here from the sums of the whole line, which is why Take corrects only the amount
    // and currency of this total.
    totals.remaining.quantity += balance * factor;
}

// In the stock's own unit. What remains after a movement is valued at that movement's prices.
TDeliveryWalk::TColumns TDeliveryWalk::Move(TXQuery& row)
{
    TColumns columns{.before = open, .delivered = {}, .returned = {}, .remaining = {}};
    TPrices prices = orderPrices;
    if (!row.FieldByName("HAR_NO").IsNull()) {
        if (!parcel)
            prices = PricesOf(NumberIn(row, "HAR_BF"), NumberIn(row, "HAR_NF"), NumberIn(row, "HAR_DOVFIAT"));
        const long double moved = NumberIn(row, "HAR_MIK");
        (NumberIn(row, "HAR_IADE") ? columns.returned : columns.delivered) = {
            moved, moved * prices.lira, moved * prices.currency};
    }
    // Ordered 10 at 5 lira, delivered 4 at 6: delivered is 24 and the remaining 6 are shown as 36,
    // but the next row starts from 6 at the order's price, so 30.
    const long double left = open.quantity - columns.delivered.quantity + columns.returned.quantity;
    columns.remaining = {left, std::abs(left) * prices.lira, left * prices.currency};
    open = {left, left * orderPrices.lira, left * orderPrices.currency};
    return columns;
}

bool TDeliveryWalk::Take(TXQuery& row)
{
    if (row.FieldByName("KALEM_NO").AsInteger() != line)
        BeginLine(row);
    shown = Move(row);
    // A line without a movement is not taken as settled, even if its balance is 0.
    const bool settled = options.lines.differencesOnly && !lineOpen && !row.FieldByName("HAR_NO").IsNull();
    // The ranges are compared in the stock's own unit, before the factor is applied below.
    const bool wanted = !settled && options.before.Holds(shown.before.quantity)
        && options.delivered.Holds(shown.delivered.quantity) && options.remaining.Holds(shown.remaining.quantity)
        && options.remainingAmount.Holds(shown.remaining.amount);
    for (TOrderPart* part : {&shown.before, &shown.delivered, &shown.returned, &shown.remaining})
        part->quantity *= factor;
    if (wanted)
        Count();
    if (lineShown) {  // the line's last row stands in the totals
        // Replaces what earlier rows of the line added: remainders of 36 and then 12 add 36 and
        // then -24, which leaves 12. Once the line was shown, this also runs for rows that are
        // left out.
        AddPart(totals.remaining,
            {0, shown.remaining.amount - counted.amount, shown.remaining.currency - counted.currency});
        counted = shown.remaining;
    }
    return wanted;
}

void TDeliveryWalk::Count()
{
    // True once a line, until BeginLine resets lineShown. A row that is left out does not change
    // firstOfLine, so read it only after Take returned true.
    firstOfLine = !std::exchange(lineShown, true);
    if (firstOfLine)
        AddPart(totals.before, shown.before);
    AddPart(totals.delivered, shown.delivered);
    AddPart(totals.returned, shown.returned);
}
