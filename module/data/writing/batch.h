// Many rows in few round trips. Statements keep their order; a group is never split over two blocks.
#pragma once
#include "module/data/dataset/xquery.h"
#include <functional>

class TKorBatchInsertUpdate {
public:
    TKorBatchInsertUpdate();
    virtual ~TKorBatchInsertUpdate();
    QString fVarForInckeyNO;  // variable that GetFromXQuery puts into the registered fields: "@ITEMINCKEYNO"
    void AddUpdateField(const QString& field, const QString& table);
    void AddToVariableList(const QString& declaration);  // "DECLARE @ITEMINCKEYNO INT"
    // any statement; "set @X=currval(S)" keeps the key of the row before
    void AddToExpressionList(const QString& statement);
    // What is asked on the way. The answer comes before Execute ends.
    void AddQuestion(db::Bound statement, std::function<void(std::unique_ptr<db::Result>)> answer);
    // In front of all that was collected: in the end it is known which. With the name of a table, only where several
    // statements change it: a single one takes what it needs in one order.
    void LockBefore(const QStringList& statements, std::string_view table = {});
    // the row that waits, as INSERT or UPDATE
    void GetFromXQuery(TXQuery& query, bool useVariable, TDataSetState state);
    // Whoever asks other things at that time draws the keys himself, and gives them to the rows that wait for some.
    static db::Bound DrawingOf(const std::string& sequence, size_t keys);
    void GiveKeys(const std::string& sequence, const db::Result& drawn);
    void AddToQueryList();                       // closes the group
    void Execute(int statementsPerBlock = 500);  // all or nothing; raises with the failing statement; always ends empty
    // The keys of the last Execute that a sequence gave to rows before a "set @X=currval(S)", in their order.
    // PostgreSQL alone draws them first.
    const std::vector<int>& DrawnKeys(const std::string& sequence) const;
private:
    struct Item;
    struct Collected;
    void ExecuteOnPostgres(TKorvanBaseDbConnection& connection);
    void ExecuteInBlocks(TKorvanBaseDbConnection& connection, int statementsPerBlock);
    std::unique_ptr<Collected> collected;
};
class TFatBatchInsertUpdate : public TKorBatchInsertUpdate {
public:
    TFatBatchInsertUpdate();
};
