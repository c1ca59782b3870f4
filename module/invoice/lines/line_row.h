// One row of a query, read by column. A prefix names the table that is meant where several have a column of that name
// (line_query.h).
#pragma once
#include "module/data/dataset/xquery.h"

class LineRow {
public:
    explicit LineRow(TXQuery& q, const char* prefix = "") : q(q), prefix(prefix) {}
    TField* Find(const QString& column) const
    {
        TField* own = prefix.isEmpty() ? nullptr : q.FindField(prefix + column);
        return own ? own : q.FindField(column);
    }
    // raises when missing
    TField& Field(const QString& column) const
    {
        TField* own = Find(column);
        return own ? *own : q.FieldByName(column);
    }
    bool Has(const QString& column) const { return Find(column); }
    QString Text(const QString& column) const { return Field(column).AsString(); }
    double Number(const QString& column) const { return Field(column).AsFloat(); }
    int Integer(const QString& column) const { return Field(column).AsInteger(); }
    QDateTime Date(const QString& column) const { return Field(column).AsDateTime(); }
    QChar Letter(const QString& column, QChar empty = QChar()) const
    {
        const QString text = Text(column);
        return text.isEmpty() ? empty : text[0];
    }
private:
    TXQuery& q;
    const QString prefix;
};
