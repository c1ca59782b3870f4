// What approvers decide on, beside TDocumentApproval.
#pragma once
#include "module/invoice/document/document.h"

// Lines of a saved document have changed while it waits for its approval: whoever agreed to the others decides again.
// Inside the save, after WFIslem.
void DecideOnChangedLines(const TGnlFat& document);
// In the place of both, where the program alone has changed what goods cost: nobody decides again.
void KeepDecisions(const TGnlFat& document);
