/*
 * Refuses a rate below 0 or above 100 as its field is left; both limits pass.
 */
#include "module/core/format/numbers.h"
#include "module/invoice/form/entry_form.h"

void TGnlFatFrm::SatKDVExit(TComponent*)
{
    if (const double rate = ParseAmount(SatKDV->Text()); rate > 100 || rate < 0)
        RefuseField(SatKDV, 9125);
}
