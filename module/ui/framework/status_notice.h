// A remark in the status line of a form, for some seconds; beside the mouse where the form has none.
#pragma once
#include <QString>
class TControl;
class TStatusBar;

void TellInStatusLine(const TControl& part, const QString& text);
// What was done, for as long as the panel keeps it; before a remark that is being told, too.
void TellDeed(TStatusBar& bar, int panel, const QString& deed);
