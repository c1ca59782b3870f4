// What is stored beside the lines of a document: their notes, details, the company's own fields and links. The lines
// themselves are written by posting/save/save_lines.cpp.
#pragma once
#include "module/invoice/document/document_part.h"

class TLineRows : public TDocumentPart {
public:
    explicit TLineRows(TGnlFat& whole) : TDocumentPart(whole) {}

    // companions.cpp
    void InsertOrderedSatirAc(TGnlKalem& Kalem, bool UpdateMod);  // notes
    void DeleteSatirAc(const TUstBilgiler& Ust, bool UpdateMod);
    void InsertOrderedKalemDetay(TGnlKalem& Kalem, bool UpdateMod, bool InitDetayValues);  // with its link
    void KalemDetayFobCifAta(TGnlKalem& Kalem);                                            // export price of the detail
    void InsertOrderedKalemSahaEk(TGnlKalem& Kalem);                                       // the company's own fields
    void DeleteKalemSahaEk(const TUstBilgiler& Ust);
    // Links to other documents are gathered and written together.
    void BelgeBagListEkle(const QString& KaynakNo, const QString& No, const QString& KaynakKod, const QString& Kod,
        const QString& CariKod, const QDateTime& KaynakTarih, const QDateTime& Tarih);
    void BelgeBagListYaz();
    QStringList FBelgeBagList;

    // preparation.cpp: the keys of stored lines, by their order; -1: there is none
    int IncKeyNoAl(
        TXQuery& q, TAltFat AltFat, const TGnlFatNo& GnlFatNo, const TCariKodu& CariKod, QChar Yedek, int Sira);
    void GetAllInckeyNo(
        TXQuery& q, TAltFat AltFat, const TGnlFatNo& GnlFatNo, const TCariKodu& CariKod, QChar Yedek, bool aDatKarsi);
    // What the lines of waybills say of incentives and of IDIS goes into the invoice.
    void YatirimTesvikIrs2Fat(const QString& aDestFatNo);
    void IDISBilgiIrs2Fat(const QString& aDestFatNo, bool isProforma, bool isParcali);
    void IDISBilgiSil(const QString& aKalemInckey);

    void DeleteIhracatEfatCekilist(int KalemInckeyno);  // packing list of an exported line; header_extras.cpp
};
