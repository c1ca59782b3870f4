// The number that the form offers for a new document.
#pragma once
#include "module/invoice/form/entry_form.h"

// Transfers and issue slips count apart but share a table, and each branch counts its receipts, which have no series:
// for these the first number from the given one on that no slip has. Other kinds keep the given number.
QString PastSlipNumbers(TAltFat kind, const QString& number);
