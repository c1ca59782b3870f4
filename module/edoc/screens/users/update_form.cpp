/*
 * Renews the lists of registered users on a background worker, while a small window shows that
 * work goes on. A click on the button starts the worker and locks the tool bar; the work handler
 * leaves its counts in found, and the completion handler unlocks the bar and shows them. Two
 * programs open the same window, which differ in their texts and in the list that is counted.
 */
#include "module/edoc/screens/users/update_form.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/programs.h"
#include "module/ui/schedule/task.h"

static const TPrograms userPrograms(
    322, {{1, 85, "EFatura_Mi", "EFaturaCari__1__85", 30403, OpenProgram<TfrmEFatCari>}});
static const TPrograms waybillUserPrograms(
    332, {{1, 138, "EIrsaliye_Mi", "EIrsaliyeCari__1__138", 30404, OpenProgram<TfrmEIrsCari>}});

TUserUpdateForm::TUserUpdateForm(TComponent* owner, const char* name, int caption, int button, bool waybills)
    : TFormChild(owner, name, {.tag = caption, .width = 480, .height = 150, .border = bsSingle, .catalogue = 1}),
      ofWaybills(waybills)
{
    lblAciklama->SetWordWrap(true);
    lblAciklama->SetCaption(Msg(31740, "The authority's list says which customers"));
    Position = poScreenCenter;
    tbInt->SetShowCaptions(true);
    btnInt->SetCaption(InvoiceText(button));
    btnInt->SetStyle(tbsDropDown);
    btnInt->DropdownMenu = PopupMenu1.get();
    bgwCariGuncelleme->OnWork = Method(this, &TUserUpdateForm::bgwCariGuncellemeWork);
    bgwCariGuncelleme->OnWorkComplete = Method(this, &TUserUpdateForm::bgwCariGuncellemeWorkComplete);
}

// The completion handler is taken off before the wait, so that it cannot be called for a form that
// is being torn down. The wait comes before the base class goes on, because the work handler still
// writes into this object.
void TUserUpdateForm::BeforeDestruction()
{
    bgwCariGuncelleme->OnWorkComplete = {};
    bgwCariGuncelleme->WaitFor();
    TFormChild::BeforeDestruction();
}

void TUserUpdateForm::btnIntClick(TComponent*)
{
    lblLutfenBekleyiniz->SetCaption(Msg(-5412, "Please wait"));
    pbCariGuncelleme->SetStyle(pbstMarquee);
    bgwCariGuncelleme->Execute();
    tbInt->SetEnabled(false);
}

void TUserUpdateForm::bgwCariGuncellemeWork(TKorBackgroundWorker&)
{
    RefreshRegisteredUsers();
    found = CountRegisteredUsers(ofWaybills);
}

void TUserUpdateForm::bgwCariGuncellemeWorkComplete(TKorBackgroundWorker&, bool failed)
{
    tbInt->SetEnabled(true);
    pbCariGuncelleme->SetStyle(pbstNormal);
    lblLutfenBekleyiniz->SetCaption(failed ? Msg(30435, "The lists are as they were.") : Msg(1893, "Done."));
    // After a failure the description stays as it was, since found may then hold nothing new.
    if (!failed)
        lblAciklama->SetCaption(
            Msg(31741, "Registered: %1. Of your customers: %2.").arg(found.All).arg(found.Customers));
    BringToFront();
}

void TUserUpdateForm::mniGorevekleClick(TComponent*)
{
    GenerateSchedulerTask(TSchedulerTask::Predefined(23, Caption()));
}
