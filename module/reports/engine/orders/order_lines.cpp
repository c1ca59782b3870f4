/*
 * Writes the SQL for order lines, what was delivered of them and what came back, and builds whole
 * report statements on it. OrderLinesTable gives a row a line with its movements summed up, and
 * MovementsJoin adds a row for each movement to such a table. Both select movements through the
 * same MovementsOf, so sums and single rows agree on what counts. The statements by order join the
 * lines to the headers SIPANA, while those by stock group them. The pieces refer to each other by
 * fixed aliases, SIPATRA, S, L, M, H and G, so renaming one means following it through all of
 * them.
 */
#include "module/reports/engine/orders/order_lines.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/document_lines.h"
#include "module/invoice/lines/deliveries.h"
#include "module/reports/engine/report_query.h"

// Reads the parameters of the opposite side to OwnSideHas: for customer orders those of
// PRM_AFATURA, for supplier orders those of PRM_SFATURA.
bool TOrderLineOptions::CountsReturns() const
{
    return GetCachedParamQuery(customerOrders ? PRM_AFATURA : PRM_SFATURA)->IsOn("IADETESMIK");
}

bool TOrderLineOptions::OwnSideHas(const char* parameter) const
{
    return GetCachedParamQuery(customerOrders ? PRM_SFATURA : PRM_AFATURA)->IsOn(parameter);
}

// Any gives an empty string, so a caller that sets this into SQL of its own has to test for it
// first.
QString TOrderLineOptions::LineState() const
{
    return state == TOrderState::Any
        ? QString()
        : Sql("SIPATRA.STHAR_HTUR = %1", state == TOrderState::Closed ? 'K' : 'H');
}

// The rows H of TBLSTHAR that delivered an order line or gave it back. Waybill lines that an invoice has taken ('N')
// are no movements.
static SqlPiece MovementsOf(const TOrderLineOptions& options, const QString& line, const QString& branchColumn)
{
    // The order number and stock code alone could fit two lines of one order; STRA_SIPKONT tells
    // them apart.
    TFilterConditions of;
    of.Add(Sql("H.STHAR_SIPNUM = %1.FISNO AND H.STRA_SIPKONT = %1.STRA_SIPKONT AND H.STOK_KODU = %1.STOK_KODU "
               "AND %2 AND H.STHAR_HTUR <> 'N'",
        SqlPiece{line},
        DeliveredFor("H.SUBE_KODU", line + '.' + branchColumn, line + ".STHAR_FTIRSIP", line + ".FISNO")));
    // A movement in the other direction gets in only as a counted return, marked 255. That is why
    // IADE and HAR_IADE can be told from the direction alone.
    of.Add(Sql(options.CountsReturns() ? "H.STHAR_GCKOD = %1 OR H.I_YEDEK8 = 255" : "H.STHAR_GCKOD = %1",
        options.Direction()));
    // Unless transfers deliver, the movement must name the same account as the line and be of
    // neither type '8' nor '9'.
    if (!options.transfersDeliver)
        of.Add(Sql("H.STHAR_ACIKLAMA = %1.STHAR_ACIKLAMA AND H.STHAR_FTIRSIP NOT IN ('8', '9')", SqlPiece{line}));
    return of.Text();
}

// The sums have no GROUP BY, so a line without movements still gets its one row, and COALESCE
// makes that row 0 instead of null. Deliveries of 10 and a return of 2 give TESLIM_MIK 10,
// IADE_MIK 2 and, for a line that is no parcel, NET_BIRINCI_MIK 8. Amounts are taken from the
// first quantity, even for a parcel.
static SqlPiece MovedSums(const TOrderLineOptions& options)
{
    const QString sums = Sql(R"(
        SELECT COALESCE(SUM((1 - IADE) * MIK), 0) AS TESLIM_MIK, COALESCE(SUM(IADE * MIK), 0) AS IADE_MIK,
            COALESCE(SUM((1 - IADE) * TUTAR), 0) AS TESLIM_TUTAR, COALESCE(SUM(IADE * TUTAR), 0) AS IADE_TUTAR,
            COALESCE(SUM(CASE WHEN IADE = 1 THEN -BIRINCI_MIK ELSE BIRINCI_MIK END), 0) AS NET_BIRINCI_MIK
        FROM (SELECT CASE WHEN H.STHAR_GCKOD <> %1 THEN 1 ELSE 0 END AS IADE, H.STHAR_GCMIK AS BIRINCI_MIK,
                  CASE WHEN SIPATRA.L_YEDEK9 = -1 THEN H.STHAR_GCMIK2 ELSE H.STHAR_GCMIK END AS MIK,
                  H.STHAR_GCMIK * %3 * (1 + COALESCE(H.STHAR_KDV, 0) / 100) AS TUTAR
              FROM TBLSTHAR H WHERE %2) EACH_ONE)",
        options.Direction(), MovementsOf(options, "SIPATRA", "SUBE_KODU"), NetPriceOf("H"));
    return JoinForEachRow(sums, "MOVED");
}

// A ratio is used only if both its parts are above 0, which avoids a division by zero; with nulls
// or no stock card the factor is 1. PAY_1 = 1 and PAYDA_1 = 12 turn 24 into 2. The unit is
// clamped, so 5 is read as 2 and -1 as 0.
static SqlPiece UnitFactor(int unit)
{
    static constexpr const char* factors[] = {"1",
        "CASE WHEN S.PAY_1 > 0 AND S.PAYDA_1 > 0 THEN S.PAY_1 / S.PAYDA_1 ELSE 1 END",
        "CASE WHEN S.PAY2 > 0 AND S.PAYDA2 > 0 THEN S.PAY2 / S.PAYDA2 ELSE 1 END"};
    return {factors[std::clamp(unit, 0, 2)]};
}

// Takes the conditions by value, so that what is added here does not reach the caller's own.
SqlPiece OrderLinesTable(const TOrderLineOptions& options, TFilterConditions more)
{
    more.Add(Sql("SIPATRA.STHAR_FTIRSIP = %1", options.Kind())).Add(options.LineState());
    // A line whose STHAR_SIP_TURU is null counts as waiting; without COALESCE the comparison would
    // be unknown and the line would be lost.
    if (options.reservation != TReservation::Any)
        more.Add(options.reservation == TReservation::FromStock ? "SIPATRA.STHAR_SIP_TURU = 'S'"
                                                                : "COALESCE(SIPATRA.STHAR_SIP_TURU, ' ') <> 'S'");
    // The outer parentheses make this a table to which each caller gives its own alias. STHAR_BF,
    // STHAR_NF and STHAR_DOVFIAT carry the names of columns but are computed prices. SIPARIS_MIK
    // follows the same L_YEDEK9 test as the movements' MIK, so that ordered and delivered are
    // counted in the same quantity.
    return {Sql(R"((
        SELECT SIPATRA.INCKEYNO AS KALEM_NO, SIPATRA.SUBE_KODU AS KALEM_SUBE, SIPATRA.PROJE_KODU AS KALEM_PROJE,
            SIPATRA.D_YEDEK10 AS KALEM_TERMIN, C.CARI_ISIM AS KALEM_CARI_ISIM, SIPATRA.SIRA, SIPATRA.FISNO,
            SIPATRA.STRA_SIPKONT, SIPATRA.STOK_KODU, %1, SIPATRA.STHAR_FTIRSIP, SIPATRA.STHAR_ACIKLAMA,
            SIPATRA.STHAR_CARIKOD, SIPATRA.STHAR_TARIH, SIPATRA.STHAR_TESTAR, SIPATRA.STHAR_GCMIK,
            %6 AS STHAR_BF, %5 AS STHAR_NF, SIPATRA.STHAR_KDV, SIPATRA.STHAR_DOVTIP, %7 AS STHAR_DOVFIAT,
            S.STOK_ADI, S.URETICI_KODU, %2 AS BIRIM_ORANI,
            CASE WHEN SIPATRA.EKALAN_NEDEN = '1' THEN NULLIF(SIPATRA.EKALAN, '') END AS EK_AD,
            CASE WHEN SIPATRA.L_YEDEK9 = -1 THEN 1 ELSE 0 END AS KOLI,
            COALESCE(CASE WHEN SIPATRA.L_YEDEK9 = -1 THEN SIPATRA.STHAR_GCMIK2 ELSE SIPATRA.STHAR_GCMIK END, 0) AS SIPARIS_MIK,
            MOVED.*
        FROM TBLSIPATRATAMAM SIPATRA
        LEFT JOIN TBLSTSABIT S ON S.STOK_KODU = SIPATRA.STOK_KODU
        LEFT JOIN TBLCASABIT C ON C.CARI_KOD = SIPATRA.STHAR_ACIKLAMA
        %3
        WHERE %4))",
        VariantColumnsOf("SIPATRA"), UnitFactor(options.unit), MovedSums(options), more.Text(),
        NetPriceOf("SIPATRA", 2), GrossPriceOf("SIPATRA", "TBLSIPAMAS", 2),
        ForeignPriceOf("SIPATRA", "TBLSIPAMAS", 2))};
}

// The table before it must be called L and offer KOLI and KALEM_SUBE, the name under which
// OrderLinesTable passes on the line's branch. The header F is joined with a left join, so a
// movement without one stays, with no HAR_RESMI_NO.
SqlPiece MovementsJoin(const TOrderLineOptions& options)
{
    const QString movements = Sql(R"(
        SELECT H.INCKEYNO AS HAR_NO, CASE WHEN H.STHAR_GCKOD <> %1 THEN 1 ELSE 0 END AS HAR_IADE,
            CASE WHEN L.KOLI = 1 THEN H.STHAR_GCMIK2 ELSE H.STHAR_GCMIK END AS HAR_MIK,
            %5 AS HAR_BF, %4 AS HAR_NF, %6 AS HAR_DOVFIAT, H.STHAR_TARIH AS HAR_TARIH,
            H.D_YEDEK10 AS HAR_FIILI, H.FISNO AS HAR_FISNO, H.STHAR_FTIRSIP AS HAR_FTIRSIP, H.C_YEDEK6 AS HAR_YEDEK,
            H.STHAR_ACIKLAMA AS HAR_CARI, H.STHAR_BGTIP AS HAR_BGTIP, F.GIB_FATIRS_NO AS HAR_RESMI_NO
        FROM TBLSTHAR H
        LEFT JOIN TBLFATUIRS F ON %3 AND F.FTIRSIP = H.STHAR_FTIRSIP
            AND F.FATIRS_NO = H.FISNO AND F.CARI_KODU = H.STHAR_ACIKLAMA
        WHERE %2)",
        options.Direction(), MovementsOf(options, "L", "KALEM_SUBE"), InBranchesOfHeader("H.SUBE_KODU", "F"),
        NetPriceOf("H"), GrossPriceOf("H"), ForeignPriceOf("H"));
    return JoinForEachRow(movements, "M");
}

// --- by order

SqlPiece DeliveryCustomerColumns(const QString& header, bool wanted)
{
    // Both columns exist in either case, so readers need not ask whether they were wanted. The
    // typed null matches no card, so the name is null as well.
    return {Sql("NULLIF(%1, '') AS TESLIM_CARI, "
                "(SELECT T.CARI_ISIM FROM TBLCASABIT T WHERE T.CARI_KOD = %1) AS TESLIM_CARI_ISIM",
        SqlPiece{wanted ? header + ".CARI_KOD2" : "CAST(NULL AS VARCHAR(15))"})};
}

// Picked by position, so the three conditions must keep the order of TOrderState: closed, open,
// any.
QString OrderStateCondition(TOrderState state)
{
    return std::array{"SIPANA.TIPI = 1", "SIPANA.TIPI IN (2, 6)", "1 = 1"}[size_t(state)];
}

// An inner join: an order none of whose lines meets the options does not appear at all.
static SqlPiece LinesOfHeaders(const TOrderDetailOptions& options)
{
    TFilterConditions lines;
    lines.Within("SIPATRA.PROJE_KODU", TTextBounds{options.common.projekod1, options.common.projekod2})
        .Within("SIPATRA.STHAR_CARIKOD", options.deliveryCustomers)
        .Within("SIPATRA.STHAR_TESTAR", TDateBounds{options.firstDelivery, options.lastDelivery});
    return {Sql("SIPANA JOIN %1 L ON %2 AND L.STHAR_FTIRSIP = SIPANA.FTIRSIP "
                "AND L.FISNO = SIPANA.FATIRS_NO AND L.STHAR_ACIKLAMA = SIPANA.CARI_KODU",
        OrderLinesTable(options.lines, lines), InBranchesOfHeader("L.KALEM_SUBE", "SIPANA"))};
}

// Starts the sort of both statements, so that the rows of an order stay together. It ends in a
// comma and needs a column after it.
static const QString byOrder = "SIPANA.FATIRS_NO, SIPANA.CARI_KODU, SIPANA.SUBE_KODU, ";

// The state is asked for twice: of the lines inside their table, and of the header here.
QString DetailedOrdersStatement(const TPreQuery& data, const TOrderDetailOptions& options)
{
    const QString select = Sql("SELECT SIPANA.*, L.*, %1 FROM %2",
        DeliveryCustomerColumns("SIPANA", options.deliveryCustomer), LinesOfHeaders(options));
    return TReportQuery(data, select, "SIPANA")
        .Of(options.common)
        .Where(OrderStateCondition(options.lines.state))
        .Text(byOrder + "L.SIRA, L.KALEM_NO");
}

// The header's state is not tested here, only that of the lines. A line without movements keeps
// one row, with null in the columns of M.
QString DeliveryDetailsStatement(const TPreQuery& data, const TOrderDetailOptions& options)
{
    const QString select = Sql("SELECT SIPANA.*, L.*, M.*, %1 FROM %2 %3",
        DeliveryCustomerColumns("SIPANA", options.deliveryCustomer), LinesOfHeaders(options),
        MovementsJoin(options.lines));
    TReportQuery query(data, select, "SIPANA");
    query.Of({.SubeDahil = options.common.SubeDahil});  // here only the lines' projects count
    // For a line that is no parcel both tests compare the same: ordered 10, delivered 8 and
    // returned 1 leave 10 > 7, so it is listed. A line delivered beyond its order is not.
    if (options.lines.differencesOnly)
        query.Where("L.SIPARIS_MIK > L.NET_BIRINCI_MIK OR L.SIPARIS_MIK > L.TESLIM_MIK - L.IADE_MIK");
    // The delivery date sorts within an order, not across orders, because byOrder comes first.
    return query.Text(
        byOrder + (options.byDeliveryDate ? "L.STHAR_TESTAR, " : "") + "L.SIRA, L.KALEM_NO, M.HAR_TARIH, M.HAR_NO");
}

// --- by stock

// Of the stock and variant of a row G. Warehouse 0 is the total of all.
static SqlPiece OnHand()
{
    // A row G without a variant gets the stock of all variants together. The parentheses keep the
    // branch condition whole beside the ANDs.
    return {Sql("(SELECT SUM(P.TOP_GIRIS_MIK - P.TOP_CIKIS_MIK) FROM TBLSTOKPH P WHERE P.STOK_KODU = G.STOK_KODU "
                "AND P.DEPO_KODU = 0 AND (G.YAPKOD IS NULL OR P.YAPKOD = G.YAPKOD) AND (%1)) AS STOK_MIK",
        SqlPiece{VisibleBranches("P.SUBE_KODU")})};
}

QString OrdersByItemStatement(
    const TOrderLineOptions& options, const TTextBounds& stocks, const QString& variantCondition, bool cumulative)
{
    TFilterConditions lines;
    lines.Add(VisibleBranches("SIPATRA.SUBE_KODU")).Within("SIPATRA.STOK_KODU", stocks).Add(variantCondition);
    const char* customer = options.OwnSideHas("FARKLI_TESLIM_YERI") ? "STHAR_CARIKOD" : "STHAR_ACIKLAMA";
    // The inner select names the chosen customer column CARI_KODU before the grouping; when
    // cumulative it is null on each line, which leaves one group a stock and variant. ADLI_KALEM
    // is the highest number among the lines with a name of their own, and NAMED fetches the name
    // from that line. LEAD finds no next row at the end of a stock and variant, so three customers
    // give GRUP_SONU 0, 0, 1.
    return Sql(R"(
        SELECT G.*, C.CARI_ISIM, NAMED.EKALAN AS EK_AD, %1,
            CASE WHEN LEAD(1) OVER (PARTITION BY G.STOK_KODU, G.YAPKOD ORDER BY G.CARI_KODU) IS NULL THEN 1 ELSE 0 END AS GRUP_SONU
        FROM (SELECT L.STOK_KODU, L.YAPKOD, L.CARI_KODU, MAX(L.CLC_YAPACIK) AS CLC_YAPACIK, MAX(L.STOK_ADI) AS STOK_ADI,
                  MAX(CASE WHEN L.EK_AD IS NOT NULL THEN L.KALEM_NO END) AS ADLI_KALEM,
                  SUM(L.SIPARIS_MIK) AS SIPARIS_MIK, SUM(L.TESLIM_MIK) AS TESLIM_MIK, SUM(L.IADE_MIK) AS IADE_MIK
              FROM (SELECT EACH_LINE.*, %2 AS CARI_KODU FROM %3 EACH_LINE) L
              GROUP BY L.STOK_KODU, L.YAPKOD, L.CARI_KODU) G
        LEFT JOIN TBLSIPATRA NAMED ON NAMED.INCKEYNO = G.ADLI_KALEM
        LEFT JOIN TBLCASABIT C ON C.CARI_KOD = G.CARI_KODU
        ORDER BY G.STOK_KODU, G.YAPKOD, G.CARI_KODU)",
        OnHand(), SqlPiece{cumulative ? "CAST(NULL AS VARCHAR(15))" : customer}, OrderLinesTable(options, lines));
}

QString OrdersOfCustomerStatement(
    const TOrderLineOptions& options, const QString& customer, const QString& stockGroup, bool allBranches)
{
    TFilterConditions lines;
    // These conditions limit only what this customer ordered; WAITING below has its own and takes
    // in other customers too.
    lines.Add(Sql("SIPATRA.STHAR_ACIKLAMA = %1 AND S.STOK_KODU IS NOT NULL", customer))
        .Add(allBranches ? VisibleBranches("SIPATRA.SUBE_KODU")
                         : Sql("SIPATRA.SUBE_KODU = %1", NeededSession().Branch()))
        .Within("S.GRUP_KODU", TTextBounds{stockGroup, stockGroup});
    const bool transfersApart = GetCachedParamQuery(PRM_SFATURA)->IsOn("DAT_TESAYRI");
    const TDeliveredColumns delivered = DeliveredColumns(
        transfersApart ? TDeliveries::ByOthers : TDeliveries::All, "TBLSIPATRATAMAM");
    // The factor (1 - KOLI) leaves parcels out of the amounts. NAMES gives a name only where the
    // customer has exactly one named line of the stock; with two there is none. WAITING takes open
    // lines of both kinds in the visible branches, whatever state the options choose. A row
    // without a variant adds up the waiting lines of all variants, and its null becomes ' ' in
    // OF_ALL, since null = null would not join.
    return Sql(R"(
        WITH ORDERED AS (
            SELECT L.STOK_KODU, L.YAPKOD, MAX(L.CLC_YAPACIK) AS CLC_YAPACIK, MAX(L.STOK_ADI) AS STOK_ADI,
                MAX(L.BIRIM_ORANI) AS BIRIM_ORANI, SUM(L.SIPARIS_MIK) AS SIPARIS_MIK,
                SUM(L.TESLIM_MIK) AS TESLIM_MIK, SUM(L.IADE_MIK) AS IADE_MIK,
                SUM((1 - L.KOLI) * L.STHAR_GCMIK * L.STHAR_NF * (1 + COALESCE(L.STHAR_KDV, 0) / 100)) AS SIPARIS_TUTAR,
                SUM((1 - L.KOLI) * L.TESLIM_TUTAR) AS TESLIM_TUTAR, SUM((1 - L.KOLI) * L.IADE_TUTAR) AS IADE_TUTAR
            FROM %1 L GROUP BY L.STOK_KODU, L.YAPKOD),
        NAMES AS (
            SELECT STOK_KODU, MAX(EKALAN) AS EK_AD FROM SIPATRA
            WHERE STHAR_ACIKLAMA = %2 AND EKALAN_NEDEN = '1' AND NULLIF(EKALAN, '') IS NOT NULL
            GROUP BY STOK_KODU HAVING COUNT(*) = 1),
        WAITING AS (
            SELECT STOK_KODU, YAPKOD, STHAR_FTIRSIP,
                SUM(CASE WHEN L_YEDEK9 = -1 THEN STHAR_GCMIK2 ELSE STHAR_GCMIK END
                    - K_GOT_OF_ORDER(%5, %6, CASE WHEN L_YEDEK9 = -1 THEN KKMALF ELSE STHAR_MALFISK END)) AS MIK
            FROM TBLSIPATRATAMAM WHERE STHAR_HTUR = 'H' AND STOK_KODU IN (SELECT STOK_KODU FROM ORDERED) AND (%3)
            GROUP BY STOK_KODU, YAPKOD, STHAR_FTIRSIP),
        OF_ALL AS (
            SELECT G.STOK_KODU, COALESCE(G.YAPKOD, ' ') AS YAPKOD,
                SUM(CASE WHEN W.STHAR_FTIRSIP = '7' THEN W.MIK END) AS SATICI_MIK,
                SUM(CASE WHEN W.STHAR_FTIRSIP = '6' THEN W.MIK END) AS MUSTERI_MIK
            FROM ORDERED G JOIN WAITING W ON W.STOK_KODU = G.STOK_KODU AND (G.YAPKOD IS NULL OR W.YAPKOD = G.YAPKOD)
            GROUP BY G.STOK_KODU, G.YAPKOD)
        SELECT G.*, N.EK_AD, A.SATICI_MIK, A.MUSTERI_MIK, %4
        FROM ORDERED G
        LEFT JOIN NAMES N ON N.STOK_KODU = G.STOK_KODU
        LEFT JOIN OF_ALL A ON A.STOK_KODU = G.STOK_KODU AND A.YAPKOD = COALESCE(G.YAPKOD, ' ')
        ORDER BY G.STOK_KODU, G.YAPKOD)",
        OrderLinesTable(options, lines), customer, SqlPiece{VisibleBranches("SUBE_KODU")}, OnHand(),
        SqlPiece{delivered.goods}, SqlPiece{delivered.free});
}
