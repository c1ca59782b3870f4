// What documents read of customers, currencies and payment terms.
#pragma once
#include "module/invoice/document/document.h"
#include <map>
struct TCariMas;
struct TNDSVal;
struct TNakliyeYapi;
struct TVadeListe;

void GetCariMuhKod(TXQuery& q, const TCariKodu& CariKod, QString& Kod);  // ledger account
// Stock barred for the customer
bool GetCariStokKilit(TXQuery& q, const TCariKodu& CariKod, const QString& StokKodu, const QDateTime& Tarih);
bool GetCariKilit(TXQuery& q, const TCariKodu& CariKod, const QDateTime& Tarih);  // customer locked at a date
// Locked for a program
bool IsCariKilitli(TXQuery& q, const TCariKodu& CariKod, int Modul, TAltFat AltFat, int Program);
// Why the goods that "payer" buys cannot go to this customer: a message, or 0
int WhyNotDelivered(const TGnlFat& document, const TCariMas& receiver, const QString& payer, const QDateTime& day);
bool CheckCariAltKod(TXQuery& q, THataForm* Hata, const QString& Kod);    // code is a sub-code
bool CariStokKilitli(const TCariKodu& CariKod, const QString& StokKodu);  // pair locked
// VAT rate agreed with the customer
double GetCariStokKdvOrani(bool Satis, const TCariKodu& CariKod, const QString& StokKodu, const QDateTime& Tarih);
// Two numbers of the customer card; column names checked
void GetCasabitekValues(const TCariKodu& CariKod, const QString& Kolon1, const QString& Kolon2, TNakliyeYapi& Sonuc);
bool IsCariRisk(QChar Mod, const TCariKodu& CariKod, bool Varsayilan);  // risk is checked
bool GetDovizIsim(TXQuery& q, int DovTip);                              // currency exists
int GetDovizBirim(TXQuery& q, int DovTip);                              // its unit; RateOn has divided by it
// Due lines of the payment plan
TVadeListe OdemePlaniOku(TXQuery& q, const TUstBilgiler& Ust, const PARAM& Prm, const TNDSVal& NDSVal);
// What falls due at each date that was typed, from a total above 0: the amounts themselves when they add up to it, else
// their shares. By their places in the header, among which may be empty ones
std::map<int, double> VadeTutarlari(const TUstBilgiler& Ust, double Toplam, int Ondalik);
void VadeleriUsteYaz(TGnlFat& Fat);             // the due list as if it had been typed
void FatuVadeOku(TGnlFat& Fat);                 // due rows into the document
void TakeDueRows(TGnlFat& Fat, TXQuery& Rows);  // which name days, amount, project, report code
void FillKasaList(TXQuery& q, QStringList& Kodlar, QStringList* Adlar);  // cash registers
bool CheckSubeIsletme(TXQuery& q, int Sube);                             // branch exists
// Tax number on several cards
bool VergiNoBirdenFazla(const QString& VergiNo, const QString& TCKimlikNo, TAltFat AltFat);
