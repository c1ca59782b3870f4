// What every carrier's client gives: one operation of its web service, and how it went. It works in any thread that has
// a session, and tells nobody but its caller.
#pragma once
#include "module/logistics/rules/cargo/cargo_data.h"
#include "module/ui/services/soap_types.h"

struct TCargoResultItem {  // what the carrier says of one shipment
    QString Key;           // by which the carrier knows it
    qint64 ErrorCode = 0;
    QString Complaint;  // as the user reads it, when the code is not 0
};

class TCargoBase {
public:
    explicit TCargoBase(const TInitialCargoData& input) : FInputData(input) {}
    virtual ~TCargoBase() = default;
    // The answer as users see it. Raises when there is none to rely on.
    QString DoOperation();
    const std::vector<TCargoResultItem>& GetResultDataList() const { return FResultDataList; }
    const QString& SendingXML() const { return FSendingXML; }  // without its password
    bool Asked() const { return asked; }  // the carrier has been told to do something, and may have done it
protected:
    virtual QString Execute() = 0;
    const TInitialCargoData& FInputData;
    std::vector<TCargoResultItem> FResultDataList;
    QString FSendingXML;
    bool asked = false;
};

std::unique_ptr<TCargoBase> GetCargoCompany(const TInitialCargoData& input);  // null: nobody serves this carrier

// Who gets the parcel: the place of delivery that the document names, else its customer
const struct TCariMas& ReceiverOf(const TInitialCargoData& input);

// For what a carrier complains of: he may repeat what he was sent.
QString WithoutCargoPassword(QString text, const TCargoLogin& login);

// The host that a setting of the group KARGO names, as "https://ws.example:8443", with the service's own path.
QString CargoServiceAddress(const char* setting, const char* path);
