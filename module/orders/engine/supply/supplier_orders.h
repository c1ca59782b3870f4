// Orders to suppliers for what customers have ordered (supplier_requests.h).
#pragma once
#include "module/invoice/document/header_record.h"
#include "module/orders/engine/supply/supplier_requests.h"
class TGnlFat;
class THataForm;

struct TSupplierOrderOptions {
    TGnlFatNo firstNumber{};  // empty: the next one without a series
    bool abroad = false;
    TIhrIthTip deliveryTerm = ftBosTip;
    QString exportReference{};
    int branch = 0;
    int warehouse = 0;  // 0: that of each customer's line
    bool customersVat = false, customersCondition = false, customersPrices = false;
    std::function<void(TGnlFat&)> chooseContract{};  // once the order has its supplier
};
struct TOlusanSiparis {
    TGnlFatNo SiparisNo;
    TCariKodu SipCariKod;
    bool Saved = false;
};
// Neighbours with the same extra field make one order, which marks them in its own transaction. Why one was not saved
// is told in the error list.
std::vector<TOlusanSiparis> MakeSupplierOrders(
    const std::vector<TSipOlusSecim>& lines, const TSupplierOrderOptions& options, THataForm& errors);
