// The companies of a database, by their names in capital letters.
#pragma once
#include <QStringList>
class TKorvanBaseDbConnection;

bool IsDemoCompany(const QString& company);                     // whose users' passwords everybody knows
QStringList OwnCompanies(TKorvanBaseDbConnection& connection);  // that users have made
