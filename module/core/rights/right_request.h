// A user who lacks the right to a program can ask for it, where the company allows that.
#pragma once
#include "module/core/rights/program_rights.h"
#include "platform/base/errors.h"

// Tells the user why he may not, and offers to ask for the right. One request a program waits at a time.
void TellRefusal(TProgramNo program, const Verdict& refusal);

struct ERightRefused : EKorvanWarning {  // raised deep inside a work; the host tells it with the same offer
    ERightRefused(TProgramNo program, const Verdict& refusal)
        : EKorvanWarning(refusal.reason.toStdString()), Program(program)
    {}
    const TProgramNo Program;
};
