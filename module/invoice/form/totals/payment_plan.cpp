// Payment plans: a code that stands for days and shares of the instalments.
#include "module/core/sql/literals.h"
#include "module/invoice/dialogs/details/short_questions.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/totals/due_tab.h"

void TVadeTab::TakePlanField(TWinControl& field, TRehberBtn* picker)
{
    field.OnExit = Method(this, &TVadeTab::OdemeKoduExit);
    if (picker)
        picker->Lookup(TOdemeKoduOku::Plans);
}

static int PlanRefusedBecause(TXQuery& q, const QString& code)
{
    if (!q.RecSQL(Sql(
            "Select T.ODEKOD From CAODEMAS M Left Join CAODETRA T On T.ODEKOD = M.ODEKOD Where M.ODEKOD = %1", code)))
        return 22004;
    return q.Fields(0).AsString().isEmpty() ? 3242 : 0;
}

void TVadeTab::OdemeKoduExit(TComponent* sender)
{
    auto* field = static_cast<TWinControl*>(sender);
    const QString code = TextOf(field);
    if (const int why = code.isEmpty() ? 0 : PlanRefusedBecause(*form.Query2, code))
        return form.RefuseField(field, why);
    Put(field, code);
    if (std::exchange(GnlFat->Ust.OdeKod, code) != code)
        form.MarkCorrected();
}

void TVadeTab::AskPaymentPlan()
{
    const QString code = OdemeKoduSor(&form);
    if (code.isEmpty())
        return;
    if (PlanRefusedBecause(*form.Query2, code))
        return void(ShowMessageDialog(code + Msg(2549, ": there is no such payment plan."), mkNotice));
    GnlFat->Ust.OdeKod = code;
    for (const char* field : {"OdemeKodu", "OdemeKod"})  // the header is taken from them again
        Put(static_cast<TWinControl*>(form.FindComponent(field)), code);
    form.MarkCorrected();
    FillDueDates();
}
