// The whole database in one file: all companies, and the key of the secrets that they keep.
#pragma once
#include "platform/database/connection.h"
#include <QString>

namespace db {
// Both raise EKorvanWarning with the reason, and leave what was there before as it was.
void BackUp(const Login& login, const QString& file);
// The backup takes the place of the database, which stays under another name: the result, empty when there was none.
QString Restore(const Login& login, const QString& file);
}
