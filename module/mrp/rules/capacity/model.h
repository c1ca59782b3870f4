// Capacity planning as plain values: the machines of the stations, the time that they work in each period, and the
// pieces of work that a plan puts there. Times are in seconds, quantities in the first unit of their stock. Records
// name each other by their index; -1: none.
#pragma once
#include "module/mrp/rules/calendar/logistics.h"
#include "module/mrp/rules/calendar/shifts.h"
#include "module/mrp/rules/params/ids.h"
#include "module/mrp/rules/params/periods.h"
#include <limits>
#include <map>
#include <set>
#include <vector>

struct TCapacityCenter {  // a machine, or what stands for those of a station that has none
    int MachineId = 0;    // its record; 0: of a station without machines
    int Copy = 0;         // of several equal ones, counted from 1; 0: there is one
    QString ItemName, ItemDescription;
    QString StationId, StationName;
    TERPMachineType MachineType = emtSingleProcessor;
    bool CapacitatedFason = false;  // a subcontractor who makes so much and no more
    int ProcessorCount = 0;
    QString FasonCari;                              // his account
    TERPSubcontractorLogisticEngineItem Logistics;  // of a subcontractor

    bool DummyMachine() const { return !MachineId; }
    QString ItemID() const;  // "1532", its second copy "1532.00002"; of a station without machines the station's code
    bool IsSubcontractor() const { return MachineType == emtSubcontractor; }
    bool ControlForInfFason() const { return IsSubcontractor() && !CapacitatedFason; }  // takes any quantity
};
struct TStation {
    QString StationId, StationName;
    std::vector<int> MakList;
};

struct TCapacityPeriodItem {
    TPeriodNo No;
    QDate StartTime, EndTime;  // its first and last day
    bool Freeze = false;       // keeps its end products
};
struct TPeriodRange {  // both included
    int first = 0, last = -1;
};

inline constexpr double UnlimitedCapacity = std::numeric_limits<double>::max();
struct TCapacityContainer {  // of a machine in a period
    double TotalCapacity = 0, UsedCapacity = 0;
    std::vector<int> ContainerItemList;
    std::map<std::pair<TStockKey, TTextId>, double> MadeInLots;  // how much an operation makes here of a stock
};

struct TCapacityRotaOperation {  // an operation on a machine that can do it
    int CapacityCenter = -1;
    TTextId OpKodu = 0, OpNo = 0;
    double ProductionTimeUnit = 0;                           // for one unit
    double ProductionTimeTotal = 0, ProductionQuantity = 0;  // so long for so many
    double SetupTime = 0;                                    // for the whole lot
    double CycleTime = 0;                                    // of a continuous oven: from one unit to the next
    double QuantitiyToNextOp = 0;  // handed on before the lot is done, so that both can run at the same time
};
using TRouteStep = std::vector<TCapacityRotaOperation>;  // the machines that can do one operation
// What is placed first stands first. A plan goes back in time from the day of the need, so that is the last operation.
using TRouting = std::vector<TRouteStep>;

struct TStokKoduRecord {
    TTextId OlcuBr1 = 0;
    double LotSize = 0, MinSip = 0;  // made in whole lots, and no less
};

struct TCapacityRequirementItem {  // what is to be made
    int Id = 0, SiraNo = 0;
    TStockKey Mamul;
    TPeriodNo Period;
    double Miktar = 0;
    bool Secim = true;              // is planned
    bool AllItemProcessed = false;  // all of its work has a place
    QDate PlanTarih;
    TTextId SipNo = 0;  // the customer's order line
    int SipKont = 0;
    TTextId RevNo = 0;
    int AltRecNo = 0;
    std::vector<int> ContainerItemList;  // all of its work, in the order in which it was placed
    std::unordered_map<TStockKey, std::vector<int>> ContainerItemDict;  // the same, by what it makes
    int EarliestPeriod = -1;                                            // of its work; -1: nothing is placed

    void clearCapacityRequirementItem();  // it has no work
};

enum TCapacityErrorType : uint8_t {
    cetNone,
    cetType1,  // has no place, for no other reason
    cetType2,
    cetType3,  // nothing tells how the stock is made, or on which machine
    cetType4,  // no period or no machine takes it
    cetType5   // not all of a line of the schedule was placed
};

struct TCapacityContainerItem {  // a piece of work: an operation of a requirement, or what one machine does of it
    int Id = 0, CoppyNo = 0;     // all pieces of an operation have one number, and count from 0
    int Requirement = -1;
    TStockKey Stok, Mamul;  // what it makes, and the product for which that is
    TTextId OpKodu = 0, OpNo = 0;
    double TotalQuantity = 0, UsedQuantity = 0;  // to be made, and placed
    double TotalQuantityBeforeDivide = 0;        // of all pieces
    double FreeQuantity = 0;                     // beyond the need, because whole lots are made
    TPeriodNo RawPeriod;                         // in which it was needed
    int CapacityCenter = -1, Period = -1;        // where it was placed
    double UsedCapacity = 0;                     // the time that it takes there
    int prevCapacityContainerItem = -1;          // the work that needs it, or the piece from which it was split
    int KullanimData = 0;                        // the use of a document of the material plan that it serves
    TCapacityErrorType ProcessErrType = cetNone;

    bool processed() const { return CapacityCenter >= 0; }
};

struct TCapacityError {  // what could not be placed
    TCapacityErrorType ProcessErrType = cetNone;
    int Requirement = -1;
    TStockKey Stok;
    TTextId OpKodu = 0, OpNo = 0;
    double Miktar = 0;  // 0: all that the requirement wants
};

struct TCapacityModel {
    TTextIds Ids;  // of all codes here
    std::vector<TCapacityPeriodItem> Periods;
    std::vector<TStation> Stations;
    std::vector<TCapacityCenter> Centers;
    std::unordered_map<TStockKey, TStokKoduRecord> Stocks;
    std::unordered_map<TTextId, QString> OperationNames;
    std::vector<TCapacityRequirementItem> Requirements;
    std::vector<TCapacityContainerItem> Items;
    std::vector<TCapacityError> Errors;

    int getPeriodItem(TPeriodNo period) const;              // -1: it lies outside the horizon
    int getPeriodFromPeriodNo(int number) const;            // of any year: the first one
    int FindStation(const QString& code) const;             // -1: there is none
    int FindCenter(int machineId, int copy = 0) const;      // -1: the machine takes no part in the plan
    int FindDummyCenter(const QString& stationCode) const;  // of a station without machines
    TPeriodRange AllPeriods() const { return {0, int(Periods.size()) - 1}; }

    TCapacityContainer& Container(int center, int period)  // there is one for each machine in each period
    {
        return containers[size_t(center) * Periods.size() + size_t(period)];
    }
    const TCapacityContainer& Container(int center, int period) const
    {
        return containers[size_t(center) * Periods.size() + size_t(period)];
    }

    void InsertIntoRequirementItemContainerItemList(int item);
    void AddErrorList(const TCapacityError& error);  // once for each stock of a product and order line
    int AddCenter(TCapacityCenter center);           // joins its station, which is made when it is new
    void MakeContainers();                           // once periods and machines are known: without any working time
    void clearContainerItemList();                   // all machines are free again, and no requirement has work

private:
    std::vector<TCapacityContainer> containers;  // a machine's periods one after the other
    std::map<QString, int> stationByCode;
    std::map<std::pair<int, int>, int> centerByMachine;
    std::map<QString, int> dummyByStation;
    std::map<std::pair<TStockKey, TStockKey>, std::set<std::pair<TTextId, int>>> told;  // of errors: the order lines
};
