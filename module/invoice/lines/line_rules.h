// Rules and helpers over one line.
#pragma once
#include "module/invoice/document/document.h"
#include <cmath>
struct PARAM;
struct TGnlKalemDetay;
enum TIskTipi : uint8_t;

bool TermsMayChange(const PARAM& prm, TAltFat kind);       // discounts and due dates of sales waybills and invoices
bool PricesMayChange(const PARAM& prm, TAltFat kind);      // of sales, where the company leaves them to its lists
bool StokKilitli(TAltFat AltFat, const TGnlKalem& Kalem);  // stock locked for the kind
void KalemDetayAktar(TGnlKalemDetay& Hedef, const TGnlKalemDetay& Kaynak);  // copies a detail
void GetAsortiSaha(const TGnlKalem& Kalem, QString& Sonuc);                 // assortment code of a line
void GetAsortiEkAlan(QString& Sonuc);                                       // its column
void SetKalemAgirlik(TGnlKalem& Kalem);                                     // net and gross weight
void FifoSeriOlustur(TGnlFat& Fat, TXQuery& q);                             // serials by FIFO
bool DepHarVar(int HareketKey);                                             // depot movement exists
void ClearKalemDetaySevk(const TGnlFatNo& SevkNo, int Istisna);             // clears dispatch data of details
bool CheckKKKabul(const TGnlKalem& Kalem, int Tur, bool Saklanmis);         // inspection allows the line
bool GetKKParam(TXQuery& q, TAltFat AltFat, TFatTip Tipi);                  // serial check stays here
bool GetKKNoForIrsaliye(TXQuery& q, const TGnlFatNo& IrsNo, int KalemKey);  // no inspection record
// Pharmacy price
double GetEczaciFiyat(const TGnlKalem& Kalem, const TUstBilgiler& Ust, const QDateTime& Tarih);
// Sales that only correct a price are stored with a negative one, whichever way it went. This has the sign of the
// local.
double ForeignPriceOf(const TGnlFat& document, const TGnlKalem& line);
bool CorrectsAPrice(const TGnlKalem& line);           // it has no pieces, and stands for its amount
bool IsRevised(const TGnlFat& document);              // an order or offer that a later revision names
int WhyNoOrder(TAltFat kind, const QString& number);  // the message: there is none, or it waits for its approval
// Statements that delete what hangs on lines: a list of their keys, or a query of them
std::vector<std::string> KalemEkleriniSil(TAltFat AltFat, const QString& Kalemler);
// The registration numbers of lines that have several. Their detail rows are written, and the lines know their keys.
void SaveKalemDetayDiibNo(const TGnlFat& document);
void IlacBilgiIrs2Fat(TGnlFat& invoice);         // its lines get the tracked drugs of their waybill lines
void GetOlcuBirimi(TXQuery& q, QString& Sonuc);  // unit name of a row
double GetOlcuCarpan(TXQuery& q);                // its factor
// The first line discount into an open row, in the form in which rows keep it: a rate or an amount a unit
void WriteFirstDiscount(TXQuery& q, double Iskonto, TIskTipi Tip);

// Below ten trillion the 15 digits of a double reach down to the kurus.
inline bool HoldsKurus(double number) { return std::abs(number) < 1e13; }
QString NumberFault(const TGnlKalem& line);  // why no document takes its numbers; empty: they are sound
// Why an amount cannot come off the price of a piece: its buyer would be paid for taking it. Empty: it can.
QString DiscountFault(const TGnlKalem& line, double price, double amount);
QString DiscountFault(const TGnlFat& document, const TGnlKalem& line);  // the first discount of the line
