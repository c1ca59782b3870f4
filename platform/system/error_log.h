// Errors for those who look after the installation: "errors.log" in the data folder. The user sees them elsewhere.
#pragma once
#include <QString>

void LogError(const QString& place, const QString& text);  // never fails; passwords and connection texts are struck out
QString WithoutSecrets(QString text);
