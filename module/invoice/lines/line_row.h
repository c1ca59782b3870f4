// One row of a query, read by column. A prefix names the table that is meant where several have a column of that name
// (line_query.h).
#pragma once
#include "module/data/dataset/column_name.h"
#include "module/data/dataset/xquery.h"

class LineRow {
public:
    explicit LineRow(TXQuery& q, const char* prefix = "") : q(q), prefix(prefix) {}
    TField* Find(const ColumnName& column) const
    {
        return prefix.isEmpty() ? q.FindField(column) : q.FindField(prefix, column);
    }
    // raises when missing
    TField& Field(const ColumnName& column) const
    {
        TField* own = Find(column);
        return own ? *own : q.FieldByName(column);
    }
    bool Has(const ColumnName& column) const { return Find(column); }
    QString Text(const ColumnName& column) const { return Field(column).AsString(); }
    double Number(const ColumnName& column) const { return Field(column).AsFloat(); }
    int Integer(const ColumnName& column) const { return Field(column).AsInteger(); }
    QDateTime Date(const ColumnName& column) const { return Field(column).AsDateTime(); }
    QChar Letter(const ColumnName& column, QChar empty = QChar()) const
    {
        const QString text = Text(column);
        return text.isEmpty() ? empty : text[0];
    }
private:
    TXQuery& q;
    const QString prefix;
};
