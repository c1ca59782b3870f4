// The number with which a run of new documents is to begin.
#pragma once
#include "module/invoice/document/kinds.h"

struct TNumberFault {
    QString reason{};    // empty: the number may be used
    QString proposal{};  // one that may
};
// eCustomers: the run is for the customers who take e-invoices, else for the others.
TNumberFault FirstNumberFault(TAltFat kind, const QString& number, bool eCustomers);
