// Lines of customer orders that are to be ordered from a supplier. Their extra field (EKALAN) says so: an "E", the
// supplier's code in the next 15 places, and an "O" in place 17 once his order was made. SATICIMIK tells how much the
// customer wanted then: what he wants beyond it is ordered as well.
#pragma once
#include "module/invoice/document/header_record.h"
#include "module/core/sql/conditions.h"
class TGnlFat;
class THataForm;

struct TSipOlusSecim {
    bool Selected = false;
    QString SiparisNo, CariKod, CariIsim, StokKod, StokIsim;
    int Sira = 0;
    QString EkAlan;
    int IncKeyNo = 0;
    double Wanted = 0, Ordered = 0;  // by the customer; and how much of it had a supplier got to order
};
struct TCandidateFilter {
    TDateBounds orderDates{}, deliveryDates{};
    TTextBounds suppliers{}, orders{}, projects{};
};
std::vector<std::unique_ptr<TSipOlusSecim>> SipOlusAdayListesi(const TCandidateFilter& filter);  // by extra field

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
