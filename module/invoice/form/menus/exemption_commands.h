// Why a sale bears no VAT: the codes of the tax office, for the document and for single lines.
#pragma once
#include "module/invoice/form/menus/form_menus.h"

int PickExemptionCode(TComponent* owner, const TGnlFat& document);  // 0: none was chosen

QString LineExemptionCaption(TMenuContext& d);
void AssignLineExemption(TMenuContext& d);
void ClearLineExemption(TMenuContext& d);
