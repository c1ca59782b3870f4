// The document on the customer's account and in the cash register, and the pairs that close its movements.
#pragma once
#include "module/invoice/document/document_part.h"

class TDocumentAccounts : public TDocumentPart {
public:
    explicit TDocumentAccounts(TGnlFat& whole) : TDocumentPart(whole) {}

    QStringList FCariIncKeyList;     // keys of its movements
    bool DovizTutarSifirla = false;  // they have no amount in a foreign currency

    // current_account.cpp and cash.cpp: false when anything failed
    bool CariyeIsle(const QString& EntegreKey, const TGnlFatNo& BelgeNo, const TUstBilgiler& Ust,
        const TCariKodu& CariKod, bool VadeSatirlari, bool NetTutarlar, bool KdvSatiri);
    bool KasaHareketiIsle(const QString& KasaKodu, QChar Tur, const TGnlFatNo& BelgeNo, double Tutar, bool LimitsizMi);
    bool SiparisCariyeIslenirMi() const;  // orders are posted, too
    QString KdvCariHesapKodu() const;     // the customer who owes the VAT, when it is another one
    double PuanToplami(bool Hediyemi) const;

    // special_account.cpp: what was paid closes what is owed
    bool OzelHesapKapat(TComponent* AOwner);
    bool KapaliFaturaOtoOzelHesKapYap();        // both movements of an invoice that was paid in cash
    bool OzelhesapKapatmaYapilmis(TXQuery& q);  // some of its movements are closed
    bool KapaliFaturaCariyeYaz() const;         // invoices paid in cash stand on the account, too
    bool AcikFaturaTahsilatOzelHesap() const;   // what is collected with an open invoice closes it
};
