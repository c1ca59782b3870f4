// Whether the customer may owe what the document adds to his account.
#pragma once
#include "module/invoice/document/document_part.h"

class TCustomerRisk : public TDocumentPart {
public:
    explicit TCustomerRisk(TGnlFat& whole) : TDocumentPart(whole) {}

    double FMusteriRisk = 0;          // as the last check found it
    bool FDinamikBelgeToplam = true;  // that check did not count the document itself: the next one does
    bool FRiskOnay = false;           // above his limit: an approver decides

    bool MusteriRiskKontrol(
        bool BelgeToplaminiDahilEt, bool OnKontrol, const TCariKodu& CKod, TFatTip FatTipi, bool RiskKontroluYapma);
    bool DinamikRiskKontrol();  // the same by the company's own formula
    bool DinamikRiskVarMi() const;
    bool RiskAsanlariVadele() const;  // what exceeds his limit is due at another time
};
