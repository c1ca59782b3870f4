// Whether the session's user is an administrator: what he was when he logged in may have ended since. It is asked anew
// when a program opens and before anything is saved, and not for each line that he types.
#pragma once

bool IsAdministrator();
void AskForAdministratorAnew();
inline bool IsStillAdministrator()
{
    AskForAdministratorAnew();
    return IsAdministrator();
}
