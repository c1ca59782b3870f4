// Where an approval goes when its step is closed.
#pragma once
#include "module/ui/approval/behaviour.h"
#include <vector>

struct TPathMember {  // members with the same step decide side by side: the first decision counts
    int Step = 0, User = 0;
};

struct TStepDecision {
    TWFProcessType Type = wfProOnay;
    int User = 0;               // whose row is closed
    int PreviousUser = 0;       // who sent it to him; 0: nobody
    int Starter = 0;            // who saved the record; he need not be on the path
    bool SkipsManager = false;  // the manager step gets only what is sent there by name
    TOperationalBehavior Behaviour{};
};

// The users who wait next. None: the last step has agreed, and the record is approved. Raises EKorvanWarning when the
// approval has nowhere to go.
std::vector<int> NextApprovers(const std::vector<TPathMember>& path, const TStepDecision& decision);
