// How the goods of an e-waybill travel. Each routine answers a Shipment to be attached.
#pragma once
#include "module/edoc/engine/ubl/conversion.h"
struct TEIrsaliyeUst;

// Raises EKorvanWarning when there is neither a carrier nor a driver.
UblNode BuildDespatchShipment(TEDocConversion& conversion, const TGnlFat& waybill);
// Raises unless there are a plate, a driver and a carrier.
UblNode BuildApiDespatchShipment(TEDocConversion& conversion, const TEIrsaliyeUst& header);

// Of a line: its price when one is passed, and the package that the design names.
bool DesignNamesPackage(const TDesignValues& design, int lineIndex);
UblNode BuildDespatchLineShipment(
    TEDocConversion& conversion, int lineIndex, std::optional<double> price, double quantity);
