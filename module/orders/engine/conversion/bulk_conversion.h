// Many open orders become invoices or waybills in one run. Each document has a transaction of its own, with its links
// and files: a group that fails is named with its reason, and the run goes on.
#pragma once
#include "module/orders/engine/conversion/order_list.h"

namespace bulk_conversion {
struct TResultObj {
    QString OrderNo, DocNo;  // the first order of the group
    QDateTime DocDate;
    TFatTip DocType = ftBos;
    TIhrIthTip ExportType = ftBosTip;
    QString CustomerCode, CustomerName;
    double GrandTotal = 0, Tax = 0;
    QString ProjectCode, SalesPersonCode, ConditionCode, DeliveryCustomerCode;
    bool IsSuccessful = false;
    QString ErrorMsg;  // of a saved document: what went wrong after its commit
};

class TSipToIrsFat {
public:
    explicit TSipToIrsFat(const PARAM& parameters) : prm(parameters) {}  // they stay the caller's
    TOrderList GetOrderList(const TSipToIrsFatFilter& filter, const TNewDocOptions& options) const
    {
        return ReadOpenOrders(prm, filter, options);
    }
    // The ticked orders, for the next run. Without "sort" they keep the order of the list.
    const std::vector<TOrder>& GetSelectedOrder(const TOrderList& orders, const TNewDocOptions& options, bool sort);
    void CreateIrsFat(TNewDocOptions& options, const TSipToIrsFatFilter& filter);
    const std::vector<TResultObj>& ListResult() const { return results; }
    void ClearResultList() { results.clear(); }

    // All may be missing; they are called in the thread of the run, and never inside a transaction.
    std::function<void(const QString& number)> ReportCurrentProcess;
    std::function<QString(TGnlFat&)> AskForItsPapers;  // that may have brought its goods. Answers why it can't be saved
    std::function<bool(TGnlFat&, TNewDocOptions&)> OpenGfatFrm;  // it is calculated. True: the user did not confirm it
    std::function<void(TGnlFat&)> PrintDoc, OzelHesapKapat, IndKDVGiris;  // it is saved
    std::function<bool()> Cancelled;                                      // asked before each group
private:
    friend class TGroupConversion;
    const PARAM& prm;
    std::vector<TOrder> sortedOrders;
    std::vector<TResultObj> results;
};
}
