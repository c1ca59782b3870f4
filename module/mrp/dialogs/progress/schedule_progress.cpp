/*
 * Shows the present step of a long calculation in three disabled boxes; WriteMessage fills them
 * through ShowStep and then lets the window paint.
 */
#include "module/mrp/dialogs/progress/schedule_progress.h"
#include "module/core/format/dates.h"
#include "module/core/settings/switches.h"
#include "platform/ui/screen.h"

TfrmScheduleProgress::TfrmScheduleProgress(TComponent* owner)
    : TBasisKorForm(owner, "frmScheduleProgress", {.tag = 6347, .border = bsSingle, .catalogue = 255})
{
    BorderIcons = {};
    Position = poMainFormCenter;
    imgUst->SetPicture("view-calendar-timeline");
    for (TWinControl* field : std::initializer_list<TWinControl*>{neStepInfo, neTime, neStepDesc})
        field->SetEnabled(false);
}

void TfrmScheduleProgress::Show()
{
    // Elsewhere the call does nothing, and the work runs on without a window.
    if (Desktop && Desktop->Thread == std::this_thread::get_id() && !IsWebStyleDesktop())
        TBasisKorForm::Show();
}

void TfrmScheduleProgress::ShowStep(const TFormMessage& message)
{
    neStepInfo->SetText(message.StepInfo);
    neStepDesc->SetText(message.StepDesc);
    if (message.UpdateStepTime)
        neTime->SetText(DateTimeText(QDateTime::currentDateTime()));
}

void TfrmScheduleProgress::WriteMessage(const TFormMessage& message)
{
    ShowStep(message);
    // The work keeps the thread busy, so without this the new text would not be painted. Other
    // waiting messages are handled here too.
    if (Visible())
        Application().ProcessMessages();
}
