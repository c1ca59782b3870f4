/*
 * Writes the SQL behind the reports on dispatch, loading, picking and shipments, and splits picked
 * quantities into units. For the shipping reports ShippingSource picks a view or builds a
 * subselect with the same column names, and ShippingQuery puts the user's restrictions, the branch
 * and the variant condition on it. The other functions ask for columns and an order of rows from
 * that common query. Most results are text for the caller to run; ShippingOrderNumbers runs its
 * statement itself. Every statement is limited to the session's branch.
 */
#include "module/dispatch/engine/reports/statements.h"
#include "module/core/settings/declared_params.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/engine/open_dispatches.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"
#include "module/reports/engine/report_query.h"
#include <cmath>

static QString ShippingSource(TShippingRows rows)
{
    // Each case gives something that can stand after From: a view name or a subselect in brackets.
    // The subselects rename their columns so that restrictions written for SEVKOTR fit them as
    // well.
    switch (rows) {
    case TShippingRows::Dispatched: return "SEVKOTR";
    case TShippingRows::Loaded: return "YUKLEMEOTR";
    case TShippingRows::ReadyToLoad:
        return Sql("(Select Y.*, FISNO BELGENO, SEVK_MIKTAR SEVK_MIKTARI From YUKLEMEVIEW Y Where %1)",
            SqlPiece{OpenDispatchCondition()});
    default:  // what the dispatch order offers, unless it was delivered on another way
        // An order line has no loading or truck yet, so these columns are constants, and the order
        // number serves as both BELGENO and SIPARISNO. A line of 100 with TESMIKTAR 60 and TOPLAM3
        // 40 drops out; with TOPLAM3 30 it stays.
        return Sql("(Select SUBE_KODU, 1 TIP, TARIH, FISNO BELGENO, CARI_KODU, CARI_ADI CARI_ISIM,"
                   " HARTESTCARI TES_CARI_KODU, HARTESTCARIADI TES_CARI_ISIM,"
                   " STOKKODU STOK_KODU, STOKADI STOK_ADI, SEVKMIKTAR SEVK_MIKTARI,"
                   " 0 YUKLEME_MIKTARI, KOD1, KOD2, TESMIKTAR TESLIM_MIKTARI, MIKTAR SIPARIS_MIKTAR, DEPOKODU,"
                   " Cast(Null As Varchar(15)) KAMYONNO, FISNO SIPARISNO, SIPKONT SIPKN, ACIKLAMA SEVKACIK, YAPKOD,"
                   " YAPACIK From SEVKSIPARIS Where %1 And MIKTAR > TESMIKTAR + TOPLAM3)",
            SqlPiece{OpenOrderCondition(GetFatParam(afSSip))});
    }
}

static TReportQuery ShippingQuery(
    const TPreQuery& data, const QString& columns, TShippingRows rows, const QString& variantCondition)
{
    // The alias given in the text must match the one passed beside it, since the restrictions are
    // written against that name.
    TReportQuery query(
        data, Sql("SELECT %1 FROM %2 SEVKOTR", SqlPiece{columns}, SqlPiece{ShippingSource(rows)}), "SEVKOTR");
    query.Where(Sql("SEVKOTR.SUBE_KODU = %1", NeededSession().Branch()));
    if (!variantCondition.isEmpty())
        query.Where(variantCondition);
    return query;
}

QString ShippingReportStatement(const TPreQuery& data, TShippingRows rows, const QString& variantCondition)
{
    if (rows == TShippingRows::ReadyToLoad || rows == TShippingRows::ReadyToDispatch)
        return ShippingQuery(data, "SEVKOTR.*", rows, variantCondition)
            .Text("SEVKOTR.TARIH, SEVKOTR.SIPARISNO, SEVKOTR.SIPKN, SEVKOTR.BELGENO");
    // The inner select compares dates strictly and ignores the user's restrictions. With 10
    // delivered on the 1st and 5 and 4 on the 2nd, both rows of the 2nd show 10, even if the
    // report starts on the 2nd. A first delivery has Null here.
    const QString columns = Sql(
        "SEVKOTR.*, (SELECT SUM(E.TESLIM_MIKTARI) FROM %1 E WHERE E.SUBE_KODU = SEVKOTR.SUBE_KODU"
        " AND E.SIPARISNO = SEVKOTR.SIPARISNO AND E.SIPKN = SEVKOTR.SIPKN"
        " AND E.TARIH < SEVKOTR.TARIH) EARLIER",
        SqlPiece{ShippingSource(rows)});
    // Keeps the rows of one order line together and in order of date, so that EARLIER can be
    // followed from row to row.
    return ShippingQuery(data, columns, rows, variantCondition)
        .Text("SEVKOTR.SIPARISNO, SEVKOTR.STOK_KODU, SEVKOTR.SIPKN, SEVKOTR.TARIH, SEVKOTR.BELGENO, SEVKOTR.SIRA");
}

QStringList ShippingOrderNumbers(const TPreQuery& data, TShippingRows rows, const QString& variantCondition)
{
    QStringList numbers;
    TXQuery q;
    // The query gives one row per line of a document, so a number comes back as often as the
    // document has matching lines; the repeats are dropped below and the sorting is kept.
    q.RecSQL(ShippingQuery(data, "SEVKOTR.BELGENO", rows, variantCondition).Text("SEVKOTR.BELGENO"));
    for (; !q.Eof(); q.Next())
        numbers += q.Fields(0).AsString();
    numbers.removeDuplicates();
    return numbers;
}

// ---- Picking

static const TSpecialParam shelfColumn{"SEVKYUKLEME", "SUBERAFKODUSAHA", 44316,
    "Column of CARISTOK that holds the shelf on lists for picking", TSpecialParam::Text};

QString PickingStatement(const QString& firstLoading, const QString& lastLoading)
{
    const QStringList own = ColumnsOfSetting(shelfColumn, "TBLCARISTOK");
    // A scalar subselect may return one row at most, hence the Max over the records without a
    // customer. Without a configured column the shelf is KOD_2 of the stock.
    const QString shelf = own.isEmpty()
        ? "P.KOD_2"
        : Sql("(Select Max(K.%1) From TBLCARISTOK K Where K.STOK_KODU = P.STOK_KODU And K.CARI_KOD Is Null"
              " And K.SUBE_KODU = P.SUBE_KODU)",
            SqlPiece{own.front()});
    // Unit and conversion are part of the grouping, so a stock loaded in two units gives two rows.
    // An empty last number leaves the range open at the top. The left join keeps goods that have
    // no stock record, while a loading without its header drops out.
    return Sql(
        "Select P.*, %1 RAF, M.KAMYONNO, S.OLCU_BR1, S.OLCU_BR2, S.OLCU_BR3, S.PAY_1, S.PAYDA_1, S.PAY2, S.PAYDA2"
        " From (Select SUBE_KODU, YUKLEMENO, STOK_KODU, STOK_ADI, KOD_2, DEPOKODU, OLCUBR, CEVRIM,"
        " Sum(YUKLEME_MIKTARI) YUKLEME_MIKTARI From TOPMALAYIRLIST Where SUBE_KODU = %2 And YUKLEMENO >= %3"
        " And (%4 = '' Or YUKLEMENO <= %4)"
        " Group By SUBE_KODU, YUKLEMENO, STOK_KODU, STOK_ADI, KOD_2, DEPOKODU, OLCUBR, CEVRIM) P"
        " Join TBLSEVKMAS M On M.TIP = 3 And M.BELGENO = P.YUKLEMENO"
        " Left Join TBLSTSABIT S On S.STOK_KODU = P.STOK_KODU Order By P.YUKLEMENO, RAF, P.STOK_KODU",
        SqlPiece{shelf}, NeededSession().Branch(), firstLoading, lastLoading);
}

TPickedUnits InUnits(double quantity, double secondRatio, double thirdRatio, bool equivalents)
{
    // With 125 pieces, a second ratio of 0.1 and a third of 0.02, this gives 2.5, 12.5 and 125.
    // The other way gives 2 cartons, then 2 packs from the remaining 25, and 5 pieces.
    if (equivalents)
        return {RoundToDecimals(quantity * thirdRatio, 8), RoundToDecimals(quantity * secondRatio, 8), quantity};
    const auto takeWhole = [&](double ratio) {
        // Rounded before the cut because products of doubles can fall just short: 100 times 0.29
        // comes out slightly under 29 and would be cut to 28. A ratio of 0 gives 0 here, which
        // also skips the division below.
        const double whole = std::trunc(RoundToDecimals(quantity * ratio, 8));
        if (whole != 0)
            quantity = RoundToDecimals(quantity - whole / ratio, 8);
        return whole;
    };
    // Order matters: each call lowers the captured quantity, so the larger unit must be taken
    // first and the rest read last.
    const double third = takeWhole(thirdRatio), second = takeWhole(secondRatio);
    return {third, second, quantity};
}

// ---- Shipments

static QString ShipmentCondition(const TShipmentWish& wish)
{
    // An empty last document leaves the range open. The columns carry no alias, so the condition
    // fits where SEVKIYATLIST is the sole table in the From.
    return Sql("SUBE_KODU = %1 And YUKLEMENO = %2 And FATIRS_NO >= %3 And (%4 = '' Or FATIRS_NO <= %4)",
        NeededSession().Branch(), wish.loading, wish.firstDocument, wish.lastDocument);
}

QString ShipmentStatement(const TShipmentWish& wish)
{
    return Sql("Select * From SEVKIYATLIST Where %1 Order By BOLGE, FATIRS_NO, FTIRSIP, VADETARIHI",
        SqlPiece{ShipmentCondition(wish)});
}

QString ShipmentGoodsStatement(const TShipmentWish& wish)
{
    // The distinct subselect reduces the instalments to one row per document and customer; joined
    // directly, a document of 10 pieces with three instalments would count 30. Except for kind 8,
    // a line must also name the same customer as the document.
    return Sql("Select T.STOK_KODU, T.OLCUBR, T.CEVRIM, Sum(T.STHAR_GCMIK + Coalesce(T.EXPORTMIK, 0)) MIKTAR"
               " From (Select Distinct SUBE_KODU, FTIRSIP, FATIRS_NO, CARI_KODU From SEVKIYATLIST Where %1) B"
               " Join TBLSTHAR T On T.SUBE_KODU = B.SUBE_KODU And T.STHAR_FTIRSIP = B.FTIRSIP And T.FISNO = B.FATIRS_NO"
               " And (B.FTIRSIP = '8' Or T.STHAR_ACIKLAMA = B.CARI_KODU) Group By T.STOK_KODU, T.OLCUBR, T.CEVRIM",
        SqlPiece{ShipmentCondition(wish)});
}
