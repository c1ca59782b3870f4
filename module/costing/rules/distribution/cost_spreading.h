// Gives each movement of a cost its share.
#pragma once
#include "module/costing/rules/distribution/cost_voucher.h"

// By quantity, net amount, quantity times weight of a piece, or quantity times net amount; any other kind goes by net
// amount. Shares are not rounded. What their sum lacks of the cost, and the whole cost where nothing weighs anything,
// goes to the first movement that takes part.
void Dagit(TMaliyetFisTra& cost, TDagitimTipi kind);
