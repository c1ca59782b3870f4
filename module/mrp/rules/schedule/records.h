// A master schedule as plain values: how much of each product is made in each period, and for whom.
#pragma once
#include "module/mrp/rules/params/ids.h"
#include "module/mrp/rules/params/parameters.h"
#include <map>
#include <optional>
#include <vector>

namespace mps {

// Sums of doubles are equal when they differ by no more than this.
inline constexpr double Tolerance = 1e-10;
inline bool IsPositive(double quantity) { return quantity > Tolerance; }
inline bool IsLess(double quantity, double other) { return IsPositive(other - quantity); }

enum TDemandPolicyType : uint8_t {  // what a period has to cover
    dpMaxCustomerOrderOrForecast,
    dpCustomerOrder,
    dpForecast,
    dpMinCustomerOrderOrForecast,
    dpSumCustomerOrderOrForecast
};
// Where an order looks when its own period cannot give everything: in earlier ones, in all from the first one, or both.
enum class TOrderSmoothingPolicyType : uint8_t { Backward, Forward, BackwardForward };
enum class TDemandFragmentType : uint8_t { Partial, All };      // an order is split over periods, or stays whole
enum class TSmoothingForBackwardType : uint8_t { LIFO, FIFO };  // the latest of the earlier periods first, or the first

struct TMPSParams {
    TKumuleTipType KumuleTip = ktStokKodu;  // a line plans a stock, or all that have this code in common
    TPeriodType PeriodType = ptMonth;
    TPeriodType ForecastPeriodType = ptMonth;
    TDemandPolicyType DemandPolicy = dpMaxCustomerOrderOrForecast;
    TOrderSmoothingPolicyType OrderSmoothingPolicy = TOrderSmoothingPolicyType::Backward;
    TDemandFragmentType DemandFragment = TDemandFragmentType::Partial;
    TSmoothingForBackwardType SmoothingForBackward = TSmoothingForBackwardType::LIFO;
    bool ForwardSmoothingUntilDueDate = false;
    bool SmoothingAfterMPS = false;  // AUP_SONRASI_TAHMINLEME_DUZLEMEYAP: orders join once the quantities are planned
    int FreezePeriods = 0;           // so many from the first one keep their quantities
    int SmoothingPeriods = 0;        // how far an order looks beyond its own period; -1: without a limit

    // of the stock; a group has none
    bool UseLotSize = false;  // only whole lots are made
    double LotSize = 0, MinOrderQuantity = 0, MaxStock = 0, MinStock = 0;
};
// Without a policy: for the transfer to the material plan, which takes the first way of each.
TMPSParams MPSParamsOf(const TMrpPar& par, TKumuleTipType KumuleTip, std::optional<TOrderSmoothingPolicyType> policy);

struct TDetailItem {  // what a line of the forecast adds to a period
    TStockKey Stock;
    QString StockName, belgeNo;
    double Amount = 0, Percent = 0;
    TPeriodType periodType = ptMonth;  // the line's own period
    TPeriodNo period;
    QDate startDate, endDate;
    TKumuleTipType kumuleTip = ktStokKodu;
};
struct TForecastItem {
    double Amount = 0;
    std::vector<TDetailItem> Details;
};

struct TOrderItem {  // a line of a customer's order
    int IncKeyNo = 0;
    QString SipNo;
    int SipKont = 0;
    int PeriodRef = 0;  // the index of the period in which it is loaded; there is always one
    TStockKey Stock;
    QString StockName;
    double Amount = 0;   // what is still open
    double Percent = 0;  // of all orders of the period
    QDate DocumentDate, DeliveryDate, LoadDate;
    QDate AdjLoadDate;  // with the days on the way and the customer's loading days
    QString ProjectCode, CurrAccCode, CurrAccName, TeslimCariKodu, TeslimCariAdi;
    int OrderPriority = 0, AltRecNo = 0;
    QString RevTutSaha, Kesin_Plan;
};
struct TSmoothItem {  // what a period gives to an order
    double Amount = 0;
    int OrderRef = 0;  // its index
};

struct TPeriodItem {
    TPeriodNo No;
    QDate PeriodMinDate, PeriodMaxDate;
    bool Freeze = false;
    bool SuitableForMPS = true;  // somebody works in it
    bool UserEdit = false;       // the user typed the planned quantity
    bool SavedAsTyped = false;   // and it stands so in the saved schedule

    TForecastItem Forecast;
    // What customers have got already of what the forecast expects. By a setting it loses what was delivered of orders;
    // else, and without an order, what has left the depots.
    std::vector<double> MusSipTeslimMikItems;  // delivered, by order line
    double Taken = 0;                          // has left
    std::map<TStockKey, double> Gone;          // the sum of the two, for each stock of a group
    double CustomerOrder = 0;                  // all that is due
    double Late = 0;                           // of it: was due before the first period, and is in no forecast
    double AdjustedCustomerOrder = 0;          // all that the period gives to orders
    std::vector<TSmoothItem> AdjustedCustomerOrders;
    double AdjustedRequirement = 0;
    double ProjectAvailable = 0;  // the balance at its end
    double ATP = 0;               // available to promise: no order has taken it
    double CumulatedATP = 0;

    double MPS = 0;                                   // the planned quantity
    int MPSIncKeyNo = 0;                              // of its saved row
    std::map<TStockKey, double> DistributedStokDict;  // of a group: what each of its stocks has of the quantity
};

struct TOnHandItem {  // what lies in a depot
    TStockKey Stock;
    int DepoKodu = 0;
    QString DepoAdi;
    double TopMik = 0, RezerveMik = 0;
    double SerbestMik = 0;  // the difference, until a transfer takes from it
};

struct TStockItem {  // a line of the schedule
    TStockKey Key;   // of a group: its code, without a variant
    QString StockName, YapAcik, OlcuBrName;
    TMPSParams Params;
    double OnHand = 0;                 // free now, beside what the periods are still to make
    std::vector<TOnHandItem> OnHands;  // the depots that have some of it
    std::vector<TPeriodItem> Periods;
    std::vector<TOrderItem> CustomerOrders;  // who comes first is served first

    int MPSMasIncKeyNo = 0;
    bool MPSExist = false;  // a schedule was saved
    int Oncelik = 0, StokPlanlamaOncelik = 0, prevStokPlanlamaOncelik = 0;
    double AsgariLimit = 0;
    QString GrupKodu, Kod1, Kod2, Kod3, Kod4, Kod5;
    QString ChartPath;
};

// What a schedule hands on to the material plan.

struct TMPSRezerveItem {  // stock that is kept for an order
    TStockKey Stock;
    QString SipNo;
    int SipKont = 0, Sipatra_Inckeyno = 0;
    double Miktar = 0;
    QDateTime Tarih;
    int Gir_Depo = 0;
};

struct TMRPPlanItem {
    bool Select = false;
    QString Fabrika_Kodu;
    QDate Tarih;
    TStockKey Mamul;
    QString SipNo = NoOrder;
    int SipKont = 0;
    double MusSipBak = 0, Miktar = 0, MusSipMik = 0;
    QString Kesin_Plan, Yedek;
    int Sira = 0, AltRecNo = 0;
    std::vector<TMPSRezerveItem> MPSRezerveItems;
    QString CariKodu, CariAdi, ProjeKodu, TeslimCariKodu, TeslimCariAdi;
};

}  // namespace mps
