// What customer_movement.h does for one customer, for many in one round trip.
#pragma once
#include "module/core/sql/questions.h"
#include "module/invoice/posting/accounts/customer_movement.h"

// Takes the cards in the order of their codes, until the transaction ends.
void HoldCustomers(const QStringList& Kodlar);
TQuestion<bool> HeldCustomers(const QStringList& codes);  // the same, for a round trip with others
void HoldOpenCustomers(const QStringList& Kodlar);        // EKorvanWarning: one of them is locked for the program
// Before movements are changed or deleted, or pairs of them made or undone: takes their customers, then the movements
// and those that close them, until the transaction ends. Kosul is on TBLCAHAR.
void HoldMovements(const QString& Kosul);
// New movements of open customers; when there are several, the caller holds them. Answers their keys.
QList<int> CariHareketleriEkle(std::vector<TCariHareketRecord> Hareketler);
// The same of one movement, to be sent with others: it is written, then its key is asked for.
std::pair<TQuestion<bool>, TQuestion<int>> NewMovement(TCariHareketRecord movement);
// Deletes those of a record, among other statements: what closed them is open again.
std::string DeleteMovementsStatement(const QString& EntegrefKey, const TCariKodu& CariKod);
db::Bound MovementsGone(const QString& key, const TCariKodu& customer);  // the same with its values beside it
// their ledger accounts, without a contract
TQuestion<QHash<QString, QString>> CariHesapKodlariQuestion(const QStringList& Kodlar);
QHash<QString, QString> CariHesapKodlari(const QStringList& Kodlar);
