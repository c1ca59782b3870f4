// Special parameters that are changed in memory only: for this session, until they are read again.
#pragma once
#include <QString>

void SetSessionSetting(const QString& group, const QString& key, const QString& value);
void ReloadSettings();  // the company's other parameters stay as they are
