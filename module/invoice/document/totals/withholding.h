// Taxes that the customer pays to the state in the seller's place: VAT, and special tax.
#pragma once
#include "module/core/containers/record_tree.h"
#include "module/invoice/document/document_part.h"
#include "module/invoice/document/totals/withholding_codes.h"

class TWithholding : public TDocumentPart {
public:
    explicit TWithholding(TGnlFat& whole) : TDocumentPart(whole) {}

    KeyedList<TTevkifatDetay> TevkifatTop;       // by code
    KeyedList<TTevkifatDetay> TevkifatTopYedek;  // the same before the limit was applied
    TTevkifatKdvIndex TevkifatKdvTop;            // by rate of VAT
    mutable TTevkifatManager TevkifatQ;          // the codes, read when first asked; what somebody said of the totals

    // withholding.cpp
    void TevkifatOlustur(bool Sifirla);     // by the lines and totals as they stand; Sifirla: nothing is withheld
    void OTVTevkifatOlustur(bool Sifirla);  // the same of special tax
    void TevkifatKDVDetayOlustur();         // TevkifatKdvTop
    bool KalemTevkifatGecerli(const TGnlKalem& Kalem) const;  // the line has a code that holds
    bool IsOTVTevkifatBelge() const;

    // withholding_terms.cpp
    bool TevkifatLimitAltinda(double Tutar) const;  // too little to withhold from
    void BelgeTevkifatOrani(double& Pay, double& Payda) const;

    // withholding_posting.cpp: the company has accounts for it, on the side 'G' or 'C'
    bool TevkifatOzelPrmVarMi(QChar IO);
    bool TevkivatCOzelPrmVarMi(QChar IO);
    bool TevkivatKOzelPrmVarMi(QChar IO);
};
