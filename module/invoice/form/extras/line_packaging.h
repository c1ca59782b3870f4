// The recycling contribution (GEKAP) of a line follows its quantity.
#pragma once
class TGnlFatFrm;
struct TGnlKalem;

// Before a changed line is stored: where it has GEKAP rows and another quantity or unit, their window opens again.
void RefreshLineGekap(TGnlFatFrm& form, TGnlKalem& typed);
