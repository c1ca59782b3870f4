// What is known of the carriers, and what one shipment consists of.
#pragma once
#include "platform/base/value_types.h"
#include <memory>
class TGnlFat;

enum TCargoCompany : uint8_t { ccYurtici, ccUPS, ccArasCargo, ccMNG, ccFedEx, ccDHL, ccPTT, ccTHY, ccSurat };
enum TCargoOperations : uint8_t { scfCreateShipment, scfCancelShipment, scfQueryShipment };
enum TCargoShipmentBasedType : uint8_t { csbtInvoice, csbtCargo };  // one shipment a document, or one a line
enum TUPSServiceLevelType : uint8_t { upsServiceExpress, upsServiceStandard };
enum TUPSPaymentType : uint8_t { upsPaymentConsignee, upsPaymentShipper, upsPaymentThirtParty };
enum TUPSPackageType : uint8_t { upsPackLetter, upsPackPackage };

QString CargoCompanyName(TCargoCompany company);
bool IsCargoOperationSupported(TCargoCompany company, TCargoOperations operation);
// The carriers that users choose from, as lists show them; each stands at the place of its number.
QStringList CargoCompanyCaptions();

struct TCargoLogin {  // at the carrier's web service
    QString CargoUserName, CargoPassword;
};

struct TCargoSaveData {  // the document's key
    QChar FFtirSip;
    QString FFatirsNo, FCariKod;
};

struct TCargoParamData {
    virtual ~TCargoParamData() = default;
    TCargoShipmentBasedType FShipmentBasedType = csbtInvoice;
    int FKargoSay = 0;  // parcels
    double FKargoKg = 0, FKargoDesi = 0;
};

struct TUPSParamData : TCargoParamData {
    QString FCustomerNumber;  // the shipper's
    TUPSServiceLevelType FUPSServiceLevelType = upsServiceExpress;
    TUPSPaymentType FUPSPaymentType = upsPaymentConsignee;
    TUPSPackageType FUPSPackageType = upsPackLetter;
};

struct TInitialCargoData {  // the input of one run
    TCargoCompany FCargoCompany = ccYurtici;
    TCargoOperations FOprType = scfCreateShipment;
    TCargoSaveData FSaveData;
    QString FInputXML{};                  // cancel and query: the cargo keys
    const TGnlFat* FCargoData = nullptr;  // create: the document with its lines
    TCargoLogin FLogin{};                 // the login window gives it, and with create these
    std::shared_ptr<const TCargoParamData> FRuntimeParam{};
};
