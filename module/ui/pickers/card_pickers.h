// The pickers of the cards that filters ask for.
#pragma once
#include "module/ui/controls/table_picker.h"

namespace cards {
extern const TPickerDef Customers, CustomerGroups, CustomerCodes1, Salesmen;
extern const TPickerDef Stocks, StockGroups, StockCodes1, StockCodes2;
extern const TPickerDef Depots, Projects, Conditions;

TTableCondition OfThisBranch();  // for the picker of a table that holds all branches
}
