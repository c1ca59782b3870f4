// The document views of the database as lists: their columns under the names that users know, and what can be done with
// a document.
#pragma once
#include "module/ui/pickers/picker_definition.h"

TKorvanRehberType BuildNldvCatalogue();  // the views of the session's module that the database has

enum TNldvAction {  // numbers that stored definitions hold
    naCustomerCard,
    naCustomerMovements,
    naOpenDocument,
    naCustomerRisk,
    naStockCard,
    naStockMovements,
    naChangeNumber,
    naChangeCustomer,
    naCopyDocument,
    naPrintDocument,
    naOfferOfPurchaseRequest,
    naOrderOfPurchaseRequest,
    naOrderOfPurchaseOffer,
    naOfferOfSalesRequest,
    naOrderOfSalesRequest,
    naOrderOfSalesOffer,
    naNewDocument
};

// The conversions of requests and offers stand above the lists, and enter themselves here.
class TComponent;
struct TListConversionEntry {
    using TOpen = void (*)(TComponent* owner, int action, const QString& number);
    explicit TListConversionEntry(TOpen open) { Open = open; }
    static inline TOpen Open = nullptr;
};
