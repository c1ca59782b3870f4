// Fills a capacity model with what a plan finds: periods first, then machines, then their working time.
#pragma once
#include "module/mrp/rules/capacity/model.h"
#include "module/mrp/rules/capacity/options.h"
#include <functional>

void InitializePeriods(TCapacityModel& model, const TCapacityOptions& options);  // none: it would end before it begins
void ReSetForFreezeMpsPeriods(TCapacityModel& model, const TCapacityOptions& options);
void InitializeMachines(TCapacityModel& model, const TCapacityOptions& options);  // reads stations and machines
void InitializeOperations(TCapacityModel& model);                                 // reads their names

// Seconds in which one processor of the machine works in the period.
using TWorkingTime = std::function<double(const TCapacityCenter& center, const TCapacityPeriodItem& period)>;
void InitializeContainers(TCapacityModel& model, const TWorkingTime& workingTime);
