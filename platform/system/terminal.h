// Questions to whoever has typed a command. Answers come from its input, so that nothing secret stands on a command
// line.
#pragma once
#include <QString>

QString AskInTerminal(const QString& question, bool hidden = false);  // hidden: what is typed is not shown
