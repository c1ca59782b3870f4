// Where the shipments of documents are: as it was last known, and as the marketplace tells it now.
#pragma once
#include "module/logistics/engine/marketplace/records.h"

namespace marketplace {
struct TCargoInfo {
    int InckeyNo = 0;  // of the cargo record
    QString DocType{}, DocNo{}, CustomerCode{}, TrackingNumber{}, LastStatus{};
    QString Provider{};         // by which the marketplace knows the cargo firm
    QString CargoFirmBranch{};  // whose account at the marketplace is used
};
using TCargoInfoList = std::vector<std::unique_ptr<TCargoInfo>>;

struct TShippedDocument {
    TAltFat DocType = afSFat;
    QString DocNo{}, CustomerCode{};  // who receives it
};
// With each sales invoice come the waybills that it was made from.
void AddWaybillsOfInvoices(std::vector<TShippedDocument>& documents);
TCargoInfoList ShipmentsOf(const std::vector<TShippedDocument>& documents);

// Asks for each row and stores the answer. What the user reads when a login ends the work early; else empty.
QString AskForCargoStatus(const TCargoInfoList& rows, const std::function<void(size_t)>& begins = {});
}
