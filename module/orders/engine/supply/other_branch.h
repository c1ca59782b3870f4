// An order is taken in one branch, and its goods leave from a warehouse of another. That one ships them as a transfer
// (DAT) to the ordering branch; the detail of the order line then names the transfer.
#pragma once
#include "module/invoice/document/header_record.h"
#include <functional>
class TGnlFat;

namespace other_branch {
struct TOrder {  // one line of an order
    bool Selected = false;
    int OrderBranch = 0;
    QString OrderNo;
    int OrderItemNo = 0;
    QString ItemCode, ItemName, UnitCode;
    double Quantity = 0;
    int WarehouseCode = 0;  // of this branch
    QString WarehouseDesc;
    QDateTime DeliveryDate;
    bool DispatchToCustomer = false;
    QString DispatchToCustomerDisplay;
    QString CustomerCode, CustomerName, ProjectCode;
    QString ConfCode;             // variant
    int SourceWareHouseCode = 0;  // of the order line, which receives the goods
    int InckeyNo = 0;
};
using TOrderList = std::vector<std::unique_ptr<TOrder>>;
TOrderList ReadLinesToShip();  // of the session's branch

struct TTransferHeader {  // what the user gives each transfer
    TGnlFatNo number{};
    QDateTime date{};
    bool eWaybill = false, sendAtOnce = false;
    QString project{}, reference{};
};
struct TTransferQuestions {
    // For the first line of each transfer. It may fill the carrier's data of the document. None: the user gave it up.
    std::function<std::optional<TTransferHeader>(const TOrder&, TGnlFat&)> header;
    std::function<void(TGnlFat&)> carrier{};  // the company demands one, and none was named
    std::function<void(TGnlFat&)> send{};     // it is saved
};
struct TDATResult {
    int OrderBranchCode = 0;
    QString OrderNo;
    int OrderItemNo = 0;
    QString DATNo{}, ErrorMessage{};
    bool IsSuccessful = false;
};
// The ticked lines: one transfer an order and way of dispatch, each with its marks in a transaction of its own.
std::vector<TDATResult> ShipLines(const TOrderList& lines, const TTransferQuestions& ask);
}
