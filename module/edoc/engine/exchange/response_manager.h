// Answers a received e-invoice or e-waybill. The answer is stored as a draft, which TEnvelopeManager packs and sends.
// Both routines answer its id, and raise EKorvanWarning when somebody else has answered the document meanwhile.
#pragma once
#include "module/edoc/engine/exchange/response_documents.h"

class TApplicationResponseManager {
public:
    QString PrepareAppResponse(
        const QString& ZarfID, const QString& UUID, TYanitFlag Red, const QString& KabulRedNeden);
    // The quantities of the lines count only for fgParcali. The object gets the number and the time where it has none.
    QString PrepareDespatchResponse(TEIrsaliyeYanitObj& answer);
};
