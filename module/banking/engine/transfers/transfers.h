// What is done with a transfer. Each is one transaction, whole or absent, under the rights and closed days of the
// transfer's program; every refusal is raised. Printing, notices and the closing of open items are the caller's,
// afterwards.
#pragma once
#include "module/banking/engine/transfers/transfer_posting.h"

struct THavaleSonucu {
    THavaleKaydi Kayit;  // as it was stored: its number is another where the one asked for was taken
    THavaleIslendi Islendi;
};

// Of records that went through CompleteTransfer. With an approval path (ShowWorkflowPath) a new one waits for approval.
THavaleSonucu SaveNewTransfer(THavaleKaydi Kayit, const QString& OnayYolu = {});
THavaleSonucu CorrectTransfer(THavaleKaydi Kayit);  // never one of a reverse pair

THavaleSonucu ReverseTransfer(const QString& ReferansNo, const QDateTime& Tarih);  // answers the reverse record

void CheckTransferMayGo(const THavaleKaydi& Kayit);  // before the user is asked; cancelling checks it again
QString CancelTransfer(const QString& ReferansNo);   // with the other one of its pair; answers what the user is told

void SetTransferStatus(const QString& ReferansNo, int Durum);  // posts nothing
