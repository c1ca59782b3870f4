// A plain query on a given connection: named parameters, large objects, no generated statements.
#pragma once
#include "module/data/dataset/xquery.h"

class TKorvanBaseDbQuery {
public:
    explicit TKorvanBaseDbQuery(TKorvanBaseDbConnection& connection);
    explicit TKorvanBaseDbQuery(TXQuery& owner);  // on the owner's connection
    ~TKorvanBaseDbQuery();
    TStrings SQL;  // ":NAME" stands for a parameter
    void SetKorvanSQL(const QString& sql, bool frame, TDataBaseType kind);
    void Param(const QString& name, const QVariant& value);  // QByteArray for large objects
    // the statement runs once for each set, in one trip
    void Param(const QString& name, const QList<QVariant>& valueSets);
    bool OpenSQL(const QString& sql);  // "a row came"
    void Open();
    void Close();
    void ExecSQLTraced();
    bool Eof() const;
    void Next();
    int FieldCount() const;
    TField& FieldByName(const QString& name);  // of the current row; raises when missing
    TField& Fields(int index);
private:
    struct Data;
    std::unique_ptr<Data> data;
};

// Large objects of one row: a column that the condition finds.
QByteArray ReadBlobField(TXQuery& query, const QString& table, const QString& field, const QString& where);
void WriteBlobField(
    TXQuery& query, const QString& table, const QString& field, const QString& where, const QByteArray& value);
