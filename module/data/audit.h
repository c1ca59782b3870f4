// What the log keeps about written rows.
#pragma once
#include "module/data/xkorset.h"

void SetDetailLogFlag(TXKorSet& query, bool on);        // on, or when the setting GENEL/DETAYLOG is
void WriteDetailLog(const QString& category, const QString& text);      // only with that setting
