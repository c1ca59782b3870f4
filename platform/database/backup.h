// The whole database in one file: all companies, and the key of the secrets that they keep.
#pragma once
#include "platform/database/connection.h"
#include <QStringList>

namespace db {
// All raise EKorvanWarning with the reason, and leave what was there before as it was.
void BackUp(const Login& login, const QString& file);
// The backup is brought up to date beside the database and then takes its place. That one stays under another name: the
// result, empty when there was none.
QString Restore(const Login& login, const QString& file);

QStringList SetAside(const Login& login);                    // what restores have replaced, the latest last
QString BringBack(const Login& login, const QString& name);  // the present one is set aside for it: the result
void Remove(const Login& login, const QString& name);
}
