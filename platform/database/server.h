// The private PostgreSQL server: its files lie under a folder, only that folder's owner reaches it.
#pragma once
#include "platform/database/connection.h"
#include <QStringList>

namespace db {
// at once when it runs already; EConnectionError says what to do
Login StartServer(const QString& folder, const QStringList& options = {});

// The database that this machine works with: the one named in korvan.ini (section database: host, name, user; company),
// else the private server under DataFolder(), started when needed.
Login MachineLogin();
// From now on this machine works with the shared server there; an empty address leaves the one that it has. The first
// machine makes the program's password. Answers what the server's administrator hands to psql (roles.h).
std::string UseSharedServer(const QString& address);
Login PrepareDatabase();  // the same, with its company's tables as this program wants them
}
