// Printing and notices after the commit.
#pragma once
#include "module/invoice/document/document.h"
#include <functional>
class TBaseARProvider;
struct TSessionData;

// The document is saved, whatever becomes of it: its user is told of a failure.
void LaterStep(TGnlFat& saved, const std::function<void()>& work);

// Mail, SMS and notices, as they are switched on. The source IslemYok tells the customer; any other, a TIcIslemTipi
// such as IslemTipiKodu, tells the users who asked to hear of it. With YalnizIcIslem the customer is never told.
void AfterSaveActions(TGnlFat& Fat, bool KalemlerYuklu, int KaynakTuru, bool YalnizIcIslem);
// While it lives the customer is told nothing: the document is about to become an e-document, and he is to get that
// one.
class TCustomerWaits {
public:
    TCustomerWaits();
    ~TCustomerWaits();
    TCustomerWaits(const TCustomerWaits&) = delete;
    bool WasToBeTold() const;
};
void SendDocumentOnRequest(TGnlFat& Fat);  // to the customer; the user is told what came of it
QString BuildDocumentSmsText(const TGnlFat& Fat, int KaynakTuru);
// Its totals are calculated. False: the user chose no design; -1 = default. Failures are raised
bool BelgeYazdir(TGnlFat& Fat, const QString& Plaka, int DizaynNo, int YaziciIndex);
void PrintCollectionReceipt(TGnlFat& Fat);                               // receipt printed
void MailCollectionReceipt(TGnlFat& Fat);                                // to the customer, where e-mail is switched on
bool PostOrderSubCodeTransfer(TGnlFat& Fat, TBaseARProvider& Provider);  // ledger rows of an order with a sub-account
void SipSevkYetkiBildir(const TGnlFat& Fat);                             // tells other branches of an order
// Branch may ship the quantity
bool SipSevkYetkiBakiyeYeterli(int Sube, int Depo, const QString& StokKodu, double Miktar, const QString& YapKod);
void SendMailFromWorkFlowObject(TSessionData* Oturum, int OnayNo);  // mail of an approval (exported)
