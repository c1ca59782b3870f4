// A list beside a job. Closing asks while the job runs, and ends it first.
#pragma once
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"

class TWorkingForm : public TFormChild {
public:
    TWorkingForm(TComponent* owner, const char* name, const TFormDef& def);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;
    Own<TKorBackgroundWorker> bgWorker{this, "bgWorker"};

protected:
    void BeforeDestruction() override;
    virtual void LoadList() {}  // as soon as the form is in place, too
    static void ShowRows(TKorvanGrid2& list, const QString& statement);

private:
    void Ready(TComponent*) { LoadList(); }
};

// From yesterday to tomorrow, as the lists of e-archive invoices open.
void ShowDaysAround(TDateTimePicker& from, TDateTimePicker& to);
