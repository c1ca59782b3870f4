// Unit, entry of the price, second quantity, and the second extra cost of the document.
#include "module/core/format/numbers.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/lines/price_now.h"
#include "module/invoice/form/lines/shown_units.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

void TGnlFatFrm::FarkliBirimChange(TComponent* sender)
{
    const auto unit = uint8_t(FarkliBirim->ItemIndex() + 1);
    if (KalemQ->Active() && unit > 0)
        sender ? Line->CountIn(unit, Line->SizeOnCard(unit)) : Line->CountIn(unit);
}

void TGnlFatFrm::SatKDVExit(TComponent*)
{
    if (const double rate = ParseAmount(SatKDV->Text()); rate > 100 || rate < 0)
        RefuseField(SatKDV, 9125);
}
