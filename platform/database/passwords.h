// How this machine proves itself to a database server, and when the server has to prove itself too.
#pragma once
#include <string>

namespace db {
// From the file "passwords" in the data folder, as libpq reads it: lines of "host:port:database:user:password", where *
// stands for any. Empty when there is none, or when others may read the file. An empty port fits every line.
std::string PasswordOf(
    const std::string& host, const std::string& port, const std::string& database, const std::string& user);
bool IsThisMachine(const std::string& host);  // a socket, or an address that leads nowhere else

// What libpq demands of the server, or the password would reach whoever answers in its place. An empty text is its own
// choice. The authority is the file "server.crt" in the data folder, or what the machine's setting
// "database/root_certificate" names; else those that the system knows.
struct ServerProof {
    explicit ServerProof(const std::string& host);
    std::string mode, certificate, kerberos;
};
}
