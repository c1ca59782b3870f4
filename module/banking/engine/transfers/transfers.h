// What is done with a transfer. Each is one transaction, whole or absent, under the rights and closed days of the
// transfer's program; every refusal is raised. Printing, notices and the closing of open items are the caller's,
// afterwards.
#pragma once
#include "module/banking/engine/transfers/transfer_posting.h"
#include "module/banking/rules/cheques/protested_payments.h"

TKarsiliksizTahsilat HavaleParasi(const THavaleKaydi& Kayit);  // as it pays protested cheques and notes

struct THavaleSonucu {
    THavaleKaydi Kayit;  // as it was stored: its number is another where the one asked for was taken
    THavaleIslendi Islendi;
};

// Of records that went through CompleteTransfer. With an approval path (ShowWorkflowPath) a new one waits for approval.
THavaleSonucu SaveNewTransfer(THavaleKaydi Kayit, const QString& OnayYolu = {});

// Cards have got other ledger accounts since: a correction that changes nothing posts it to these.
bool IsPostedElsewhere(const THavaleKaydi& stored);
// Gorulen is the record as the user saw it. Where it is another by now, nothing is done: it was corrected, or it was
// cancelled and its number went to the next transfer.
THavaleSonucu CorrectTransfer(THavaleKaydi Kayit, const THavaleKaydi* Gorulen = nullptr);  // never one of a pair
// Answers the reverse record.
THavaleSonucu ReverseTransfer(const QString& ReferansNo, const QDateTime& Tarih, const THavaleKaydi* Gorulen = nullptr);

void CheckTransferMayGo(const THavaleKaydi& Kayit);  // before the user is asked; cancelling checks it again
// With the other one of its pair; answers what the user is told.
QString CancelTransfer(const QString& ReferansNo, const THavaleKaydi* Gorulen = nullptr);

void SetTransferStatus(const QString& ReferansNo, int Durum);  // posts nothing
