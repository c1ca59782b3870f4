// What a transfer does to the accounts. A reverse record mirrors every row of its source.
#pragma once
#include "module/banking/engine/transfers/transfer_record.h"
#include "module/invoice/posting/ledger/voucher_rows.h"

struct THavaleIslendi {
    int CariIncKeyNo = -1;  // the customer's movement; -1: none
    TFisNo Fis{};           // without a number where vouchers are made later
};

struct THavaleDuzeltme {     // the record was posted before: its movements are gone, its ledger lines still stand
    QString HesTraYedek15;   // what its bank movement held
    bool Muhasebede = true;  // unless the company posted nothing then
};

// Bank movements, the customer's movement and the ledger lines of a stored record, in the open transaction.
// EKorvanWarning names a locked customer or account, and a missing ledger account.
THavaleIslendi HavaleHesaplaraIsle(const THavaleKaydi& Kayit, const std::optional<THavaleDuzeltme>& Duzeltme = {});
