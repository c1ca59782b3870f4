/*
 * Fills the choice between opening and closing, and runs a change of state so that a failure ends
 * as a message and false.
 */
#include "module/ui/framework/state_change.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "platform/base/errors.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/questions.h"

void OfferOpenAndClose(TRadioGroup& choice, bool closeFirst)
{
    choice.Items.Add(Msg(1444, "&Open"));
    choice.Items.Add(Msg(1445, "&Close"));
    choice.ShowItemIndex(closeFirst ? 1 : 0);
}

bool RunStateChange(const std::function<void()>& work)
{
    try {
        const TBasisClass& session = NeededSession();
        // Checked before the work, so a locked date stops it while nothing has been changed.
        if (const Verdict verdict = CheckDateLockForDate({session.Module(), session.Program()}, poChange); !verdict)
            RaiseWarning(verdict.reason);
        work();
    } catch (const std::runtime_error& failure) {
        // Only runtime_error and its descendants end here; other exceptions pass on to the caller.
        ShowMessageDialog(QString(failure.what()) + '\n' + Msg(1958, "The operation failed"), mkNotice);
        return false;
    }
    ShowMessageDialog(Msg(1253, "The operation is complete."), mkNotice);
    return true;
}
