/*
 * Puts bulk invoicing on the menu twice, for sales waybills as program 5 and purchase waybills as
 * program 6, both opening the same form with another waybill kind.
 */
#include "module/ui/framework/programs.h"
#include "module/bulk/screens/invoicing/invoicing_form.h"

template <TAltFat waybills> static TForm* OpenInvoicing(TComponent& owner)
{
    // The kind is fixed at compile time, so each instantiation has its own layout identifier.
    auto* form = TForm::New<bulk_invoicing::TTopFatFrm>(&owner, waybills,
        waybills == afSIrs ? "964E55C9-F8ED-46DB-9392-C215346CE746" : "4EC5C1E0-F232-4811-953B-B6613E854E06");
    form->Show();
    return form;
}

static const TPrograms invoicingPrograms(140,
    {
        {1, 5, "Islemler_Mi", "SatisIrsaliyeleriniTopluFaturalama__1__5", 3581, OpenInvoicing<afSIrs>},
        {1, 6, "Islemler_Mi", "AlisIrsaliyeleriniTopluFaturalama__1__6", 3580, OpenInvoicing<afAIrs>},
    });
