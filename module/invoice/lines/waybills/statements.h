// In the transaction of the document.
#pragma once
#include "module/core/sql/bound_sql.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"

inline void Run(TGnlFat& fat, const std::vector<db::Bound>& statements) { fat.FQuery2.DataBase().runMany(statements); }

inline void Run(TGnlFat& fat, const QStringList& statements)
{
    std::vector<std::string> texts;
    for (const QString& statement : statements)
        texts.push_back(statement.toStdString());
    fat.FQuery2.DataBase().runMany(texts);
}

inline QStringList Column(TXQuery& q, const QString& sql)
{
    QStringList values;
    for (q.RecSQL(sql); !q.Eof(); q.Next())
        values += q.Fields(0).AsString();
    return values;
}
