// The tables as suite/schema describes them, for every kind of database, and the tool that brings a PostgreSQL database
// up to them.
#pragma once
#include "platform/database/connection.h"
#include <QString>

namespace db {
struct Table {
    // rows of the view: all, of the branch, also of branch -1, of the branch's business unit
    enum Shows : uint8_t { All, Branch, Shared, Unit };
    struct Index {
        std::vector<std::string> columns;
        std::string where;
        bool unique = false;
    };
    std::string name, view, schema;  // in lower case, as everything here; schema is empty for the company's own
    Shows shows = All;
    bool secret = false, reference = false;  // what users' own statements may not read; what they may of schema korvan
    std::vector<std::string> secrets;        // columns that they may not read
    bool open = false;  // a company adds columns of its own, which are written as the described ones
    std::vector<Column> columns;
    std::vector<std::string> types, defaults;  // on PostgreSQL, one a column
    std::vector<std::string> key;              // may be empty: see the unique indexes
    std::string identity, sequence;            // the column that the database numbers
    std::vector<Index> indexes;

    const Column* column(std::string_view name) const;  // ignores case; null when there is none
};
Table ReadTable(const QString& file);  // raises with file and line
const std::vector<Table>& Tables();
bool NamesSecrets(std::string_view sql);          // a table or a column with them, or something of that name
const Table* CatalogueOf(std::string_view name);  // by the table's or the view's name, ignoring case; null when unknown

bool TableExists(TKorvanBaseDbConnection& connection, std::string_view name);  // or view
bool ColumnExists(TKorvanBaseDbConnection& connection, std::string_view table, std::string_view column);

// Creates the database and the company where they are missing, adds new tables, columns and indexes, and makes views
// and routines again. Rows are never lost. Without a change since the last time it costs one question.
void BringUpToDate(const Login& login);
void AddShowcase(const Login& login);        // to the demo company of an installation; that of the tests stays plain
void AddTestRows(const Login& login);        // to the demo company of the tests: what shows a forgotten branch
void AddTradingPartner(const Login& login);  // the company ORTAK, and what it and DEMO need to exchange e-documents
std::string SchemaVersion();                 // changes with any file of suite/schema
int SchemaNumber();                          // grows with it (scripts/format): a program with a lower one is refused
}
