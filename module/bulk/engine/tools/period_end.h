// Housekeeping at the end of a period, for the session's branch. Each is one transaction and keeps no archive. The
// limit date is included. EKorvanWarning: the user may not work on that day, or on that of the oldest document.
#pragma once
#include "module/invoice/document/kinds.h"
#include <QDateTime>

// How many documents the three below take or cut, for the question before.
int CountOldDocuments(const QDateTime& limit, bool onlyInvoicedWaybills);
int CountOldOrders(const QDateTime& limit, const std::vector<TAltFat>& kinds);
int CountOrdersToCarry(const QDateTime& limit);

// All headers of FATUIRS, or those of invoiced waybills. Stock movements stay, but for the empty ones of such waybills.
// Refuses while an invoice of the period has a ledger voucher.
void DeleteOldDocuments(const QDateTime& limit, bool onlyInvoicedWaybills);

// What delivered them stays, and names no order any more.
void DeleteOldOrders(const QDateTime& limit, const std::vector<TAltFat>& kinds);

// Open orders keep what is still to be delivered, with its totals; those of which nothing is left go.
void CarryOrdersOver(const QDateTime& limit);
