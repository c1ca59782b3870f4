// How the vouchers of a program reach the ledger, by the rights of its user or else by the company's way.
#pragma once
#include "module/core/session/session_state.h"
#include "module/core/sql/questions.h"

struct TPostingWay {
    bool atOnce = false;    // with the document, not later with others
    bool reverses = false;  // earlier ones are answered instead of deleted
};
TPostingWay PostingWayOf(TProgramNo program);
TQuestion<TPostingWay> PostingWayQuestion(TProgramNo program);  // the same for a round trip with others
