// What the session's user was when he logged in may have ended since. It is asked anew when a program opens and before
// anything is saved, and not for each line that he types.
#pragma once
#include "module/core/sql/questions.h"

bool IsAdministrator();
bool AskAboutUser();  // asks anew; false: he was switched off
inline constexpr char UserWasSwitchedOff[] = "Bu kullanıcı kullanıma kapalı. Yöneticinize başvurun.";
TQuestion<QString> UserQuestion();  // the same for a round trip with others: answers why he may do nothing any more

inline bool IsStillAdministrator()
{
    AskAboutUser();
    return IsAdministrator();
}
