// Where goods of an e-invoice were put right, its waybill had the wrong name for them, too.
#pragma once
#include "module/invoice/document/document.h"

// What is set aside for the invoice becomes what its lines bill, at what they cost, and waits as that if the invoice
// gives it back. Inside the save of the invoice, after its lines.
//
// A waybill has brought 10 screws, and the line that was made of it says 10 nails by now: 10 nails are billed that
// nothing is set aside for, and the screws by no line. So the row of the waybill says nails, too.
void RenameGoodsAside(TGnlFat& invoice);
