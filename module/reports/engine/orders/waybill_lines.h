// Lines of waybills: those that invoices have taken, or those that still wait for one.
#pragma once
#include "module/reports/engine/orders/conditions.h"

struct TWaybillLineOptions {
    bool invoiced = false, sales = true;
    bool summary = false;  // without the goods
    TTextBounds waybills{}, customers{}, stocks{};
    TStockCardRanges cards{};
    QDateTime firstDay{}, lastDay{};
    QString variantCondition{};
    TTextBounds invoices{}, officialNumbers{};  // of invoiced lines
    bool byInvoice = false;                     // else they are sorted by stock
    bool withoutNeverInvoiced = false;          // of waiting sales
};

QString WaybillLinesStatement(const TWaybillLineOptions& options);
