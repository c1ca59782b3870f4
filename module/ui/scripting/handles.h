// What keeps a script away from the program's memory and its secrets.
#pragma once
#include <QString>
class TComponent;

int HandleForScript(TComponent& component);  // a number in the place of its address

unsigned PlainMessage(int message);  // one whose parameters nobody takes for addresses; any other is refused
bool HasSetting(const QString& group, const QString& key);          // stored, or found out by the program
QString ReadableSetting(const QString& group, const QString& key);  // a password reads as empty
[[noreturn]] void RaiseGone();                                      // what a wrapper stood for exists no longer
