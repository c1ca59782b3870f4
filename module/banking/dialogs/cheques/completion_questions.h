// Around the completion of a slip (engine/cheques/completion.h): what only the user can answer stands before its
// transaction, what he is offered follows the commit.
#pragma once
#include "module/banking/engine/cheques/completion.h"

// Parts, currency and rate, and the path of an approval. EAbort: he gave up. YeniVeren: the customer to whom the slip
// is about to go over.
void BordroSorulari(TBordroParametreleri& Params, bool Parcala, const QString& YeniVeren = {});
void BordroYoluSor(TBordroParametreleri& Params);  // the path alone, for a slip that is not posted

// Closes open items with the new movements, and prints the parts.
void BordroTamamlandi(const TBordroParametreleri& Params, const TBordroSonucu& Sonuc);
