// Taking back what a record posted under its key, inside the caller's transaction.
#pragma once
#include "module/invoice/posting/ledger/posting_record.h"

// The customers' movements whose key begins so; an empty key has none. EKorvanWarning: the customer is locked
void DeleteCustomerMovements(const QString& EntegrefKey, bool LogYaz);

// Also what the company posted before it gave up its ledger integration. When nothing is found under the key, the
// accountant gets the note in its place. A record and its reverse are two postings under one key.
void WithdrawLedgerPosting(const QString& EntegrefKey, const Enteg_rec& Note, int Postings = 1);
Enteg_rec LedgerNote(const QDateTime& Tarih, const QString& Aciklama);
