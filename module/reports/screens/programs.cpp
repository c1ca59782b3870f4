/*
 * Registers two menu programs for the same summary window; the second goes through
 * OpenShortSummary, which passes an extra true to the form's constructor.
 */
#include "module/reports/screens/invoice_summary_form.h"
#include "module/ui/framework/programs.h"

static TForm* OpenShortSummary(TComponent& owner)
{
    TForm* form = TForm::New<TFatura_irsaliye_icmali>(&owner, true);
    form->Show();
    return form;
}

static const TPrograms programs(100,
    {
        {1, 25, "StandartRaporlar_Mi", "FaturaIrsaliyeIcmali__1__25", 27590, OpenProgram<TFatura_irsaliye_icmali>},
        {1, 35, "StandartRaporlar_Mi", "FaturaIrsaliyeOzetIcmali__1__35", 76, OpenShortSummary},
    });
