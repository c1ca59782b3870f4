#pragma once
#include "module/core/rights/program_rights.h"

// Raises with the reason unless this user may do so there, on any date.
void DemandRight(TProgramNo program, TProgramOperation operation);
