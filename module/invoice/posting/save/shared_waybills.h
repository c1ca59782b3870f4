#pragma once
class TGnlFat;

// Behind the commit of a purchase whose e-invoice names waybills that others bill, too. What it gave back may be what
// these lack, and what it lacks they may hold, although other waybills of theirs have it.
void ShareWaybillsAnew(TGnlFat& saved);
