// What the session's user was when he logged in may have ended since. It is asked anew when a program opens and before
// anything is saved, and not for each line that he types.
#pragma once

bool IsAdministrator();
bool AskAboutUser();  // asks anew; false: he was switched off
inline constexpr char UserWasSwitchedOff[] = "Bu kullanıcı kullanıma kapalı. Yöneticinize başvurun.";

inline bool IsStillAdministrator()
{
    AskAboutUser();
    return IsAdministrator();
}
