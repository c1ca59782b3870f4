// Results of the checks before something is done: what was looked at, and what was found.
#pragma once
#include <QString>
#include <algorithm>
#include <vector>

enum TOperationControlStatus : uint8_t { ocsOK, ocsNotOk, ocsInfo };
struct TOperationControlItem {
    TOperationControlStatus OperationControlStatus = ocsOK;
    QString OperationControlResourceMsg, OperationControlResultMsg;
};
struct TOperationControlHistory {
    std::vector<TOperationControlItem> Items;
    bool CancelOperation() const  // one objection is enough
    {
        return std::ranges::any_of(
            Items, [](const TOperationControlItem& item) { return item.OperationControlStatus == ocsNotOk; });
    }
};
struct THizmetMaliyetMasOperationControlHistory : TOperationControlHistory {
    int IncKeyNo = 0;  // of the HIZMETMALIYETMAS that was looked at
};
