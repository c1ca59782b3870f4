// What a design sees of a dispatch or a loading order. The shipped ones stand in
// suite/schema/routines/designs_shipping.sql.
#pragma once
#include "module/dispatch/rules/records.h"
#include "module/ui/designs/design_data.h"

QString PrintKeyOf(const TSevkYukYapi& key);              // what the print log knows it by
TDesignData ShippingDesignData(const TSevkYukYapi& key);  // raises when there is no such document

struct TShippingPrintResult {
    int documents = 0;     // in the job
    QStringList failures;  // a line for each of the others
    bool printed = false;  // the pages went to a printer or a file
};
TShippingPrintResult PrintShippingOrders(bool dispatch, const QStringList& numbers, const QString& pdfFile = {});
