// Ledger account codes: "120-01-001" where the company's levels have 3, 2 and 3 characters.
#pragma once
#include <QString>
#include <QStringList>
class TXQuery;

bool FormatAccountCode(QString& Kod);  // "12001001" becomes "120-01-001"; false: no code of the chart's form
// an account that takes postings; the last one refuses working accounts
bool CheckAccountCode(QString& Kod, QString& Ad, TXQuery* q, bool CalisanHesap);
bool GetAccountName(QString& Kod, QString& Ad);          // any account of the chart
QStringList MissingAccounts(const QStringList& Kodlar);  // those that take no postings, in one read
bool StokHesDegVar(const QString& Hesap, TXQuery& q);    // account may change with the stock
// account of extra cost 3 (the first), 4 or 140; false: that of returns
void GetMaliyetKodu(int Tur, QChar GC, bool Parametreden, QString& Kod);
