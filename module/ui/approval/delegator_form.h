// The small window that stands while a job on all approvals runs.
#pragma once
#include <QString>

enum WfBLType : uint8_t { wfBLSystemUpgrade, wfBLRedelegate };

void DoStartWfBL(WfBLType job);  // returns when it is done; an error is shown, and the window closes as well
void ShowDelegatorForm(const QString& message, const QString& caption, WfBLType job);
