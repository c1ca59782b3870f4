// What is paid with the document: by cash and customers' cards, by cards of the company, and refunds to those.
#pragma once
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/cards/card_records.h"
#include "module/banking/rules/cards/card_refunds.h"
#include "module/invoice/document/document_part.h"
class TBaseARProvider;

class TDocumentCards : public TDocumentPart {
public:
    explicit TDocumentCards(TGnlFat& whole) : TDocumentPart(whole) {}

    TKKObject FKKObject;              // collected from the customer
    TKKObject FirmaKKObject;          // paid to the supplier
    TKKIadeObject FirmaKKIadeObject;  // refunded by him
    bool KKYeniBelgeMi = false;       // they are entered with a new document
    bool TahsilatBasim = false;       // the receipt is printed after the save
    QString TahsilatCekSenNo;         // the cheque or note that the customer gave

    // Whether the document, or another header, has some
    bool KrediKartiVar() const;
    bool KrediKartiVar(const TUstBilgiler& aUst) const;
    bool FirmaKrediKartiVar() const;
    bool FirmaKrediKartiVar(const TUstBilgiler& aUst) const;
    bool FirmaKrediKartiIadeVar() const;
    bool AlisIadeTahsilat() const;            // a returned purchase, whose money comes back
    TKartListe IadeKartListesiGetir() const;  // what it refunds, by the lines that are returned
    TTahsilatFormInput PaymentInput() const;  // what a window needs that asks how it is paid

    // Steps of a save and of a cancellation: the records, then their postings. False: ErrMes says why.
    bool KrediKartiKayitlariOlustur(QString& ErrMes, TKartListe& Liste, bool Zorla);
    bool FirmaKrediKartiKayitlariOlustur(QString& ErrMes, TKartListe& Liste, bool Zorla);
    bool IadeFirmaKrediKayitlariOlustur(QString& ErrMes, TKartListe& Liste, bool Zorla);
    bool KrediKartiHesaplaraIsle(QString& ErrMes, bool EntegBulundu, TBaseARProvider* ARP);
    bool FirmaKrediKartiHesaplaraIsle(QString& ErrMes, bool EntegBulundu, TBaseARProvider* ARP);
    bool IadeFirmaKrediHesaplaraIsle(QString& ErrMes, bool EntegBulundu, TBaseARProvider* ARP);
    bool KrediKayitlariIptal(QString& ErrMes, bool KontrolYap);
    bool FirmaKrediKayitlariIptal(QString& ErrMes, bool KontrolYap);
    bool IadeFirmaKrediKayitlariIptal(QString& ErrMes, bool KontrolYap);
};
