#include "module/logistics/rules/cargo/cargo_data.h"
#include "module/core/messages/catalogue.h"

QString CargoCompanyName(TCargoCompany company)
{
    static constexpr const char* names[] = {
        "Yurtiçi Kargo", "UPS", "Aras Kargo", "MNG Kargo", "FedEx", "DHL", "PTT", "THY", "Sürat Kargo"};
    return QString::fromUtf8(names[company]);
}

bool IsCargoOperationSupported(TCargoCompany company, TCargoOperations operation)
{
    return company == ccYurtici || (company == ccUPS && operation == scfCreateShipment);
}

QStringList CargoCompanyCaptions() { return {Msg(3706, "Yurtiçi Kargo"), Msg(3938, "UPS")}; }
