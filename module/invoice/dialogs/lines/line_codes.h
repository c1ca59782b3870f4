// The codes that a line may bear, for windows that let the user type them. An empty code is known.
#pragma once
#include "module/invoice/document/document.h"
#include "module/ui/controls/table_picker.h"

enum class TLineCode : uint8_t { None, Stock, Customer, Salesperson, Condition, Reference, Project, Depot, EntryDepot };

TPickerRequest LineCodeLookup(TLineCode kind, const TGnlFat& document);
bool IsKnownLineCode(TLineCode kind, const QString& code, const TGnlFat& document);
