// The statements that write a row: made from its fields, the session and the description of the table.
// Datasets run them at once, the batch writer collects them.
#pragma once
#include "module/data/dataset/cells.h"
#include "module/data/dataset/query_types.h"
#include "platform/database/schema.h"
class TXKorSet;

struct TRowStatement {
    struct Value {
        const db::Column* column;  // of the schema, or of the rows that were read
        std::string_view name;     // as the server spells it
        db::Cell cell;
        bool isExpression = false;  // stands in the text as it is
    };
    TQueryType type = qtInsert;
    std::string table;
    const db::Table* shape = nullptr;                     // null for a table that the schema does not describe
    std::shared_ptr<const std::vector<db::Column>> read;  // the columns that the values name
    std::vector<Value> values, keys;
    std::vector<Value> unchanged;  // old values that another user may have replaced meanwhile
    bool supplement = false;       // the row of the second table

    // Where the caller takes parameters, large objects become some, on PostgreSQL every value. Else they stand in the
    // text.
    std::string Text(TDataBaseType kind, std::vector<db::Cell>* parameters = nullptr) const;
    void AppendValue(std::string& sql, const Value& value, TDataBaseType kind) const;
};

class TRowWriter {
public:
    // One statement, two where a second table supplements the row; none when nothing changed.
    static std::vector<TRowStatement> Statements(TXKorSet& set, TQueryType type);
    static QDateTime (*Clock)();  // of the audit columns
};
