// Months whose electronic ledger was handed in: nothing may be posted there, changed or taken back.
#pragma once
#include <QDateTime>

bool IsLedgerPeriodControlled();                                 // the company wants the check
bool IsLedgerPeriodOpen(const QDateTime& Tarih);                 // posting allowed at the date
bool CheckLedgerPeriod(QString& Metin, const QDateTime& Tarih);  // the same with the reason
