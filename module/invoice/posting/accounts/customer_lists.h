// What customer_movement.h does for one customer, for many in one round trip.
#pragma once
#include "module/invoice/posting/accounts/customer_movement.h"

// Takes the cards in the order of their codes, until the transaction ends. EKorvanWarning: one of the customers is
// locked for the program.
void HoldOpenCustomers(const QStringList& Kodlar);
// New movements of customers whom the caller holds. Answers their keys.
QList<int> CariHareketleriEkle(std::vector<TCariHareketRecord> Hareketler);
QHash<QString, QString> CariHesapKodlari(const QStringList& Kodlar);  // their ledger accounts, without a contract
