// The tables that carry an approval in their columns ONAYNUM and ONAYTIPI, as a row names them in WFONTABLES.
#pragma once
#include <QString>
#include <string>
#include <vector>

class TApprovalTables {
public:
    // Names parted by commas. One that is no table raises EKorvanWarning; a table without the columns is passed over.
    TApprovalTables(const QString& names, int module);
    std::vector<std::string> Lock(int approval) const;  // statements that lock the record, in its first table
    std::vector<std::string> MarkApproved(int approval) const;
private:
    struct TCarrier {
        QString table;
        QString pair;    // before the names of both columns: cheques and notes have a second pair
        bool versioned;  // whoever has the record open must learn that it changed
    };
    void AddOwnTable(const QString& name, int module);
    std::vector<TCarrier> carriers;
};

const char* RowLockClause();  // ends a select that locks its rows
const char* RowLockHint();    // follows the name of its table
