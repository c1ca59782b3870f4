// Ledger accounts that posting reads.
#pragma once
#include "module/core/accounting/account_codes.h"
#include "module/invoice/document/kinds.h"
class TXQuery;

// an account that takes postings; the last one refuses working accounts
bool CheckAccountCode(QString& Kod, QString& Ad, TXQuery* q, bool CalisanHesap);
bool GetAccountName(QString& Kod, QString& Ad);        // any account of the chart
bool StokHesDegVar(const QString& Hesap, TXQuery& q);  // account may change with the stock
// account of extra cost 3 (the first), 4 or 140; false: that of returns
void GetMaliyetKodu(int Tur, QChar GC, bool Parametreden, QString& Kod);
bool GoesToLedger(TAltFat kind);  // invoices, transfers and slips, as the company wants it: they have a posting date
