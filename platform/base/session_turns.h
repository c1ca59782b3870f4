// Windows, timers and messages take turns on a thread, each with its session put in force. Who keeps something in mind
// for the length of his own work sees here whether it is his turn, and whether others have worked meanwhile.
#pragma once

struct TSessionTurn {
    int depth;       // of the sessions that are in force within each other
    unsigned begun;  // turns so far
};
TSessionTurn SessionTurn();  // of this thread
