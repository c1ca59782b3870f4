// UPS Türkiye's service of shipments. Its host is the setting KARGO / UPS_URL.
#pragma once
#include "module/logistics/engine/cargo/carrier.h"

class TCargoUPS : public TCargoBase {
public:
    using TCargoBase::TCargoBase;
protected:
    QString Execute() override;
private:
    std::optional<TSoapRecord> BuildShipmentInfo() const;
    QString TakeShipment(const TSoapRecord& answer);
};
