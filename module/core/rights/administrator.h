// What the session's user was when he logged in may have ended since. It is asked anew when a program opens and before
// anything is saved, and not for each line that he types.
#pragma once
#include "module/core/sql/questions.h"

bool IsAdministrator();
QString AskAboutUser();  // asks anew; why he may do nothing any more: he was switched off, or taken out of the branch
inline constexpr char UserWasSwitchedOff[] = "Bu kullanıcı kullanıma kapalı. Yöneticinize başvurun.";
inline QString WorksElsewhere(int branch) { return QString("%1 numaralı şubede çalışma yetkiniz yok.").arg(branch); }
TQuestion<QString> UserQuestion();  // the same for a round trip with others

inline bool IsStillAdministrator()
{
    AskAboutUser();
    return IsAdministrator();
}
