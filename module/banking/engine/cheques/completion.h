// Completing received slips of cheques and notes. Each of these is one transaction, or a part of the caller's, and
// reads the slip under a lock. A refusal is an EKorvanWarning, and then nothing has changed.
#pragma once
#include "module/banking/rules/cheques/slip_parameters.h"
#include <QStringList>

struct TBordroAcikKalem {  // credits of one customer, for the closing of open items after the commit
    QString CariKod{};
    QStringList IncKeyNo{};
};
struct TBordroSonucu {
    std::vector<TBordroAcikKalem> OzelHesList{};
};

// Posts the slip to the customers' accounts and to the ledger. What an earlier completion posted gives way, whoever had
// given the cheques then.
TBordroSonucu BordroTamamlamaIsle(const TBordroParametreleri& Params);
// Marks it alone; it can be posted later.
void BordroTamamlamaEntegresiz(const TBordroParametreleri& Params);
