// Hands the saved schedule on to material planning: what has to be made when, for which order, and what the depots have
// for it already.
#pragma once
#include "module/mrp/engine/schedule/mps_engine.h"
#include "module/mrp/rules/params/plants.h"

namespace mps {

struct TMRPTransferOptions {
    QDate StartDate, EndDate;          // whole periods of the schedule are transferred
    QString FabrikaKodu{};             // none: for all factories
    TRevTutSaha RevSaha = rtsHicbiri;  // the field of an order line that holds the revision of its recipe
    QString SipNo1{}, SipNo2{};        // orders from this to that number; one alone does not count
    QDate BazTarih{};                  // all is needed on this day; none: each on its own
    QString PlanKesin{};               // P planned orders, K firm ones; none: both
    bool DefaultSelect = true;         // lines begin as selected
};

class TMRPTransfer {
public:
    // Reads and calculates; nothing is written. Raises a warning when nothing was scheduled for these days.
    explicit TMRPTransfer(const TMRPTransferOptions& options);

    std::vector<TMRPPlanItem>& MRPPlanList() { return lines; }  // by day, stock and order; "Select" is the caller's
    TMPSEngine& Engine() { return engine; }                     // knows the codes and names of the stocks

    // The selected lines take the place of the plan of these days and of all reservations. Without one nothing changes.
    // A warning tells that somebody else is planning, or has changed the saved schedule since it was read.
    void SaveTransfer();

private:
    struct TSource;  // what was scheduled for these days
    TMRPTransfer(const TMRPTransferOptions& options, const TSource& source);
    void DeleteOldPlan(const SqlPiece& ofFactory) const;
    void WritePlan(const TMRPPlants& plants, const std::vector<const TMRPPlanItem*>& selected);

    TMRPTransferOptions options;
    std::string savedSchedule;  // as it was when it was read
    TMPSEngine engine;
    std::vector<TMRPPlanItem> lines;
};

}  // namespace mps
