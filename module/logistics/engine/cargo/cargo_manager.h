// One run: a document goes to a carrier, and what became of it is kept in TBLKARGOISLEM.
#pragma once
#include "module/logistics/engine/cargo/carrier.h"
#include "platform/database/app_lock.h"

bool IsSentToCargo(const TCargoSaveData& document);

// Held while a document is on its way, so that two users do not send it. Raises when somebody else holds it, or when he
// has sent it meanwhile.
class TCargoTurn {
public:
    explicit TCargoTurn(const TInitialCargoData& input);
private:
    const db::AppLock lock;
};

class TCargoCompanyManager {
public:
    explicit TCargoCompanyManager(const TInitialCargoData& input);  // the input outlives it
    // The carrier's answer as users see it. Needs no window, and may run in a worker. Raises with the carrier's name
    // when there is none to rely on, and says so when the shipment may have been taken all the same.
    QString CallService();
    bool IsResponseSuccessful() const;  // every shipment was taken
    void SaveCargoXMLLog();             // after a successful answer
    QString FCheckedResultStr;          // in one line, or one for each complaint
private:
    void BuildCheckedResult();
    void Record(const QString& now);
    const TInitialCargoData& FInitCargoData;
    const std::unique_ptr<TCargoBase> CurrentCargoCompany;
    QString FResponseXML;
};
