// Orders, waybills, requests and offers that the lines of a document are taken from, or that were made of them.
#pragma once
#include "module/invoice/document/document_part.h"
struct TSipKalanListe;
struct TSipKalanSorgu;

class TDocumentSources : public TDocumentPart {
public:
    explicit TDocumentSources(TGnlFat& whole) : TDocumentPart(whole) {}

    // Finds one and reads its header into the document. TipControl: only of a type that may be taken over.
    bool SiparisBul(TXQuery& q, TAltFat SipAltFat, const TGnlFatNo& GnlFatNo, const TCariKodu& CariKod, bool Irsaliyemi,
        const QString& PlasKod, bool TipControl, bool Lokal, const TGnlKalem* Kalem);
    bool TalepBul(
        TXQuery& q, TAltFat TalepAltFat, const TGnlFatNo& GnlTalepNo, const TCariKodu& CariKod, bool TipControl);
    bool SiparisKontrol(bool Header, QChar Tipi, bool MesajVer);  // the type allows it
    QString WhyNotOfType(QChar type) const;                       // the same in words; empty: it does
    TSipKalanListe SipTesKalMikGetir(TSipKalanSorgu Sorgu);       // what is left of orders: open_quantities.h

    // What was made of this document
    bool TalebeBagliTeklifVar(TXQuery& q, const QString& StokKod, int SipKont);
    bool SipariseBagliSevkVar(TXQuery& q, const QString& SipNo);
    bool SonRevizyonluSip();  // no later revision replaces it
};
