// Calls a stored procedure. Parameters are marked: "$text", "#number", "%" for NULL. An empty one is NULL, empty ones
// at the end are left out.
#pragma once
#include "module/data/dataset/xquery.h"

class TKSPCall {
public:
    TKSPCall();
    QString ProcedureName, CompanyName;  // without a company: the session's
    void SetParams(int index, const QString& marked);
    QString GetParams(int index) const;
    db::Bound Call(TDataBaseType kind) const;  // the statement, to be sent with others
    QString Text(TDataBaseType kind) const;    // with the values in it, for texts that hold others too
    void Run();                                // clears the parameters, also after an error
    TXQuery FXQuery;                           // its LastErr and LastRecordId
private:
    qsizetype Count() const;  // without empty ones at the end
    QStringList parameters;
};
