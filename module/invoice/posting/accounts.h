// Ledger account codes.
#pragma once
#include "module/invoice/document/document.h"

bool FormatAccountCode(QString& Kod);                                                   // code in the chart's form
bool CheckAccountCode(QString& Kod, QString& Ad, TXQuery* q, bool CalisanHesap);        // detail account exists
bool GetAccountName(QString& Kod, QString& Ad);                                         // account and its name
bool StokHesDegVar(const QString& Hesap, TXQuery& q);                                   // account may change with the stock
void GetMaliyetKodu(int Tur, QChar GC, bool Parametreden, QString& Kod);                // account of an extra cost
