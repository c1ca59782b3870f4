// A remark in the status line of a form, for some seconds; beside the mouse where the form has none.
#pragma once
#include <QString>
class TControl;
class TStatusBar;

void TellInStatusLine(const TControl& part, const QString& text);
// What was done, for as long as the panel keeps it: a remark makes room for it.
void TellDeed(TStatusBar& bar, int panel, const QString& deed);
