// Each customer order of a range becomes one sales waybill of what is still undelivered, as far as the stock goes.
#pragma once
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_record.h"
#include "module/core/sql/conditions.h"
#include <functional>
class TGnlFat;
class THataForm;

struct TAutomaticWaybills {
    TDateBounds orderDates{}, deliveryDates{};
    TTextBounds orders{}, customers{}, salespersons{};
    QString description{}, code1{}, code2{};
    bool waitingOrders = false;  // also those that wait for their approval
    bool cutToStock = false;
    QString firstNumber{};  // empty: that of the order, for an e-waybill in a series of theirs
    std::optional<TEIrsEkBilgiler> eWaybill{};
    QDateTime conditionDate{}, priceDate{};
    std::function<void(const QString& order)> onOrder{};
    std::function<void(TGnlFat& waybill)> onSaved{};
};

struct TWaybillRun {
    int orders = 0;       // that fit the ranges
    QStringList made;     // numbers
    bool failed = false;  // a waybill did not pass its checks, and the run ended there; or one could not be saved
};
// Failures are told in the error list. Waybills that were saved before one stay.
TWaybillRun MakeAutomaticWaybills(const TAutomaticWaybills& wanted, THataForm& errors);

struct TStockCut {
    double goods = 0, freeGoods = 0;  // open of the order line
    double balance = 0, taken = 0;    // of the stock; by the lines before this one
    bool reserved = false;            // the balance is short of this very line
};
std::optional<double> GoodsWithinStock(const TStockCut& line);  // none: the line stays behind
