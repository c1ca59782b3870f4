// Parcels and assortments of a document: a line that stands for others. parcels.h says what they cost.
#pragma once
#include "module/invoice/document/document_part.h"
class TAsortiHelperClass;
struct TKarmaKoliForm;

class TDocumentParcels : public TDocumentPart {
public:
    explicit TDocumentParcels(TGnlFat& whole) : TDocumentPart(whole) {}

    // Makes the lines of what is in the parcel, or deletes them
    void KarmaKoliIsle(TGnlKalem& KKKlm, bool YeniKayitMi, TAltFat SipAltFat, TKarmaKoliForm& Form);
    void KarmaKoliIsle(TGnlKalem& KKKlm, bool YeniKayitMi, TAltFat SipAltFat);
    void KarmaKoliSil(int Index);
    void AsortiKalemIsle(
        TGnlKalem& fklm, const QString& AsortiKod, const QString& AozdegerKod, int SetMiktar, double Fiyat);
    void AsortiKalemSil(int Index);
    std::shared_ptr<TAsortiHelperClass> FAsortiHelper;  // has read the assortments of the document
};
