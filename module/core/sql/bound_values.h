// Values for the places $1, $2 ... of a statement that runs on a connection.
#pragma once
#include "module/core/sql/literals.h"
#include "platform/database/connection.h"

inline db::Cell TextCell(const QString& value) { return value.isEmpty() ? db::Cell() : db::Cell(value.toStdString()); }
inline db::Cell NumberCell(double value) { return FloatToSQLStr(value).toStdString(); }
inline db::Cell WholeCell(int value) { return std::to_string(value); }
