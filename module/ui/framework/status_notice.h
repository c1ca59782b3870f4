// A remark in the status line of a form, for some seconds; beside the mouse where the form has none.
#pragma once
#include <QString>
class TControl;

void TellInStatusLine(const TControl& part, const QString& text);
