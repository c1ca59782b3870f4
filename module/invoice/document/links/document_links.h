// What hangs on a stored document elsewhere in the suite, and what follows there when it is saved.
#pragma once
#include "module/invoice/document/document_part.h"

class TLinkedRecords : public TDocumentPart {
public:
    explicit TLinkedRecords(TGnlFat& whole) : TDocumentPart(whole) {}

    // storage/state_queries.cpp
    bool IrsaliyeSaklanmis();                // lines that are set aside for this invoice, or of this waybill
    bool SaklananIrsaliyeVar();              // whole waybills that are
    bool BelgeyeBagliDepoKaydiVar();         // movements in cells
    bool DepHarTasinsinmi();                 // cancelling takes them back to the waybill
    bool IsEmriVarMi();                      // work orders of a customer's order
    bool SerbestVirmanYapilmis(TXQuery& q);  // the slip is half of a transfer between stocks
    bool KaliteKontrolYapilmis(TXQuery& pXQ);
    bool IsUSKAmbarFisi();                         // the slip is that of a finished production
    bool DepoCariKilit(const TUstBilgiler& fUst);  // the account that a transfer goes to is locked

    // linked_records.cpp: after the save
    void IsEmriStatusGuncelle();
    bool SeriOnayGuncelle();                         // serial numbers are approved with their document
    void IndKDVBilgiGiris();                         // the user enters what the register of reduced VAT wants
    bool WriteCrmSalesActivity(QString& ErrorText);  // posting/save/sales_activity.cpp
};
