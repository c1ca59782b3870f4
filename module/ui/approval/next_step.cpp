/*
 * Works out which users an approval waits for after one user's decision. StepFinder collects the
 * step numbers of the path and those of the deciding user, then Find follows the configured
 * delegation or, without one, moves onward or back by the type of the decision. An empty result
 * means that the path is finished, while a dead end raises a warning.
 */
#include "module/ui/approval/next_step.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"
#include <set>

namespace {
// Keeps references to its arguments, so it must not outlive the call that made it.
class StepFinder {
public:
    // The sets sort the steps and drop duplicates, so the members may come in any order. A user
    // may own several steps.
    StepFinder(const std::vector<TPathMember>& members, const TStepDecision& made) : path(members), decision(made)
    {
        for (const TPathMember& member : path) {
            steps.insert(member.Step);
            if (member.User == decision.User)
                own.insert(member.Step);
        }
    }

    std::vector<int> Find() const
    {
        if (steps.empty())
            RaiseWarning(Msg(33000, "The approval path has no steps."));
        // A configured target wins over the kind of decision: even a refusal goes to the last step
        // with wfDelegateToLast.
        switch (decision.Behaviour.DelegationType) {
        case wfDelegateToFirst: return UsersOf(*steps.begin());
        case wfDelegateToLast: return UsersOf(*steps.rbegin());
        case wfDelegateToDefine: return UsersOf(decision.Behaviour.DelegatedUser);
        case wfDelegateToNext: break;
        }
        return decision.Type == wfProOnay || decision.Type == wfProDelayed ? Onward() : Back();
    }
private:
    std::vector<int> UsersOf(int step) const
    {
        std::vector<int> users;
        for (const TPathMember& member : path)
            if (member.Step == step)
                users.push_back(member.User);
        if (users.empty())
            RaiseWarning(Msg(33001, "The path has no step %1").arg(step));
        return users;
    }

    std::vector<int> Onward() const
    {
        if (own.empty())  // who is not on the path cannot end it
            return UsersOf(*steps.begin());
        // Counts from the user's lowest step. On steps 1, 2 and 255, step 2 leads to 255, but with
        // SkipsManager the path ends there and the result is empty.
        const auto next = steps.upper_bound(*own.begin());
        const bool last = next == steps.end() || (decision.SkipsManager ? *next : *own.begin()) >= kManagerStep;
        return last ? std::vector<int>() : UsersOf(*next);
    }

    bool IsOnPath(int user) const { return std::ranges::find(path, user, &TPathMember::User) != path.end(); }

    // The last step refuses to whoever sent it there; every other step to the path's beginning, and that to whoever
    // saved the record without being on the path.
    std::vector<int> Back() const
    {
        const bool refused = decision.Type == wfProRed;
        // A refusal at the last step never falls back to the path's beginning; if the sender is
        // not on the path, only the starter remains.
        if (refused && own.contains(*steps.rbegin())) {
            // On steps 1, 2 and 3, a refusal at 3 goes to the sender alone, and one at 2 goes to
            // all users of step 1.
            if (IsOnPath(decision.PreviousUser))
                return {decision.PreviousUser};
        } else if (!own.empty() && *steps.begin() < *own.rbegin()) {
            return UsersOf(*steps.begin());
        }
        // A starter of 0 is nobody, and one who refuses his own record cannot get it back.
        if (refused && decision.Starter && decision.Starter != decision.User && !IsOnPath(decision.Starter))
            return {decision.Starter};
        RaiseWarning(refused ? Msg(38, 185, "There is no earlier step")
                             : Msg(33002, "The approval cannot be sent back: there is no earlier step."));
    }

    const std::vector<TPathMember>& path;
    const TStepDecision& decision;
    std::set<int> steps, own;
};
}

std::vector<int> NextApprovers(const std::vector<TPathMember>& path, const TStepDecision& decision)
{
    return StepFinder(path, decision).Find();
}
