// Documents that were left half typed, and invoices that are recorded as invalid: offered when their program opens.
#pragma once
#include "module/invoice/document/kinds.h"

struct TChosenDocument {
    QString number, customer;
};
std::optional<TChosenDocument> ShowFaturaOnayReh(TAltFat kind);  // shows nothing when there are none
