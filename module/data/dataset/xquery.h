// The query of all screens and documents.
#pragma once
#include "module/data/dataset/xkorset.h"
#include "platform/database/sql_text.h"

class TXQuery : public TXKorSet {
public:
    using TXKorSet::TXKorSet;  // the connection is taken at first use
    // sets, opens, "a row came"
    bool RecSQL(const QString& sql, const QString& lockTable = {}, const QString& lockWhere = {});
    bool RecSQL(const db::Bound& select);                  // all its rows, once: it cannot be opened again
    void Execute(const QString& sql = {});                 // no rows; empty: the own text
    void Execute(const db::Bound& statement);              // the same with its values beside it
    bool RecParam(std::initializer_list<QString> values);  // fills $0, $1 ... and opens again
    void SetParams(int n, const QString& value);  // "$n" in the text is the value in quotes, "#n" a number as it stands
    QString GetParams(int n) const;
    QString SetParamsValues() const;                                   // the text with its parameters in place
    QVariant GetFieldValueX(const QString& name);                      // missing and NULL: empty
    void SetFieldValueX(const QString& name, const QVariant& value);   // missing: nothing
    bool FindKey(const QStringList& keys);                             // "#Null#" is NULL; false when closed
    QString GetFindValues(int i) const;                                // of the last search
    QString GetFilter() const;                                         // what stands after WHERE
    void SetOrderFields(const QString& fields, const QString& order);  // "A;B", "ASC" or "DESC": for the next opening
    void ClearInternalData();                                          // empties the row being written
    void SwitchMultiLogin(const QString& database);                    // another company, or "KORVAN"
    void SwitchMultiLogin(const db::Login& login) { SetLogin(login); }
    TKorvanBaseDbConnection& DataBase();
    void OpenForTestConnection();  // raises when the database cannot be reached
    std::unique_ptr<TKorvanBaseDbConnection> CreateNewBlobConnection(bool test);  // a second one with the same login
    QString WhereXValue() const;                                                  // condition of the query's branch
    QString Text(const SqlText& statement);  // for the kind of this query's database
    std::unique_ptr<TXQuery> Clone() const;  // settings without the statement
    static QString SQLWithNoLock(const QString& sql);
    bool IsItDeskhub() const { return deskhub; }
    void SetDeskhubMarker(bool on);  // only where approvals are in use
    bool DDLStatement = false;       // the text holds no placeholders
    bool ReportQuery = false, FetchFromNativeQuery = false, FromGrid = false, fUseBlobConnection = false;
protected:
    QString Statement() const override;
private:
    QStringList parameters;
    bool deskhub = false;
};
