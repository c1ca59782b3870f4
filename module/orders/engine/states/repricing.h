// New unit prices for saved orders and waybills.
#pragma once
#include "module/core/sql/conditions.h"
#include "module/invoice/document/kinds.h"

enum TPriceKind : uint8_t {
    pkCard1,             // to 3: the four prices of the stock card, for lines in local currency
    pkLineCurrency = 4,  // the line's own foreign price at the rate of the base date
    pkCardCurrency,      // the card's foreign price at that rate
    pkList1              // to 9: the four prices of the price lists
};

struct TRepricingRun {
    TAltFat kind = afSIrs;
    TDateBounds dates;
    TTextBounds number, customer, customerGroup;
    TTextBounds stockGroup, stockCode1, stockCode2;
    int priceKind = pkCard1;
    QDateTime rateDate;
    bool onlyWithoutPrice = false;
};

struct TRepriced {
    int documents = 0;     // that were saved with new prices
    QStringList problems;  // "number: why", of documents that were not saved and of lines that kept their price
};

// Each document is saved by itself, and only when a price of it has changed.
TRepriced Reprice(const TRepricingRun& wanted);
