// A routing as the machines of a capacity model see it.
#pragma once
#include "module/mrp/rules/capacity/model.h"
#include "module/mrp/rules/recipes/routes.h"

// With the model's own ids. A machine that takes no part in the plan stays with CapacityCenter -1.
TRouting RoutingOn(const TCapacityModel& model, const TRota& route);
