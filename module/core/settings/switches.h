// Named questions over settings and parameter rows, so that no caller spells group and key.
#pragma once
#include "module/core/session/session_state.h"
#include "module/core/sql/questions.h"

bool IsWebStyleDesktop();
bool UseAppWindowStyle();  // forms have buttons of their own in the task bar
bool IsMobileErpSystem();
QString GetMobileServiceAddress();
QString GetNotificationHost();  // empty: no notifications
int GetNotificationPort();
bool IsPlainGridProgram(TProgramNo program);  // its lists open in the plain grid
bool IsCargoEnabled();
bool IsSilinenKayitlarAktif(TProgramNo program);  // its deleted documents are archived; program -1: those of any
TQuestion<bool> ArchiveQuestion();                // whether it takes any, for a round trip with others
bool IsWorkflowOnlineApprovalOn();
bool IsSamePathContinueOn();  // an approval goes on when its path stays the same
bool IsTezgahCizelgeActive();
bool IsYearTransferless();  // the company goes on from year to year without a transfer
