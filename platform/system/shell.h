// Hands a file or an address to the program that the user's desktop keeps for it.
#pragma once
#include <QString>

void OpenWithShell(const QString& target);  // raises where the desktop cannot be asked
