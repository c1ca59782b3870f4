/*
 * Gives forms with a list and a background job their common course: load when ready, ask before
 * closing, and end the job before the form goes.
 */
#include "module/edoc/screens/archive/working_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"

TWorkingForm::TWorkingForm(TComponent* owner, const char* name, const TFormDef& def) : TFormChild(owner, name, def)
{
    // A virtual call in this constructor would not reach the LoadList of the derived form, so it
    // waits.
    CallWhenReady(Method(this, &TWorkingForm::Ready));
}

bool TWorkingForm::CloseQuery()
{
    if (bgWorker->IsWorking()) {
        if (ShowMessageDialog(Msg(-6823, "The work is still running."), mkYesNo) != mrYes)
            return false;
        bgWorker->Cancel();
        bgWorker->WaitFor();
    }
    return TFormChild::CloseQuery();
}

void TWorkingForm::BeforeDestruction()
{
    // Cleared first, so the cancelled job does not report to a form that is being destroyed.
    bgWorker->OnWorkComplete = {};
    bgWorker->Cancel();
    bgWorker->WaitFor();  // it works on members of the form
    TFormChild::BeforeDestruction();
}

void TWorkingForm::ShowRows(TKorvanGrid2& list, const QString& statement)
{
    list.AsyncBinding = false;
    list.SQL.SetText(statement);
    list.Refresh();
    list.FitOnce();
}

void ShowDaysAround(TDateTimePicker& from, TDateTimePicker& to)
{
    from.SetDateTime(Today().addDays(-1));
    to.SetDateTime(Today().addDays(1));
}
