// Rows of a batch as few statements for PostgreSQL: those of a table travel as one INSERT, and as one UPDATE those
// whose same columns changed. Their values stand beside the text as arrays: it is the same for any number of rows, and
// the server keeps it.
#pragma once
#include "module/data/dataset/cells.h"
#include "module/data/dataset/row_writer.h"
#include <optional>
#include <set>
#include <string>
#include <vector>

class TPostgresBatch {
public:
    explicit TPostgresBatch(bool together) : merge(together) {}  // false: a statement for each row
    std::vector<db::Bound> statements;                           // complete after Flush

    void Add(const TRowStatement& row, int newBranch);  // which has to live until then
    void Add(db::Bound statement, int newBranch);
    void Branch(int newBranch);  // of what follows
    void Flush();
private:
    struct Group {
        TQueryType type;
        std::string table;
        std::vector<const db::Column*> columns;  // of an INSERT: all that any row has
        // with the places of its values among them
        std::vector<std::pair<const TRowStatement*, std::vector<int>>> rows;
    };
    void SendAlone(const TRowStatement& row);
    void AddInsert(const TRowStatement& row);
    bool AddUpdate(const TRowStatement& row);  // false: it has to travel alone
    static std::optional<db::Bound> BoundInsert(const Group& group);
    static std::optional<db::Bound> BoundUpdate(const Group& group);
    static std::string InsertText(const Group& group);

    const bool merge;
    std::vector<Group> groups;
    std::set<std::string> changing;  // keys of the rows that wait for their UPDATE
    std::optional<int> branch;
};
