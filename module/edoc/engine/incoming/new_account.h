// The card of a customer or supplier who had none, and his accounts in the ledger.
#pragma once
#include "module/data/cards/customer.h"
#include "platform/base/errors.h"

struct EHesapKayitErr : EKorvanWarning {  // the ledger account cannot be made
    explicit EHesapKayitErr(const QString& why) : EKorvanWarning(why.toStdString()) {}
};
struct EHesapKoduSeviyeErr : EHesapKayitErr {
    using EHesapKayitErr::EHesapKayitErr;
};
struct EHakErr : EHesapKayitErr {
    using EHesapKayitErr::EHesapKayitErr;
};
struct EDuplicateHesapKoduErr : EHesapKayitErr {
    using EHesapKayitErr::EHesapKayitErr;
};

// "320-01-007" with what is missing of "320", "320-01" and the group "32"; all or nothing.
void CreateAccountCode(const QString& code, const QString& name);

QString NextCardCode(QChar type);  // a free one after those of such cards: S12 after S1 and S11

enum class TLedgerCodeRule { Existing, MadeWhenMissing, CardCode };  // OTO_MUHKOD of the customer parameters
TLedgerCodeRule LedgerCodeRule();

// Card, extension and, where asked, the ledger account card.M_KOD; all or nothing. Raises EKorvanWarning when the user
// may not make cards or the code was taken meanwhile.
enum class TLedgerAccount { AsItIs, MadeWhenMissing };
void SaveNewAccount(TCariMas& card, TLedgerAccount ledger);
