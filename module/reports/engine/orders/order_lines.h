// Order lines with what was delivered of them and what came back, as tables for the statements of reports.
#pragma once
#include "module/reports/engine/orders/conditions.h"
#include "module/ui/reports/prequery/invoice_options.h"
#include "module/ui/reports/prequery/prequery_model.h"

enum class TOrderState { Closed, Open, Any };  // in the order of their lists
enum class TReservation { FromStock, Waiting, Any };

struct TOrderLineOptions {
    bool customerOrders = true;  // else those to suppliers
    TOrderState state = TOrderState::Open;
    TReservation reservation = TReservation::Any;
    int unit = 0;                   // of the stock card's three
    bool transfersDeliver = false;  // transfers and warehouse slips count too, whatever account they name
    bool differencesOnly = false;

    QChar Kind() const { return customerOrders ? '6' : '7'; }
    QChar Direction() const { return customerOrders ? 'C' : 'G'; }
    bool CountsReturns() const;  // returns are documents of the other side, whose parameters decide
    bool OwnSideHas(const char* parameter) const;
    QString LineState() const;  // the condition on SIPATRA
};

// A row for each line of SIPATRA that the options and `more` admit; `more` may name its stock card as S.
// - The line: KALEM_NO, KALEM_SUBE, KALEM_PROJE, KALEM_CARI_ISIM, FISNO, STOK_KODU, YAPKOD, CLC_YAPACIK, STHAR_...
// - Its stock card: STOK_ADI, URETICI_KODU, and BIRIM_ORANI, the factor of the chosen unit.
// - EK_AD: a name that the line gives its goods. KOLI: 1 for a parcel, which counts in its second quantity.
// - Ordered, delivered, returned: SIPARIS_MIK, TESLIM_MIK, IADE_MIK; with VAT TESLIM_TUTAR, IADE_TUTAR.
// None of these is a column of SIPANA, whose restrictions name theirs without a table.
SqlPiece OrderLinesTable(const TOrderLineOptions& options, TFilterConditions more);
// Joins to such a table L the deliveries and counted returns, a row each: HAR_NO (none: nothing moved), HAR_IADE,
// HAR_MIK and more. Sort by HAR_TARIH, HAR_NO.
SqlPiece MovementsJoin(const TOrderLineOptions& options);

// --- by order: programs 28 and 30

struct TOrderDetailOptions {
    TFaturaRaporSecenekleri common{};
    TOrderLineOptions lines{};
    bool deliveryCustomer = false;                       // is shown in the place of the customer
    bool currency = false;                               // 28
    TNumberRange remaining{};                            // 28, with differencesOnly
    bool deliveryDates = false, byDeliveryDate = false;  // 30, as all below
    TTextBounds deliveryCustomers{};
    QDateTime firstDelivery{}, lastDelivery{};
};

// TESLIM_CARI and TESLIM_CARI_ISIM of the order header of this name: empty unless wanted, and the order has one.
SqlPiece DeliveryCustomerColumns(const QString& header, bool wanted);
QString OrderStateCondition(TOrderState state);                                               // on SIPANA
QString DetailedOrdersStatement(const TPreQuery& data, const TOrderDetailOptions& options);   // a row a line
QString DeliveryDetailsStatement(const TPreQuery& data, const TOrderDetailOptions& options);  // a row a movement

// --- by stock: programs 36 and 40

// A row for each stock, variant and customer (CARI_KODU; none when cumulative). STOK_MIK is on hand, GRUP_SONU is 1 on
// the last row of a stock and variant.
QString OrdersByItemStatement(
    const TOrderLineOptions& options, const TTextBounds& stocks, const QString& variantCondition, bool cumulative);
// A row for each stock and variant that one customer ordered, with all customers' and suppliers' open orders of it.
QString OrdersOfCustomerStatement(
    const TOrderLineOptions& options, const QString& customer, const QString& stockGroup, bool allBranches);
