// A user who lacks the right to a program can ask for it, where the company allows that.
#pragma once
#include "module/core/rights/program_rights.h"

// Tells the user why he may not, and offers to ask for the right. One request a program waits at a time.
void TellRefusal(TProgramNo program, const Verdict& refusal);
