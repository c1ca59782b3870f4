// A page for each part of a slip that was shared out.
#pragma once
#include "module/banking/rules/cheques/slip_parts.h"

void ParcalamaBas(int mdl, const QString& BordroNo, const TParcalamaList& Parcalar);  // opens its pre-query
