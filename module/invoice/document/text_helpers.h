// Dates, numbers and small SQL texts of documents.
#pragma once
#include "module/invoice/document/document.h"
struct TSipKalanKalem;

// Number as text
void FormatNumberMask(int Ondalik, bool SifirGoster, bool SabitOndalik, QString& Sonuc, double Deger);
QDateTime StrToDateOrDefault(const QString& Metin, const QDateTime& Varsayilan);      // date text, default when empty
bool BeginDocTransaction(TXQuery& q);                                                 // begins, or tells message 1546
void SetFieldValueIfChanged(TXQuery& q, const QString& Alan, const QVariant& Deger);  // writes a changed value
void SqlEqOrNull(const QString& Kolon, QChar Deger, QString& Sonuc);  // equality; build `IS NULL` for none
void BelgeNoFilter(const QString& Numaralar, QString& Sonuc);         // number condition
// as postings show it: "ABC0000123" is "ABC123", where the company wants that
QString BelgeNoDuzenle(const QString& No);
QString GetDovizKurTipi(TAltFat AltFat);  // where the company takes its exchange rates from, for the electronic ledger
int CompareDateDateNumber(const TSipKalanKalem& a, const TSipKalanKalem& b);  // order of open lines
