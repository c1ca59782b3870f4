// Yurtiçi Kargo's service of shipping orders. Its hosts are the settings KARGO / YURTICI_URL and YURTICI_TEST_URL, the
// domain in its namespace is KARGO / YURTICI_DOMAIN.
#pragma once
#include "module/logistics/engine/cargo/carrier.h"

class TCargoYurtici : public TCargoBase {
public:
    using TCargoBase::TCargoBase;
    bool FUseTestWS = false;
protected:
    QString Execute() override;
private:
    TSoapRecord BuildCall() const;
    std::vector<TSoapRecord> BuildShippingOrders() const;
    void TakeItems(const TSoapRecord& answer, const char* list);
};
