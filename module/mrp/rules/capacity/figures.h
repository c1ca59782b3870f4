// How long work takes, and how full machines are. Looking changes nothing.
#pragma once
#include "module/mrp/rules/capacity/model.h"
#include <span>

inline constexpr double CapacityTolerance = 1e-10;
inline bool IsAboveZero(double value) { return value > CapacityTolerance; }

// The set-up time of the lot is spread over its units.
double calculateCapacityFromQuantity(
    const TCapacityModel& model, const TCapacityRotaOperation& operation, double quantity, double lot);
double calculateQuantityFromCapacity(
    const TCapacityModel& model, const TCapacityRotaOperation& operation, double seconds, double lot);

double getRemainingCapacity(const TCapacityContainer& container);
double getRemainingCapacityRatio(const TCapacityContainer& container);  // of all that it has, in percent

// How much of their time machines are at work, in percent; above 100 they have more than they can do. Where several
// machines or periods are taken together, a subcontractor without a limit counts with the time that he works.
double calculateContainerCapacityRatio(const TCapacityContainer& container);
double calculateCapacityCenterCapacityRatio(const TCapacityModel& model, int center);
double calculateCapacityCenterPeriodCapacityRatio(const TCapacityModel& model, int center, int period);
double calculateCapacityCenterPeriodListCapacityRatio(const TCapacityModel& model, int center, TPeriodRange periods);
double calculateStationCapacityRatio(const TCapacityModel& model, const QString& station);
double calculateStationPeriodCapacityRatio(const TCapacityModel& model, const QString& station, int period);
double calculateStationPeriodListCapacityRatio(
    const TCapacityModel& model, const QString& station, TPeriodRange periods);
double calculatePeriodItemCapacityRatio(const TCapacityModel& model, int period);
double calculatePeriodItemListCapacityRatio(const TCapacityModel& model, TPeriodRange periods);
double calculateFactoryCapacityRatio(const TCapacityModel& model);

QString getColorOfRatio(double ratio);                  // as a text of a script: '#d4f1c3'
QString getMachineName(const TCapacityCenter& center);  // "PRES", its second copy "2/PRES"
QString getMachineDescription(const TCapacityCenter& center);
