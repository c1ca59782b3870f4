// Values between fields, statements and the database. A cell is the text that the database prints and reads.
#pragma once
#include "platform/base/dataset.h"
#include "platform/database/connection.h"

using CellView = std::optional<std::string_view>;

TFieldType FieldTypeOf(db::ColumnType type);
// A value as a column takes it. Empty texts and dates up to 1 January 1900 are no value. Raises when it does not fit,
// naming the field.
db::Cell CellOf(const QVariant& value, const db::Column& column);

QString TextOf(CellView cell, db::ColumnType type);  // numbers and dates in the user's form
long double NumberOf(CellView cell);
QDateTime DateOf(CellView cell);
bool BooleanOf(CellView cell);
QVariant ValueOf(CellView cell, db::ColumnType type);

// no value stands after all others, as the database sorts
std::partial_ordering CompareCells(CellView a, CellView b, db::ColumnType type);
bool SameValue(CellView a, CellView b, db::ColumnType type);

// Appends the value as it stands in the text of a statement.
void AppendLiteral(std::string& sql, CellView cell, db::ColumnType type, TDataBaseType kind);
// A large object as the parameter of a statement.
db::Cell BlobParameter(CellView bytes, TDataBaseType kind);
