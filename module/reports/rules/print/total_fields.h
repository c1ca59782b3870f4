// What a document adds up to, as its designs see it: discounts, costs, taxes, and what is to be paid.
#pragma once
#include "module/ui/designs/design_data.h"
class TGnlFat;

void AddTotalFields(const TGnlFat& document, TDesignData& data);
