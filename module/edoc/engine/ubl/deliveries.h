// The Delivery of a line that customs read: of an export, and of a sale under an inward-processing permit (DİİB).
#pragma once
#include "module/edoc/engine/ubl/conversion.h"
class TIhracatEfatObj;

struct TUblPackage {
    QString ID, TypeCode;
    double Quantity = 0;
};
struct TExportDelivery {
    QString Street, BuildingName, BuildingNumber, City, PostalZone, Country;
    QString Incoterms, TariffCode, TransportMode;
    std::optional<std::vector<TUblPackage>> Packages;  // nothing: no handling unit at all
};
UblNode AddExportDelivery(UblNode line, const TExportDelivery& delivery);  // checks nothing; answers its Shipment

// Its pieces.
void AddIncotermsDeliveryTerms(UblNode delivery, const QString& code);
void AddCustomsGoodsItem(UblNode shipment, const QString& tariffCode);
void AddTransportModeStage(UblNode shipment, const QString& code);
void AddHandlingUnit(UblNode shipment, const std::vector<TUblPackage>& packages);
QString IncotermsOf(TIhrIthTip type);  // raises for a type that is no term of delivery
std::vector<TUblPackage> PackagesOfLine(const TIhracatEfatObj& exportData, int lineKey, bool isSalesProforma);
QStringList GetPackageBrandNotes(const TIhracatEfatObj& exportData, int lineKey);

// Of the lines of a saved document. Both raise when a line lacks what customs ask for.
class TLineDeliveries {
public:
    TLineDeliveries(TEDocConversion& conversion, const TGnlFat& document) : conversion(conversion), document(document)
    {}
    void BuildExportLineDelivery(UblNode line, const TIhracatEfatObj& exportData, int lineIndex);
    void BuildDiibLineDelivery(UblNode line, int lineIndex);
private:
    QString GetLineCustomsTariffCode(const TGnlKalem& line);
    TEDocConversion& conversion;
    const TGnlFat& document;
    std::optional<QHash<QString, QString>> tariffCodes;  // of the stock cards
};
