// What a received invoice is, by its own words. It decides how header and lines are read.
#pragma once
#include "module/edoc/rules/model/ubl_node.h"

struct TReceivedKind {
    // Nobody may have said that it is a price difference, and yet it shows.
    TReceivedKind(const UblNode& invoice, bool showsPriceDifference);

    const QString profile, type;
    const bool isReturn;
    const bool exportRegistered;   // the goods are only passed on: it is entered as a waybill
    const bool isPriceDifference;  // it bills no goods, and each line is an amount
    QStringList returnedInvoices;  // by their official numbers
};
