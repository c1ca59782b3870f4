// Lists that belong to a form and follow what stands in it: beside an invoice the customer's movements.
#pragma once
class TBasisKorForm;

bool HasVisuals(const TBasisKorForm& form);  // there is one to see, or the user may add some
void ShowDV(TBasisKorForm& form);            // one is shown at once; several, and who may define them, are asked for
