// Printing and notices after the commit.
#pragma once
#include "module/invoice/document/document.h"
struct TSessionData;

// Source 0 tells the customer: print and SMS, as set. Any other, such as an operation (IslemTipiKodu), tells the users
// who asked to hear of it.
void AfterSaveActions(TGnlFat& Fat, bool KalemlerYuklu, int KaynakTuru, int BasimSecimi);
QString BuildDocumentSmsText(const TGnlFat& Fat, int KaynakTuru);
// false: nothing was printed; -1 = default
bool BelgeYazdir(TGnlFat& Fat, const QString& Plaka, int DizaynNo, int YaziciIndex);
void PrintCollectionReceipt(TGnlFat& Fat);                 // receipt printed
void ExportCollectionReceipt(TGnlFat& Fat);                // receipt sent
bool PostOrderSubCodeTransfer(TGnlFat& Fat, bool Onayli);  // ledger rows of an order with a sub-account
void SipSevkYetkiBildir(const TGnlFat& Fat);               // tells other branches of an order
// Branch may ship the quantity
bool SipSevkYetkiBakiyeYeterli(int Sube, int Depo, const QString& StokKodu, double Miktar, const QString& YapKod);
void SendMailFromWorkFlowObject(TSessionData* Oturum, int OnayNo);  // mail of an approval (exported)
