// A contract ("bağlantı") is an agreement with a customer over an amount. The user ties a document or a payment to one.
#pragma once
#include "platform/base/value_types.h"
class TCustomEdit;
class TGnlFat;
class THataForm;
class TXQuery;

struct TBaglantiYapi {  // what a payment takes from the contract
    TText<15> CariKod;  // the account that it goes to: the customer's own, or his sub-account for payments
    int BaglantiNo = 0;
    TText<15> ProjeKodu;
    TText<35> AlisHesapKodu, BorcHesapKodu;  // ledger accounts of credit and debit
    bool YeniYon = false;                    // the contract has accounts of its own, and the customer stays
    bool KasaAnaCariIsle = false;            // cash is posted to the main account
};

// Offers the customer's active contracts and tells what is open of the chosen one. It goes into the header of the
// document, or without one into the record; Satis counts only then. False: he has none, none was chosen, or it was
// refused, which the user is told.
bool BaglantiSec(TGnlFat* Fat, const QString& CariKod, bool Satis, TBaglantiYapi& Yapi);

// The same as a document's customer field is left. True: the header has a contract, or is that of an order. A contract
// that is refused sends the user back to the field, unless the company enters documents beyond their contracts.
bool CariBaglantiKontrol(
    TCustomEdit& Edit, TGnlFat& Fat, TXQuery& q, bool FiyatTarihiKalsin, bool Atla, THataForm& Hata);
