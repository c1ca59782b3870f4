// The terms of delivery of exports and imports, as the user reads them.
#pragma once
#include "module/core/messages/catalogue.h"
#include <QStringList>

inline QStringList ExportTypeTexts()  // item i stands for the TIhrIthTip i + 1
{
    QStringList terms;
    for (const int term : {1884, 1885, 1886, 1887, 1888, 2028, 2029, 2333, 3582, 3583, 2379, 3584, 3585, 3586, 3587,
             3588, 3589, 3590, 3649, 5275})
        terms.append(InvoiceText(term));
    return terms;
}
