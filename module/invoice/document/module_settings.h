// Named questions over the settings of invoicing.
#pragma once
#include "module/invoice/document/document.h"
struct PARAM;

bool IsMalFazlasiCiroPrimi();                                    // free goods as turnover premium
QString GetMalFazlasiCiroPrimiParam();                           // its text
bool IsOtvAlisFiyat();                                           // special tax from the purchase price
bool IsGumusTevkifat();                                          // silver withholding
bool IsOtvBirimAgirlik();                                        // special tax by weight
bool IsSatirBaziTevkifat(TAltFat AltFat);                        // withholding by line
bool IsSatisSatirBaziTevkifat();                                 // the same for sales
void GetSatirBaziTevkifatParam(TAltFat AltFat, QString& Sonuc);  // stock field of the code
bool IsTeslimCariGosterme(QString& Tablo);                       // customer table to read
bool IsTeslimCariGoster();                                       // delivery customers may be entered
bool DeliveryCustomersAreBound();                                // each to the customer who pays for him
// A limit that is renewed each January: documents of earlier years keep the former one, if it is known.
double LimitOfYear(const PARAM& prm, const QDateTime& day, double limit, double former);
// The way of costing by which goods are valued on that day. It holds for whole years, and those before keep theirs.
QChar CostingOn(const PARAM& prm, const QDateTime& day);
QString GetSevkTraTable();                              // dispatch view
QDateTime GetWorkDate();                                // work date of the session
bool IsVersion5012();                                   // suite 5.0.12 or later
int GetSessionSirketYili();                             // company year
bool IsIhracatNumaraKontrol();                          // export number check
bool IsIhracatIrsaliyeKilitleme();                      // export waybills locked
bool IsKdvOzelMatrah();                                 // special VAT base
int GetIstisnaOnDeger();                                // default exemption code
bool IsNumaraKontrolYapma();                            // e-number checks off
bool GetOtomatikIslemDepo(int Depo1, int Depo2);        // automatic cell moves
bool IsMiktarsizSeri();                                 // serials without quantity
bool IsIadeSeri();                                      // returns bring the serial numbers of the sale
bool IsIrsIhrCariIsle(TFatTip Tipi, TAltFat AltFat);    // export posted to the account
bool IsGumusTevkifatDovizliOzelFiyat();                 // silver, foreign price
bool IsGumusTevkifatOzelFiyat();                        // silver, special price
int GetGumusTevkifatOzelFiyatTipi(const TGnlFat& Fat);  // price number 1 to 4
bool IsStopajTumStoklar();                              // stopaj on all stocks
bool IsIrsMuhLastir();                                  // purchase waybills are posted
QString GetIrsMuhKod();                                 // their counter account
bool GetKullaniciSifre();                               // e-archive account is set up
bool IsFarkliSubeSipSevk();                             // orders shipped from other branches
void EnsureHiddenIsletme();                             // business unit -3 exists
bool ShowDocDialog(const PARAM& Prm);                   // the user chooses a series
