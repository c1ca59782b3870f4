// Copies columns of a row to the fields of a record, and back, by the type of the field. A table's mapping is written
// once, as a function that names each column beside its field; it runs with a reader or a writer. Private to the files
// that know the tables of documents.
#pragma once
#include "module/data/dataset/column_name.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/value_types.h"

struct TColumnReader {
    TXQuery& q;
    template <class T> void operator()(const ColumnName& column, T& field, const char* = "") const
    {
        const TField& value = q.FieldByName(column);
        if constexpr (std::is_base_of_v<QString, T>)
            field = value.AsString();
        else if constexpr (std::is_same_v<T, QChar>)
            field = value.AsString().isEmpty() ? QChar() : value.AsString()[0];
        else if constexpr (std::is_same_v<T, bool>)
            field = value.AsString() == "E";
        else if constexpr (std::is_same_v<T, QDateTime>)
            field = value.AsDateTime();
        else if constexpr (std::is_floating_point_v<T>)
            field = value.AsFloat();
        else if constexpr (std::is_same_v<T, std::optional<int>>)
            field = value.IsNull() ? T() : T(value.AsInteger());
        else
            field = T(value.AsInteger());  // numbers, and the ordinals of enumerations
    }
};

struct TColumnWriter {
    TXQuery& q;
    template <class T> void operator()(const ColumnName& column, const T& field, const char* = "") const
    {
        if constexpr (std::is_base_of_v<QString, T>)
            q.FieldByName(column).Set(QString(field));
        else if constexpr (std::is_same_v<T, QChar>)
            q.FieldByName(column).Set(field.isNull() ? QVariant() : QVariant(QString(field)));
        else if constexpr (std::is_same_v<T, bool>)
            q.FieldByName(column).Set(QString(field ? "E" : "H"));
        else if constexpr (std::is_same_v<T, QDateTime> || std::is_floating_point_v<T>)
            q.FieldByName(column).Set(field);
        else if constexpr (std::is_same_v<T, std::optional<int>>)
            q.FieldByName(column).Set(field ? QVariant(*field) : QVariant());
        else
            q.FieldByName(column).Set(int(field));
    }
};
