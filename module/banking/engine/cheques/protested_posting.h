// A protested cheque or note is paid after all, with money that has credited the customer already.
#pragma once
#include "module/banking/rules/cheques/protested_payments.h"

// Matches it with the money (KarsiliksizOdemeEsle), sees that it has been debited, and ends its protest once it is paid
// up. One transaction, or a part of the caller's.
void KarsiliksizOdemeKaydet(const TKarsiliksizTahsilat& Tahsilat, int mdl, const QString& ScNo, double Tutar);

// Its slip has credited who gave it, and put it on the portfolio's account: both are taken back with the whole of it,
// once. Nothing happens where the program that marked it has debited him, and to one that had left the portfolio:
// whoever brings it back does so.
void KarsiliksizBorclandir(int mdl, const QString& ScNo, const QDateTime& Gun);
