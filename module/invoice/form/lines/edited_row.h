// The row in the line editor, by column. A column that this kind of line lacks reads as empty and takes nothing.
#pragma once
#include "module/data/dataset/xquery.h"

struct TEditedRow {
    TXQuery& q;
    bool IsNew() const { return q.State() == dsInsert; }
    double Number(const char* column) const
    {
        const TField* field = q.FindField(column);
        return field ? field->AsFloat() : 0;
    }
    int Integer(const char* column) const
    {
        const TField* field = q.FindField(column);
        return field ? field->AsInteger() : 0;
    }
    QString Text(const char* column) const
    {
        const TField* field = q.FindField(column);
        return field ? field->AsString() : QString();
    }
    QDateTime Date(const char* column) const
    {
        const TField* field = q.FindField(column);
        return field ? field->AsDateTime() : QDateTime();
    }
    void Set(const char* column, const QVariant& value) const { q.SetFieldValueX(column, value); }
    void Multiply(const char* column, double factor) const
    {
        if (const double value = Number(column); value != 0 && factor != 1)
            Set(column, value * factor);
    }
    void Divide(const char* column, double factor) const
    {
        if (const double value = Number(column); value != 0 && factor != 0 && factor != 1)
            Set(column, value / factor);
    }
};
