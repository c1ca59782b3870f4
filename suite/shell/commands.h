// What is done from a command line, without a window: the program ends after it.
#pragma once
#include <QStringList>

bool IsCommand(const char* argument);
int RunCommand(const QStringList& arguments);  // the command and what belongs to it; 0: done
