// Settings of this machine, in korvan.ini in the data folder, and the switches that the program was started with.
#pragma once
#include <QString>

// "database/host"; the file is read at each question
QString MachineSetting(const QString& key, const QString& missing = {});
void SetMachineSetting(const QString& key, const QString& value);  // raises when the file cannot be written
bool HasCommandLineSwitch(const QString& name);                    // /NAME, -NAME or NAME, ignoring case
QString ComputerName();                                            // upper case, as the next one
QString SystemLoginName();
