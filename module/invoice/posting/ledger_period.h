// Closed periods of the e-ledger.
#pragma once
#include "module/invoice/document/document.h"

bool IsLedgerPeriodOpen(const QDateTime& Tarih);                                        // posting allowed at the date
bool CheckLedgerPeriod(QString& Metin, const QDateTime& Tarih);                         // the same with the reason
