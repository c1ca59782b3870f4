// The row in the line editor, by column. A column that this kind of line lacks reads as empty and takes nothing.
#pragma once
#include "module/data/dataset/typed_field.h"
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
    // The program says it, its user does, or it is the same in another unit and who said it says it still
    // (typed_field.h).
    void Set(const char* column, const QVariant& value) const { q.SetFieldValueX(column, value); }
    void Type(const char* column, const QVariant& value) const
    {
        if (TField* field = q.FindField(column))
            ::Type(*field, value);
    }
    void Restate(const char* column, const QVariant& value) const
    {
        if (TField* field = q.FindField(column))
            ::Restate(*field, value);
    }
    bool IsTyped(const char* column) const
    {
        const TField* field = q.FindField(column);
        return field && ::IsTyped(*field);
    }
    bool TakeTyped(const char* column) const
    {
        TField* field = q.FindField(column);
        return field && ::TakeTyped(*field);
    }
};
