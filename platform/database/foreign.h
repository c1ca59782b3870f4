// Reading from a database that is not the company's, through ODBC.
#pragma once
#include "platform/database/connection.h"

namespace db {
struct ForeignSource {
    // A data source of odbc.ini, or else the address of an SQL Server, whose driver the machine setting
    // "database/sql_server_driver" names.
    std::string server;
    std::string database, user, password;
};
// Connects, reads in a transaction that is never committed, and leaves.
std::unique_ptr<Result> ReadForeign(const ForeignSource& source, std::string_view sql);
}
